#pragma once

#include <bitset>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "engine/input/key.h"

namespace Engine {

class App;

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

/// One finger in one frame. Positions are pixels from the screen's bottom left corner.
struct Touch {
    int id = 0;
    Vec2 position{};
    Vec2 delta{};  ///< since the frame before
    TouchPhase phase = TouchPhase::Began;

    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }
};

/// One step of typing: either finished text or a key that went down or repeated.
struct Keystroke {
    std::string text;
    Key key = Key::None;
    bool shift = false;
    bool control = false;
};

/// The player's fingers, keys and mouse. The window (or a test) feeds it at any time. What was fed takes effect at the
/// start of the next frame, and does not change during that frame.
///
/// The left mouse button is also a finger, `MouseTouchId`, unless the pointer is locked.
class Input final : public Object {
public:
    static constexpr int MouseTouchId = -1;

    explicit Input(App& app);

    static Input& Current();

    // What the window feeds. Positions are pixels from the bottom left, and y grows upwards in movements too.

    /// A second "down" without an "up" is the keyboard's repeat: it types again but is no new press.
    void FeedKey(Key key, bool down);
    void FeedText(std::string_view text);
    /// The input method's unfinished text; empty when it is done or given up.
    void FeedComposition(std::string_view text);
    /// `id` is any number from 0 up that stays with the finger from `Began` to `Ended` or `Cancelled`.
    void FeedTouch(int id, TouchPhase phase, Vec2 position);
    void FeedMouseMove(Vec2 position, Vec2 movement);
    void FeedMouseButton(MouseButton button, bool down);
    /// `notches` is positive when the wheel is turned away from the player.
    void FeedWheel(float notches);
    /// Lets go of every key, button and finger, as when the window loses the focus.
    void ReleaseAll();

    // What the window reads back after each frame.

    bool IsPointerLocked() const { return pointerLocked; }
    /// True while a text field has the focus: the window should then deliver text and show the soft keyboard.
    bool IsTyping() const { return typing; }
    /// Where the input method should put its candidates, in pixels.
    Vec2 CaretPosition() const { return caretPosition; }

    // What the game reads. While a text field has the focus every key and key axis reads as idle.

    bool IsHeld(Key key) const;
    bool WasPressed(Key key) const;
    bool WasReleased(Key key) const;
    bool IsHeld(MouseButton button) const;
    bool WasPressed(MouseButton button) const;
    bool WasReleased(MouseButton button) const;
    /// Whether a key, a button, a finger or the mouse did anything in this frame.
    bool HadActivity() const { return activity; }

    /// "Horizontal" (A, D, arrows), "Vertical" (S, W, arrows), "Pedal" (Q, E) and "Collective" (left control, left
    /// shift) ease between -1 and 1; "Jump" (space) is 0 or 1; "Mouse X" and "Mouse Y" are this frame's movement in
    /// tens of pixels. Any other name logs an error.
    float Axis(std::string_view name) const;

    /// The fingers on the screen, oldest first. A lifted finger is listed for one more frame, as `Ended`.
    std::span<const Touch> Touches() const { return touches; }
    Vec2 MousePosition() const { return mousePosition; }
    float Wheel() const { return wheel; }
    /// How far two fingers have spread in this frame, in pixels. The wheel counts as a pinch, too.
    float Pinch() const;

    /// A locked pointer is hidden and only turns the view.
    void SetPointerLocked(bool locked);

    // For text fields.

    void SetTyping(bool isTyping);
    void SetCaretPosition(Vec2 pixels) { caretPosition = pixels; }
    std::span<const Keystroke> Keystrokes() const { return keystrokes; }
    const std::string& Composition() const { return composition; }

private:
    static constexpr std::size_t KeyCount = static_cast<std::size_t>(Key::Count);
    static constexpr std::size_t KeyAxisCount = 5;
    /// One bit for each key, then one for each mouse button.
    using Switches = std::bitset<KeyCount + static_cast<std::size_t>(MouseButton::Count)>;

    void BeginFrame(float seconds);
    void FeedSwitch(std::size_t index, bool down);
    void AdvanceTouches();
    bool ApplyTouch(const Touch& fed);
    void AdvanceAxes(float seconds);

    Switches fedHeld, fedPressed, fedReleased;
    std::vector<Touch> fedTouches;
    std::vector<Keystroke> fedKeystrokes;
    Vec2 fedMousePosition{};
    Vec2 fedMouseMovement{};
    float fedWheel = 0;

    Switches held, pressed, released;
    std::vector<Touch> touches;
    std::vector<Keystroke> keystrokes;
    std::string composition;
    Vec2 mousePosition{};
    Vec2 mouseMovement{};
    Vec2 caretPosition{};
    float wheel = 0;
    float keyAxes[KeyAxisCount] = {};
    bool pointerLocked = false;
    bool typing = false;
    /// True while a text field gets all keys, and in the frame in which typing ends, so that the game does not see the
    /// last key.
    bool keysTaken = false;
    bool activity = false;
};

}  // namespace Engine
