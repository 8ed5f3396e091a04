/*
 * Clips a polygon against a plane by walking its edges once, keeping the order of the corners.
 */
#include "engine/mesh/polygon.h"

namespace Engine {

void CutPolygon(const Polygon& polygon, Vec3 onPlane, Vec3 inwards, Polygon& rest) {
    rest.clear();
    for (std::size_t index = 0; index < polygon.size(); ++index) {
        const Vec3& from = polygon[index];
        const Vec3& to = polygon[(index + 1) % polygon.size()];
        const float fromSide = glm::dot(from - onPlane, inwards);
        const float toSide = glm::dot(to - onPlane, inwards);
        if (fromSide >= 0) {
            rest.push_back(from);
        }
        if ((fromSide >= 0) != (toSide >= 0)) {
            // The ends lie on different sides, so the divisor is never zero; distances 3 and -1
            // cut at 3/4.
            rest.push_back(Lerp(from, to, fromSide / (fromSide - toSide)));
        }
    }
}

}  // namespace Engine
