#pragma once

#include <memory>
#include <string>

#include "engine/core/result.h"
#include "engine/render/display.h"

namespace Engine {

class App;

struct WindowOptions {
    std::string title;
    glm::ivec2 size{1280, 720};  ///< In the desktop's units, which are fewer than pixels on a dense screen.
    bool fullscreen = false;
};

/// The real display: a resizable window with an OpenGL ES 3.0 context, and the input that reaches it. F11 toggles full
/// screen.
class Window final : public Display {
public:
    /// The failure is one line that a player can read.
    static Result<std::unique_ptr<Window>> Open(const WindowOptions& options);
    ~Window() override;

    glm::ivec2 Size() const override;
    bool MakeCurrent() override;
    void Present() override;

    /// Tells the App what has happened since the last call, and applies what its Input asks for: pointer lock and
    /// typing.
    void Exchange(App& app);
    /// False while the window is minimised.
    bool IsVisible() const;

private:
    struct State;

    explicit Window(std::unique_ptr<State> state);

    std::unique_ptr<State> state;
};

/// A message box of the desktop, for when there is no window yet. Returns once the player has closed it.
void ShowMessageBox(const std::string& title, std::string text);

}  // namespace Engine
