#pragma once

#include "engine/audio/audio_source.h"
#include "engine/scene/component.h"
#include "game/match/soldier/player_records.h"
#include "game/match/soldier/shot_report.h"
#include "rules/catalogue.h"

namespace Engine {
class ParticleSystem;
}  // namespace Engine

namespace Kestrum::Morvask2::Item {
class WeaponVisualManager;
}

namespace Kestrum::Morvask2::Player::Weapon {

class RecoilFps;
class ScopeOverlay;

/// Where a weapon goes while its owner aims.
struct WeaponScopeSettings {
    Ref<Entity> WeaponParent;  ///< Under the camera's pivot.
    Ref<ScopeOverlay> scopeOverlay;
};

/// How near and distant shots are played.
struct WeaponAudio {
    AudioSettings Fire3PTemplate;
    AudioSettings FireDistantTemplate;
};

struct WeaponSounds {
    AudioClipRef Fire3P;
    AudioClipRef Fire3PSlincer;
    AudioClipRef FireDistant;
    AudioClipRef Reload;
    AudioClipRef Equip;
    AudioClipRef Aim;
    AudioClipRef AimDeactive;
    AudioClipRef EmptyShot;
};

/// A weapon that a soldier holds in his hands. This component is on the root of the weapon's model.
class PlayerWeapon final : public Component {
public:
    const Item::WeaponItem* abilities = nullptr;  ///< In the item catalogue, which outlives the weapon.
    Ref<Item::WeaponVisualManager> visualManager;
    Ref<RecoilFps> fpsRecoil;
    Ref<Entity> firePoint;      ///< Its +z is the direction of the shot.
    Ref<Entity> weaponVisuals;  ///< Switched off while a sniper's scope fills the screen.
    Ref<Entity> LeftHandIKTarget;
    Ref<Entity> RightHandIKTarget;
    Ref<ParticleSystem> muzzleParticle;
    Ref<ParticleSystem> aimedMuzzleParticle;  ///< Small enough to see the target past it.
    Ref<ParticleSystem> silencedMuzzleParticle;
    Ref<ParticleSystem> bulletCasingParticle;
    WeaponScopeSettings ScopeSettings;
    WeaponAudio AudioSettings;
    WeaponSounds sounds;

    int bulletInMagazine = 0;

    /// Applies the attachments, fills the magazine and shows the weapon.
    void SetWeaponSettings(const WeaponItemCache& attachments);

    float Damage() const { return abilities->GetDamage(); }
    bool IsSniperRifle() const { return abilities->weaponType == Item::WeaponType::SniperRifle; }
    bool Slincer() const { return hasSilencer; }
    const Item::WeaponScopeSettings& Scope() const { return abilities->ScopeSettingsOf(weaponAttachments.scope); }
    float LeftHandGripValue() const { return abilities->GripSettingsOf(weaponAttachments.grip).handValue; }
    bool CanShoot() const { return bulletInMagazine > 0; }
    bool CanReload(int reserve) const { return reserve > 0 && bulletInMagazine < abilities->magazineCapaticy; }

    /// Takes one cartridge from the magazine.
    void FireAction() { --bulletInMagazine; }
    /// Fills the magazine as far as the reserve goes. Returns how many cartridges it took from the reserve.
    int ReloadFinished(int reserve);

    void AttachTo(Entity& holder);
    void ScopeActive();
    void ScopeDisactivate(Entity& handHolder);
    /// Plays the sound, the flash and the casing of one shot. A shot sounds different from afar, unless it is silenced.
    void ShowShot();

private:
    void DoFireSound();

    WeaponItemCache weaponAttachments;
    bool hasSilencer = false;
    bool isAtEye = false;
    ShotReport report;
};

}  // namespace Kestrum::Morvask2::Player::Weapon
