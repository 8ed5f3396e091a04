/*
 * Builds the screen for a lost connection and two forms of the readout for ping and traffic. The
 * first is a complete screen with its own helper, while the readouts are nodes that the caller
 * places. In both readouts PingUI and TrafficInfo supply the texts, and the functions only choose
 * the layout.
 */
#include "content/screens/menu/network_screens.h"

#include "content/screens/startup/title.h"
#include "game/services/loading/timeout_helper.h"
#include "game/services/relay/network_status.h"

namespace Content {

using namespace Kestrum::Networking;

namespace {

Ui::Node SmallPrint() {
    return Value().FontSize(Theme::SmallText);
}

}  // namespace

void BuildDisconnectScreen() {
    // Without this return a second call would lay another screen with another helper over the
    // first.
    if (TimeoutHelper::Instance()) {
        return;
    }
    const Ui::Node screen = Screen("Disconnect screen", Theme::Order::Notice);
    const Ref<TimeoutHelper> helper = screen.Add<TimeoutHelper>();
    const Ui::Node page = Stack().Named("Disconnected");
    // Must be set before the dialog is built, because its title and description are bound to
    // fields of this popup.
    helper->window = page.Add<Ui::Popup>();
    const Ui::Node dialog =
        BelowLogo(Dialog()).Children(Row({.gap = Theme::WideGap}, Icon("lan-disconnect", 40).Tint(Theme::Negative),
                                         Value().Title().Grow().Bind(helper->window->title)),
                                     Paragraph(Raw()).Bind(helper->window->description),
                                     Button("backToSignIn").Primary().OnClick(helper, &TimeoutHelper::OnClickButton));
    screen.Children(page.Children(TitleArt(), dialog).WithMain(dialog.Get<Ui::Image>()).PopupAnimator());
}

Ui::Node ConnectionLine() {
    constexpr float Height = 20;
    const Ui::Node ping = SmallPrint().Named("Ping");
    const Ref<PingUI> pingInfo = ping.Add<PingUI>();
    // Joins the values on one line. ConnectionReadout leaves the separator as it is and wraps the
    // text in a narrow column.
    pingInfo->separator = " · ";
    const Ui::Node line = HudPlate({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Gap, 0)}).Named("Connection");
    const Ref<TrafficInfo> traffic = line.Add<TrafficInfo>();
    // Centres the line in the bottom margin: with a margin of 32 it would have 6 below and 6
    // above. The margin must be at least 20, or the offset becomes negative.
    return line.Background(Theme::Shade)
        .Height(Height)
        .Anchor(At::BottomLeft, {Theme::Margin, (Theme::Margin - Height) / 2})
        .Children(ping.Bind(pingInfo->pingTxt), SmallPrint().Bind(traffic->text), SmallPrint().Bind(traffic->timeText));
}

Ui::Node ConnectionReadout() {
    constexpr float SignSize = 20;
    constexpr float ColumnWidth = 80;
    const Ui::Node ping = SmallPrint().Named("Ping").Wrapped().Width(ColumnWidth);
    ping.Bind(ping.Add<PingUI>()->pingTxt);
    // The two texts stand one above the other, in a column as wide as that of the ping.
    const Ui::Node traffic = Column({.gap = 0}).Named("Traffic").Width(ColumnWidth);
    const Ref<TrafficInfo> info = traffic.Add<TrafficInfo>();
    traffic.Children(SmallPrint().Bind(info->text), SmallPrint().Bind(info->timeText));
    return HudPlate({.padding = Ui::Edges(12, 4)})
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Children(Icon("signal", SignSize).Muted(), ping, Icon("swap-vertical", SignSize).Muted(), traffic);
}

}  // namespace Content
