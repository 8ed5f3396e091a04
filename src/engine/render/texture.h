#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "engine/mesh/image.h"
#include "engine/render/resources.h"

namespace Engine {

namespace Gpu {
class Device;
class Painting;
}  // namespace Gpu

struct TextureSampling {
    bool repeats = true;  ///< If false, clamped at the edges.
    bool mipmaps = true;
};

/// A picture to draw with, with straight alpha and (0, 0) at its top left. It is plain data that any number of Apps
/// may share; each display uploads it when it is first shown. For pictures of models see photograph.h.
class Texture : public std::enable_shared_from_this<Texture> {
public:
    using PaintingStarter = std::function<std::unique_ptr<Gpu::Painting>()>;

    static TextureRef FromImage(std::string name, Image image, TextureSampling sampling = {});
    /// From a PNG or JPEG.
    static Result<TextureRef> FromBytes(std::string name, std::string_view bytes);
    /// Calls `paint` when the pixels are first needed, which in a game that draws nothing is never.
    static TextureRef Lazy(std::string name, glm::ivec2 size, std::function<Image()> paint,
                           TextureSampling sampling = {});
    /// Like Lazy, for a large texture that is seldom read. Once a display has taken the pixels they are freed, unless
    /// somebody holds them, and painted anew when they are needed again.
    static TextureRef Discardable(std::string name, glm::ivec2 size, std::function<Image()> paint,
                                  TextureSampling sampling = {});
    /// One byte a pixel, filled in by Update. Shaders see white, with the byte as alpha.
    static std::shared_ptr<Texture> Coverage(std::string name, glm::ivec2 size);
    /// Drawn on the GPU when it is first shown; it has no pixels in memory.
    static TextureRef DrawnOnce(std::string name, glm::ivec2 size, PaintingStarter beginPainting);

    const std::string& Name() const { return name; }
    glm::ivec2 Size() const { return size; }
    bool IsDrawn() const { return kind == Kind::DrawnOnce; }

    /// Empty unless the texture was made from an image or from bytes, or is lazy.
    const Image& Pixels() const;
    /// Like Pixels, but the pixels stay for as long as the result lives.
    std::shared_ptr<const Image> HoldPixels() const;
    /// Paints the pixels anew if they have been freed, for a display that will soon ask for them. Safe from any thread.
    void RestorePixels() const;
    /// Frees the pixels of a discardable texture, unless others hold them.
    void ReleasePixels() const;
    /// Filtered, and clamped at the edges.
    Color Sample(Vec2 uv) const { return Pixels().Sample(uv); }

    /// Replaces a rectangle of a coverage texture with tightly packed rows.
    void Update(glm::ivec2 corner, glm::ivec2 extent, std::span<const std::uint8_t> bytes);

private:
    friend class Gpu::Device;

    enum class Kind { Pixels, Coverage, DrawnOnce };

    /// The pixels of a discardable texture.
    struct DiscardableImage {
        std::mutex mutex;
        std::shared_ptr<const Image> kept;  ///< Until a display has them.
        std::weak_ptr<const Image> latest;
        bool wasPainted = false;
    };

    Texture(std::string name, glm::ivec2 size, Kind kind, TextureSampling sampling);

    std::string name;
    glm::ivec2 size;
    Kind kind;
    TextureSampling sampling;
    std::function<Image()> paint;
    mutable std::once_flag painted;
    mutable Image image;
    std::unique_ptr<DiscardableImage> discardable;
    PaintingStarter beginPainting;
    std::vector<std::uint8_t> coverage;
    std::vector<std::uint64_t> rowVersions;  ///< The update that last touched each row of `coverage`.
    std::uint64_t version = 1;
};

}  // namespace Engine
