/*
 * Puts together what a vehicle's gun crew sees and presses: the gunner, the commander, the
 * co-pilot and the pilot with rockets. The public functions combine the same private pieces, such
 * as the readings, the weapon choice and the triggers. Presses go to MobileInput, or to the weapon
 * selector. Readings flow the other way: a component on a node gets the soldier or his seat, and
 * writes into the children that are bound to its fields. Touch controls or key hints are chosen
 * once, when the nodes are built.
 */
#include "content/screens/controls/gunnery.h"

#include "content/pictures/painted.h"
#include "content/screens/controls/avionics.h"
#include "content/screens/controls/fire_button.h"
#include "content/screens/controls/gun_sights.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/hud/helicopter_avionics.h"
#include "game/match/hud/vehicle_weapon_hud.h"
#include "game/match/hud/vehicle_weapon_selector.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"

namespace Content {

using namespace Kestrum::InputSystem;
using namespace Kestrum::Morvask2::UI;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::SoldierSeat;

namespace {

constexpr float AboveReadings = 64;  ///< Places the gun's readings above those of the vehicle.

// The pivot makes `centre` the distance from the corner to the control's middle, whatever its
// size. The zoom button, 88 wide at 80, covers 36 to 124 units from the right edge, and the fire
// button, 128 wide at 192, covers 128 to 256, so they do not overlap.
Ui::Node Centred(const Ui::Node& control, Vec2 corner, Vec2 centre) {
    return control.Anchor(corner, centre).Pivot(At::Center);
}

/// The hull from above with its front up, and the turret that turns on it.
Ui::Node BearingDial(Ref<Entity>& turret) {
    constexpr float Size = 40;
    const Ui::Picture hull = Painted("hud/gun hull", [](Painter painter) {
        painter.Polygon({{0.32f, 0.2f}, {0.5f, 0.06f}, {0.68f, 0.2f}, {0.68f, 0.92f}, {0.32f, 0.92f}});
    });
    // The disc lies in the middle of the picture, so the turret stays in place on the hull when
    // the picture turns about its centre. The barrel points up, which is the hull's front.
    const Ui::Picture gun = Painted("hud/gun turret", [](Painter painter) {
        painter.Disc({0.5f, 0.5f}, 0.15f).Line({{0.5f, 0.5f}, {0.5f, 0.04f}}, 0.09f);
    });
    return Stack(PictureBox(hull).Tint(Theme::Muted.WithAlpha(0.6f)), PictureBox(gun).Tint(Theme::Accent).Bind(turret))
        .Named("Bearing")
        .Size(Size);
}

Ui::Node Captioned(const char* caption, Ref<Ui::Text>& figure) {
    // Caption and figure share a fixed width, so the plate keeps its layout while the numbers
    // change.
    constexpr float Width = 80;
    return Column({.gap = 0}, Label(caption).Caption().Width(Width),
                  Value().FontSize(Theme::SmallText).Strong().Width(Width).Bind(figure));
}

/// The sight, and below it the state of the gun.
Ui::Node GunReadings(const Ref<PlayerBehaviour>& soldier, const Ref<Entity>& zoomControl) {
    const Ui::Node plate = HudPlate({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 4)});
    const Ref<VehicleWeaponHud> readings = plate.Add<VehicleWeaponHud>();
    readings->seat = SoldierSeat::Of(*soldier);
    // Null for the commander, who has no zoom control of his own. For the gunner it is the part
    // named "Zoom" from Triggers.
    readings->opticZoomButton = zoomControl;
    const Ui::Node direct =
        Row({.gap = Theme::WideGap}, Bar().Width(112).Bind(readings->heatBar), Captioned("statRange", readings->range),
            Value().Width(32).RightAligned().Bind(readings->zoom));
    // This wide text takes the place of the heat, range and zoom readings when a gun has a
    // computer. It starts hidden, and the one node fills two fields of the component.
    const Ui::Node computer = Value().Strong().Wrapped().Centered().Size(248, 48).Named("Howitzer computer").Hidden();
    plate.Named("Gun readings")
        .Background(Theme::Shade)
        .Children(Value().Strong().Capitals().Width(152).Bind(readings->fireState),
                  direct.Bind(readings->directReadings), computer.Bind(readings->computer, readings->impact),
                  BearingDial(readings->weaponPosition), Captioned("gunElevation", readings->barrelElev))
        .Anchor(At::Bottom, {0, AboveReadings});
    // GunSights appends its entries to this component's list, so call it just once for each
    // component. A second call would list the same weapon ids again.
    return Stack(GunSights(*readings), plate);
}

/// The choice of the weapon. It is for the left thumb, because the right one aims and fires.
Ui::Node WeaponChoice(const Ref<PlayerBehaviour>& soldier) {
    const Ui::Node column = Column().Named("Gun choice");
    const Ref<VehicleWeaponSelector> selector = column.Add<VehicleWeaponSelector>();
    selector->seat = SoldierSeat::Of(*soldier);
    constexpr Key Keys[] = {Key::Q, Key::E};
    // The keys decide how many slots there are, and the index ties everything together: 0 is the
    // first slot, the Q key and the argument of OnClickWeapon.
    for (int index = 0; index < std::ssize(Keys); ++index) {
        // Use the reference only within this pass, because adding the next slot may move this one
        // in memory, as happens when a std::vector grows.
        WeaponSlotUI& slot = selector->AllWeaponSlots.emplace_back();
        const Ui::Node underline = Block(Theme::Text).Floating().Dock(Side::Bottom).Height(3);
        const Ui::Node tile =
            HudPlate({.padding = Ui::Edges(12, 4)})
                .Named(index == 0 ? "First gun" : "Second gun")
                .Size(232, Theme::ControlHeight)
                .Background(Theme::Shade)
                .FadeTo(Theme::Panel)
                .Children(PictureBox().Size(32).Bind(slot.weaponImage),
                          Value().Strong().FontSize(Theme::SmallText).Wrapped().Grow().Bind(slot.weaponName),
                          Value().Strong().FontSize(Theme::SmallText).RightAligned().Width(52).Bind(slot.ammoCount),
                          underline.Bind(slot.highlight))
                .OnClick(selector, &VehicleWeaponSelector::OnClickWeapon, index);
        // The slot's main object is the tile together with its key cap, so both appear and
        // disappear as one. They stay hidden until something shows the slot.
        column.Children(WithKey(tile, Keys[index]).Hidden().Bind(slot.mainObject));
    }
    return column.Anchor(At::BottomLeft, Vec2(Theme::Margin));
}

/// The controls for firing and zooming.
Ui::Node Triggers(const Ref<MobileInput>& input) {
    // Both branches must contain a part named "Zoom", because Gunnery looks it up by that name.
    // With touch it is the button, otherwise the line in the key list.
    if (UsesTouchControls()) {
        const Ui::Node zoom = HudButton("crosshairs-gps", 88).Named("Zoom").OnClick(input, &MobileInput::OnAimRequest);
        return Stack(Centred(FireButton(input), At::BottomRight, {192, 200}),
                     Centred(zoom, At::BottomRight, {80, 304}));
    }
    return Stack(
        KeyList("Gunner keys")
            .Children(KeyLine(MouseButton::Left, "keyFire"), KeyLine(MouseButton::Right, "keyZoom").Named("Zoom")));
}

template <class Instrument>
Ref<Instrument> AddInstrument(const Ui::Node& node, const Ref<PlayerBehaviour>& soldier) {
    const Ref<Instrument> instrument = node.Add<Instrument>();
    instrument->playerBehaviour = soldier;
    return instrument;
}

/// Shows where the nose gun points: in degrees, and as a mark in a frame whose edges are the gun's limits.
Ui::Node ComputerReadings(const Ref<PlayerBehaviour>& soldier) {
    const Ui::Node frame = Stack().Size(112, 44).Border(Theme::Muted, 2);
    const Ref<HelicopterWeaponPosition> position = AddInstrument<HelicopterWeaponPosition>(frame, soldier);
    // The component gets the frame as well as the mark. A mark of 12 in a frame of 112 by 44 can
    // move 50 units sideways and 16 up or down from the middle before it reaches the edge.
    frame.Bind(position->positionFrame)
        .Children(Block(Theme::Accent).Size(12).Anchor(At::Center).Bind(position->positionHandler));
    const Ui::Node elevation = Row({.gap = 4});
    const Ref<HelicopterGunPosition> gun = AddInstrument<HelicopterGunPosition>(elevation, soldier);
    // The arrows lie on top of each other in one square, so the row keeps its width whichever of
    // them shows.
    elevation.Children(
        Value().Strong().FontSize(24).Width(72).RightAligned().Bind(gun->valueText),
        Stack(Icon("arrow-up-bold", 20).Bind(gun->upArrow), Icon("arrow-down-bold", 20).Bind(gun->downArrow)).Size(20));
    return HudPlate({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 4)})
        .Named("Computer readings")
        .Background(Theme::Shade)
        .Children(Label("gunElevation").Caption().Width(80), elevation, frame)
        .Anchor(At::Bottom, {0, AboveReadings});
}

}  // namespace

Ui::Node GunCommand(const Ref<MobileInput>& input, const Ref<PlayerBehaviour>& soldier) {
    const Ui::Node group = Stack();
    // The component sits on the group, outside the readings and the fire order that are bound to
    // it, so hiding those does not hide its own node.
    const Ref<VehicleCommanderHud> command = group.Add<VehicleCommanderHud>();
    command->seat = SoldierSeat::Of(*soldier);
    // The button must be conspicuous, because a remote gun cannot fire before its commander allows it.
    const Ui::Node order = HudPlate({.padding = Ui::Edges(Theme::WideGap, Theme::Gap), .justify = Align::Center})
                               .Named("Fire order")
                               .Size(232, 64)
                               .Background(Theme::Shade)
                               .Border(Theme::Accent, 3)
                               .Children(Value().Strong().Capitals().Bind(command->order))
                               .OnClick(input, &MobileInput::OnOpenFireRequest);
    const Ui::Node sight =
        HudButton("binoculars", 88).Named("Gun sight").OnClick(input, &MobileInput::OnCommanderViewRequest);
    // The commander gets the gunner's readings without the weapon choice and the triggers. Both
    // buttons are centred 148 units from the right edge. The order covers heights 64 to 128 and
    // the sight button 156 to 244, key caps aside.
    return group.Children(GunReadings(soldier, nullptr).Hidden().Bind(command->gunReadings),
                          Centred(WithKey(order, Key::Space), At::BottomRight, {148, 96}).Bind(command->fireOrder),
                          Centred(WithKey(sight, Key::R), At::BottomRight, {148, 200}));
}

Ui::Node Gunnery(const Ref<MobileInput>& input, const Ref<PlayerBehaviour>& soldier) {
    // Built first, because the readings need the entity of its zoom control.
    const Ui::Node triggers = Triggers(input);
    return Stack(GunReadings(soldier, triggers.Part("Zoom").GetEntity()), WeaponChoice(soldier), triggers);
}

Ui::Node CopilotComputer(const Ref<MobileInput>& input, const Ref<PlayerBehaviour>& soldier) {
    const Ui::Node group = Stack().Named("Computer");
    const Ref<HelicopterCoPilotHUD> computer = group.Add<HelicopterCoPilotHUD>();
    computer->playerBehaviour = soldier;
    const Ui::Node sights = Stack();
    // The order matters: each pass appends one holder to weaponSpecialHuds, so its position there
    // equals the weapon set, with the nose gun at 0 and the missile at 1.
    for (const int weaponSet : {0, 1}) {
        const Ui::Node holder = Stack();
        // Each weapon has its own crosshair component, and ComputerSight appends one picture for
        // each zoom step to its list.
        const Ref<HelicopterDynamicCrosshair> crosshair = AddInstrument<HelicopterDynamicCrosshair>(holder, soldier);
        sights.Children(holder.Children(ComputerSight(weaponSet, crosshair->Crosshairs))
                            .Hidden()
                            .Bind(computer->weaponSpecialHuds));
    }
    const Ui::Node button =
        HudButton("monitor", 88).Named("Weapon computer").OnClick(input, &MobileInput::OnCommanderViewRequest);
    // With touch controls the button goes above the zoom button, which is centred at the same 80
    // and ends at a height of 348. This one starts at 372. Without touch there is no zoom button,
    // so it can sit lower.
    const Vec2 place = UsesTouchControls() ? Vec2(80, 416) : Vec2(80, 208);
    // The button stays outside the hidden stack, because it must be visible while the computer is
    // closed.
    return group.Children(
        Stack(sights, HeadingAvionics(soldier), ComputerReadings(soldier), WeaponChoice(soldier), Triggers(input))
            .Hidden()
            .Bind(computer->canvas),
        Centred(WithKey(button, Key::R), At::BottomRight, place));
}

Ui::Node RocketControls(const Ref<MobileInput>& input, const Ref<PlayerBehaviour>& soldier) {
    const Ui::Node plate = HudPlate({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 4)});
    const Ref<HelicopterDriverWeaponState> state = AddInstrument<HelicopterDriverWeaponState>(plate, soldier);
    plate.Named("Rockets")
        .Background(Theme::Shade)
        .Children(Label("podRockets").Strong().Capitals().Width(112).Bind(state->weaponName),
                  Value().Strong().FontSize(24).Width(32).RightAligned().Bind(state->ammoCount),
                  Value().Strong().Capitals().Width(96).Bind(state->weaponStatus))
        .Anchor(At::Bottom, {0, AboveReadings});
    const Ui::Node mark = PictureBox(Painted(
        "hud/rocket mark", [](Painter painter) { painter.Ring({0.5f, 0.5f}, 0.4f, 0.05f).Disc({0.5f, 0.5f}, 0.06f); }));
    // This component belongs to the mark's own node, apart from the one on the plate that handles
    // the name, the count and the status.
    AddInstrument<HelicopterRocketMark>(mark, soldier);
    mark.Named("Rocket mark").Size(48).Anchor(At::Center);
    if (UsesTouchControls()) {
        return Stack(mark, plate, Centred(FireButton(input), At::BottomRight, {192, 424}));
    }
    // Without touch there is no fire button, so a key cap joins the end of the plate's row to show
    // what fires the rockets.
    return Stack(mark, plate.Children(KeyCap(MouseButton::Left)));
}

}  // namespace Content
