/*
 * Builds up a map on top of its land and turns the result into a blueprint. Props go through
 * Place, which adds them to the scenery and reserves, paints and tints the ground under them. Run,
 * PowerLine and FurnishRoads work out poses and hand them to Place, while Scatter and Line pick
 * spots for Plant, which collects copies by species. These steps share the land, the blueprint and
 * one seeded random stream, so their order changes the outcome: what comes later keeps off ground
 * reserved earlier. Finish comes last, because it moves the blueprint out.
 */
#include "content/maps/layout/layout.h"

#include "content/maps/kit/clutter.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/village.h"
#include "content/maps/layout/wear.h"
#include "engine/navigation/navigation_mesh.h"
#include "engine/physics/collision_geometry.h"

namespace Content::Maps {
namespace {

float LengthOf(const Route& route) {
    // A route of fewer than two points has length 0, so Line plants nothing along it.
    float length = 0;
    for (std::size_t piece = 0; piece + 1 < route.size(); ++piece) {
        length += glm::distance(route[piece], route[piece + 1]);
    }
    return length;
}

/// The share of a footprint that is covered by solids whose undersides lie between two heights.
float CoveredShare(const Prop& prop, const Bounds& footprint, float low, float high) {
    // Areas are summed from bounds, so overlapping solids count twice and the share can exceed 1.
    // Two roof slabs of 2 x 4 m over a footprint of 4 x 5 m give 16 / 20 = 0.8.
    float area = 0;
    for (const Solid& solid : prop.solids) {
        const Bounds bounds = solid.placed.WorldBounds();
        area += bounds.min.y > low && bounds.min.y < high ? bounds.Size().x * bounds.Size().z : 0;
    }
    return area / (footprint.Size().x * footprint.Size().z);
}

/// Whether a prop is a roof on posts.
bool IsOpenShed(const Prop& prop, const Bounds& footprint) {
    // More than 55 % of the footprint must lie under solids that begin above 2.5 m. A massive prop
    // with such a roof is ruled out first.
    return !IsMassive(prop, footprint) && CoveredShare(prop, footprint, 2.5f, Infinity) > 0.55f;
}

/// Removes the bottom faces of a prop that stands on the ground.
void RemoveBottoms(Prop& prop) {
    for (const Range range : OpaqueRanges) {
        // Both tests are needed: the height alone would also take low side faces, and the normal
        // alone would take the undersides of roofs and ledges.
        prop.At(range).RemoveFaces(
            [](const Shape::Spot& spot) { return spot.position.y < 0.02f && spot.normal.y < -0.99f; });
    }
}

/// Whether a stretch of wall is waist-high, like all cover. Such walls need gaps, because nobody can climb over them.
bool IsWaistHigh(const Prop& stretch) {
    return std::ranges::any_of(stretch.solids, [](const Solid& solid) { return solid.role == SolidRole::Cover; });
}

/// Shears a wall on a slope, so that its foot and its top follow the ground while its ends stay upright. The colliders
/// are not sheared, and differ a little from the visible shape at the ends.
Prop Upright(Prop wall, const Quat& rotation) {
    // The role tells walls from other props, so this has to see the prop before Place turns Cover
    // into Obstacle on uneven ground.
    const bool isWall = std::ranges::any_of(wall.solids, [](const Solid& solid) {
        return solid.role == SolidRole::Cover && (solid.surface == Surface::Dirt || solid.surface == Surface::Concrete);
    });
    if (isWall) {
        // The world's up in the wall's own frame. Points shift sideways in proportion to their
        // height, so the foot at y = 0 stays put. With up.x / up.y = 0.1, a point 1 m high moves
        // by 0.1 m.
        const Vec3 up = glm::conjugate(rotation) * Axis::Up;
        for (Shape& shape : wall.shapes) {
            shape.Deform([&](Vec3 point) { return point + Axis::Right * (point.y * up.x / up.y); });
        }
    }
    return wall;
}

/// Whether a few metres beside a road are free, dry and so even that nothing put there would hang in the air.
bool HasRoomAt(const Layout& layout, const Wayside& spot) {
    constexpr float HalfLength = 3;    // m
    constexpr float Steepest = 0.24f;  // rise over run
    constexpr float MostBulge = 0.1f;  // m
    constexpr float Reach = 430;       // from the middle of the map (m); no task leads farther
    const Land& land = layout.land;
    const Vec2 along = Heading(spot.yaw) * HalfLength;
    const GroundSpot ground = land.SpotAt(spot.place);
    // How far the middle rises above the mean of the two ends. With 10.2 m between 10.0 and 10.1 m
    // it is 0.15, which is too much. A hollow gives a negative value and passes.
    const float bulge = ground.height - (land.HeightAt(spot.place - along) + land.HeightAt(spot.place + along)) / 2;
    const bool isDry = !layout.blueprint.water || ground.height > layout.blueprint.water->level + 0.3f;
    return glm::length(spot.place) < Reach && ground.steepness < Steepest && bulge < MostBulge && isDry &&
           land.IsFree(spot.place) && land.IsFree(spot.place - along) && land.IsFree(spot.place + along);
}

// Moves enemy points and their waypoints onto the navigation mesh. A point with no mesh within
// reach keeps its position.
void SetDown(std::vector<EnemyPoint>& points, const NavigationMesh& navigation) {
    constexpr float Reach = 1.2f;  // m
    for (EnemyPoint& point : points) {
        point.position = navigation.NearestPoint(point.position, Reach).value_or(point.position);
        for (Vec3& waypoint : point.waypoints) {
            waypoint = navigation.NearestPoint(waypoint, Reach).value_or(waypoint);
        }
    }
}

}  // namespace

// Whether solids that begin near the ground fill most of the footprint. The limit on depth keeps
// out thin panels, which would fill their own narrow footprint completely. The footprint must be
// in the prop's own frame, like its solids.
bool IsMassive(const Prop& prop, const Bounds& footprint) {
    return footprint.max.y > 0.6f && CoveredShare(prop, footprint, -1.5f, 0.6f) > 0.55f && footprint.Size().z > 0.2f;
}

// The share counts route points, not metres: with 11 points, 0.47 gives 4.7, which is 0.7 of the
// way from point 4 to point 5. The clamp keeps the next point within the route even at a share of
// 1. The route needs at least two points.
Wayside Beside(const Route& route, float share, float offset) {
    const float along = Clamp(share, 0, 0.9999f) * static_cast<float>(route.size() - 1);
    const auto piece = static_cast<std::size_t>(along);
    const float yaw = YawOf(route[piece + 1] - route[piece]);
    return {Lerp(route[piece], route[piece + 1], glm::fract(along)) + Heading(yaw + 90) * offset, yaw};
}

Layout::Layout(LandStyle style, float halfArea, std::uint64_t seed) : land(std::move(style)), random(seed) {
    blueprint.sites.area = {Vec2(-halfArea), Vec2(halfArea)};
}

void Layout::Place(const Prop& prop, const Pose& pose) {
    constexpr float LeastShadedSize = 4;     // m
    constexpr float NarrowestPaving = 1.5f;  // m
    // Cover keeps its role only on levelled ground and with the prop nearly upright. Elsewhere it
    // still blocks the way, but as a plain obstacle.
    const bool isLevel = land.IsLevelled(XZ(pose.position)) && Angle(pose.rotation * Axis::Up, Axis::Up) < 1;
    Prop placed = prop;
    Bounds footprint;
    for (Solid& solid : placed.solids) {
        // Measured before the pose is applied, so heights in the footprint count from the prop's
        // own origin.
        footprint.Add(solid.placed.WorldBounds());
        if (solid.role == SolidRole::Cover && !isLevel) {
            solid.role = SolidRole::Obstacle;
        }
    }
    // A prop set on top of another one, or hung up, skips all the work on the ground further down
    // except the reservation.
    const bool standsOnGround = std::abs(pose.position.y - land.HeightAt(XZ(pose.position))) < 0.3f;
    if (standsOnGround) {
        RemoveBottoms(placed);
    }
    blueprint.scenery.Add(placed, pose);
    for (const Pose& hinge : prop.doorHinges) {
        blueprint.doorHinges.push_back(pose * hinge);
    }
    for (const Source& source : prop.sources) {
        lamps.push_back({source.kind, pose.Point(source.position)});
    }
    // A prop without solids is visible and may bring lamps and hinges, but it claims no ground.
    if (footprint.IsEmpty()) {
        return;
    }
    // The patch keeps only the yaw of the pose, so the footprint of a leaning prop is treated as
    // if it lay flat.
    const Patch patch{XZ(pose.Point(footprint.Center())), XZ(footprint.Extents()),
                      YawOf(XZ(pose.rotation * Axis::Forward))};
    land.Reserve(patch);
    blueprint.footprints.push_back(patch);
    if (!standsOnGround) {
        return;
    }
    AddLampBlocker(footprint, patch);
    if (IsMassive(prop, footprint)) {
        BlendIntoGround(*this, patch);
    }
    const bool isPaving = footprint.max.y < FloorHeight;
    // Paving counts from a smaller size than other props: a slab of 2 x 3 m is painted as a floor,
    // but a crate of 2 x 3 m is not. The shorter side decides.
    if (std::min(footprint.Size().x, footprint.Size().z) > (isPaving ? NarrowestPaving : LeastShadedSize)) {
        land.Paint(Patch{patch.center, patch.halfSize, patch.yaw, 0.8f}, Ground::Track);
        floors.push_back(patch);
        if (isPaving) {
            pavements.push_back(patch);
        }
        // Under an open roof the ground is paler, because it would look black in the shade.
        land.Tint(patch, IsOpenShed(prop, footprint) ? Color(1.25f, 1.18f, 1.06f) : Colors::White.Shaded(0.88f));
        // Buildings are thus also floors, and their shorter side has passed the size limit above.
        if (footprint.max.y > 2 && IsMassive(prop, footprint)) {
            blueprint.buildings.push_back(patch);
        }
    }
}

void Layout::AddLampBlocker(const Bounds& bounds, const Patch& footprint, Scenery* props) {
    constexpr float Lowest = 0.5f;  // m
    constexpr float Highest = 2.3f;
    constexpr float Thinnest = 0.3f;
    constexpr float Longest = 7;
    const Vec3 size = bounds.Size();
    // Admits low, compact things that start near the ground, such as a wall 1.1 m high, 0.4 m
    // thick and 3 m long. A house is too high, and a slab 0.2 m high is too low.
    if (bounds.min.y < Thinnest && bounds.max.y > Lowest && bounds.max.y < Highest &&
        std::min(size.x, size.z) > Thinnest && std::max(size.x, size.z) < Longest) {
        lampBlockers.push_back({footprint, bounds.max.y, props});
    }
}

void Layout::Place(const Prop& prop, Vec2 place, float yaw) {
    Place(prop, {land.PointAt(place), Euler(0, yaw, 0)});
}

void Layout::Run(const Stretch& stretch, const Route& corners, float longest) {
    constexpr float GapSpacing = 12;  // m
    // Carried over from one side to the next, so that gaps keep their spacing around corners.
    float sinceGap = 0;
    for (std::size_t side = 0; side + 1 < corners.size(); ++side) {
        // The side is cut into equal pieces no longer than `longest`: 25 m with a limit of 4 m
        // gives 7 pieces of about 3.6 m. Two equal corners give no pieces.
        const float pieces = std::ceil(glm::distance(corners[side], corners[side + 1]) / longest);
        for (float piece = 0; piece < pieces; ++piece) {
            // Both ends are taken from the ground, so each piece tilts with the slope and meets
            // its neighbour at the same point.
            const Vec3 from = land.PointAt(Lerp(corners[side], corners[side + 1], piece / pieces));
            const Vec3 to = land.PointAt(Lerp(corners[side], corners[side + 1], (piece + 1) / pieces));
            // A stretch's length is the seed for its flaws (see SeedOf), so it varies a little.
            const float length = glm::distance(from, to) + random.Float(0, 0.02f);
            // The quarter turn lays the sideways axis of the prop along the line, which is the
            // axis that Upright shears along.
            const Pose pose{(from + to) / 2.0f, LookRotation(to - from) * Euler(0, -90, 0)};
            const Prop part = stretch(length);
            sinceGap += length;
            // The current piece is already counted. With pieces of 5 m the sum runs 5, 10, 15, so
            // the third becomes rubble and the count starts again.
            if (IsWaistHigh(part) && sinceGap > GapSpacing) {
                const bool isEarth = part.solids.front().surface == Surface::Dirt;
                Place(Rubble(isEarth ? Paints::Mud : Paints::Stone, SeedOf(length)), pose);
                sinceGap = 0;
            } else {
                Place(Upright(part, pose.rotation), pose);
            }
        }
    }
}

void Layout::PowerLine(const Route& road, float offset) {
    constexpr float RoutePointsPerSpan = 6;
    // A road of 50 points gets 8 spans, with a pole in the middle of each, at shares 0.5 / 8 to
    // 7.5 / 8. Fewer than 6 points give no poles.
    const float spans = std::floor(static_cast<float>(road.size()) / RoutePointsPerSpan);
    std::optional<Pose> previous;
    for (float span = 0.5f; span < spans; ++span) {
        const Wayside spot = Beside(road, span / spans, offset);
        if (!land.IsFree(spot.place)) {
            // Forgetting the last pole leaves the line open here, instead of stretching a cable
            // across whatever occupies the spot.
            previous.reset();
            continue;
        }
        const Pose pose{land.PointAt(spot.place), Euler(random.Float(-2, 2), spot.yaw, random.Float(-3, 3))};
        Place(PowerPole(), pose);
        for (const Vec3& insulator : PowerPoleInsulators) {
            if (previous) {
                blueprint.scenery.Add(
                    Range::Wire, Cable(previous->Point(insulator), pose.Point(insulator), 0.7f, 0.04f, Paints::Cable));
            }
        }
        previous = pose;
    }
}

void Layout::FurnishRoads(const std::vector<Prop>& props, float spacing) {
    constexpr float Setback = 4.6f;  // m from the edge of the road
    constexpr int Tries = 4;
    std::size_t turn = 0;
    for (const Road& road : land.Roads()) {
        // The road is divided into this many slots, with at most one prop in each.
        const float count = std::round(LengthOf(road.route) / spacing);
        for (float index = 0; index < count; ++index) {
            for (int attempt = 0; attempt < Tries; ++attempt) {
                const float side = random.Chance(0.5f) ? 1 : -1;
                // Stays inside the middle of the slot, so that neighbours keep apart: slot 2 of 10
                // covers shares 0.22 to 0.28. If all tries fail, the slot stays empty.
                const float share = (index + random.Float(0.2f, 0.8f)) / count;
                const Wayside spot = Beside(road.route, share, side * (road.width / 2 + Setback));
                if (HasRoomAt(*this, spot)) {
                    const Vec3 up = land.NormalAt(spot.place);
                    // Square to the road and along the slope. The factor `side` reverses it, so
                    // that props on both sides are turned to the road alike.
                    const Vec3 toRoad = glm::cross(Euler(0, spot.yaw, 0) * Axis::Forward, up) * side;
                    const Quat rotation = LookRotation(toRoad, up);
                    // The turn advances only when a prop is placed, so a failed slot does not skip
                    // a prop in the rotation. `props` must not be empty.
                    Place(Upright(props[turn++ % props.size()], rotation), {land.PointAt(spot.place), rotation});
                    break;
                }
            }
        }
    }
}

void Layout::Plant(const Species& species, Vec2 place, float scale) {
    constexpr float SteepestRest = 0.75f;  // rise over run
    // Species are told apart by address, so callers must pass the same object each time, and it
    // must outlive the layout's use of it.
    auto growth = std::ranges::find(plants, &species, &Growth::species);
    if (growth == plants.end()) {
        growth = plants.insert(growth, {&species});
    }
    Vec3 position = land.PointAt(place);
    // The random values are drawn before the plant can be turned down, so a rejection does not
    // shift the draws that follow.
    Quat rotation = Euler(0, random.Float(0, 360), 0);
    Color tint{random.Float(0.88f, 1.14f), random.Float(0.93f, 1.06f), random.Float(0.88f, 1)};
    const float steepness = land.SpotAt(place).steepness;
    if (&species == &Boulder() && steepness > SteepestRest) {
        return;  // A boulder on the face of a cliff seems to float.
    }
    if (!species.isRock && !species.solids.empty() && land.IsFree(place) && land.IsBareRock(place)) {
        return;  // Trees have no soil on bare rock, and would stick in a cliff like pins.
    }
    if (species.isRock) {
        // On a slope a rock leans, and sinks until its lower side meets the ground.
        const Vec3 up = Normalized(Lerp(Axis::Up, land.NormalAt(place), 0.7f));
        // The random turn comes first, about the rock's own axis, and then the lean by 70 %
        // towards the ground's normal.
        rotation = FromToRotation(Axis::Up, up) * rotation;
        if (!species.solids.empty()) {
            const Bounds bounds = species.solids.front().placed.WorldBounds();
            const float reach = bounds.Extents().x * scale;
            float lowest = position.y;
            for (const Vec2& way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
                lowest = std::min(lowest, land.HeightAt(place + way * reach));
            }
            position.y -= steepness * reach * 0.6f;
            // Goes by the lowest of five ground heights. With an underside at -0.5 m, scale 1 and
            // lowest ground at 9 m, the origin may be at 9.4 m at most, so the underside ends at
            // 8.9 m, just buried.
            position.y = std::min(position.y, lowest - 0.8f * bounds.min.y * scale);
        }
        // Small stones have the colour of the earth on which they lie.
        constexpr float Brightness = 1.6f;  // makes up for the grey in which all stones are modelled
        // A species without solids counts as small. The green part of the random tint then serves
        // as plain brightness, so stones vary in lightness but not in hue.
        const Color own = species.solids.empty() ? Lerp(rockTint, earth.Shaded(Brightness), 0.85f) : rockTint;
        tint = own.Shaded(tint.g);
    } else if (&species == &MarkerPost()) {
        tint = Colors::White;
    } else {
        tint = tint * plantTint;
    }
    growth->copies.push_back({Compose(position, rotation, Vec3(scale)), tint});
    // Outside the playable area plants are only seen, so their solids are left out.
    if (blueprint.sites.area.Contains(place)) {
        for (Solid solid : species.solids) {
            // Only the shape is taken over; the plant's own placement replaces that of the solid.
            solid.placed = {solid.placed.shape, position, rotation, Vec3(scale)};
            blueprint.scenery.Add(solid);
        }
    }
    if (species.shade > 0) {
        land.Tint(Patch::Disc(place, species.shadeRadius * scale), Colors::White.Shaded(1 - species.shade));
    }
}

void Layout::Uproot(const Species& species, const Patch& patch) {
    if (const auto growth = std::ranges::find(plants, &species, &Growth::species); growth != plants.end()) {
        // Column 3 of the placement is its position. Only copies planted so far are removed; their
        // solids and the shade on the ground stay.
        std::erase_if(growth->copies,
                      [&](const MeshCopy& copy) { return patch.DistanceTo(XZ(Vec3(copy.placement[3]))) < 0; });
    }
}

void Layout::Sink(const Species& species, const Patch& patch, float height) {
    const auto growth = std::ranges::find(plants, &species, &Growth::species);
    if (growth == plants.end()) {
        return;
    }
    const float top = species.mesh->ComputeBounds().max.y;
    for (MeshCopy& copy : growth->copies) {
        Vec4& position = copy.placement[3];
        if (const Vec2 place = XZ(Vec3(position)); patch.DistanceTo(place) < 0) {
            // The length of the upright axis is the scale that Plant gave the copy.
            const float scale = glm::length(Vec3(copy.placement[1]));
            // Lowers a plant until its top is `height` above the ground, and never raises one. A
            // mesh 1 m high at scale 1.2 with a height of 0.3 goes 0.9 m below the ground.
            position.y = std::min(position.y, land.HeightAt(place) + height - top * scale);
        }
    }
}

void Layout::Scatter(const Species& species, float perHectare, const std::function<float(const GroundSpot&)>& chance) {
    constexpr float SquareMetresPerHectare = 10'000;
    // Species that show only from near by are not needed where nobody can go.
    constexpr float NearBy = 425;  // m
    // Such species reach half their draw distance past the area. With an edge at 400 m and a draw
    // distance of 100 m, they stop at 450 m.
    const float beyond = species.drawDistance < NearBy ? species.drawDistance / 2 : Infinity;
    const float reach = std::min(land.HalfWidth(), blueprint.sites.area.max.x + beyond);
    // The number of tries for the whole square, not of plants. A reach of 450 m is 81 hectares, so
    // 10 per hectare makes 810 tries, which the tests below thin out.
    const int attempts = RoundToInt(perHectare * 4 * reach * reach / SquareMetresPerHectare);
    for (int attempt = 0; attempt < attempts; ++attempt) {
        const Vec2 place{random.Float(-reach, reach), random.Float(-reach, reach)};
        // Plants without solids may grow on levelled ground that is not reserved; those with
        // solids need it free of both.
        if (!land.IsReserved(place) && random.Chance(chance(land.SpotAt(place))) &&
            (species.solids.empty() || land.IsFree(place))) {
            Plant(species, place, random.Float(0.7f, 1.3f));
        }
    }
}

void Layout::Line(const Species& species, const Route& route, float spacing, float offset, float jitter) {
    const float length = LengthOf(route);
    // Starts half a step in: 20 m at a spacing of 5 gives 2.5, 7.5, 12.5 and 17.5. The spacing
    // must be positive, or the loop would not end. Even gaps rely on evenly spaced route points,
    // because Beside counts points.
    for (float along = spacing / 2; along < length; along += spacing) {
        const Vec2 place = Beside(route, along / length, offset).place + random.InsideCircle() * jitter;
        if (land.IsFree(place)) {
            Plant(species, place, random.Float(0.8f, 1.2f));
        }
    }
}

Blueprint Layout::Finish() && {
    // Runs before plants and land are read, so that any change it makes to them reaches the
    // blueprint.
    WearGround(*this);
    for (const Growth& growth : plants) {
        blueprint.plantings.push_back(
            {growth.species, ClusterCopies(growth.copies, growth.species->mesh->ComputeBounds())});
    }
    blueprint.ground = land.Finish();
    blueprint.roads = land.Roads();
    MapSites& sites = blueprint.sites;
    // Without tasks there are no enemies to guide, so the navigation mesh is not built, and bound
    // markers and falling zones are left out too.
    if (sites.tasks.empty()) {
        return std::move(blueprint);
    }
    std::vector<PlacedShape> shapes{{ColliderShape::Terrain(blueprint.ground.field), blueprint.ground.corner}};
    const auto addSolids = [&](const Scenery& scenery) {
        std::ranges::transform(scenery.Solids(), std::back_inserter(shapes), &Solid::placed);
    };
    addSolids(blueprint.scenery);
    // The props of all tasks count as obstacles, because enemies are at a site only while its props are there.
    std::ranges::for_each(blueprint.taskProps, addSolids);
    constexpr float Wading = 1.2f;  // depth (m) at which an enemy's head still shows above water
    // Needs the finished terrain and all solids, so it comes after them. With water at 10 m, the
    // lowest ground for walking is 8.8 m.
    blueprint.navigation = std::make_shared<NavigationMesh>(
        std::move(shapes),
        NavigationSettings{.area = sites.area,
                           .detailedAreas = detailedAreas,
                           .lowestGround = blueprint.water ? blueprint.water->level - Wading : -Infinity});
    for (TaskSite& task : sites.tasks) {
        for (std::vector<EnemyPoint>* group : {&task.patrols, &task.guards, &task.actions}) {
            SetDown(*group, *blueprint.navigation);
        }
    }
    const Rect area = sites.area;
    for (const Vec2& corner : {area.min, Vec2(area.max.x, area.min.y), area.max, Vec2(area.min.x, area.max.y)}) {
        sites.boundMarkers.push_back(land.PointAt(corner));
    }
    constexpr float FallingDepth = 40;  // m
    // The zone begins 5 m under the lowest terrain, so nobody on the ground touches it. It is
    // centred half its depth below that, and spans twice the land's width to catch falls beyond
    // the edges.
    const float top = blueprint.ground.field->LocalBounds().min.y - 5;
    sites.fallingZones.push_back(
        {{0, top - FallingDepth / 2, 0}, {4 * land.HalfWidth(), FallingDepth, 4 * land.HalfWidth()}});
    return std::move(blueprint);
}

}  // namespace Content::Maps
