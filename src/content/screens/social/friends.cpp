/*
 * Builds the friends panel, with its tabs for friends, requests and search, the page that shows a
 * friend's profile, and the invitation tab of the lobby. FriendManager is at the center: the
 * builders bind their nodes to its fields, and clicks go back to its methods or to the menu's
 * OpenPanel. The manager needs its mainManager before any page is built, because the pages read it
 * for navigation and for the stage on which the friend's soldier stands.
 */
#include "content/screens/social/friends.h"

#include "content/screens/friend_rows.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/friends/friend_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/input/touchpad.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using GameManagement::MainManager;
using Social::FriendManager;
using Manager = Ref<FriendManager>;

// Called once for the requests tab and once for the lobby's button, with the same member both
// times. That member therefore has to keep both markers, not just the last one bound.
Ui::Node RequestMarker(const Manager& manager) {
    return Dot(16, Theme::Negative).Named("Request marker").Hidden().Bind(manager->invitesNotificationIcons);
}

// Friends and requests share this layout. The list reference decides which fields are filled in,
// and the pointer to member decides what the refresh button reloads, so the two must belong
// together.
Ui::Node ListPage(const Manager& manager, FriendManager::List& list, const Words& title, const std::string& icon,
                  void (FriendManager::*refresh)()) {
    return Panel(
        {.padding = Theme::WideGap},
        Row(Label(title).Heading().Grow(),
            IconButton("refresh").Size(Theme::ListControlHeight).Bind(list.refreshButton).OnClick(manager, refresh)),
        Stack(ScrollList().BindContent(list.content), LoadingState().Hidden().Bind(list.loading),
              EmptyState("listIsEmpty", icon).Hidden().Bind(list.empty), FailedState("at1").Hidden().Bind(list.failed))
            .Grow());
}

// Submitting the field and pressing the button run the same request. The empty state gets no fixed
// message: its text is bound as search.correctText, so the manager can say why there are no
// results.
Ui::Node SearchPage(const Manager& manager) {
    FriendManager::Search& search = manager->search;
    return Panel({.gap = Theme::WideGap, .padding = Theme::WideGap},
                 Row(TextField("friendSearchName", "magnify")
                         .Grow()
                         .Bind(search.input)
                         .OnSubmit(manager, &FriendManager::SearchUserRequest),
                     Button("friendSearch")
                         .Primary()
                         .Width(200)
                         .Bind(search.button)
                         .OnClick(manager, &FriendManager::SearchUserRequest)),
                 Paragraph("friendSearchInfo").Caption(),
                 Stack(ScrollList().BindContent(search.content), LoadingState().Hidden().Bind(search.loadingIcon),
                       EmptyState(Raw(), "account-search").Hidden().Bind(search.info, search.correctText))
                     .Grow());
}

Ui::Node ListsPage(const Manager& manager) {
    const Ui::Node tabs = SideTabs(
        {{"My friends", "friendsTab",
          ListPage(manager, manager->friends, "friendsTab", "account-multiple", &FriendManager::RefreshFriendList),
          "account-multiple"},
         {FriendManager::RequestsTab, "requestsTab",
          ListPage(manager, manager->requests, "requestsTitle", "account-plus", &FriendManager::RefreshInviteList),
          "account-plus"},
         {"Search", "searchTab", SearchPage(manager), "magnify"}});
    // The tab is looked up by a literal name, though it was created with
    // FriendManager::RequestsTab. If that constant changes, this name has to follow.
    tabs.Part("Requests Tab").Children(RequestMarker(manager).Anchor(At::Right, {Theme::WideGap, 0}));
    return Page(TitleBar(BackButton().OnClick(manager->mainManager, &MainManager::OpenPanel, "Lobby"), "friends"),
                tabs.Grow().Bind(manager->tabs))
        .Bind(manager->friendPanels);
}

// Takes the text field by reference and binds the large number to it, so a statistic's title and
// its value are paired at the call in ProfilePage.
Ui::Node Statistic(const Words& title, std::string icon, Ref<Ui::Text>& value) {
    return Row({.gap = Theme::WideGap, .padding = Theme::Margin}, Icon(std::move(icon), 40).Muted(),
               Column({.gap = 0}, Label(title).Caption().Strong().Capitals(), Value().Hero().Bind(value)).Grow())
        .Background(Theme::Raised)
        .Border(Theme::Line);
}

Ui::Node ProfilePage(const Manager& manager) {
    FriendManager::ProfileView& view = manager->profile;
    // The stage is dereferenced without a check, so the menu must have built friendProfileScene,
    // with its camera, before this runs.
    Entity& stage = *manager->mainManager->friendProfileScene;
    // Inactive objects are included because the stage may be switched off while no profile is
    // open, and the search would then miss the soldier.
    view.playerVisualManager = stage.GetInChildren<PlayerVisiualManager>(Inactive::Include);
    view.turntable = stage.Get<Menu::MenuCamera>()->rotateObject;

    using namespace Kestrum::InputSystem;
    // The pad is an empty area for turning the soldier. It is registered with the touch input on
    // the menu's own entity, since adding the Touchpad alone doesn't put it in that list. It is
    // the first child of the stack below, so the title and the card lie over it and keep their own
    // clicks.
    const Ui::Node pad = Stack().Named("Friend turntable");
    manager->mainManager->GetEntity().Get<UITouchInput>()->touchpads.push_back(pad.Add<Touchpad>());

    const Ui::Node details =
        Row(Label("profileRank").Muted(), Value().Strong().Bind(view.plate.levelTxt),
            Value().Literal().Tint(Theme::Accent).Margin({Theme::Gap, 0}).Grow().Bind(view.plate.clanTxt));
    const Ui::Node name = Value().Strong().FontSize(Theme::TitleText).Literal().Bind(view.plate.usernameTxt);
    const Ui::Node card = Panel({.gap = Theme::Margin},
                                Row({.gap = Theme::WideGap}, PictureBox().Size(64).Bind(view.plate.rankImage),
                                    Column({.gap = 4}, name, details).Grow()),
                                Grid({.columns = 2}, Statistic("profileKills", "target", view.fp_kill),
                                     Statistic("profileDeaths", "heart-broken", view.fp_deaths),
                                     Statistic("friendHeadshots", "crosshairs-gps", view.fp_headshot),
                                     Statistic("profileRatio", "scale-balance", view.fp_kdRatio)));
    const Ui::Node title =
        TitleBar(BackButton().OnClick(manager, &FriendManager::ExitProfileViewScene), "viewProfile").Shadowed();
    return Stack(pad, title.Width(400).Anchor(At::TopLeft, Vec2(Theme::Margin)),
                 card.Width(640).Anchor(At::Right, {Theme::Margin, 0}))
        .Faded()
        .Bind(manager->profileViewPanels);
}

/// The tab with invitations. It slides in over the right edge of the lobby.
Ui::Node InvitationTab(const MenuShell& shell, const Manager& manager) {
    constexpr float Width = 440;
    // Makes one end state of the slide, where shown is 1 for in and 0 for out. For "Window In" the
    // shift is 0, so the tab moves from 440 to 0. For "Window Out" it is 440, so the tab moves
    // from 0 to 440, its full width past the edge. The input track follows shown as well, so a
    // closed tab takes no taps.
    const auto slide = [](std::string name, float shown) {
        const float shift = (1 - shown) * Width;
        return Ui::AnimatorState{
            .name = std::move(name),
            .tracks = {
                {.property = Ui::Property::Input, .to = shown},
                {.property = Ui::Property::Alpha, .to = shown, .seconds = Theme::FadeSeconds},
                {.property = Ui::Property::ShiftX, .from = Width - shift, .to = shift, .seconds = Theme::FadeSeconds}}};
    };
    // The close button calls AnimateInviteTab, the same method as the lobby's button, so that
    // method has to work out which way to slide.
    return Panel({.gap = Theme::WideGap},
                 DialogTitle("invitations").Children(CloseButton().OnClick(manager, &FriendManager::AnimateInviteTab)),
                 InvitationList(shell).Grow())
        .Named("Invitation tab")
        .Background(Theme::Panel.WithAlpha(1))
        .Radius(0)
        .Dock(Side::Right)
        .Width(Width)
        .Faded()
        .State(slide("Window In", 1))
        .State(slide("Window Out", 0))
        .Bind(manager->invitesAnimator);
}

}  // namespace

void BuildFriends(const MenuShell& shell) {
    const Manager manager = shell.AddManager<FriendManager>("Friend Manager");
    // Must be set before ListsPage and ProfilePage are called, as both read manager->mainManager
    // while building.
    manager->mainManager = shell.menu;
    manager->rowTemplate = FriendRowTemplate();

    // Lies last in the panel's stack and blocks input, so neither page can be used while a profile
    // is loading.
    const Ui::Node loading =
        Block(Theme::Shade).Blocking().Children(LoadingState()).Hidden().Bind(manager->profile.loadingPanel);
    // The prepare function captures the manager by value because it is called when the panel
    // opens, long after this function has returned.
    shell.AddPanel(Stack(ListsPage(manager), ProfilePage(manager), loading),
                   {.panelName = Panels::Friends, .prepare = [manager] { manager->OpenPanel(); }});
    shell.entries.Children(MenuButton("friends", "account-multiple")
                               .Children(RequestMarker(manager))
                               .OnClick(shell.menu, &MainManager::OpenPanel, std::string(Panels::Friends)),
                           MenuButton("invitations", "email-outline")
                               .Children(InvitationMarker(shell))
                               .OnClick(manager, &FriendManager::AnimateInviteTab));
    // The margin at the top keeps the tab below the top bar, which stays usable while the tab is
    // open.
    shell.windows.Children(
        InvitationTab(shell, manager).Margin({0, Theme::TopBarHeight, 0, 0}),
        Window<GameManagement::QuestionWindow>().Named("Friend window").Bind(manager->notificationWindow));
}

}  // namespace Content
