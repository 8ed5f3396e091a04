#pragma once

#include <array>

#include "engine/render/quality.h"
#include "engine/render/view.h"

namespace Engine {

/// Where a view's two shadow maps lie: a small sharp one near the camera and a wide one around it. Both look along the
/// light, and share their axes and their range of depth.
class ShadowCascades {
public:
    static constexpr int Near = 0;
    static constexpr int Far = 1;

    /// The cascades move from `anchors` by whole texels, so that edges do not shimmer. `anchors` gets their new
    /// centres.
    ShadowCascades(const View& view, const QualityLevel& quality, Vec3 toLight, ShadowAnchors& anchors);

    /// From the world to -1..1.
    Mat4 Projection(int cascade) const;
    /// m
    float TexelSize(int cascade) const { return 2 * radii[cascade] / static_cast<float>(size); }
    /// The offset (xy) and scale (z) that take a point of the far cascade into the near one.
    Vec3 NearFromFar() const;

    /// In which cascades a box has to be drawn.
    std::array<bool, 2> Holding(Vec3 center, Vec3 halfSize) const;

private:
    int size;
    Mat3 lightFromWorld;
    std::array<float, 2> radii{};
    std::array<Vec3, 2> centers;  ///< In the light's space.
};

}  // namespace Engine
