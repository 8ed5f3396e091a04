#include "engine/render/crag_pattern.h"

#include <array>

#include "engine/core/parallel.h"
#include "engine/mesh/noise.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

constexpr int Size = 512;      // pixels
constexpr float Length = 100;  ///< side of the area that the relief covers (m); it sets how steep the relief is
/// How far each repeat of the cliff is shifted against the one below, so that the repeats do not form columns. As in
/// ground.frag.
constexpr float Slant = 4.0f / 9;

/// Beds of rock, one above the other. Each bed's face is a zigzag with one corner for each fold. The numbers of beds
/// and folds are multiples of nine, so that repeats shifted by Slant fit together.
class Strata {
public:
    /// `buttresses` sets how far a fold stands out in all beds alike, as an upright rib, and `ledges` how far it does
    /// in a single bed (m).
    Strata(int beds, int folds, float buttresses, float ledges, std::uint32_t seed)
        : beds(beds), folds(folds), thickness(Length / static_cast<float>(beds)) {
        for (int bed = 0; bed < beds; ++bed) {
            for (int fold = 0; fold < folds; ++fold) {
                const auto chance = [&](int row, int use) { return HashToUnit(fold, row, use, seed) - 0.5f; };
                const float ledge = 2 * chance(bed, 1);
                corners.push_back({0.6f * chance(0, 2) + 0.4f * chance(bed, 3),
                                   buttresses * chance(0, 4) + ledges * ledge * std::abs(ledge)});  // mostly small
            }
        }
    }

    /// Returns how far the face stands out, in m.
    float At(float along, float height) const {
        const float place = along * static_cast<float>(folds);
        const float rise = height * static_cast<float>(beds);
        const int bed = static_cast<int>(std::floor(rise));
        const float here = FaceOf(bed, place);
        const float above = FaceOf(bed + 1, place);
        // Where one bed stands out from the next, a slanted edge joins them.
        const float edge = Clamp(0.6f * std::abs(above - here) / thickness, 0.02f, 0.5f);
        return Lerp(here, above, InverseLerp(1 - edge, 1, glm::fract(rise)));
    }

private:
    struct Corner {
        float place;  ///< in folds
        float out;    ///< m
    };

    Corner CornerOf(int bed, int fold) const {
        const int repeat = (bed + beds) / beds - 1;  // `bed` is never below -beds
        const int column = fold + repeat * folds * 4 / 9 + 2 * folds;
        const Corner& corner = corners[(bed - repeat * beds) * folds + column % folds];
        return {corner.place + static_cast<float>(fold), corner.out};
    }

    float FaceOf(int bed, float place) const {
        int fold = static_cast<int>(std::floor(place)) - 1;
        while (CornerOf(bed, fold + 1).place <= place) {
            ++fold;
        }
        const Corner left = CornerOf(bed, fold);
        const Corner right = CornerOf(bed, fold + 1);
        return Lerp(left.out, right.out, InverseLerp(left.place, right.place, place));
    }

    int beds;
    int folds;
    float thickness;  ///< m
    std::vector<Corner> corners;
};

/// Returns how far the cliff stands out, in m, row by row.
std::vector<float> CarveRelief() {
    const Strata large(9, 9, 12, 9, 5);
    const Strata small(27, 18, 1, 1.5f, 6);
    std::vector<float> relief(Size * Size);
    ParallelFor(Size, [&](int y) {
        for (int x = 0; x < Size; ++x) {
            const Vec2 uv = (Vec2(x, y) + 0.5f) / static_cast<float>(Size);
            const float height = uv.y + 0.022f * TilingNoise(uv, {3, 3}, 3, 2) + 0.1f * TilingNoise(uv, {1, 4}, 1, 7);
            const float along = uv.x + 0.01f * TilingNoise(uv, {5, 8}, 3, 1) - Slant * height;
            relief[y * Size + x] =
                large.At(along, height) + small.At(along, height) + 0.4f * TilingNoise(uv, {24, 24}, 3, 4);
        }
    });
    return relief;
}

Image PaintCrags() {
    const std::vector<float> relief = CarveRelief();
    const auto outAt = [&](int x, int y) { return relief[(y + Size) % Size * Size + (x + Size) % Size]; };
    const auto hollowness = [&](int x, int y) {
        constexpr std::array<glm::ivec2, 8> Ways{
            {{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}}};
        float sum = 0;
        for (const glm::ivec2& way : Ways) {
            for (const int reach : {4, 10, 16}) {
                sum += Clamp(outAt(x + reach * way.x, y + reach * way.y) - outAt(x, y), -1, 3) / 24;
            }
        }
        return sum;
    };
    const Vec3 toLight = Normalized(Vec3(0.25f, 0.75f, 0.65f));
    const std::shared_ptr<const Image> noise = NoiseTexture()->HoldPixels();
    Image image(Size, Size);
    ParallelFor(Size, [&](int y) {
        for (int x = 0; x < Size; ++x) {
            const float aside = outAt(x + 1, y) - outAt(x - 1, y);
            const Vec2 slope = Vec2(aside, outAt(x, y + 1) - outAt(x, y - 1) + Slant * aside) * (Size / Length / 2);
            const float light = glm::dot(Normalized(Vec3(-slope, 1)), toLight) - toLight.z;
            Color patches = noise->Sample((Vec2(x, y) + 0.5f) / static_cast<float>(Size));
            // A clear edge separates brighter ground from darker, as if painted.
            const float tone = SmoothStep(0.37f, 0.45f, patches.g) + SmoothStep(0.53f, 0.61f, patches.g);
            patches.g = Lerp(patches.g, 0.26f + 0.25f * tone, 0.55f);
            image.At(x, y) = Color32::From(patches.WithAlpha(Clamp01(0.5f + 0.34f * light - 0.16f * hollowness(x, y))));
        }
    });
    return image;
}

}  // namespace

const TextureRef& CragPattern() {
    static const TextureRef crags = Texture::Discardable("Crags", glm::ivec2(Size), PaintCrags);
    return crags;
}

}  // namespace Engine
