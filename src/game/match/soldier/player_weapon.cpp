/*
 * Fits a weapon with its attachments, moves it between hand and eye, and plays its shots.
 * SetWeaponSettings has to run before the weapon is aimed or fired, because the scope, the
 * silencer flag and the full magazine come from it. ScopeActive and ScopeDisactivate then keep
 * `isAtEye`, by which ShowShot picks the flash or leaves it out.
 */
#include "game/match/soldier/player_weapon.h"

#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/weapon/scope_overlay.h"
#include "game/services/items/weapon_visual_manager.h"

namespace Kestrum::Morvask2::Player::Weapon {

void PlayerWeapon::SetWeaponSettings(const WeaponItemCache& attachments) {
    weaponAttachments = attachments;
    visualManager->SetNonDefaultItems(attachments.skin, attachments.scope, attachments.grip, attachments.muzzle);
    const Item::WeaponGripSettings& grip = abilities->GripSettingsOf(attachments.grip);
    LeftHandIKTarget->SetLocalPose(grip.position, Euler(grip.rotation));
    hasSilencer = abilities->attachments.at(attachments.muzzle).isSlincer;
    bulletInMagazine = abilities->magazineCapaticy;
    GetEntity().SetActive(true);
}

int PlayerWeapon::ReloadFinished(int reserve) {
    // With room for 30, 12 loaded and a reserve of 10, this takes min(18, 10) = 10. The caller has
    // to subtract the result from the reserve.
    const int loaded = std::min(abilities->magazineCapaticy - bulletInMagazine, reserve);
    bulletInMagazine += loaded;
    return loaded;
}

void PlayerWeapon::AttachTo(Entity& holder) {
    GetEntity().SetParent(holder, Keep::LocalPose);
    GetEntity().SetLocalPose({}, {});
}

void PlayerWeapon::ScopeActive() {
    // The eye is in the same place for every sight, and the weapon is brought up to it.
    AttachTo(*ScopeSettings.WeaponParent);
    // AttachTo has just zeroed the local pose, so this must come after it.
    GetEntity().SetLocalPosition(-Scope().cameraPosition);
    isAtEye = true;
    visualManager->SetShadow(false);
    if (IsSniperRifle()) {
        ScopeSettings.scopeOverlay->OpenScopeTexture(Scope().fullscreenScopeID);
    }
}

void PlayerWeapon::ScopeDisactivate(Entity& handHolder) {
    AttachTo(handHolder);
    isAtEye = false;
    visualManager->SetShadow(true);
    weaponVisuals->SetActive(true);
    ScopeSettings.scopeOverlay->CloseScopeTexture();
}

void PlayerWeapon::ShowShot() {
    DoFireSound();
    bulletCasingParticle->Emit(1);
    constexpr float WidestLens = 30;  // degrees; in a narrower view the flash would hide the target, so it is left out
    // Sound and casing have already been played, so only the flash is skipped.
    if (isAtEye && GameValues::GetScopeFieldOfView(Scope().scopeType) < WidestLens) {
        return;
    }
    if (hasSilencer) {
        silencedMuzzleParticle->Play();
    } else {
        (isAtEye ? aimedMuzzleParticle : muzzleParticle)->Play();
    }
}

void PlayerWeapon::DoFireSound() {
    const Vec3 position = GetEntity().Position();
    // A silenced shot counts as near at any distance, so the distant clip and template are not
    // used for it.
    const bool isNear = hasSilencer || IsNearLocalSoldier(position);
    const AudioClipRef& nearClip = hasSilencer ? sounds.Fire3PSlincer : sounds.Fire3P;
    Engine::AudioSettings shot = isNear ? AudioSettings.Fire3PTemplate : AudioSettings.FireDistantTemplate;
    shot.clip = isNear ? nearClip : sounds.FireDistant;
    report.Play(position, shot);
}

}  // namespace Kestrum::Morvask2::Player::Weapon
