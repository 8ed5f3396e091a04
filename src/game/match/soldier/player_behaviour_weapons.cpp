/*
 * Moves weapons between the hands and the holders, and runs aiming, reloading and the ammunition
 * reserve. The owner's requests and the slots reported to mirrors both end in Hold, which changes
 * the current slot and announces it. Aiming and reloading exclude each other: a reload ends the
 * aim, remembers it in reloadTimeAimActive, and FinishedReloading asks for it again. CurrentWeapon
 * keeps its old value while the soldier is unarmed, so the slot has to be checked before the
 * weapon is used.
 */
#include "engine/animation/solvers.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/match/soldier/character_sounds.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/match/soldier/soldier_calls.h"

namespace Kestrum::Morvask2::Player {

using Weapon::PlayerWeapon;

namespace {

constexpr double DelaySwap = 0.3;  ///< how long a soldier who has changed weapons can't use them (s)

/// Without a target the hand lets go.
void Grasp(Limb& hand, const Ref<Entity>& target) {
    hand.target = target;
    hand.positionWeight = hand.rotationWeight = target ? 1 : 0;
}

}  // namespace

void PlayerBehaviour::SetupWeapon() {
    // No weapon is assigned in this case, which is why SetupAmmoLoad checks for a first weapon.
    if (alwaysUnarmed) {
        return;
    }
    PlayerWeaponSettings& weapons = playerWeaponSettings;
    weapons.FirstWeapon = weapons.allWeapons.at(playerItems.allValues.primaryWeapon);
    weapons.FirstWeapon->SetWeaponSettings(playerItems.weapon1);
    if (playerItems.twoWeapon) {
        weapons.SecondWeapon = weapons.allWeapons.at(playerItems.allValues.secondaryWeapon);
        weapons.SecondWeapon->SetWeaponSettings(playerItems.weapon2);
    }
    Hold(startUnarmed ? NoWeapon : PrimarySlot);
}

void PlayerBehaviour::SetupAmmoLoad() {
    const Ref<PlayerWeapon> first = FirstWeaponBehavior();
    if (!first) {
        return;
    }
    // With one weapon, its magazine counts twice, so the average is its own size.
    const Ref<PlayerWeapon> second = SecondWeaponBehavior() ? SecondWeaponBehavior() : first;
    // Integer division rounds down: magazines of 30 and 15 rounds average 22. If suit, vest and
    // bag hold 2, 3 and 4 magazines, the reserve is 9 * 22 = 198 rounds, shared by both weapons.
    const int magazineSize = (first->abilities->magazineCapaticy + second->abilities->magazineCapaticy) / 2;
    int magazines = 0;
    for (const int id : {playerItems.allValues.suit, playerItems.allValues.vest, playerItems.allValues.bag}) {
        magazines += Item::ItemManagement::Get().soldierItems.at(id).ammoLoad;
    }
    m_MaxAmmoLoad = magazines * magazineSize;
    ResetAmmoLoad();
}

void PlayerBehaviour::ResetAmmoLoad() {
    m_Ammo = m_MaxAmmoLoad;
    for (const Ref<PlayerWeapon>& weapon : {FirstWeaponBehavior(), SecondWeaponBehavior()}) {
        if (weapon) {
            // The magazines are filled in addition to the reserve, not out of it.
            weapon->bulletInMagazine = weapon->abilities->magazineCapaticy;
        }
    }
    AmmoLoadChanged.Call();
}

bool PlayerBehaviour::IsSwapingWeapon() const {
    return Time::Now() < swapEnds;
}

bool PlayerBehaviour::Carries(int slot) const {
    return (slot == PrimarySlot && FirstWeaponBehavior()) || (slot == SecondarySlot && SecondWeaponBehavior());
}

void PlayerBehaviour::RequestRifle(int slot) {
    // Has to come first, because IsFreeToPose refuses a soldier with an emote. A request that is
    // then refused still ends the emote.
    StopEmote();
    // Putting the weapon away makes sense only if one is held. Any other slot must contain a
    // weapon.
    const bool isPossible = slot == NoWeapon ? !IsUnarmedMode() : Carries(slot);
    if (!isPossible || reloading || IsSwapingWeapon() || !IsFreeToPose()) {
        return;
    }

    const bool wasAiming = aiming;
    // A soldier who was aiming gets no swap delay, since he takes aim again at once with the new
    // weapon.
    if (!wasAiming) {
        swapEnds = Time::Now() + DelaySwap;
    }
    // Must precede Hold. It puts the current weapon back in the hand, and after Hold that would be
    // the new weapon instead of the old one.
    DeactivateAiming();
    // Asking for the slot that is already held puts its weapon away, so the same request works as
    // a toggle.
    Hold(slot == currentWeaponIndex ? NoWeapon : slot);
    ReloadIfEmpty();
    if (reloading) {
        // Reload saw the aim already ended and stored false, so the earlier state is put back
        // here. The soldier then aims once the magazine is full.
        reloadTimeAimActive = wasAiming;
    } else if (wasAiming && !IsUnarmedMode()) {
        ActivateAiming();
    }
}

void PlayerBehaviour::UpdateWeaponState(int index) {
    // The soldier's record may lack this weapon, if he took it off on another device. Then the primary one is shown, or
    // he would look unarmed.
    const int slot = index == NoWeapon || Carries(index) ? index : PrimarySlot;
    // Carries is checked again because the primary slot chosen above may itself be empty, as
    // before the record has been applied.
    if (slot != currentWeaponIndex && (slot == NoWeapon || Carries(slot))) {
        Hold(slot);
    }
    // Set after Hold, so the first slot that a mirror learns once the record is there makes no
    // equip sound. Later changes do.
    weaponIsKnown = DataReciveComplate;
}

void PlayerBehaviour::Hold(int slot) {
    PlayerWeaponSettings& weapons = playerWeaponSettings;
    // FirstWeapon must exist. A weapon outside the chosen slot goes to its own holder, so NoWeapon
    // stows both.
    weapons.FirstWeapon->AttachTo(slot == PrimarySlot ? *weapons.HandHolder : *weapons.WeaponHolder_R);
    if (weapons.SecondWeapon) {
        weapons.SecondWeapon->AttachTo(slot == SecondarySlot ? *weapons.HandHolder : *weapons.WeaponHolder_L);
    }
    playerAnimation->SetWeaponIndex(slot);
    if (slot == NoWeapon) {
        playerAnimation->SetLeftHandValue(PlayerAnimation::FreeHand);
    } else {
        weapons.CurrentWeapon = slot == PrimarySlot ? weapons.FirstWeapon : weapons.SecondWeapon;
        // Reads CurrentWeapon, so it has to follow the assignment above.
        SetWeaponLeftHand();
    }

    // The index changes before the events, so listeners already see the new slot. Holding the same
    // slot again refreshes the attachments but stays silent.
    const int before = std::exchange(currentWeaponIndex, slot);
    if (slot == before) {
        return;
    }
    ChangeWeapon.Call(slot);
    if (alive && (IsMine() || weaponIsKnown)) {
        playerAudio.characterSound->PlayEquipRifleAudio();
    }
    // These events mark only the step between unarmed and armed. Going from the primary to the
    // secondary weapon raises ChangeWeapon alone.
    if (slot == NoWeapon) {
        UnarmedMode.Call();
    } else if (before == NoWeapon) {
        RifleMode.Call();
    }
}

void PlayerBehaviour::SetWeaponLeftHand() {
    const PlayerWeapon& weapon = *CurrentWeaponBehaviour();
    // The left hand follows a point on the weapon itself, while the right hand's existing target
    // is moved to the place stored for this weapon.
    playerIK.leftHandIK->target = weapon.LeftHandIKTarget;
    playerIK.RightHandIKTarget->SetLocalPosition(weapon.abilities->RightHandTargetPos);
    playerAnimation->SetLeftHandValue(weapon.LeftHandGripValue());
}

void PlayerBehaviour::OnAimActivateRequested() {
    if (!IsFreeToAct() || reloading || IsUnarmedMode()) {
        return;
    }
    if (aiming) {
        DeactivateAiming();
    } else {
        ActivateAiming();
    }
}

void PlayerBehaviour::ActivateAiming() {
    // A repeated call does nothing, so the events and sounds come once per change.
    if (std::exchange(aiming, true)) {
        return;
    }
    PlayerWeapon& weapon = *CurrentWeaponBehaviour();
    Events::Get().ChangeSensivityType.Call(GameValues::SensivityOf(weapon.Scope().scopeType));
    weapon.ScopeActive();
    // The weapon now hangs from the camera's pivot, and the hands reach for it.
    Grasp(playerIK.fullBodyIK->rightHand, weapon.RightHandIKTarget);
    PlayerAimActivated.Call();
    playerAudio.characterSound->PlayAimAudio();
}

void PlayerBehaviour::DeactivateAiming() {
    if (!std::exchange(aiming, false)) {
        return;
    }
    Events::Get().ChangeSensivityType.Call(GameValues::SensivitysType::Player_TPS_Free);
    CurrentWeaponBehaviour()->ScopeDisactivate(*playerWeaponSettings.HandHolder);
    Grasp(playerIK.fullBodyIK->rightHand, nullptr);
    PlayerAimDeactivated.Call();
    playerAudio.characterSound->PlayAimDeactiveAudio();
}

void PlayerBehaviour::OnReloadRequest() {
    if (IsFreeToAct() && !reloading && !IsUnarmedMode() && CurrentWeaponBehaviour()->CanReload(m_Ammo)) {
        Reload();
    }
}

void PlayerBehaviour::Reload() {
    reloading = true;
    // Must be read before DeactivateAiming below clears it. The ammunition stays untouched until
    // FinishedReloading.
    reloadTimeAimActive = aiming;
    onlinePlayer.pw->Call(SoldierCalls::ReloadRPC, Online::Target::Others);
    playerAnimation->ReloadingTrigger();
    DeactivateAiming();
}

void PlayerBehaviour::ReloadIfEmpty() {
    if (!IsUnarmedMode() && !CurrentWeaponBehaviour()->CanShoot()) {
        // Goes through the request and not straight to Reload, so an empty reserve or a reload
        // under way stops it.
        OnReloadRequest();
    }
}

/// Plays the animation on mirrors, a moment later. The soldier may just have changed weapons, and the stream tells a
/// mirror of the new one only after this call.
void PlayerBehaviour::ReloadRPC() {
    constexpr double WeaponsNews = 0.15;  // s
    if (!IsMine()) {
        After(WeaponsNews, [this] {
            // Checked after the wait, because he may have died or entered a vehicle in the
            // meantime.
            if (alive && !inVehicle) {
                playerAnimation->ReloadingTrigger();
            }
        });
    }
}

void PlayerBehaviour::FinishedReloading() {
    // An animation that ends after CancelReload must not take ammunition. Clearing the flag first
    // also lets the aim request below pass its own check.
    if (!std::exchange(reloading, false)) {
        return;
    }
    // The weapon returns the rounds it took: 20 out of a reserve of 100 leave 80.
    m_Ammo -= CurrentWeaponBehaviour()->ReloadFinished(m_Ammo);
    PlayerReloaded.Call();
    if (std::exchange(reloadTimeAimActive, false)) {
        AimActivateRequested.Call();
    }
}

void PlayerBehaviour::CancelReload() {
    // Neither the magazine nor the reserve changes, and the remembered aim is dropped, so nothing
    // resumes later.
    reloading = false;
    reloadTimeAimActive = false;
    playerAnimation->StopReloading();
}

}  // namespace Kestrum::Morvask2::Player
