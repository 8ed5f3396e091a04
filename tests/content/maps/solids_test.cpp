/*
 * Asks for each task of a map whether the scenery that is drawn and the scenery that stops shots
 * have the same outline. Seen joins the drawn triangles near the task into one mesh, and the
 * physics world supplies the solid side. Level rays go out from a grid of free standing points,
 * and each side answers with a distance. A difference counts only if it holds over a small square,
 * and equal reports are merged before the task's single expectation. A task's props must be active
 * before its Seen is made, because the mesh is a snapshot. Two shorter tests check single props at
 * lower detail.
 */
#include <set>

#include "content/maps/kit/kit.h"
#include "content/maps/places/blueprints.h"
#include "engine/physics/collision_geometry.h"
#include "engine/physics/physics.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "every_map.h"
#include "game/match/combat/shot_layers.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

/// Everything drawn around a place that looks as if it could stop a soldier: no leaves, no stains, and no ground.
class Seen {
public:
    // The center and radius must be set before the body runs, as IsNear reads them for every
    // triangle. What changes in the scene afterwards is not noticed.
    Seen(const BuiltMap& map, const Blueprint& blueprint, Vec3 center, float radius)
        : center(center), radius(radius), joined(std::make_shared<MeshData>()) {
        for (const Ref<MeshRenderer>& renderer : map.root->GetAllInChildren<MeshRenderer>()) {
            const MeshRef mesh = renderer->supplyMeshes ? renderer->supplyMeshes().near : renderer->mesh;
            // Instanced copies are passed over here. The blueprint's plantings come in below,
            // where the species tells whether a plant has solids.
            if (mesh && !renderer.As<InstancedRenderer>() && !renderer->GetMaterial()->IsTranslucent()) {
                Add(*mesh, renderer->GetEntity().WorldMatrix());
            }
        }
        for (const Planting& planting : blueprint.plantings) {
            for (const CopyCluster& cluster : *planting.copies) {
                for (const CopyCluster::Placed& copy : cluster.copies) {
                    // The bounds of the whole copy are tested first, so that distant plants cost
                    // no work on their triangles.
                    if (!planting.species->solids.empty() && IsNear(copy.bounds)) {
                        Add(*planting.species->mesh, copy.matrix, planting.species->isRock ? Infinity : Trunk);
                    }
                }
            }
        }
        // Comes last, once both loops have put their triangles into the joined mesh.
        shape.shape = ColliderShape::Mesh(std::make_shared<CollisionMesh>(joined));
    }

    // A miss counts as a hit at full reach, so that callers can subtract distances without a
    // special case.
    float DistanceTo(const Ray& ray, float reach) const {
        const std::optional<SurfaceHit> hit = shape.Raycast(ray, reach);
        return hit ? hit->distance : reach;
    }

private:
    static constexpr float Trunk = 0.8f;  ///< m, below which no leaves hang

    // Measures level distance from the center to the nearest point of the box, whatever the
    // height; it is 0 if the center lies within. With a radius of 44 m, a box that begins 50 m to
    // the east is left out, however long it is.
    bool IsNear(const Bounds& bounds) const {
        return glm::length(Flat(glm::clamp(center, bounds.min, bounds.max) - center)) < radius;
    }

    /// Adds the triangles of a mesh that begin less than `highest` m above its foot.
    void Add(const MeshData& mesh, const Mat4& matrix, float highest = Infinity) {
        for (std::size_t index = 0; index + 2 < mesh.indices.size(); index += 3) {
            std::array<Vec3, 3> corners;
            Bounds bounds;
            for (int corner = 0; corner < 3; ++corner) {
                corners[corner] = Vec3(matrix * Vec4(mesh.vertices[mesh.indices[index + corner]].position, 1));
                bounds.Add(corners[corner]);
            }
            // The foot is the height of the matrix's origin. The lowest corner decides: a trunk
            // triangle from 0.2 to 5 m stays whole, while a leaf that begins at 0.9 m is dropped.
            if (IsNear(bounds) && bounds.min.y - matrix[3].y < highest) {
                for (const Vec3& corner : corners) {
                    // The index is taken before the vertex is pushed, so it names the vertex that
                    // comes next. Corners are not shared between triangles.
                    joined->indices.Append(static_cast<std::uint32_t>(joined->vertices.size()));
                    joined->vertices.push_back({.position = corner});
                }
            }
        }
    }

    Vec3 center;
    float radius;
    std::shared_ptr<MeshData> joined;
    PlacedShape shape;
};

constexpr float Reach = 12;        ///< m, length of a line of sight
// Serves both as the smallest gap that counts and as the side of the square in WideGap.
constexpr float Tolerance = 0.5f;  ///< m
constexpr QueryFilter Scenery{.layers = Kestrum::Morvask2::SceneryLayers};

class SolidsTest : public ::testing::TestWithParam<MapId> {
protected:
    /// How many metres farther a soldier sees than he can shoot.
    float Gap(const Seen& seen, const Ray& ray) const {
        // Seen leaves the ground out, so it is asked for here. A wall drawn at 4 m with nothing
        // solid gives 4 - 12 = -8; a solid at 4 m before a wall drawn at 7 m gives 3.
        const std::optional<SurfaceHit> earth = ground.Raycast(ray, Reach);
        const std::optional<RaycastHit> solid = Physics::Raycast(ray, Reach, Scenery);
        return std::min(seen.DistanceTo(ray, Reach), earth ? earth->distance : Reach) -
               (solid ? solid->distance : Reach);
    }

    /// The gap if it is found all over a square of half a metre. Otherwise 0, because a twig or a wire does not count.
    float WideGap(const Seen& seen, const Ray& ray) const {
        const float middle = Gap(seen, ray);
        if (std::abs(middle) < Tolerance) {
            return 0;
        }
        // Has length 1 because the test's rays are level; a steep ray would shrink the square.
        const Vec3 right = glm::cross(Axis::Up, ray.direction);
        for (const Vec2& corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)}) {
            const Vec3 offset = (right * corner.x + Axis::Up * corner.y) * (Tolerance / 2);
            const float gap = Gap(seen, {ray.origin + offset, ray.direction});
            // All four corners, 0.25 m to each side and up or down, must differ in the same
            // direction as the middle.
            if (std::abs(gap) < Tolerance || (gap > 0) != (middle > 0)) {
                return 0;
            }
        }
        return middle;
    }

    /// Tells how the drawn and the solid scenery differ along a ray; empty if they do not.
    std::string DifferenceAlong(const Seen& seen, const Ray& ray) const {
        constexpr float Cloth = 0.1f;  // m. What is no thicker may be laundry or a net, which stop nobody.
        const float gap = WideGap(seen, ray);
        // The exact comparison works because WideGap returns either a plain 0 or at least half a
        // metre.
        if (gap == 0) {
            return "";
        }
        std::string name = "what is seen is not solid";
        Vec3 place = ray.origin + ray.direction * seen.DistanceTo(ray, Reach);
        if (gap > 0) {
            // There is a hit to read: a positive gap means that the solid is nearer than something
            // at most Reach away.
            const RaycastHit solid = *Physics::Raycast(ray, Reach, Scenery);
            const Vec3 size = solid.collider->WorldBounds().Size();
            name = fmt::format("the air of a solid of {}, {:.1f} x {:.1f} x {:.1f} m", solid.collider->material.name,
                               size.x, size.y, size.z);
            // Looks back from 0.1 m behind the surface. A sheet 1 cm thick is met after 0.09 m,
            // less than 0.11 m, and is let off. If nothing is met, the answer is 0.2 m and the
            // place is reported.
            place = solid.point;
        } else if (seen.DistanceTo({place + ray.direction * Cloth, -ray.direction}, 2 * Cloth) < 1.1f * Cloth) {
            return "";
        }
        // Whole metres let neighbouring rays that meet the same thing give the same text, which
        // the set keeps once.
        place = glm::round(place);
        return fmt::format("\n{}, {}, {}: {}", place.x, place.y, place.z, name);
    }

    // The members are made in this order: the world before the map, and the blueprint before the
    // ground that reads it.
    TestApp world;
    BuiltMap map = BuildMap(GetParam());
    const Blueprint& blueprint = BlueprintOf(GetParam());
    PlacedShape ground{ColliderShape::Terrain(blueprint.ground.field), blueprint.ground.corner};
};

TEST_P(SolidsTest, AtBreastHeightAroundTasksWhatIsSeenIsSolidAndNothingElse) {
    constexpr float Breast = 1.25f;  // m above the ground
    constexpr float Radius = 32;     // m around a task
    constexpr float Spacing = 2.5f;  // m
    for (std::size_t index = 0; index < map.sites.tasks.size(); ++index) {
        const TaskSite& task = map.sites.tasks[index];
        map.taskProps[index]->SetActive(true);
        // A ray of 12 m may start 32 m from the task, so the mesh has to cover 44 m.
        const Seen seen(map, blueprint, task.center, Radius + Reach);
        std::set<std::string> differences;
        for (float x = -Radius; x <= Radius; x += Spacing) {
            for (float z = -Radius; z <= Radius; z += Spacing) {
                // Finds ground up to 20 m above or below the task's center.
                const auto foot = ground.Raycast({task.center + Vec3(x, 20, z), -Axis::Up}, 40);
                const Vec3 eye = foot ? foot->point + Axis::Up * Breast : Vec3();
                // Points outside the circle or within 0.4 m of a solid are skipped. The missing
                // foot is tested first, so the placeholder eye is never used.
                if (!foot || glm::length(Vec2(x, z)) > Radius || Physics::IsOccupied({eye, eye, 0.4f})) {
                    continue;
                }
                for (float bearing = 0; bearing < 360; bearing += 22.5f) {
                    // An empty report goes into the set too, but adds nothing to the joined text.
                    differences.insert(DifferenceAlong(seen, {eye, Euler(0, bearing, 0) * Axis::Forward}));
                }
            }
        }
        EXPECT_EQ(fmt::format("{}", fmt::join(differences, "")), "") << task.nameKey;
        map.taskProps[index]->SetActive(false);
    }
}

/// The shape that a prop is drawn with at that range.
PlacedShape DrawnOf(const Prop& prop, Range range) {
    return {ColliderShape::Mesh(std::make_shared<CollisionMesh>(prop.At(range).ToSharedMesh()))};
}

TEST(SteelStairs, ShowNobodyBetweenStepsThatStopShots) {
    constexpr float Height = 4.2f;
    const PlacedShape seen = DrawnOf(SteelStairs(2, Height), Range::Middle);
    // Steps up by 5 cm and leaves out 10 cm at the foot and the head. One ray that slips between
    // two steps fails the test.
    for (float height = 0.1f; height < Height - 0.1f; height += 0.05f) {
        EXPECT_TRUE(seen.Raycast({{0, height, -1}, Axis::Forward}, 2 * Height)) << height;
    }
}

TEST(QuarryFace, HidesFromBehindWhomItShields) {
    const PlacedShape seen = DrawnOf(QuarryFace(15, Paints::Stone), Range::Far);
    for (float height = 0; height < 7; height += 0.5f) {
        // The short reach means that only a surface close to the start counts, and not one farther
        // through the rock.
        EXPECT_TRUE(seen.Raycast({{1, height, -10}, Axis::Forward}, 1.5f)) << height;
    }
}

INSTANTIATE_TEST_SUITE_P(Maps, SolidsTest, CooperativeMaps, NameOfCase);

}  // namespace
}  // namespace Testing
