/*
 * Builds the profile panel and the window for a new username, and connects both to one
 * ProfileManager. The layout holds no player data: Bind ties widgets to fields in the manager's
 * Overview and UsernameWindow, and clicks and submits go to methods of the same manager. The small
 * card helpers give the statistics a common look, and OverviewPanel arranges them under the
 * identity row. BuildProfile creates the manager first, because the other builders reach into it
 * as they run.
 */
#include "content/screens/menu/profile.h"

#include "content/screens/menu/menu_shell.h"
#include "game/menu/profile/profile_manager.h"
#include "game/services/input/touchpad.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

// The arrangement changes only the layout of the column; padding, background and border stay the
// same, so the cards match wherever they are used.
Ui::Node Card(const Arrangement& arrangement = {}) {
    return Column(arrangement).Padding(Theme::WideGap).Background(Theme::Raised).Border(Theme::Line);
}

Ui::Node CardTitle(const Words& words) {
    return Label(words).Caption().Strong().Capitals();
}

Ui::Node Identity(const Ref<ProfileManager>& profile) {
    constexpr float RingSize = 80;
    ProfileOverviewUI& ui = profile->Overview;
    // The ring and the picture share one Stack, so they overlap: a picture of 44 centred in a ring
    // of 80 leaves 18 on each side.
    const Ui::Node rank =
        Stack(RingBar(RingSize).Bind(ui.LevelRadialBar), PictureBox().Size(44).Anchor(At::Center).Bind(ui.LevelImage));
    const Ui::Node details = Row(
        Photo().Size(32, 24).Bind(ui.CountryFlag), Label("profileRank").Muted(), Value().Strong().Bind(ui.LevelValue),
        Value().Literal().Tint(Theme::Accent).Margin({Theme::Gap, 0}).Grow().Bind(ui.ClanName));
    return Row(
        {.gap = Theme::WideGap}, rank.Size(RingSize),
        Column({.gap = 4}, Value().Strong().FontSize(Theme::TitleText).Literal().Bind(ui.Username), details).Grow(),
        Button("profileChangeName", "pencil").OnClick(profile, &ProfileManager::OpenChangeUsernameWindow));
}

// The text is taken by non-const reference, so Bind works on the manager's own field and not on a
// copy of it.
Ui::Node Figure(const Words& title, Ref<Ui::Text>& value) {
    return Card({.gap = 4}).Children(CardTitle(title), Value().Title().Bind(value));
}

// The icon's Stack takes the height left over in the card, which keeps the title at the top and
// the name at the bottom.
Ui::Node Favourite(const Words& title, FavouriteUI& ui) {
    return Card().Children(Row(CardTitle(title).Grow(), IconLabel("target").Bind(ui.value)),
                           Stack(PictureBox().Bind(ui.icon)).Grow(), Value().Heading().Bind(ui.name));
}

Ui::Node Collection(const Words& title, CollectionUI& ui) {
    return Card().Children(CardTitle(title), Value().Heading().Bind(ui.value), Bar().Bind(ui.bar));
}

Ui::Node OverviewPanel(const Ref<ProfileManager>& profile) {
    ProfileOverviewUI& ui = profile->Overview;
    // Each grid gets exactly as many cards as it has columns, so each one makes a single row.
    // Another card needs a new column count too.
    const Ui::Node cards =
        Column(Grid({.columns = 4}, Figure("profileKills", ui.TotalKill), Figure("profileDeaths", ui.TotalDeath),
                    Figure("profileRatio", ui.KillDeathRatio), Figure("profileTasks", ui.TotalSandboxTaskCount)),
               Grid({.columns = 2, .height = 224}, Favourite("profileTopWeapon", ui.TopWeapon),
                    Favourite("profileTopVehicle", ui.TopVehicle)),
               Grid({.columns = 4}, Collection("profileWeapons", ui.Weapon), Collection("profileGear", ui.Equipment),
                    Collection("profileVehicles", ui.LandVehicle), Collection("profileHelicopters", ui.Helicopter)));
    return Panel({.gap = Theme::WideGap}, Identity(profile), cards).Width(760).Anchor(At::Right, {Theme::Margin, 0});
}

Ui::Node NameWindow(const Ref<ProfileManager>& profile) {
    ChangeUsernameUI& ui = profile->UsernameWindow;
    // Enter in the field and the confirm button lead to the same handler, so both ways of sending
    // a name behave alike.
    const Ui::Node entry =
        Column(Paragraph("profileNameInfo").Margin({0, 0, 0, Theme::Gap}),
               TextField("profileNewName", "account")
                   .Bind(ui.newUsernameInputfield)
                   .OnSubmit(profile, &ProfileManager::OnClickConfirmUsernameButton),
               Value().FontSize(Theme::SmallText).Tint(Theme::NegativeText).Grow().Bind(ui.infoText),
               Row({.gap = Theme::WideGap}, Label("profileNamePrice").Muted(),
                   Chip(PremiumCoinIcon, Theme::Accent).Bind(ui.priceText),
                   Button("confirm").Primary().Grow().OnClick(profile, &ProfileManager::OnClickConfirmUsernameButton)));
    const Ui::Node done =
        Column({.gap = Theme::WideGap}, Icon("check-circle", 64).Tint(Theme::Positive).Grow().Aligned(Align::Center),
               Value().Wrapped().Centered().Bind(ui.successfulyInfoText),
               Button("authOk").Primary().OnClick(profile, &ProfileManager::OnClickCloseButton));
    // Loading, entry and success lie in one Stack of fixed height, so the dialog keeps its size
    // when they change places. Entry and success start hidden, which leaves the loading state in
    // view first.
    return PopupDialog("Name window", ui.window, 560)
        .Children(DialogTitle("profileChangeName")
                      .Children(CloseButton().OnClick(profile, &ProfileManager::OnClickCloseButton)),
                  Stack(LoadingState().Bind(ui.LoadingPanel), entry.Hidden().Bind(ui.MainPanel),
                        done.Hidden().Bind(ui.SuccessfulyPanel))
                      .Height(232));
}

}  // namespace

void BuildProfile(const MenuShell& shell) {
    const Ref<ProfileManager> profile = shell.AddManager<ProfileManager>("Profile Manager");
    const Ui::Node title = TitleBar(BackButton().OnClick(profile, &ProfileManager::OnClickBackButton), "profile")
                               .Shadowed()
                               .Width(400)
                               .Anchor(At::TopLeft, Vec2(Theme::Margin));
    using namespace Kestrum::InputSystem;
    // The turntable is the first child of the panel's Stack, so the title and the overview come
    // after it and lie above it.
    const Ui::Node pad = Stack().Named("Profile turntable");
    // The touchpad is also listed in the UITouchInput of the menu's entity, so that component must
    // exist before this function runs.
    shell.menu->GetEntity().Get<UITouchInput>()->touchpads.push_back(pad.Add<Touchpad>());
    // The lambda copies the Ref, because it is kept in the panel's options and used after this
    // function has returned.
    shell.AddPanel(Stack(pad, title, OverviewPanel(profile)),
                   {.panelName = Panels::Profile, .scene = GameManagement::MenuScene::Lobby, .prepare = [profile] {
                        profile->Start(profile->RequestProfile());
                    }});
    shell.windows.Children(NameWindow(profile));
}

}  // namespace Content
