/*
 * Builds two vehicle windows: a shelf of cards to choose a vehicle from, and a card for managing
 * the player's own vehicle. In both, the behaviour sits on a holder that stays in place, while the
 * window inside starts hidden and is bound to a field, so the behaviour can show and hide it
 * without hiding itself. The shelf gets its cards at run time from a template, and the management
 * card is built whole, with its alternative sections bound to separate fields.
 */
#include "game/match/hud/vehicle_panels.h"

#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "content/screens/showcase.h"
#include "game/match/controls/desktop_input.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content::Hud {
namespace {

using Kestrum::InputSystem::NeedsPointer;
using namespace Kestrum::Morvask2::UI;

// The template and the height of the shelf both use this size, so a change here keeps them in
// step.
constexpr Vec2 VehicleCardSize{296, 256};

Template VehicleCard() {
    return NodeTemplate("Vehicle", [](const Ui::Node& root) {
        // The card is 256 high, so 88 units remain for the words below the picture.
        constexpr float PictureHeight = 168;
        // The entry belongs to this one card. It must be added before the children, because they
        // bind to its fields.
        const Ref<VehicleSpawnerEntry> entry = root.Add<VehicleSpawnerEntry>();
        const Ui::Node words = Row({.padding = Ui::Edges(Theme::WideGap, 0)},
                                   NameAndDetail(Value().Bind(entry->vehName), Value().Bind(entry->vehClass)),
                                   Icon("chevron-right").Tint(Theme::Accent));
        root.Size(VehicleCardSize.x, VehicleCardSize.y)
            .Background(Theme::Raised)
            .Border(Theme::Line)
            .Children(Column({.gap = 0},
                             Showcase().Children(PictureBox().Margin(4).Bind(entry->vehImage)).Height(PictureHeight),
                             words.Grow()))
            .Clickable()
            .Bind(entry->button);
    });
}

}  // namespace

Ui::Node VehicleSpawner(const Soldier& soldier) {
    const Ui::Node holder = Stack().Named("Vehicle spawner");
    const Ref<VehicleSpawnerPanel> panel = holder.Add<VehicleSpawnerPanel>();
    panel->playerBehaviour = soldier;
    // The panel gets a template instead of finished cards, and its Content is bound below as the
    // place for them.
    panel->vehiclePrefab = VehicleCard();
    const Ui::Node close = WithKeyBelow(CloseButton().OnClick(panel, &VehicleSpawnerPanel::VehicleSpawnerHide), Key::F);
    const Ui::Node title =
        Stack(Value().Title().Centered().Bind(panel->title), close.Anchor(At::TopRight)).Height(Theme::ControlHeight);
    // A few vehicles are centred. If there are many, the row continues to the right.
    constexpr float ShelfWidth = 1232;
    const Ui::Node cards = ScrollRow({.gap = Theme::WideGap, .justify = Align::Center}).BindContent(panel->Content);
    // Without this minimum, the content would be only as wide as its cards and there would be no
    // free space to centre them in. Two cards are centred within 1232. Five cards need at least 5
    // * 296 = 1480, so the content grows and scrolls.
    cards.Part("Content").MinWidth(ShelfWidth);
    // The list and the stack around it share this height, so the band keeps its size when the
    // empty message takes the place of the cards.
    const float shelfHeight = VehicleCardSize.y + Theme::Gap;
    const Ui::Node band = Panel({.gap = Theme::WideGap}, ChartBackdrop(), title,
                                Stack(cards.Size(ShelfWidth, shelfHeight).Anchor(At::Center),
                                      EmptyState("noHelicopterInfo", "store").Bind(panel->noHelicopterInfo))
                                    .Height(shelfHeight));
    // Keeps the upper 296 units free, while the column pushes the band to the bottom.
    constexpr Ui::Edges BelowTaskChoice{0, 296, 0, 0};
    const Ui::Node window =
        Block(Theme::Shade)
            .Named("Vehicles")
            .Blocking()
            .Children(Column({.gap = 0, .padding = BelowTaskChoice, .justify = Align::End},
                             band.Named("Vehicle shelf")
                                 .Radius(0)
                                 .Children(Block(Theme::Accent).Floating().Dock(Side::Top).Height(4))));
    window.Add<NeedsPointer>();
    return holder.Children(window.Hidden().Bind(panel->canvas));
}

// Gives its result in two places: the returned holder carries the window, and the button that
// opens it is added to `corner`. The caller still has to place the holder.
Ui::Node VehicleManager(const Soldier& soldier, const Ui::Node& corner) {
    constexpr float BelowButtons = 96;
    constexpr float CardWidth = 384;
    const Ui::Node holder = Stack().Named("Vehicle manager");
    const Ref<VehicleManagerPanel> panel = holder.Add<VehicleManagerPanel>();
    panel->playerBehaviour = soldier;
    // The options are numbered from 0 in this order, so doorsLocked is 2. A new order would change
    // what each number means to the panel.
    const Ui::Node doors = Segmented({"doorsOpen", "doorsFriends", "doorsLocked"});
    const Ui::Node vehicle =
        Column({.gap = 12}, Showcase().Children(PictureBox().Bind(panel->vehManagerVehicleIcon)).Height(136),
               Value().Heading().Bind(panel->vehManagerVehicleName), Label("vehicleDoors").Caption(),
               doors.Bind(panel->vehManagerDoorSelection).OnChange(panel, &VehicleManagerPanel::OnChangeDoorState),
               Button("returnVehicle").OnClick(panel, &VehicleManagerPanel::OnClickReturnVehicleButton))
            .Bind(panel->vehManagerVehiclePanel);
    // Returning a vehicle takes two steps. The first button only asks, through its own handler,
    // and the confirm button in this row calls a different one.
    const Ui::Node confirmation =
        Row(Label("returnVehicleAsk").Grow().Height(Theme::ControlHeight),
            Button("confirm").Danger().OnClick(panel, &VehicleManagerPanel::OnClickReturnVehConfirm))
            .Bind(panel->returnVehPanel);
    const Ui::Node close =
        WithKeyBelow(CloseButton().OnClick(panel, &VehicleManagerPanel::CloseVehicleControllerPanel), Key::B);
    const Ui::Node card =
        Panel({.gap = Theme::WideGap, .padding = Theme::WideGap}, Row(Label("myVehicle").Heading().Grow(), close),
              Paragraph("noVehicleInfo").Bind(panel->vehManagerNoVehiclePanel), vehicle, confirmation)
            .Named("Vehicle card")
            .Background(Theme::Panel.WithAlpha(1))
            .Width(CardWidth)
            .Anchor(At::TopRight, {Theme::Margin, BelowButtons});
    // A tap beside the card closes it.
    const Ui::Node outside =
        Stack().Named("Beside my vehicle").OnClick(panel, &VehicleManagerPanel::CloseVehicleControllerPanel).Silent();
    // The card comes after the area beside it and so lies on top. A Panel stops touches, so a tap
    // on the card does not reach the area and close the window.
    const Ui::Node window = Stack(outside, card).Named("Vehicle panel").Hidden();
    window.Add<NeedsPointer>();
    corner.Children(
        CornerButton("car", "My vehicle", Key::B).OnClick(panel, &VehicleManagerPanel::OnClickVehicleControllerButton));
    return holder.Children(window.Bind(panel->vehicleManagementMain));
}

}  // namespace Content::Hud
