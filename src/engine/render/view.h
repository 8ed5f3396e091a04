#pragma once

#include <array>
#include <cstdint>

#include "engine/core/color.h"
#include "engine/core/math.h"
#include "engine/render/fades.h"
#include "engine/render/lamp_selector.h"

namespace Engine {

/// What a camera sees, apart from where it stands.
struct Lens {
    float fieldOfView = 60;        ///< degrees, vertical
    float orthographicHeight = 0;  ///< height of the visible area (m); 0 for perspective
    float nearPlane = 0.1f;        ///< m
    float farPlane = 3000;         ///< m

    /// The distance to the camera's subject (m). Plants that would hide the subject go away; 0 keeps them all.
    float subjectDistance = 0;

    uint32_t layerMask = ~0u;               ///< bit n: layer n is drawn
    std::array<float, 32> cullDistances{};  ///< by layer (m); 0 stands for the far plane

    bool showsSky = true;                        ///< if there is a sky; else the background shows
    Color background{0.055f, 0.07f, 0.086f, 1};  ///< may be clear when drawing into a texture

    /// If above 0, shadows cover this radius (m) around the point that lies `shadowFocus` m ahead, at every quality
    /// level: sharp ones for a close-up, or wide ones for a view from afar.
    float shadowRadius = 0;
    float shadowFocus = 0;
};

/// A lens at a place, looking along its +z onto a target of some size.
struct View {
    Lens lens;
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    glm::ivec2 size{1280, 720};  ///< pixels

    Vec3 Forward() const { return rotation * Vec3(0, 0, 1); }
    bool IsOrthographic() const { return lens.orthographicHeight > 0; }

    Mat4 Projection() const;
    Mat4 ViewProjection() const;

    /// Returns pixels from the bottom left, and in z the metres ahead of the camera, which are negative behind it.
    Vec3 WorldToScreen(Vec3 point) const;

    /// The inverse of WorldToScreen.
    Vec3 ScreenToWorld(Vec3 point) const;

    /// How many metres one pixel covers at a distance.
    float MetresPerPixel(float distance) const;
};

/// Where a camera's near and far shadow cascades were last centred.
using ShadowAnchors = std::array<Vec3, 2>;

/// What a camera's next frame takes over from its last.
struct ViewHistory {
    ShadowAnchors shadowAnchors;
    /// How much detail the last frame gave up to keep within the triangle budget, as an index into the `Savings` of
    /// RenderQueue::GatherWithin.
    int savings = 0;
    bool isOverBudget = false;  ///< Even so, the last frame had too many triangles.
    int framesSinceTry = 0;     ///< frames since a lower index was tried
    Fades fades;
    LampSelector lampSelector;
};

/// The six planes around what a projection shows, facing inwards.
class Frustum {
public:
    explicit Frustum(const Mat4& viewProjection);

    bool Touches(Vec3 center, Vec3 halfSize) const { return TouchesSwept(center, halfSize, Vec3(0)); }

    /// Whether a box may touch the frustum anywhere on its way along `travel`.
    bool TouchesSwept(Vec3 center, Vec3 halfSize, Vec3 travel) const;

    /// Returns how far a point lies beyond the farthest plane that it is outside of, in m; 0 within.
    float DistanceTo(Vec3 point) const;

private:
    std::array<Vec4, 6> planes;
};

}  // namespace Engine
