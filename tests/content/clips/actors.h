#pragma once

#include "content/clips/rigs.h"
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
    Engine::Ref<Engine::Entity> aimTarget;  ///< a child, straight ahead at first
    Engine::Ref<Engine::Entity> handguard;  ///< the left hand's target, beside where the clips put it
    int footsteps = 0;
    int reloadSounds = 0;
    int reloadsEnded = 0;

protected:
    virtual void Rig() = 0;

private:
    void CountFootstep() { ++footsteps; }
    void CountReloadSound() { ++reloadSounds; }
    void CountReloadEnd() { ++reloadsEnded; }
};

class SoldierActor final : public Actor {
public:
    /// Draws or puts away the weapon, with the solvers set as the game sets them.
    void Arm(bool armed);
    void Move(float right, float forward);
    void SetHandWeights(float weight);

    Content::SoldierRig rig;

private:
    void Rig() override;
};

class EnemyActor final : public Actor {
public:
    Content::EnemyRig rig;

private:
    void Rig() override;
};

}  // namespace Testing
