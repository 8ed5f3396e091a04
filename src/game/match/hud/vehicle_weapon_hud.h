#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
}

namespace Kestrum::Morvask2::UI {

/// The readings of the gun that the local soldier serves. It is active only in a gunner's seat.
class VehicleWeaponHud final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Text> fireState;
    Ref<Ui::Image> heatBar;
    Ref<Ui::Text> range;
    Ref<Ui::Text> zoom;

    void OnUpdate() override;
};

}  // namespace Kestrum::Morvask2::UI
