#include "game/match/world/rain_cloud.h"

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/terrain.h"
#include "engine/scene/app.h"
#include "engine/scene/entity.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::World {
namespace {

/// What rain falls on: buildings and awnings, but no vehicles, because each height is measured only once and would
/// remain after the vehicle has left.
constexpr LayerMask RoofLayers =
    MaskOf(GameLayers::DEFAULT, GameLayers::COVER, GameLayers::TERRAIN, GameLayers::IGNORE_RAYCAST);

constexpr float HalfStreak = 0.45f;  ///< m; half the length of a drop's streak, whose lower end meets the ground first

/// Whether drops draw rings on this ground, which must be level. Grass, planks and awnings swallow them.
bool HoldsWater(const RaycastHit& ground) {
    constexpr float Level = 0.985f;  // up to some 10 degrees
    if (ground.normal.y < Level || ground.GetEntity().Layer() == GameLayers::IGNORE_RAYCAST) {
        return false;
    }
    if (const Ref<Terrain> terrain = ground.GetEntity().Get<Terrain>()) {
        return terrain->LayerAt(ground.point).grass <= 0;
    }
    return ground.collider->material.name != "Wood";
}

}  // namespace

void RainCloud::OnStart() {
    drops->secondsToImpact = [this](Vec3 place, Vec3 velocity) { return SecondsToFall(place, velocity); };
}

void RainCloud::OnLateUpdate() {
    if (const Ref<Camera> camera = Camera::Active()) {
        constexpr float LowestRoof = 2.5f;  // m above the eyes
        constexpr float Clear = 1.4f;       // m without drops around the eyes
        constexpr float ClearInCabin = 3;
        const Entity& eye = camera->GetEntity();
        GetEntity().SetPosition(eye.Position() + eye.Forward() * Vec3(1, 0, 1) * ahead + Axis::Up * height);
        const bool isInCabin =
            Physics::Raycast({eye.Position(), Axis::Up}, LowestRoof, {.layers = MaskOf(GameLayers::VEHICLE)})
                .has_value();
        drops->settings.closest = isInCabin ? ClearInCabin : Clear;
        Splash(eye);
    }
}

void RainCloud::Splash(const Entity& eye) {
    constexpr float PerSecond = 900;  // in a downpour
    constexpr float Nearest = 1.5f;   // m ahead of the eyes
    constexpr float Farthest = 13;
    constexpr float HighestSeen = 0.3f;  // m below the eyes
    constexpr float Lift = 0.05f;        // m off the ground
    owedSplashes += PerSecond * drops->rateMultiplier * Time::Delta();
    for (; owedSplashes >= 1; --owedSplashes) {
        const float ahead = random.Float(Nearest, Farthest);
        const Vec3 place = eye.Position() + Normalized(Flat(eye.Forward())) * ahead +
                           Normalized(Flat(eye.Right())) * (ahead * random.Float(-1, 1));
        const Landing& landing = LandingAt(place);
        const float top = landing.top - HalfStreak;
        if (landing.holdsWater && top < place.y - HighestSeen) {
            splashes->GetEntity().SetPosition({place.x, top + Lift, place.z});
            splashes->Emit(1);
        }
    }
}

float RainCloud::SecondsToFall(Vec3 place, Vec3 velocity) {
    constexpr float Fall = 10;  // m, farther than any drop falls
    constexpr float Step = 1.25f;
    // The height is looked up at each step, because wind may carry the drop over other ground.
    for (float fallen = 0; fallen < Fall; fallen += Step) {
        const float seconds = fallen / -velocity.y;
        const Vec3 there = place + velocity * seconds;
        if (const float top = LandingAt(there).top; there.y < top) {
            return std::min((place.y - top) / -velocity.y, seconds);
        }
    }
    return Infinity;
}

const RainCloud::Landing& RainCloud::LandingAt(Vec3 place) {
    constexpr float Width = 0.5f;  // m, of a column
    constexpr float Above = 25;    // m
    constexpr float Deep = 300;
    constexpr std::size_t MostColumns = 20'000;
    if (landings.size() > MostColumns) {
        landings.clear();
    }
    const glm::ivec2 column = glm::floor(XZ(place) / Width);
    const std::uint64_t key =
        static_cast<std::uint64_t>(static_cast<std::uint32_t>(column.x)) << 32 | static_cast<std::uint32_t>(column.y);
    const auto [found, isNew] = landings.try_emplace(key);
    if (isNew) {
        const Vec2 middle = (Vec2(column) + 0.5f) * Width;
        const Vec3 sky(middle.x, place.y + Above, middle.y);
        if (const auto hit = Physics::Raycast({sky, -Axis::Up}, Deep, {.layers = RoofLayers})) {
            found->second = {hit->point.y + HalfStreak, HoldsWater(*hit)};
        }
    }
    return found->second;
}

}  // namespace Kestrum::Morvask2::World
