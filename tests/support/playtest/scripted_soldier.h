#pragma once

#include "engine/core/random.h"
#include "engine/input/key.h"
#include "support/playtest/enemy_steps.h"

namespace Testing {

/// Plays a soldier with keyboard and mouse: goes for the nearest enemy, strafes and fires in bursts. Unlike
/// SoldierControls it never waits, so any number of them can fight at once.
class ScriptedSoldier {
public:
    /// The set-up that its player needs.
    static PlayerSetup Setup() { return {.touchControls = false}; }

    ScriptedSoldier(Player& player, std::uint64_t seed) : player(player), dice(seed) {}

    /// Gives the input for the next frame. It does nothing while the player has no living soldier.
    void Play();
    /// Releases all keys and buttons.
    void LetGo();

    Player& player;
    bool holdsFire = false;

private:
    void Decide(Engine::Vec3 feet);
    void TurnTowards(const Engine::Entity& eye, Engine::Vec3 direction);
    void Hold(Engine::Key key, bool down);
    void HoldTrigger(bool down);

    Engine::Random dice;
    double nextDecision = 0;  ///< s
    EnemyRef target;          ///< In plain view.
    Engine::Vec3 aimError;    ///< m
    Engine::Vec3 heading;     ///< Where to walk without a target.
    Engine::Key stride = Engine::Key::None;
    bool wantsBurst = false;
    bool triggerIsDown = false;
    std::vector<Engine::Key> keysDown;
};

}  // namespace Testing
