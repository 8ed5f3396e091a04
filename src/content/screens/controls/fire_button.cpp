#include "content/screens/controls/fire_button.h"

#include "content/screens/kit/kit.h"
#include "game/match/controls/mobile_input.h"
#include "game/services/input/pointer_stay.h"
#include "game/services/input/touchpad.h"

namespace Content {

using namespace Kestrum::InputSystem;

namespace {

/// Draws a cartridge from plain shapes, because a picture would cost the HUD two more draw calls.
Ui::Node Cartridge() {
    const auto piece = [](Vec2 size, float radius, float fromBase) {
        return Block(Theme::Text).Radius(radius).Size(size.x, size.y).Anchor(At::Bottom, {0, fromBase});
    };
    // The tip is a rotated square, stretched upwards. The neck hides its lower half.
    const Ui::Node tip = Stack(Block(Theme::Text).Radius(1).Size(12).Turned(45));
    tip.Size(12).Anchor(At::Bottom, {0, 60}).Pivot(At::Center).GetEntity().SetLocalScale({1, 3, 1});
    return Stack(tip, piece({16, 20}, 1, 40), piece({22, 28}, 6, 20), piece({22, 28}, 1, 7), piece({22, 4}, 1, 0))
        .Size(22, 80)
        .Turned(-45);
}

}  // namespace

Ui::Node FireButton(const Ref<MobileInput>& input) {
    const Ui::Node button = HudDisc("", 128)
                                .Named("Fire")
                                .Border(Theme::Accent.WithAlpha(0.8f), 3)
                                .Children(Cartridge().Anchor(At::Center));
    const Ref<PointerStay> held = button.Add<PointerStay>();
    held->pointerStayEvent.Add(input, &MobileInput::OnFireRequest);
    held->pointerUpEvent.Add(input, &MobileInput::OnFireButtonUp);
    input->touchpads.push_back(button.Add<Touchpad>());
    return button;
}

}  // namespace Content
