/*
 * Composes the title picture and the pieces that stand on it. The art is a stack of sky, land and
 * a dark strip at the left, and the logo is laid over it as a separate node. Bars and dialogs go
 * to the bottom left with the same width and inset as the logo, so their edges line up. TitlePage
 * uses the same parts but fades in the art behind a logo that is there from the start.
 */
#include "content/screens/startup/title.h"

#include "content/photographs/title_art.h"
#include "content/screens/kit/kit.h"
#include "game/base/ui/widgets/version_ui.h"

namespace Content {
namespace {

constexpr float LogoWidth = 560;
constexpr float Inset = 80;

Ui::Node KeyArt() {
    constexpr float ScrimWidth = 880;
    constexpr float ScrimDarkness = 0.8f;
    const auto layer = [](TextureRef texture) { return Photo(Ui::Picture::Of(std::move(texture))).Radius(0); };
    // Darkens the side where the logo and the texts stand. With an inset of 80 and a width of 560
    // they end at 640, well inside the strip's 880, before it has faded out.
    const Ui::Node scrim = Block(Theme::Ink.WithAlpha(ScrimDarkness)).FadeTo(Theme::Ink.WithAlpha(0), true);
    return Stack(layer(KeyArtSky()), layer(KeyArtLand()), scrim.Dock(Side::Left).Width(ScrimWidth))
        .Named("Backdrop")
        .Background(Theme::Ink);
}

Ui::Node WithLogo(const Ui::Node& backdrop) {
    return Stack(backdrop, Logo(LogoWidth).Anchor(At::Left, {Inset, Inset}));
}

}  // namespace

Ui::Node Logo(float width) {
    return PictureBox(Ui::Picture::Of(LogoPicture())).Size(width, width / LogoAspect).Named("Logo");
}

Ui::Node VersionLabel() {
    const Ui::Node label = Value().Caption().Named("Version");
    label.Add<Kestrum::UI::VersionUI>();
    return label;
}

Ui::Node LoopingBar() {
    constexpr float Height = 8;
    constexpr float SweepSeconds = 1.4f;
    constexpr float Length = LogoWidth / 4;
    const Ui::Node runner = Block(Theme::Accent).Dock(Side::Left).Width(Length);
    // The runner is 560 / 4 = 140 long. It moves from -140, just outside the left edge, to 560,
    // just outside the right one, so it covers 700 units in 1.4 seconds. Clipping hides it at both
    // ends, and the state names itself as the next one, which repeats the sweep without a visible
    // jump.
    runner.State({.name = "Sweep",
                  .tracks = {{.property = Ui::Property::ShiftX,
                              .from = -Length,
                              .to = LogoWidth,
                              .seconds = SweepSeconds,
                              .ease = Ease::InOutSine}},
                  .next = "Sweep"});
    runner.Get<Ui::Animator>()->defaultState = "Sweep";
    return Stack(runner).Named("Looping bar").Background(Theme::Line).Clipped(Theme::Radius).Size(LogoWidth, Height);
}

Ui::Node TitleArt() {
    return WithLogo(KeyArt());
}

Ui::Node InTitleCorner(const Ui::Node& node) {
    return node.Width(LogoWidth).Anchor(At::BottomLeft, {Inset, Inset});
}

Ui::Node BelowLogo(const Ui::Node& dialog) {
    // The dialog must have a part named "Card". The part also takes the logo's width here.
    InTitleCorner(dialog.Part("Card"));
    return dialog.Background(Colors::Clear);
}

Ui::Node TitlePage() {
    constexpr float LogoAloneSeconds = 0.3f;
    constexpr float RevealSeconds = 0.6f;
    // The first frame with the key art takes long, so the logo is shown before it.
    const Ui::Node backdrop = KeyArt().Alpha(0).State(
        {.name = "Reveal", .tracks = {{.to = 1, .start = LogoAloneSeconds, .seconds = RevealSeconds}}});
    backdrop.Get<Ui::Animator>()->defaultState = "Reveal";
    // The logo is a sibling of the fading backdrop, not its child, so it stays fully visible on
    // the ink. The art starts to appear after 0.3 seconds and is complete at 0.3 + 0.6 = 0.9
    // seconds.
    return Stack(Block(Theme::Ink), WithLogo(backdrop), InTitleCorner(LoopingBar()),
                 VersionLabel().Anchor(At::BottomRight, {Theme::Margin, Theme::Margin}));
}

}  // namespace Content
