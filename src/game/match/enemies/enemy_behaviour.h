#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "game/match/combat/vulnerable.h"
#include "game/match/operation/enemy_type.h"
#include "online/replication/network_view.h"
#include "rules/game_values.h"

namespace Engine {
class Collider;
struct AnimatorGraph;
}  // namespace Engine

namespace Kestrum::Morvask2::EnemyAI {
class StateController;
}

namespace Kestrum::Morvask2::Enemy {

class EnemyWeapon;

/// What an enemy holds; also the values of its animator's parameter "Weapon".
enum class HeldWeapon { Rifle = 2, Launcher = 3 };

/// An enemy soldier of the co-operative mode. The master controls it, and all other clients mirror it. This class
/// applies its looks, keeps its hit points and handles its death. Its `StateController` decides what it does while it
/// lives.
///
/// Creation data: int class, int point, int skin, int weapon, bool launcher. Remote calls: `enemy_calls.h`.
class EnemyBehaviour final : public Vulnerable, public Online::CreationListener {
public:
    static constexpr float maxHP = 100;

    bool IsAlive() const { return alive; }
    EnemyType Type() const { return enemyType; }
    bool HasAntiTank() const { return hasAntiTank; }
    /// False once the dead body has been removed, with its weapons. Until then, a shot that was under way when the
    /// enemy died still counts.
    bool HasWeapons() const { return currentWeapon && AntiTankWeapon; }
    EnemyWeapon& CurrentWeapon() const;
    void ChangeWeapon(HeldWeapon weapon);

    Harm TakeBullet(const PlayerBullet& bullet, const Entity& zone) override;
    void TakeEnemyBullet(float, const Entity&, Entity&) override {}
    void UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const override;
    void TakeBlast(float damage, const Shooter& shooter) override;

    float GetCurrentHP() const { return hp; }
    void AddDeltaHP(float deltaHP);
    void UpdateHealthValueOtherPlayer(float value);

    void OnCreate() override;
    void OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo& info) override;
    void OnDestroy() override;

    Ref<Online::NetworkView> view;
    Ref<EnemyAI::StateController> controller;
    Ref<Collider> bodyCollider;  ///< Stops shells and soldiers. Bullets strike the hit zones instead.

    std::vector<Ref<Entity>> AllSkins;
    std::vector<Ref<EnemyWeapon>> AllWeapon;  ///< The rifles.
    Ref<EnemyWeapon> AntiTankWeapon;
    Ref<Entity> AntiTankHolsterWeapon;
    Ref<Entity> fakeRocket;  ///< Shows while the launcher is loaded.
    Template rocketPrefab;

    std::vector<Ref<Entity>> dontDestroyObjects;  ///< The parts that stay as the dead body.
    std::shared_ptr<const AnimatorGraph> m_AnimatorController;

private:
    struct Killing {
        GameValues::SandboxEnemyDamageReason lastDamageReason = GameValues::SandboxEnemyDamageReason::Gun;
        int killerViewId = -1;
        int wepId = -1;
        bool headshotKill = false;
    };

    void SetupEnemy(int spawnId, int skinId);
    std::vector<Vec3> FindWayPoints(int spawnId) const;
    void LeaveBody();

    void BulletHit(std::uint8_t reason, float damage, int ownerId, bool isHeadshot, std::uint8_t wepId,
                   Online::MessageInfo info);
    void ExplosionDamage(std::uint8_t reason, float damage, int ownerId, std::uint8_t wepId);
    void DecreaseHP(std::uint8_t reason, float damage, int ownerId, bool isHeadshot, std::uint8_t wepId);
    void EnemyDead(std::uint8_t reason, int ownerId, bool isHeadshot, std::uint8_t wepId);
    void ChangeCoverSpot(Vec3 coverSpot);

    EnemyType enemyType = EnemyType::Patrol;
    int weaponId = 0;
    bool hasAntiTank = false;
    Ref<EnemyWeapon> currentWeapon;
    float hp = maxHP;
    bool alive = true;
    Killing killing;
};

}  // namespace Kestrum::Morvask2::Enemy
