/*
 * Keeps one capture for each finger that is down, from the touch that begins it to the one that
 * ends it. `Run` passes each touch to `Press`, `Move` or `Lift`, which call the handlers of the
 * entities that were chosen when the finger went down. A drag that begins rules out the click, so
 * one finger cannot do both. The latest click on a control outlives its frame, because `IsStray`
 * measures later presses against it, and scrolling erases it.
 */
#include "engine/ui/internal/pointer_router.h"

#include <algorithm>
#include <cmath>

#include "engine/core/guard.h"
#include "engine/input/input.h"
#include "engine/scene/app.h"
#include "engine/ui/group.h"
#include "engine/ui/system.h"
#include "engine/ui/widgets/button.h"

namespace Engine::Ui {
namespace {

template <class Handler>
void Send(const Ref<Entity>& target, void (Handler::*hook)(const Pointer&), const Pointer& pointer) {
    if (!target) {
        return;
    }
    ForEachHandler<Handler>(*target, [&](Handler& handler) { Guarded([&] { (handler.*hook)(pointer); }); });
}

// The nearest entity with the handler is found first and asked about input afterwards. If it takes
// none, the result is null; the search does not go on to an ancestor further up.
template <class Handler>
Ref<Entity> Receiver(const Ref<Entity>& hit) {
    const Ref<Entity> entity = NearestWith<Handler>(hit);
    return entity && TakesInput(*entity) ? entity : nullptr;
}

// One handler that names the axis is enough. `DragAxis::Any` equals neither direction, so an
// entity with only such handlers wants nothing in particular.
bool Wants(const Entity& entity, DragAxis axis) {
    bool wants = false;
    ForEachHandler<DragHandler>(entity, [&](DragHandler& handler) { wants = wants || handler.WantedAxis() == axis; });
    return wants;
}

/// Returns the entity that gets a drag which began on `first` and has gone as far as `travel`.
Ref<Entity> TakerOf(const Ref<Entity>& first, Vec2 travel) {
    // A travel of (3, -8) is vertical, as 8 > 3. Equal parts count as horizontal.
    const bool isVertical = std::abs(travel.y) > std::abs(travel.x);
    const DragAxis axis = isVertical ? DragAxis::Vertical : DragAxis::Horizontal;
    // `first` loses the drag only if one of its own handlers asks for the other direction.
    if (!Wants(*first, isVertical ? DragAxis::Horizontal : DragAxis::Vertical)) {
        return first;
    }
    for (Entity* above = first->ParentOrNull(); above; above = above->ParentOrNull()) {
        if (Wants(*above, axis)) {
            // The nearest ancestor that wants the axis settles the matter. If it takes no input,
            // the drag stays with `first`, even if one further up would take it.
            return TakesInput(*above) ? above : first;
        }
    }
    return first;
}

/// Whether both buttons leave a page, such as the "Back" of a page and of the one before it. A player who knows the way
/// taps them in quick succession.
bool AreNestedBackButtons(const Ref<Entity>& first, const Ref<Entity>& second) {
    const auto leadsOut = [](const Ref<Entity>& target) {
        const Ref<KeyShortcut> shortcut = target ? target->Get<KeyShortcut>() : nullptr;
        return shortcut && shortcut->key == Key::Escape;
    };
    return leadsOut(first) && leadsOut(second) && first->Name() == second->Name();
}

bool ClicksOnPress(const Ref<Entity>& target) {
    const Ref<Button> button = target ? target->Get<Button>() : nullptr;
    return button && button->clicksOnPress;
}

}  // namespace

void PointerRouter::Run(const Input& input, System& system) {
    for (const Touch& touch : input.Touches()) {
        if (touch.phase == TouchPhase::Began) {
            Press(touch, system);
            continue;
        }
        // A touch whose beginning made no capture here is ignored.
        const auto capture = std::ranges::find(captures, touch.id, [](const Capture& held) { return held.pointer.id; });
        if (capture == captures.end()) {
            continue;
        }
        capture->pointer.position = touch.position;
        capture->pointer.delta = touch.delta;
        // A resting finger sends no `OnDrag`, but its capture is still updated and can still be
        // lifted below.
        if (touch.delta != Vec2(0)) {
            Move(*capture);
        }
        if (touch.IsOver()) {
            Lift(*capture, touch.phase == TouchPhase::Ended, system);
            captures.erase(capture);
        }
    }
    if (input.Wheel() != 0 && !input.IsPointerLocked()) {
        if (const Ref<Entity> target = Receiver<WheelHandler>(system.HitTest(input.MousePosition()))) {
            ForgetClickWithin(*target);
            ForEachHandler<WheelHandler>(*target, [&](WheelHandler& handler) { handler.OnWheel(input.Wheel()); });
        }
    }
}

bool PointerRouter::IsStray(Vec2 position, System& system) const {
    constexpr double LongestPause = 0.5;  // s
    constexpr float Spot = 0.06f;         // of the screen's height
    const Vec2 away = position - latestClick.position;
    // On a screen 1000 pixels high, the second press must lie within 60 pixels of the first click.
    // Before the first click, and after it has been forgotten, the time is -Infinity, so the pause
    // is endless and no press is stray.
    if (Time::Now() - latestClick.time > LongestPause || glm::length(away) > Spot * system.ScreenSize().y) {
        return false;
    }
    const Ref<Entity> second = Receiver<PressHandler>(system.HitTest(position));
    // If the first target is still under the first tap, nothing new came up: the player taps something beside it.
    return second != latestClick.target && !AreNestedBackButtons(latestClick.target, second) &&
           Receiver<PressHandler>(system.HitTest(latestClick.position)) != latestClick.target;
}

bool PointerRouter::HasClicked() const {
    // The exact comparison holds as long as `Time::Now()` returns the very value that `Lift`
    // stored.
    return latestClick.time == Time::Now();
}

void PointerRouter::ForgetClickWithin(const Entity& list) {
    if (latestClick.target && latestClick.target->IsWithin(list)) {
        latestClick = {};
    }
}

void PointerRouter::Press(const Touch& touch, System& system) {
    const Ref<Entity> hit = system.HitTest(touch.position);
    // Both receivers come from the same hit but are looked up separately, so a button can hold the
    // press while the list around it waits for a drag.
    Capture capture{
        .pointer = {.id = touch.id, .position = touch.position, .pressPosition = touch.position, .over = hit},
        .pressed = Receiver<PressHandler>(hit),
        .dragged = Receiver<DragHandler>(hit),
        .isStray = IsStray(touch.position, system)};
    // This precedes the step that may empty `pressed`, so the focus goes by what was really hit.
    system.DropFocusUnless(capture.pressed);
    // With `pressed` empty, such a button hears neither down, up nor click. Other stray targets
    // still get down and up, and `Lift` withholds just the click.
    if (capture.isStray && ClicksOnPress(capture.pressed)) {
        capture.pressed = nullptr;
    }
    captures.push_back(capture);
    Send(capture.pressed, &PressHandler::OnPointerDown, capture.pointer);
}

void PointerRouter::Move(Capture& capture) {
    if (!capture.dragged || !capture.dragged->IsActive()) {
        return;
    }
    if (!capture.isDragging) {
        // The largest threshold among the handlers counts. With 0 and 12, a travel of (6, 8) has
        // the length 10 and does not begin a drag yet.
        float threshold = 0;
        ForEachHandler<DragHandler>(
            *capture.dragged, [&](DragHandler& handler) { threshold = std::max(threshold, handler.DragThreshold()); });
        const Vec2 travel = capture.pointer.position - capture.pointer.pressPosition;
        if (glm::length(travel) < threshold) {
            return;
        }
        capture.dragged = TakerOf(capture.dragged, travel);
        capture.isDragging = true;
        // Emptying `pressed` keeps `Lift` from sending a second `OnPointerUp`. An entity that is
        // both pressed and dragged keeps its press until the finger is lifted.
        if (capture.pressed != capture.dragged) {
            Send(std::exchange(capture.pressed, nullptr), &PressHandler::OnPointerUp, capture.pointer);
        }
        ForgetClickWithin(*capture.dragged);
        Send(capture.dragged, &DragHandler::OnBeginDrag, capture.pointer);
    }
    // The frame that begins the drag gets here too, so `OnBeginDrag` is followed at once by an
    // `OnDrag`.
    Send(capture.dragged, &DragHandler::OnDrag, capture.pointer);
}

void PointerRouter::Lift(Capture capture, bool mayClick, System& system) {
    // A touch that is over without having ended has nothing under it, so it cannot match a pressed
    // entity and does not click.
    capture.pointer.over = mayClick ? system.HitTest(capture.pointer.position) : nullptr;
    // This is settled before `OnPointerUp` is sent, so nothing that handler changes can affect it.
    // Two nulls compare equal here, hence the check of `pressed` below.
    const bool clicks =
        !capture.isStray && !capture.isDragging && Receiver<PressHandler>(capture.pointer.over) == capture.pressed;
    Send(capture.pressed, &PressHandler::OnPointerUp, capture.pointer);
    if (clicks && capture.pressed) {
        // Only a click on a control can bring up something else.
        if (capture.pressed->Get<Control>()) {
            // Stored before `OnClick` is sent, so that `HasClicked` is already true for whatever
            // the click brings up.
            latestClick = {capture.pressed, capture.pointer.position, Time::Now()};
        }
        Send(capture.pressed, &PressHandler::OnClick, capture.pointer);
    }
    if (capture.isDragging) {
        Send(capture.dragged, &DragHandler::OnEndDrag, capture.pointer);
    }
}

}  // namespace Engine::Ui
