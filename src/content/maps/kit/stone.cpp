#include "content/maps/kit/stone.h"

#include "content/maps/kit/prop.h"
#include "engine/core/parallel.h"
#include "engine/mesh/noise.h"
#include "engine/render/material.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

constexpr int TextureSize = 256;

/// The planes into which a stone broke: the Voronoi cells of random points, on a square that tiles.
class Planes {
public:
    Planes(int planesAcross, std::uint32_t seed) : across(planesAcross) {
        constexpr float Missing = 0.35f;  // share of cells without a point, so that planes differ in size
        for (int cell = 0; cell < across * across; ++cell) {
            const auto chance = [&](int use) { return HashToUnit(cell, use, 0, seed); };
            const float angle = 2 * Pi * chance(0);
            points.push_back({.place = {chance(1), chance(2)},
                              .tilt = {std::cos(angle), std::sin(angle)},
                              .isMissing = chance(3) < Missing});
        }
    }

    struct Spot {
        float tone = 0;    ///< difference from the mean brightness; it rises evenly across a plane
        float toEdge = 0;  ///< distance to the plane's edge, as a share of the texture
    };

    Spot At(Vec2 uv) const {
        constexpr int Reach = 2;  // cells
        const Vec2 place = uv * static_cast<float>(across);
        const glm::ivec2 home = glm::floor(place);
        const int rounds = 4 * across;  // keep a remainder above 0
        const auto visit = [&](int reach, const auto& look) {
            for (int y = home.y - reach; y <= home.y + reach; ++y) {
                for (int x = home.x - reach; x <= home.x + reach; ++x) {
                    const Point& point = points[(y + rounds) % across * across + (x + rounds) % across];
                    if (!point.isMissing) {
                        look(point, place - Vec2(x, y) - point.place);
                    }
                }
            }
        };
        const Point* nearest = nullptr;
        Vec2 offset(Infinity);
        visit(Reach, [&](const Point& point, Vec2 to) {
            if (glm::dot(to, to) < glm::dot(offset, offset)) {
                nearest = &point;
                offset = to;
            }
        });
        float toEdge = Infinity;
        visit(Reach + 1, [&](const Point&, Vec2 to) {
            if (const float apart = glm::distance(to, offset); apart > 1e-4f) {
                toEdge = std::min(toEdge, (glm::dot(to, to) - glm::dot(offset, offset)) / (2 * apart));
            }
        });
        return {nearest->tilt.x * 0.3f + glm::dot(offset, nearest->tilt), toEdge / static_cast<float>(across)};
    }

private:
    struct Point {
        Vec2 place;  ///< in its cell
        Vec2 tilt;
        bool isMissing;
    };

    int across;
    std::vector<Point> points;
};

/// How much a place on broken stone differs from the mean brightness. Planes differ only in brightness: joints between
/// them would look like paving.
float Broken(Vec2 uv) {
    static const Planes large(5, 4);
    static const Planes small(13, 8);
    static const Planes blocks(3, 14);
    const auto noise = [&](int bumps, std::uint32_t seed) { return TilingNoise(uv, glm::ivec2(bumps), 2, seed); };
    const Vec2 bent = uv + 0.012f * Vec2(noise(8, 5), noise(8, 6));
    const Vec2 wound = uv + 0.05f * Vec2(noise(5, 15), noise(5, 16));
    const float open = SmoothStep(-0.05f, 0.3f, noise(5, 17));
    const float crack = SmoothStep(0.002f + 0.006f * open, 0.001f, blocks.At(wound).toEdge) * open;
    return 0.15f * large.At(bent).tone + 0.1f * small.At(bent).tone - 0.3f * crack + 0.08f * noise(64, 11);
}

/// Paints broken stone, row by row. Patterns broader than a boulder are removed, because they would visibly repeat.
std::vector<float> PaintBroken() {
    constexpr int Reach = TextureSize / 8;
    std::vector<float> stone(TextureSize * TextureSize);
    ParallelFor(TextureSize, [&](int y) {
        for (int x = 0; x < TextureSize; ++x) {
            stone[y * TextureSize + x] = Broken((Vec2(x, y) + 0.5f) / static_cast<float>(TextureSize));
        }
    });
    const auto blur = [](const std::vector<float>& sharp, int step, int line) {
        std::vector<float> blurred(sharp.size());
        for (int start = 0; start < TextureSize; ++start) {
            const auto at = [&](int index) { return start * line + (index + TextureSize) % TextureSize * step; };
            float sum = 0;
            for (int index = -Reach; index < Reach; ++index) {
                sum += sharp[at(index)];
            }
            for (int index = 0; index < TextureSize; ++index) {
                sum += sharp[at(index + Reach)];
                blurred[at(index)] = sum / (2 * Reach + 1);
                sum -= sharp[at(index - Reach)];
            }
        }
        return blurred;
    };
    const std::vector<float> broad = blur(blur(stone, 1, TextureSize), TextureSize, 1);
    std::ranges::transform(stone, broad, stone.begin(), std::minus());
    return stone;
}

/// Makes an image of broken stone. `shade` gets each place and its difference from the mean brightness, and returns the
/// colour.
template <class Shade>
Image Paint(const Shade& shade) {
    const std::vector<float> stone = PaintBroken();
    Image image(TextureSize, TextureSize);
    for (int y = 0; y < TextureSize; ++y) {
        for (int x = 0; x < TextureSize; ++x) {
            image.At(x, y) =
                Color32::From(shade((Vec2(x, y) + 0.5f) / static_cast<float>(TextureSize), stone[y * TextureSize + x]));
        }
    }
    return image;
}

}  // namespace

TextureRef CliffTexture(Color color) {
    return Texture::Discardable(NameOf(GroundKind::Rock), glm::ivec2(TextureSize),
                                [color] { return Paint([&](Vec2, float stone) { return color.Shaded(1 + stone); }); });
}

const MaterialRef& StoneMaterial() {
    static const MaterialRef material = [] {
        const auto shade = [](Vec2 uv, float stone) {
            constexpr Color Lichen = Color::Hex(0xC8C79A);
            constexpr int Layers = 9;
            const float bend = 0.5f * TilingNoise(uv, {3, 3}, 3, 21);
            const float layer = Layers * uv.y + bend;
            const float tone = HashToUnit((static_cast<int>(std::floor(layer)) + Layers) % Layers, 0, 0, 22) - 0.5f;
            const float brightness = StoneBrightness * (1 + stone + 0.16f * tone);
            const float grown = SmoothStep(0.2f, 0.45f, TilingNoise(uv, {7, 7}, 4, 23));
            return Lerp(Colors::White, Lichen, 0.7f * grown).Shaded(brightness);
        };
        return Material("Stone")
            .SetTexture(MaterialProperty::BaseMap,
                        Texture::Lazy("Stone", glm::ivec2(TextureSize), [=] { return Paint(shade); }))
            .Share();
    }();
    return material;
}

}  // namespace Content::Maps
