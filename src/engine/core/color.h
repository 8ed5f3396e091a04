#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/math.h"

namespace Engine {

/// A colour as a designer writes it: sRGB with straight alpha. Channels may exceed 1 for things that glow.
struct Color {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    /// Color::Hex(0xFFA125)
    static constexpr Color Hex(std::uint32_t rgb, float alpha = 1) {
        return {float(rgb >> 16 & 0xFF) / 255, float(rgb >> 8 & 0xFF) / 255, float(rgb & 0xFF) / 255, alpha};
    }
    /// Reads "#RRGGBB" or "#RRGGBBAA"; the "#" is optional.
    static std::optional<Color> Parse(std::string_view text);

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    /// A `factor` below 1 makes the colour darker, and one above 1 lighter. Alpha stays the same.
    constexpr Color Shaded(float factor) const { return {r * factor, g * factor, b * factor, a}; }
    /// "RRGGBB"
    std::string ToHex() const;

    constexpr Color operator*(const Color& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    constexpr bool operator==(const Color&) const = default;
};

constexpr Color Lerp(const Color& from, const Color& to, float factor) {
    return {Lerp(from.r, to.r, factor), Lerp(from.g, to.g, factor), Lerp(from.b, to.b, factor),
            Lerp(from.a, to.a, factor)};
}

namespace Colors {
inline constexpr Color White{1, 1, 1, 1};
inline constexpr Color Black{0, 0, 0, 1};
inline constexpr Color Clear{0, 0, 0, 0};
}  // namespace Colors

/// Eight bits a channel, as vertices and pictures store colour.
struct Color32 {
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    std::uint8_t a = 255;

    static Color32 From(const Color& color);
    constexpr Color ToColor() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }
    constexpr bool operator==(const Color32&) const = default;
};

}  // namespace Engine
