#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/key.h"
#include "engine/mesh/image.h"
#include "engine/render/offscreen_display.h"
#include "engine/scene/app.h"
#include "engine/ui/forward.h"

namespace Testing {

/// Uses one App as a player would: everything goes in as touches and keys and through real hit testing. Only Screenshot
/// draws.
///
/// A target is named by the whole text that it shows (in any case), or by its entity's name; the kit names a button
/// after its text key. Among several, `near` picks the one closest in the tree to that other text or name:
/// `Tap("Join", "Night patrol")`. Every action except ScrollTo waits up to `patience` for its target to show and be
/// within reach. If it never is, the test ends and tells what is on the screen. Each tap and screenshot also fails the
/// test for overflowing text.
class ScreenUser {
public:
    virtual ~ScreenUser() = default;

    virtual Engine::App& GetApp() = 0;
    /// Lets one frame pass, for everyone in the test.
    virtual void Step() = 0;

    // ---- Hands

    void Tap(std::string_view target, std::string_view near = {});
    void Hold(std::string_view target, double seconds);
    /// Types into the field that has the focus.
    void Type(std::string_view text);
    /// Taps a field (by its placeholder, text or name) and replaces what it holds.
    void Type(std::string_view field, std::string_view text);
    /// Drags from the target's middle, by pixels with y up.
    void Drag(std::string_view target, Engine::Vec2 by, double seconds = 0.2);
    /// Presses a slider at a share of its track.
    void Slide(std::string_view target, float share, std::string_view near = {});
    /// Turns the wheel over the list that holds the target until it is in view.
    void ScrollTo(std::string_view target);

    /// The pixels at which a tap on the target would land.
    Engine::Vec2 PointOf(std::string_view target, std::string_view near = {});
    void TapAt(Engine::Vec2 pixels);
    void DragAt(Engine::Vec2 from, Engine::Vec2 to, double seconds = 0.2);

    // Single events, which take effect in the next frame. Any number of fingers can be down at once.
    void FingerDown(int finger, Engine::Vec2 pixels);
    void FingerMove(int finger, Engine::Vec2 pixels);
    void FingerUp(int finger);
    void KeyDown(Engine::Key key);
    void KeyUp(Engine::Key key);
    void Wheel(Engine::Vec2 pixels, float notches);

    /// Presses and releases a key, with a frame for each.
    void Press(Engine::Key key, Engine::Key modifier = Engine::Key::None);

    // ---- Eyes. They look at the present frame and do not wait.

    /// Whether some text on the screen contains this, in any case. Faint, clipped and covered text does not count.
    bool Sees(std::string_view text);
    /// Whether Tap would go ahead now.
    bool CanTap(std::string_view target, std::string_view near = {});
    struct Tappable {
        std::string path;
        Engine::Vec2 point;  ///< pixels
    };
    /// Everything that would react to a tap now, once each.
    std::vector<Tappable> Tappables();
    std::vector<std::string> VisibleTexts();
    /// One line for each text on the screen that does not fit its box.
    std::vector<std::string> Overflows();
    /// Fails the test for each text that overflows, once.
    virtual void CheckOverflows();

    /// Draws the frame and saves it as build/screens/<name>.png.
    Engine::Image Screenshot(std::string_view name);
    void SetScreenSize(int width, int height);
    Engine::Display& GetDisplay() { return display; }

    double patience = 5;  ///< s

protected:
    /// The labels behind VisibleTexts.
    std::vector<Engine::Ui::Text*> VisibleLabels();

private:
    struct Finger {
        int id = 0;
        Engine::Vec2 position;
    };

    struct Reached {
        Engine::Ref<Engine::Entity> receiver;
        Engine::Vec2 point;
    };

    Reached Reach(std::string_view target, std::string_view near);
    Reached WaitToReach(std::string_view target, std::string_view near);
    void StepFor(double seconds);
    [[noreturn]] void GiveUp(std::string_view action, std::string_view target);

    Engine::OffscreenDisplay display;
    std::vector<Finger> fingers;
    std::set<std::string> reportedOverflows;
};

}  // namespace Testing
