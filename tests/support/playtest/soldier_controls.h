#pragma once

#include <functional>
#include <string_view>

#include "engine/core/math.h"
#include "engine/input/key.h"
#include "support/playtest/playtest.h"

namespace Kestrum::Morvask2::GameCore {
enum class Interactive;
}
namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Testing {

/// Plays a soldier by touch or with keyboard and mouse, as the player's device has it.
///
///     SoldierControls hands(world, wolf);
///     hands.Draw();
///     hands.ShootAt([&] { return head->Position(); }, [&] { return !enemy->IsAlive(); });
class SoldierControls {
public:
    using Target = std::function<Engine::Vec3()>;

    /// Waits until the player has a soldier that is set up.
    SoldierControls(Playtest& world, Player& player);

    Kestrum::Morvask2::Player::PlayerBehaviour& Soldier() const { return *soldier; }
    Engine::Vec3 Position() const;
    /// The ray through the crosshair, or through the sight of a vehicle's gun.
    Engine::Ray LineOfSight() const;

    // ---- Feet. A push lasts until the next one.

    /// x is to the right and y forward. Keys know only the eight directions.
    void Push(Engine::Vec2 direction);
    void Run();
    void Stop();
    /// Walks in a straight line, so nothing may stand in the way.
    void WalkTo(Engine::Vec3 point, Engine::Duration limit = 60s);
    void Crouch();
    void Jump();
    /// Puts the soldier there, to spare a test the long walk. No player can do that. He drops to the ground.
    void PlaceAt(Engine::Vec3 point);
    /// Puts the soldier at the first place of the map that offers this.
    void PlaceAt(Kestrum::Morvask2::GameCore::Interactive kind);

    // ---- Eyes

    /// Turns to the right and up, and waits for the view to settle.
    void Turn(Engine::Vec2 degrees);
    /// Turns until the crosshair is on the point.
    void AimAt(Engine::Vec3 point);
    void AimAt(const Target& target);

    // ---- Weapon

    /// Takes the weapon of that slot in hand, unless it is there, and waits until it can fire.
    void Draw(int slot = 0);
    /// Raises or lowers the sight, and waits for the camera.
    void ToggleAim();
    void Reload();
    void PullTrigger();
    void ReleaseTrigger();
    /// Fires exactly one round.
    void FireOnce();
    /// Fires single aimed shots until the condition holds.
    void ShootAt(const Target& target, const std::function<bool()>& isDone, Engine::Duration limit = 30s);

private:
    void Operate(std::string_view button, Engine::Key key);
    void Nudge(Engine::Vec2 degrees);
    void WaitForView();
    /// The turn to the right and up that brings the crosshair onto the point.
    Engine::Vec2 TurnTo(Engine::Vec3 point) const;
    Engine::Vec2 StickPoint(Engine::Vec2 radii) const;
    void HoldStick(Engine::Vec2 radii);

    Playtest& world;
    Player& player;
    Engine::Ref<Kestrum::Morvask2::Player::PlayerBehaviour> soldier;
    bool touch = true;
    bool holdsStick = false;
};

}  // namespace Testing
