/// The arithmetic of the compass and the maps, and what it does to their markers.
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

/// A marker's scale or opacity at `toEdge` metres inside the rim: `minimum` up to 1 m, and 1 from `fullAt` metres on.
float EdgeFalloff(float toEdge, float fullAt, float minimum);

/// Part of a row or a column of labels, from its middle.
struct RowSpan {
    float centre = 0;
    float width = 0;
};

/// The place nearest to `wanted` where that width meets nothing that is `taken`, at most `reach` from the middle.
std::optional<float> FreePlace(RowSpan wanted, float reach, const std::vector<RowSpan>& taken);

/// What a marker or a name covers of the full map, from the map's middle.
struct MapLabel {
    Vec2 centre;
    Vec2 size;
    bool isMarker = false;
};

/// Where a soldier's name, itself one of the `labels`, covers none of the others: at his arrow, or as near to it as
/// there is room, and rather not next to another marker. It stays where it is unless another place is much better.
Vec2 PlaceForName(const MapLabel& name, const MapLabel& arrow, const std::vector<MapLabel>& labels);

/// Where a point of a north-up map lies once the map is turned so that `heading` is up.
Vec2 MinimapRotationOffset(float heading, Vec2 point);

Vec3 GetPosition(const HUDNavigationElement& element);
/// From that position to the element.
Vec3 GetPositionOffset(const HUDNavigationElement& element, Vec3 position);
/// On the ground, whatever the heights.
float GetDistance(const HUDNavigationElement& element, Vec3 position);

/// Answers whether there is a marker and it shows.
bool SetMarkerActive(const Ref<MarkerPrefab>& marker, bool active);
/// From the middle of its container.
void SetMarkerPosition(const MarkerPrefab& marker, Vec2 place);
void SetMarkerScale(const MarkerPrefab& marker, float scale);
void SetMarkerFade(const MarkerMinimapPrefab& marker, float alpha);
/// The element must have a compass marker.
void ShowCompassBarDistance(const HUDNavigationElement& element, int metres);

}  // namespace Tollvane::Markers::HUDNavigationExtensions
