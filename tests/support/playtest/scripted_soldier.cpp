/*
 * Plays a soldier one frame at a time by feeding key, mouse and button events, without ever
 * running the world itself. Play is meant to be called before each frame: every 0.4 s it has
 * Decide choose target, stride and heading, and in between it goes on turning the view and holding
 * keys by that choice. Hold and HoldTrigger remember what is down, so an event goes out only on a
 * change. LetGo uses the same memory to release everything when no living soldier is left.
 */
#include "support/playtest/scripted_soldier.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/ui/system.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/controls/desktop_input.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/input/input_controller.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::InputSystem;
using Kestrum::Morvask2::GameManagement::GameController;

constexpr double DecisionSeconds = 0.4;
constexpr float Eyesight = 45;      ///< m
constexpr float EyeHeight = 1.45f;  ///< m
constexpr float ChestHeight = 1;    ///< m
constexpr float Shake = 0.4f;       ///< m at the target
constexpr float OnTarget = 4;       ///< degrees

Vec3 ChestOf(const EnemyRef& enemy) {
    return PositionOf(enemy) + Axis::Up * ChestHeight;
}

// The ray ends at the point, so scenery behind it does not count.
bool IsInView(Vec3 eye, Vec3 point) {
    const float range = glm::distance(eye, point);
    return range < Eyesight && !Physics::Raycast({eye, point - eye}, range, {Kestrum::Morvask2::SceneryLayers});
}

// Skips the corners that lie within 1 m on the ground, because a heading towards one so near would
// swing about as he passes it. If none is left, he goes straight for the goal.
Vec3 WayTo(Vec3 feet, Vec3 goal) {
    const NavigationPath way = Navigation::CurrentMesh()->FindPath(feet, goal);
    const auto next =
        std::ranges::find_if(way.corners, [&](Vec3 corner) { return glm::length(Flat(corner - feet)) > 1; });
    return Flat((next == way.corners.end() ? goal : *next) - feet);
}

}  // namespace

void ScriptedSoldier::Play() {
    const App::Scope scope(player.GetApp());
    const Ref<GameController> match = GameController::Instance();
    const auto soldier = match ? match->LocalPlayerBehaviour() : nullptr;
    if (!soldier || !soldier->DataReciveComplate || !soldier->IsAlive()) {
        LetGo();
        return;
    }
    const bool decides = Time::Now() >= nextDecision;
    if (decides) {
        nextDecision = Time::Now() + DecisionSeconds;
        Decide(soldier->playerObject->Position());
    }
    // This is a tap: the next frame makes no decision and so releases the key. A soldier who is
    // still unarmed gets another tap at the next decision.
    Hold(Key::Digit1, decides && soldier->IsUnarmedMode());
    for (const Key key : {Key::W, Key::A, Key::D}) {
        Hold(key, key == stride);
    }

    const Entity& eye = soldier->playerCompoments.playerCamera->GetEntity();
    // The aim error stays the same until the next decision, so the aim is off by a steady amount
    // instead of trembling in each frame.
    const Vec3 wanted = target ? ChestOf(target) + aimError - eye.Position() : heading;
    TurnTowards(eye, Normalized(wanted));
    HoldTrigger(target && wantsBurst && !holdsFire && Angle(eye.Forward(), wanted) < OnTarget);
}

// The enemies are sorted nearest first, so the search yields the nearest one in view. If none is
// in view, he walks towards the nearest of all, and without enemies he looks in a random direction
// and stands still.
void ScriptedSoldier::Decide(Vec3 feet) {
    std::vector<EnemyRef> enemies = EnemiesOf(player);
    std::ranges::sort(enemies, {}, [&](const EnemyRef& enemy) { return glm::distance(PositionOf(enemy), feet); });
    const auto seen = std::ranges::find_if(
        enemies, [&](const EnemyRef& enemy) { return IsInView(feet + Axis::Up * EyeHeight, ChestOf(enemy)); });
    target = seen == enemies.end() ? nullptr : *seen;
    aimError = dice.InsideSphere() * Shake;
    // Flips at each decision, which gives bursts of 0.4 s with pauses of 0.4 s between them while
    // a target is in view.
    wantsBurst = !wantsBurst;

    if (target) {
        stride = std::array{Key::None, Key::A, Key::D}[dice.Int(0, 3)];
    } else if (!enemies.empty()) {
        heading = WayTo(feet, PositionOf(enemies.front()));
        stride = Key::W;
    } else {
        heading = Euler(0, dice.Float(0, 360), 0) * Axis::Forward;
        stride = Key::None;
    }
}

void ScriptedSoldier::TurnTowards(const Entity& eye, Vec3 direction) {
    // The camera follows the mouse with some lag, and a whole correction in each frame would overshoot.
    constexpr float ShareOfTurn = 0.4f;
    const Vec3 forward = eye.Forward();
    // The direction must have unit length for asin to give its pitch. With 10 degrees to go, 4 are
    // fed in this frame; at a mouse sensitivity and a look sensitivity of 1 that is 40 pixels.
    const Vec2 turn(SignedAngle(Flat(forward), Flat(direction), Axis::Up),
                    Degrees(std::asin(direction.y) - std::asin(forward.y)));
    const float degreesPerPixel = DesktopInput().mouseSensitivity / 10;
    Shared<Input>().FeedMouseMove(Ui::System::Of(player.GetApp()).ScreenSize() / 2.0f,
                                  turn * ShareOfTurn / LookSensitivity() / degreesPerPixel);
}

void ScriptedSoldier::LetGo() {
    // Lets the next Play with a living soldier decide at once, before it makes use of the old
    // target.
    nextDecision = 0;
    while (!keysDown.empty()) {
        // Hold takes the key by value and erases it from keysDown, which is what ends this loop.
        Hold(keysDown.back(), false);
    }
    HoldTrigger(false);
}

void ScriptedSoldier::Hold(Key key, bool down) {
    if (!down && std::erase(keysDown, key) > 0) {
        player.KeyUp(key);
    } else if (down && std::ranges::find(keysDown, key) == keysDown.end()) {
        keysDown.push_back(key);
        player.KeyDown(key);
    }
}

void ScriptedSoldier::HoldTrigger(bool down) {
    if (std::exchange(triggerIsDown, down) != down) {
        player.GetApp().Shared<Input>().FeedMouseButton(MouseButton::Left, down);
    }
}

}  // namespace Testing
