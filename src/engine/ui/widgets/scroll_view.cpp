/*
 * Scrolls by setting the content's offset, from which Position is read back. Drags, the wheel,
 * glides and new layouts go through MoveTo, which clamps to the range and notes whether the end is
 * in view. While a finger drags, OnLateUpdate follows its speed; after the release it uses that
 * speed to glide. OnArranged and Draw cope with a missing content, but the scrolling itself needs
 * it set.
 */
#include "engine/ui/widgets/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/input/input.h"
#include "engine/scene/app.h"
#include "engine/ui/draw_list.h"
#include "engine/ui/element.h"
#include "engine/ui/system.h"

namespace Engine::Ui {
namespace {

constexpr float ThresholdUnits = 10;
constexpr float UnitsPerNotch = 72;
constexpr float Friction = 3.5f;        ///< 1/s
constexpr float VelocityTracking = 25;  ///< how quickly the fling's speed follows the finger's (1/s)
constexpr float SlowestGlide = 10;      ///< units/s
constexpr float MarkThickness = 3;
constexpr float ShortestMark = 32;

/// Whether a finger has just come down within an entity, on any row.
bool IsTouchedAnew(const Entity& entity) {
    return std::ranges::any_of(Input::Current().Touches(), [&](const Touch& touch) {
        const Ref<Entity> hit = touch.phase == TouchPhase::Began ? System::Current().HitTest(touch.position) : nullptr;
        return hit && hit->IsWithin(entity);
    });
}

}  // namespace

float ScrollView::Position() const {
    return horizontal ? -content->Offset().x : content->Offset().y;
}

float ScrollView::Range() {
    content->Rebuild();
    return LaidOutRange();
}

float ScrollView::LaidOutRange() const {
    const Vec2 excess = content->LaidOutRect().Size() - GetElement().LaidOutRect().Size();
    return std::max(horizontal ? excess.x : excess.y, 0.0f);
}

void ScrollView::SetPosition(float units) {
    content->Rebuild();
    StopMovement();
    MoveTo(units);
}

bool ScrollView::MoveTo(float units) {
    const float range = LaidOutRange();
    const float position = Clamp(units, 0, range);
    content->SetOffset(horizontal ? Vec2(-position, 0) : Vec2(0, position));
    isAtEnd = position >= range - 1;
    // An inner value passes the clamp unchanged, so the exact comparison tells whether a limit was
    // crossed.
    return position == units;
}

void ScrollView::OnCreate() {
    Graphic::OnCreate();
    GetElement().arranged.Add(this, &ScrollView::OnArranged);
}

void ScrollView::OnArranged() {
    if (content) {
        // isAtEnd still describes the old layout: at 200 of 200, a new row of 50 moves the
        // position to 250. Otherwise the current position is set again, to clamp it to the new
        // range.
        MoveTo(followsEnd && isAtEnd && fingers == 0 ? LaidOutRange() : Position());
    }
}

void ScrollView::OnLateUpdate() {
    if (!IsMoving()) {
        return;
    }
    const float seconds = Time::RealDelta();
    if (fingers > 0) {
        // At 0.02 s the weight is 0.5, so 6 units in this frame (300 units/s) raise a speed of 0
        // to 150. A finger that rests before its release brings the speed down again.
        velocity = Lerp(velocity, std::exchange(frameTravel, 0.0f) / seconds, VelocityTracking * seconds);
        return;
    }
    // Exponential decay slows the glide alike at different frame rates; from 700 units/s it covers
    // about 200 units.
    velocity *= std::exp(-Friction * seconds);
    if (IsTouchedAnew(GetEntity()) || !MoveTo(Position() + velocity * seconds) || std::abs(velocity) < SlowestGlide) {
        StopMovement();
    }
}

void ScrollView::OnDisable() {
    fingers = 0;
    StopMovement();
}

void ScrollView::OnBeginDrag(const Pointer&) {
    ++fingers;
    frameTravel = 0;
    StopMovement();
}

void ScrollView::OnDrag(const Pointer& pointer) {
    const Vec2 scale = GetEntity().WorldScale();
    if (scale.x == 0 || scale.y == 0) {
        return;
    }
    // Converts screen lengths to canvas units. Dragging left or up scrolls forward.
    const float travel = horizontal ? -pointer.delta.x / scale.x : pointer.delta.y / scale.y;
    frameTravel += travel;
    MoveTo(Position() + travel);
}

void ScrollView::OnEndDrag(const Pointer&) {
    fingers = std::max(fingers - 1, 0);
    if (!inertia) {
        StopMovement();
    }
}

float ScrollView::DragThreshold() const {
    return ThresholdUnits * GetEntity().WorldScale().x;
}

void ScrollView::OnWheel(float notches) {
    SetPosition(Position() - notches * UnitsPerNotch);
}

void ScrollView::Draw(DrawList& list, const Pen& pen, const Element& element) {
    const float range = content ? LaidOutRange() : 0;
    if (range < 1 || GetColor().a <= 0) {
        return;
    }
    const Rect window = element.LaidOutRect();
    const float span = horizontal ? window.Size().x : window.Size().y;
    // A window of 400 and a range of 1200 give a bar of 100, which starts at 150 when the position
    // is 600. As y points up, a vertical bar is measured down from window.max.
    const float length = std::max(span * span / (span + range), ShortestMark);
    const float start = (span - length) * Clamp01(Position() / range);
    const Vec2 corner = horizontal ? window.min + Vec2(start, 0) : window.max - Vec2(MarkThickness, start + length);
    BoxStyle style{.radius = FullyRound};
    style.corners.fill(GetColor());
    list.AddBox(pen, {corner, corner + (horizontal ? Vec2(length, MarkThickness) : Vec2(MarkThickness, length))},
                style);
}

}  // namespace Engine::Ui
