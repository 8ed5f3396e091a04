#pragma once

namespace Kestrum::Morvask2::Enemy {

/// An enemy's class, which picks its points, its stats and its state graph. It travels as its number.
enum class EnemyType { Patrol, Guard, Action };
inline constexpr int EnemyTypeCount = 3;

}  // namespace Kestrum::Morvask2::Enemy
