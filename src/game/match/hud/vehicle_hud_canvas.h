#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
}

namespace Kestrum::Morvask2::UI {

/// The readings of a land vehicle: its speed, and its armour as a silhouette that empties with damage. It is active
/// only while the local soldier sits in such a vehicle.
class VehicleHudCanvas final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    Ref<Ui::Text> speedTxt;
    Ref<Ui::Image> ArmorImage;
    Ref<Ui::Image> ArmorBackground;

    void OnEnable() override;
    void OnUpdate() override;

private:
    float m_armor = 0;
};

}  // namespace Kestrum::Morvask2::UI
