/*
 * Opens and closes the full map by playing its panel animations, and remembers whether it is open.
 */
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"

#include <utility>

#include "engine/ui/animator.h"

namespace Kestrum::Morvask2::Player::HudNavigation {

void PlayerHudNavigationCanvas::OpenFullmap() {
    // `exchange` returns the old state, so opening an open map does not restart the animation.
    if (!std::exchange(fullMapIsOn, true)) {
        fullmapAnimator->Play("Panel In");
    }
}

void PlayerHudNavigationCanvas::CloseFullmap() {
    if (std::exchange(fullMapIsOn, false)) {
        fullmapAnimator->Play("Panel Out");
    }
}

}  // namespace Kestrum::Morvask2::Player::HudNavigation
