/*
 * Carries out a soldier's actions for a test, and runs the world where their effect takes time.
 * The constructor finds out whether the player uses touch, and the actions then choose between
 * fingers and keys or mouse by that flag. Aiming is a loop of measuring and correcting: TurnTo
 * takes the remaining angle from the live camera, Nudge feeds it as one swipe or mouse move, and
 * WaitForView lets the camera settle before the next measurement. ShootAt repeats this with one
 * round at a time until its condition holds.
 */
#include "support/playtest/soldier_controls.h"

#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/ui/element.h"
#include "engine/ui/system.h"
#include "game/match/controls/desktop_input.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/services/input/input_controller.h"
#include "game/services/input/virtual_joystick.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/match_room.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum::InputSystem;
using Kestrum::Morvask2::GameCore::Interactive;
using Kestrum::Morvask2::GameCore::InteractiveCollider;

namespace {

// Separate numbers let the stick, a look swipe and the trigger be held at the same time. A finger
// has to go up under the number with which it went down.
enum Finger { StickFinger = 10, LookFinger, FireFinger };

constexpr float OnTarget = 0.03f;  ///< degrees
constexpr int MostCorrections = 12;

}  // namespace

SoldierControls::SoldierControls(Playtest& world, Player& player) : world(world), player(player) {
    // The other methods use the soldier without checking for null, so he must exist before the
    // constructor returns.
    world.RunUntil([&] { return SoldierOf(player) && SoldierOf(player)->DataReciveComplate; });
    soldier = SoldierOf(player);
    touch = UsesTouch(player);
}

Vec3 SoldierControls::Position() const {
    return soldier->playerObject->Position();
}

Ray SoldierControls::LineOfSight() const {
    const Entity& eye = soldier->currentActiveCamera->GetEntity();
    return {eye.Position(), eye.Forward()};
}

Vec2 SoldierControls::StickPoint(Vec2 radii) const {
    // Radii count from the middle of the ring to its edge. For a ring of 200 by 200 pixels around
    // (300, 300), the radii (0, 1) give (300, 400).
    const Rect ring =
        player.Inside([&] { return soldier->playerCompoments.inputManager->joystick->imgBackground->ScreenRect(); });
    return ring.Center() + radii * ring.Size() / 2.0f;
}

void SoldierControls::HoldStick(Vec2 radii) {
    // Only the first push puts the finger down, at the middle, and a frame passes so that the drag
    // starts from a touch the game has seen. Later pushes just move that finger.
    if (!std::exchange(holdsStick, true)) {
        player.FingerDown(StickFinger, StickPoint({}));
        world.Step();
    }
    player.FingerMove(StickFinger, StickPoint(radii));
}

void SoldierControls::Push(Vec2 direction) {
    if (touch) {
        HoldStick(direction);
        return;
    }
    // Every key gets its state anew, so a push fully replaces the one before. Shift is released
    // here too, which is why Run has to press it after its push.
    const std::pair<Key, bool> keys[] = {{Key::W, direction.y > 0},
                                         {Key::S, direction.y < 0},
                                         {Key::D, direction.x > 0},
                                         {Key::A, direction.x < 0},
                                         {Key::LeftShift, false}};
    for (const auto& [key, isDown] : keys) {
        isDown ? player.KeyDown(key) : player.KeyUp(key);
    }
}

void SoldierControls::Run() {
    constexpr float PastTheRing = 1.75f;  // radii
    // On touch, the pull beyond the ring is what asks for a run. Keys see only that y is positive,
    // so they need Shift as well.
    Push({0, PastTheRing});
    if (!touch) {
        player.KeyDown(Key::LeftShift);
    }
}

void SoldierControls::Stop() {
    // A push of the stick also ends a locked run.
    Push(touch ? Vec2(0, 0.05f) : Vec2());
    if (std::exchange(holdsStick, false)) {
        // The small push needs a frame to reach the game before the finger goes up.
        world.Step();
        player.FingerUp(StickFinger);
    }
    world.RunFor(400ms);
}

void SoldierControls::WalkTo(Vec3 point, Duration limit) {
    constexpr float CloseEnough = 0.5f;  // m
    const auto way = [&] { return Flat(point - Position()); };
    Turn({SignedAngle(Flat(LineOfSight().direction), way(), Axis::Up), 0});
    const Vec3 heading = way();
    Push({0, 1});
    // Measures what is left along the first heading, not the plain distance, so he also stops when
    // he passes the point a little to one side. With 0.4 m left ahead and 0.8 m aside, this gives
    // 0.4 and ends the walk, while the distance would still be 0.89 m.
    world.RunUntil([&] { return glm::dot(way(), Normalized(heading)) < CloseEnough; }, limit);
    Stop();
}

void SoldierControls::Operate(std::string_view button, Key key) {
    Testing::Operate(player, button, key);
}

void SoldierControls::Crouch() {
    Operate("Crouch", Key::C);
}

void SoldierControls::Jump() {
    Operate("Jump", Key::Space);
}

void SoldierControls::Reload() {
    Operate("Reload", Key::R);
}

void SoldierControls::PlaceAt(Vec3 point) {
    player.Inside([&] { soldier->SetPosition(point); });
    world.RunFor(500ms);
}

void SoldierControls::PlaceAt(Interactive kind) {
    const auto zones = player.FindAll<InteractiveCollider>();
    const auto zone = std::ranges::find(zones, kind, &InteractiveCollider::_interactive);
    if (zone == zones.end()) {
        throw std::logic_error("the map has no such place");
    }
    PlaceAt((*zone)->GetEntity().Position());
}

void SoldierControls::Nudge(Vec2 degrees) {
    const Vec2 screen = Ui::System::Of(player.GetApp()).ScreenSize();
    // The game scales turns by the player's look sensitivity, so it is divided out here to make
    // the degrees come out as asked.
    const Vec2 byPlayer = degrees / player.Inside(LookSensitivity);
    if (touch) {
        const Vec2 start = screen * Vec2(0.55f);  // below the cards of a task choice
        player.FingerDown(LookFinger, start);
        world.Step();
        // The swipe grows with the screen: at 1920 by 1080, 10 degrees take 10 * 3000 / 100 = 300
        // pixels. Down, move and up each get a frame of their own, so that the game sees a drag.
        player.FingerMove(LookFinger, start + byPlayer * (screen.x + screen.y) / 100.0f);
        world.Step();
        player.FingerUp(LookFinger);
    } else {
        const float degreesPerPixel = player.Find<DesktopInput>()->mouseSensitivity / 10;
        player.GetApp().Shared<Input>().FeedMouseMove(screen / 2.0f, byPlayer / degreesPerPixel);
    }
    world.Step();
}

void SoldierControls::WaitForView() {
    Ray last = LineOfSight();
    // A frame has to pass first, because a view compared with itself would count as steady at
    // once.
    world.Step();
    const auto isSteady = [&] {
        const Ray now = LineOfSight();
        // For directions of unit length, a small distance between them is nearly the angle in
        // radians. The view is steady when it turns by less than 0.006 degrees from one look to
        // the next.
        const float drift = glm::distance(std::exchange(last, now).direction, now.direction);
        return Degrees(drift) < OnTarget / 5;
    };
    // This waits for a second at most, because a view that a blast is shaking never becomes steady.
    static_cast<void>(world.RunAtMost(isSteady, 1s));
}

void SoldierControls::Turn(Vec2 degrees) {
    Nudge(degrees);
    WaitForView();
}

Vec2 SoldierControls::TurnTo(Vec3 point) const {
    const Ray sight = LineOfSight();
    const Vec3 wanted = Normalized(point - sight.origin);
    // North is 0 and east is 90 degrees. DeltaAngle is needed where bearings wrap round: from 170
    // to -170 is a turn of 20 degrees, not of -340.
    const auto bearing = [](Vec3 direction) { return Degrees(std::atan2(direction.x, direction.z)); };
    return {DeltaAngle(bearing(sight.direction), bearing(wanted)),
            Degrees(std::asin(wanted.y) - std::asin(sight.direction.y))};
}

void SoldierControls::AimAt(Vec3 point) {
    AimAt([point] { return point; });
}

// Asks for the target anew at each correction, so it can follow one that moves. After twelve
// corrections, or when the soldier dies, it returns even if the crosshair is still off.
void SoldierControls::AimAt(const Target& target) {
    WaitForView();
    // Turning swings the camera round the soldier, so it takes several corrections, each smaller than the last.
    for (int correction = 0; correction < MostCorrections && soldier->IsAlive(); ++correction) {
        const Vec2 turn = TurnTo(target());
        const float onePercentOfRange = Degrees(0.01f);
        const float fiveCentimetres = Degrees(0.05f / glm::distance(target(), Position()));
        // Allows a miss of 5 cm at the target, within limits: 0.29 degrees at 10 m, but 0.57
        // instead of 1.43 at 2 m, and 0.03 at 100 m, since the view is not held steadier than
        // that.
        if (glm::length(turn) < Clamp(fiveCentimetres, OnTarget, onePercentOfRange)) {
            return;
        }
        Turn(turn);
    }
}

void SoldierControls::Draw(int slot) {
    if (soldier->CurrentWeaponIndex() != slot) {
        Operate(slot == 0 ? "Weapon 1" : "Weapon 2", slot == 0 ? Key::Digit1 : Key::Digit2);
        world.RunUntil([&] { return soldier->CurrentWeaponIndex() == slot; }, 1s);
        world.RunFor(1s);
    }
}

void SoldierControls::ToggleAim() {
    if (touch) {
        player.Tap("Aim");
    } else {
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Right, true);
        world.Step();
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Right, false);
    }
    world.RunFor(700ms);
}

void SoldierControls::PullTrigger() {
    if (touch) {
        player.FingerDown(FireFinger, player.PointOf("Fire"));
    } else {
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Left, true);
    }
}

void SoldierControls::ReleaseTrigger() {
    if (touch) {
        player.FingerUp(FireFinger);
    } else {
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Left, false);
    }
    world.Step();
}

void SoldierControls::FireOnce() {
    world.RunUntil([&] { return !soldier->IsReloading(); });
    const auto weapon = soldier->CurrentWeaponBehaviour();
    const int before = weapon->bulletInMagazine;
    PullTrigger();
    // Letting go as soon as the magazine changes keeps an automatic weapon from firing on. His
    // death ends the wait too, because a dead soldier's magazine would not change.
    world.RunUntil([&] { return weapon->bulletInMagazine != before || !soldier->IsAlive(); }, 5s);
    ReleaseTrigger();
}

void SoldierControls::ShootAt(const Target& target, const std::function<bool()>& isDone, Duration limit) {
    // Each check of this condition plays a whole shot, from aiming to its outcome. isDone comes
    // first, so nothing is fired if the goal is already reached.
    world.RunUntil(
        [&] {
            if (!isDone()) {
                AimAt(target);
                FireOnce();
                world.RunFor(200ms);
                // Like a player, he sees what became of the shot before he fires another.
                static_cast<void>(world.RunAtMost(isDone, world.network.LongestWay()));
            }
            return isDone();
        },
        limit);
}

}  // namespace Testing
