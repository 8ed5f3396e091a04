/*
 * Converts colours between floats, bytes and hex text, with clamping and rounding to bytes done in
 * ToByte alone.
 */
#include "engine/core/color.h"

#include <charconv>

#include <fmt/format.h>

namespace Engine {
namespace {

// NaN fails the comparison and gives 0, so it never reaches the cast. 0.5 becomes 127.5 + 0.5 =
// 128, and anything above 1 becomes 255.
std::uint8_t ToByte(float channel) {
    // NOLINTNEXTLINE(bugprone-incorrect-roundings): never negative, and lround is a library call for every vertex.
    return channel > 0 ? static_cast<std::uint8_t>(Clamp01(channel) * 255 + 0.5f) : 0;
}

}  // namespace

std::optional<Color> Color::Parse(std::string_view text) {
    if (text.starts_with('#')) {
        text.remove_prefix(1);
    }
    std::uint32_t value = 0;
    const char* const end = text.data() + text.size();
    if ((text.size() != 6 && text.size() != 8) || std::from_chars(text.data(), end, value, 16).ptr != end) {
        return std::nullopt;
    }
    // With eight digits, alpha is the lowest byte: "FFA12580" gives the colour FFA125 and an alpha
    // of 128 / 255.
    return text.size() == 6 ? Hex(value) : Hex(value >> 8, float(value & 0xFF) / 255);
}

std::string Color::ToHex() const {
    return fmt::format("{:02X}{:02X}{:02X}", ToByte(r), ToByte(g), ToByte(b));
}

Color32 Color32::From(const Color& color) {
    return {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)};
}

}  // namespace Engine
