#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/signal.h"

namespace Engine {
class App;
class Entity;
}  // namespace Engine

namespace Engine::Ui {

class Canvas;
class DrawList;
class Element;
class Fonts;
class TextInput;
struct Pen;

/// One App's interface as a whole: it routes the touches at the start of a frame, lays the canvases out at its end,
/// and paints them when the frame is drawn. Only the painting needs OpenGL.
class System final : public Object {
public:
    /// Totals since the start, to check that an idle screen costs nothing.
    struct Work {
        std::uint64_t layouts = 0;
        std::uint64_t shapings = 0;
    };

    explicit System(App& app);
    ~System() override;

    static System& Of(App& app);
    static System& Current();

    /// Pixels.
    Vec2 ScreenSize() const;

    /// The front entity that stops a touch at these pixels, or empty where the touch reaches the 3D view.
    Ref<Entity> HitTest(Vec2 pixels);
    /// Whether a tap at this position comes too soon after another one that has brought up something else beneath the
    /// finger. Such a tap clicks nothing.
    bool IsStrayTap(Vec2 pixels);
    /// Whether a control has been clicked in this frame, so that what comes up now is the player's own doing.
    bool WasClicked() const;
    /// Calls `visit` for each element that shows on the screen canvases, from the back to the front.
    void VisitShown(const std::function<void(Element&, const Pen&)>& visit);
    /// The screen canvases as triangles, as they are now.
    const DrawList& BuildDrawList();

    /// The text field that receives the keys, if any.
    Ref<TextInput> Focus() const { return focus; }
    void SetFocus(const Ref<TextInput>& field);
    void DropFocusUnless(const Ref<Entity>& pressed);

    Fonts& GetFonts();
    void Register(Canvas& canvas);

    /// The language writes the capital of "i" with a dot, as Turkish and Azerbaijani do.
    bool dottedCapitalI = false;
    Work work;

private:
    class Painting;
    struct Parts;

    void RouteInput();
    void LayOut();
    /// The enabled top canvases of one space, laid out, from the back to the front.
    std::vector<Canvas*> ShownCanvases(bool inWorld);

    App& app;
    std::unique_ptr<Parts> parts;
    std::vector<Ref<Canvas>> canvases;
    Ref<TextInput> focus;
};

}  // namespace Engine::Ui
