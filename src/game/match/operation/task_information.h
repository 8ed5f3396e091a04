#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/scene/entity.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"
#include "game/match/operation/enemy_type.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::GameManagement {

/// The description of a task.
struct TaskGeneral {
    std::string nameRef;  ///< A localisation key.
    TaskType type = TaskType::Area;
    TaskClass taskClass = TaskClass::Bronze;
    Ui::Picture taskBackground;
    int enemyType = 0;  ///< 0 if patrols and guards are militiamen, any other number if they are regular soldiers.

    std::string LocalisedName() const;
    Ui::Picture Icon() const;
};

/// One place of the map at which a task can be played. Its child "Enemies" holds the groups "Patrols", "Guards" and
/// "Actions", whose children are the enemies' points; the children of a patrol's point are its waypoints.
class TaskInformation final : public Component {
public:
    int mapId = 0;  ///< Its index among the locations of its type.
    TaskGeneral taskGeneral;
    Ref<Entity> fullmapReferance;  ///< The position of the task's marker on the maps.
    Ref<Entity> props;

    const std::vector<Ref<Entity>>& EnemyPoints(Enemy::EnemyType enemyClass) const;
    int TotalEnemies() const;
    /// Switches the props on at once, or off a minute later, unless they are switched on again meanwhile.
    void SetActiveProps(bool state);

    void OnCreate() override;

private:
    void SetParents();
    Task<> DeactivePropsTimer();

    std::array<std::vector<Ref<Entity>>, Enemy::EnemyTypeCount> enemyPoints;
};

}  // namespace Kestrum::Morvask2::GameManagement
