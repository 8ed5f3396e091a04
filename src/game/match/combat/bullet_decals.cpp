/*
 * Chooses the names of bullet marks, by kind of target or by surface material, and has Place take
 * them from the pool, turned along the surface normal. DecalSound adds a sound with a pitch
 * between 0.92 and 1.08 whenever its entity is enabled.
 */
#include "game/match/combat/bullet_decals.h"

#include "engine/audio/audio_source.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/object_pooling.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr float PitchSpread = 0.08f;

void Place(std::string_view poolName, const RaycastHit& hit) {
    if (const Ref<ObjectPoolingBase> pool = ObjectPoolingBase::Instance()) {
        pool->Instantiate(poolName, hit.point, LookRotation(hit.normal));
    }
}

}  // namespace

void BulletDecals::InstantiateStaticDecals(const RaycastHit& hit, int id) const {
    Place(staticDecals.at(id), hit);
}

void BulletDecals::InstantiateDynamicDecals(const RaycastHit& hit) const {
    const std::string& material = hit.collider->material.name;
    if (material.empty()) {
        Place(decalProperties.at(0).name, hit);
        return;
    }
    // The loop does not stop at a match: a material named "WetMetal" gets the marks of both "Wet"
    // and "Metal". The check for empty text is needed because find locates an empty string in any
    // name.
    for (const DecalProperty& decal : decalProperties) {
        if (!decal.surfacePhysicMaterial.empty() && material.find(decal.surfacePhysicMaterial) != std::string::npos) {
            Place(decal.name, hit);
        }
    }
}

void DecalSound::OnEnable() {
    if (!sounds.empty()) {
        AudioSource& source = *GetEntity().Get<AudioSource>();
        source.clip = Dice().Pick(sounds);
        source.pitch = 1 + Dice().Float(-PitchSpread, PitchSpread);
        source.Play();
    }
}

}  // namespace Kestrum::Morvask2
