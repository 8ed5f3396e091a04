/*
 * Each shot adds a kick to a stored offset. Each physics step fades that offset towards zero and
 * draws the model's local position after it, so quick shots pile up.
 */
#include "game/match/soldier/weapon/recoil_fps.h"

#include "engine/scene/scene.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Player::Weapon {

void RecoilFps::Fire() {
    const Vec3 jolt = abilities->FpsRecoilSettings.GeriTepmeVurus;
    // Sideways and vertical kicks go randomly either way, but z gets its full value.
    CurrentRecoil3 += Vec3{Dice().Float(-jolt.x, jolt.x), Dice().Float(-jolt.y, jolt.y), jolt.z};
}

void RecoilFps::OnFixedUpdate() {
    const Item::WeaponFPSRecoilSettings& springs = abilities->FpsRecoilSettings;
    CurrentRecoil3 = Lerp(CurrentRecoil3, Vec3(), Time::Delta() * springs.Geritepme3);
    Entity& model = *RecoilPositionTranform;
    model.SetLocalPosition(
        Lerp(model.LocalPosition(), CurrentRecoil3, Time::Delta() * springs.PozisyonGeriDonusZamani));
}

}  // namespace Kestrum::Morvask2::Player::Weapon
