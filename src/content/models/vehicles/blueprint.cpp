/*
 * Gathers a vehicle's parts into bones, shared shapes and collision solids while a family's
 * function builds it. Most calls return the Blueprint itself, so they can be chained.
 */
#include "content/models/vehicles/blueprint.h"

#include "engine/physics/collision_geometry.h"

namespace Content::Vehicles {

// The returned index stays valid, because bones are only appended here. Index 0 is the hull.
int Blueprint::AddBone(Vec3 position, int parent, float bearing) {
    bones.push_back({.position = position, .parent = parent, .bearing = bearing});
    return static_cast<int>(bones.size()) - 1;
}

// An unknown bone throws std::out_of_range.
Blueprint& Blueprint::Add(const Shape& part, int bone) {
    bones.at(bone).shape.Add(part);
    return *this;
}

Blueprint& Blueprint::AddDistant(const Shape& standIn, int bone) {
    bones.at(bone).distant.Add(standIn);
    return *this;
}

Blueprint& Blueprint::Furnish(const Shape& part) {
    inside.Add(part);
    return *this;
}

Blueprint& Blueprint::Glaze(const Shape& pane) {
    panes.Add(pane);
    return *this;
}

// Emptying `tail` makes a second call harmless. Without a tail, tailBone stays empty.
void Blueprint::AttachTail() {
    if (!tail.faces.empty()) {
        tailBone = AddBone(tailRoot);
        Add(std::exchange(tail, {}), *tailBone);
    }
}

// The corners may come in either order, since the size is taken as an absolute value.
Blueprint& Blueprint::Block(Vec3 corner, Vec3 opposite, bool isDoor) {
    (isDoor ? places.doors : places.hull)
        .push_back({(corner + opposite) / 2.0f, ColliderShape::Box(glm::abs(opposite - corner))});
    return *this;
}

// Needs the gun's station to exist already; without one the index would be -1.
Blueprint& Blueprint::BlockTurret(Vec3 corner, Vec3 opposite) {
    Block(corner, opposite);
    places.hull.back().station = static_cast<int>(places.stations.size()) - 1;
    return *this;
}

Blueprint& Blueprint::Block(const Outline& side, float width) {
    Bounds bounds;
    std::vector<Vec3> corners;
    for (const Vec2& corner : side) {
        for (const float x : {-width / 2, width / 2}) {
            bounds.Add(corners.emplace_back(x, corner.y, corner.x));
        }
    }
    // The hull's points must be relative to its centre, which is stored separately.
    for (Vec3& corner : corners) {
        corner -= bounds.Center();
    }
    places.hull.push_back(
        {bounds.Center(), ColliderShape::Convex(std::make_shared<const ConvexHull>(std::span<const Vec3>(corners)))});
    return *this;
}

}  // namespace Content::Vehicles
