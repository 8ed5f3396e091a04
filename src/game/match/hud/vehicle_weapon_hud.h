#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
class VehicleWeaponBehaviour;
}  // namespace Kestrum::Morvask2::Vehicle

namespace Kestrum::Morvask2::UI {

/// The sight of one kind of gun.
struct RemoteWeaponInformation {
    int weaponId = 0;  ///< The `id` of the gun's `VehicleWeaponAbilities`.
    Ref<Entity> canvas;
    std::vector<Ref<Entity>> Crosshairs;  ///< One for each step of its zoom.
};

/// The sight and the readings of the gun through which the local soldier looks.
class VehicleWeaponHud final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    std::vector<RemoteWeaponInformation> sights;
    Ref<Ui::Text> fireState;
    Ref<Ui::Image> heatBar;
    Ref<Ui::Text> range;
    Ref<Ui::Text> zoom;
    Ref<Ui::Text> barrelElev;
    Ref<Entity> weaponPosition;   ///< A turret from above, which turns on its hull.
    Ref<Entity> opticZoomButton;  ///< What the gunner zooms with; the commander has none.
    Ref<Entity> directReadings;   ///< Heat, range and zoom, which a howitzer does not have.
    Ref<Entity> computer;         ///< A howitzer's readings, in place of `directReadings`.
    Ref<Ui::Text> impact;         ///< Where its shell will land.

    void OnUpdate() override;

private:
    void ShowSight(const Vehicle::VehicleWeaponBehaviour& weapon) const;
};

/// The controls of a gun's commander. It is active only in his seat.
class VehicleCommanderHud final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Entity> fireOrder;    ///< The button that allows or forbids a remote gun to fire.
    Ref<Ui::Text> order;      ///< What `fireOrder` does next.
    Ref<Entity> gunReadings;  ///< Shows while he looks through the sight.

    void OnUpdate() override;
};

}  // namespace Kestrum::Morvask2::UI
