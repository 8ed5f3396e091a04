/*
 * Reads flag pictures, crops them to their opaque part and paints them either singly or into one
 * atlas. PaintFlag serves both, so a flag fills its picture and its atlas cell in the same way.
 * The material then picks a cell of the atlas by flag id.
 */
#include "content/pictures/flags.h"

#include "engine/core/cache.h"
#include "engine/core/log.h"
#include "engine/mesh/painter.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "rules/flags.h"

namespace Content {
namespace {

constexpr glm::ivec2 PictureSize{128, 96};
constexpr glm::ivec2 CellSize{64, 48};

static_assert(FlagAtlasColumns * FlagAtlasRows >= Rules::FlagCount);

/// Returns the flag without the transparent margin around it.
Image Trimmed(const Image& picture) {
    // The corners start the wrong way round, so that the first opaque pixel sets both. If a 128
    // pixel wide picture has none, the width is 0 - 128 + 1 = -127, which the clamp below turns
    // into 0.
    glm::ivec2 first(picture.width, picture.height);
    glm::ivec2 last(0);
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            // Half-transparent pixels do not count, so a soft shadow or edge cannot widen the
            // crop.
            if (picture.At(x, y).a == 255) {
                first = glm::min(first, {x, y});
                last = glm::max(last, {x, y});
            }
        }
    }
    const glm::ivec2 size = glm::max(last - first + 1, 0);
    Image trimmed(size.x, size.y);
    for (int y = 0; y < size.y; ++y) {
        std::copy_n(&picture.At(first.x, first.y + y), size.x, &trimmed.At(0, y));
    }
    return trimmed;
}

Image PaintFlag(int flagId, glm::ivec2 size) {
    Image flag(size.x, size.y);
    if (const Result<Image> picture = Image::Load(Rules::FlagPicturePath(flagId))) {
        Painter(flag).Picture(Trimmed(*picture));
    } else {
        // A flag that cannot be read is logged and leaves its image unpainted. The other flags of
        // the atlas are still drawn.
        Log::Error("Flag {} cannot be read: {}", flagId, picture.Failure().message);
    }
    return flag;
}

}  // namespace

TextureRef FlagPicture(int flagId) {
    const std::string name = "Flag " + Rules::FlagCode(flagId);
    return Cached<Texture>(name, [&] {
        return Texture::Lazy(name, PictureSize, [flagId] { return PaintFlag(flagId, PictureSize); },
                             {.repeats = false});
    });
}

TextureRef FlagAtlas() {
    // 16 x 12 cells of 64 x 48 pixels make 1024 x 576.
    constexpr glm::ivec2 Size{CellSize.x * FlagAtlasColumns, CellSize.y * FlagAtlasRows};
    return Cached<Texture>("Flags", [&] {
        const auto paint = [=] {
            Image atlas(Size.x, Size.y);
            for (int flagId = 0; flagId < Rules::FlagCount; ++flagId) {
                Painter(atlas).Cell(flagId, FlagAtlasColumns, FlagAtlasRows).Picture(PaintFlag(flagId, CellSize));
            }
            return atlas;
        };
        return Texture::Lazy("Flags", Size, paint, {.repeats = false});
    });
}

MaterialRef FlagPatchMaterial() {
    return Cached<Material>("Patch", [] {
        constexpr Color Faded{0.74f, 0.74f, 0.71f};
        return Material::AtlasCell("Patch", {FlagAtlas(), {FlagAtlasColumns, FlagAtlasRows}, "_FlagIndex"})
            .SetColor(MaterialProperty::BaseColor, Faded);
    });
}

}  // namespace Content
