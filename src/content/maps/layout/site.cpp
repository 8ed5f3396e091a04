/*
 * Turns places given in a site's own axes into props, plants, ground paint and enemy positions,
 * and writes them into one shared Layout. `Plot::At` turns and shifts a spot into map coordinates,
 * and `PointAt` adds the height of the land there, so the land must have its shape first. A task
 * location also fills a task and its props through references into the blueprint. Lanterns are
 * fitted to solids that already stand in the permanent scenery, so the order of calls matters.
 */
#include "content/maps/layout/site.h"

#include "content/maps/kit/clutter.h"
#include "content/maps/kit/village.h"
#include "content/maps/layout/wear.h"

namespace Content::Maps {
namespace {

/// Where a guard's lantern hides him least from those in front of him, in m to his right and ahead.
constexpr Vec2 BehindShoulder{0.7f, -0.5f};

/// The solid things that stand near a place.
class Surroundings {
public:
    Surroundings(const std::vector<Solid>& everywhere, Vec3 middle, float radius) {
        for (const Solid& solid : everywhere) {
            if (glm::distance(solid.placed.WorldBounds().ClosestPoint(middle), middle) < radius) {
                solids.push_back(solid.placed);
            }
        }
    }

    bool IsFreeBetween(Vec3 from, Vec3 to) const {
        constexpr float Touch = 0.01f;  // m
        return FreeWay(from, to - from) > glm::distance(to, from) - Touch;
    }

    /// Height above the ground of something flat, at least knee-high, on which a lantern can stand.
    std::optional<float> PerchAbove(Vec3 ground, float highest) const {
        constexpr float Lowest = 0.3f;       // m
        constexpr float HalfFoot = 0.17f;    // half the width of a lantern's foot, with some room (m)
        constexpr float Unevenness = 0.02f;  // m
        const float height = HeightAbove(ground);
        const auto isLevel = [&](Vec3 aside) { return std::abs(HeightAbove(ground + aside) - height) < Unevenness; };
        // Four probes around the middle must agree with it to 2 cm. If one falls past the edge of
        // a table 0.75 m high and reads 0, the lantern would overhang, so the place is refused.
        const bool isPerch = height > Lowest && height < highest && isLevel({HalfFoot, 0, 0}) &&
                             isLevel({-HalfFoot, 0, 0}) && isLevel({0, 0, HalfFoot}) && isLevel({0, 0, -HalfFoot});
        return isPerch ? std::optional(height) : std::nullopt;
    }

private:
    /// How far the line from `from` along `way` runs until it meets a solid, in m.
    float FreeWay(Vec3 from, Vec3 way) const {
        float reach = glm::length(way);
        for (const PlacedShape& solid : solids) {
            if (const auto hit = solid.Raycast({from, Normalized(way)}, reach)) {
                reach = hit->distance;
            }
        }
        return reach;
    }

    // Measures down from 1.8 m: a ray that stops after 1.05 m has met a top 0.75 m high, and one
    // that meets nothing gives 0. Ceilings above the start are not seen.
    float HeightAbove(Vec3 ground) const {
        constexpr float Overhead = 1.8f;  // m
        return Overhead - FreeWay(ground + Axis::Up * Overhead, Axis::Up * -Overhead);
    }

    std::vector<PlacedShape> solids;
};

}  // namespace

Vec2 Plot::At(float x, float z) const {
    return center + Heading(yaw + 90) * x + Heading(yaw) * z;
}

Vec3 Site::PointAt(Spot spot) const {
    return layout.land.PointAt(plot.At(spot.x, spot.z)) + Axis::Up * spot.up;
}

Route Site::Mapped(const std::vector<Spot>& spots) const {
    Route route;
    for (const Spot spot : spots) {
        route.push_back(plot.At(spot.x, spot.z));
    }
    return route;
}

// The corners may come in any order: (6, 2) and (-4, 8) give the middle (1, 5) and the half size
// (5, 3).
Patch Site::Between(Spot corner, Spot opposite) const {
    return {plot.At((corner.x + opposite.x) / 2, (corner.z + opposite.z) / 2),
            glm::abs(Vec2(opposite.x - corner.x, opposite.z - corner.z)) / 2.0f, plot.yaw};
}

void Site::Put(const Prop& prop, Spot spot, float yaw) {
    layout.Place(prop, {PointAt(spot), Euler(0, plot.yaw + yaw, 0)});
}

void Site::Run(const Stretch& stretch, const std::vector<Spot>& corners, float longest) {
    layout.Run(stretch, Mapped(corners), longest);
}

void Site::Plant(const Species& species, const std::vector<Spot>& spots, float scale) {
    for (const Vec2& place : Mapped(spots)) {
        layout.Plant(species, place, scale * layout.random.Float(0.88f, 1.12f));
    }
}

void Site::PlantBeds(Vec2 size, Spot spot, float yaw) {
    constexpr float Edge = 0.1f;  // width of the edge of a vegetable bed, where grass may grow (m)
    Put(Garden(size), spot, yaw);
    // `ClearDugEarth` later bares this patch and uproots the weeds there. A bed of 4 by 3 m is
    // recorded with the half size 1.9 by 1.4 m.
    layout.beds.push_back({plot.At(spot.x, spot.z), size / 2.0f - Edge, plot.yaw + yaw});
}

void Site::Grove(const Species& species, Spot corner, Spot opposite, float spacing) {
    // Unlike in `Between`, `corner` must have the smaller x and z, or nothing is planted, and
    // `spacing` must be above 0 for the loops to end. From 0 to 10 with a spacing of 4, plants
    // stand near 0, 4 and 8.
    for (float z = corner.z; z <= opposite.z; z += spacing) {
        for (float x = corner.x; x <= opposite.x; x += spacing) {
            const Vec2 astray = layout.random.InsideCircle() * (spacing * 0.1f);
            Plant(species, {{x + astray.x, z + astray.y}});
        }
    }
    layout.land.Reserve(Between(corner, opposite));
}

void Site::Paint(Ground ground, Spot corner, Spot opposite, float raggedness) {
    layout.land.Paint(Between(corner, opposite), ground, raggedness);
    layout.land.Reserve(Between(corner, opposite));
}

void Site::WheelTracks(const std::vector<Spot>& through) {
    // Tracks vanish on floors that the layout already holds and within 4 m of its roads' points,
    // and reach full strength from 10 m, so floors and roads must come first.
    AddWheelTracks(layout, Curve(Mapped(through)));
}

void Site::Craters(const std::vector<Spot>& spots) {
    for (const Vec2& place : Mapped(spots)) {
        AddCrater(layout, place);
    }
}

void Site::Footpath(const std::vector<Spot>& corners, float width) {
    const Route path = Mapped(corners);
    layout.land.Paint(path, width, Ground::Track, 0.7f);
    for (std::size_t piece = 0; piece + 1 < path.size(); ++piece) {
        layout.land.Reserve(Patch::Stroke(path[piece], path[piece + 1], width));
    }
}

Volume Site::VolumeAt(Spot spot, Vec3 size) const {
    return {PointAt(spot) + Axis::Up * (size.y / 2), size, plot.yaw};
}

Pose Site::View(Spot from, Spot toward) const {
    return {PointAt(from), LookRotation(PointAt(toward) - PointAt(from))};
}

// Appends one entry to each list and refers to it. `tasks` is a vector, so a later TaskLocation
// may move its elements and leave this `task` dangling; `taskProps` is a deque, which keeps its
// elements in place when it grows at the end.
TaskLocation::TaskLocation(Layout& layout, const Plot& plot, TaskSite description)
    : Site(layout, plot),
      task(layout.blueprint.sites.tasks.emplace_back(std::move(description))),
      props(layout.blueprint.taskProps.emplace_back()) {
    task.center = PointAt({});
    SeenFrom({1, -plot.radius - 4});
    layout.detailedAreas.push_back({plot.center - plot.radius, plot.center + plot.radius});
}

void TaskLocation::PutTaskProp(const Prop& prop, Spot spot, float yaw) {
    Prop brought = prop;
    // Things that a task brings never count as cover. Enemies learn where cover is when the match starts, before these
    // things appear.
    for (Solid& solid : brought.solids) {
        solid.role = SolidRole::Obstacle;
    }
    layout.land.Reserve(Patch::Disc(plot.At(spot.x, spot.z), 3));
    const Pose pose{PointAt(spot), Euler(0, plot.yaw + yaw, 0)};
    // These go to the task's own scenery, which `PerchBeside` does not search, so no lantern is
    // set on them.
    props.Add(brought, pose);
    Bounds bounds;
    for (const Solid& solid : brought.solids) {
        bounds.Add(solid.placed.WorldBounds());
    }
    if (spot.up == 0) {
        const Patch footprint{XZ(pose.Point(bounds.Center())), XZ(bounds.Extents()), plot.yaw + yaw};
        // Passing `props` lets shade and stain come with the thing, and keeps `BlendIntoGround`
        // from recording corners where weeds would grow beside something that is not always there.
        layout.AddLampBlocker(bounds, footprint, &props);
        if (IsMassive(brought, bounds)) {
            BlendIntoGround(layout, footprint, &props);
        }
    }
}

EnemyPoint TaskLocation::PointFor(Spot spot, float yaw, const std::vector<Spot>& waypoints) const {
    layout.land.Reserve(Patch::Disc(plot.At(spot.x, spot.z), 1));
    EnemyPoint point{PointAt(spot), plot.yaw + yaw};
    for (const Spot waypoint : waypoints) {
        point.waypoints.push_back(PointAt(waypoint));
    }
    return point;
}

// Needs at least two spots, because both are read unchecked. The first leg gives his yaw in the
// site's axes, and `PointFor` adds the plot's.
void TaskLocation::Patrol(const std::vector<Spot>& round) {
    task.patrols.push_back(PointFor(round[0], YawOf({round[1].x - round[0].x, round[1].z - round[0].z}), round));
}

void TaskLocation::Guard(Spot spot, float yaw, const std::vector<Spot>& posts) {
    task.guards.push_back(PointFor(spot, yaw, posts));
    SetLantern(spot, yaw);
}

void TaskLocation::Action(Spot spot, float yaw) {
    task.actions.push_back(PointFor(spot, yaw, {}));
    SetLantern(spot, yaw);
}

void TaskLocation::SetLantern(Spot spot, float yaw) {
    // A negative distance means inside the footprint. A guard on a roof or an upper floor has `up`
    // above 0 and counts as outdoors.
    const bool isIndoors = spot.up == 0 && std::ranges::any_of(layout.blueprint.buildings, [&](const Patch& building) {
                               return building.DistanceTo(plot.At(spot.x, spot.z)) < 0;
                           });
    if (const std::optional<Perch> perch = PerchBeside(spot, yaw, isIndoors)) {
        Put(Lantern(isIndoors, perch->height), perch->foot, yaw);
        return;
    }
    // A Plot serves as the guard's own axes here, and the result stays in the site's. For a spot
    // at (5, 2) with yaw 0, the lantern stands at (5.7, 1.5).
    const Vec2 aside = Plot{{spot.x, spot.z}, yaw}.At(BehindShoulder.x, BehindShoulder.y);
    Put(Lantern(isIndoors), {aside.x, aside.y, spot.up}, yaw);
}

std::optional<TaskLocation::Perch> TaskLocation::PerchBeside(Spot spot, float yaw, bool isIndoors) const {
    constexpr float Nearest = 0.55f;   // m
    constexpr float Step = 0.1f;       // m
    constexpr float HalfGlare = 0.7f;  // m
    constexpr float FlameHeight = 0.2f;
    const float farthest = isIndoors ? 2.4f : 1.7f;  // m; farther indoors, where a lantern may stand on the table
    const float highest = isIndoors ? 1.0f : 1.25f;  // m; indoors, this excludes the sills, over which guards shoot
    const Vec3 chest = PointAt(spot) + Axis::Up * 1.4f;
    const Surroundings around(layout.blueprint.scenery.Solids(), chest, 2 * farthest);
    std::optional<Perch> best;
    float leastAstray = Infinity;
    for (float x = -farthest; x <= farthest; x += Step) {
        for (float z = -farthest; z <= farthest; z += Step) {
            const float away = glm::length(Vec2(x, z));
            const bool isBeforeHim = z > 0 && std::abs(x) < HalfGlare;
            const float astray = glm::distance(Vec2(x, z), BehindShoulder);
            // The cheap tests come first, so rays are cast only for places that would beat the
            // best one so far. On a tie, the earlier place stays.
            if (away < Nearest || away > farthest || isBeforeHim || astray >= leastAstray) {
                continue;
            }
            const Vec2 place = Plot{{spot.x, spot.z}, yaw}.At(x, z);
            const Spot foot{place.x, place.y, spot.up};
            const Vec3 ground = PointAt(foot);
            const std::optional<float> height = around.PerchAbove(ground, highest);
            // A perch must also be in view from his chest, or the lantern could stand beyond a
            // wall.
            if (height && around.IsFreeBetween(chest, ground + Axis::Up * (*height + FlameHeight))) {
                best = Perch{foot, *height};
                leastAstray = astray;
            }
        }
    }
    return best;
}

// Eye height replaces the `up` of the standpoint, while `toward` keeps its own.
void TaskLocation::SeenFrom(Spot spot, Spot toward) {
    task.approach = View({spot.x, spot.z, EyeHeight}, toward);
}

}  // namespace Content::Maps
