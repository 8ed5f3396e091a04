/*
 * Builds an on-screen stick as an area with a ring in its middle and a knob in the ring, binds
 * ring and knob to the area's VirtualJoystick, and returns that component through `field`.
 */
#include "content/screens/controls/thumb_stick.h"

#include "content/screens/kit/kit.h"
#include "game/services/input/virtual_joystick.h"

namespace Content {
namespace {

/// Four marks inside the rim, and a ring round the knob's resting place.
Ui::Node Face(float diameter, const StickMarks& marks) {
    const auto arrow = [](const char* icon, Vec2 place) {
        return Icon(icon, 32).Tint(Theme::Text.WithAlpha(0.75f)).Anchor(place);
    };
    return HudDisc("", diameter)
        .Children(
            Dot(0.6f * diameter, Theme::Ink.WithAlpha(0.25f)).Border(Theme::Text.WithAlpha(0.2f)).Anchor(At::Center),
            arrow(marks.up, At::Top), arrow(marks.down, At::Bottom), arrow(marks.left, At::Left),
            arrow(marks.right, At::Right));
}

/// A raised cap with a dent for the thumb.
Ui::Node Knob() {
    return Dot(80, Theme::Text.WithAlpha(0.85f))
        .FadeTo(Theme::Muted.WithAlpha(0.8f))
        .Border(Theme::Glass, 2)
        .Children(Dot(56, Theme::Ink.WithAlpha(0.4f)).FadeTo(Theme::Ink.WithAlpha(0.1f)).Anchor(At::Center));
}

}  // namespace

Ui::Node ThumbStick(const char* name, Vec2 corner, Ref<Kestrum::InputSystem::VirtualJoystick>& field,
                    const StickMarks& marks) {
    constexpr float RingWidth = 176;
    constexpr Vec2 RingCentre{168, 152};
    // The area is twice as large as the ring's distance from the corner, 336 by 304, so a ring in
    // its middle rests at {168, 152}. That leaves 168 - 88 = 80 units on either side of the ring
    // and 64 above and below it.
    const Ui::Node area = Stack().Named(name).Size(2 * RingCentre.x, 2 * RingCentre.y).Anchor(corner);
    field = area.Add<Kestrum::InputSystem::VirtualJoystick>();
    const Ui::Node knob = Knob().Anchor(At::Center).Bind(field->imgJoystick);
    return area.Children(Face(RingWidth, marks).Anchor(At::Center).Bind(field->imgBackground).Children(knob));
}

}  // namespace Content
