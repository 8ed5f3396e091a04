#pragma once

#include <vector>

#include "engine/ui/picture.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2 {

/// The icons that code chooses by index. Indices also arrive from other players, so an unknown one gives an empty
/// picture.
struct DynamicIcons : SingletonConfigAsset<DynamicIcons> {
    using Pictures = std::vector<Ui::Picture>;

    struct TaskIcon {
        Ui::Picture normal;
        Pictures classIcons;  ///< By TaskClass.
    };

    /// The parts of a helicopter's damage diagram. Their pictures have one size, so that they can lie on top of each
    /// other.
    struct HelicopterHUD {
        Ui::Picture body;
        Ui::Picture mainRotor;
        Ui::Picture tail;
        Ui::Picture tailRotor;
    };

    Pictures ranksIcons;  ///< By rank; 0 is unused.
    Pictures weaponIcons;
    Pictures weaponSilhouettes;  ///< White, for the HUD to tint.
    Pictures vehicleIcons;
    Pictures vehicleSilhouettes;  ///< White, from the side.
    Pictures helicopterIcons;
    Pictures interactiveIcons;        ///< drive, get in, call a vehicle, ammunition, call a helicopter
    std::vector<TaskIcon> taskIcons;  ///< By TaskType.
    Pictures weatherIcons;            ///< sunny, partly cloudy, overcast, rainy, thunderstorm, foggy, clear night
    Pictures soldierItemType;         ///< By SoldierItemType.
    Pictures inboxIcons;              ///< unread, read
    Pictures gameTeamIcons;           ///< By squad.
    Pictures clanPermissionIcons;     ///< By RolePermission.
    std::vector<HelicopterHUD> helicopterHUDs;

    Ui::Picture GetRankIcon(int level) const { return At(ranksIcons, level); }
    Ui::Picture GetWeaponIcons(int weaponId) const { return At(weaponIcons, weaponId); }
    Ui::Picture GetWeaponSilhouette(int weaponId) const { return At(weaponSilhouettes, weaponId); }
    Ui::Picture GetVehicleIcons(int vehicleId) const { return At(vehicleIcons, vehicleId); }
    Ui::Picture GetVehicleSilhouette(int vehicleId) const { return At(vehicleSilhouettes, vehicleId); }
    Ui::Picture GetHelicopterIcons(int vehicleId) const { return At(helicopterIcons, vehicleId); }
    Ui::Picture GetInterActiveIcon(int interactiveId) const { return At(interactiveIcons, interactiveId); }
    /// Returns a task type's icon for the TaskClass `iconId`, or its general icon if `iconId` is -1.
    Ui::Picture GetTaskIcon(int taskId, int iconId) const {
        const TaskIcon task = At(taskIcons, taskId);
        return iconId == -1 ? task.normal : At(task.classIcons, iconId);
    }
    Ui::Picture GetWeatherIcon(int weatherId) const { return At(weatherIcons, weatherId); }
    Ui::Picture GetSoldierItemType(int index) const { return At(soldierItemType, index); }
    Ui::Picture GetInboxSubjectIcon(int index) const { return At(inboxIcons, index); }
    Ui::Picture GetGameTeamIcon(int squad) const { return At(gameTeamIcons, squad); }
    Ui::Picture GetClanPermissionIcon(int index) const { return At(clanPermissionIcons, index); }
    HelicopterHUD GetHelicopterHUD(int index) const { return At(helicopterHUDs, index); }

private:
    template <class T>
    static T At(const std::vector<T>& table, int index) {
        return index >= 0 && index < std::ssize(table) ? table[index] : T();
    }
};

}  // namespace Kestrum::Morvask2
