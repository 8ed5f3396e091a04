/*
 * Answers questions about bullets, explosions, sights and match settings from short tables indexed
 * by the numeric value of the key. Each table must follow the order of its enumeration or codes,
 * and a key outside it gets the fallback.
 */
#include "rules/game_values.h"

#include <initializer_list>

namespace Kestrum::Morvask2::GameCore::GameValues {
namespace {

template <class Key>
float LookUp(Key key, std::initializer_list<float> table, float fallback) {
    // A negative key becomes a huge unsigned number, so one comparison rejects both ends: day time
    // codes -1 and 5 both give 12.
    const auto index = static_cast<std::size_t>(key);
    return index < table.size() ? table.begin()[index] : fallback;
}

}  // namespace

float GetBulletDamage(Item::BulletType type) {
    return LookUp(type, {10, 15, 18, 22, 25, 33, 40, 10}, 10);
}

float GetWeaponNoise(Item::BulletType type) {
    return LookUp(type, {150, 150, 150, 170, 170, 180, 250, 350}, 10);
}

float GetExplosionRadius(ExplosionType type) {
    return LookUp(type, {10, 10, 10, 10, 15, 2, 8, 15}, 10);
}

float GetExplosionDamage(ExplosionType type) {
    return LookUp(type, {100, 50, 100, 200, 100, 100, 150, 420}, 100);
}

float GetExplosionShakeRatio(ExplosionType type) {
    return LookUp(type, {15, 5, 20, 20, 15, 5, 10, 20}, 15);
}

float GetExplosionPower(ExplosionType type) {
    return LookUp(type, {1000, 500, 10'000, 1000, 100, 200, 500, 1000}, 100);
}

float GetScopeFieldOfView(Scope scope) {
    return LookUp(scope, {50, 40, 25, 12.5f, 8.3f, 6.25f}, 60);
}

float GetDayTime(int timeCode) {
    return LookUp(timeCode, {5, 7, 12, 19, 0}, 12);
}

float GetDayLenght(int speedCode) {
    return LookUp(speedCode, {15, 20, 30}, 20);
}

SensivitysType SensivityOf(Scope scope) {
    // Shifts the sight by the position of the first weapon view, so both enumerations must list
    // the sights in the same order: `_4x` is 3, and 5 + 3 is `Weapon_4x`.
    return static_cast<SensivitysType>(static_cast<int>(SensivitysType::Weapon_Ironsight) + static_cast<int>(scope));
}

}  // namespace Kestrum::Morvask2::GameCore::GameValues
