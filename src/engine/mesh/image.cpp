/*
 * Converts between PNG or JPEG bytes and four-channel pixels in memory, and samples those pixels.
 * Load reads a file and leaves the checks to Decode, while SavePng encodes into a string before it
 * touches the disk. Failures come back as an Error.
 */
#include "engine/mesh/image.h"

#include <cstring>
#include <limits>
#include <memory>

#include <stb_image.h>
#include <stb_image_write.h>

#include "engine/core/files.h"

namespace Engine {
namespace {

constexpr int Channels = 4;
/// Pictures arrive from the network too, and a few bytes may claim to be gigabytes of pixels.
constexpr int LargestSide = 8192;

/// The decoder would also accept formats that the game does not use.
bool IsPngOrJpeg(std::string_view bytes) {
    return bytes.starts_with("\x89PNG") || bytes.starts_with("\xFF\xD8");
}

}  // namespace

Result<Image> Image::Decode(std::string_view bytes) {
    // The decoder takes the length as an int, so longer input has to be turned away before the
    // cast.
    if (!IsPngOrJpeg(bytes) || bytes.size() > static_cast<std::size_t>(std::numeric_limits<int>::max())) {
        return Error{"not a PNG or JPEG picture"};
    }
    const auto* data = reinterpret_cast<const stbi_uc*>(bytes.data());
    const auto length = static_cast<int>(bytes.size());
    int width = 0;
    int height = 0;
    // Reads only the header, so an oversized picture is refused before its pixels take up memory.
    // If the header cannot be read, the decoding below fails and reports it.
    if (stbi_info_from_memory(data, length, &width, &height, nullptr) != 0 && std::max(width, height) > LargestSide) {
        return Error{"the picture is too large"};
    }
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> decoded(
        stbi_load_from_memory(data, length, &width, &height, nullptr, Channels), &stbi_image_free);
    if (!decoded) {
        return Error{"the picture is damaged"};
    }
    Image image(width, height);
    // Relies on Color32 being four bytes in the decoder's order of red, green, blue, alpha.
    std::memcpy(image.pixels.data(), decoded.get(), image.pixels.size() * sizeof(Color32));
    return image;
}

Result<Image> Image::Load(const std::filesystem::path& path) {
    const Result<std::string> bytes = ReadFile(path);
    if (!bytes) {
        return bytes.Failure();
    }
    return Decode(*bytes);
}

Result<> Image::SavePng(const std::filesystem::path& path) const {
    std::string bytes;
    const auto append = [](void* target, void* data, int length) {
        static_cast<std::string*>(target)->append(static_cast<const char*>(data), static_cast<std::size_t>(length));
    };
    if (pixels.empty() ||
        stbi_write_png_to_func(append, &bytes, width, height, Channels, pixels.data(), width * Channels) == 0) {
        return Error{"cannot encode " + path.string()};
    }
    return WriteFileAtomically(path, bytes);
}

Color Image::Sample(Vec2 uv) const {
    if (pixels.empty()) {
        return Colors::Clear;
    }
    const glm::ivec2 last(width - 1, height - 1);
    // Pixel centres lie at halves, hence the shift. In a picture 4 wide, u = 0.5 gives 1.5, an
    // equal mix of pixels 1 and 2.
    const Vec2 at = glm::clamp(uv * Vec2(width, height) - 0.5f, Vec2(0), Vec2(last));
    const glm::ivec2 low(at);
    const glm::ivec2 high = glm::min(low + 1, last);
    const Vec2 share = at - Vec2(low);
    const auto row = [&](int y) { return Lerp(At(low.x, y).ToColor(), At(high.x, y).ToColor(), share.x); };
    return Lerp(row(low.y), row(high.y), share.y);
}

}  // namespace Engine
