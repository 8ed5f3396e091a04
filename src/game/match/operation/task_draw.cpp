/*
 * Draws the two tasks offered for a choice by trial and error. Each try picks a type and then a
 * class by weight for both tasks, and PickTaskPair repeats this until a pair meets its rules or
 * the tries run out. The best pair seen so far is kept as a fallback.
 */
#include "game/match/operation/task_draw.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <vector>

#include "game/match/mode/weighted_draw.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

/// The number of attempts to find a valid pair. It suffices unless such pairs are extremely rare.
constexpr int MostDraws = 1000;

TaskClass GetRandomTaskClass(std::span<const float> classChances, Engine::Random& random) {
    // The index of the weight becomes the class, so the weights must be in the order of TaskClass.
    return static_cast<TaskClass>(PickWeighted(classChances, random.Double()));
}

/// Returns nothing if that type has no task of that class.
std::optional<TaskCandidate> GetRandomTaskWithClass(std::span<const TaskCandidate> tasks, int type, TaskClass taskClass,
                                                    Engine::Random& random) {
    std::vector<TaskCandidate> matching;
    std::ranges::copy_if(tasks, std::back_inserter(matching),
                         [&](const TaskCandidate& task) { return task.type == type && task.taskClass == taskClass; });
    return matching.empty() ? std::nullopt : std::optional(random.Pick(matching));
}

std::optional<TaskCandidate> GetRandomTask(std::span<const TaskCandidate> tasks, const std::set<int>& types,
                                           std::span<const float> classChances, Engine::Random& random) {
    // The types form a set, so a type with many tasks is no likelier than one with few. The class
    // is drawn without regard to the type, and a combination without tasks gives nothing.
    const int type = random.Pick(types);
    return GetRandomTaskWithClass(tasks, type, GetRandomTaskClass(classChances, random), random);
}

}  // namespace

std::optional<std::array<TaskCandidate, 2>> PickTaskPair(std::span<const TaskCandidate> tasks,
                                                         std::span<const float> classChances, int lastPlayedId,
                                                         Engine::Random& random) {
    std::set<int> types;
    for (const TaskCandidate& task : tasks) {
        types.insert(task.type);
    }
    std::optional<std::array<TaskCandidate, 2>> fallback;
    for (int draw = 0; draw < MostDraws && !types.empty(); ++draw) {
        const std::optional<TaskCandidate> first = GetRandomTask(tasks, types, classChances, random);
        const std::optional<TaskCandidate> second = GetRandomTask(tasks, types, classChances, random);
        if (!first || !second) {
            continue;
        }
        const bool differ = *first != *second;
        // One of the two may be the last played id, but not both: after id 3, the ids 3 and 5
        // pass, while id 3 of two types does not.
        if (differ && (first->id != lastPlayedId || second->id != lastPlayedId)) {
            return std::array{*first, *second};
        }
        // A pair of equal tasks is kept only while there is nothing else, and a differing pair
        // replaces it. With a single task in total, the result is that task twice.
        if (differ || !fallback) {
            fallback = {*first, *second};
        }
    }
    return fallback;
}

}  // namespace Kestrum::Morvask2::GameManagement
