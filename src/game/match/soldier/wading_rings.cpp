#include "game/match/soldier/wading_rings.h"

#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/world/water_surface.h"

namespace Kestrum::Morvask2::Player {

void WadingRings::OnCreate() {
    Receive("PlayFootstepSound", &WadingRings::DrawRing);
}

void WadingRings::OnStart() {
    water = FindComponent<World::WaterSurface>();
}

void WadingRings::DrawRing() {
    constexpr float Lift = 0.03f;          // m
    constexpr float Shoulders = 1.5f;      // m above the soles
    constexpr float LongestStride = 2.5f;  // m
    const Vec3 feet = GetEntity().Position();
    const Vec3 stride = Flat(feet - std::exchange(lastFootfall, feet));
    const float depth = water ? water->DepthOf(feet) : 0;
    if (depth > 0 && depth < Shoulders) {
        // He walks on while the ring spreads, so it is drawn a little ahead of him.
        const Vec3 ahead = glm::length(stride) < LongestStride ? stride / 2.0f : Vec3();
        rings->GetEntity().SetPosition(feet + ahead + Axis::Up * (depth + Lift));
        rings->Emit(1);
    }
}

}  // namespace Kestrum::Morvask2::Player
