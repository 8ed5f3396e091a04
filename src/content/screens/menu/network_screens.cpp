#include "content/screens/menu/network_screens.h"

#include "game/networking/network_status.h"
#include "game/networking/timeout_helper.h"

namespace Content {

using namespace Kestrum::Networking;

namespace {

Ui::Node SmallPrint() {
    return Value().FontSize(Theme::SmallText).Shadowed();
}

}  // namespace

void BuildDisconnectScreen() {
    if (TimeoutHelper::Instance()) {
        return;
    }
    const Ui::Node screen = Screen("Disconnect screen", Theme::Order::Notice);
    const Ref<TimeoutHelper> helper = screen.Add<TimeoutHelper>();
    const Ui::Node dialog = Dialog();
    helper->window = dialog.Add<Ui::Popup>();
    dialog.Children(Icon("lan-disconnect", 64).Tint(Theme::Negative).Aligned(Align::Center),
                    Value().Title().Centered().Bind(helper->window->title),
                    Paragraph(Raw()).Centered().Bind(helper->window->description),
                    Button("backToSignIn").Primary().OnClick(helper, &TimeoutHelper::OnClickButton));
    screen.Children(dialog.PopupAnimator());
}

Ui::Node PingOverlay() {
    const Ui::Node overlay = SmallPrint().Named("Ping").Wrapped().Width(88);
    return overlay.Bind(overlay.Add<PingUI>()->pingTxt);
}

Ui::Node TrafficOverlay() {
    const Ui::Node overlay = Column({.gap = 0}).Named("Traffic").Width(120);
    const Ref<TrafficInfo> traffic = overlay.Add<TrafficInfo>();
    return overlay.Children(SmallPrint().Bind(traffic->text), SmallPrint().Bind(traffic->timeText));
}

}  // namespace Content
