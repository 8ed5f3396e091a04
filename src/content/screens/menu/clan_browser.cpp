/*
 * Builds the clan browser: a search bar above two views in one shared place, recommended clans and
 * search results, with the results hidden at first. The functions here only lay out nodes and tie
 * them, through Bind and the event calls, to fields and handlers of the game's components, which
 * do the loading and switching. ClanBrowserLayout creates the browser and its bar, List builds one
 * view, and InfoPanel the details beside its rows. The optional touchBlock is handed down this
 * chain and decides in InfoPanel whether joining is offered.
 */
#include "game/menu/clan/clan_browser.h"

#include "content/screens/clan_badge.h"
#include "content/screens/menu/clan.h"
#include "game/menu/clan/clan_entry.h"
#include "game/menu/clan/clan_join_options.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/squad_info_panel.h"
#include "game/services/character/squad_badge_ui.h"
#include "rules/clan_limits.h"

namespace Content {

using namespace Kestrum::Morvask2;
using Clan::ClanBrowser;
using Clan::ClanJoinOptions;
using Clan::SquadInfoPanel;

namespace {

// Fixed, so that the rows, which grow, take whatever width the details leave them.
constexpr float InfoWidth = 376;

// Each row that is built gets its own ClanEntry, whose fields are bound here. The click belongs to
// the root of the row, so a press anywhere on it selects the clan.
Template ClanRow() {
    return NodeTemplate("Clan", [](const Ui::Node& root) {
        const Ref<Clan::ClanEntry> row = root.Add<Clan::ClanEntry>();
        const Ui::Node details = Row({.gap = Theme::WideGap}, IconLabel("account-multiple").Bind(row->memberCountText),
                                     Row({.gap = 4}, PictureBox().Size(Theme::HeadingText).Bind(row->requestRankImage),
                                         Value().Strong().Bind(row->requestLevelText)),
                                     Value().Muted().RightAligned().Grow().Bind(row->applicationTypeText));
        root.Children(ListRow()
                          .Background(Theme::Raised)
                          .Children(ClanBadge(56).Bind(row->badge),
                                    Column({.gap = 4}, Value().Strong().Literal().Bind(row->nameText), details).Grow()),
                      Highlight().Bind(row->selectHiglight))
            .Sound(SoundType::SubSelect)
            .OnClick(row, &Clan::ClanEntry::OnClick);
    });
}

// One line of status that takes the place of a button. It starts hidden, so the caller has to bind
// it to a field through which it can be shown.
Ui::Node State(const char* key, std::string icon, Color color) {
    return Row(Icon(std::move(icon)).Tint(color), Label(key).Grow()).Height(Theme::ControlHeight).Hidden();
}

// Stacks three alternatives by how a clan takes members: 0 open, 1 by request, 2 closed or full.
// As each is hidden at first, the area stays blank until one is revealed. The options are also
// stored in the panel, which is how the panel reaches them.
Ui::Node JoinArea(Clan::ClanManager& clan, const Ref<Entity>& touchBlock, SquadInfoPanel& panel) {
    const Ui::Node area = Stack();
    const Ref<ClanJoinOptions> options = area.Add<ClanJoinOptions>();
    panel.joinOptions = options;
    options->clanManager = clan;
    options->touchBlock = touchBlock;
    const Ui::Node open = Row(
        {.gap = Theme::WideGap},
        Row({.gap = 4}, Label("clanMinimumRank").Caption(),
            PictureBox().Size(Theme::IconSize).Bind(options->levelImage), Value().Strong().Bind(options->minLevelText)),
        Button("joinClan").Primary().Grow().OnClick(options, &ClanJoinOptions::OnClickJoinButton));
    const Ui::Node byRequest = Stack(Button("askToJoin")
                                         .Primary()
                                         .Hidden()
                                         .Bind(options->request)
                                         .OnClick(options, &ClanJoinOptions::OnClickRequestButton),
                                     State("joinPending", "clock", Theme::Accent).Bind(options->pending),
                                     State("clanInvitesYou", "email", Theme::Friend).Bind(options->alreadySent));
    // Two levels of hiding apply here: for "clanFull" to be seen, both applicationStates[2] and
    // options->clanFull must be shown. The same goes for the two status lines in `byRequest`.
    const Ui::Node shut = Stack(State("clanClosed", "lock", Theme::Muted).Bind(options->clanClosed),
                                State("clanFull", "account-multiple", Theme::Muted).Bind(options->clanFull));
    return area.Height(Theme::ControlHeight)
        .Children(open.Hidden().Bind(options->applicationStates[0]),
                  byRequest.Hidden().Bind(options->applicationStates[1]),
                  shut.Hidden().Bind(options->applicationStates[2]));
}

// Fills `field` with the new panel, so that the list which owns the field can reach its details.
Ui::Node InfoPanel(Clan::ClanManager& clan, const Ref<Entity>& touchBlock, Ref<SquadInfoPanel>& field) {
    const Ui::Node root = Stack().Background(Theme::Raised).Border(Theme::Line).Width(InfoWidth);
    const Ref<SquadInfoPanel> panel = root.Add<SquadInfoPanel>();
    field = panel;
    const Ui::Node head = Row(
        {.gap = Theme::WideGap}, ClanBadge(96).Bind(panel->badge),
        Column({.gap = 4}, Value().Strong().FontSize(Theme::HeadingText).Literal().Tint(Theme::Accent).Bind(panel->tag),
               Value().Strong().FontSize(Theme::HeadingText).Literal().Bind(panel->name))
            .Grow());
    // The zero width with Grow gives the leader's name the space left between crown and flag,
    // instead of letting a long name push the flag out.
    const Ui::Node leader =
        Row(Icon("crown").Tint(Theme::Accent), Value().Literal().Width(0).Grow().Bind(panel->leader),
            Photo().Size(40, 28).Bind(panel->region));
    const Ui::Node figures = Row(IconLabel("account-multiple").Bind(panel->memberCount), Spacer(),
                                 Label("clanSince").Caption(), Value().Strong().Bind(panel->createDate));
    const Ui::Node content = Column({.gap = 12, .padding = Theme::WideGap}, head, leader, figures, Divider(),
                                    ScrollList().Children(Value().Wrapped().Literal().Bind(panel->despriction)));
    // Without a touchBlock there is no JoinArea, and panel->joinOptions is not set here. With one,
    // the area is appended below the scrolling description.
    if (touchBlock) {
        content.Children(JoinArea(clan, touchBlock, *panel));
    }
    // The spinner is a sibling of the content, not a child, so fading the content through
    // panelGroup does not fade the spinner too.
    return root.Children(content.Faded().Bind(panel->panelGroup), Spinner().Anchor(At::Center).Bind(panel->loading));
}

// Rows, loading state and empty message lie in one stack, so they replace each other without
// moving the details. list.main is the whole view, so hiding it takes the rows and their details
// away together.
Ui::Node List(Clan::ClanManager& clan, const Ref<Entity>& touchBlock, ClanBrowser::SearchList& list) {
    const Ui::Node rows =
        Stack(ScrollList().BindContent(list.listTransform).Bind(list.list), LoadingState().Bind(list.loading),
              EmptyState(Raw(), "shield-outline").Hidden().Bind(list.info, list.infoText));
    return Row({.gap = Theme::WideGap, .align = Align::Stretch}, rows.Grow(),
               InfoPanel(clan, touchBlock, list.infoPanel))
        .Bind(list.main);
}

}  // namespace

// Both views get the same touchBlock, but each builds its own panel and, if joining is possible,
// its own ClanJoinOptions.
Ui::Node ClanBrowserLayout(Clan::ClanManager& clan, Ref<ClanBrowser>& field, Ref<Entity> touchBlock) {
    const Ui::Node root = Column({.gap = Theme::WideGap});
    const Ref<ClanBrowser> browser = root.Add<ClanBrowser>();
    field = browser;
    browser->clanManager = clan;
    browser->entryTemplate = ClanRow();
    const Ui::Node search = TextField("clanSearchHint", "magnify")
                                .Limit(Clan::LongestName)
                                .Grow()
                                .Bind(browser->searchInputfield)
                                .OnChange(browser, &ClanBrowser::OnChangeClanSearchInputfield)
                                .OnSubmit(browser, &ClanBrowser::OnClickSearchSquadButton);
    // Search and cancel share one slot of fixed size, so the text field keeps its width when
    // searchState swaps them. Submitting the text field calls the same handler as the search
    // button.
    const Ui::Node buttons =
        Stack(Button("search").Bind(browser->searchState[0]).OnClick(browser, &ClanBrowser::OnClickSearchSquadButton),
              Button("cancel")
                  .Hidden()
                  .Sound(SoundType::Negative)
                  .Bind(browser->searchState[1])
                  .OnClick(browser, &ClanBrowser::OnClickCancelSearchClanButton))
            .Size(176, Theme::ControlHeight);
    const Ui::Node refresh =
        IconButton("refresh").Bind(browser->refreshButton).OnClick(browser, &ClanBrowser::OnClickRefreshButton);
    return Column(
        {.gap = Theme::WideGap}, Row({.gap = Theme::Gap}, search, buttons, refresh),
        Stack(List(clan, touchBlock, browser->recommendClans), List(clan, touchBlock, browser->searchClans).Hidden())
            .Grow());
}

}  // namespace Content
