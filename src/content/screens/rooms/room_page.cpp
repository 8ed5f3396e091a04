/*
 * Builds the page of a single room, which serves both for setting up a new room and for the room
 * once it exists. Widgets that belong to just one of these modes are bound to the panel's
 * setupParts or roomParts, so RoomPanel can switch them as groups. The option tabs work on one
 * shared RoomOptionsView, while the side column holds the players, the chat and the main action.
 * The panel's options, players and invitations must be set before RoomPage is called, because the
 * builders use them at once.
 */
#include "content/screens/menu/menu_shell.h"
#include "content/screens/rooms/room_pages.h"
#include "content/screens/social/chat_ticker.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/rooms/room_invite_panel.h"
#include "game/menu/rooms/room_options_view.h"
#include "game/menu/rooms/room_players.h"
#include "rules/room_keys.h"

namespace Content::Rooms {

using namespace Kestrum::Networking;
using Options = Ref<RoomOptionsView>;

namespace {

// Used for the side column and for the name field at the right end of the title, so that their
// edges line up.
constexpr float SideWidth = 440;
// Shared by the wide choices of the general and world tabs, so that their controls form one
// column.
constexpr float OptionWidth = 400;

/// Connects a widget with the room setting that it changes, and names it after that setting.
Ui::Node Live(const Options& options, const char* settingName, const Ui::Node& widget) {
    // The lambda keeps the pointer and not a copy of the text, so the name must outlive the
    // widget; the string literals passed here do. A change of the "Weather" switch, for example,
    // calls OnRuntimeChangeRoomSettings("Weather").
    return widget.Named(settingName).OnChange(options, [options, settingName] {
        options->OnRuntimeChangeRoomSettings(settingName);
    });
}

// The map has its own change handler and does not go through Live. The divider floats, so it lies
// along the bottom edge without taking a place in the row.
Ui::Node MapChoice(const Options& options) {
    return Row(
        {.gap = Theme::WideGap, .padding = Ui::Edges(0, 0, 0, Theme::Gap)},
        Photo().Size(216, 120).Bind(options->mapImage),
        Column({.gap = 2}, Value().Heading().Bind(options->mapNameText), Label("sandbox").Caption()).Grow(),
        Stepper().Named("Map").Bind(options->mapSelector).OnChange(options, &RoomOptionsView::OnChangeSandboxMap),
        Divider().Floating().Dock(Side::Bottom));
}

Ui::Node GeneralTab(const Options& options) {
    const Ui::Node size = Segmented({Raw("4"), Raw("6"), Raw("8"), Raw("10"), Raw("12")}, 1);
    // The enumerator stands where the other choices pass a number, so the order of these labels
    // has to follow the values of RoomVisibility.
    const Ui::Node visibility =
        Segmented({"visibilityPrivate", "visibilityFriends", "visibilityPublic"}, RoomVisibility::Everyone);
    // Room size and voice are bound without Live, so changing them does not call
    // OnRuntimeChangeRoomSettings from here; visibility and friendly fire do.
    return Column({.gap = 0}, MapChoice(options),
                  SettingRow("roomSize", size.Width(OptionWidth).Bind(options->maxPlayerUI)),
                  SettingRow("optionVisibility",
                             Live(options, "Visibility", visibility).Width(OptionWidth).Bind(options->visibiltyUI)),
                  SettingRow("quickPlayVoice", OnOff().Named("Room voice").Bind(options->voiceChatUI)),
                  SettingRow("roomFriendlyFire", Live(options, "FriendlyFire", OnOff()).Bind(options->friendlyFireUI)));
}

// The names given to Live are the keys by which RoomOptionsView learns what changed. Renaming one
// here alone would break that link without a compile error.
Ui::Node WorldTab(const Options& options) {
    const Ui::Node startTime = Stepper({Raw("05:00"), Raw("07:00"), Raw("12:00"), Raw("19:00"), Raw("00:00")}, 1);
    const Ui::Node dayLength = Segmented({"roomDay15", "roomDay20", "roomDay30"}, 1);
    const Ui::Node startWeather = Stepper({"w_sunny", "w_partlyCloudy", "w_overcast"});
    return Column(
        {.gap = 0},
        SettingRow("roomStartTime",
                   Live(options, "StartTime", startTime).Width(OptionWidth).Bind(options->startTimeHSelection)),
        SettingRow("roomTimeProgress", Live(options, "TimeProgress", OnOff(true)).Bind(options->timeProgressUI)),
        SettingRow("roomDayLength",
                   Live(options, "TimeProgressSpeed", dayLength).Width(OptionWidth).Bind(options->timeSpeedUI)),
        SettingRow("roomStartWeather",
                   Live(options, "StartWeather", startWeather).Width(OptionWidth).Bind(options->weatherHSelection)),
        SettingRow("roomWeather", Live(options, "Weather", OnOff(true)).Bind(options->weatherUI)));
}

Ui::Node TasksTab(const Options& options) {
    // The position in this list is the type number given to GetTaskIcon: 0 for area, 1 for
    // residential and 2 for patrol. Reordering the entries changes which icon each one gets.
    const std::vector<Words> types = {"roomTaskArea", "roomTaskResidential", "roomTaskPatrol"};
    const Ui::Node list = CheckList(types);
    // std::ssize gives a signed size, so the comparison with the int counter does not mix signed
    // and unsigned values.
    for (int type = 0; type < std::ssize(types); ++type) {
        // Finds the entry by its label text and extends it in place. The description's key is that
        // text plus "Info", so "roomTaskPatrol" also needs a text under "roomTaskPatrolInfo".
        list.Part(types[type].text)
            .Height(88)
            .Children(Label(types[type].text + "Info").Muted(),
                      PictureBox(Kestrum::Morvask2::DynamicIcons::Instance()->GetTaskIcon(type, -1))
                          .Size(40)
                          .Tint(Theme::Accent),
                      Divider().Floating().Dock(Side::Bottom));
    }
    // The whole list counts as one setting: ticking any entry reports "Tasks", not the entry that
    // changed.
    return Column(Paragraph("roomTasksInfo"), Live(options, "Tasks", list).Bind(options->taskSelectionUI));
}

Template PlayerRow() {
    return NodeTemplate("Member", [](const Ui::Node& root) {
        const Ref<PlayerListEntry> row = root.Add<PlayerListEntry>();
        // The star and its caption are bound as one node, so they appear and disappear together on
        // the commander's row.
        const Ui::Node commander =
            Column({.gap = 0, .align = Align::Center}, Icon("star", Theme::HeadingText).Tint(Theme::Accent),
                   Label("roomCommander").Caption().Tint(Theme::Accent));
        // The rank picture and the level have fixed widths, and the name block starts from width
        // zero, so the names of all players begin at the same place however long they are.
        root.Children(ListRow({.gap = Theme::Gap})
                          .MinHeight(64)
                          .Padding({12, 4})
                          .Background(Theme::Raised)
                          .Children(PictureBox().Size(36).Bind(row->plate.rankImage),
                                    Value().Strong().Width(32).Bind(row->plate.levelTxt),
                                    NameAndDetail(Value().Literal().Bind(row->plate.usernameTxt),
                                                  Value().Literal().Bind(row->plate.clanTxt))
                                        .Width(0),
                                    commander.Bind(row->commanderArea)));
    });
}

Ui::Node PlayersPanel(const Ref<RoomPanel>& panel) {
    // Dereferences the panel's player list, so the Ref must already be set when the page is built.
    RoomPlayerList& players = *panel->players;
    players.playerListEntry = PlayerRow();
    // Inviting belongs to an existing room, so the button is one of the roomParts. The message
    // below belongs to the setupParts and fills the empty list until then.
    const Ui::Node invite = Button("roomInvite", "account-plus")
                                .Compact()
                                .Bind(panel->roomParts)
                                .OnClick(panel->invitations, &RoomInvitePanel::OpenInviteFriendPanelRequest);
    // The header row has a fixed height, so it does not shrink when the invite button is hidden.
    return Panel({.padding = Theme::WideGap},
                 Row(Value().Heading().Grow().Bind(players.playerCountText), invite).Height(Theme::ListControlHeight),
                 Stack(ScrollList().BindContent(players.playersContentList),
                       EmptyState("roomSetupInfo", "account-multiple").Bind(panel->setupParts))
                     .Grow());
}

/// The main button. There are three, and the panel's mode decides which one shows.
Ui::Node MainAction(const Ref<RoomPanel>& panel) {
    // Shared by the three variants and their Stack, so the column above does not move when one
    // replaces another.
    constexpr float Height = 72;
    const Ui::Node create = Row(Chip(RoomCardIcon, Theme::Friend).Size(112, Height).Bind(panel->roomCardText),
                                Button("createOperation")
                                    .Primary()
                                    .Heading()
                                    .Height(Height)
                                    .Grow()
                                    .Sound(SoundType::MainSelect)
                                    .OnClick(panel, &RoomPanel::OnClickCreate));
    const Ui::Node start = Button("startGame")
                               .Primary()
                               .Title()
                               .Height(Height)
                               .Sound(SoundType::MainSelect)
                               .OnClick(panel, &RoomPanel::OnStartGameButtonClicked);
    // Takes the place of the start button for players who wait for the commander. It has no click
    // handler.
    const Ui::Node waiting =
        Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0), .justify = Align::Center},
            Spinner(Theme::IconSize), Label("roomAwaitCommander").Muted())
            .Background(Theme::Panel)
            .Border(Theme::Line);
    // Creating is switched with the other setupParts, while starting and waiting have fields of
    // their own, because both occur in an existing room and the panel has to choose between them.
    return Stack(create.Bind(panel->setupParts), start.Bind(panel->startButton), waiting.Bind(panel->awaitComText))
        .Height(Height);
}

// The list, the loading state and the message for an empty list share one area of fixed height, so
// the dialog does not change size as friends are loaded.
Ui::Node InviteDialog(const Ref<RoomInvitePanel>& invitations) {
    return Dialog(720)
        .Named("Invite window")
        .Children(
            DialogTitle("roomInviteTitle")
                .Children(CloseButton().OnClick(invitations, &RoomInvitePanel::CloseInvitePanel)),
            Stack(ScrollList().BindContent(invitations->listContent), LoadingState().Bind(invitations->loadingPanel),
                  EmptyState("roomNoFriends", "account-multiple").Bind(invitations->listEmptyInfo))
                .Height(400))
        .Faded()
        .Bind(invitations->canvasGroup);
}

}  // namespace

Ui::Node RoomPage(const Ref<RoomPanel>& panel) {
    // Holds the titles of both modes. During setup it shows a heading and an editable name; in a
    // room it shows the name as plain text and the id. Where Bind gets two fields, the first is
    // for the widget itself and the second is the group that it is switched with. The length limit
    // comes from the shared room rules, so the field follows them if they change.
    const Ui::Node title = Row({.gap = Theme::WideGap}, BackButton().OnClick(panel, &RoomPanel::OnClickBack),
                               Label("newOperation").Title().Grow().Bind(panel->setupParts),
                               TextField("roomName", "pencil")
                                   .Limit(Rules::RoomKeys::LongestRoomTitle)
                                   .Width(SideWidth)
                                   .Bind(panel->operationNameInput, panel->setupParts),
                               Value()
                                   .Strong()
                                   .FontSize(Theme::TitleText)
                                   .Literal()
                                   .Width(0)
                                   .Grow()
                                   .Bind(panel->operationNameText, panel->roomParts),
                               Chip("key", Theme::Muted).Width(184).Bind(panel->roomIdText, panel->roomParts))
                               .Height(Theme::ControlHeight);
    // The three tabs receive the same RoomOptionsView, so a setting can move to another tab
    // without any change to its binding or handler.
    const Ui::Node tabs = Tabs({{"Room general", "roomTabGeneral", GeneralTab(panel->options)},
                                {"Room world", "roomTabWorld", WorldTab(panel->options)},
                                {"Room tasks", "roomTabTasks", TasksTab(panel->options)}})
                              .Bind(panel->operationRoomTabManager);
    // Only the player list grows, so it takes over the space of the chat while that is hidden
    // during setup.
    const Ui::Node side = Column({.gap = Theme::WideGap}, PlayersPanel(panel).Grow(),
                                 ChatTicker(Kestrum::ChatRequestFrom::Room).Bind(panel->roomParts), MainAction(panel));
    // The dialog is stacked over the page and not placed inside it, so it can cover the title and
    // does not take part in the page's layout.
    return Stack(Page(title,
                      Row({.gap = Theme::WideGap, .align = Align::Stretch}, tabs.Width(0).Grow(), side.Width(SideWidth))
                          .Grow()),
                 InviteDialog(panel->invitations))
        .Named("Room panel");
}

}  // namespace Content::Rooms
