#include "game/match/hud/navigation/hud_navigation_extensions.h"

#include <cmath>

namespace Tollvane::Markers::HUDNavigationExtensions {

using namespace Engine;

float Bearing(Vec3 direction) {
    const float degrees = Degrees(std::atan2(direction.x, direction.z));
    return degrees < 0 ? degrees + 360 : degrees;
}

float EdgeFalloff(float toEdge, float fullAt, float minimum) {
    return Lerp(minimum, 1, InverseLerp(1, fullAt, toEdge));
}

Vec2 MinimapRotationOffset(float heading, Vec2 point) {
    return Vec2(Euler(0, 0, heading) * Vec3(point, 0));
}

}  // namespace Tollvane::Markers::HUDNavigationExtensions
