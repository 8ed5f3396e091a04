/*
 * Builds the clan panel of the menu, its windows and its menu entry, and connects them to one
 * ClanManager. The panel stacks two faces, one for players without a clan and one for members;
 * both start faded, and the manager holds their groups to show the right one. Building also fills
 * the manager: Bind writes the new components into its fields, and pages add themselves to its
 * lists. So a manager or tab component has to exist before the layout that binds to it.
 */
#include "content/screens/menu/clan.h"

#include "content/screens/clan_badge.h"
#include "content/screens/menu/clan_face.h"
#include "content/screens/startup/notices.h"
#include "game/menu/clan/clan_browser.h"
#include "game/menu/clan/clan_error_handler_ui.h"
#include "game/menu/clan/clan_flag_3d.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/clan_requests.h"
#include "game/menu/clan/clan_tab_ui.h"
#include "game/menu/clan/other_clans_tab.h"
#include "game/services/character/squad_badge_ui.h"

namespace Content {

using namespace Kestrum::Morvask2;
using Clan::ClanManager;

namespace {

constexpr float FaceWidth = 872;  ///< The width of the clan's page, which leaves the flag visible at the left.

// ---- Without a clan

Ui::Node Choice(const Ref<ClanManager>& clan, int index, const char* title, const char* info, std::string icon) {
    // `index` is the number that the manager's click handler expects, not a position in ui.Pages:
    // searching is 0 here, but its page is added third. The title also serves as the name of the
    // node.
    return Column({.gap = Theme::WideGap, .padding = Theme::Margin, .align = Align::Center, .justify = Align::Center},
                  Icon(std::move(icon), 96).Tint(Theme::Accent), Label(title).Title().Centered(),
                  Paragraph(info).Centered())
        .Named(title)
        .Size(360, 320)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Sound(SoundType::MainSelect)
        .OnClick(clan, &ClanManager::OnClickMainPageSelectionButton, index);
}

Ui::Node MainPage(const Ref<ClanManager>& clan) {
    const Ui::Node choices = Row({.gap = Theme::Margin, .justify = Align::Center},
                                 Choice(clan, 0, "searchClan", "searchClanInfo", "magnify"),
                                 Choice(clan, 1, "createClan", "createClanInfo", "shield-outline"));
    return Page(TitleBar(BackButton().OnClick(clan, &ClanManager::CloseClanPanel), "clan"), choices.Grow());
}

// The back button returns to the page named "Main", which NoClanFace has to add under exactly that
// name, whereas the one on the main page closes the whole panel.
Ui::Node InnerPage(const Ref<ClanManager>& clan, const char* title, const Ui::Node& content) {
    return Page(TitleBar(BackButton().OnClick(clan, &ClanManager::OpenPage, std::string("Main")), title),
                Panel({.padding = Theme::WideGap}, content.Grow()).Grow());
}

Ui::Node NoClanFace(const MenuShell& shell, const Ref<ClanManager>& clan) {
    // Lives among the shell's windows and not in this face, so it is not faded with the face. It
    // starts hidden, and the clan browser receives its entity.
    const Ui::Node touchBlock = TouchBlocker().Children(LoadingState()).Hidden();
    shell.windows.Children(touchBlock);

    const Ui::Node face = Stack();
    const auto add = [&](const char* name, const Ui::Node& page) {
        // Each page gets an entry in ui.Pages with its name and its group. The reference from
        // emplace_back is used within this statement only, since adding the next page may move the
        // entries.
        face.Children(
            page.Named(name).Faded().Bind(clan->ui.Pages.emplace_back(ClanManager::ClanPages{name}).canvasGroup));
    };
    add("Main", MainPage(clan));
    add("Create", InnerPage(clan, "createClan", ClanCreatePageLayout(*clan)));
    add("Search", InnerPage(clan, "searchClan", ClanBrowserLayout(*clan, clan->searchPage, touchBlock.GetEntity())));
    return face.Faded().Bind(clan->ui.NoSquadCanvasGroup);
}

// ---- The clan face

Ui::Node ClanPage(const Ref<ClanManager>& clan) {
    const Ui::Node page = Column({.gap = Theme::WideGap});
    // The tab sits on the page itself and is linked both ways with the manager. It comes first
    // because the rows below bind to its fields.
    const Ref<Clan::ClanTabUI> tab = page.Add<Clan::ClanTabUI>();
    tab->clanManager = clan;
    clan->tabs.push_back(tab);

    // Makes a new button on each call, as the name and the announcement each need their own.
    const auto edit = [] { return IconButton("pencil").Size(Theme::ListControlHeight); };
    // The clan's name starts from width 0 and grows, so it takes just the space left over and a
    // long name does not push the region's image and the edit button out of the row.
    const Ui::Node name = Row(Value().Strong().FontSize(Theme::TitleText).Literal().Tint(Theme::Accent).Bind(tab->tag),
                              Value().Strong().FontSize(Theme::TitleText).Literal().Width(0).Grow().Bind(tab->name),
                              Photo().Size(48, 32).Bind(tab->regionImage),
                              edit()
                                  .Named("Edit the clan")
                                  .Bind(tab->clanInfoEditButton)
                                  .OnClick(tab, &Clan::ClanTabUI::OnClickClanInfoEditButton));
    const Ui::Node leader = Row(Icon("crown").Tint(Theme::Accent), Value().Literal().Width(0).Grow().Bind(tab->leader));
    const Ui::Node figures = Row({.gap = Theme::Margin}, IconLabel("account-multiple").Bind(tab->memberCount),
                                 Label("clanSince").Muted(), Value().Strong().Bind(tab->creationDate));
    const Ui::Node head =
        Row({.gap = Theme::Margin}, ClanBadge(136).Bind(tab->badge), Column({.gap = 4}, name, leader, figures).Grow());

    // The minimum height equals that of the edit button, so the row is as high without the button
    // as with it.
    const Ui::Node news = Row(Icon("bullhorn").Tint(Theme::Accent), Label("announcement").Heading().Grow(),
                              Value().Caption().Bind(tab->lastEditTime),
                              edit()
                                  .Named("Edit the announcement")
                                  .Bind(tab->announcementEditButton)
                                  .OnClick(tab, &Clan::ClanTabUI::OnClickAnnouncementEditButton))
                              .MinHeight(Theme::ListControlHeight);
    // Both lists grow, so the description and the announcement share the height that the other
    // rows leave, and each scrolls separately.
    return page.Children(head, ScrollList().Children(Value().Muted().Wrapped().Literal().Bind(tab->description)),
                         Divider(), news, ScrollList().Children(Value().Wrapped().Literal().Bind(tab->announcement)));
}

// The behaviours are on a child of the manager's entity and not on the page, unlike in ClanPage.
// The browser must be added before the layout is built around it.
Ui::Node OtherClansPage(const Ref<ClanManager>& clan) {
    const Ref<Entity> holder = clan->GetEntity().AddChild("Other clans");
    const Ref<Clan::OtherClansTab> tab = holder->Add<Clan::OtherClansTab>();
    tab->browser = holder->Add<Clan::ClanBrowser>();
    clan->tabs.push_back(tab);
    return ClanBrowserLayout(*clan, tab->browser);
}

Ui::Node ClanFace(const MenuShell& shell, const Ref<ClanManager>& clan) {
    ClanManager::UIElements& ui = clan->ui;
    // A braced list is evaluated from left to right, so the pages are built in this order.
    // ClanPage and OtherClansPage append to clan->tabs on the way, and moving a tab can therefore
    // change the order there too.
    const Ui::Node tabs = Tabs({{"Clan", "clan", ClanPage(clan)},
                                {"Members", "clanMembers", ClanMembersPage(shell, *clan)},
                                {"Requests", "requestsTab", ClanRequestsPage(shell, *clan)},
                                {"Manage", "clanManage", ClanManagePage(shell, *clan)},
                                {"Other clans", "otherClans", OtherClansPage(clan)}})
                              .Bind(ui.mainTabManager);
    // TabButton names a button after its tab with " Tab" added, so renaming the "Requests" tab
    // means changing this string as well.
    tabs.Part("Requests Tab").Children(ClanRequestMarker(*clan));
    const Ui::Node loading = Panel(LoadingState("clanLoading").Grow()).Bind(ui.mainPanelsLoading);
    const Ui::Node title =
        TitleBar(BackButton().OnClick(clan, &ClanManager::CloseClanPanel), "clan").Shadowed().Width(336);
    // An empty place at the bottom left, as wide as the title above it. Other code can find it by
    // its name and put content there.
    const Ui::Node belowFlag =
        Stack().Named(BelowClanFlag).Size(336, Theme::ControlHeight).Anchor(At::BottomLeft, Vec2(Theme::Margin));
    // The pages and the loading panel share one area at the right edge. The tabs start faded,
    // while the loading panel does not.
    return Stack(title.Anchor(At::TopLeft, Vec2(Theme::Margin)), belowFlag,
                 Stack(tabs.Faded().Bind(ui.mainPanelsCanvasGroup), loading)
                     .Width(FaceWidth)
                     .Dock(Side::Right)
                     .Margin({0, Theme::Margin, Theme::Margin, Theme::Margin}))
        .Faded()
        .Bind(ui.SquadMainCanvasGroup);
}

// The handler is on the manager's entity, outside the window that it controls. It has to exist
// first, because PopupDialog writes the popup into its mainGroup. Escape does the same as the back
// button.
Ui::Node LoadErrorWindow(const Ref<ClanManager>& clan) {
    const Ref<Clan::ClanErrorHandlerUI> error = clan->GetEntity().Add<Clan::ClanErrorHandlerUI>();
    clan->errorHandlerUI = error;
    error->clanManager = clan;
    return PopupDialog("Clan load error", error->mainGroup)
        .Children(
            Value().Title().Bind(error->errorTitle), Value().Muted().Wrapped().Bind(error->errorInfo),
            ButtonRow(Button("back")
                          .Sound(SoundType::Negative)
                          .Shortcut(Key::Escape)
                          .OnClick(error, &Clan::ClanErrorHandlerUI::OnClickBackButton),
                      Button("tryAgain").Primary().OnClick(error, &Clan::ClanErrorHandlerUI::OnClickTryAgainButton)));
}

}  // namespace

void BuildClan(const MenuShell& shell) {
    const auto clan = shell.AddManager<ClanManager>("Clan Manager");
    clan->mainManager = shell.menu;
    // The scenes are indexed by the MenuScene value, and `at` throws if the clan's scene is not in
    // the list. Inactive entities are searched too, so the flag is found even while its scene is
    // switched off.
    clan->menuClanFlag3D = shell.menu->menuScenes.at(static_cast<std::size_t>(GameManagement::MenuScene::Clan))
                               ->GetInChildren<Clan::ClanFlag3D>(Inactive::Include);
    // C++ does not fix which of the two faces is built first, so neither may rely on something
    // that the other sets up.
    shell.AddPanel(Stack(NoClanFace(shell, clan), ClanFace(shell, clan)),
                   {.panelName = Panels::Clan, .scene = GameManagement::MenuScene::Clan});
    shell.windows.Children(ClanBadgeWindow(*clan), LoadErrorWindow(clan));
    const Ui::Node alert = Dot(16, Theme::Negative).Named("Clan alert").Hidden();
    // Reads clan->requests, so it must stay after the faces, which include the requests page. The
    // alert dot starts hidden and is handed to the requests behaviour.
    shell.entries.Children(MenuButton("clan", "shield-outline")
                               .Children(alert.Bind(clan->requests->inviteRequestNotification))
                               .OnClick(clan, &ClanManager::OpenClanPanel));
}

}  // namespace Content
