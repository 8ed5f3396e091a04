/*
 * Turns a footstep event into a sound: a ray finds the ground, its surface name selects a kind of
 * ground, and a random clip of that kind is played at a slightly random pitch. Without ground in
 * reach, nothing plays.
 */
#include "game/match/soldier/footstep_sounds.h"

#include "engine/physics/physics.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::Player::Audio {

namespace {

constexpr double StepInterval = 0.15;  ///< the least time between two steps (s)
constexpr float RayLength = 1.3f;      ///< m, from a metre above the soles
constexpr float LowestPitch = 0.9f;

// A terrain has several layers, so the name depends on the point that was hit. Other colliders
// have one material.
std::string SurfaceAt(const RaycastHit& ground) {
    if (const Ref<Terrain> terrain = ground.GetEntity().Get<Terrain>()) {
        const TextureRef& texture = terrain->LayerAt(ground.point).texture;
        return texture ? texture->Name() : "";
    }
    return ground.collider->material.name;
}

}  // namespace

void FootstepSounds::OnCreate() {
    Receive("PlayFootstepSound", &FootstepSounds::PlayFootstepSound);
}

void FootstepSounds::PlayFootstepSound() {
    // Of events at 0, 0.1 and 0.2 s, the second is dropped.
    if (Time::Now() < nextStep) {
        return;
    }
    nextStep = Time::Now() + StepInterval;
    // Starting a metre up, the ray reaches 0.3 m below the soles.
    const Ray down{GetEntity().Position() + GetEntity().Up(), -Axis::Up};
    if (const std::optional<RaycastHit> ground = Physics::Raycast(down, RayLength, {.layers = SceneryLayers})) {
        audioSource->clip = Dice().Pick(KindOf(SurfaceAt(*ground)).footstepSounds);
        audioSource->pitch = Dice().Float(LowestPitch, 1);
        audioSource->Play();
    }
}

const TextureType& FootstepSounds::KindOf(const std::string& surface) const {
    const std::vector<TextureType>& kinds = footsetpData.textureTypes;
    const auto listed = std::ranges::find_if(
        kinds, [&](const TextureType& kind) { return std::ranges::count(kind.surfaces, surface) > 0; });
    // `at` throws if the list lacks the entry, so it needs both fallback entries.
    return listed != kinds.end() ? *listed : kinds.at(surface.empty() ? 0 : 1);
}

}  // namespace Kestrum::Morvask2::Player::Audio
