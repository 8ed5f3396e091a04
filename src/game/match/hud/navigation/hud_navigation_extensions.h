/// Calculates positions on the compass and the maps, and places markers there.
#pragma once

#include <optional>
#include <vector>

#include "engine/core/math.h"
#include "game/match/hud/navigation/marker_prefabs.h"

namespace Tollvane::Markers {
class HUDNavigationElement;
}

namespace Tollvane::Markers::HUDNavigationExtensions {

/// Degrees clockwise from north, 0..360; 0 for a vertical direction.
float Bearing(Vec3 direction);

/// Returns a marker's scale or opacity at `toEdge` metres inside the rim. It rises from `minimum` at 1 m to 1 at
/// `fullAt` metres.
float EdgeFalloff(float toEdge, float fullAt, float minimum);

/// The room that a label takes up in a row, relative to the row's middle.
struct RowSpan {
    float centre = 0;
    float width = 0;
};

/// Returns the place nearest to `wanted` where a label of that width overlaps none of the `taken` ones. It is at most
/// `reach` from the middle.
std::optional<float> FreePlace(RowSpan wanted, float reach, const std::vector<RowSpan>& taken);

/// The area that a marker or a name covers on the full map, relative to the map's middle.
struct MapLabel {
    Vec2 centre;
    Vec2 size;
    bool isMarker = false;
};

/// Returns the place for a soldier's name, where it covers no other label, is as near his arrow as possible, and
/// preferably not next to another marker. The name stays where it is unless another place is much better. `name` must
/// be an element of `labels`.
Vec2 PlaceForName(const MapLabel& name, const MapLabel& arrow, const std::vector<MapLabel>& labels);

/// Where a point of a north-up map lies once the map is turned so that `heading` is up.
Vec2 MinimapRotationOffset(float heading, Vec2 point);

Vec3 GetPosition(const HUDNavigationElement& element);
/// The vector from that position to the element.
Vec3 GetPositionOffset(const HUDNavigationElement& element, Vec3 position);
/// The horizontal distance in m.
float GetDistance(const HUDNavigationElement& element, Vec3 position);

/// Returns whether there is a marker and it is now visible.
bool SetMarkerActive(const Ref<MarkerPrefab>& marker, bool active);
/// `place` is relative to the middle of the marker's container.
void SetMarkerPosition(const MarkerPrefab& marker, Vec2 place);
void SetMarkerScale(const MarkerPrefab& marker, float scale);
void SetMarkerFade(const MarkerMinimapPrefab& marker, float alpha);
/// The element must have a compass marker.
void ShowCompassBarDistance(const HUDNavigationElement& element, int metres);

}  // namespace Tollvane::Markers::HUDNavigationExtensions
