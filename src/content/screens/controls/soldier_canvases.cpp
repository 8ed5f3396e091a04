/*
 * Builds a soldier's screens as trees of nodes and wires them to the components that drive them.
 * AddSoldierCanvases first creates the PlayerCanvasManager and the MobileInput, then runs the
 * builders, which bind nodes into fields of these two or of the soldier and point clicks at
 * MobileInput's methods. The platform decides between touch controls and a key map. Both fill the
 * same weapon group, so code that hides it works with either.
 */
#include "content/screens/controls/soldier_canvases.h"

#include "content/screens/controls/fire_button.h"
#include "content/screens/controls/sights.h"
#include "content/screens/controls/thumb_stick.h"
#include "content/screens/controls/vehicle_canvas.h"
#include "content/screens/hud/hud.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "content/screens/startup/notices.h"
#include "game/base/ui/widgets/panel_helpers.h"
#include "game/match/controls/desktop_input.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/hud/player_canvas_manager.h"
#include "game/match/soldier/interactive_button.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/input/touchpad.h"
#include "game/services/input/virtual_joystick.h"

namespace Content {

using namespace Kestrum::InputSystem;
using Kestrum::Morvask2::Player::InteractiveButton;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::UI::OnPlayerCanvas;
using Kestrum::Morvask2::UI::PlayerCanvasManager;
using Kestrum::Morvask2::UI::PlayerCrosshair;

namespace {

/// Places a round control for the right thumb. `centre` is its distance from the lower right corner.
Ui::Node UnderThumb(const Ui::Node& control, Vec2 centre) {
    // The pivot in the middle makes `centre` hold for a control of any size. The aim button, 88
    // wide at {80, 304}, thus reaches from 36 to 124 units from the right edge.
    return control.Anchor(At::BottomRight, centre).Pivot(At::Center);
}

/// The stick for walking and running.
Ui::Node MoveStick(const Ref<MobileInput>& input) {
    // The lock lies outside the stick's own area, which reaches 152 up from its centre. The disc
    // has a radius of 36, so its lower edge is at 211 - 36 = 175, well above the ring's rim at 88.
    constexpr float LockHeight = 211;  // above the middle of the ring
    const Ui::Node area = ThumbStick("Move stick", At::BottomLeft, input->joystick);
    // ThumbStick has just put the component into `input->joystick` and bound its knob, so neither
    // may be used before that call. The run mark becomes a child of the knob and moves along with
    // it.
    VirtualJoystick& stick = *input->joystick;
    Ui::Node(stick.imgJoystick->GetEntity()).Children(Icon("run", 40).Tint(Theme::Ink).Hidden().Bind(stick.runMark));
    return area.Children(HudDisc("lock", 72)
                             .Named("Run lock")
                             .Anchor(At::Center, {0, LockHeight})
                             .Blocking()
                             .Hidden()
                             .Bind(stick.imgBeLockedButton));
}

Ui::Node TouchControls(const Ref<MobileInput>& input, OnPlayerCanvas& groups) {
    const auto button = [&](const char* name, const char* icon, float diameter, void (MobileInput::*operation)()) {
        return HudButton(icon, diameter).Named(name).OnClick(input, operation);
    };
    const Ui::Node lookPad = Stack().Named("Look pad");
    input->touchpads.push_back(lookPad.Add<Touchpad>());
    // Fire, aim and reload share one node, so a single group can hide them together while the
    // buttons for jumping and crouching stay.
    const Ui::Node weaponInput =
        Stack(UnderThumb(FireButton(input), {192, 200}),
              UnderThumb(button("Aim", "crosshairs-gps", 88, &MobileInput::OnAimRequest), {80, 304}),
              UnderThumb(button("Reload", "reload", 72, &MobileInput::OnReloadRequest), {216, 64}))
            .Bind(groups.weaponInput);
    return Stack(lookPad, MoveStick(input), weaponInput,
                 UnderThumb(button("Jump", "chevron-double-up", 80, &MobileInput::OnJumpingRequest), {64, 184}),
                 UnderThumb(button("Crouch", "chevron-double-down", 80, &MobileInput::OnCrouchRequest), {96, 72}))
        .Named("Touch controls");
}

Ui::Node KeyMap(OnPlayerCanvas& groups) {
    const Ui::Node ofWeapon = Column({.gap = 4}, KeyLine(MouseButton::Left, "keyFire"),
                                     KeyLine(MouseButton::Right, "keyAim"), KeyLine(Key::R, "keyReload"));
    return KeyList("Key map").Children(ofWeapon.Bind(groups.weaponInput),
                                       KeyLine({Key::W, Key::A, Key::S, Key::D}, "keyMove"),
                                       KeyLine(Key::LeftShift, "keyRun"), KeyLine(Key::Space, "keyJump"),
                                       KeyLine(Key::C, "keyCrouch"), KeyLine(Key::Tab, "keyPointer"));
}

Ui::Node NightVisionButton(const Ref<MobileInput>& input, OnPlayerCanvas& groups) {
    const Ui::Node button = HudButton("binoculars", 64)
                                .Named("Night vision")
                                .OnClick(input, &MobileInput::OnClickNightVision)
                                .Children(Highlight().Round().Bind(groups.nightVisionOnMark))
                                .Hidden()
                                .Bind(groups.nightVisionButton);
    // On a touch screen the button must keep clear of the aim button at {80, 304}: their centres
    // are 112 apart sideways, and their radii add up to 32 + 44 = 76.
    return UnderThumb(WithKey(button, Key::N), UsesTouchControls() ? Vec2(192, 336) : Vec2(56, 320));
}

// Builds one hidden prompt and registers it in the soldier's `interactiveButtons`. The icon and
// the name are bound to the component's fields, so they can change while the plate stays. `key`
// feeds both the key cap and the shortcut, so the two cannot differ.
Ui::Node Prompt(PlayerBehaviour& soldier, Key key) {
    constexpr float RoomForTwoLines = 40;
    const Ui::Node plate = HudPlate().Named("Prompt").Height(Theme::ControlHeight).Border(Theme::Accent, 2).Hidden();
    const Ref<InteractiveButton> prompt = plate.Add<InteractiveButton>();
    prompt->player = soldier;
    soldier.interactiveButtons.push_back(prompt);
    return plate
        .Children(Icon("help").Named("Icon").Tint(Theme::Accent).Bind(prompt->etkilesimImg),
                  Value().Named("Name").Strong().Capitals().Grow().Height(RoomForTwoLines).Bind(prompt->etkilesimTXT),
                  KeyCap(key))
        .OnClick(prompt, &InteractiveButton::OnClickInteractive)
        .Shortcut(key);
}

/// Each prompt has a fixed place. Otherwise the second would move away from under a thumb when the first disappears.
Ui::Node Prompts(PlayerBehaviour& soldier) {
    return Stack(Prompt(soldier, Key::F).Width(248).Anchor(At::Center, {216, 8}),
                 Prompt(soldier, Key::E).Width(248).Anchor(At::Center, {216, -56}))
        .Named("InteractiveCanvas");
}

Ui::Node Sights(PlayerBehaviour& soldier) {
    const Ui::Node sights = Stack().Named("Sights");
    // The component sits on the holder and not on the crosshair, so hiding the crosshair leaves
    // the component's own entity shown. The obstacle mark is the crosshair's sibling, so it can
    // appear without it.
    const Ref<PlayerCrosshair> crosshair = sights.Add<PlayerCrosshair>();
    crosshair->playerBehaviour = soldier;
    return sights.Children(Crosshair().Bind(crosshair->crosshairParent, crosshair->crosshairGroup),
                           ObstacleMark().Hidden().Bind(crosshair->obstacleMark));
}

/// The notice has a canvas of its own, because a deathmatch player may be idle while the HUD is hidden.
Ui::Node IdleNotice(const Ref<MobileInput>& input) {
    return Screen("IdleNotice", Theme::Order::Window)
        .Children(Dialog().Children(Label("afkTitle").Title(), Paragraph("afkInfo"),
                                    Button("afkBack").Primary().OnClick(input, &MobileInput::PlayerBackToGame)))
        .Hidden()
        .Bind(input->afkPanel);
}

}  // namespace

void AddSoldierCanvases(PlayerBehaviour& soldier) {
    const Ui::Node canvases = Screen("PlayerCanvases", Theme::Order::Hud).AttachTo(soldier.GetEntity()).Faded();
    const Ref<PlayerCanvasManager> manager = canvases.Add<PlayerCanvasManager>();
    const Ref<MobileInput> input = canvases.Add<MobileInput>();
    manager->playerBehaviour = soldier;
    // This is the group of the root canvas, above the controls, the hit marker, the HUD and the
    // toasts. The idle notice hangs on the soldier's entity instead and is not below it.
    manager->AllUIGroup = canvases.Get<Ui::Group>();
    manager->mobileInput = input;
    input->player = soldier;
    // MobileInput exists on every platform. With a keyboard, DesktopInput gets it as its
    // `operations`, so both kinds of input share one object.
    if (!UsesTouchControls()) {
        canvases.Add<DesktopInput>()->operations = input;
    }
    soldier.playerCompoments.playerCanvasManager = manager;
    soldier.playerCompoments.inputManager = input;
    soldier.playerCompoments.playerNotificationPrefab = ToastTemplate();

    // This must stay a reference. With a copy, the builders would bind their nodes to the copy and
    // the manager's own groups would stay empty.
    OnPlayerCanvas& groups = manager->onPlayerCanvas;
    const Ui::Node onPlayer = Stack(UsesTouchControls() ? TouchControls(input, groups) : KeyMap(groups),
                                    NightVisionButton(input, groups), Sights(soldier), Prompts(soldier));
    const Ui::Node hud = Stack().Named("HUD holder");
    AddHud(soldier, hud);
    // The toasts are in the sky, where they hide neither the soldier nor his targets. While a task is being chosen,
    // they cover its pictures but not its texts.
    constexpr Vec2 BelowTaskNotice{0, 144};
    constexpr float NoticeWidth = 448;
    const Ui::Node controls = Stack(onPlayer.Named("OnPlayer").Bind(groups.main), VehicleCanvas(input, manager));
    // `controls` holds the controls on foot and those in a vehicle, so one component covers both.
    // The HUD and the toasts are outside it.
    if (UsesTouchControls()) {
        controls.Add<Kestrum::UI::HidesUnderPanels>();
    }
    canvases.Children(controls, HitMarker().Bind(soldier.playerCompoments.HitMarker), hud,
                      ToastArea()
                          .Width(NoticeWidth)
                          .Anchor(At::Top, BelowTaskNotice)
                          .Bind(soldier.playerCompoments.playerNotificationParent));
    IdleNotice(input).AttachTo(soldier.GetEntity());
}

}  // namespace Content
