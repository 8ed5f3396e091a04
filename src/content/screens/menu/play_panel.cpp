/*
 * Builds the way into a match: the play corner in the lobby, the page behind it, and the windows
 * for options, search and region. All of it hangs on one MatchmakingManager, which BuildPlayPanel
 * creates and hands to each builder. The builders store their widgets in its fields and send the
 * clicks to its methods, so the state is kept in the manager and not here. The list of modes in
 * MapsAndModes must be loaded before the call, because the options window makes its columns from
 * it.
 */
#include "content/photographs/banners.h"
#include "content/screens/friend_rows.h"
#include "content/screens/menu/lobby.h"
#include "game/menu/rooms/fr_play_selector_list_user.h"
#include "game/menu/rooms/matchmaking_manager.h"
#include "game/services/rooms/maps_and_modes.h"
#include "game/services/settings/network_regions.h"

namespace Content {

using namespace Kestrum::Morvask2;
using GameManagement::MatchmakingManager;
using GameManagement::MatchmakingMapEntry;
using Manager = Ref<MatchmakingManager>;

namespace {

// Equal to the width of the lobby's banners. The play corner and the news column have the same
// right margin, so their edges line up only while both widths agree.
constexpr float SideWidth = 336;
// The width is used for the confirm button of the options window as well.
constexpr Vec2 MapCardSize{248, 248};

/// Shows the current choice for quick play, and opens the options.
Ui::Node ChoiceButton(const Manager& manager, std::string name) {
    // Made twice, for the lobby and for the play page, which is why the name is a parameter. Both
    // texts go into choiceViews.names, as does the one in the searching window, so the three can
    // show the same choice.
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0)},
               Icon("map", Theme::HeadingText).Muted(),
               Value().Strong().Capitals().Grow().Aligned(Align::Stretch).Bind(manager->choiceViews.names),
               Icon("chevron-right", Theme::HeadingText).Muted())
        .Named(std::move(name))
        .Height(Theme::ControlHeight)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Sound(SoundType::SubSelect)
        .OnClick(manager, &MatchmakingManager::OnClickQuickPlayOptions);
}

Ui::Node PlayCorner(const Manager& manager) {
    return Column(ChoiceButton(manager, "Lobby choice"), Button("play")
                                                             .Primary()
                                                             .Hero()
                                                             .Height(96)
                                                             .Sound(SoundType::MainSelect)
                                                             .OnClick(manager, &MatchmakingManager::PlayButtonOnClick))
        .Width(SideWidth)
        .Anchor(At::BottomRight, Vec2(Theme::Margin));
}

/// A picture above some text. Further children are added below.
Ui::Node WayCard(const Ui::Node& photo, const Words& title, const Words& info) {
    // The text has a fixed height and the photo takes the rest: in a card 600 high the photo gets
    // 336. So the pictures of two cards side by side end at the same level, however long their
    // texts are.
    const Ui::Node text = Column({.gap = Theme::Gap, .padding = Theme::WideGap}, Label(title).Title(),
                                 Paragraph(info).FontSize(Theme::SmallText), Spacer())
                              .Height(264);
    // A width of 0 with Grow lets the cards share the row equally, whatever they contain. WithSlot
    // sends later children into the text column, where the spacer pushes them to the bottom.
    return Panel({.gap = 0, .padding = 0}, photo.Radius(0).Height(0).Grow(), text)
        .Clipped(Theme::Radius)
        .Width(0)
        .Grow()
        .WithSlot(text);
}

Ui::Node FriendsCard(const Manager& manager) {
    MatchmakingManager::FriendArea& friends = manager->friends;
    // The callback stays in the manager after this function has returned, so it holds the manager
    // by value and not by reference. The template is made once, together with the callback, and
    // each call creates one row from it in the given list.
    friends.addRow = [manager, row = PlaySelectorRowTemplate()](Entity& list, const FriendsData& person) {
        Instantiate(row, {.parent = list}).Get<Social::FR_PlaySelectorListUser>()->SetFriend(manager, person);
    };
    // The list and its three states share one place. Loading, empty and error start hidden, and
    // each is bound to its own field so that the manager can switch them.
    return Panel({.padding = Theme::WideGap},
                 Row(Label("friendsPlaying").Heading().Grow(),
                     IconButton("refresh")
                         .Size(Theme::ListControlHeight)
                         .Bind(friends.friendsRefreshButton)
                         .OnClick(manager, &MatchmakingManager::OnClickFriendsRefresh)),
                 Stack(ScrollList().BindContent(friends.friendsListTransform),
                       LoadingState().Hidden().Bind(friends.friendListLoading),
                       EmptyState("noFriendsPlaying", "account-multiple").Hidden().Bind(friends.friendListNoOne),
                       FailedState("friendsPlayingError").Hidden().Bind(friends.friendListError))
                     .Grow())
        .Width(SideWidth);
}

Ui::Node PlayPage(const Manager& manager) {
    const Ui::Node title =
        TitleBar(BackButton().OnClick(manager, &MatchmakingManager::ClosePlaySelection), "play")
            .Children(Label("playersOnline").Muted(),
                      Value().Strong().FontSize(Theme::HeadingText).Bind(manager->regions.currentCloudActivePlayerText),
                      Button(Raw(), "earth")
                          .Named("Region")
                          .Width(SideWidth)
                          .Bind(manager->regions.currentCloudRegionText)
                          .OnClick(manager, &MatchmakingManager::OnClickChangeRegion));
    // The picture is bound to choiceViews, so it can follow the chosen map. The card for rooms has
    // a fixed picture instead.
    const Ui::Node quickPlay = WayCard(Photo().Bind(manager->choiceViews.pictures), "quickPlay", "quickPlayInfo")
                                   .Children(ChoiceButton(manager, "Quick play options"),
                                             Button("findMatch")
                                                 .Primary()
                                                 .Sound(SoundType::MainSelect)
                                                 .OnClick(manager, &MatchmakingManager::OnClickQuickPlayButton));
    const Ui::Node rooms = WayCard(Photo(Ui::Picture::Of(BannerPicture(Banner::Squad))), "playRooms", "playRoomsInfo")
                               .Children(Button("browseRooms")
                                             .Sound(SoundType::MainSelect)
                                             .OnClick(manager, &MatchmakingManager::OnClickRoomsButton));
    // The backdrop is the first child and so lies behind the title and the cards. The page is
    // bound as playSelection, through which the manager opens and closes it.
    return Page(ChartBackdrop(), title,
                Row({.gap = Theme::WideGap, .align = Align::Stretch}, quickPlay, rooms, FriendsCard(manager)).Grow())
        .Named("Play panel")
        .Background(Theme::Ink)
        .PanelAnimator()
        .Bind(manager->playSelection);
}

Template MapEntryTemplate() {
    return NodeTemplate("Map", [](const Ui::Node& root) {
        const Ref<MatchmakingMapEntry> entry = root.Add<MatchmakingMapEntry>();
        // The photo takes 136 of the 248, which leaves 112 for the name, the text, the padding and
        // one gap. A longer text has to fit in there, as the card does not grow.
        root.Size(MapCardSize.x, MapCardSize.y)
            .Background(Theme::Raised)
            .Border(Theme::Line)
            .Sound(SoundType::ChooseOption)
            .OnClick(entry, &MatchmakingMapEntry::OnClick)
            .Children(
                Column({.gap = Theme::Gap, .padding = Theme::Gap}, Photo().Height(136).Bind(entry->image),
                       Column({.gap = 2, .padding = Ui::Edges(Theme::Gap, 0)}, Value().Heading().Bind(entry->nameText),
                              Value().Caption().Wrapped().Grow().Bind(entry->infoText))
                           .Grow()),
                Highlight().Bind(entry->selectedHighlight));
    });
}

Ui::Node OptionsWindow(const Manager& manager) {
    const Ui::Node modes = Row({.gap = Theme::Margin, .align = Align::Start});
    // Makes one column for each mode, in the order of the list. The rows are bound to
    // mapListContents in that same order, so the row at index 2 belongs to the third mode. With no
    // modes the window has no columns.
    for (const GameCore::ModInfoData& mode : GameCore::MapsAndModes::Instance()->Mods) {
        modes.Children(Column(Label(mode.nameRef).Strong().Capitals().Muted(), Row().Bind(manager->mapListContents)));
    }
    // No map cards are made here. The manager gets the template and the rows, and can fill them
    // itself.
    manager->mapEntryPrefab = MapEntryTemplate();
    // Escape does the same as the confirm button, so leaving the window with the key also confirms
    // the options. The voice switch reports each change at once, without waiting for that.
    return PopupDialog("Quick play window", manager->optionsWindowCanvasGroup, Ui::Fit)
        .Children(Label("chooseMap").Title(), modes,
                  Row({.gap = Theme::WideGap}, Icon("microphone").Muted(), Label("quickPlayVoice"),
                      OnOff()
                          .Named("Voice")
                          .Bind(manager->voiceSupportSelection)
                          .OnChange(manager, &MatchmakingManager::OnChangeMatchmakingOptions),
                      Spacer(),
                      Button("confirm")
                          .Primary()
                          .Width(MapCardSize.x)
                          .Shortcut(Key::Escape)
                          .OnClick(manager, &MatchmakingManager::ConfirmOptionsOnClick)));
}

Ui::Node SearchingWindow(const Manager& manager) {
    // The fixed width of the time keeps the spinner still while the digits change, since the row
    // is centred. Here Escape cancels the search.
    return PopupDialog("Searching window", manager->searchingPanel)
        .Children(Label("findingMatch").Title().Centered(), Value().Muted().Centered().Bind(manager->choiceViews.names),
                  Row({.gap = Theme::Margin, .justify = Align::Center}, Spinner(),
                      Value("00:00").Hero().Width(120).Bind(manager->searchTimeText)),
                  Button("cancel")
                      .Sound(SoundType::Negative)
                      .Shortcut(Key::Escape)
                      .OnClick(manager, &MatchmakingManager::OnClickCancelQuickPlay));
}

Ui::Node RegionWindow(const Manager& manager) {
    const Ui::Node grid = Grid({.columns = 3, .height = Theme::ControlHeight});
    // One index serves for both the name and the click, and the tiles are bound to regionsButtons
    // in the same order. The order must therefore stay that of NetworkRegions. With three columns,
    // the tile at index 4 is the second one in the second row.
    for (int index = 0; index < NetworkRegions::RegionCount; ++index) {
        grid.Children(ChoiceTile(std::string(NetworkRegions::NameKey(index)))
                          .BindPart("Highlight", manager->regions.regionsButtons)
                          .OnClick(manager, &MatchmakingManager::OnClickRegionButton, index));
    }
    // The close button calls the same method as the region button on the play page, so that one
    // method serves to open and to close this window.
    return PopupDialog("Region window", manager->regions.selectRegionsPanel, 760)
        .Children(DialogTitle("changeRegion")
                      .Children(CloseButton().OnClick(manager, &MatchmakingManager::OnClickChangeRegion)),
                  Paragraph("changeRegionInfo"), grid);
}

}  // namespace

void BuildPlayPanel(const MenuShell& shell) {
    const Manager manager = shell.AddManager<MatchmakingManager>("Matchmaking Manager");
    manager->mainManager = shell.menu;
    // The page comes after the corner and so covers it when open. It also covers what the lobby
    // already holds, but a node added to the lobby later would lie over the page.
    shell.lobby.Children(PlayCorner(manager), PlayPage(manager));
    // Windows go into the shell's own layer and not into the lobby, so they also lie over the top
    // bar.
    shell.windows.Children(OptionsWindow(manager), SearchingWindow(manager), RegionWindow(manager));
}

}  // namespace Content
