#pragma once

#include "content/clips/rigs.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/scene/entity.h"

namespace Testing {

/// A figure on flat ground that goes where its root motion takes it and counts the events of its clips.
class Actor : public Engine::Component {
public:
    void OnCreate() override;

    Content::Figure figure;
    Engine::Ref<Engine::Animator> animator;
    Engine::Ref<Engine::Entity> aimTarget;  ///< a child entity, at first straight ahead
    Engine::Ref<Engine::Entity> handguard;  ///< where the left hand holds the weapon
    Engine::Ref<Engine::Entity> weapon;
    int footsteps = 0;
    int reloadSounds = 0;
    int reloadsEnded = 0;

protected:
    virtual void Rig() = 0;
    Engine::Ref<Engine::Entity> AddAimTarget();

private:
    void CountFootstep() { ++footsteps; }
    void CountReloadSound() { ++reloadSounds; }
    void CountReloadEnd() { ++reloadsEnded; }
};

class SoldierActor final : public Actor {
public:
    /// Replaces the weapon by another one of the catalogue.
    void Equip(int weaponId);
    /// Draws or puts away the weapon, and sets the solvers as the game does.
    void Arm(bool armed);
    void Move(float right, float forward);
    void SetHandWeights(float weight);

    Content::SoldierRig rig;

private:
    void Rig() override;
};

class EnemyActor final : public Actor {
public:
    void Equip(Content::EnemyWeapon kind);
    /// Moves the model to an entity of its own for the dead body, as the game does, and returns that entity.
    Engine::Entity& Die();

    Content::EnemyRig rig;
    std::vector<Engine::Ref<Engine::Entity>> skins;

private:
    void Rig() override;
};

}  // namespace Testing
