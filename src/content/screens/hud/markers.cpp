/*
 * Creates the templates for markers on the compass and the maps, and the layers for name tags and
 * damage arcs. A template adds its marker component to the root first and then binds icons and
 * texts to the component's fields, through which the navigation code reaches them at run time.
 * Arrow and damage arc are painted in a unit square whose y grows downward. In offsets from a
 * node's centre, by contrast, positive y is up.
 */
#include "content/pictures/painted.h"
#include "content/screens/hud/hud_parts.h"
#include "content/screens/kit/kit.h"
#include "content/tables/symbols.h"
#include "game/match/hud/hurt_hud.h"
#include "game/match/hud/name_tags.h"
#include "game/match/hud/navigation/marker_prefabs.h"
#include "game/services/settings/option_helpers.h"

namespace Content::Hud {
namespace {

using namespace Kestrum::Morvask2::UI;
using namespace Tollvane::Markers;

// Sides of the map markers. Where a disc lies behind the icon, the icon is smaller: by 8 for the
// base, 10 for a task, and 6 for parks, helipads and supplies.
constexpr float SoldierSize = 20;
constexpr float TaskSize = 28;
constexpr float BaseSize = 24;
constexpr float ParkSize = 20;
constexpr const char* BaseIcon = "tent";
// Between the centres of the place and its name. For the base this is 24 / 2 + 20 / 2 = 22, so the
// name begins where the icon ends.
constexpr float NameFromPlace = 22;

void PaintArrow(Painter painter) {
    // The first corner is repeated at the end to close the outline. The third one, at 0.68, is the
    // notch in the arrow's tail.
    const std::vector<Vec2> corners{{0.5f, 0.1f}, {0.82f, 0.86f}, {0.5f, 0.68f}, {0.18f, 0.86f}, {0.5f, 0.1f}};
    // The outline is painted first, and the polygon covers its inner half. The polygon is white,
    // so that it takes on the tint given in Arrow(). It closes by itself and needs no repeated
    // corner.
    painter.Use(Theme::Ink).Line(corners, 0.14f).Use(Colors::White).Polygon({corners.begin(), corners.end() - 1});
}

/// Draws a crescent on a ring. Its light edge stands out from hills even for players who cannot see red.
void PaintDamageArc(Painter painter) {
    constexpr int Steps = 24;
    // Leaves room for half the line's width: 0.455 + 0.016 is still below 0.5, the edge of the
    // picture.
    constexpr float Radius = 0.455f;
    constexpr float HalfSpan = Radians(HurtHUD::MarkerSpan / 2);
    const auto crescent = [&](Color color, float narrowest, float widest) {
        painter.Use(color);
        Vec2 last;
        for (int step = -Steps; step <= Steps; ++step) {
            const float share = float(step) / Steps;
            const float angle = HalfSpan * share;
            // Angle 0 is the top of the ring, at (0.5, 0.045). Positive angles go clockwise.
            const Vec2 point = Vec2(0.5f) + Radius * Vec2(std::sin(angle), -std::cos(angle));
            // The first step has no point before it to draw from.
            if (step > -Steps) {
                // Squaring makes both halves alike and the taper smooth. For the light layer the
                // width is 0.032 in the middle, 0.027 halfway to an end (share 0.5, squared 0.25)
                // and 0.012 at the end.
                painter.Line({last, point}, Lerp(widest, narrowest, share * share));
            }
            last = point;
        }
    };
    // The light crescent goes first and is wider, so an edge of it stays visible around the red
    // one: 0.005 on each side in the middle and 0.004 at the ends.
    crescent(Theme::Text, 0.012f, 0.032f);
    crescent(Theme::Negative, 0.004f, 0.022f);
}

/// Adds the icon of a map marker, centred on the place that it marks.
void DressMapMarker(const Ui::Node& root, const Ui::Node& icon, float size) {
    constexpr float HintSize = 20;
    const Ref<MarkerMinimapPrefab> marker = root.Add<MarkerMinimapPrefab>();
    // Negative offsets lead out of the marker at the top and at the bottom alike. Of a hint's 20
    // units, 12 lie outside the marker and 8 over it.
    const Vec2 outside{0, -0.6f * HintSize};
    // Both hints start hidden. They are bound to the marker, which can show them for places above
    // or below.
    root.Size(size)
        .Anchor(At::Center)
        .Children(icon.Anchor(At::Center).Bind(marker->Icon),
                  Icon("menu-up", HintSize).Anchor(At::Top, outside).Hidden().Bind(marker->ArrowAbove),
                  Icon("menu-down", HintSize).Anchor(At::Bottom, outside).Hidden().Bind(marker->ArrowBelow))
        .Bind(marker->PrefabRect, marker->PrefabCanvasGroup);
}

// Shared by the base's plain and named markers, so that it looks the same on both maps.
void DressBaseMarker(const Ui::Node& root) {
    root.Background(Theme::Ink).Border(Theme::Text, 2).Round();
    DressMapMarker(root, Icon(BaseIcon, BaseSize - 8), BaseSize);
}

// `above` is the distance from the centre of the parent to the centre of the name. A negative
// value puts the name below.
Ui::Node NameOfPlace(const std::string& nameKey, float above) {
    constexpr Vec2 Size{200, 20};
    const Ui::Node name = Label(nameKey).Strong().FontSize(Theme::SmallText).Centered().Shadowed();
    return name.Size(Size.x, Size.y).Anchor(At::Center, {0, above});
}

Template NameTagTemplate() {
    return NodeTemplate("Name tag", [](const Ui::Node& root) {
        const Ref<PlayerNameTag> tag = root.Add<PlayerNameTag>();
        // Set before the plate is built, because the plate takes its background from this field.
        tag->dark = Theme::Shade;
        const Ui::Node line =
            HudPlate({.gap = Theme::Gap / 2, .padding = Ui::Edges(Theme::Gap, 2)})
                .Children(
                    PictureBox().Size(20).Bind(tag->rankImage),
                    Value().Strong().FontSize(Theme::SmallText).Tint(Theme::Accent).Bind(tag->rankText),
                    Value().Literal().Strong().FontSize(Theme::SmallText).Margin({4, 0, 0, 0}).Bind(tag->nameText));
        // The tag grows upward from its position, so that it never covers the soldier.
        root.Anchor(At::Center)
            .Pivot(At::Bottom)
            .Children(line.Background(tag->dark).Bind(tag->plate))
            .Faded()
            .Bind(tag->canvasGruop);
    });
}

}  // namespace

// One painted picture serves all sizes and colours.
Ui::Node Arrow(float size, Color color) {
    return PictureBox(Painted("hud/arrow", PaintArrow)).Size(size).Tint(color);
}

Template CompassMarker(Marked what) {
    return NodeTemplate("Compass marker", [what](const Ui::Node& root) {
        const Ref<MarkerCompassBarPrefab> marker = root.Add<MarkerCompassBarPrefab>();
        // A task's picture box starts empty and is bound as the marker's icon, to be filled later.
        // Kinds other than task and base share the dot.
        const Ui::Node icon = what == Marked::Task   ? PictureBox().Size(20).Tint(Theme::Accent)
                              : what == Marked::Base ? Icon(BaseIcon, 20)
                                                     : Dot(10, Theme::Friend);
        const Ui::Node pill = HudPlate({.gap = 6, .padding = Ui::Edges(Theme::Gap, 2)}).Round();
        pill.Children(icon.Bind(marker->Icon), Value().Strong().FontSize(Theme::SmallText).Bind(marker->DistanceText));
        root.Anchor(At::Center).Children(pill).Bind(marker->PrefabRect);
    });
}

Template MapMarker(Marked what) {
    return NodeTemplate("Map marker", [what](const Ui::Node& root) {
        // The disc is the background of the root itself. Impact and soldier have none, so their
        // icons fill the whole marker. A new kind without a branch of its own would show up as a
        // soldier's arrow.
        if (what == Marked::Task) {
            root.Background(Theme::Ink).Border(Theme::Accent, 2).Round();
            DressMapMarker(root, PictureBox().Size(TaskSize - 10).Tint(Theme::Accent), TaskSize);
        } else if (what == Marked::Base) {
            DressBaseMarker(root);
        } else if (what == Marked::VehiclePark) {
            root.Background(Theme::Ink.WithAlpha(0.8f)).Round();
            DressMapMarker(root, Icon("car", ParkSize - 6), ParkSize);
        } else if (what == Marked::Helipads) {
            root.Background(Theme::Ink.WithAlpha(0.8f)).Round();
            DressMapMarker(root, PictureBox(Painted("helicopter", Symbols::Helicopter)).Size(ParkSize - 6), ParkSize);
        } else if (what == Marked::Supply) {
            root.Background(Theme::Ink.WithAlpha(0.8f)).Round();
            DressMapMarker(root, PictureBox(Painted("cartridges", Symbols::Cartridges)).Size(ParkSize - 6), ParkSize);
        } else if (what == Marked::Impact) {
            DressMapMarker(root, Icon("crosshairs", TaskSize).Tint(Theme::Negative), TaskSize);
        } else {
            DressMapMarker(root, Arrow(SoldierSize, Theme::Friend), SoldierSize);
        }
    });
}

Template NamedMapMarker() {
    return NodeTemplate("Map marker", [](const Ui::Node& root) {
        constexpr float Size = 28;
        constexpr Vec2 NameSize{240, 20};
        DressMapMarker(root, Arrow(Size, Theme::Friend), Size);
        const Ui::Node name = Value().Literal().Strong().FontSize(Theme::SmallText).Centered().Shadowed();
        // The offset is -(28 + 20) / 2 - 2 = -26, which leaves 2 units between the arrow and the
        // name below it. The lookup works because DressMapMarker has already added the component.
        root.Children(name.Size(NameSize.x, NameSize.y)
                          .Anchor(At::Center, {0, -(Size + NameSize.y) / 2 - 2})
                          .Bind(root.Get<MarkerMinimapPrefab>()->usernameText));
    });
}

Template NamedBaseMarker() {
    return NodeTemplate("Map marker", [](const Ui::Node& root) {
        DressBaseMarker(root);
        // The base's name is above the icon, where it does not overlap the names of players at the base.
        root.Children(NameOfPlace("hudBase", NameFromPlace).Bind(root.Get<MarkerMinimapPrefab>()->placeNameText));
    });
}

Template PlaceName(std::string nameKey) {
    return NodeTemplate("Place name", [nameKey = std::move(nameKey)](const Ui::Node& root) {
        const Ref<MarkerMinimapPrefab> marker = root.Add<MarkerMinimapPrefab>();
        // There is no icon, so the root is a mere point. The name hangs 22 units below it.
        root.Size(0).Anchor(At::Center).Bind(marker->PrefabRect, marker->PrefabCanvasGroup);
        root.Children(NameOfPlace(nameKey, -NameFromPlace).Bind(marker->placeNameText));
    });
}

Ui::Node NameTags(const Soldier& soldier) {
    // BuildHud finds the layer by this name.
    const Ui::Node layer = Stack().Named("Name tags");
    const Ref<PlayersNameTags> tags = layer.Add<PlayersNameTags>();
    tags->myPlayerBehaviour = soldier;
    tags->playerNameTagPrefab = NameTagTemplate();
    // The option helper gets the canvas group of the whole layer, so the player's setting applies
    // to all tags at once.
    return layer.Bind(layer.Add<Kestrum::UI::NametagOptionHelper>()->m_CanvasGroup);
}

Ui::Node DamageMarkers(const Soldier& soldier) {
    const Ui::Node layer = Stack().Named("Damage markers");
    const Ref<HurtHUD> hurt = layer.Add<HurtHUD>();
    hurt->player = soldier;
    hurt->hurtPrefab = NodeTemplate("Damage marker", [](const Ui::Node& root) {
        // The arc turns about the centre of its ring. Only the part of the picture with the arc is drawn, because the
        // rest is transparent.
        constexpr int Ring = 440;
        // Reaches 80 units to each side of the top. On a ring with a radius of about 200, that
        // holds an arc of roughly 23 degrees each way. A wider MarkerSpan needs a wider cut-out.
        constexpr Vec2 Size{160, 64};
        constexpr float Left = (Ring - Size.x) / 2;
        Ui::Picture arc = Painted("hud/damage", PaintDamageArc, Ring);
        // In shares of the picture: x from 140 / 440 to 300 / 440 and y from 0 to 64 / 440.
        arc.region = {Vec2(Left, 0) / float{Ring}, Vec2(Left + Size.x, Size.y) / float{Ring}};
        // The pivot is the centre of the ring, 220 units below the top edge. Counted from the
        // bottom in heights of the node, that is 1 - 220 / 64 = -2.44, far outside the node, so
        // turning it moves the arc along the ring.
        root.Size(Size.x, Size.y).Anchor(At::Center).Pivot({0.5f, 1 - Ring / 2.0f / Size.y});
        // White leaves the painted colours unchanged.
        root.Background(Colors::White).Radius(0);
        root.Get<Ui::Image>()->SetPicture(std::move(arc));
    });
    return layer;
}

}  // namespace Content::Hud
