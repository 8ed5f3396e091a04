/*
 * Paints a square cloth tile for a named camouflage and hands out the plain colours that go with
 * it. Both entry points look the name up in one constant table, so the tile and its trim come from
 * the same entry. Each point of the tile starts as the ground colour, takes on inks where noise
 * passes their thresholds, and is finally shaded for wear.
 */
#include "content/models/camouflage.h"

#include <algorithm>
#include <array>

#include "engine/core/log.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/painter.h"

namespace Content {
namespace {

enum class Print { Dyed, Blotches, Pixels, Stripes };

struct Camouflage {
    std::string_view name;
    Print print;
    std::uint32_t ground;
    std::array<std::uint32_t, 3> inks;  ///< each printed over the one before, and on less of the cloth
    Trim trim;
};

constexpr Trim GreenTrim{Plain(0x3F4233), Plain(0x50543F), Plain(0x44382C)};
constexpr Trim CoyoteTrim{Plain(0x6B5C43), Plain(0x3F4538), Plain(0x4C3E2F)};
constexpr Trim SandTrim{Plain(0x625340), Plain(0x7F7057), Plain(0x705C42)};
constexpr Trim GreyTrim{Plain(0x3D4248), Plain(0x596068), Plain(0x303236)};
constexpr Trim BlackTrim{Plain(0x282A2E), Plain(0x43474D), Plain(0x2B2B2D)};
constexpr Trim SnowTrim{Plain(0x656C71), Plain(0x999FA3), Plain(0x4D5054)};

// The first entry is also what Find returns for an unknown name, so reordering changes that
// fallback.
constexpr std::array<Camouflage, 8> Camouflages{{
    {"olive", Print::Dyed, 0x555A43, {}, GreenTrim},
    {"tan", Print::Dyed, 0x87765A, {}, SandTrim},
    {"black", Print::Dyed, 0x36383D, {}, BlackTrim},
    {"woodland", Print::Blotches, 0x5F6849, {0x4B583D, 0x55503B, 0x38412F}, CoyoteTrim},
    {"desert", Print::Blotches, 0x9F9072, {0x877D60, 0x75634B, 0xB0A488}, SandTrim},
    {"urban", Print::Pixels, 0x686E74, {0x52585F, 0x82878B, 0x3B4046}, GreyTrim},
    {"tiger", Print::Stripes, 0x746F50, {0x4D583D, 0x5A4936, 0x282B26}, GreenTrim},
    {"arctic", Print::Pixels, 0xB6BABD, {0x9CA3A8, 0xC6C9CA, 0x727B83}, SnowTrim},
}};

const Camouflage& Find(std::string_view name) {
    const auto found = std::ranges::find(Camouflages, name, &Camouflage::name);
    if (found == Camouflages.end()) {
        Log::Error("There is no camouflage named \"{}\"", name);
        return Camouflages.front();
    }
    return *found;
}

Color ColorAt(const Camouflage& camouflage, Vec2 uv) {
    constexpr float PixelsAcross = 40;
    constexpr std::array<float, 3> InkThresholds{0.02f, 0.13f, 0.22f};
    constexpr float EdgeSoftness = 0.02f;
    constexpr float Wear = 0.13f;

    Color color = Color::Hex(camouflage.ground);
    // Dyed entries leave their inks at zero, which would print as black.
    if (camouflage.print != Print::Dyed) {
        // Rounding down gives each of the 40 x 40 cells a single sample: u = 0.51 becomes 20.4,
        // then 20, then 0.5.
        const Vec2 at = camouflage.print == Print::Pixels ? glm::floor(uv * PixelsAcross) / PixelsAcross : uv;
        for (int ink = 0; ink < 3; ++ink) {
            // Stripes get 2 bumps one way and 8, 10 or 12 the other, which stretches the noise
            // into bands.
            const glm::ivec2 bumps =
                camouflage.print == Print::Stripes ? glm::ivec2(2, 8 + 2 * ink) : glm::ivec2(3 + ink, 4 + 2 * ink);
            // The second ink, for example, starts where the noise exceeds 0.13 and covers fully
            // from 0.15.
            const float excess = TilingNoise(at, bumps, 3, ink + 1) - InkThresholds[ink];
            color = Lerp(color, Color::Hex(camouflage.inks[ink]), SmoothStep(0, EdgeSoftness, excess));
        }
    }
    // Uses uv rather than the rounded position, so that wear runs smoothly across the squares of a
    // pixel print.
    return color.Shaded(1 + Wear * TilingNoise(uv, {5, 14}, 2));
}

}  // namespace

Image PaintCamouflage(std::string_view name, int size) {
    const Camouflage& camouflage = Find(name);
    Image tile(size, size);
    Painter(tile).Shade([&](Vec2 uv) { return ColorAt(camouflage, uv); });
    return tile;
}

const Trim& TrimOf(std::string_view camouflage) {
    return Find(camouflage).trim;
}

}  // namespace Content
