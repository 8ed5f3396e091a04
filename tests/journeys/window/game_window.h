#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/mesh/image.h"
#include "support/basics/virtual_desktop.h"

namespace Testing {

/// Pixels of a window, from its top left corner. `end` is just outside.
struct Area {
    glm::ivec2 start{};
    glm::ivec2 end{};

    glm::ivec2 Middle() const { return (start + end) / 2; }
    bool Contains(glm::ivec2 point) const;
    bool operator==(const Area&) const = default;
};

/// A copy of the real program, and a person who knows it only by its pixels. They find their way by the accent colour,
/// which one button to a screen has, so a change of layout or wording does not throw them.
class GameWindow {
public:
    static constexpr glm::ivec2 Size{960, 540};

    /// Starts the program that is installed in a folder. Its window will be at `corner` of the desktop.
    GameWindow(const VirtualDesktop& desktop, const std::filesystem::path& installation,
               const std::filesystem::path& data, std::string profile, glm::ivec2 corner);
    /// Quits, unless that has been done.
    ~GameWindow();

    /// Waits for the window and puts it in its place.
    void Open();
    /// Ends the program as the window's close button does. Fails the test unless it goes cleanly, with no error logged.
    void Quit();

    /// Polls. If the program ends or the patience of a very slow machine runs out, it ends the test with a picture.
    void WaitUntil(std::string_view what, const std::function<bool()>& condition);

    // ---- Eyes

    Engine::Image Look() const;
    /// Into build/screens/window.
    void Screenshot(std::string_view name) const;
    /// The pixels of that area that have exactly the accent colour, once two looks in a row agree on them.
    std::vector<glm::ivec2> AccentPixels(const Area& area);
    /// Waits for an accent button other than the one that was last clicked.
    Area NextButton(std::string_view what);

    // ---- Hands

    void Focus() const;
    void Click(glm::ivec2 point);
    /// Clicks the NextButton.
    void Proceed(std::string_view what);
    /// Where the pointer is, which in a match is nowhere.
    void PullTrigger() const;
    void Type(std::string text) const;

private:
    const VirtualDesktop& desktop;
    std::string profile;
    std::filesystem::path settingsFile;
    glm::ivec2 corner;
    std::string id;
    std::optional<glm::ivec2> lastClick;
    ChildProcess program;
    std::string log;  ///< The reader's until it has been joined.
    std::atomic<bool> hasEnded = false;
    std::thread reader;
};

}  // namespace Testing
