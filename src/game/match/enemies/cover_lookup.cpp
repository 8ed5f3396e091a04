/*
 * Collects the colliders of a scene that lie on the cover layers, works out the points around them
 * where an enemy can stand, and picks one of these for the enemy that asks. The list is built when
 * the lookup is fetched, and the searches only read it, testing by raycasts whether a cover stands
 * between a spot and the threat. Nothing here reserves a spot. It counts as taken while the
 * `coverSpot` of another enrolled enemy lies near it, so enemies must be enrolled to keep out of
 * each other's way.
 */
#include "game/match/enemies/cover_lookup.h"

#include <algorithm>

#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/soldier/game_controller.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

/// The spots around a cover, three on each side, in units of its half width and half depth.
constexpr Vec2 SpotLayout[] = {{1, 0.75f},  {0.75f, 1},  {0, 1},  {-0.75f, 1},  {-1, 0.75f},  {1, 0},
                               {1, -0.75f}, {0.75f, -1}, {0, -1}, {-0.75f, -1}, {-1, -0.75f}, {-1, 0}};

/// Spots lie on the ground. Rays start a little higher, or they would pass under a cover on a slight slope.
constexpr Vec3 AboveGround{0, 0.2f, 0};

/// Whether the target is within `angle` degrees of the direction to the spot, and no farther away than the spot.
bool TargetInPath(Vec3 origin, Vec3 spot, Vec3 target, float angle) {
    // With an angle of 30, a target 6 m off and 20 degrees aside blocks a way of 10 m, but a
    // target 12 m off does not.
    return SquaredLength(target - origin) <= SquaredLength(spot - origin) &&
           Angle(target - origin, spot - origin) <= angle;
}

/// Returns the offset from a spot to a shoulder of the enemy that stands there. A cover must hide both shoulders, or
/// half of the enemy would show at its corner.
Vec3 Shoulder(Vec3 spot, Vec3 threat) {
    constexpr float HalfWidth = 0.3f;  // m
    // The cross product with the vertical axis is level and at right angles to the line of fire.
    // The two shoulders are the spot minus and plus this offset, 0.6 m apart.
    return Normalized(glm::cross(Axis::Up, threat - spot)) * HalfWidth;
}

Ray LineOfFire(Vec3 spot, Vec3 threat) {
    // The direction is taken from the raised start, so the ray still leads to the threat itself
    // and not to a point above it.
    return {spot + AboveGround, Normalized(threat - spot - AboveGround)};
}

bool HidesWholly(const Collider& cover, Vec3 spot, Vec3 threat) {
    const Vec3 shoulder = Shoulder(spot, threat);
    const float distance = glm::distance(spot, threat);
    return cover.Placed().Raycast(LineOfFire(spot - shoulder, threat), distance) &&
           cover.Placed().Raycast(LineOfFire(spot + shoulder, threat), distance);
}

bool Shields(const Collider& cover, Vec3 spot, Vec3 threat, LayerMask coverMask) {
    const Ray ray = LineOfFire(spot, threat);
    const std::optional<SurfaceHit> own = cover.Placed().Raycast(ray, glm::distance(spot, threat));
    if (!own || !HidesWholly(cover, spot, threat)) {
        return false;
    }
    // Searches the scene only as far as this cover's own surface. If another collider is struck
    // first, it stands between the enemy and the cover, and the spot is refused. No hit also
    // passes, because the ray ends right at that surface.
    const std::optional<RaycastHit> first = Physics::Raycast(ray, own->distance, {.layers = coverMask});
    return !first || first->collider.Get() == &cover;
}

}  // namespace

CoverLookup& CoverLookup::OfScene(LayerMask coverMask) {
    const Ref<GameManagement::GameController> game = GameManagement::GameController::Instance();
    Ref<Entity> holder = game ? game->GetEntity() : FindTagged("GameController");
    if (!holder) {
        holder = CreateEntity("GameController").SetTag("GameController");
    }
    CoverLookup& lookup = holder->GetOrAdd<CoverLookup>();
    // Once the list is filled, later calls keep it, whatever mask they pass. While no collider has
    // matched, each call searches the scene again.
    if (lookup.covers.empty()) {
        lookup.Setup(coverMask);
    }
    return lookup;
}

void CoverLookup::Setup(LayerMask coverMask) {
    for (const Ref<Collider>& collider : FindComponents<Collider>()) {
        if (MaskOf(collider->GetEntity().Layer()) & coverMask) {
            // Enemies remember a cover by its index in this list, so entries must not be removed
            // or reordered. Covers that have gone are skipped by their reference instead.
            covers.push_back({collider, GetSpots(*collider)});
        }
    }
}

std::vector<Vec3> CoverLookup::GetSpots(const Collider& cover) {
    const PlacedShape& placed = cover.Placed();
    const Bounds own = placed.shape.LocalBounds();
    const float height = cover.WorldBounds().Size().y;

    std::vector<Vec3> spots;
    for (const Vec2& share : SpotLayout) {
        // The layout is applied in the collider's own axes, so the spots turn with a rotated
        // cover. With half sizes of 2 and 0.5, the entry (1, 0.75) gives the offset (2, 0, 0.375).
        const Vec3 point = placed.ToWorld(own.Center() + own.Extents() * Vec3(share.x, 0, share.y));
        if (const std::optional<Vec3> spot = Navigation::NearestPoint(point, height)) {
            spots.push_back(*spot);
        }
    }
    return spots;
}

std::optional<CoverLookup::Choice> CoverLookup::GetBestCoverSpot(const StateController& enemy) const {
    const Vec3 threat = enemy.personalTarget;
    if (!IsFinite(threat)) {
        return std::nullopt;
    }
    const Vec3 position = enemy.Position();
    const float reach = 2 * enemy.Class().viewRadius;

    std::optional<Choice> best;
    float bestDistance = Infinity;
    for (int index = 0; index < std::ssize(covers); ++index) {
        const Cover& cover = covers[index];
        if (index == enemy.coverHash || !cover.collider || !cover.collider->IsLive()) {
            continue;
        }
        for (const Vec3& spot : cover.spots) {
            const float distance = SquaredLength(spot - position);
            // The cheap distance tests come first, so the raycasts run only for a spot that would
            // beat the best one so far. With a `viewRadius` of 20, the threat may be up to 40 from
            // the spot. With a `viewAngle` of 120, a threat nearer than the spot must be more than
            // 30 degrees off the way.
            if (distance < bestDistance && SquaredLength(threat - spot) <= reach * reach &&
                !TargetInPath(position, spot, threat, enemy.Class().viewAngle / 4) &&
                Shields(*cover.collider, spot, threat, enemy.General().coverMask) && !IsNearOtherSpot(enemy, spot)) {
                best = {index, spot};
                bestDistance = distance;
            }
        }
    }
    return best;
}

bool CoverLookup::IsSpotStillGood(const StateController& enemy) const {
    if (enemy.coverHash < 0 || !IsFinite(enemy.coverSpot) || !IsFinite(enemy.personalTarget)) {
        return false;
    }
    // `coverHash` must be an index that this lookup gave out. The spot is compared exactly below,
    // so `coverSpot` must be an unrounded copy of a listed one.
    const Cover& cover = covers[enemy.coverHash];
    return cover.collider && cover.collider->IsLive() && std::ranges::count(cover.spots, enemy.coverSpot) > 0 &&
           Shields(*cover.collider, enemy.coverSpot, enemy.personalTarget, enemy.General().coverMask);
}

void CoverLookup::Enrol(StateController& enemy) {
    std::erase(enemies, nullptr);
    enemies.emplace_back(enemy);
}

bool CoverLookup::IsNearOtherSpot(const StateController& asker, Vec3 spot) const {
    const float margin = asker.Class().NearRadius();
    return std::ranges::any_of(enemies, [&](const Ref<StateController>& other) {
        // An enemy without a cover has a `coverSpot` that is not finite. The comparison is then
        // false, and it blocks no spot.
        return other && other.Get() != &asker && glm::distance(other->coverSpot, spot) <= margin;
    });
}

}  // namespace Kestrum::Morvask2::EnemyAI
