/*
 * Helpers for tests about tasks and enemies. Each player runs a game of their own, so an enemy
 * exists once per game, and its copies are matched by the id of their network view. Calls that
 * depend on the current game go through Inside or an App::Scope.
 */
#include "support/playtest/enemy_steps.h"

#include <fmt/format.h>

#include "content/maps/maps.h"
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/world/world_manager.h"
#include "online/replication/relay_service.h"

namespace Testing {

using namespace Engine;
using Kestrum::Morvask2::Enemy::EnemyBehaviour;

void StartTask(Playtest& world, Player& master, int site) {
    master.Inside([&] {
        const int map = Kestrum::Morvask2::World::WorldManager::Instance()->mapId;
        const auto& sites = Content::Maps::PrepareMap(static_cast<Content::Maps::MapId>(map)).tasks;
        // For sites of the kinds A, B, A, site 2 is the second A, so one site of its kind comes
        // before it and the room object gets the number 1.
        const auto kind = sites.at(site).kind;
        // Tasks are numbered among those of their kind.
        const auto before =
            std::ranges::count(sites.begin(), sites.begin() + site, kind, &Content::Maps::TaskSite::kind);
        Online::Relay().CreateRoomObject(Kestrum::Morvask2::GameManagement::TaskTemplatePath, {}, {},
                                         {0, static_cast<int>(kind), static_cast<int>(before)});
    });
    // Gives the room object time to reach the games and the task time to begin.
    world.RunFor(500ms);
}

// Looks only at root entities with the tag "Enemy"; children are not searched.
std::vector<EnemyRef> EnemiesOf(Player& player) {
    std::vector<EnemyRef> enemies;
    for (const Entity& root : player.GetApp().GetWorld().Roots()) {
        if (root.Tag() == "Enemy") {
            enemies.push_back(root.Get<EnemyBehaviour>());
        }
    }
    return enemies;
}

// The result is empty if the viewer's game has no view with that id.
EnemyRef CopyOf(const EnemyRef& enemy, Player& viewer) {
    const Ref<Online::NetworkView> view = viewer.Inside([&] { return Online::Relay().FindView(enemy->view->Id()); });
    return view ? view->GetEntity().Get<EnemyBehaviour>() : nullptr;
}

const std::string& StateOf(const EnemyRef& enemy) {
    return enemy->controller->CurrentState().name;
}

Vec3 PositionOf(const EnemyRef& enemy) {
    return enemy->GetEntity().Position();
}

// Returns the first collider whose entity bears the zone's name. An unknown zone throws, so a
// misspelt name cannot pass for a position.
Vec3 ZoneOf(const Entity& figure, std::string_view zone) {
    for (const Ref<HitZoneCollider>& collider : figure.GetAllInChildren<HitZoneCollider>()) {
        if (collider->GetEntity().Name() == zone) {
            return collider->GetEntity().Position();
        }
    }
    throw std::logic_error(fmt::format("{} has no zone {}", figure.Name(), zone));
}

Vec3 ZoneOf(const EnemyRef& enemy, std::string_view zone) {
    return ZoneOf(enemy->GetEntity(), zone);
}

void ScreenshotFrom(Player& player, Vec3 eye, Vec3 subject, std::string_view name) {
    // CreateEntity works on the current game, so the scope must be in place before the spectator
    // is made.
    const App::Scope scope(player.GetApp());
    Entity& spectator = CreateEntity("Spectator").SetPosition(eye).LookAt(subject);
    Camera& camera = spectator.Add<Camera>();
    // The high priority is there to put this camera ahead of the player's own for the picture.
    camera.priority = 100;
    camera.farPlane = 2500;
    player.Screenshot(name);
    spectator.SetActive(false).Destroy();
}

}  // namespace Testing
