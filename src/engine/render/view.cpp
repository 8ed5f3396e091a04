/*
 * Maps points between world and screen for a camera that looks along +z in left-handed space, and
 * tests boxes and points against what it sees. WorldToScreen and ScreenToWorld share
 * MetresPerPixel, which keeps them inverse to each other. Frustum takes its planes from a matrix
 * such as ViewProjection returns, and relies on that matrix's depth range of -1 to 1.
 */
#include "engine/render/view.h"

#include <algorithm>

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

Mat4 View::Projection() const {
    const float aspect = static_cast<float>(size.x) / static_cast<float>(size.y);
    if (IsOrthographic()) {
        const float half = lens.orthographicHeight / 2;
        return glm::orthoLH_NO(-half * aspect, half * aspect, -half, half, lens.nearPlane, lens.farPlane);
    }
    return glm::perspectiveLH_NO(glm::radians(lens.fieldOfView), aspect, lens.nearPlane, lens.farPlane);
}

Mat4 View::ViewProjection() const {
    // Points are moved by -position first, then turned. The conjugate is the inverse only for a
    // rotation of unit length.
    return glm::translate(Projection() * glm::mat4_cast(glm::conjugate(rotation)), -position);
}

Vec3 View::WorldToScreen(Vec3 point) const {
    constexpr float LeastDepth = 1e-6f;  // m; avoids a division by zero for a point beside the camera
    const Vec3 local = glm::conjugate(rotation) * (point - position);
    const float depth = std::abs(local.z) < LeastDepth ? LeastDepth : local.z;
    // With a 60 degree lens, 720 pixels high, a point 10 m ahead and 1 m to the right lands about
    // 62 pixels right of the centre. z is returned unclamped.
    return {Vec2(size) / 2.0f + Vec2(local) / MetresPerPixel(depth), local.z};
}

Vec3 View::ScreenToWorld(Vec3 point) const {
    const Vec2 offset = (Vec2(point) - Vec2(size) / 2.0f) * MetresPerPixel(point.z);
    return position + rotation * Vec3(offset, point.z);
}

float View::MetresPerPixel(float distance) const {
    const float height =
        IsOrthographic() ? lens.orthographicHeight : 2 * distance * std::tan(glm::radians(lens.fieldOfView) / 2);
    return height / static_cast<float>(size.y);
}

Frustum::Frustum(const Mat4& viewProjection) {
    const Mat4 rows = glm::transpose(viewProjection);
    // A visible point has -w <= x, y, z <= w, so each sum or difference with the w row is at least
    // 0 inside. The planes are not normalised.
    planes = {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[2],
              rows[3] - rows[2], rows[3] + rows[1], rows[3] - rows[1]};
}

bool Frustum::TouchesSwept(Vec3 center, Vec3 halfSize, Vec3 travel) const {
    return std::ranges::all_of(planes, [&](const Vec4& plane) {
        const Vec3 normal(plane);
        // Travel counts only where it leads inwards. A box beyond a corner can still pass, but one
        // that touches is not rejected.
        const float reach = glm::dot(glm::abs(normal), halfSize) + std::max(glm::dot(normal, travel), 0.0f);
        return glm::dot(normal, center) + plane.w + reach >= 0;
    });
}

float Frustum::DistanceTo(Vec3 point) const {
    float distance = 0;
    for (const Vec4& plane : planes) {
        const Vec3 normal(plane);
        distance = std::max(distance, -(glm::dot(normal, point) + plane.w) / glm::length(normal));
    }
    return distance;
}

}  // namespace Engine
