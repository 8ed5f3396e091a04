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

constexpr Trim GreenTrim{Plain(0x4B4F38), Plain(0x5E6345), Plain(0x4A3B2C)};
constexpr Trim SandTrim{Plain(0x7D6848), Plain(0x9F8A66), Plain(0x8A6F4B)};
constexpr Trim GreyTrim{Plain(0x3D4248), Plain(0x596068), Plain(0x303236)};
constexpr Trim BlackTrim{Plain(0x282A2E), Plain(0x43474D), Plain(0x2B2B2D)};
constexpr Trim SnowTrim{Plain(0x7F878C), Plain(0xB4BABD), Plain(0x4D5054)};

constexpr std::array<Camouflage, 8> Camouflages{{
    {"olive", Print::Dyed, 0x666C48, {}, GreenTrim},
    {"tan", Print::Dyed, 0xA48C64, {}, SandTrim},
    {"black", Print::Dyed, 0x393C42, {}, BlackTrim},
    {"woodland", Print::Blotches, 0x7C8058, {0x55653F, 0x64513A, 0x353A2D}, GreenTrim},
    {"desert", Print::Blotches, 0xC0AC84, {0xA39468, 0x8D7250, 0xD3C4A1}, SandTrim},
    {"urban", Print::Pixels, 0x868D93, {0x646C74, 0xA8ADB0, 0x41474E}, GreyTrim},
    {"tiger", Print::Stripes, 0x8F8756, {0x5A693F, 0x6B5236, 0x272B24}, GreenTrim},
    {"arctic", Print::Pixels, 0xD5D9DB, {0xB7BEC3, 0xE3E6E7, 0x848E96}, SnowTrim},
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
    constexpr float Wear = 0.07f;

    Color color = Color::Hex(camouflage.ground);
    if (camouflage.print != Print::Dyed) {
        const Vec2 at = camouflage.print == Print::Pixels ? glm::floor(uv * PixelsAcross) / PixelsAcross : uv;
        for (int ink = 0; ink < 3; ++ink) {
            const glm::ivec2 bumps =
                camouflage.print == Print::Stripes ? glm::ivec2(2, 8 + 2 * ink) : glm::ivec2(3 + ink, 4 + 2 * ink);
            const float excess = TilingNoise(at, bumps, 3, ink + 1) - InkThresholds[ink];
            color = Lerp(color, Color::Hex(camouflage.inks[ink]), SmoothStep(0, EdgeSoftness, excess));
        }
    }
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
