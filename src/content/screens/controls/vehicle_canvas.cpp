/*
 * Builds the controls and readings for a soldier in a vehicle, split into groups that the
 * PlayerCanvasManager can show separately. Buttons call MobileInput's methods, while the sticks,
 * the pedals and the wheel are left in its fields. Readings and lamps have components of their
 * own, which get the soldier's SoldierSeat and the nodes they are to change. Such a component must
 * exist before a node is bound to it, and this sets the order of statements in the builders.
 * Without touch controls, lists of keys replace the pedals and sticks.
 */
#include "content/screens/controls/vehicle_canvas.h"

#include "content/screens/controls/avionics.h"
#include "content/screens/controls/gunnery.h"
#include "content/screens/controls/thumb_stick.h"
#include "content/screens/hud/hud.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "engine/ui/widgets/steering_wheel.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/hud/helicopter_avionics.h"
#include "game/match/hud/helicopter_hud_canvas.h"
#include "game/match/hud/lamp_marks.h"
#include "game/match/hud/player_canvas_manager.h"
#include "game/match/hud/vehicle_hud_canvas.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/services/input/axis_input_button.h"
#include "game/services/input/touchpad.h"
#include "game/services/input/virtual_joystick.h"

namespace Content {

using namespace Kestrum::InputSystem;
using namespace Kestrum::Morvask2::UI;

namespace {

using Soldier = Ref<Kestrum::Morvask2::Player::PlayerBehaviour>;

/// The diameter of rarely used buttons. Their two rows cover a driver's side window, so they are as small as a finger
/// allows.
constexpr float SmallButton = 56;

// This function shares its name with the scope in `At::Center`. Both work side by side because a
// name before `::` is looked up among namespaces and types only, so functions are ignored there.
Ui::Node At(const Ui::Node& control, Vec2 corner, Vec2 centre) {
    return control.Anchor(corner, centre).Pivot(At::Center);
}

Ui::Node Pedal(const char* name, const char* icon, float diameter, Ref<AxisInputButton>& field) {
    const Ui::Node disc = HudDisc(icon, diameter).Named(name).Blocking();
    field = disc.Add<AxisInputButton>();
    return disc;
}

/// Steering is in the lower left corner and the pedals are in the lower right, under the thumbs.
Ui::Node TouchDriving(const Ref<MobileInput>& input, OnVehicleCanvas& groups, LampMarks& lamps) {
    constexpr float WheelDiameter = 192;
    VehicleInput& widgets = input->vehicleInput;
    const auto button = [&](const char* name, const char* icon, void (MobileInput::*operation)()) {
        return HudButton(icon, SmallButton).Named(name).OnClick(input, operation);
    };
    // `index` counts from 1 and is not the place in the row: left is 1, right is 2 and both is 3,
    // though the last stands in the middle. The marks count from 0, so the right signal sends 2
    // and binds `signalMarks[1]`.
    const auto signal = [&](const char* name, const char* icon, int index) {
        return HudButton(icon, SmallButton)
            .Named(name)
            .Tint(Theme::Accent)
            .OnClick(input, &MobileInput::OnVehicleSignalRequest, index)
            .Children(Highlight().Round().Bind(lamps.signalMarks[index - 1]));
    };
    // The signals are amber and side by side, as on a dashboard. The controls for driving are white.
    const Ui::Node signals =
        Row({.gap = 4}, signal("Left signal", "arrow-left-bold", 1), signal("Both signals", "triangle-outline", 3),
            signal("Right signal", "arrow-right-bold", 2))
            .Named("Signals")
            .Background(Theme::Shade)
            .Round()
            .Bind(groups.wheeledOnly);
    constexpr const char* Beam = "spotlight-beam";
    // The button is filled while the lights are on. If they are off but needed, only its icon is coloured.
    const Ui::Node burning = Dot(SmallButton, Theme::Accent)
                                 .Children(Icon(Beam, SmallButton / 2).Tint(Theme::Ink).Anchor(At::Center))
                                 .Floating()
                                 .Bind(lamps.lightsOnMark);
    const Ui::Node call =
        Icon(Beam, SmallButton / 2).Tint(Theme::Accent).Anchor(At::Center).Floating().Bind(lamps.lightsCall);
    // Two ways to steer share this corner. Each has its own group, so one can hide while the other
    // shows; together they would overlap. The discs are 112 wide with centres 232 - 96 = 136
    // apart, which leaves 24 between them.
    const Ui::Node buttons =
        Stack(At(Pedal("Steer left", "chevron-double-left", 112, widgets.leftButton), At::BottomLeft, {96, 112}),
              At(Pedal("Steer right", "chevron-double-right", 112, widgets.rightButton), At::BottomLeft, {232, 112}))
            .Bind(groups.Buttons);
    const Ui::Node wheel = Stack(SteeringWheel(WheelDiameter)
                                     .Named("Steering wheel")
                                     .Anchor(At::BottomLeft, Vec2(Theme::Margin))
                                     .Bind(widgets.steeringWheel))
                               .Bind(groups.SteeringWheel);
    // The throttle and the brake have centres about 151 apart and radii of 64 + 48 = 112, so
    // roughly 39 units separate them. The row of small buttons starts above the wheel, so its
    // height follows `WheelDiameter`.
    return Stack(buttons, wheel,
                 At(Pedal("Throttle", "chevron-double-up", 128, widgets.throttleButton), At::BottomRight, {96, 176}),
                 At(Pedal("Brake", "chevron-double-down", 96, widgets.breakeButton), At::BottomRight, {224, 96}),
                 At(button("Handbrake", "parking", &MobileInput::OnHandbreakeRequest)
                        .Children(Highlight().Round().Bind(groups.handbrakeOnMark))
                        .Bind(groups.wheeledOnly),
                    At::BottomRight, {64, 56}),
                 Row({.gap = Theme::Gap}, signals,
                     button("Lights", Beam, &MobileInput::OnVehicleLightRequest).Children(call, burning),
                     button("Horn", "bullhorn", &MobileInput::OnHornRequest))
                     .Anchor(At::BottomLeft, {Theme::Margin, Theme::Margin + WheelDiameter + Theme::Gap}));
}

Ui::Node DrivingKeys(OnVehicleCanvas& groups, LampMarks& lamps) {
    // The line is made twice. The floating copy has an accent background, covers the plain one and
    // is bound to `lightsCall`, so showing it colours the whole line. This list gives LampMarks no
    // `lightsOnMark` and no `signalMarks`.
    const Ui::Node lights = KeyLine(Key::L, "keyLights");
    lights.Children(
        KeyLine(Key::L, "keyLights").Tint(Theme::Ink).Background(Theme::Accent).Floating().Bind(lamps.lightsCall));
    return KeyList("Driving keys")
        .Children(KeyLine({Key::W, Key::A, Key::S, Key::D}, "keyDrive"),
                  KeyLine(Key::Space, "keyHandbrake").Bind(groups.wheeledOnly), lights,
                  KeyLine({Key::Q, Key::E, Key::R}, "keySignals").Bind(groups.wheeledOnly), KeyLine(Key::H, "keyHorn"));
}

Ui::Node Driving(const Ref<MobileInput>& input, const Soldier& soldier, OnVehicleCanvas& groups) {
    const Ui::Node holder = Stack();
    // LampMarks sits on the holder and is created first, because both variants bind their marks
    // into it. Its seat is looked up through the soldier, so `soldier` must not be null.
    const Ref<LampMarks> lamps = holder.Add<LampMarks>();
    lamps->seat = Kestrum::Morvask2::Vehicle::SoldierSeat::Of(*soldier);
    return holder.Children(UsesTouchControls() ? TouchDriving(input, groups, *lamps) : DrivingKeys(groups, *lamps));
}

/// The engine button. A ring around it fills while the engine gains power. The helicopter can take off once the ring is
/// nearly full.
Ui::Node Engine(const Ref<MobileInput>& input, const Soldier& soldier) {
    constexpr float Diameter = 80;
    const Ui::Node gauge = RingBar(Diameter + 16);
    const Ref<EngineButton> engine = gauge.Add<EngineButton>();
    engine->seat = Kestrum::Morvask2::Vehicle::SoldierSeat::Of(*soldier);
    // Anchored to the ring's left edge but with the pivot on its own right edge, the hint lies
    // entirely outside the ring, towards the middle of the screen. The negative offset keeps a gap
    // between them.
    const Ui::Node hint =
        HudPlate({.padding = Ui::Edges(12, 4)})
            .Named("Engine hint")
            .Width(232)
            .Background(Theme::Accent)
            .Children(
                Label("startEngine").Strong().Capitals().FontSize(Theme::SmallText).Centered().Tint(Theme::Ink).Grow())
            .Anchor(At::Left)
            .Pivot(At::Right)
            .Offset(-Theme::Gap, 0);
    return gauge.Named("Engine power")
        .Bind(engine->powerFill)
        .Children(
            HudButton("engine", Diameter).Named("Engine").Anchor(At::Center).OnClick(input, &MobileInput::OnEngine),
            hint.Bind(engine->startHint));
}

/// The left thumb tilts the helicopter, and the right one turns it and makes it climb.
Ui::Node Piloting(const Ref<MobileInput>& input, const Soldier& soldier) {
    if (!UsesTouchControls()) {
        return Stack(
            At(Engine(input, soldier), At::BottomRight, {88, 264}),
            KeyList("Flying keys")
                .Children(KeyLine(Key::R, "keyEngine"), KeyLine(Key::LeftShift, "keyClimb"),
                          KeyLine(Key::LeftControl, "keySink"), KeyLine({Key::W, Key::A, Key::S, Key::D}, "keyFly"),
                          KeyLine({Key::Q, Key::E}, "keyTurn")));
    }
    constexpr StickMarks Lift{"airplane-takeoff", "airplane-landing", "rotate-left", "rotate-right"};
    // The stick is made in its own statement because ThumbStick fills `movementJoystick`, and the
    // next line changes that component. The cyclic stick keeps the default for this setting. The
    // engine's ring, 96 wide at a height of 336, begins at 288, above the lift ring's top at 152 +
    // 88 = 240.
    const Ui::Node lift = ThumbStick("Lift stick", At::BottomRight, input->movementJoystick, Lift);
    input->movementJoystick->takesRestingFinger = false;
    return Stack(ThumbStick("Cyclic stick", At::BottomLeft, input->cylicsJoystick), lift,
                 At(Engine(input, soldier), At::BottomRight, {72, 336}));
}

/// The buttons for getting out, the seats and the next view. They are at the left edge above the thumb.
Ui::Node SeatControls(const Ref<MobileInput>& input, OnVehicleCanvas& groups) {
    // Adds a key cap at the lower edge of a button, but only where there are keys to press. Either
    // way the result is the button itself, so the caller can go on to bind it.
    const auto keyed = [](const Ui::Node& button, Key key) {
        return UsesTouchControls() ? button : button.Children(KeyCap(key).Floating().Anchor(At::Bottom, {0, -10}));
    };
    const Ui::Node row = Row({.gap = Theme::Gap});
    row.Children(keyed(
        HudButton("exit-to-app", SmallButton).Named("Leave vehicle").OnClick(input, &MobileInput::OnVehicleExitRequest),
        Key::F));
    // The order is part of the behaviour: the position is the number sent to ChangeSeatButtonEvent
    // and also picks the key, and the marks and buttons are bound in the same order. The gunner's
    // seat, at index 3, sends 3 and shows the key Digit1 + 3, which is 4 as long as the digits
    // have consecutive values in Key.
    constexpr std::pair<const char*, const char*> Seats[] = {{"Driver seat", "steering"},
                                                             {"Commander seat", "account-star"},
                                                             {"Passenger seat", "seat-recline-normal"},
                                                             {"Gunner seat", "target"},
                                                             {"Stretcher", "seat-flat"}};
    for (int index = 0; index < std::ssize(Seats); ++index) {
        const auto& [name, icon] = Seats[index];
        row.Children(keyed(HudButton(icon, SmallButton)
                               .Named(name)
                               .OnClick(input, &MobileInput::ChangeSeatButtonEvent, index)
                               .Children(Highlight().Round().Bind(groups.seatMarks)),
                           static_cast<Key>(static_cast<int>(Key::Digit1) + index))
                         .Bind(groups.SeatButtons));
    }
    // The view's button comes last. A gunner does not have it, and the seat buttons must not move when it disappears.
    row.Children(keyed(HudButton("camera-switch", SmallButton)
                           .Named("Vehicle view")
                           .OnClick(input, &MobileInput::OnVehicleCameraChangeRequest),
                       Key::C)
                     .Bind(groups.viewButton));
    return row.Anchor(At::Left, {Theme::Margin, -44});
}

/// Places a plate beside the bars for health and stamina, where it hides neither the wheels nor a gun's targets.
Ui::Node BesideBars(Side side) {
    // The offset is mirrored for the left side, and the pivot is the lower corner nearest the
    // middle. A plate thus has its inner edge 152 units from the centre line, and wider contents
    // extend it outwards, away from the bars.
    constexpr Vec2 Place{152, 19};
    const bool isLeft = side == Side::Left;
    return HudPlate({.padding = Ui::Edges(12, 4)})
        .Background(Theme::Shade)
        .Height(40)
        .Anchor(At::Bottom, {isLeft ? -Place.x : Place.x, Place.y})
        .Pivot(isLeft ? At::BottomRight : At::BottomLeft);
}

Ui::Node Readings(const Soldier& soldier) {
    const Ui::Node holder = Stack().Named("Vehicle readings");
    const Ref<VehicleHudCanvas> readings = holder.Add<VehicleHudCanvas>();
    readings->seat = Kestrum::Morvask2::Vehicle::SoldierSeat::Of(*soldier);
    const Ui::Node armour = Stack(PictureBox().Tint(Theme::Muted.WithAlpha(0.5f)).Bind(readings->ArmorBackground),
                                  PictureBox().Bind(readings->ArmorImage))
                                .Size(80, 32);
    // The speed has a fixed width and is right-aligned, so the plate keeps its size and the last
    // digit its place as the number grows.
    return holder.Children(
        BesideBars(Side::Left).Children(armour),
        BesideBars(Side::Right).Children(Value("0").Heading().Width(104).RightAligned().Bind(readings->speedTxt)));
}

Ui::Node FlightReadings(const Soldier& soldier) {
    // The avionics come first because their HelicopterSpecialDriverHUD must exist when the plate
    // with speed and altitude is bound to its `flightPlate` below. That gives the component hold
    // of a plate that is not among its own children.
    const Ui::Node avionics = PilotAvionics(soldier);
    const Ui::Node holder = Stack().Named("Flight readings");
    const Ref<HelicopterHudCanvas> readings = holder.Add<HelicopterHudCanvas>();
    readings->seat = Kestrum::Morvask2::Vehicle::SoldierSeat::Of(*soldier);
    // The four parts are pictures laid over each other in one box. Each has its own field, so one
    // can change without the rest.
    const Ui::Node diagram = Stack(PictureBox().Bind(readings->mainHealth), PictureBox().Bind(readings->mainRotor),
                                   PictureBox().Bind(readings->tail), PictureBox().Bind(readings->tailRotor))
                                 .Size(44, 32);
    const auto reading = [](const char* icon, float width, Ref<Ui::Text>& field) {
        return Row({.gap = 4}, Icon(icon, 20).Muted(), Value().Strong().Width(width).Bind(field));
    };
    return holder.Children(
        avionics, BesideBars(Side::Left).Children(diagram, reading("shield", 52, readings->armor)),
        BesideBars(Side::Right)
            .Children(reading("speedometer", 80, readings->speed), reading("altimeter", 60, readings->altitude))
            .Bind(avionics.Get<HelicopterSpecialDriverHUD>()->flightPlate));
}

}  // namespace

// Expects a manager whose `playerBehaviour` is already set, because builders called here look up
// the soldier's seat at once.
Ui::Node VehicleCanvas(const Ref<MobileInput>& input, const Ref<PlayerCanvasManager>& manager) {
    OnVehicleCanvas& groups = manager->onVehicleCanvas;
    const Ui::Node lookPad = Stack().Named("Vehicle look pad");
    if (UsesTouchControls()) {
        input->touchpads.push_back(lookPad.Add<Touchpad>());
    }
    // The look pad and the seat buttons are in a group apart from driving, so they can show
    // without the pedals. A hidden group appears only when something shows it through its field,
    // so a new one needs both a field and code that does this.
    return Stack(Stack(lookPad, SeatControls(input, groups)).Hidden().Bind(groups.vehicleControl),
                 Driving(input, manager->playerBehaviour, groups).Hidden().Bind(groups.vehicleInput),
                 Stack(Gunnery(input, manager->playerBehaviour)).Hidden().Bind(groups.vehicleWeapon),
                 Stack(GunCommand(input, manager->playerBehaviour)).Hidden().Bind(groups.vehicleCommander),
                 Stack(Readings(manager->playerBehaviour)).Hidden().Bind(groups.vehicleHUD),
                 Stack(Piloting(input, manager->playerBehaviour)).Hidden().Bind(groups.helicopter.inputRoot),
                 Stack(RocketControls(input, manager->playerBehaviour)).Hidden().Bind(groups.helicopter.rockets),
                 Stack(CopilotComputer(input, manager->playerBehaviour)).Hidden().Bind(groups.helicopter.computer),
                 FlightReadings(manager->playerBehaviour).Hidden().Bind(groups.helicopter.hudRoot))
        .Named("OnVehicle");
}

}  // namespace Content
