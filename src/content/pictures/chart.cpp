/*
 * Paints one dark map of 960 x 540 pixels. Noise gives a height for each pixel, and the heights
 * with their slopes give the contour lines. These are merged with a grid and blended faintly over
 * a ground that is lit from one corner.
 */
#include "content/pictures/chart.h"

#include <cmath>
#include <vector>

#include "content/pictures/theme.h"
#include "engine/core/cache.h"
#include "engine/mesh/image.h"
#include "engine/mesh/noise.h"
#include "engine/render/texture.h"

namespace Content {
namespace {

constexpr glm::ivec2 Size{960, 540};
constexpr int SampledWidth = Size.x + 1;  ///< A pixel's slope needs its neighbours to the right and below.

/// Returns the ground's height at each pixel, in contour intervals.
std::vector<float> Heights() {
    constexpr float HillWidth = 300;  ///< pixels
    constexpr float Relief = 13;
    std::vector<float> heights(static_cast<std::size_t>(SampledWidth) * (Size.y + 1));
    for (int index = 0; index < std::ssize(heights); ++index) {
        heights[index] = Relief * FractalNoise(Vec2(index % SampledWidth, index / SampledWidth) / HillWidth, 2, 11);
    }
    return heights;
}

/// How much of a pixel a contour line covers. Every fourth line is bolder.
float ContourAt(float height, Vec2 slope) {
    const float nearest = std::round(height);
    const float pixelsAway = std::abs(height - nearest) / std::max(glm::length(slope), 1e-4f);
    const bool isBold = static_cast<int>(nearest) % 4 == 0;
    return isBold ? Clamp01(1.3f - pixelsAway) : 0.5f * Clamp01(1.1f - pixelsAway);
}

Image PaintChart() {
    constexpr int GridStep = 120;  ///< pixels
    constexpr Color Slate = Color::Hex(0x222D38);
    const std::vector<float> heights = Heights();
    Image image(Size.x, Size.y);
    for (int y = 0; y < Size.y; ++y) {
        for (int x = 0; x < Size.x; ++x) {
            const int sample = y * SampledWidth + x;
            const float height = heights[sample];
            const Vec2 slope = Vec2(heights[sample + 1], heights[sample + SampledWidth]) - height;
            // Grid lines run at x = 60, 180, 300 and so on, and at y = 30, 150, 270 and so on.
            const bool isOnGrid = x % GridStep == GridStep / 2 || y % GridStep == GridStep / 4;
            // The maximum, unlike a sum, keeps crossings from becoming brighter than the stronger
            // line.
            const float line = std::max(ContourAt(height, slope), isOnGrid ? 0.3f : 0.0f);
            const float light = SmoothStep(1.3f, 0, glm::length(Vec2(x, y) / Vec2(Size) - Vec2(0.15f, 0.2f)));
            const Color ground = Lerp(Theme::Ink, Slate, light);
            image.pixels[y * Size.x + x] = Color32::From(Lerp(ground, Theme::Muted, line * Lerp(0.08f, 0.16f, light)));
        }
    }
    return image;
}

}  // namespace

TextureRef ChartPicture() {
    return Cached<Texture>("chart", [] { return Texture::Lazy("Chart", Size, PaintChart, {.repeats = false}); });
}

}  // namespace Content
