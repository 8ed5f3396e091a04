#include "game/match/hud/vehicle_panels.h"

#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "game/match/controls/desktop_input.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content::Hud {
namespace {

using Kestrum::InputSystem::NeedsPointer;
using namespace Kestrum::Morvask2::UI;

Template SpawnerRow() {
    return NodeTemplate("Vehicle", [](const Ui::Node& root) {
        const Ui::Node row = ListRow().AttachTo(root.GetEntity());
        const Ref<VehicleSpawnerEntry> entry = root.Add<VehicleSpawnerEntry>();
        row.Children(PictureBox().Size(120, 56).Bind(entry->vehImage),
                     NameAndDetail(Value().Strong().Bind(entry->vehName), Value().Caption().Bind(entry->vehClass)))
            .Clickable()
            .Bind(entry->button);
    });
}

}  // namespace

Ui::Node VehicleSpawner(const Soldier& soldier) {
    const Ui::Node holder = Stack().Named("Vehicle spawner");
    const Ref<VehicleSpawnerPanel> panel = holder.Add<VehicleSpawnerPanel>();
    panel->playerBehaviour = soldier;
    panel->vehiclePrefab = SpawnerRow();
    const Ui::Node card = Dialog().Children(Row({.gap = Theme::WideGap}, Value().Title().Grow().Bind(panel->title),
                                                CloseButton().OnClick(panel, &VehicleSpawnerPanel::VehicleSpawnerHide)),
                                            Stack(ScrollList().BindContent(panel->Content),
                                                  EmptyState("noHelicopterInfo", "store").Bind(panel->noHelicopterInfo))
                                                .Height(320));
    card.Add<NeedsPointer>();
    return holder.Children(card.Hidden().Bind(panel->canvas));
}

Ui::Node VehicleManager(const Soldier& soldier) {
    constexpr float BelowButtons = 96;
    constexpr float CardWidth = 440;
    const Ui::Node holder = Stack().Named("Vehicle manager");
    const Ref<VehicleManagerPanel> panel = holder.Add<VehicleManagerPanel>();
    panel->playerBehaviour = soldier;
    const Ui::Node doors = Segmented({"doorsOpen", "doorsFriends", "doorsLocked"});
    const Ui::Node vehicle =
        Column({.gap = Theme::WideGap},
               Row(PictureBox().Size(144, 64).Bind(panel->vehManagerVehicleIcon),
                   Value().Strong().Grow().Bind(panel->vehManagerVehicleName)),
               Label("vehicleDoors").Caption(),
               doors.Bind(panel->vehManagerDoorSelection).OnChange(panel, &VehicleManagerPanel::OnChangeDoorState),
               Button("returnVehicle").OnClick(panel, &VehicleManagerPanel::OnClickReturnVehicleButton))
            .Bind(panel->vehManagerVehiclePanel);
    const Ui::Node confirmation =
        Row(Label("returnVehicleAsk").Grow(),
            Button("confirm").Danger().OnClick(panel, &VehicleManagerPanel::OnClickReturnVehConfirm))
            .Bind(panel->returnVehPanel);
    const Ui::Node close =
        WithKeyBelow(CloseButton().OnClick(panel, &VehicleManagerPanel::CloseVehicleControllerPanel), Key::B, "B");
    const Ui::Node card =
        Panel({.gap = Theme::WideGap, .padding = Theme::WideGap}, Row(Label("myVehicle").Heading().Grow(), close),
              Paragraph("noVehicleInfo").Bind(panel->vehManagerNoVehiclePanel), vehicle, confirmation)
            .Background(Theme::Panel.WithAlpha(1))
            .Width(CardWidth)
            .Anchor(At::TopRight, {Theme::Margin, BelowButtons});
    // A tap beside the card closes it.
    const Ui::Node outside =
        Stack().Named("Beside my vehicle").OnClick(panel, &VehicleManagerPanel::CloseVehicleControllerPanel).Silent();
    const Ui::Node window = Stack(outside, card).Named("Vehicle panel").Hidden();
    window.Add<NeedsPointer>();
    const Ui::Node open =
        WithKeyBelow(IconButton("car").Named("My vehicle").Background(Theme::Glass).Border(Colors::Clear), Key::B, "B")
            .OnClick(panel, &VehicleManagerPanel::OnClickVehicleControllerButton)
            .Anchor(At::TopRight, {Theme::Margin + 296, Theme::WideGap});
    return holder.Children(open, window.Bind(panel->vehicleManagementMain));
}

}  // namespace Content::Hud
