/*
 * Assembles bars, rings, badges and HUD pieces from the kit's basic elements and returns each as a
 * node that the caller can go on modifying. Where a widget has several graphics, its maker usually
 * passes the meaningful one to WithMain, so that a later Bind or Tint reaches the fill or the icon
 * and not the track or plate around it. Larger widgets reuse smaller ones: a spinner is a ring
 * with an animated arc, and HUD buttons and the steering wheel start from the same disc.
 */
#include "content/screens/kit/displays.h"

#include "engine/ui/widgets/steering_wheel.h"

namespace Content {
namespace {

constexpr float BarHeight = 8;
constexpr float BarRadius = 2;

Ui::Node Filled(const Ui::Node& node, float fill) {
    node.Get<Ui::Image>()->SetFill(fill);
    return node;
}

Ui::Node BarLayer(Color color, float fill) {
    return Filled(Block(color).Named("Fill").Radius(BarRadius), fill);
}

Ui::Node Track() {
    return Block(Theme::Line).Radius(BarRadius).Height(BarHeight);
}

// The outline is a tenth of the diameter, but at least 3 and at most 6 units: 20 gives 3, 40 gives
// 4 and 72 gives 6.
Ui::Node Circle(float diameter, Color color) {
    constexpr float ThicknessShare = 0.1f;
    return Dot(diameter, Colors::Clear).Border(color, Clamp(diameter * ThicknessShare, 3, 6));
}

}  // namespace

Ui::Node Bar(float fill, Color color) {
    const Ui::Node layer = BarLayer(color, fill);
    // Track has an Image of its own, so without WithMain a search from the bar could return the
    // track instead of the fill.
    return Track().Named("Bar").Children(layer).WithMain(layer.Get<Ui::Image>());
}

Ui::Node RingBar(float diameter, float fill) {
    // The arc and the ring behind it both come from Circle with the same diameter, so their
    // outlines match in size and thickness.
    const Ui::Node arc = Filled(Circle(diameter, Theme::Accent).Background(Theme::Accent).Named("Fill"), fill);
    arc.Get<Ui::Image>()->fillFrom = Ui::FillFrom::Clockwise;
    arc.Get<Ui::Image>()->hollow = true;
    return Circle(diameter, Theme::Line).Named("Ring").Children(arc).WithMain(arc.Get<Ui::Image>());
}

Ui::Node StatBar(const Words& words, Kestrum::UI::StatsBarType type, Ref<Kestrum::UI::StatsBarUI>& field) {
    constexpr float ArrowSize = 20;
    const Ui::Node bar =
        Track()
            .Named("Stats bar")
            .Children(BarLayer(Theme::Negative, 0), BarLayer(Theme::Positive, 0), BarLayer(Theme::Text, 0));
    // The component must exist before the name row is built, because Bind writes the two arrows
    // straight into its fields. The caller receives the same component through `field`.
    field = bar.Add<Kestrum::UI::StatsBarUI>();
    field->Type = type;
    const Ui::Node name = Row({.gap = 0}, Label(words).Caption().Grow(),
                              Icon("arrow-up-bold", ArrowSize).Tint(Theme::Positive).Hidden().Bind(field->upIcon),
                              Icon("arrow-down-bold", ArrowSize).Tint(Theme::Negative).Hidden().Bind(field->downIcon));
    return Column({.gap = 4}, name, bar);
}

Ui::Node Spinner(float diameter) {
    constexpr float ArcShare = 0.3f;
    constexpr float SecondsPerTurn = 0.9f;
    const Ui::Node spinner = RingBar(diameter, ArcShare).Named("Spinner");
    const Ui::Track turn{
        .property = Ui::Property::Rotation, .from = 0, .to = -360, .seconds = SecondsPerTurn, .ease = Ease::Linear};
    // The animator sits on the arc, so the ring behind it stays still. The state names itself as
    // its successor and therefore repeats, and since 0 and -360 degrees look the same, the restart
    // does not show. Negative degrees turn clockwise.
    spinner.Part("Fill").State({.name = "Turn", .tracks = {turn}, .next = "Turn"}).Get<Ui::Animator>()->defaultState =
        "Turn";
    return spinner;
}

Ui::Node Badge(const Words& words, Color color) {
    constexpr float Height = 26;
    const Color ink = color == Theme::Accent || color == Theme::Positive ? Theme::Ink : Theme::Text;
    // The minimum width equals the height, so a single digit gets a plate that is at least as wide
    // as it is high. Longer words widen it.
    return Stack(Label(words).Strong().Capitals().FontSize(Theme::SmallText).Centered().Tint(ink))
        .Named("Badge")
        .Background(color)
        .Round()
        .Padding({Theme::Gap, 0})
        .Height(Height)
        .MinWidth(Height);
}

Ui::Node Chip(std::string icon, Color iconColor, const Words& words) {
    constexpr float Narrowest = 144;
    // IconLabel has made the glyph the main component, so Tint colours the icon, while
    // RightAligned acts on the label.
    const Ui::Node chip = IconLabel(std::move(icon), words).Named("Chip").Tint(iconColor).RightAligned();
    return chip.Background(Theme::Panel)
        .Border(Theme::Line)
        .Padding({Theme::WideGap, 0})
        .Height(Theme::ListControlHeight)
        .MinWidth(Narrowest);
}

Ui::Node IconLabel(std::string icon, const Words& words) {
    const Ui::Node glyph = Icon(std::move(icon), Theme::HeadingText).Muted();
    return Row(glyph, Label(words).Strong().Grow()).WithMain(glyph.Get<Ui::Image>());
}

Ui::Node Highlight() {
    return Ui::Node("Highlight").Border(Theme::Accent, 2 * Theme::Border).Floating().Hidden();
}

Ui::Node HudDisc(std::string icon, float diameter) {
    constexpr float IconShare = 0.48f;
    constexpr float RimAlpha = 0.45f;
    Ui::Node disc = Dot(diameter, Theme::Raised.WithAlpha(0.4f))
                        .FadeTo(Theme::Ink.WithAlpha(0.65f))
                        .Border(Theme::Text.WithAlpha(RimAlpha), 2 * Theme::Border);
    // Without an icon there is nothing to name the disc after and no main component. SteeringWheel
    // relies on this to put in its own picture.
    if (icon.empty()) {
        return disc;
    }
    const Ui::Node glyph = Icon(icon, diameter * IconShare);
    // The glyph was made from a copy of the name, so the string can be moved from only here.
    return disc.Named(std::move(icon)).Children(glyph).WithMain(glyph.Get<Ui::Image>());
}

Ui::Node HudButton(std::string icon, float diameter) {
    const Ui::Node disc = HudDisc(std::move(icon), diameter);
    // Adds the Button directly instead of through Clickable, which would add a sound too. A later
    // OnClick finds this Button and leaves the node silent.
    disc.Add<Ui::Button>()->clicksOnPress = true;
    return disc;
}

Ui::Node HudPlate(const Arrangement& arrangement) {
    return Row(arrangement)
        .Named("Plate")
        .Padding(arrangement.padding.value_or(Ui::Edges(Theme::WideGap, Theme::Gap)))
        .Background(Theme::Glass);
}

Ui::Node SteeringWheel(float diameter) {
    constexpr float WheelAlpha = 0.8f;
    const Ui::Node disc = HudDisc("", diameter).Named("Steering wheel");
    const Ref<Ui::SteeringWheel> steering = disc.Add<Ui::SteeringWheel>();
    return disc.Children(Icon("steering", diameter).Tint(Theme::Text.WithAlpha(WheelAlpha)).Bind(steering->wheel));
}

}  // namespace Content
