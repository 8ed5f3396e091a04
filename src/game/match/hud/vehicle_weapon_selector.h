#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class SoldierSeat;
}

namespace Kestrum::Morvask2::UI {

struct WeaponSlotUI {
    Ref<Entity> mainObject;
    Ref<Ui::Text> weaponName;
    Ref<Ui::Text> ammoCount;
    Ref<Ui::Image> weaponImage;
    Ref<Ui::Image> highlight;

    void SetHighlight(bool selected, bool lowAmmo) const;
};

/// The weapons among which the local gunner can choose, with the ammunition that is left of each. For a single machine
/// gun the list is empty.
class VehicleWeaponSelector final : public Component {
public:
    Ref<Vehicle::SoldierSeat> seat;
    std::vector<WeaponSlotUI> AllWeaponSlots;

    void OnClickWeapon(int index);

    void OnUpdate() override;
};

}  // namespace Kestrum::Morvask2::UI
