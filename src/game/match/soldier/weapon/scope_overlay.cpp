/*
 * Puts the chosen scope's picture on a canvas and switches that canvas on or off.
 */
#include "game/match/soldier/weapon/scope_overlay.h"

#include "engine/scene/entity.h"
#include "engine/ui/image.h"

namespace Kestrum::Morvask2::Player::Weapon {

void ScopeOverlay::OpenScopeTexture(int scope) {
    // An index without a picture throws here, before the canvas is shown.
    ScopeImage->SetPicture(AllScopeTextures.at(scope));
    ScopeCanvas->SetActive(true);
}

void ScopeOverlay::CloseScopeTexture() {
    ScopeCanvas->SetActive(false);
}

}  // namespace Kestrum::Morvask2::Player::Weapon
