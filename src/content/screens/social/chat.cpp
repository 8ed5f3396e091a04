#include "content/screens/social/chat.h"

#include <fmt/format.h>

#include "game/base/localization/localization_system.h"
#include "game/menu/chat/chat_messages.h"
#include "game/menu/chat/chat_panel.h"
#include "game/menu/chat/chat_scrolling_text.h"
#include "game/menu/chat/message_object.h"
#include "game/services/settings/network_regions.h"
#include "online/chat/protocol.h"

namespace Content {
namespace {

using namespace Kestrum::Comms;

constexpr float WindowWidth = 880;
constexpr float ListHeight = 472;
constexpr float LongestBubble = 700;
constexpr float TickerWidth = 480;

Ui::Node Ticker() {
    const Ui::Node view = Stack().Clipped();
    const Ref<ChatScrollingText> ticker = view.Add<ChatScrollingText>();
    ticker->ScrollSpeed = 60;
    view.Children(
        Value().Literal().Overflowing(Ui::Overflow::Spill).Anchor(At::Right).Pivot(At::Left).Bind(ticker->scrollText));
    return Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::WideGap, 0)}, Icon("forum").Muted(),
               view.Grow().Aligned(Align::Stretch))
        .Named("Chat ticker")
        .Size(TickerWidth, Theme::ControlHeight)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Anchor(At::Bottom, {0, Theme::Margin})
        .Sound(SoundType::MainSelect)
        .OnClick(ticker, &ChatScrollingText::OnClick);
}

Template MessageTemplate() {
    return NodeTemplate("Message", [](const Ui::Node& root) {
        const Ref<MessageObject> message = root.Add<MessageObject>();
        const Ui::Node rank = Column({.gap = 0, .align = Align::Center}, PictureBox().Size(32).Bind(message->RankImage),
                                     Value().Caption().Centered().Bind(message->LevelText));
        const Ui::Node bubble =
            Column({.padding = Ui::Edges(12, Theme::Gap)}, Value().Wrapped().Literal().Bind(message->Text))
                .Background(Theme::Lit)
                .Radius(Theme::Gap)
                .MaxWidth(LongestBubble);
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

Ui::Node MessageList(ChatMessages::Lines& lines, Ref<Ui::Group>& view) {
    return Stack(ScrollList({.gap = 12}).BindContent(lines.content).With<Ui::ScrollView>([](Ui::ScrollView& scroll) {
               scroll.followsEnd = true;
           }),
                 EmptyState("chatEmpty", "forum").Bind(lines.empty))
        .Faded()
        .Bind(view);
}

}  // namespace

void BuildChat(const MenuShell& shell) {
    shell.lobby.Children(Ticker());

    const Ui::Node screen = Screen("Chat", Theme::Order::Window - 2);
    screen.Add<MainChatManager>();
    const Ref<ChatMessages> messages = screen.Add<ChatMessages>();
    messages->messagePrefab = MessageTemplate();
    messages->noticePrefab = NoticeTemplate();
    const Ref<ChatPanel> panel = screen.Add<ChatPanel>();

    const std::string region = fmt::format("{} ({})", Kestrum::LocalizationSystem::GetLocalisedValue("generalChat"),
                                           Kestrum::Morvask2::NetworkRegions::GetRegionString());
    const Ui::Node lists = Stack(MessageList(messages->lists[MainChatManager::World], panel->globalChatContents[0]),
                                 MessageList(messages->lists[MainChatManager::General], panel->globalChatContents[1]),
                                 LoadingState().Hidden().Bind(panel->worldChatLoading),
                                 FailedState("chatNotAvailable").Hidden().Bind(panel->chatNotAvaible));
    screen.Children(PopupDialog("Chat window", panel->window, WindowWidth)
                        .Children(Row({.gap = Theme::WideGap}, Label("chat").Title(),
                                      Segmented({"worldChat", Raw(region)}).Grow().Bind(panel->channelBar),
                                      CloseButton().OnClick(panel, &ChatPanel::CloseChatPanel)),
                                  lists.Height(ListHeight),
                                  Row(TextField("chatPlaceholder")
                                          .Limit(Online::Chat::LongestText)
                                          .Grow()
                                          .Bind(panel->MessageInputField)
                                          .OnSubmit(panel, &ChatPanel::SendMessageOnClick),
                                      IconButton("send")
                                          .Primary()
                                          .Bind(panel->SendButton)
                                          .OnClick(panel, &ChatPanel::SendMessageOnClick))));
}

}  // namespace Content
