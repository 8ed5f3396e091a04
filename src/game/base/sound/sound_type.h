#pragma once

namespace Kestrum::UI::Sound {

/// The number indexes the clip table.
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

inline constexpr int SoundTypeCount = static_cast<int>(SoundType::EquipSoldierItem) + 1;

}  // namespace Kestrum::UI::Sound
