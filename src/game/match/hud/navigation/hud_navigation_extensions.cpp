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

/// Labels that only touch may seem to overlap by so much.
constexpr float Rounding = 0.5f;

}  // namespace

float Bearing(Vec3 direction) {
    const float degrees = Degrees(std::atan2(direction.x, direction.z));
    return degrees < 0 ? degrees + 360 : degrees;
}

float EdgeFalloff(float toEdge, float fullAt, float minimum) {
    return Lerp(minimum, 1, InverseLerp(1, fullAt, toEdge));
}

std::optional<float> FreePlace(RowSpan wanted, float reach, const std::vector<RowSpan>& taken) {
    const auto isFree = [&](float place) {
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
            const float place = other.centre + side * (wanted.width + other.width) / 2;
            const bool isNearer = !nearest || std::abs(place - wanted.centre) < std::abs(*nearest - wanted.centre);
            if (isNearer && isFree(place)) {
                nearest = place;
            }
        }
    }
    return nearest;
}

Vec2 PlaceForName(const MapLabel& name, const MapLabel& arrow, const std::vector<MapLabel>& taken) {
    constexpr Vec2 Sides[] = {{0, -1},   {0, 1},     {1, 0},     {-1, 0},     {0.5f, -1}, {-0.5f, -1},
                              {0.5f, 1}, {-0.5f, 1}, {1, -0.5f}, {-1, -0.5f}, {1, 0.5f},  {-1, 0.5f},
                              {1, -1},   {-1, -1},   {1, 1},     {-1, 1}};
    std::vector<Vec2> places;
    for (const Vec2& side : Sides) {
        places.push_back(arrow.centre + side * (arrow.size + name.size) / 2.0f);
    }
    // First where it stands already, or names would jump to and fro while soldiers walk.
    const auto isThere = [&](Vec2 place) { return glm::distance(place, name.centre) < 1; };
    if (const auto present = std::ranges::find_if(places, isThere); present != places.end()) {
        std::rotate(places.begin(), present, present + 1);
    }
    const auto isFree = [&](Vec2 place) {
        return std::ranges::none_of(taken, [&](const MapLabel& other) {
            const Vec2 gap = glm::abs(place - other.centre) - (name.size + other.size) / 2.0f;
            return std::max(gap.x, gap.y) < -Rounding;
        });
    };
    if (const auto place = std::ranges::find_if(places, isFree); place != places.end()) {
        return *place;
    }
    std::vector<RowSpan> column;
    for (const MapLabel& other : taken) {
        if (std::abs(other.centre.x - arrow.centre.x) < (other.size.x + name.size.x) / 2) {
            column.push_back({other.centre.y, other.size.y});
        }
    }
    const float ratherBelow = arrow.centre.y - 1;
    return {arrow.centre.x, FreePlace({ratherBelow, name.size.y}, Infinity, column).value_or(ratherBelow)};
}

Vec2 MinimapRotationOffset(float heading, Vec2 point) {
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
    text.SetEnabled(element.Settings.useCompassBarDistanceText);
    text.SetText(fmt::format("{}m", metres));
}

}  // namespace Tollvane::Markers::HUDNavigationExtensions
