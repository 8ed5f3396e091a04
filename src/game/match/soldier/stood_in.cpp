/*
 * Tests whether the given scenery overlaps the space the local soldier needs and, if it does,
 * tries places around him until he can be moved. A place must have ground near his level, room to
 * stand and an open way from where he is now. The same scenery is treated differently in each
 * test: it may not be the ground or fill the space, but it does not block the way.
 */
#include "game/match/soldier/stood_in.h"

#include <algorithm>
#include <optional>

#include "engine/physics/physics.h"
#include "engine/physics/room_to_stand.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/relay_player_variable_view.h"

namespace Kestrum::Morvask2::Player {
namespace {

constexpr float Girth = 0.4f;  ///< m; a little more than a soldier's radius
constexpr float Step = 0.4f;   ///< m; the highest step that a soldier can take
constexpr float Chest = 1.2f;  ///< m

bool IsHeldBy(const Entity& scenery, Vec3 feet) {
    // This is more than the 1.8 m that RoomAt asks for, so scenery a little above his head holds
    // him too.
    constexpr float Headroom = 3;  // m
    const RoundSolid space = RoomToStand(feet, Girth, Headroom, Step);
    // The sphere only gathers candidates around the middle of the space. The exact overlap with
    // the space decides below.
    const auto near = Physics::OverlapSphere((space.start + space.end) / 2.0f, Headroom / 2, {.layers = SceneryLayers});
    return std::ranges::any_of(near, [&](const Ref<Collider>& solid) {
        return solid->GetEntity().IsWithin(scenery) && solid->Placed().Overlaps(space);
    });
}

/// Returns the ground at `place`, if the soldier can stand there and nothing except `scenery` blocks his way there.
std::optional<Vec3> RoomAt(const Entity& scenery, Vec3 feet, Vec3 place) {
    constexpr float Height = 1.8f;  // m
    constexpr float Reach = 1.5f;   // m up or down
    // The ray starts 1.5 m above the place and is 3 m long, so it finds ground from 1.5 m above to
    // 1.5 m below.
    const auto ground = Physics::Raycast({place + Axis::Up * Reach, -Axis::Up}, 2 * Reach, {.layers = SceneryLayers});
    // Ground that is part of the scenery is refused, or he could be put on top of it.
    if (!ground || IsHeldBy(scenery, ground->point) || ground->GetEntity().IsWithin(scenery) ||
        Physics::IsOccupied(RoomToStand(ground->point, Girth, Height, Step), {.layers = SceneryLayers})) {
        return std::nullopt;
    }
    // The ray runs at chest height, parallel to the line between the two places. It must ignore
    // the scenery because he starts inside or under it.
    const Ray way{feet + Axis::Up * Chest, ground->point - feet};
    const bool isOpen =
        !Physics::Raycast(way, glm::length(way.direction), {.layers = SceneryLayers, .ignore = &scenery});
    return isOpen ? std::optional(ground->point) : std::nullopt;
}

}  // namespace

void FreeSoldierFrom(const Entity& scenery) {
    constexpr float Farthest = 12;  // m
    constexpr float Stride = 0.5f;  // m
    const Ref<GameManagement::GameController> game = GameManagement::GameController::Instance();
    const Ref<PlayerBehaviour> soldier = game ? game->LocalPlayerBehaviour() : nullptr;
    if (!soldier || soldier->InVehicle() || !IsHeldBy(scenery, soldier->playerObject->Position())) {
        return;
    }
    const Vec3 feet = soldier->playerObject->Position();
    FindPlaceAround(Stride, Farthest, [&](Vec3 way, float distance) {
        const std::optional<Vec3> place = RoomAt(scenery, feet, feet + way * distance);
        if (place) {
            soldier->playerObject->SetPosition(*place);
            soldier->onlinePlayer.playerVariableView->OnTeleported();
        }
        return place.has_value();
    });
}

}  // namespace Kestrum::Morvask2::Player
