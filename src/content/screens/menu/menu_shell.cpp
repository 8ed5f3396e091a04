/*
 * Builds the frame of the main menu: the entity with the MainManager, one screen for panels and
 * top bar, and a second one for the shared windows. The link between widgets and game code is the
 * manager's ui structure, whose fields the helpers take by reference and fill through Bind.
 * BuildMenuShell has to run first, because AddPanel and the two invitation functions work on the
 * shell that it returns. The shell holds nodes that are already placed in a screen, except for the
 * entries, which BuildLobby puts into the lobby.
 */
#include "content/screens/menu/menu_shell.h"

#include "engine/scene/scene.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/shell/inbox_operation_roster.h"
#include "game/services/relay/relay_client_manager.h"

namespace Content {

using namespace Kestrum::Morvask2::GameManagement;
namespace Panels = Kestrum::Morvask2::Panels;

namespace {

// The whole square is one button to the profile, with the picture of the level above its number.
Ui::Node RankButton(const Ref<MainManager>& menu) {
    return Column({.gap = 0, .align = Align::Center, .justify = Align::Center},
                  PictureBox().Size(30).Bind(menu->ui.levelImages),
                  Value().Strong().FontSize(Theme::SmallText).Centered().Bind(menu->ui.allTexts.levelTexts))
        .Named("Rank")
        .Size(Theme::ControlHeight)
        .Background(Theme::Raised)
        .Border(Theme::Accent)
        .Sound(SoundType::MainSelect)
        .OnClick(menu, &MainManager::OpenPanel, Panels::Profile);
}

/// A balance whose button opens the store.
Ui::Node StoreChip(std::string icon, Color color) {
    // The icon also makes the node's name, so the two chips differ: "Store diamond" and "Store
    // ticket". It is used three times and therefore not moved.
    return Chip(icon, color).Named("Store " + icon).Children(Icon("plus", Theme::SmallText).Muted());
}

Ui::Node MenuTopBar(const Ref<MainManager>& menu) {
    // A reference, not a copy: the Bind calls below have to write into the manager's own fields.
    UiTexts& texts = menu->ui.allTexts;
    const Ui::Node premiumCoins =
        StoreChip(PremiumCoinIcon, Theme::Accent).OnClick(menu, &MainManager::OpenPanel, Panels::Store);
    // Goes through its own method instead of OpenPanel, since the room cards have a tab of their
    // own to be opened.
    const Ui::Node roomCards = StoreChip(RoomCardIcon, Theme::Friend).OnClick(menu, &MainManager::GoToRoomCardTab);
    const Ui::Node name = Column({.gap = Theme::Gap, .align = Align::Start},
                                 Value().Strong().FontSize(Theme::HeadingText).Literal().Bind(texts.usernameTexts),
                                 Bar().Width(200).Bind(menu->ui.experienceBars));
    // The name grows to take the free width, which pushes the balances and the settings to the
    // right. The chip for soft coins has no click handler, unlike the two made by StoreChip.
    return TopBar().Children(RankButton(menu), name.Grow(),
                             Chip(SoftCoinIcon, Theme::Positive).Bind(texts.vavuzizOdazTexts),
                             premiumCoins.Bind(texts.morvaskCoinTexts), roomCards.Bind(texts.roomCardTexts),
                             IconButton("settings").OnClick(menu, &MainManager::OpenOptions));
}

// Starts hidden. The caller binds it to the field through which the manager can show it.
Ui::Node Shortfall(const Words& words) {
    return Paragraph(words).Tint(Theme::NegativeText).Hidden();
}

// Each chip is bound twice, as an object and as a text, so a price in one currency can be shown
// without the other.
Ui::Node BuyWindow(BuyItemPanel& buy) {
    return Window<QuestionWindow>("buy")
        .Named("Buy window")
        .Bind(buy.panel)
        .Children(Row(Chip(SoftCoinIcon, Theme::Positive).Bind(buy.vavuzizOdazObject, buy.vavuzizOdazText),
                      Chip(PremiumCoinIcon, Theme::Accent).Bind(buy.morvaskCoinObject, buy.morvaskCoinText)),
                  Shortfall("notEnoughCoins").Bind(buy.faildNotification));
}

// The label and the price share one row, and the row is bound as roomCardObject, so they appear
// and vanish together. The message and the button to the store start hidden.
Ui::Node CreateRoomWindow(CreateRoomPanel& create) {
    return Window<QuestionWindow>()
        .Named("Create room window")
        .Bind(create.panel)
        .Children(Row(Label("roomCardPrice").Grow(), Chip(RoomCardIcon, Theme::Friend).Bind(create.roomCardText))
                      .Bind(create.roomCardObject),
                  Shortfall("noRoomCardInfo").Bind(create.faildNotification),
                  Button("getRoomCards", RoomCardIcon).Primary().Silent().Hidden().Bind(create.storeButton));
}

Ui::Node NetworkWindow(Ref<Ui::ModalWindow>& field) {
    const Ui::Node dialog = Dialog().Named("Network window");
    // Has to be set before the children are made, because the button is bound to confirmButton of
    // this very component.
    field = dialog.Add<Ui::ModalWindow>();
    return dialog
        .Children(Label("networkProblem").Title(), Paragraph("networkProblemInfo"),
                  Button("backToSignIn").Primary().Bind(field->confirmButton))
        .PopupAnimator();
}

Template InvitationRow() {
    return NodeTemplate("Invitation", [](const Ui::Node& root) {
        // Both buttons call this component on the row's own root and not the main manager, so an
        // answer concerns the invitation of that row.
        const Ref<InboxOperationRoster> row = root.Add<InboxOperationRoster>();
        root.Children(ListRow({.gap = Theme::Gap})
                          .Children(NameAndDetail(Value().Literal().Bind(row->Username), Value().Bind(row->Title)),
                                    IconButton("check")
                                        .Named("Accept")
                                        .Size(Theme::ListControlHeight)
                                        .Tint(Theme::Positive)
                                        .OnClick(row, &InboxOperationRoster::Accept),
                                    IconButton("close")
                                        .Named("Reject")
                                        .Size(Theme::ListControlHeight)
                                        .Tint(Theme::Negative)
                                        .Sound(SoundType::Negative)
                                        .OnClick(row, &InboxOperationRoster::Reject)));
    });
}

/// The button is red, because a guest loses his account when he signs out.
Ui::Node GuestSignOutWindow(Ref<QuestionWindow>& field) {
    const Ui::Node window = Window<QuestionWindow>("signOut").Named("Guest sign-out window").Bind(field);
    // The button is made by Window, so it is looked up by the name of its part. Another name for
    // that part would have to be changed here too.
    window.Part("Confirm").Danger();
    return window;
}

/// The leaderboard panel. No button opens it, because there are no rankings yet.
Ui::Node Leaderboard(const Ref<MainManager>& menu) {
    return Stack(TitleBar(BackButton().OnClick(menu, &MainManager::OpenPanel, Panels::Lobby), "leaderboard")
                     .Shadowed()
                     .Width(400)
                     .Anchor(At::TopLeft, Vec2(Theme::Margin)));
}

/// The lobby's entries. Nine of them fit above the notice for guests.
Ui::Node LobbyEntries() {
    return Grid({.columns = 1, .width = 248, .height = Theme::ListControlHeight, .gap = 6})
        .Named("Entries")
        .Anchor(At::TopLeft, Vec2(Theme::Margin));
}

}  // namespace

void MenuShell::AddPanel(const Ui::Node& panel, MainPanelItem item) const {
    // Bind fills item.canvasGroup, so this line must come before the item is moved into the list.
    // In the other order the stored item would have no canvas group, and the name would be read
    // from a moved object.
    panels.Children(panel.Named(item.panelName).Faded().Bind(item.canvasGroup));
    menu->ui.panels.push_back(std::move(item));
}

MenuShell BuildMenuShell() {
    const Ref<MainManager> menu = CreateEntity("Main Manager").Add<MainManager>();
    UIElements& ui = menu->ui;
    // The shell is const, yet nodes can still be added to it later: a Node refers to its entity,
    // and its methods are const.
    const MenuShell shell{.menu = menu,
                          .panels = Stack().Named("Panels").Margin({0, Theme::TopBarHeight, 0, 0}),
                          .lobby = Stack(),
                          .entries = LobbyEntries(),
                          .windows = Stack().Named("Windows")};
    // Needs the shell, because AddManager looks for the child below the menu's entity.
    menu->relayClientManager = shell.AddManager<Kestrum::Networking::RelayClientManager>("Relay Client Manager");

    // Must be the first panel, as the next line takes the front of the list for the lobby.
    shell.AddPanel(shell.lobby, {.panelName = "Lobby", .scene = MenuScene::Lobby});
    // A panel is hidden when it is added, so the lobby has to be shown by hand. A panel added
    // before it would be shown in its place.
    ui.panels.front().canvasGroup->SetVisible(true);
    shell.AddPanel(Leaderboard(menu), {.panelName = Panels::Leaderboard, .scene = MenuScene::Leaderboard});

    // The order is the order of drawing: the windows lie over the panels and the top bar, and the
    // loading shade comes last to cover and block all of them.
    Screen("Menu").Children(
        shell.panels, MenuTopBar(menu), shell.windows,
        Block(Theme::Shade).Named("Loading").Blocking().Children(LoadingState()).Hidden().Bind(ui.loadingPanel));
    // These windows have a screen of their own with the order for windows. Each helper receives
    // the field of ui that it has to fill.
    Screen("Menu windows", Theme::Order::Window)
        .Children(BuyWindow(ui.buyItemPanel), CreateRoomWindow(ui.createRoomPanel),
                  Window<QuestionWindow>().Named("Question window").Bind(ui.roomMainPanel),
                  GuestSignOutWindow(ui.guestSignOutPanel),
                  NotificationCard("account-plus")
                      .Bind(ui.friendNotification)
                      .OnClick(menu, &MainManager::NotificationOnClickEvent),
                  NetworkWindow(ui.networkNotification));
    return shell;
}

Ui::Node InvitationList(const MenuShell& shell) {
    UIElements& ui = shell.menu->ui;
    // The list itself starts empty. The manager gets the template for a row here and the place for
    // the rows through inboxContent.
    ui.inboxOperationRoster = InvitationRow();
    return Stack(ScrollList().BindContent(ui.inboxContent),
                 EmptyState("noOperationInvites", "email-outline").Bind(ui.inboxEmpty));
}

// Only makes the marker and binds it. The caller has to place it, on a button for instance.
Ui::Node InvitationMarker(const MenuShell& shell) {
    return Dot(16, Theme::Negative).Named("Invitation marker").Hidden().Bind(shell.menu->ui.inboxNotificationIcon);
}

}  // namespace Content
