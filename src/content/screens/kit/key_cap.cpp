/*
 * Turns keys and mouse buttons into short texts and shows them on small plates, alone, in lines of
 * a list or on HUD buttons. KeyNames does the conversion when it is constructed, so the functions
 * that draw accept a plain Key or a list of them. KeyCap is the one place that checks for touch
 * controls, and the other makers build on it.
 */
#include "content/screens/kit/key_cap.h"

#include "content/screens/kit/kit.h"
#include "engine/input/key_labels.h"
#include "engine/scene/app.h"
#include "game/base/framework/launch_options.h"
#include "game/base/ui/widgets/panel_helpers.h"

namespace Content {
namespace {

// Letters depend on the keyboard layout and are looked up, while digits and function keys are
// computed from their position in the enum, which must stay consecutive. A key without a name here
// gives an empty text.
std::string NameOf(Key key) {
    const auto numberFrom = [key](Key first) {
        return std::to_string(static_cast<int>(key) - static_cast<int>(first));
    };
    if (key >= Key::A && key <= Key::Z) {
        return Shared<Engine::KeyLabels>()[key];
    }
    if (key >= Key::Digit0 && key <= Key::Digit9) {
        return numberFrom(Key::Digit0);
    }
    if (key >= Key::F1 && key <= Key::F12) {
        // Counting from the key before F1 makes the numbers start at 1: F1 is one step after
        // Digit9, F12 twelve steps.
        return "F" + numberFrom(Key::Digit9);  // The key before F1.
    }
    switch (key) {
        case Key::Space: return "Space";
        case Key::Enter: return "Enter";
        case Key::Escape: return "Esc";
        case Key::Tab: return "Tab";
        case Key::LeftShift: return "Shift";
        case Key::LeftControl: return "Ctrl";
        default: return {};
    }
}

}  // namespace

KeyNames::KeyNames(Key key) : text(NameOf(key)) {}

KeyNames::KeyNames(std::initializer_list<Key> keys) {
    for (const Key key : keys) {
        // The space goes in front of a name only once there is text, so Tab and Space become "Tab
        // Space" without a leading space.
        text += (text.empty() ? "" : " ") + NameOf(key);
    }
}

KeyNames::KeyNames(Engine::MouseButton button) : text(button == Engine::MouseButton::Left ? "LMB" : "RMB") {}

bool UsesTouchControls() {
    return Shared<Kestrum::Morvask2::LaunchOptions>().touchControls;
}

Ui::Node KeyCap(const KeyNames& keys) {
    constexpr float Side = 24;
    const Ui::Node cap = Row({.padding = Ui::Edges(6, 0), .justify = Align::Center},
                             Label(Raw(keys.text)).Strong().FontSize(Theme::SmallText))
                             .Named("Key")
                             .Height(Side)
                             .MinWidth(Side)
                             .Background(Theme::Ink.WithAlpha(0.8f))
                             .Border(Theme::Muted);
    // The plate is built in either case, so callers can go on placing it without checking for
    // touch controls.
    return UsesTouchControls() ? cap.Hidden() : cap;
}

Ui::Node KeyList(std::string name) {
    constexpr float Alpha = 0.85f;
    const Ui::Node list = Column({.gap = 4})
                              .Named(std::move(name))
                              .Padding({12, Theme::Gap, Theme::Gap, Theme::Gap})
                              .Background(Theme::Glass)
                              .Anchor(At::BottomRight, Vec2(Theme::Margin))
                              .Alpha(Alpha);
    // Uses the same constant as the list's own alpha. Change both together, or the list would have
    // two different ideas of how it looks when shown.
    list.Add<Kestrum::UI::HidesUnderPanels>()->shownAlpha = Alpha;
    return list;
}

Ui::Node KeyLine(const KeyNames& keys, const Words& action) {
    return Row({.justify = Align::End}, Label(action).FontSize(Theme::SmallText).Grow(), KeyCap(keys));
}

Ui::Node WithKey(const Ui::Node& button, Key key) {
    // A negative inset moves outwards, so the plate sticks out 6 units beyond the corner.
    return button.Shortcut(key).Children(KeyCap(key).Floating().Anchor(At::BottomRight, {-6, -6}));
}

Ui::Node WithKeyBelow(const Ui::Node& button, Key key) {
    // Moves the plate that WithKey has just added. Its lower edge ends up 14 units below the
    // button's, so with a height of 24 it covers only the button's lowest 10 units. Part returns a
    // node for the plate, which is why the button is returned separately.
    WithKey(button, key).Part("Key").Anchor(At::Bottom, {0, -14});
    return button;
}

}  // namespace Content
