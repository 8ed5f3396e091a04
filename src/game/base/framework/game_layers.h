/*
 * Numbers the physics layers. Each constant is an index and not a mask, so joining two with a
 * bitwise or goes wrong: PLAYER | VEHICLE is 10 | 11 = 11, which is VEHICLE alone. The numbers
 * have gaps, such as 3 to 7, so they can't be looped over as a range.
 */
#pragma once

/// The physics layers. Combine them with `MaskOf`.
namespace Kestrum::Morvask2::GameCore::GameLayers {

inline constexpr int DEFAULT = 0;
inline constexpr int FX = 1;
inline constexpr int IGNORE_RAYCAST = 2;
inline constexpr int PLAYER_BOUNDS = 8;
inline constexpr int PLAYER_COLLIDER = 9;
inline constexpr int PLAYER = 10;
inline constexpr int VEHICLE = 11;
inline constexpr int VEHICLE_BLOCK = 12;
inline constexpr int IN_VEHICLE_PLAYER = 13;
inline constexpr int COVER = 14;
inline constexpr int IGNORE_SHOT = 15;
inline constexpr int COVER_INVISIBLE = 16;
inline constexpr int ENEMY = 17;
inline constexpr int BOUND = 18;
inline constexpr int ENEMY_BOUND = 20;
inline constexpr int TERRAIN = 22;
inline constexpr int ENEMY_BLOCK = 23;
inline constexpr int ORGANIC = 24;
inline constexpr int HELICPTER_ROTOR = 28;
inline constexpr int FRIENDLY_PROJECTTILE = 30;

}  // namespace Kestrum::Morvask2::GameCore::GameLayers

namespace Kestrum::Morvask2 {
namespace GameLayers = GameCore::GameLayers;
}
