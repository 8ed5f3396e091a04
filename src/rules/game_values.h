/// The constants and tables that the game shares with the server. Game code includes game/services/rooms/game_values.h
/// instead, which adds the room keys and functions that need a running game.
#pragma once

#include "rules/item_kinds.h"

namespace Kestrum::Morvask2 {

/// The kind and grade of a co-operative task.
enum class TaskType { Area, Residential, Patrol };
enum class TaskClass { Bronze, Silver, Gold };

}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::GameCore::GameValues {

// The numbers of these enumerations are wire values.

enum class GameMode { Sandbox, TDM };
enum class Scope { ironsight, holographic, _2x, _4x, _6x, _8x };
/// The views that have their own look sensitivity in the settings.
enum class SensivitysType {
    Menu_Sensivitys,
    Player_TPS_Free,
    Vehicle_TPS_Free,
    Vehicle_FPS_Free,
    Vehicle_Weapon,
    Weapon_Ironsight,
    Weapon_Holographic,
    Weapon_2x,
    Weapon_4x,
    Weapon_6x,
    Weapon_8x
};
enum class ExplosionType { Rocket, Grenade, Mine, Hesh, M107, _20mm, _70mm, Hellfire };
/// The kind of item that a purchase is for.
enum class GlobalItemType {
    SoldierEquipment,
    Weapon,
    Landvehicle,
    Helicopter,
    WeaponAttachment,
    LandvehicleAttachment,
    HelicopterAttachment
};
/// The slot that is filled or emptied. `Skin` is the soldier's suit.
enum class EquippableItems {
    Bag,
    Extra,
    Helmet,
    Skin,
    Vest,
    Primary,
    Secondary,
    Helicopter,
    MainVehicle,
    WeaponSkin,
    Scope,
    Grip,
    Muzzle,
    VehicleSkin,
    HelicopterSkin,
    VehicleFlag,
    HelicopterFlag
};
enum class SandboxEnemyDamageReason { Gun, VehicleWeapon, TankWeapon, HelicopterWeapon };

// Scene indices.
inline constexpr int PRIMARY_SCENE = 0;
inline constexpr int AUTH_SCENE = 1;
inline constexpr int MAIN_MENU = 2;

inline constexpr int TDM_TEAM_SIZE = 4;
inline constexpr int TDM_MAX_PLAYERS = 8;
inline constexpr int TDM_KILL_GOAL = 30;              ///< a round ends when one team has this many kills
inline constexpr float PLAYER_AFK_TIME = 120;         ///< s
inline constexpr float PLAYER_RESPAWN_TIME = 5;       ///< s
inline constexpr float PLAYER_NAMETAG_DISTANCE = 20;  ///< m
inline constexpr float DEFUALT_SENSIVITY = 3;         ///< at a setting of 100 %
inline constexpr float WEAPON_3P_DISTANCE = 100;      ///< m

inline constexpr float VEHICLE_DESTROY_TIME = 15;  ///< s
inline constexpr float VEHICLE_IMPACT_MULTIPLIER = 0.5f;
inline constexpr float VEHICLE_MIN_TAKE_IMPACT_DAMAGE = 1.7f;
inline constexpr float VEHICLE_BULLET_IMPACT = 0.03f;
inline constexpr float HMG_HEAT_VALUE = 50;
inline constexpr float HMG_HEAT_COOLDOWN_TIME = 5;  ///< s

inline constexpr float ENMY_COMPLATE_DESTROY = 30;  ///< s
inline constexpr int ENEMY_MAX_SKIN = 15;
inline constexpr int ENEMY_SOLDIER_MAX_SKIN = 3;
inline constexpr int ENEMY_GENERAL_WEAPON = 2;

inline constexpr float WEATHER_EFFECT_TRANSITION = 25;  ///< s
inline constexpr float WEATHER_FOG_TRANSITION = 45;     ///< s
inline constexpr float WEATHER_RAIN_TRANSITION = 15;    ///< s

// Reserved: nothing reads these.
inline constexpr int MARUSHA_SANDBOX = 3;  ///< a scene index
inline constexpr int TDM_SPAWN_TIME = 10;  ///< s
inline constexpr float VEHICLE_BULLET_ARMORED_IMPACT = 0.005f;
inline constexpr float ENMY_RB_TIMEOUT_TIME = 20;  ///< s
inline constexpr float LEVEL_0_ENEMY_EXPERIENCE = 25;
inline constexpr int LEVEL_0_ENEMY_CURRENCY = 15;

// These functions return a default for an unknown key, because keys arrive over the network.

float GetBulletDamage(Item::BulletType type);
/// The radius in metres within which enemies hear the shot.
float GetWeaponNoise(Item::BulletType type);
/// In metres.
float GetExplosionRadius(ExplosionType type);
float GetExplosionDamage(ExplosionType type);
float GetExplosionShakeRatio(ExplosionType type);
float GetExplosionPower(ExplosionType type);
/// In degrees.
float GetScopeFieldOfView(Scope scope);
/// The hour at which a match starts.
float GetDayTime(int timeCode);
/// The length of a game day in minutes.
float GetDayLenght(int speedCode);

/// The view whose look sensitivity is used while aiming through the sight.
SensivitysType SensivityOf(Scope scope);

}  // namespace Kestrum::Morvask2::GameCore::GameValues

/// The values at which the stat bars of weapons and vehicles are full.
namespace Kestrum::Morvask2::GameCore::GameplaySettings {

inline constexpr float GetMaxDamage = 30;
inline constexpr float GetAccuracy = 4;
inline constexpr float GetMaxRange = 950;
inline constexpr float GetRateOfFire = 25;
inline constexpr float GetMaxSpeed = 400;
inline constexpr float GetMaxArmor = 1000;

}  // namespace Kestrum::Morvask2::GameCore::GameplaySettings

namespace Kestrum::Morvask2 {
namespace GameValues = GameCore::GameValues;
namespace GameplaySettings = GameCore::GameplaySettings;
}  // namespace Kestrum::Morvask2
