/*
 * Gathers raw key, mouse, wheel and touch events in the fed members as they arrive, and turns them
 * into a stable snapshot once a frame. The handler registered for the Input phase calls
 * BeginFrame, which moves the fed state over, then advances the touches and last the key axes,
 * since those read the new held keys through IsHeld. The queries read only the snapshot, so
 * feeding between two frames does not disturb them. SetTyping and the composition text are the
 * exception and act at once.
 */
#include "engine/input/input.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/core/log.h"
#include "engine/scene/app.h"

namespace Engine {
namespace {

constexpr float AxisPerMousePixel = 0.1f;
constexpr float PinchPixelsPerNotch = 40;

struct KeyAxis {
    std::string_view name;
    std::array<Key, 2> negative;
    std::array<Key, 2> positive;
    float rate;  ///< per second
};

constexpr float EasedRate = 8;
// So large that even a frame of 1 ms allows a step of 1000, far more than the distance from 0 to
// 1.
constexpr float InstantRate = 1e6f;
// A key left out of a pair is the zero value of Key. Its bit must stay clear: "Pedal",
// "Collective" and "Jump" leave one out on both sides, which would then cancel out and hold the
// axis at 0.
constexpr std::array KeyAxes = {
    KeyAxis{"Horizontal", {Key::A, Key::Left}, {Key::D, Key::Right}, EasedRate},
    KeyAxis{"Vertical", {Key::S, Key::Down}, {Key::W, Key::Up}, EasedRate},
    KeyAxis{"Pedal", {Key::Q}, {Key::E}, EasedRate},
    KeyAxis{"Collective", {Key::LeftControl}, {Key::LeftShift}, EasedRate},
    KeyAxis{"Jump", {}, {Key::Space}, InstantRate},
};

std::size_t Bit(Key key) {
    return static_cast<std::size_t>(key);
}
// Buttons share one bitset with the keys and come after them, so the button with value 0 has the
// index Key::Count.
std::size_t Bit(MouseButton button) {
    return Bit(Key::Count) + static_cast<std::size_t>(button);
}

}  // namespace

Input::Input(App& app) {
    // The handler keeps a plain pointer and a reference, so it must not run once this object or
    // the app is gone.
    app.On(Phase::Input).Add(this, [this, &app] { BeginFrame(app.GetTime().realDelta); });
}

Input& Input::Current() {
    return Shared<Input>();
}

// Records changes only, so a repeated "down" sets no new press. A press and release between two
// frames leave fedHeld clear but set both the pressed and the released bit, so neither is lost.
void Input::FeedSwitch(std::size_t index, bool down) {
    if (fedHeld[index] == down) {
        return;
    }
    fedHeld[index] = down;
    (down ? fedPressed : fedReleased).set(index);
}

void Input::FeedKey(Key key, bool down) {
    if (key == Key::None) {
        return;
    }
    // Has to come before the keystroke is built, which reads the modifiers from fedHeld. Pressing
    // left shift itself therefore gives a keystroke with shift set.
    FeedSwitch(Bit(key), down);
    if (!down) {
        return;
    }
    fedKeystrokes.push_back({.text = {},
                             .key = key,
                             .shift = fedHeld[Bit(Key::LeftShift)] || fedHeld[Bit(Key::RightShift)],
                             .control = fedHeld[Bit(Key::LeftControl)] || fedHeld[Bit(Key::RightControl)]});
}

void Input::FeedText(std::string_view text) {
    // Finished text replaces the unfinished text that led to it.
    composition.clear();
    fedKeystrokes.push_back({.text = std::string(text)});
}

void Input::FeedComposition(std::string_view text) {
    composition = text;
}

void Input::FeedTouch(int id, TouchPhase phase, Vec2 position) {
    fedTouches.push_back({.id = id, .position = position, .phase = phase});
}

void Input::FeedMouseMove(Vec2 position, Vec2 movement) {
    fedMousePosition = position;
    // Movements add up until the next frame, while for the position only the latest one counts.
    fedMouseMovement += movement;
    if (fedHeld[Bit(MouseButton::Left)] && !pointerLocked) {
        FeedTouch(MouseTouchId, TouchPhase::Moved, position);
    }
}

void Input::FeedMouseButton(MouseButton button, bool down) {
    // The button itself is recorded even with a locked pointer; only its role as a finger is
    // dropped.
    FeedSwitch(Bit(button), down);
    if (button != MouseButton::Left || pointerLocked) {
        return;
    }
    FeedTouch(MouseTouchId, down ? TouchPhase::Began : TouchPhase::Ended, fedMousePosition);
}

void Input::FeedWheel(float notches) {
    fedWheel += notches;
}

void Input::ReleaseAll() {
    // Must read fedHeld before the reset below, or no release would be reported.
    fedReleased |= fedHeld;
    fedHeld.reset();
    // Waiting events are dropped, so a finger whose start was still queued never appears. Fingers
    // already listed get a Cancelled event instead, which takes effect in the next frame.
    fedTouches.clear();
    for (const Touch& touch : touches) {
        FeedTouch(touch.id, TouchPhase::Cancelled, touch.position);
    }
}

bool Input::IsHeld(Key key) const {
    return !keysTaken && held[Bit(key)];
}
bool Input::WasPressed(Key key) const {
    return !keysTaken && pressed[Bit(key)];
}
bool Input::WasReleased(Key key) const {
    return !keysTaken && released[Bit(key)];
}
// Typing takes only the keys; buttons keep working while a text field has the focus.
bool Input::IsHeld(MouseButton button) const {
    return held[Bit(button)];
}
bool Input::WasPressed(MouseButton button) const {
    return pressed[Bit(button)];
}
bool Input::WasReleased(MouseButton button) const {
    return released[Bit(button)];
}

float Input::Axis(std::string_view name) const {
    if (name == "Mouse X") {
        return mouseMovement.x * AxisPerMousePixel;
    }
    if (name == "Mouse Y") {
        return mouseMovement.y * AxisPerMousePixel;
    }
    for (std::size_t index = 0; index < KeyAxes.size(); ++index) {
        if (KeyAxes[index].name == name) {
            // The stored value may still be easing back to 0 after typing begins, so it is hidden
            // here.
            return keysTaken ? 0 : keyAxes[index];
        }
    }
    Log::Error("There is no input axis \"{}\"", name);
    return 0;
}

float Input::Pinch() const {
    float spread = wheel * PinchPixelsPerNotch;
    if (touches.size() == 2) {
        const Vec2 apart = touches[0].position - touches[1].position;
        // Taking this frame's deltas back out gives the earlier distance. With fingers at x = 0
        // and x = 100, the second having moved by 20, the spread is 100 - 80 = 20. With any number
        // of fingers but two, only the wheel counts.
        spread += glm::length(apart) - glm::length(apart - touches[0].delta + touches[1].delta);
    }
    return spread;
}

void Input::SetPointerLocked(bool locked) {
    // While the pointer is locked the button sends no touch events, so a mouse finger that is down
    // has to end here or it would stay listed. If none is down, ApplyTouch ignores the event.
    if (locked && !pointerLocked) {
        FeedTouch(MouseTouchId, TouchPhase::Cancelled, fedMousePosition);
    }
    pointerLocked = locked;
}

void Input::SetTyping(bool isTyping) {
    typing = isTyping;
    // Can only raise the flag. BeginFrame lowers it, which keeps the key that ended the typing
    // from the game for the rest of the frame.
    keysTaken = keysTaken || isTyping;
    composition.clear();
}

void Input::BeginFrame(float seconds) {
    // Has to be settled before AdvanceAxes, whose key queries depend on it.
    keysTaken = typing;
    pressed = std::exchange(fedPressed, {});
    released = std::exchange(fedReleased, {});
    held = fedHeld | pressed;  // a press shorter than a frame counts as held for that frame
    // Swapping and then clearing lets both lists keep their memory from frame to frame.
    keystrokes.swap(fedKeystrokes);
    fedKeystrokes.clear();
    mousePosition = fedMousePosition;
    mouseMovement = std::exchange(fedMouseMovement, Vec2(0));
    wheel = std::exchange(fedWheel, 0.0f);
    AdvanceTouches();
    AdvanceAxes(seconds);
    // Reads held directly, so keys count even while a text field takes them. A key or finger that
    // merely stays down counts as well.
    activity = held.any() || !touches.empty() || !keystrokes.empty() || mouseMovement != Vec2(0) || wheel != 0;
}

void Input::AdvanceTouches() {
    // Fingers that ended were listed for one frame and leave before new events are applied, so
    // that the same id can begin again.
    std::erase_if(touches, [](const Touch& touch) { return touch.IsOver(); });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = Vec2(0);
    }
    std::size_t applied = 0;
    // Stops at the first event that has to wait and keeps everything behind it, other fingers'
    // events included, so the order holds. A tap fed within one frame shows as Began in the next
    // frame, as Ended in the one after, and is then gone.
    while (applied < fedTouches.size() && ApplyTouch(fedTouches[applied])) {
        ++applied;
    }
    fedTouches.erase(fedTouches.begin(), fedTouches.begin() + static_cast<std::ptrdiff_t>(applied));
}

/// Returns false if the event has to wait for the next frame, so that every beginning and end of a touch is seen.
bool Input::ApplyTouch(const Touch& fed) {
    const auto touch = std::ranges::find(touches, fed.id, &Touch::id);
    if (touch == touches.end()) {
        // A movement or end without a known beginning is used up without effect.
        if (fed.phase == TouchPhase::Began) {
            touches.push_back(fed);
        }
        return true;
    }
    if (touch->IsOver() || touch->phase == TouchPhase::Began) {
        return false;
    }
    // Several movements in one frame add up: from 10 to 13 to 18 gives a delta of 8.
    touch->delta += fed.position - touch->position;
    touch->position = fed.position;
    if (fed.IsOver()) {
        touch->phase = fed.phase;
    } else if (touch->delta != Vec2(0)) {
        touch->phase = TouchPhase::Moved;
    }
    return true;
}

void Input::AdvanceAxes(float seconds) {
    // A new row in the table also needs a higher KeyAxisCount in the header.
    static_assert(KeyAxes.size() == KeyAxisCount);
    const auto strength = [this](const std::array<Key, 2>& keys) {
        return IsHeld(keys[0]) || IsHeld(keys[1]) ? 1.0f : 0.0f;
    };
    for (std::size_t index = 0; index < KeyAxes.size(); ++index) {
        const KeyAxis& axis = KeyAxes[index];
        // Both keys of one side count once, so D with the right arrow gives 1, and opposite sides
        // cancel out to 0.
        const float target = strength(axis.positive) - strength(axis.negative);
        float& value = keyAxes[index];
        if (target * value < 0) {
            value = 0;  // instead of easing back to 0 first, so that a change of direction takes effect at once
        }
        value = MoveTowards(value, target, axis.rate * seconds);
    }
}

}  // namespace Engine
