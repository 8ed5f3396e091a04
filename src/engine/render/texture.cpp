/*
 * Builds textures whose pixels are given at once, painted on demand, filled in row by row, or left
 * to the GPU. The factories pick a kind and fill in the members that kind uses; later calls branch
 * on which of these are set. Pixels and HoldPixels paint lazily, while RestorePixels and
 * ReleasePixels manage the `kept` reference of discardable textures under their mutex. Update
 * serves coverage textures and stamps the rows it changes.
 */
#include "engine/render/texture.h"

#include <algorithm>

#include "engine/core/log.h"

namespace Engine {

Texture::Texture(std::string name, glm::ivec2 size, Kind kind, TextureSampling sampling)
    : name(std::move(name)), size(size), kind(kind), sampling(sampling) {}

TextureRef Texture::FromImage(std::string name, Image image, TextureSampling sampling) {
    // The constructor is private, so std::make_shared cannot reach it. The size is read here,
    // before the image is moved away below.
    const std::shared_ptr<Texture> texture(
        new Texture(std::move(name), {image.width, image.height}, Kind::Pixels, sampling));
    texture->image = std::move(image);
    return texture;
}

Result<TextureRef> Texture::FromBytes(std::string name, std::string_view bytes) {
    Result<Image> image = Image::Decode(bytes);
    if (!image) {
        return image.Failure();
    }
    return FromImage(std::move(name), std::move(*image), {.repeats = false});
}

TextureRef Texture::Lazy(std::string name, glm::ivec2 size, std::function<Image()> paint, TextureSampling sampling) {
    const std::shared_ptr<Texture> texture(new Texture(std::move(name), size, Kind::Pixels, sampling));
    texture->paint = std::move(paint);
    return texture;
}

TextureRef Texture::Discardable(std::string name, glm::ivec2 size, std::function<Image()> paint,
                                TextureSampling sampling) {
    const std::shared_ptr<Texture> texture(new Texture(std::move(name), size, Kind::Pixels, sampling));
    texture->paint = std::move(paint);
    texture->discardable = std::make_unique<DiscardableImage>();
    return texture;
}

std::shared_ptr<Texture> Texture::Coverage(std::string name, glm::ivec2 size) {
    std::shared_ptr<Texture> texture(
        new Texture(std::move(name), size, Kind::Coverage, {.repeats = false, .mipmaps = false}));
    texture->coverage.resize(static_cast<std::size_t>(size.x) * size.y);
    // Rows start at version 1. The first Update raises the version to 2, so the rows it touches
    // stand apart from the rest.
    texture->rowVersions.assign(size.y, texture->version);
    return texture;
}

TextureRef Texture::DrawnOnce(std::string name, glm::ivec2 size, PaintingStarter beginPainting) {
    const std::shared_ptr<Texture> texture(new Texture(std::move(name), size, Kind::DrawnOnce, {.repeats = false}));
    texture->beginPainting = std::move(beginPainting);
    return texture;
}

const Image& Texture::Pixels() const {
    if (discardable) {
        // The temporary owner ends with this statement. The reference then lasts only while `kept`
        // or another holder owns the image, so use HoldPixels to keep pixels past a ReleasePixels.
        return *HoldPixels();
    }
    if (paint) {
        // Threads that arrive together wait for one painting. If `paint` throws, the flag stays
        // unset and the next call tries again.
        std::call_once(painted, [this] { image = paint(); });
    }
    return image;
}

std::shared_ptr<const Image> Texture::HoldPixels() const {
    if (!discardable) {
        // Shares ownership of the whole texture while pointing at its image. This needs a texture
        // owned by a shared_ptr, as the factories ensure.
        return {shared_from_this(), &Pixels()};
    }
    // Held while painting, so two threads cannot paint twice. `paint` must not ask for this same
    // texture's pixels, or it would deadlock.
    const std::scoped_lock lock(discardable->mutex);
    std::shared_ptr<const Image> pixels = discardable->latest.lock();
    if (!pixels) {
        pixels = std::make_shared<const Image>(paint());
        discardable->latest = discardable->kept = pixels;
        discardable->wasPainted = true;
    }
    return pixels;
}

void Texture::RestorePixels() const {
    if (!discardable) {
        return;
    }
    const std::unique_lock lock(discardable->mutex);
    // Pixels that were never painted are left to the first HoldPixels.
    if (discardable->wasPainted && !discardable->kept) {
        // An image that somebody still holds is taken back instead of being painted again.
        discardable->kept = discardable->latest.lock();
        if (!discardable->kept) {
            discardable->latest = discardable->kept = std::make_shared<const Image>(paint());
        }
    }
}

void Texture::ReleasePixels() const {
    if (discardable) {
        const std::scoped_lock lock(discardable->mutex);
        discardable->kept.reset();
    }
}

void Texture::Update(glm::ivec2 corner, glm::ivec2 extent, std::span<const std::uint8_t> bytes) {
    const bool inside =
        corner.x >= 0 && corner.y >= 0 && corner.x + extent.x <= size.x && corner.y + extent.y <= size.y;
    if (kind != Kind::Coverage || !inside || std::ssize(bytes) < extent.x * extent.y) {
        Log::Error("Texture {} cannot take this update", name);
        return;
    }
    ++version;
    for (int row = 0; row < extent.y; ++row) {
        // In a texture 8 wide, a 3 by 2 update at (2, 1) copies bytes 0 to 2 to offset 10 and
        // bytes 3 to 5 to offset 18.
        std::copy_n(bytes.begin() + row * extent.x, extent.x, coverage.begin() + (corner.y + row) * size.x + corner.x);
        rowVersions[corner.y + row] = version;
    }
}

}  // namespace Engine
