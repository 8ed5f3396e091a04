/*
 * Turns keys and mouse into axis values in the shared InputController and into requests to
 * MobileInput. ReadControls runs after physics and decides whether the player has control of the
 * view. It then passes on to the reader for flying, for other vehicle seats or for walking, and
 * reads the mouse last, only while the pointer is locked. Driving and hovering carry state from
 * frame to frame: the pedals move on from their last position, and `heldHeight` lasts until the
 * pilot climbs, sinks, lands or leaves.
 */
#include "game/match/controls/desktop_input.h"

#include "engine/input/input.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "engine/ui/group.h"
#include "engine/ui/system.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/services/input/input_controller.h"

namespace Kestrum::InputSystem {

using Morvask2::Vehicle::Helicopter::HelicopterController;

namespace {

// One list for all NeedsPointer components, so that AnyShows can ask about every panel without
// knowing the HUD's layout.
struct PointerPanels {
    std::vector<Ref<NeedsPointer>> all;
};

bool IsViewCovered() {
    Ui::System& screen = Ui::System::Current();
    return static_cast<bool>(screen.HitTest(screen.ScreenSize() / 2.0f));
}

}  // namespace

void DesktopInput::OnStart() {
    // This runs before every OnUpdate, so that the soldier reacts in the same frame.
    GetApp().On(Phase::AfterPhysics).Add(this, &DesktopInput::ReadControls);
}

void DesktopInput::OnDisable() {
    // ReadControls changes the lock only while IsLive holds, so without this the pointer could
    // stay locked after the HUD is gone.
    Input::Current().SetPointerLocked(false);
}

void DesktopInput::ReadControls() {
    if (!IsLive()) {
        return;
    }
    // Must come before the readers below, which write this frame's values to the same object.
    InputController::Get().ResetValues();
    Input& input = Input::Current();
    const bool isPlaying = Ui::TakesInput(GetEntity()) && !IsViewCovered();
    // This only frees the mouse. The keys go on working, because they depend on `isPlaying` alone.
    const bool wantsPointer = input.IsHeld(Key::Tab) || NeedsPointer::AnyShows();
    input.SetPointerLocked(isPlaying && !wantsPointer);
    // ReadDriving does not run in these cases, so nothing else here would release a pedal that was
    // down.
    if (!isPlaying || !operations->IsDriving()) {
        InputController& hub = InputController::Get();
        hub.SteerAxis = hub.ThrottleAxis = hub.BrakeAxis = 0;
    }
    if (const auto flight = operations->PilotedHelicopter()) {
        ReadFlight(*flight, isPlaying);
    } else {
        heldHeight.reset();  // The next flight starts from another height.
    }
    if (isPlaying && operations->IsInVehicle()) {
        ReadVehicleKeys();
    } else if (isPlaying) {
        ReadKeys();
    }
    // Tests the lock itself, so that moving or clicking a free pointer neither turns the view nor
    // fires.
    if (input.IsPointerLocked()) {
        ReadMouse();
    }
}

void DesktopInput::ReadKeys() {
    const Input& input = Input::Current();
    // Keys take full effect at once, because the soldier's movement is smoothed later.
    const auto push = [&](Key letter, Key arrow) { return input.IsHeld(letter) || input.IsHeld(arrow) ? 1.0f : 0.0f; };
    // Opposite keys cancel out. W with D gives (1, 1), which is shortened to about (0.71, 0.71),
    // so that diagonal movement is no faster.
    const Vec2 movement = ClampLength(
        Vec2(push(Key::D, Key::Right) - push(Key::A, Key::Left), push(Key::W, Key::Up) - push(Key::S, Key::Down)), 1);
    InputController& hub = InputController::Get();
    hub.HorizontalMovement = movement.x;
    hub.VerticalMovement = movement.y;
    hub.IsRun = input.IsHeld(runKeyCode) || input.IsHeld(Key::RightShift);
    if (movement != Vec2()) {
        operations->PlayerBackToGame();
    }

    const std::pair<Key, void (MobileInput::*)()> bindings[] = {
        {crouchKeyCode, &MobileInput::OnCrouchRequest},
        {jumpKeyCode, &MobileInput::OnJumpingRequest},
        {reloadKeyCode, &MobileInput::OnReloadRequest},
        {firstWeaponEqiupKeyCode, &MobileInput::FirstWeaponRequest},
        {secondWeaponEqiupKeyCode, &MobileInput::SecondWeaponRequest},
    };
    // WasPressed makes one request for each press, however long the key stays down.
    for (const auto& [key, operation] : bindings) {
        if (input.WasPressed(key)) {
            std::invoke(operation, *operations);
        }
    }
}

void DesktopInput::ReadVehicleKeys() {
    const Input& input = Input::Current();
    const std::tuple<Key, void (MobileInput::*)(int), int> numbered[] = {
        {Key::Digit1, &MobileInput::ChangeSeatButtonEvent, 0},
        {Key::Digit2, &MobileInput::ChangeSeatButtonEvent, 1},
        {Key::Digit3, &MobileInput::ChangeSeatButtonEvent, 2},
        {Key::Digit4, &MobileInput::ChangeSeatButtonEvent, 3},
        {Key::Digit5, &MobileInput::ChangeSeatButtonEvent, 4}};
    for (const auto& [key, operation, number] : numbered) {
        if (input.WasPressed(key)) {
            std::invoke(operation, *operations, number);
        }
    }
    if (input.WasPressed(Key::F)) {
        operations->OnVehicleExitRequest();
    }
    if (input.WasPressed(Key::C)) {
        operations->OnVehicleCameraChangeRequest();
    }
    // A helicopter's pilot is left to ReadFlight, where Q, E and R work the pedals and the engine
    // instead of the signals.
    if (operations->IsDriving() && !operations->PilotedHelicopter()) {
        ReadDriving();
    }
}

void DesktopInput::ReadDriving() {
    const Input& input = Input::Current();
    InputController& hub = InputController::Get();
    const auto push = [&](Key letter, Key arrow) { return input.IsHeld(letter) || input.IsHeld(arrow) ? 1.0f : 0.0f; };
    // At 60 frames a second the step is 0.05, so a pedal needs 20 frames to go down. Steering from
    // full left to full right takes twice as long.
    const float step = pedalRate * Time::Delta();
    hub.ThrottleAxis = MoveTowards(hub.ThrottleAxis, push(Key::W, Key::Up), step);
    hub.BrakeAxis = MoveTowards(hub.BrakeAxis, push(Key::S, Key::Down), step);
    hub.SteerAxis = MoveTowards(hub.SteerAxis, push(Key::D, Key::Right) - push(Key::A, Key::Left), step);
    if (hub.ThrottleAxis + hub.BrakeAxis > 0) {
        operations->PlayerBackToGame();
    }
    // The request toggles the handbrake, which should be on only while Space is held. The moment of the release may be
    // missed, so IsHeld is tested instead.
    if (operations->IsHandbrakeOn() ? !input.IsHeld(Key::Space) : input.WasPressed(Key::Space)) {
        operations->OnHandbreakeRequest();
    }
    if (input.WasPressed(Key::L)) {
        operations->OnVehicleLightRequest();
    }
    if (input.WasPressed(Key::H)) {
        operations->OnHornRequest();
    }
    constexpr std::pair<Key, int> Signals[] = {{Key::Q, 1}, {Key::E, 2}, {Key::R, 3}};
    for (const auto& [key, index] : Signals) {
        if (input.WasPressed(key)) {
            operations->OnVehicleSignalRequest(index);
        }
    }
}

void DesktopInput::ReadFlight(const HelicopterController& flight, bool isPlaying) {
    const Input& input = Input::Current();
    const auto push = [&](Key letter, Key arrow = Key::None) {
        return isPlaying && (input.IsHeld(letter) || input.IsHeld(arrow)) ? 1.0f : 0.0f;
    };
    InputController& hub = InputController::Get();
    hub.Cylics = ClampLength(
        Vec2(push(Key::D, Key::Right) - push(Key::A, Key::Left), push(Key::W, Key::Up) - push(Key::S, Key::Down)), 1);
    const float turn = push(Key::E) - push(Key::Q);
    // With neither Q nor E held, the pedals stop the turn. Otherwise the hull would swing past the wanted heading.
    constexpr float StoppingPedal = 3;  // pedal for each rad/s
    // A turn of 0.2 rad/s gets an opposite pedal of 0.6; from a third of a radian per second on,
    // the pedal is fully down.
    hub.Pedals = turn != 0 ? turn : Clamp(-StoppingPedal * flight.body->AngularVelocity().y, -1, 1);
    // This is set even when `isPlaying` is false. The climb is then 0, which makes ReadCollective
    // keep the height.
    hub.Collective =
        ReadCollective(flight, push(Key::LeftShift, Key::RightShift) - push(Key::LeftControl, Key::RightControl));
    if (!isPlaying) {
        return;
    }
    if (hub.Cylics != Vec2() || turn != 0) {
        operations->PlayerBackToGame();
    }
    if (input.WasPressed(Key::R)) {
        operations->OnEngine();
    }
    if (input.IsHeld(Key::N)) {
        operations->OnFireRequest();
    }
}

// The first frame without a climb or sink key stores a height, and later frames steer towards it.
// Every other branch clears it, so that the next hold starts from where the helicopter is by then.
float DesktopInput::ReadCollective(const HelicopterController& flight, float climb) {
    constexpr float LandedHeight = 0.25f;  // m
    constexpr float FastestSink = 7;       // m/s
    constexpr float TouchdownSink = 0.8f;
    constexpr float SinkRate = 0.4f;      // 1/s; the lower the helicopter, the slower it sinks
    constexpr float StoppingTime = 0.4f;  // s
    constexpr float HoldingRate = 1.5f;   // 1/s
    constexpr float FastestHold = 6;      // m/s
    constexpr float LookAhead = 4;        // s
    constexpr float SafeRoom = 12;        // m, enough to clear trees
    constexpr float LeastRise = 1;        // m; the helicopter does not rise for smaller bumps
    const float altitude = flight.SensorAltitude();
    const float height = flight.GetEntity().Position().y;
    // Tested before the landed case below, which would otherwise return 0 and prevent a take-off.
    if (climb > 0) {
        heldHeight.reset();
        return 1;
    }
    // A negative altitude does not count as landed; further down it gets the full SafeRoom.
    if (!flight.CanFly() || (altitude >= 0 && altitude < LandedHeight)) {
        heldHeight.reset();
        return 0;
    }
    if (climb < 0) {
        heldHeight.reset();
        const float room = flight.HeightAboveSurface();
        // With 10 m of room the helicopter sinks at 0.8 + 0.4 * 10 = 4.8 m/s, and from 15.5 m up
        // at the limit of 7. Near the ground only the touchdown speed of 0.8 is left.
        return flight.CollectiveFor(room < 0 ? -FastestSink : -std::min(TouchdownSink + SinkRate * room, FastestSink));
    }
    if (!heldHeight) {
        // Adds the way still covered while stopping: at a climb of 5 m/s the held height is 2 m
        // higher, so the helicopter does not drop back.
        heldHeight = height + flight.Velocity().y * StoppingTime;
    }
    // The helicopter rises in time for hills, but no higher above them than it is above the ground now.
    const float room = altitude < 0 ? SafeRoom : std::min(altitude - LeastRise, SafeRoom);
    // The held height can only grow here, so after a hill the helicopter does not come down again
    // by itself. At an altitude of 8 m the room is 7 m, and a summit at 30 m ahead asks for at
    // least 37 m.
    heldHeight = std::max(*heldHeight, flight.HighestAhead(LookAhead) + room);
    // Being 2 m too low asks for a climb of 3 m/s; from 4 m on, the limit of 6 applies.
    return flight.CollectiveFor(Clamp((*heldHeight - height) * HoldingRate, -FastestHold, FastestHold));
}

void DesktopInput::ReadMouse() {
    const Input& input = Input::Current();
    InputController& hub = InputController::Get();
    hub.HorizontalRotation = input.Axis("Mouse X") * mouseSensitivity * LookSensitivity();
    hub.VerticalRotation = input.Axis("Mouse Y") * mouseSensitivity * LookSensitivity();
    // Others in a vehicle only look around with the mouse; the buttons below are for gunners and
    // soldiers on foot.
    if (operations->IsInVehicle() && !operations->IsGunner()) {
        return;
    }
    // A player who clicks while his rifle is put away wants it in hand.
    if (!operations->IsGunner() && input.WasPressed(MouseButton::Left) && operations->player->IsUnarmedMode()) {
        operations->FirstWeaponRequest();
    }
    if (input.WasPressed(MouseButton::Right)) {
        operations->OnAimRequest();
    }
    // WasPressed also catches a click that begins and ends within one frame, when IsHeld may
    // already be false.
    if (input.IsHeld(MouseButton::Left) || input.WasPressed(MouseButton::Left)) {
        operations->OnFireRequest();
        operations->PlayerBackToGame();
    }
}

void NeedsPointer::OnCreate() {
    std::vector<Ref<NeedsPointer>>& panels = Shared<PointerPanels>().all;
    // Drops references that have become empty, so that the list does not grow each time the HUD is
    // built anew.
    std::erase(panels, Ref<NeedsPointer>());
    panels.emplace_back(this);
}

bool NeedsPointer::AnyShows() {
    return std::ranges::any_of(Shared<PointerPanels>().all, [](const Ref<NeedsPointer>& panel) {
        // A panel may have gone since the last cleanup in OnCreate, so each reference is tested
        // before use.
        return panel && Ui::TakesInput(panel->GetEntity());
    });
}

}  // namespace Kestrum::InputSystem
