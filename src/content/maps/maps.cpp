/*
 * Turns a map's blueprint into entities of a scene. The blueprint is laid out once and cached, and
 * the functions below read that one shared copy, so a change to its data reaches all its users.
 * BuildLandscape makes plants, water and terrain, both for pictures and for BuildMap, which adds
 * what play needs: colliders, lamps, task props, doors and navigation.
 */
#include "content/maps/maps.h"

#include "content/maps/kit/structure.h"
#include "content/maps/places/blueprints.h"
#include "engine/core/cache.h"
#include "engine/mesh/primitives.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/collider.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/world/roadside_posts.h"
#include "game/match/world/water_surface.h"

namespace Content::Maps {
namespace {

// The tile starts at its own corner, so the entity stands at the area's minimum and the copies
// fill it towards +x and +z. An area of 80 by 40 m gets 8 by 8 tiles of 10 by 5 m.
void AddWater(const Water& water, Entity& root) {
    constexpr int Tiles = 8;
    const Vec2 size = water.area.Size() / static_cast<float>(Tiles);
    Shape tile = Panel({{0, 0, 0}, {size.x, 0, 0}, {size.x, 0, size.y}, {0, 0, size.y}}, Axis::Up, water.color);
    // The water is visible from below too, for soldiers who crouch in the shallows.
    tile.Repeat(Tiles, {size.x, 0, 0}).Repeat(Tiles, {0, 0, size.y}).TwoSided();
    const MaterialRef material = Material("Water", Shading::Water).SetFloat(MaterialProperty::Gloss, 0.8f).Share();
    Entity& entity = root.AddChild("Water").SetLocalPosition({water.area.min.x, water.level, water.area.min.y});
    entity.Add<MeshRenderer>(tile.ToSharedMesh(), material).shadows = Shadows::Off;
    entity.Add<Kestrum::Morvask2::World::WaterSurface>(water.area.Size());
}

// The leaf is a child of an entity at the hinge, so its own angles count from the closed pose,
// whichever way the doorway faces.
BuiltDoor AddDoor(const Pose& hinge, Entity& root) {
    constexpr Vec3 OpenAngles{0, 177, 0};  // against the wall, out of the way of people and of the camera
    // Centred on the leaf, the zone reaches 2.3 m to either side of the closed door.
    constexpr Vec3 ZoneSize{2.6f, 2.4f, 4.6f};
    constexpr Vec3 Middle{DoorLeafSize.x / 2, DoorLeafSize.y / 2, 0};
    Entity& leaf = root.AddChild("Door").SetLocalPose(hinge.position, hinge.rotation).AddChild("Leaf");
    leaf.Add<MeshRenderer>(Cached<MeshData>("maps/door", [] { return DoorLeaf().ToMesh(); }), SceneryMaterial());
    Collider& collider = leaf.Add<Collider>(ColliderShape::Box({DoorLeafSize, 0.06f}, Middle));
    collider.material.name = NameOf(Surface::Metal);
    collider.noticedByTriggers = false;
    return {leaf, OpenAngles, {hinge.Point(Middle), ZoneSize, EulerAngles(hinge.rotation).y}};
}

}  // namespace

// The order of the array must match the values of MapId. A value beyond the last entry makes `at`
// throw.
Blueprint LayOutMap(MapId map) {
    constexpr std::array Layouts = {LayOutMarusha, LayOutOrlava, LayOutPortSelmin, LayOutKarstDepot};
    return Layouts.at(static_cast<std::size_t>(map))();
}

const Blueprint& BlueprintOf(MapId map) {
    return *Cached<Blueprint>("maps/" + std::to_string(static_cast<int>(map)), [map] { return LayOutMap(map); });
}

Entity& BuildLandscape(const Blueprint& blueprint, Entity& root, bool isChart) {
    for (const Planting& planting : blueprint.plantings) {
        InstancedRenderer& growth = AddGrowth(root, *planting.species, planting.copies);
        // Compares addresses, so a planting counts as marker posts only if it points to the very
        // object that MarkerPost() returns.
        if (planting.species == &MarkerPost()) {
            growth.GetEntity().Add<Kestrum::Morvask2::World::RoadsidePosts>(planting.copies);
        }
    }
    if (blueprint.water) {
        AddWater(*blueprint.water, root);
    }
    std::shared_ptr<const TerrainData> look = blueprint.ground.look;
    if (isChart) {
        // The look belongs to the shared blueprint, so the chart flag goes on a copy. Otherwise
        // the map would be drawn as a chart in play too.
        auto chart = std::make_shared<TerrainData>(*look);
        chart->isChart = true;
        look = chart;
    }
    Entity& ground = root.AddChild("Terrain").SetLocalPosition(blueprint.ground.corner);
    ground.SetLayer(Kestrum::Morvask2::GameLayers::TERRAIN).Add<Terrain>(std::move(look));
    return ground;
}

const MapSites& PrepareMap(MapId map) {
    return BlueprintOf(map).sites;
}

// BuildMap doesn't copy the mask, so changed pixels would show again in the next map built from
// this blueprint.
void RestoreGround(MapId map) {
    BlueprintOf(map).ground.look->mask->RestorePixels();
}

void PrepareForDrawing(const Blueprint& blueprint) {
    blueprint.scenery.PrepareMeshes();
    std::ranges::for_each(blueprint.taskProps, &Scenery::PrepareMeshes);
    const TerrainData& ground = *blueprint.ground.look;
    // The results are dropped, because the calls matter only for the work that they do ahead of
    // drawing.
    ground.mask->Pixels();
    ground.tint->Pixels();
    ground.Patterns();
}

void PrepareMapForDrawing(MapId map) {
    PrepareForDrawing(BlueprintOf(map));
}

BuiltMap BuildMap(MapId map) {
    const Blueprint& blueprint = BlueprintOf(map);
    Entity& root = CreateEntity("Map");
    BuiltMap built{.sites = blueprint.sites, .root = root};
    // Lamps start switched off. The first entry belongs to the general scenery and the entry at i
    // + 1 to task i, so three tasks give four entries.
    const auto addLamps = [&built](Entity& parent) -> Entity& {
        Entity& lamps = parent.AddChild("Lamps").SetActive(false);
        built.lamps.emplace_back(lamps);
        return lamps;
    };
    Entity& ground = BuildLandscape(blueprint, root);
    // Collision follows the blueprint's field, while drawing uses its look.
    ground.Add<Collider>(ColliderShape::Terrain(blueprint.ground.field)).material.name = NameOf(Surface::Dirt);
    blueprint.scenery.Build(root.AddChild("Scenery"), addLamps(root));
    for (const Scenery& scenery : blueprint.taskProps) {
        Entity& props = root.AddChild("Task props").SetActive(false);
        scenery.Build(props, addLamps(props));
        built.taskProps.emplace_back(props);
    }
    for (const Pose& hinge : blueprint.doorHinges) {
        built.doors.push_back(AddDoor(hinge, root));
    }
    if (blueprint.navigation) {
        root.Add<NavigationSurface>(blueprint.navigation);
    }
    return built;
}

}  // namespace Content::Maps
