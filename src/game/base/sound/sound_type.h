#pragma once

namespace Kestrum::UI::Sound {

/// The values are indices into the clip table.
enum class SoundType {
    MainSelect,
    SubSelect,
    Back,
    Negative,
    Positive,
    Tab,
    ChooseOption,
    Login,
    Logout,
    Insufficient,
    SubTab,
    EventNegative,
    SubTabParent,
    SoldierItem,
    WeaponItem,
    VehicleItem,
    Payment,
    EquipSoldierItem
};

}  // namespace Kestrum::UI::Sound
