/*
 * Works out where labels and markers go, and applies results to the marker widgets. The
 * calculations depend on their arguments alone and keep no state between calls. FreePlace searches
 * along one row and PlaceForName over the whole map, and both try a limited set of places, mostly
 * ones that touch a label already there. The functions at the end read an element's position or
 * change a marker.
 */
#include "game/match/hud/navigation/hud_navigation_extensions.h"

#include <algorithm>
#include <cmath>

#include <fmt/core.h>

#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/text.h"
#include "game/match/hud/navigation/hud_navigation_element.h"

namespace Tollvane::Markers::HUDNavigationExtensions {
namespace {

/// Because of rounding, labels that only touch may seem to overlap by this much.
constexpr float Rounding = 0.5f;

/// Returns 0 for a point on the label.
float DistanceFrom(const MapLabel& label, Vec2 point) {
    // Measures how far the point lies beyond the half size on each axis. For a 40 by 10 label, a
    // point (23, 9) from its centre is (3, 4) outside, so the result is 5.
    return glm::length(glm::max(glm::abs(label.centre - point) - label.size / 2.0f, Vec2()));
}

}  // namespace

float Bearing(Vec3 direction) {
    // With x as the first argument, +z gives 0 and +x gives 90. For -x, atan2 gives -90, which
    // becomes 270.
    const float degrees = Degrees(std::atan2(direction.x, direction.z));
    return degrees < 0 ? degrees + 360 : degrees;
}

float EdgeFalloff(float toEdge, float fullAt, float minimum) {
    // With `fullAt` 5 and `minimum` 0.5, 3 m is halfway between 1 and 5, so the result is 0.75.
    return Lerp(minimum, 1, InverseLerp(1, fullAt, toEdge));
}

std::optional<float> FreePlace(RowSpan wanted, float reach, const std::vector<RowSpan>& taken) {
    const auto isFree = [&](float place) {
        // The reach limits the label's centre, so its edge may stick out by half its width.
        return std::abs(place) <= reach && std::ranges::none_of(taken, [&](const RowSpan& other) {
                   return std::abs(place - other.centre) < (wanted.width + other.width) / 2 - Rounding;
               });
    };
    if (isFree(wanted.centre)) {
        return wanted.centre;
    }
    std::optional<float> nearest;
    for (const RowSpan& other : taken) {
        for (const float side : {-1.f, 1.f}) {
            // Tries the places just left and right of each label. If 0 is wanted with width 20 and
            // a label of width 30 is at 5, these are -20 and 30, and -20 wins.
            const float place = other.centre + side * (wanted.width + other.width) / 2;
            const bool isNearer = !nearest || std::abs(place - wanted.centre) < std::abs(*nearest - wanted.centre);
            if (isNearer && isFree(place)) {
                nearest = place;
            }
        }
    }
    return nearest;
}

Vec2 PlaceForName(const MapLabel& name, const MapLabel& arrow, const std::vector<MapLabel>& labels) {
    const auto isFree = [&](Vec2 place, float overlap) {
        return std::ranges::none_of(labels, [&](const MapLabel& other) {
            const Vec2 gap = glm::abs(place - other.centre) - (name.size + other.size) / 2.0f;
            // `name` is recognised by its address, so a copy would block its own place. Labels
            // overlap only if both gaps are negative: with gaps of -10 and -3, the place is free
            // when an overlap of 4 is allowed, but not with 0.5.
            return &other != &name && std::max(gap.x, gap.y) < -overlap;
        });
    };
    const auto toArrow = [&](Vec2 place) { return DistanceFrom({place, name.size}, arrow.centre); };
    const auto misleading = [&](Vec2 place) {
        // A name misleads if another marker is nearer than its own. The whole name, its inner half and its middle are
        // measured, and the worst result counts.
        float most = 0;
        for (const float share : {1.0f, 0.5f, 0.0f}) {
            const MapLabel part{place, name.size * Vec2(share, 1)};
            const float toOwn = DistanceFrom(part, arrow.centre);
            for (const MapLabel& other : labels) {
                if (other.isMarker) {
                    most = std::max(most, toOwn - DistanceFrom(part, other.centre));
                }
            }
        }
        return most;
    };
    const auto cost = [&](Vec2 place) {
        constexpr float Weight = 3;  // A misleading place is worse than a distant one.
        // A name 20 from its arrow, with another marker at worst 8 nearer, costs 20 + 3 * 8 = 44.
        return toArrow(place) + Weight * misleading(place);
    };

    // The best place is in line with the arrow or touches another label, so only such places are tried.
    std::vector<float> columns{arrow.centre.x};
    // One row touches the arrow's edge and the other is level with its middle.
    std::vector<float> rows{arrow.centre.y - (name.size.y + arrow.size.y) / 2, arrow.centre.y};
    for (const MapLabel& other : labels) {
        const Vec2 apart = (name.size + other.size) / 2.0f;
        for (const float side : {-1.f, 1.f}) {
            columns.push_back(other.centre.x + side * apart.x);
            rows.push_back(other.centre.y + side * apart.y);
        }
    }
    // Remains the result if no place is free.
    Vec2 best = arrow.centre;
    float least = Infinity;
    // Names move only for a clear gain, or they would jump to and fro while soldiers walk.
    constexpr float LittleOverlap = 4;
    constexpr float LittleGain = 15;
    if (isFree(name.centre, LittleOverlap)) {
        best = name.centre;
        // If staying costs 44, another place must cost less than 29. A name whose cost is 15 or
        // less stays.
        least = cost(best) - LittleGain;
    }
    for (const float y : rows) {
        for (const float x : columns) {
            const Vec2 place{x, y};
            // The cost is never below the distance to the arrow, so this cheap test comes first
            // and spares most of the work on distant places.
            if (toArrow(place) < least && isFree(place, Rounding) && cost(place) < least) {
                best = place;
                least = cost(place);
            }
        }
    }
    return best;
}

Vec2 MinimapRotationOffset(float heading, Vec2 point) {
    // With heading 90, the eastern point (1, 0) moves to (0, 1), the top.
    return Vec2(Euler(0, 0, heading) * Vec3(point, 0));
}

Vec3 GetPosition(const HUDNavigationElement& element) {
    return element.GetEntity().Position();
}

Vec3 GetPositionOffset(const HUDNavigationElement& element, Vec3 position) {
    return GetPosition(element) - position;
}

float GetDistance(const HUDNavigationElement& element, Vec3 position) {
    return glm::length(Flat(GetPositionOffset(element, position)));
}

bool SetMarkerActive(const Ref<MarkerPrefab>& marker, bool active) {
    if (marker) {
        marker->GetEntity().SetActive(active);
    }
    // An empty marker is allowed, since templates may be missing. The result tells the caller
    // whether there is anything to place.
    return marker && active;
}

void SetMarkerPosition(const MarkerPrefab& marker, Vec2 place) {
    marker.PrefabRect->SetOffset(place);
}

void SetMarkerScale(const MarkerPrefab& marker, float scale) {
    marker.GetEntity().SetLocalScale({scale, scale, 1});
}

void SetMarkerFade(const MarkerMinimapPrefab& marker, float alpha) {
    marker.PrefabCanvasGroup->SetAlpha(alpha);
}

void ShowCompassBarDistance(const HUDNavigationElement& element, int metres) {
    Ui::Text& text = *element.CompassBar->DistanceText;
    // The setting is read on each call, so a change takes effect at the next one.
    text.SetEnabled(element.Settings.useCompassBarDistanceText);
    text.SetText(fmt::format("{}m", metres));
}

}  // namespace Tollvane::Markers::HUDNavigationExtensions
