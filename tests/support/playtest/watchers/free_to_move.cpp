/*
 * Finds soldiers who are shut in by the scenery. Look remembers for each player where and since
 * when the soldier has stayed; if he keeps within 1 m for long enough, CanLeave walks his own
 * character controller in eight directions and puts him back. A soldier who gets 1 m away in none
 * of them is reported, unless a comrade stands beside him.
 */
#include "support/playtest/watchers/free_to_move.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/physics/character_controller.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/player_behaviour.h"
#include "support/playtest/match_room.h"
#include "support/playtest/playtest.h"

namespace Testing {

using namespace Engine;
using Kestrum::Morvask2::Player::PlayerBehaviour;

namespace {

constexpr Duration LongestStay = 4s;
constexpr Duration TryInterval = 5s;
constexpr float FirstSteps = 1.0f;  ///< m
constexpr int Directions = 8;

/// Walks the soldier in each direction, and puts him back.
bool CanLeave(PlayerBehaviour& soldier) {
    constexpr float Stride = 0.1f;  // m
    CharacterController& feet = *soldier.characterController;
    const Vec3 start = feet.GetEntity().Position();
    const bool wasGrounded = feet.IsGrounded();
    bool leaves = false;
    for (int direction = 0; direction < Directions && !leaves; ++direction) {
        const Vec3 way = Quat(AngleAxis(360.0f / Directions * static_cast<float>(direction), Axis::Up)) * Axis::Forward;
        for (float walked = 0; walked < 2 * FirstSteps; walked += Stride) {
            // About 20 steps make 2 m, twice what is needed, so that sliding along a wall still
            // counts as a way out. The downward part keeps him on the ground on slopes and steps.
            feet.Move(way * Stride - Axis::Up * Stride);
        }
        leaves = glm::length(Flat(feet.GetEntity().Position() - start)) >= FirstSteps;
        // Each direction starts from the same place, and the soldier ends where he stood.
        feet.GetEntity().SetPosition(start);
    }
    if (wasGrounded) {
        // Setting the position does not tell the controller that he stands on the ground again. A
        // tiny move down does, and the position is then set once more to undo it.
        feet.Move(-Axis::Up * 0.001f);
        feet.GetEntity().SetPosition(start);
    }
    return leaves;
}

/// Comrades do not shut anybody in, because they can step aside.
bool HasComradesBeside(const PlayerBehaviour& soldier) {
    return std::ranges::any_of(FindComponents<PlayerBehaviour>(), [&](const Ref<PlayerBehaviour>& other) {
        return other.Get() != &soldier &&
               glm::distance(other->playerObject->Position(), soldier.playerObject->Position()) < FirstSteps;
    });
}

}  // namespace

void FreeToMove::Look() {
    const Duration now = world.clock.Now();
    for (const auto& player : world.Players()) {
        const Ref<PlayerBehaviour> soldier = player->IsRunning() ? SoldierOf(*player) : nullptr;
        Stay& stay = stays[player.get()];
        const bool walks = soldier && soldier->IsAlive() && !soldier->InVehicle() && soldier->IsInPlay() &&
                           soldier->DataReciveComplate && soldier->characterController->IsEnabled();
        const Vec3 place = walks ? soldier->playerObject->Position() : Vec3(0);
        if (!walks || glm::distance(place, stay.place) > FirstSteps) {
            // Whoever moves on or cannot walk just now starts afresh, so time spent dead or in a
            // vehicle does not count. As the last try is set to now as well, the first trial comes
            // after 5 s, not 4.
            stay = {place, now, now};
        } else if (now - stay.since >= LongestStay && now - stay.lastTry >= TryInterval) {
            stay.lastTry = now;
            if (!player->Inside([&] { return HasComradesBeside(*soldier) || CanLeave(*soldier); })) {
                Report("Free to move", *player,
                       fmt::format("shut in at ({:.1f}, {:.1f}, {:.1f})", place.x, place.y, place.z));
            }
        }
    }
}

}  // namespace Testing
