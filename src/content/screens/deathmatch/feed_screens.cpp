/*
 * Builds two alternative canvases for the messages at the top right. Both add a manager, give it a
 * row template and bind an empty FeedList to receive the rows. RoomNoticeScreen has rows of its
 * own for notices, while KillFeedScreen passes its RoomInfoPanelManager the kill feed instead of a
 * template and a list.
 */
#include "content/screens/deathmatch/feed_screens.h"

#include "content/pictures/painted.h"
#include "content/screens/kit/kit.h"
#include "content/tables/symbols.h"
#include "game/match/feed/kill_feed_manager.h"
#include "game/match/feed/kill_feed_ui.h"
#include "game/match/feed/room_info_panel_manager.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using Network::RoomInfoPanelManager;

constexpr int FeedOrder = Theme::Order::Hud + 10;
constexpr float RowHeight = 32;
// The limit for one text. A kill row has two of them, so long names can't push the row across the
// screen.
constexpr float LongestText = 240;

Ui::Node FeedList() {
    // Aligned to the end, so rows of different widths share their right edge. The offset of 96
    // keeps the list below the score at the top.
    return Column({.gap = Theme::Gap / 2, .align = Align::End}).Anchor(At::TopRight, {Theme::Margin, 96});
}

Ui::Node FeedRow() {
    return HudPlate({.padding = Ui::Edges(12, 0)}).Background(Theme::Panel).Height(RowHeight);
}

Ui::Node RowText() {
    return Value().Strong().Literal().MaxWidth(LongestText);
}

Template KillRow() {
    return NodeTemplate("Kill", [](const Ui::Node& root) {
        const Ref<UI::KillFeedUIBinding> row = root.Add<UI::KillFeedUIBinding>();
        // Alpha is bound to the root rather than to the plate inside it, so flags, texts and icons
        // fade as one.
        root.Bind(row->Alpha)
            .Children(
                FeedRow().Children(PictureBox().Size(24, 18).Bind(row->KillerFlag), RowText().Bind(row->KillerText),
                                   PictureBox().Size(72, RowHeight).Bind(row->WeaponIconImg),
                                   PictureBox(Painted("skull", Symbols::Skull)).Size(22).Bind(row->KillTypeImage),
                                   RowText().Bind(row->KilledText), PictureBox().Size(24, 18).Bind(row->KilledFlag)));
    });
}

Template NoticeRow() {
    return NodeTemplate("Notice", [](const Ui::Node& root) {
        const Ref<Network::RoomInfoEntry> entry = root.Add<Network::RoomInfoEntry>();
        // The position in infoIcons carries the meaning: 0 is joining, 1 is leaving. Both icons
        // start hidden, so a new row shows neither until its entry chooses.
        root.Children(
            FeedRow().Children(Icon("account-plus", 22).Tint(Theme::Positive).Hidden().Bind(entry->infoIcons[0]),
                               Icon("account-minus", 22).Tint(Theme::Negative).Hidden().Bind(entry->infoIcons[1]),
                               RowText().Bind(entry->usernameText)));
    });
}

}  // namespace

Ui::Node RoomNoticeScreen() {
    const Ui::Node screen = Screen("Room notices", FeedOrder);
    const Ref<RoomInfoPanelManager> notices = screen.Add<RoomInfoPanelManager>();
    notices->roomEntryPrefab = NoticeRow();
    return screen.Children(FeedList().Bind(notices->listContent));
}

Ui::Node KillFeedScreen() {
    const Ui::Node screen = Screen("Kill feed", FeedOrder);
    const Ref<UI::KillFeedUI> list = screen.Add<UI::KillFeedUI>();
    list->KillfeedPrefab = KillRow();
    // The components are linked in a chain, each needing the one before: the list exists before
    // the feed points to it, and the feed before the room notices do.
    const Ref<GameManagement::KillFeedManager> feed = screen.Add<GameManagement::KillFeedManager>();
    feed->list = list;
    screen.Add<RoomInfoPanelManager>()->killFeed = feed;
    return screen.Children(FeedList().Bind(list->KillfeedPanel));
}

}  // namespace Content
