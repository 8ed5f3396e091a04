/*
 * Builds the chat window with its four channels, the window about a single player, and the tickers
 * in the lobby and the clan panel that open the chat. The controllers are added to one screen
 * entity first, and the builders then bind the nodes they create to the controllers' fields. The
 * channels are matched by position: world, general, room and clan have the same index in the
 * messages' lists, the panel's contents and the channel buttons. The screen is built once, while
 * the tickers are made at each call for the menu that was passed in.
 */
#include "content/screens/social/chat.h"

#include <fmt/format.h>

#include "content/screens/clan_badge.h"
#include "content/screens/menu/clan.h"
#include "content/screens/social/chat_ticker.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/chat/chat_clan_header.h"
#include "game/menu/chat/chat_messages.h"
#include "game/menu/chat/chat_panel.h"
#include "game/menu/chat/chat_roster.h"
#include "game/menu/chat/message_object.h"
#include "game/menu/chat/player_info_panel.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/settings/network_regions.h"
#include "online/chat/protocol.h"

namespace Content {
namespace {

using namespace Kestrum::Comms;

constexpr float WindowWidth = 880;
constexpr float ListHeight = 472;
constexpr float RosterWidth = 232;
// In the channels with a roster this limit isn't reached: 880 - 232 leaves at most 648 for the
// messages, so the column itself is what makes their bubbles wrap.
constexpr float LongestBubble = 700;
constexpr float LobbyTickerWidth = 480;

// MessageObject is added to the root before the parts, because they bind to its fields and the
// bubble's click goes to it. Literal is set on the text and the name, which come from players, but
// not on the level.
Template MessageTemplate() {
    return NodeTemplate("Message", [](const Ui::Node& root) {
        const Ref<MessageObject> message = root.Add<MessageObject>();
        const Ui::Node rank = Column({.gap = 0, .align = Align::Center}, PictureBox().Size(32).Bind(message->RankImage),
                                     Value().Caption().Centered().Bind(message->LevelText));
        const Ui::Node bubble =
            Column({.padding = Ui::Edges(12, Theme::Gap)}, Value().Wrapped().Literal().Bind(message->Text))
                .Named("Bubble")
                .Background(Theme::Lit)
                .Radius(Theme::Gap)
                .MaxWidth(LongestBubble)
                .Sound(SoundType::SubSelect)
                .OnClick(message, &MessageObject::ButtonOnClick);
        root.Children(
            Row({.gap = Theme::WideGap, .align = Align::Start}, rank.Width(40),
                Column({.gap = 4, .align = Align::Start},
                       Value().Strong().FontSize(Theme::SmallText).Muted().Literal().Bind(message->Username), bubble)
                    .Grow()));
    });
}

Template NoticeTemplate() {
    return NodeTemplate("Notice", [](const Ui::Node& root) {
        root.Children(Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, Theme::Gap)},
                          Icon("alert").Tint(Theme::Accent), Value().Wrapped().Grow())
                          .Background(Theme::Panel)
                          .Border(Theme::Line));
    });
}

/// Only a room's channel has voice, so only there can members be muted.
Template MemberTemplate(ChatSlot slot) {
    // The slot is captured by value, so the builder doesn't depend on the parameter still existing
    // when a row is made.
    return NodeTemplate("Voice", [slot](const Ui::Node& root) {
        const Ref<PlayerRoosterObject> row = root.Add<PlayerRoosterObject>();
        // The images are unpacked by position, so their order in ChatStateImages decides which
        // icon is which. All three lie in the same place and start hidden, which leaves it to the
        // row to show the one that applies.
        auto& [muted, speaking, silent] = row->ChatStateImages;
        const Ui::Node state = Stack(Icon("microphone-off").Tint(Theme::Negative).Hidden().Bind(muted),
                                     Icon("microphone").Tint(Theme::Positive).Hidden().Bind(speaking),
                                     Icon("microphone").Muted().Hidden().Bind(silent));
        // Starting from width 0 and growing, the name gets just the space the icon leaves, so a
        // long name can't push the icon out of the row.
        const Ui::Node line =
            Row({.padding = Ui::Edges(12, 0)}, Value().Strong().Literal().Width(0).Grow().Bind(row->PlayerNameText),
                state.Size(Theme::IconSize));
        // In the clan's channel the row stays plain: no background, no click and only the height
        // of an icon.
        if (slot == ChatSlot::Operation) {
            line.Background(Theme::Panel)
                .Border(Theme::Line)
                .Sound(SoundType::SubSelect)
                .OnClick(row, &PlayerRoosterObject::ToggleMute);
        }
        root.Children(line.Height(slot == ChatSlot::Operation ? Theme::ListControlHeight : Theme::IconSize));
    });
}

// The empty state isn't hidden at the start, because a list has no lines until messages arrive. It
// is bound beside the content, so that ChatMessages can hide it then. With followsEnd the view
// keeps to the newest line.
Ui::Node MessageList(ChatMessages::Lines& lines) {
    return Stack(ScrollList({.gap = 12}).BindContent(lines.content).With<Ui::ScrollView>([](Ui::ScrollView& scroll) {
        scroll.followsEnd = true;
    }),
                 EmptyState("chatEmpty", "forum").Bind(lines.empty));
}

/// Adds a list of the channel's members beside the messages.
Ui::Node WithMembers(const Ui::Node& screen, ChatSlot slot, const Ui::Node& messages, const Ui::Node& side) {
    // The roster goes on the screen, not on the list. This function runs for two channels, so the
    // screen carries two rosters, told apart by their slot.
    const Ref<ChatRoster> roster = screen.Add<ChatRoster>();
    roster->slot = slot;
    roster->playerRoosterPrefab = MemberTemplate(slot);
    // The list is added after whatever the caller put into the side column. The clan's header
    // therefore stays above its members, while the room passes an empty column and gets only the
    // list.
    side.Children(ScrollList().BindContent(roster->playersContent));
    return Row({.gap = Theme::WideGap, .align = Align::Stretch}, messages.Width(0).Grow(), side.Width(RosterWidth));
}

Ui::Node ClanHeader(const Ui::Node& screen) {
    const Ref<ChatClanHeader> header = screen.Add<ChatClanHeader>();
    const Ui::Node present = Value().Caption();
    // The counter is added to the text node that it writes to, and the Bind in the return
    // statement then gives it that node as its count.
    const Ref<ChatMemberCounter> counter = present.Add<ChatMemberCounter>();
    counter->titleKey = "membersInChat";
    const Ui::Node name = Column({.gap = 0}, Value().Strong().Literal().Tint(Theme::Accent).Bind(header->clanTagText),
                                 Value().Strong().FontSize(Theme::SmallText).Literal().Bind(header->clanNameText));
    return Column({.gap = Theme::Gap}, Row(ClanBadge(56).Bind(header->squadBadgeUI), name.Width(0).Grow()),
                  present.Bind(counter->count));
}

Ui::Node Lists(const Ui::Node& screen, const Ref<ChatPanel>& panel, ChatMessages& messages) {
    // Unpacked by position. The index used with contents below has to match the one in ChannelBar,
    // or a button would open another channel's messages. For example, the room is contents[2] here
    // and "operation" is channelButtons[2] there.
    auto& [world, general, room, clan] = messages.lists;
    return Stack(
        MessageList(world).Faded().Bind(panel->contents[0]), MessageList(general).Faded().Bind(panel->contents[1]),
        WithMembers(screen, ChatSlot::Operation, MessageList(room), Column()).Faded().Bind(panel->contents[2]),
        WithMembers(screen, ChatSlot::Clan, MessageList(clan), ClanHeader(screen)).Faded().Bind(panel->contents[3]),
        LoadingState().Hidden().Bind(panel->generalLoading),
        FailedState(Raw()).Hidden().Bind(panel->chatNotAvaible, panel->notAvailableText));
}

Ui::Node ChannelBar(const Ref<ChatPanel>& panel) {
    // The region's label is put together from a localized word and the region, in the form "word
    // (region)", so it is passed as Raw text, not as a key. The same string also finds the button
    // in BindPart below, which is why it is kept in a variable.
    const std::string region = fmt::format("{} ({})", Kestrum::LocalizationSystem::GetLocalisedValue("generalChat"),
                                           Kestrum::Morvask2::NetworkRegions::GetRegionString());
    return Segmented({"worldChat", Raw(region), "operation", "clan"})
        .Bind(panel->channelBar)
        .BindPart("worldChat", panel->channelButtons[0])
        .BindPart(region, panel->channelButtons[1])
        .BindPart("operation", panel->channelButtons[2])
        .BindPart("clan", panel->channelButtons[3]);
}

Ui::Node ChatWindow(const Ui::Node& screen, const Ref<ChatPanel>& panel, ChatMessages& messages) {
    // The limit comes from the chat protocol, so the field doesn't accept more than a message may
    // hold. Submitting the field and pressing the button call different methods of the panel.
    const Ui::Node field = TextField("chatPlaceholder")
                               .Limit(Online::Chat::LongestText)
                               .Bind(panel->MessageInputField)
                               .OnSubmit(panel, &ChatPanel::SubmitMessage);
    const Ui::Node send =
        IconButton("send").Primary().Bind(panel->SendButton).OnClick(panel, &ChatPanel::SendMessageOnClick);
    return PopupDialog("Chat window", panel->window, WindowWidth)
        .Children(Row({.gap = Theme::WideGap}, Label("chat").Title(), ChannelBar(panel).Grow(),
                      CloseButton().OnClick(panel, &ChatPanel::CloseChatPanel)),
                  Lists(screen, panel, messages).Height(ListHeight), Row(field.Grow(), send));
}

// Has one set of fields in PlayerInfoPanel, so it shows one player at a time. The report button
// isn't bound, unlike the other two, so the panel has no field through which to change it.
Ui::Node PlayerWindow(const Ref<PlayerInfoPanel>& info) {
    return PopupDialog("Player window", info->main)
        .Children(
            Row({.gap = Theme::WideGap}, PictureBox().Size(40).Bind(info->RankIcon),
                Value().Strong().FontSize(Theme::TitleText).Literal().Width(0).Grow().Bind(info->username),
                CloseButton().OnClick(info, &PlayerInfoPanel::ClosePlayerInfoPlayerPanel)),
            Button("addFriend", "account-plus").Bind(info->addFriendButton).OnClick(info, &PlayerInfoPanel::AddFriend),
            Button("blockPlayer", "block-helper").Bind(info->blockButton).OnClick(info, &PlayerInfoPanel::BlockPlayer),
            Button("report", "alert-octagon").OnClick(info, &PlayerInfoPanel::ReportPlayer));
}

}  // namespace

void BuildChat(const MenuShell& shell) {
    // The tickers come before the check below because they belong to the menu in shell, which is
    // new on a later visit. Behind the early return, they would be missing from the second menu
    // onwards.
    shell.lobby.Children(
        ChatTicker(Kestrum::ChatRequestFrom::Lobby).Width(LobbyTickerWidth).Anchor(At::Bottom, {0, Theme::Margin}));

    shell.panels.Part(BelowClanFlag).Children(ChatTicker(Kestrum::ChatRequestFrom::Clan));

    if (MainChatManager::Instance()) {
        return;  // The window has existed since the first visit.
    }
    const Ui::Node screen = Screen("Chat", Theme::Order::Window - 2);
    // This manager is what the check above looks for. Without it, another visit to the menu would
    // build a second chat screen.
    screen.Add<MainChatManager>();
    // The controllers have to exist before ChatWindow and PlayerWindow are called, since those
    // bind straight into their fields.
    const Ref<ChatMessages> messages = screen.Add<ChatMessages>();
    messages->messagePrefab = MessageTemplate();
    messages->noticePrefab = NoticeTemplate();
    const Ref<ChatPanel> panel = screen.Add<ChatPanel>();
    const Ref<PlayerInfoPanel> info = screen.Add<PlayerInfoPanel>();
    screen.Children(ChatWindow(screen, panel, *messages), PlayerWindow(info));
}

}  // namespace Content
