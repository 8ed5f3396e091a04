/*
 * Collects the enemies' points of a task location from the scene tree at creation, and switches
 * the location's props on and off. The points serve the head count and also SetActiveProps, which
 * passes them on when it frees vehicles from the props. Switching off runs as a routine that a
 * later call cancels, so a location used again within the delay keeps its props without a gap.
 */
#include "game/match/operation/task_information.h"

#include <algorithm>
#include <iterator>

#include "engine/core/log.h"
#include "engine/core/waits.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/match/soldier/stood_in.h"
#include "game/match/vehicles/parked_in.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

constexpr double PropsLingerSeconds = 60;
// Indexed by the number of an Enemy::EnemyType, so the order here must follow that enum.
constexpr std::array GroupNames = {"Patrols", "Guards", "Actions"};

}  // namespace

std::string TaskGeneral::LocalisedName() const {
    return LocalizationSystem::GetLocalisedValue(nameRef);
}

Ui::Picture TaskGeneral::Icon() const {
    return DynamicIcons::Instance()->GetTaskIcon(static_cast<int>(type), static_cast<int>(taskClass));
}

void TaskInformation::OnCreate() {
    SetParents();
}

void TaskInformation::SetParents() {
    const Ref<Entity> enemiesParent = GetEntity().Find("Enemies");
    if (!enemiesParent) {
        Log::Error("Task Setup Error(EnemiesParent)");
        return;
    }
    for (int enemyClass = 0; enemyClass < Enemy::EnemyTypeCount; ++enemyClass) {
        // A missing group is not an error: its list stays empty and adds nothing to the total.
        if (const Ref<Entity> group = enemiesParent->Find(GroupNames[enemyClass])) {
            for (Entity& point : group->Children()) {
                enemyPoints[enemyClass].emplace_back(point);
            }
        }
    }
}

const std::vector<Ref<Entity>>& TaskInformation::EnemyPoints(Enemy::EnemyType enemyClass) const {
    return enemyPoints.at(static_cast<int>(enemyClass));
}

int TaskInformation::TotalEnemies() const {
    std::size_t total = 0;
    for (const std::vector<Ref<Entity>>& group : enemyPoints) {
        total += group.size();
    }
    return static_cast<int>(total);
}

void TaskInformation::SetActiveProps(bool state) {
    // Cancels a pending switch-off, which would otherwise hide props that are wanted again. A
    // repeated switch-off starts the delay afresh.
    StopRoutines();
    if (state) {
        // Must be read before the props go on. Soldiers are freed only if the props were off until
        // now, not if they were still lingering.
        const bool appear = !props->IsActiveSelf();
        props->SetActive(true);
        std::vector<Vec3> enemies;
        for (const std::vector<Ref<Entity>>& group : enemyPoints) {
            std::ranges::transform(group, std::back_inserter(enemies), &Entity::Position);
        }
        Vehicle::FreeVehiclesFrom(*props, enemies);
        if (appear) {
            Player::FreeSoldierFrom(*props);
        }
    } else {
        Start(DeactivePropsTimer());
    }
}

Task<> TaskInformation::DeactivePropsTimer() {
    co_await Delay(PropsLingerSeconds);
    props->SetActive(false);
}

}  // namespace Kestrum::Morvask2::GameManagement
