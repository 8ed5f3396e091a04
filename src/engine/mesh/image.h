#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/result.h"

namespace Engine {

/// A picture in memory, with straight alpha. Row 0 is the top one, and texture coordinate (0, 0) the top left corner.
struct Image {
    Image() = default;
    Image(int width, int height, Color32 fill = {0, 0, 0, 0})
        : width(width), height(height), pixels(static_cast<std::size_t>(width) * height, fill) {}

    /// Reads a PNG or JPEG.
    static Result<Image> Decode(std::string_view bytes);
    static Result<Image> Load(const std::filesystem::path& path);
    /// Makes missing folders.
    Result<> SavePng(const std::filesystem::path& path) const;

    Color32& At(int x, int y) { return pixels[static_cast<std::size_t>(y) * width + x]; }
    const Color32& At(int x, int y) const { return pixels[static_cast<std::size_t>(y) * width + x]; }
    /// Filtered, and clamped at the edges.
    Color Sample(Vec2 uv) const;

    int width = 0;
    int height = 0;
    std::vector<Color32> pixels;
};

}  // namespace Engine
