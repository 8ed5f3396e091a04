#include "game/match/hud/player_canvas_manager.h"

#include "engine/ui/group.h"
#include "game/match/hud/weapon_selection.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::UI {

void PlayerCanvasManager::OnStart() {
    playerBehaviour->OnFootEvent.Add(this, [this] { ShowOnFootGroup(true); });
    playerBehaviour->PlayerRespawnEvent.Add(this, [this] { ShowOnFootGroup(true); });
    playerBehaviour->PlayerDeadEvent.Add(this, [this] { ShowOnFootGroup(false); });
    playerBehaviour->ChangeWeapon.Add(this, &PlayerCanvasManager::OnChangeWeapon);
    playerBehaviour->GenericAnimStartPlaying.Add(this, &PlayerCanvasManager::ShowUnarmedHint);
    playerBehaviour->GenericAnimIsStopped.Add(this, &PlayerCanvasManager::ShowUnarmedHint);
    OnChangeWeapon(playerBehaviour->CurrentWeaponIndex());
}

void PlayerCanvasManager::SetupWeaponSelector(int weapon1, int weapon2) {
    onPlayerCanvas.weaponSelection->InitWeapons(weapon1, weapon2);
}

void PlayerCanvasManager::SetAllUIVisibilty(bool state) {
    AllUIGroup->SetVisible(state);
}

void PlayerCanvasManager::SetActiveNightVisionButton(bool state) {
    onPlayerCanvas.nightVisionButton->SetActive(state);
}

void PlayerCanvasManager::SetStateNightVisionEffect(bool state) {
    onPlayerCanvas.nightVisionOnMark->SetActive(state);
}

void PlayerCanvasManager::ShowOnFootGroup(bool state) {
    onPlayerCanvas.main->SetActive(state);
    onPlayerCanvas.weaponSelection->GetEntity().SetActive(state);
}

void PlayerCanvasManager::OnChangeWeapon(int index) {
    onPlayerCanvas.weaponSelection->ChangeWeapon(index);
    onPlayerCanvas.weaponInput->SetActive(index != Morvask2::Player::NoWeapon);
    ShowUnarmedHint();
}

/// It stands on the soldier's back, and would hide his gestures.
void PlayerCanvasManager::ShowUnarmedHint() {
    const bool isGesturing = playerBehaviour->currentGenericAnim != Morvask2::Player::NoEmote;
    onPlayerCanvas.unarmedHint->SetActive(playerBehaviour->IsUnarmedMode() && !isGesturing);
}

void PlayerCrosshair::OnUpdate() {
    const auto& soldier = *playerBehaviour;
    crosshairParent->SetActive(!soldier.IsUnarmedMode() && !soldier.IsRunning() && !soldier.IsAiming());
}

}  // namespace Kestrum::Morvask2::UI
