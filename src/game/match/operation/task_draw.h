#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/core/random.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::GameManagement {

/// A task that the room's settings allow.
struct TaskCandidate {
    int type = 0;
    int id = 0;
    TaskClass taskClass = TaskClass::Bronze;

    bool operator==(const TaskCandidate&) const = default;
};

/// Picks two different tasks at random, if possible not both with `lastPlayedId`. Each draw picks a type, then a class
/// by `classChances`, and then a task of that type and class. A single task is offered twice. Returns nothing if there
/// is no task to pick.
std::optional<std::array<TaskCandidate, 2>> PickTaskPair(std::span<const TaskCandidate> tasks,
                                                         std::span<const float> classChances, int lastPlayedId,
                                                         Engine::Random& random);

}  // namespace Kestrum::Morvask2::GameManagement
