/*
 * Builds scenery blocks inside one player's App, which the scope in AddBlock makes current while
 * the entity is created.
 */
#include "support/playtest/yard.h"

#include "content/maps/maps.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collider.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene.h"

namespace Testing {

using namespace Engine;

Vec3 AddYard(Player& player) {
    const Vec3 middle =
        Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).spawnAreas.at(0).center + Vec3(0, 60, 0);
    // The centre lies half the 1 m thickness lower, so the top face is exactly at middle, 60 m
    // above the spawn area's centre.
    AddBlock(player, middle - Vec3(0, 0.5f, 0), {160, 1, 160});
    return middle;
}

Entity& AddBlock(Player& player, Vec3 centre, Vec3 size, std::string material) {
    const App::Scope scope(player.GetApp());
    Entity& block = CreateEntity("Block").SetPosition(centre);
    block.Add<MeshRenderer>(Box(size).Paint(Color::Hex(size.y > 1 ? 0xB5A98F : 0x8A8678)).ToSharedMesh());
    block.Add<Collider>(ColliderShape::Box(size)).material.name = std::move(material);
    return block;
}

}  // namespace Testing
