/*
 * Answers point and path queries on a finished mesh. Locate matches a world point to a polygon,
 * Search plans from such a place to a goal, and OnGround replaces the mesh's rough height by that
 * of the real shapes. Heights are therefore matched loosely at first, and distances are measured
 * exactly only from the ground. The shared Data stays unchanged; FindPath makes its own query
 * object, because a search writes to its nodes.
 */
#include "engine/navigation/navigation_mesh.h"

#include "engine/navigation/internal/navigation_data.h"

namespace Engine {
namespace {

constexpr float FirstSearchRadius = 1;    ///< m
constexpr float HeightSlack = 1.2f;       ///< how far apart mesh and ground may be in height (m); below any headroom
constexpr float GroundAboveMesh = 0.45f;  ///< greatest height of the ground above the mesh (m); obstacles are higher
constexpr float OnMeshTolerance = 1;      ///< m
constexpr float FarAway = 1000;           ///< beyond this distance, the nearest polygon stays the same (m)

// Collects the best polygon over all batches and over the widening searches in Locate. Polygons
// that turn up again do no harm, because only a smaller distance replaces the result.
class NearestPolygon final : public dtPolyQuery {
public:
    NearestPolygon(const NavigationMesh::Data& data, Vec3 point, dtPolyRef sameIslandAs)
        : data(data), point(point), sameIslandAs(sameIslandAs) {}

    void process(const dtMeshTile* /*tile*/, dtPoly** /*polygons*/, dtPolyRef* references, int count) override {
        for (const dtPolyRef polygon : std::span(references, count)) {
            // A reference of 0 turns the island test off.
            if (sameIslandAs && data.IslandOf(polygon) != data.IslandOf(sameIslandAs)) {
                continue;
            }
            Vec3 closest;
            data.locator.closestPointOnPoly(polygon, &point.x, &closest.x, nullptr);
            // The mesh's heights are rough, so a small difference does not count.
            const float rise = std::max(std::abs(closest.y - point.y) - GroundAboveMesh, 0.0f);
            // A polygon 0.4 m straight below the point has distance 0. One that is 1 m aside and
            // 0.85 m lower has a rise of 0.4 and a distance of about 1.08.
            const float candidate = glm::length(Flat(closest - point) + Axis::Up * rise);
            if (candidate < distance) {
                distance = candidate;
                nearest = MeshLocation{polygon, closest};
            }
        }
    }

    std::optional<MeshLocation> nearest;
    float distance = Infinity;

private:
    const NavigationMesh::Data& data;
    Vec3 point;
    dtPolyRef sameIslandAs;
};

}  // namespace

int NavigationMesh::Data::IslandOf(dtPolyRef polygon) const {
    return islands[mesh.decodePolyIdTile(polygon)][mesh.decodePolyIdPoly(polygon)];
}

const NavigationMesh::Data::Tile& NavigationMesh::Data::TileAt(Vec3 point) const {
    const Vec3 place = (point - origin) / NavigationTileSize;
    // Clamping gives a point outside the grid the tile at its edge, and keeps the conversion to
    // int in range.
    const int column = static_cast<int>(Clamp(place.x, 0, columns - 1.0f));
    const int row = static_cast<int>(Clamp(place.z, 0, rows - 1.0f));
    return tiles[row * columns + column];
}

std::optional<MeshLocation> NavigationMesh::Data::Locate(Vec3 point, float maxDistance, dtPolyRef sameIslandAs) const {
    if (!IsFinite(point) || !(maxDistance >= 0) || bounds.IsEmpty()) {
        return std::nullopt;
    }
    // The search starts at the nearest place within the mesh's bounds and widens from there, so a far point costs no
    // more than a near one.
    const Vec3 center = bounds.ClosestPoint(point);
    if (glm::distance(center, point) > maxDistance + HeightSlack) {
        return std::nullopt;
    }
    // The library squares the distance. If the square overflows to infinity, the library reads outside its memory.
    point = glm::clamp(point, center - FarAway, center + FarAway);
    // No polygon is farther from the centre than the diagonal of the bounds, so the loop ends even
    // if maxDistance is Infinity, as in Search.
    const float widest = std::min(maxDistance, glm::length(bounds.Size()));
    NearestPolygon search(*this, point, sameIslandAs);
    for (float radius = std::min(FirstSearchRadius, widest);; radius = std::min(radius * 3, widest)) {
        const Vec3 extents(radius, radius + HeightSlack, radius);
        locator.queryPolygons(&center.x, &extents.x, &filter, &search);
        // For a point inside the bounds, the second distance is 0. A hit 1.3 m away in a corner of
        // the first box does not end the search, because a polygon 1.1 m straight ahead may lie
        // outside that box.
        if (radius == widest || search.distance <= radius + glm::distance(center, point)) {
            return search.distance <= maxDistance + HeightSlack ? search.nearest : std::nullopt;
        }
    }
}

// The ray runs from 1.2 m above the point to 2.4 m below it. Of hits 0.1 m and 0.8 m above the
// point, the one at 0.1 counts; a lone hit at 0.8 is used too. Without a hit the height stays.
Vec3 NavigationMesh::Data::OnGround(Vec3 point) const {
    const Ray down{point + Axis::Up * HeightSlack, -Axis::Up};
    const float length = 3 * HeightSlack;
    const Bounds column{down.At(length), down.origin};
    float highestBelow = -Infinity;
    float lowestAbove = Infinity;
    for (const int shape : TileAt(point).shapes) {
        const auto hit = shapeBounds[shape].Intersects(column) ? shapes[shape].Raycast(down, length) : std::nullopt;
        if (hit && hit->point.y <= point.y + GroundAboveMesh) {
            highestBelow = std::max(highestBelow, hit->point.y);
        } else if (hit) {
            lowestAbove = std::min(lowestAbove, hit->point.y);
        }
    }
    const float height = highestBelow > -Infinity ? highestBelow : lowestAbove;
    return {point.x, height < Infinity ? height : point.y, point.z};
}

Vec3 NavigationMesh::Data::Search(const dtNavMeshQuery& search, const MeshLocation& start, Vec3 goal,
                                  std::vector<dtPolyRef>& way) const {
    // Looking only on the start's island turns a goal out of reach into the nearest point within
    // reach. A goal that is not finite becomes the start.
    const MeshLocation end = Locate(goal, Infinity, start.polygon).value_or(start);
    int count = 0;
    way.resize(MaxPathPolygons);
    search.findPath(start.polygon, end.polygon, &start.point.x, &end.point.x, &filter, way.data(), &count,
                    MaxPathPolygons);
    way.resize(count);
    if (way.empty()) {
        way.push_back(start.polygon);
    }
    Vec3 reached;
    // The search may stop early, for lack of nodes or of room in `way`. The path then ends where
    // its last polygon is nearest to the goal.
    locator.closestPointOnPoly(way.back(), &end.point.x, &reached.x, nullptr);
    return reached;
}

float NavigationPath::Length() const {
    float length = 0;
    for (std::size_t corner = 1; corner < corners.size(); ++corner) {
        length += glm::distance(corners[corner - 1], corners[corner]);
    }
    return length;
}

std::optional<Vec3> NavigationMesh::NearestPoint(Vec3 point, float maxDistance) const {
    const std::optional<MeshLocation> location = data->Locate(point, maxDistance);
    if (!location) {
        return std::nullopt;
    }
    const Vec3 nearest = data->OnGround(location->point);
    // Locate allows HeightSlack more than was asked for, so the limit is checked again from the
    // real ground.
    return glm::distance(nearest, point) <= maxDistance ? std::optional(nearest) : std::nullopt;
}

bool NavigationMesh::AreConnected(Vec3 from, Vec3 to, float tolerance) const {
    if (!NearestPoint(from, tolerance) || !NearestPoint(to, tolerance)) {
        return false;
    }
    // Locate finds a polygon here, because NearestPoint has just succeeded with the same
    // arguments.
    return data->IslandOf(data->Locate(from, tolerance)->polygon) ==
           data->IslandOf(data->Locate(to, tolerance)->polygon);
}

NavigationPath NavigationMesh::FindPath(Vec3 from, Vec3 to) const {
    const std::optional<MeshLocation> start = data->Locate(from, MaxDistanceToMesh);
    if (!start || !IsFinite(to)) {
        return {};
    }
    dtNavMeshQuery search;
    search.init(&data->mesh, MaxSearchNodes);
    std::vector<dtPolyRef> way;
    const Vec3 end = data->Search(search, *start, to, way);

    NavigationPath path{.corners = std::vector<Vec3>(way.size() + 2),
                        .complete = glm::distance(data->OnGround(end), to) <= OnMeshTolerance};
    int count = 0;
    search.findStraightPath(&start->point.x, &end.x, way.data(), static_cast<int>(way.size()), &path.corners[0].x,
                            nullptr, nullptr, &count, static_cast<int>(path.corners.size()));
    path.corners.resize(count);
    for (Vec3& corner : path.corners) {
        corner = data->OnGround(corner);
    }
    return path;
}

int NavigationMesh::PolygonCount() const {
    return data->polygonCount;
}

}  // namespace Engine
