/*
 * Plays the animation that suits the soldier's scene each time he is enabled, and in the lobby
 * also applies the last grip value of his left hand and switches on the solvers for both hands.
 */
#include "game/menu/stage/menu_character_animation.h"

#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"

namespace Kestrum::Morvask2 {

void MenuCharacterAnimation::SetLeftHandValue(float value) {
    constexpr int HandsLayer = 1;
    cacheHandValue = value;
    anim->SetLayerWeight(HandsLayer, 1);
    anim->SetFloat("LeftHandValue", value);
}

void MenuCharacterAnimation::OnCreate() {
    if (type == AnimSceneType::main) {
        SetLobbyCharacterSettings();
    }
}

void MenuCharacterAnimation::SetLobbyCharacterSettings() {
    LeftHandIK->SetEnabled(true);
    RightHandIK->SetEnabled(true);
}

void MenuCharacterAnimation::OnEnable() {
    PlaySceneAnimaton();
}

void MenuCharacterAnimation::PlaySceneAnimaton() {
    if (type == AnimSceneType::main) {
        SetLeftHandValue(cacheHandValue);
        anim->Play("LobbyScene");
    } else if (type != AnimSceneType::None) {
        // The soldier page and a friend's profile share this animation. None plays nothing.
        anim->Play("SoldierScene");
    }
}

}  // namespace Kestrum::Morvask2
