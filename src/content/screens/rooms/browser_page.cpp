/*
 * Builds the room browser: a title bar with the filter, join and create controls, the list of
 * rooms, and a filter panel beside it. RoomBrowser owns the behaviour; this code gives it the row
 * template, the widgets it works with and the two animator states that show or hide the filters.
 * Each row carries its own RoomListEntry, which holds the row's fields and handles its join
 * button. The browser's roomPanel must be set before BrowserPage is called, since the create
 * button is connected to it there.
 */
#include "content/screens/rooms/room_pages.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/services/rooms/maps_and_modes.h"

namespace Content::Rooms {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Networking;

namespace {

// An upper limit for typing only: a shorter id can still be submitted, and the field does not
// check its length.
constexpr int RoomIdDigits = 6;

/// Keeps the space of an icon while the icon is hidden, so that the columns of the rows line up.
Ui::Node SignSlot(const Ui::Node& sign) {
    return Stack(sign).Size(Theme::IconSize);
}

// Width zero with Grow makes the block take just the space that the other columns leave, so long
// texts cannot push those columns aside.
Ui::Node RoomWords(RoomListEntry& row) {
    // The name is capped instead of growing, so the friend icon stays right behind it.
    constexpr float WidestName = 360;
    // A function and not a shared node, because the line needs two separate dots.
    const auto dot = [] { return Label(Raw("·")).Caption(); };
    return Column(
               {.gap = 2},
               Row(Value().Strong().FontSize(Theme::HeadingText).Literal().MaxWidth(WidestName).Bind(row.RoomNameText),
                   Icon("account-star", Theme::HeadingText).Tint(Theme::Friend).Bind(row.friendIcon)),
               Row({.gap = 6}, Value().Caption().Bind(row.mapText), dot(), Value().Caption().Bind(row.roomIdText),
                   dot(), Value().Caption().Literal().Width(0).Grow().Bind(row.creatorText)))
        .Width(0)
        .Grow();
}

/// The kinds of task in a room, and below them its mode.
Ui::Node RoomKind(RoomListEntry& row) {
    // The fixed height keeps the mode text in place even while all the task icons are hidden.
    const Ui::Node tasks = Row({.gap = 4, .justify = Align::Center}).Height(Theme::HeadingText);
    // One hidden picture is made for each known kind of task, and they are all bound to the same
    // field in the order of taskIcons. That order is the only link between a picture and its kind.
    for (const DynamicIcons::TaskIcon& icon : DynamicIcons::Instance()->taskIcons) {
        tasks.Children(PictureBox(icon.normal).Size(Theme::HeadingText).Tint(Theme::Muted).Hidden().Bind(row.tasks));
    }
    return Column({.gap = 4}, tasks, Value().Caption().Centered().Bind(row.TypeText)).Width(96);
}

Template RoomRow() {
    return NodeTemplate("Room", [](const Ui::Node& root) {
        const Ref<RoomListEntry> row = root.Add<RoomListEntry>();
        // The waiting and playing icons share one slot, so the state of a room stands in the same
        // column whichever of them shows.
        root.Children(
            ListRow({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Gap, Theme::Gap, Theme::WideGap, Theme::Gap)})
                .Children(Photo().Size(128, 72).Bind(row->mapImage), RoomWords(*row), RoomKind(*row),
                          SignSlot(Icon("microphone").Muted().Bind(row->voiceSupportIcon)),
                          SignSlot(Icon("timer-sand").Muted().Bind(row->notStartIcon))
                              .Children(Icon("play-circle").Tint(Theme::Positive).Bind(row->opStartedIcon)),
                          IconLabel("account-multiple").Width(96).Bind(row->RoomPlayersText),
                          Button("roomJoin").OnClick(row, &RoomListEntry::OnClickButton)));
    });
}

Ui::Node FilterPanel(const Ref<RoomBrowser>& browser) {
    // The switches report to one handler without saying which of them changed. The node name comes
    // from the label's text, so "sandbox" gives "sandbox filter".
    const auto filter = [&](const Words& name, std::string icon, Ref<Kestrum::UI::SwitchUI>& field) {
        return Row(
            {.gap = 12}, Icon(std::move(icon), Theme::HeadingText).Muted(), Label(name).Grow().Aligned(Align::Stretch),
            Switch().Named(name.text + " filter").Bind(field).OnChange(browser, &RoomBrowser::FiltersChangeEvent));
    };
    // The positions are fixed: Maps needs at least two entries, and their order must agree with
    // the two switch fields below, or a switch would carry the name of the wrong map.
    const auto& maps = GameCore::MapsAndModes::Instance()->Maps;
    RoomBrowser::Filters& filters = browser->filters;
    return Panel({.padding = Theme::WideGap}, Label("roomFilters").Heading(),
                 filter("sandbox", "target", filters.mod_sandboxSwitch), Divider(),
                 filter(maps[0].nameRef, "map", filters.map_marushaSwitch),
                 filter(maps[1].nameRef, "map", filters.map_orlavaSwitch), Divider(),
                 filter("roomWaiting", "timer-sand", filters.st_notStart),
                 filter("roomPlaying", "play-circle", filters.st_OpStart))
        .Width(272);
}

Ui::Node RoomIdField(const Ref<RoomBrowser>& browser) {
    return TextField("roomId", "magnify")
        .Limit(RoomIdDigits)
        .With<Ui::TextInput>([](Ui::TextInput& field) {
            // Returns the typed character to keep it, or U'\0' to drop it: '7' comes back as '7',
            // while 'a', a space or a minus sign gives U'\0'. Only the ASCII digits pass.
            field.validator = [](std::u32string_view, std::size_t, char32_t typed) {
                return typed >= U'0' && typed <= U'9' ? typed : U'\0';
            };
        })
        .Bind(browser->roomIdInput)
        .OnSubmit(browser, &RoomBrowser::JoinRoomWithID);
}

}  // namespace

Ui::Node BrowserPage(const Ref<RoomBrowser>& browser) {
    constexpr float FilterFadeSeconds = 0.1f;
    browser->roomListEntry = RoomRow();
    const Ui::Node filtersOpen = Highlight();
    const Ui::Node title =
        TitleBar(BackButton().OnClick(browser, &RoomBrowser::ExitOperationPanel), "operations")
            .Children(IconButton("filter-variant")
                          .Named("Filters")
                          .Children(filtersOpen)
                          .OnClick(browser, &RoomBrowser::OperationsFilterButton),
                      Row(RoomIdField(browser),
                          IconButton("arrow-right").Named("Join by id").OnClick(browser, &RoomBrowser::JoinRoomWithID)),
                      Button("createRoom")
                          .Primary()
                          .Width(240)
                          .Sound(SoundType::MainSelect)
                          .OnClick(browser->roomPanel, &RoomPanel::CreateOperationOnClick));
    // The list, the loading state and the empty message share one area. The empty message starts
    // hidden, so it does not show before a search has had a result.
    const Ui::Node list =
        Stack(ScrollList().BindContent(browser->listContent), LoadingState().Bind(browser->loadingOperationsList),
              EmptyState("noRooms", "radar").Hidden().Bind(browser->notFoundOperation));
    const Ui::Node filters = FilterPanel(browser).Hidden();
    // Makes one animator state. The first two tracks switch the filter panel and the highlight on
    // its button together, so the button cannot disagree with the panel; the third runs from 0 to
    // 1 on the panel in a tenth of a second. With shown at 1 the panel appears during that time,
    // and with 0 it is inactive, so the same track does no harm.
    const auto showing = [&](std::string name, float shown) {
        return Ui::AnimatorState{
            .name = std::move(name),
            .tracks = {{.property = Ui::Property::Active, .to = shown, .target = filters.GetEntity()},
                       {.property = Ui::Property::Active, .to = shown, .target = filtersOpen.GetEntity()},
                       {.from = 0, .to = 1, .seconds = FilterFadeSeconds, .target = filters.GetEntity()}}};
    };
    // The state names describe the list, not the filters: "List Minimize" shows the filters and
    // narrows the list, "List Expand" hides them. The list has no width of its own and grows, so
    // it takes back the 272 of the panel when that is inactive.
    return Page(title, Row({.gap = Theme::WideGap, .align = Align::Stretch}, list.Width(0).Grow(), filters)
                           .Grow()
                           .State(showing("List Minimize", 1))
                           .State(showing("List Expand", 0))
                           .Bind(browser->operationBrowserAnim))
        .Named("Room browser");
}

}  // namespace Content::Rooms
