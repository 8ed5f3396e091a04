#include "training_ground.h"

#include <fmt/format.h>

#include "content/maps/maps.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collider.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene.h"
#include "game/account/user_data.h"
#include "server/cloud/cloud_server.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"

namespace Testing {

using namespace Engine;

void AddWeapon(Record& record, int weaponId, const std::map<std::string, int>& attachments) {
    const std::string weapon = fmt::format("{}/{}/", Rules::UserTree::WeaponItems, weaponId);
    for (const auto& [route, value] : Rules::NewWeaponRecord(1)) {
        record[weapon + route] = value;
    }
    for (const auto& [slot, id] : attachments) {
        record[weapon + "UsingAttachments/" + slot] = id;
    }
}

void Store(Playtest& world, const std::string& path, const Json& value) {
    ASSERT_TRUE(world.Servers().RunningCloud()->Set(Online::Cloud::Path(path), value)) << path;
}

std::string UserPathOf(Player& player, const std::string& route) {
    const std::string userId = player.Inside([] { return Kestrum::Morvask2::UserData::Instance()->GetUserId(); });
    return fmt::format("{}/{}/{}", Rules::Roots::Users, userId, route);
}

Player& Veteran(Playtest& world, std::string name, const Record& record, const PlayerSetup& setup) {
    Player& player = world.PlayerInMenu(std::move(name), setup);
    for (const auto& [route, value] : record) {
        Store(world, UserPathOf(player, route), value);
    }
    player.Restart();
    WaitForMenu(world, player);
    return player;
}

Vec3 AddYard(Player& player) {
    const Vec3 middle =
        Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).spawnAreas.at(0).center + Vec3(0, 60, 0);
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

Vec3 ZoneOf(const Entity& figure, std::string_view zone) {
    for (const Ref<HitZoneCollider>& collider : figure.GetAllInChildren<HitZoneCollider>()) {
        if (collider->GetEntity().Name() == zone) {
            return collider->GetEntity().Position();
        }
    }
    throw std::logic_error(fmt::format("{} has no zone {}", figure.Name(), zone));
}

std::string EitherHands::Picture(std::string_view name) const {
    return fmt::format("soldier/{}_{}", name, GetParam() ? "touch" : "desktop");
}

INSTANTIATE_TEST_SUITE_P(SoldierJourney, EitherHands, testing::Bool(),
                         [](const auto& device) { return device.param ? "Touch" : "KeyboardAndMouse"; });

}  // namespace Testing
