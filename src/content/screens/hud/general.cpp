/*
 * Builds the clock and the corner buttons, the emote panel and the room chat. A table of poses
 * becomes painted pictures, and these become the buttons of the panel. The nodes call methods of
 * the general canvas when clicked and are bound to its `ui` fields, so the canvas has to exist
 * first. A node is a handle: a `const` node can still get children, keys and bindings after its
 * creation.
 */
#include "content/pictures/painted.h"
#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "content/screens/social/chat_ticker.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/menu/chat/chat_scrolling_text.h"

namespace Content::Hud {
namespace {

/// A pictogram of a pose: a head, and strokes for the body and the limbs.
struct Emote {
    // Serves as the picture's name, the label's text key and the button's name.
    const char* key;
    // In the unit square of the picture, where y grows downward: a standing head is at 0.16 and
    // the feet are at 0.93.
    Vec2 head;
    std::vector<std::vector<Vec2>> strokes;
};

/// The emotes in the order of their indices.
std::vector<Emote> Emotes() {
    // Shared by the four upright poses. The others draw their body within their own strokes.
    const std::vector<Vec2> trunk{{0.5f, 0.32f}, {0.5f, 0.58f}};
    const std::vector<Vec2> legsTogether{{0.45f, 0.93f}, {0.47f, 0.58f}, {0.53f, 0.58f}, {0.55f, 0.93f}};
    const std::vector<Vec2> legsApart{{0.37f, 0.93f}, {0.5f, 0.56f}, {0.63f, 0.93f}};
    // clang-format off
    return {
        {"emoteSalute", {0.5f, 0.16f}, {trunk, legsTogether,
            {{0.36f, 0.15f}, {0.22f, 0.29f}, {0.5f, 0.33f}, {0.61f, 0.36f}, {0.64f, 0.6f}}}},
        {"emoteAtEase", {0.5f, 0.16f}, {trunk, legsApart,
            {{0.46f, 0.55f}, {0.31f, 0.44f}, {0.44f, 0.32f}, {0.56f, 0.32f}, {0.69f, 0.44f}, {0.54f, 0.55f}}}},
        {"emoteAttention", {0.5f, 0.16f}, {trunk, legsTogether,
            {{0.36f, 0.6f}, {0.39f, 0.33f}, {0.61f, 0.33f}, {0.64f, 0.6f}}}},
        {"emotePushUps", {0.83f, 0.42f}, {{{0.08f, 0.78f}, {0.68f, 0.51f}, {0.68f, 0.78f}}}},
        {"emoteCrunches", {0.2f, 0.4f}, {{{0.27f, 0.56f}, {0.47f, 0.78f}, {0.68f, 0.52f}, {0.9f, 0.78f}},
            {{0.27f, 0.56f}, {0.5f, 0.47f}}}},
        {"emoteJumpingJacks", {0.5f, 0.18f}, {trunk, {{0.27f, 0.92f}, {0.5f, 0.56f}, {0.73f, 0.92f}},
            {{0.2f, 0.12f}, {0.42f, 0.35f}, {0.58f, 0.35f}, {0.8f, 0.12f}}}},
        {"emoteSit", {0.4f, 0.2f}, {{{0.38f, 0.36f}, {0.37f, 0.65f}, {0.66f, 0.65f}, {0.66f, 0.93f}},
            {{0.38f, 0.37f}, {0.48f, 0.52f}, {0.63f, 0.54f}}}},
        {"emoteSitLow", {0.36f, 0.33f}, {{{0.33f, 0.49f}, {0.3f, 0.82f}, {0.6f, 0.6f}, {0.78f, 0.84f}},
            {{0.33f, 0.5f}, {0.62f, 0.52f}}}},
        {"emoteRest", {0.24f, 0.38f}, {{{0.14f, 0.82f}, {0.27f, 0.54f}, {0.44f, 0.82f}, {0.92f, 0.82f}},
            {{0.44f, 0.82f}, {0.64f, 0.64f}, {0.78f, 0.8f}}}},
    };
    // clang-format on
}

// The painter holds its own copy of the emote, so it does not depend on the list that EmotePanel
// drops when it returns.
Ui::Picture PictureOf(const Emote& emote) {
    return Painted(emote.key, [emote](Painter painter) {
        painter.Disc(emote.head, 0.09f);
        for (const std::vector<Vec2>& stroke : emote.strokes) {
            painter.Line(stroke, 0.085f);
        }
    });
}

// Has no click handler or key yet, because both depend on the emote's index, which EmotePanel
// knows.
Ui::Node EmoteButton(const Emote& emote) {
    return Column({.gap = 0, .padding = Ui::Edges(4, Theme::Gap)},
                  PictureBox(PictureOf(emote)).Height(52).Tint(Theme::Text),
                  Label(emote.key).Strong().Capitals().FontSize(Theme::SmallText).Centered().Grow())
        .Named(emote.key)
        .Background(Theme::Raised)
        .Border(Theme::Line);
}

}  // namespace

// Callers chain their click handler and binding onto the result.
Ui::Node CornerButton(std::string icon, std::string name, Key key) {
    const Ui::Node button =
        IconButton(std::move(icon)).Named(std::move(name)).Background(Theme::Glass).Border(Colors::Clear);
    return WithKeyBelow(button, key);
}

Ui::Node TopCorner(const Ref<GeneralCanvas>& general) {
    GeneralCanvas::UIElements& ui = general->ui;
    // The dashes stand in the clock until the canvas writes a time into the bound text.
    const Ui::Node clock = HudPlate().Named("Clock").Height(Theme::ControlHeight).Bind(ui.timeOfDayPanel);
    clock.Children(Icon("weather-sunny").Bind(ui.weatherIcon),
                   Value("--:--").Heading().Width(60).Centered().Bind(ui.timeText));
    // Starts empty. As the slot of the outer row, it takes the children that are added later, so
    // they appear left of the clock.
    const Ui::Node others = Row();
    return Row(others, clock,
               CornerButton("emoticon", "Emotes", Key::G)
                   .OnClick(general, &GeneralCanvas::OpenAnimationPanel)
                   .Bind(ui.animationButton),
               CornerButton("settings", "Options", Key::Escape).OnClick(general, &GeneralCanvas::OnClickOptions))
        .Anchor(At::TopRight, {Theme::Margin, Theme::WideGap})
        .WithSlot(others);
}

// The position in Emotes() is both the argument of PlayAnimationRequest and the offset from
// Digit1. Reordering the table therefore changes which animation a picture asks for. The nine
// emotes use up Digit1 to Digit9, so a tenth would need another rule for its key.
Ui::Node EmotePanel(const Ref<GeneralCanvas>& general) {
    constexpr Cells Buttons{.columns = 3, .width = 112, .height = 96};
    constexpr float BelowButtons = 96;
    const Ui::Node grid = Grid(Buttons);
    const std::vector<Emote> emotes = Emotes();
    for (int index = 0; index < std::ssize(emotes); ++index) {
        // The digit keys press these buttons while the panel is open. They then neither draw weapons nor change seats.
        const auto key = static_cast<Key>(static_cast<int>(Key::Digit1) + index);
        // For example, "emoteAttention" has index 2, so it gets Digit3 and requests animation 2.
        const Ui::Node button =
            EmoteButton(emotes[index]).OnClick(general, &GeneralCanvas::PlayAnimationRequest, index);
        WithKey(button, key).Part("Key").Anchor(At::TopLeft, {4, 4});
        grid.Children(button);
    }
    // G is also the key of the corner button that opens this panel.
    const Ui::Node close = WithKeyBelow(CloseButton().OnClick(general, &GeneralCanvas::CloseAnimationPanel), Key::G);
    // Two handlers on one button: a click ends the animation and also closes the panel.
    const Ui::Node stop = Button("emoteStop", "human-handsdown")
                              .OnClick(general, &GeneralCanvas::StopAnimationRequest)
                              .OnClick(general, &GeneralCanvas::CloseAnimationPanel);
    WithKeyBelow(stop, Key::Digit0);
    const Ui::Node card = Panel({.gap = Theme::WideGap, .padding = Theme::WideGap},
                                Row(Label("hudEmotes").Heading().Grow(), stop, close), grid);
    // Full opacity, so that the HUD behind the card does not show through.
    card.Named("Emote card").Background(Theme::Panel.WithAlpha(1)).Anchor(At::TopRight, {Theme::Margin, BelowButtons});
    // A tap beside the card closes it.
    const Ui::Node outside =
        Stack().Named("Beside emotes").OnClick(general, &GeneralCanvas::CloseAnimationPanel).Silent();
    // The card comes after the area beside it and so lies in front, which keeps taps on the card
    // from closing the panel.
    return Stack(outside, card).Named("Emote panel").PanelAnimator().Bind(general->ui.animationPanel);
}

Ui::Node RoomChat() {
    constexpr float BelowTasks = 296;
    constexpr float IconWidth = 60;
    constexpr float Width = 280;
    const Ui::Node plate = ChatTicker(Kestrum::ChatRequestFrom::Room)
                               .Size(IconWidth, Theme::ListControlHeight)
                               .Background(Theme::Shade)
                               .Border(Colors::Clear)
                               .Anchor(At::TopLeft, {Theme::Margin, BelowTasks});
    // The ticker gets its own plate and the open width, so that it can widen the plate from 60 to
    // 280 units.
    const Ref<Kestrum::Comms::ChatScrollingText> ticker = plate.Get<Kestrum::Comms::ChatScrollingText>();
    ticker->foldedPlate = plate.Get<Ui::Element>();
    ticker->openWidth = Width;
    // Hangs on the plate's right edge, 4 units outside, so it moves along when the plate widens.
    // BuildHud looks it up by the name "Key".
    WithKey(plate, Key::Enter).Part("Key").Anchor(At::Right).Pivot(At::Left).Offset(4, 0);
    return plate;
}

}  // namespace Content::Hud
