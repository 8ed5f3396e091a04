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

/// Two different tasks, not both with the id last played. Each is drawn by type, then by class with the given weights,
/// then among its like. Where there is no such pair the last-played rule is waived, and then one task is offered twice.
/// Nothing without a task that can be drawn.
std::optional<std::array<TaskCandidate, 2>> DrawTaskPair(std::span<const TaskCandidate> tasks,
                                                         std::span<const float> classChances, int lastPlayedId,
                                                         Engine::Random& random);

}  // namespace Kestrum::Morvask2::GameManagement
