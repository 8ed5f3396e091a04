#include "content/screens/kit/key_cap.h"

#include "content/screens/kit/kit.h"
#include "engine/scene/app.h"
#include "game/base/framework/launch_options.h"

namespace Content {

bool UsesTouchControls() {
    return Shared<Kestrum::Morvask2::LaunchOptions>().touchControls;
}

Ui::Node KeyCap(std::string name) {
    constexpr float Side = 24;
    const Ui::Node cap = Row({.padding = Ui::Edges(6, 0), .justify = Align::Center},
                             Label(Raw(std::move(name))).Strong().FontSize(Theme::SmallText))
                             .Named("Key")
                             .Height(Side)
                             .MinWidth(Side)
                             .Background(Theme::Ink.WithAlpha(0.8f))
                             .Border(Theme::Muted);
    return UsesTouchControls() ? cap.Hidden() : cap;
}

Ui::Node KeyList(std::string name) {
    return Column({.gap = 4})
        .Named(std::move(name))
        .Padding({12, Theme::Gap, Theme::Gap, Theme::Gap})
        .Background(Theme::Glass)
        .Anchor(At::BottomRight, Vec2(Theme::Margin))
        .Alpha(0.85f);
}

Ui::Node KeyLine(std::string key, const Words& action) {
    return Row({.justify = Align::End}, Label(action).FontSize(Theme::SmallText).Grow(), KeyCap(std::move(key)));
}

Ui::Node WithKey(const Ui::Node& button, Key key, std::string name) {
    return button.Shortcut(key).Children(KeyCap(std::move(name)).Floating().Anchor(At::BottomRight, {-6, -6}));
}

Ui::Node WithKeyBelow(const Ui::Node& button, Key key, std::string name) {
    WithKey(button, key, std::move(name)).Part("Key").Anchor(At::Bottom, {0, -14});
    return button;
}

}  // namespace Content
