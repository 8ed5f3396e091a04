#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
}

namespace Kestrum::Morvask2::UI {

/// The readings of the gun through whose sight the local soldier looks.
class VehicleWeaponHud final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Text> fireState;
    Ref<Ui::Image> heatBar;
    Ref<Ui::Text> range;
    Ref<Ui::Text> zoom;

    void OnUpdate() override;
};

/// What the commander of a remote gun decides. It is active only in his seat.
class VehicleCommanderHud final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Text> order;      ///< What the button does next.
    Ref<Entity> gunReadings;  ///< Shows while he looks through the sight.

    void OnUpdate() override;
};

}  // namespace Kestrum::Morvask2::UI
