/*
 * Builds the HUD nodes that show the state of the soldier: weapon slots, bars, warnings, death
 * message and rank badge. The builders that own a behaviour add it to a node first, then build
 * child nodes and bind them to the fields of that behaviour, which is how it later reaches the
 * texts, bars and pictures to change. Status puts one PlayerHud on its root and shares it between
 * the bars and the area warning. The smaller helpers only build nodes and leave the binding to
 * their callers or to references passed in.
 */
#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "game/match/hud/death_screen.h"
#include "game/match/hud/player_canvas_manager.h"
#include "game/match/hud/player_hud.h"
#include "game/match/hud/rank_system_animated.h"
#include "game/match/hud/weapon_selection.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content::Hud {
namespace {

using namespace Kestrum::Morvask2::UI;

/// A weapon slot. If it is empty, its picture is hidden and the slot is small and grey.
Ui::Node Slot(WeaponSelection::WeaponSlot& slot, Key key) {
    // The line floats, so it lies along the bottom of the slot and takes no room in the row of
    // picture and ammunition.
    const Ui::Node underline = Block(Theme::Text).Named("Frame").Floating().Dock(Side::Bottom).Height(3);
    return HudPlate({.padding = Ui::Edges(12, 4)})
        .Named(key == Key::Digit1 ? "Weapon 1" : "Weapon 2")
        .Background(Theme::Shade)
        .FadeTo(Theme::Panel)
        .Height(Theme::ControlHeight)
        .Children(PictureBox().Size(120, 44).Bind(slot.Icon),
                  Value("- / -").Strong().FontSize(Theme::SmallText).Centered().Width(52).Bind(slot.Ammo),
                  underline.Bind(slot.Frame), KeyCap(key).Floating().Anchor(At::TopLeft, {-6, -10}));
}

/// Points at the first weapon's slot, because an operation begins without a weapon in hand and without a fire button.
Ui::Node UnarmedHint() {
    constexpr float WordsWidth = 112;  ///< The width of the longest word. Most languages need two lines.
    const Ui::Node words = HudPlate({.padding = Ui::Edges(Theme::Gap, 4)})
                               .Background(Theme::Shade)
                               .Children(Label("drawWeapon")
                                             .Strong()
                                             .Capitals()
                                             .FontSize(Theme::SmallText)
                                             .Wrapped()
                                             .Centered()
                                             .Width(WordsWidth));
    // The negative gap lets the arrow overlap the plate by 14 units. With its right edge pinned to
    // the left edge of the parent, the hint stands outside the slots, and longer words grow away
    // from them.
    return Row({.gap = -14}, words, Icon("menu-right", 32).Tint(Theme::Accent))
        .Named("Unarmed hint")
        .Floating()
        .Anchor(At::Left)
        .Pivot(At::Right);
}

/// A hint over the ground to the right of the soldier.
Ui::Node ResupplyHint(const Soldier& soldier) {
    // The slots are ControlHeight tall and share the bottom edge of the row, so this offset leaves
    // a wide gap above them.
    constexpr float AboveSlots = Theme::ControlHeight + Theme::WideGap;
    constexpr float BesideSoldier = -40;
    // This is read once, while the HUD is built. A later change of game mode does not change the
    // words.
    const bool hasBase = soldier->currentPlayerGameMode == Kestrum::Morvask2::GameValues::GameMode::Sandbox;
    return HudPlate({.gap = Theme::Gap, .padding = Ui::Edges(Theme::Gap, 4)})
        .Named("Resupply hint")
        .Background(Theme::Shade)
        .Children(Icon("alert", 20).Tint(Theme::Negative),
                  Label(hasBase ? "hudResupply" : "hudResupplyDepot").FontSize(Theme::SmallText))
        .Floating()
        .Anchor(At::Bottom, {BesideSoldier, AboveSlots})
        .Pivot(At::BottomLeft)
        .Hidden();
}

// Needs a soldier whose input manager and canvas manager are already set, because both are read
// here and the canvas manager is used at once. The slot order is fixed: index 0 belongs to Digit1
// and Weapon1Request, index 1 to Digit2 and Weapon2Request.
Ui::Node WeaponSlots(const Soldier& soldier) {
    const Ui::Node row = Row({.gap = 4}).Named("Weapon slots");
    const Ref<WeaponSelection> selection = row.Add<WeaponSelection>();
    selection->playerBehaviour = soldier;
    selection->mobileInput = soldier->playerCompoments.inputManager;
    // This must stay a reference. The selection and the unarmed hint are written into the
    // manager's own groups, and a copy would lose them when this function returns.
    OnPlayerCanvas& groups = soldier->playerCompoments.playerCanvasManager.As<PlayerCanvasManager>()->onPlayerCanvas;
    groups.weaponSelection = selection;
    // Both hints float, so showing or hiding them does not move the slots.
    return row.Children(
        Slot(selection->weaponSlots[0], Key::Digit1).OnClick(selection, &WeaponSelection::Weapon1Request).Silent(),
        Slot(selection->weaponSlots[1], Key::Digit2).OnClick(selection, &WeaponSelection::Weapon2Request).Silent(),
        ResupplyHint(soldier).Bind(selection->resupplyHint), UnarmedHint().Bind(groups.unarmedHint));
}

/// Dark lines that divide a bar into tenths.
Ui::Node Notches() {
    // Ten parts need nine lines. The row begins with one spacer and each pass adds a line and a
    // spacer, which makes ten equal spacers. On a bar 238 wide, the lines take 18 and each spacer
    // gets 22.
    constexpr int Parts = 10;
    const Ui::Node notches = Row({.gap = 0, .align = Align::Stretch}, Spacer()).Named("Notches");
    for (int part = 1; part < Parts; ++part) {
        notches.Children(Block(Theme::Ink).Width(2), Spacer());
    }
    return notches;
}

Ui::Node Bars(PlayerHud& hud) {
    constexpr float BarsWidth = 288;  ///< The bars keep this width when a vehicle hides the weapon slots.
    // The disc floats outside the plate, so the bars stay in place when it appears. It is 32 wide
    // and shifted by 36, which leaves 4 units between it and the plate.
    const Ui::Node tired =
        HudDisc("run", 32).Named("Tired").Tint(Theme::Negative).Floating().Anchor(At::Right, {-36, 0});
    // Both bars start full, and show that until the behaviour writes its first values. Only the
    // health bar gets notches.
    const Ui::Node bars = Column({.gap = 3}, Bar(1, Colors::White).Height(10).Bind(hud.healthBar).Children(Notches()),
                                 Bar(1).Height(4).Bind(hud.staminaBar));
    return HudPlate({.padding = Ui::Edges(Theme::Gap, 5)})
        .Named("Bars")
        .MinWidth(BarsWidth)
        .Background(Theme::Shade)
        .Children(Icon("heart-pulse", 20), bars.Grow(), tired.Bind(hud.limitImage));
}

// Starts faded out, and is bound to leaveOpMain as a whole, so plate, words and countdown appear
// together. The countdown has a fixed width, so the plate keeps its size while the digits change.
Ui::Node LeaveAreaWarning(PlayerHud& hud) {
    constexpr float FromTop = 216;  ///< Places the warning between the soldier's notices and the crosshair.
    return HudPlate({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, Theme::Gap)})
        .Named("Area warning")
        .Background(Theme::Shade)
        .Border(Theme::Negative, 2)
        .Anchor(At::Top, {0, FromTop})
        .Children(Icon("alert", 40).Tint(Theme::NegativeText),
                  Column({.gap = 0}, Label("hudLeavingArea").Heading(), Label("hudTurnBack")),
                  Value().Hero().Tint(Theme::NegativeText).Width(56).Centered().Bind(hud.leaveOpTimer))
        .Faded()
        .Bind(hud.leaveOpMain);
}

}  // namespace

Ui::Node Status(const Soldier& soldier) {
    const Ui::Node status = Stack().Named("Status");
    const Ref<PlayerHud> hud = status.Add<PlayerHud>();
    hud->player = soldier;
    // C++ does not fix the order in which these arguments are built, so WeaponSlots and Bars must
    // not rely on each other.
    return status.Children(Column({.gap = 4}, WeaponSlots(soldier), Bars(*hud)).Anchor(At::Bottom, {0, Theme::Margin}),
                           LeaveAreaWarning(*hud));
}

// The behaviour sits on the outer layer and fades only the inner message. The wait bar starts
// empty.
Ui::Node DeathMessage(const Soldier& soldier) {
    constexpr float LineWidth = 240;
    constexpr float BelowTaskChoice = -24;
    const Ui::Node layer = Stack().Named("Death screen");
    const Ref<DeathScreen> screen = layer.Add<DeathScreen>();
    screen->playerBehaviour = soldier;
    const Ui::Node words = Column({.gap = 12, .align = Align::Center}, Label("soldierDown").Hero(),
                                  Label("soldierReturns").FontSize(Theme::HeadingText),
                                  Bar(0, Theme::Text).Size(LineWidth, 4).Bind(screen->wait));
    // The backdrop comes first, so that the words are drawn over it.
    return layer.Children(Stack(ChartBackdrop(), words.Anchor(At::Center, {0, BelowTaskChoice}))
                              .Named("Message")
                              .Faded()
                              .Bind(screen->message));
}

Ui::Node RankBadge() {
    // This must stay constexpr, because the lambda below reads it without a capture. The start
    // shift and the end of "Out" share it, so the first "In" moves exactly like the later ones.
    constexpr float Slide = 96;
    constexpr float Seconds = 0.3f;
    const Ui::Node plate =
        HudPlate({.gap = 12, .padding = Ui::Edges(Theme::Gap, Theme::Gap, Theme::WideGap, Theme::Gap)});
    const auto badge = plate.Add<Kestrum::Morvask2::Rank::RankSystemAnimated>();
    // The 32 wide picture is centred in the 56 wide ring, which leaves 12 units on each side.
    const Ui::Node ring = RingBar(56).Bind(badge->rankRadialImage);
    return plate.Named("Rank badge")
        .Background(Theme::Shade)
        .Anchor(At::TopLeft, {Theme::Margin + MinimapDiameter + Theme::WideGap, Theme::WideGap})
        .Children(ring.Children(PictureBox().Size(32).Anchor(At::Center).Bind(badge->rankImage)),
                  Column({.gap = 0}, Label("hudRank").Strong().Capitals().FontSize(Theme::SmallText),
                         Value().Title().Tint(Theme::Accent).Bind(badge->rankText)))
        .Faded()
        .State({.name = "In",
                .tracks = {{.property = Ui::Property::Alpha, .to = 1, .seconds = Seconds},
                           {.property = Ui::Property::ShiftY, .to = 0, .seconds = Seconds}}})
        .State({.name = "Out",
                .tracks = {{.property = Ui::Property::Alpha, .to = 0, .seconds = Seconds},
                           {.property = Ui::Property::ShiftY, .to = Slide, .seconds = Seconds}}})
        .With<Ui::Element>([](Ui::Element& element) { element.SetShift({0, Slide}); })
        .Bind(badge->anim);
}

}  // namespace Content::Hud
