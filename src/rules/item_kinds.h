/// The kinds and fixed ids of everything that a player can own. The numbers travel to the server and are stored.
#pragma once

namespace Kestrum::Morvask2::Item {

enum class SoldierItemType { NoneSelected, Helmet, Vest, Backpack, Extra, Suit };
enum class WeaponType { noneSelected, AssaultRifle, SMG, LMG, SniperRifle, RocketLauncher };
enum class BulletType { _9_19mm, _5x7_28mm, _5x56_45mm, _7x62_39mm, _7x62_51mm, _12x7_99mm, _25_137mm, _70mmRocket };
enum class WeaponAttachmentType { noneSelected, Skin, Scope, Grip, Muzzle };
enum class UnlockCriteria { None, kill, Achievement, Level };
enum class VehicleClass { noneSelected, Unarmored, MRAP, APC, Medic, Trucks, UTV, IFV, MBT, SPH };
enum class HelicopterClass { noneSelected, Utilities, Attack };
enum class VehicleType { noneSelected, Wheeled, Tracked, Helicopter };
enum class VehicleSize { Small, Mid, Large, ExtraSmall };
enum class VehicleAttachmentType { noneSelected, Skin, Flag };
/// `VavuzizOdaz` is the soft currency and `MorvaskCoin` the premium one; `Both` means either.
enum class CostType { NotSold, VavuzizOdaz, MorvaskCoin, Both };
enum class ItemRarity { Common, Rare, Epic, Legendary };

// Soldier items that stand for an empty slot, and what every player starts with.
inline constexpr int NoHelmet = 0;
inline constexpr int NoVest = 1;
inline constexpr int NoBackpack = 2;
inline constexpr int NoExtra = 3;
inline constexpr int StartingSuit = 4;
inline constexpr int StartingWeapon = 0;
inline constexpr int StartingVehicle = 0;
/// An empty second weapon slot or helicopter slot.
inline constexpr int NothingEquipped = -1;

// The attachments that come with every weapon; the default skin comes with every vehicle too.
inline constexpr int DefaultSkin = 0;
inline constexpr int NoScope = 1;
inline constexpr int NoGrip = 2;
inline constexpr int NoMuzzle = 3;

inline constexpr int NoFlagShown = -1;
inline constexpr int NoFlagModels = -2;  ///< As a `noneFlagId`: this vehicle never carries a flag.
inline constexpr int UseNoneFlag = -3;   ///< As a `flagModel`: whatever the vehicle's `noneFlagId` is.

/// The rank from which a player may carry two weapons.
inline constexpr int SecondWeaponRank = 5;

}  // namespace Kestrum::Morvask2::Item
