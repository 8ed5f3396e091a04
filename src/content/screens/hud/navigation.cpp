/*
 * Builds the three navigation views of the HUD: the compass strip, the round minimap and the full
 * map. Their nodes are bound to the reference structs of the navigation canvas, which can then
 * move, fill and show them. Both maps get their layers from MapLayers and differ in the inset, the
 * ground and the clipping. The full map also needs the navigation system, which takes its touchpad
 * and handles zooming and finding the player.
 */
#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/key_cap.h"
#include "content/screens/kit/kit.h"
#include "content/screens/menu/network_screens.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/hud/navigation/player_hud_navigation_system.h"
#include "game/services/input/touchpad.h"

namespace Content::Hud {
namespace {

// Shared by the marks and their window, so that the marks fill the strip exactly.
constexpr float CompassHeight = 32;
constexpr float MarkWidth = 48;

/// The text for a bearing, over a line that shows its exact place.
Ui::Node CompassMark(int bearing) {
    // The bearing must be from 0 to 359, because it selects one of eight names: 135 / 45 = 3 gives
    // "compassSE", while 360 would give 8, past the end. Other bearings show their number,
    // slightly fainter.
    constexpr int DegreesPerPoint = 45;
    constexpr const char* Points[] = {"compassN", "compassNE", "compassE", "compassSE",
                                      "compassS", "compassSW", "compassW", "compassNW"};
    const bool isPoint = bearing % DegreesPerPoint == 0;
    const Ui::Node name =
        isPoint ? Label(Points[bearing / DegreesPerPoint]) : Value(std::to_string(bearing)).FontSize(Theme::SmallText);
    const Color color = isPoint ? Theme::Text : Theme::Text.WithAlpha(0.8f);
    // North stands out in the accent colour.
    return Stack(name.Strong().Centered().Tint(bearing == 0 ? Theme::Accent : color),
                 Block(Theme::Text.WithAlpha(0.6f)).Size(1, 5).Anchor(At::Bottom))
        .Size(MarkWidth, CompassHeight)
        .Anchor(At::Center);
}

/// The map's picture with its markers, which stay `inset` away from the edge. `ground` is visible where the picture
/// ends.
Ui::Node MapLayers(Navigation::MapReferences& map, float inset, const std::vector<Ui::Node>& ground = {}) {
    constexpr Color Dimmed = Color::Hex(0xC4C4C4);  ///< Darkens the picture, so that markers stand out from sand.
    // The block is the mask. Its layers lie from back to front: ground, picture, markers. The
    // inset shrinks just the marker layer, so the picture still reaches the edge.
    return Block(Theme::Ink)
        .Bind(map.MapMaskImage)
        .Children(ground, PictureBox().Named("Map picture").Tint(Dimmed).Anchor(At::Center).Bind(map.MapContainer),
                  Stack().Named("Markers").Margin(inset).Bind(map.ElementContainer));
}

// A dot without a fill, of which the border alone is visible.
Ui::Node Rim(float diameter, Color color, float width) {
    return Dot(diameter, Colors::Clear).Border(color, width).Floating().Anchor(At::Center);
}

Ui::Node MapButton(std::string icon, std::string name, Key key) {
    return WithKeyBelow(IconButton(std::move(icon)).Named(std::move(name)), key);
}

}  // namespace

Ui::Node Compass(const Ref<Navigation>& navigation) {
    constexpr float FromTop = Theme::Margin;
    constexpr Vec2 ReadingSize{48, 20};
    constexpr float MarkerHeight = 28;
    constexpr float CornerWidth = 392;  ///< The width of the panels in the upper corners of the screen.
    constexpr float HalfMarker = 40;    ///< Half a marker's width, so that no marker reaches into the corner panels.
    constexpr int DegreesPerMark = 5;
    Navigation::CompassBarReferences& bar = navigation->CompassBar;

    // Clipped, because the marks of the whole circle are on the tape and those outside the window
    // must not show.
    const Ui::Node marks = Stack().Named("Tape").Clipped().Bind(bar.Compass);
    // Makes 360 / 5 = 72 marks in ascending order, so the mark at index i stands for 5 * i
    // degrees. The step has to divide 45, or some of the named points would be skipped. The marks
    // start hidden, all in the same place.
    for (int bearing = 0; bearing < 360; bearing += DegreesPerMark) {
        marks.Children(CompassMark(bearing).Alpha(1).Hidden().Bind(bar.Marks));
    }
    // The pointer comes after the tape and outside its clipping, so it stays whole although it
    // sticks out 10 units at the top.
    const Ui::Node window = Stack(marks, Icon("menu-down", 24).Tint(Theme::Accent).Anchor(At::Top, {0, -10}))
                                .Named("Compass window")
                                .Background(Theme::Shade)
                                .FadeTo(Theme::Glass);
    const Ui::Node reading =
        Value().Named("Bearing").Strong().FontSize(Theme::SmallText).Centered().Background(Theme::Shade);
    // Puts the markers in a row of their own, 4 units below the strip.
    const float markersFromTop = FromTop + CompassHeight + 4;
    // The strip takes the width that the corners leave: on a canvas 1280 units wide, 1280 - 2 *
    // 392 = 496. The row of markers is 40 units shorter at each end, so 416. The reading is moved
    // up by its own height and sits directly on top of the strip.
    return Stack(window.Dock(Side::Top).Height(CompassHeight).Margin({CornerWidth, FromTop, CornerWidth, 0}),
                 reading.Size(ReadingSize.x, ReadingSize.y)
                     .Anchor(At::Top, {0, FromTop - ReadingSize.y})
                     .Bind(bar.CurrentDegreesText),
                 Stack()
                     .Named("Markers")
                     .Dock(Side::Top)
                     .Height(MarkerHeight)
                     .Margin({CornerWidth + HalfMarker, markersFromTop, CornerWidth + HalfMarker, 0})
                     .Bind(bar.ElementContainer))
        .Named("Compass");
}

Ui::Node Minimap(const Ref<Navigation>& navigation) {
    // Half the side of the base's marker, so that this marker touches the rim at most.
    constexpr float MarkerRadius = 12;
    const Ui::Node layers = MapLayers(navigation->Minimap, MarkerRadius).Clipped(Ui::FullyRound);
    // The own arrow is fixed in the centre, in front of the markers. The rims are siblings of the
    // clipped layers, so the circle does not cut them: a dark one 8 units wider than the map, and
    // a thin light one on its edge.
    const Ui::Node minimap =
        Stack(layers, Arrow(24, Theme::Text).Named("Own arrow").Anchor(At::Center).Bind(navigation->PlayerIndicator),
              Rim(MinimapDiameter + 8, Theme::Shade, 5), Rim(MinimapDiameter, Theme::Text.WithAlpha(0.7f), 1.5f))
            .Named("Minimap")
            .Size(MinimapDiameter)
            .Anchor(At::TopLeft, Vec2(Theme::Margin))
            .OnClick(navigation, &Navigation::OpenFullmap)
            .Bind(navigation->Minimap.Panel);
    // The key's name is in the corner outside the circle, where it hides no marker on the rim.
    WithKey(minimap, Key::M).Part("Key").Anchor(At::BottomRight, Vec2(-4));
    return minimap;
}

Ui::Node FullMap(const Ref<Navigation>& navigation, const Ref<NavigationSystem>& system) {
    // The chart backdrop fills the area that the map's picture leaves free. With no inset, markers
    // may come right up to the edge.
    const Ui::Node layers = MapLayers(navigation->Fullmap, 0, {ChartBackdrop()}).Named("Map pad").Clipped();
    // Sits on the map's layers, behind the buttons, and is handed to the system, which reads the
    // drags from it.
    system->fullmapTouchpad = layers.Add<Kestrum::InputSystem::AdvancedTouchpad>();
    // M is also the key on the minimap, which opens this map.
    const Ui::Node close = WithKeyBelow(CloseButton().OnClick(navigation, &Navigation::CloseFullmap), Key::M);
    const Ui::Node tools = Column(
        {.gap = UsesTouchControls() ? Theme::Gap : Theme::Margin},
        MapButton("plus", "Zoom in", Key::X).OnClick(system, &NavigationSystem::OnClickFullmapZoomIn),
        MapButton("minus", "Zoom out", Key::Z).OnClick(system, &NavigationSystem::OnClickFullmapZoomOut),
        MapButton("crosshairs-gps", "Find me", Key::V).OnClick(system, &NavigationSystem::OnClickPlayerPosition));
    const Ui::Node title = HudPlate()
                               .Background(Theme::Panel)
                               .Height(Theme::ControlHeight)
                               .Children(Icon("map").Muted(), Label("hudMap").Heading());
    // The map comes first, so the title, the buttons and the connection readout lie in front of
    // it. PanelAnimator precedes Bind, which passes both the panel and its animator to the canvas.
    return Stack(layers, title.Anchor(At::TopLeft, Vec2(Theme::Margin)),
                 close.Anchor(At::TopRight, Vec2(Theme::Margin)), tools.Anchor(At::BottomRight, Vec2(Theme::Margin)),
                 ConnectionReadout().Anchor(At::BottomLeft, Vec2(Theme::Margin)))
        .Named("Full map")
        .PanelAnimator()
        .Bind(navigation->Fullmap.Panel, navigation->fullmapAnimator);
}

}  // namespace Content::Hud
