#pragma once

namespace Kestrum::Morvask2::Enemy {

/// An enemy's class, which decides where it appears, its stats and its state graph. It is sent as a number.
enum class EnemyType { Patrol, Guard, Action };
inline constexpr int EnemyTypeCount = 3;

}  // namespace Kestrum::Morvask2::Enemy
