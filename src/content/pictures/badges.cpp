/*
 * Draws the layers of clan badges in two forms from the same paint functions: single pictures for
 * the interface, and atlases for materials. In both, an index selects the same drawing, so a badge
 * looks alike on a screen and on cloth. The textures are lazy and keep copies of what their
 * painting needs, because it runs after the function that set it up has returned. The caches make
 * later callers share the first result.
 */
#include "content/pictures/badges.h"

#include <fmt/format.h>

#include "content/pictures/badge_art.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "game/services/character/squad_badge_contents.h"

namespace Content {

using Kestrum::Morvask2::Clan::SquadBadgeContents;

namespace {

constexpr int PictureSize = 192;
constexpr int CellSize = 128;
constexpr int AtlasColumns = 4;
/// Transparent white. With black, filtering would darken the edges of the masks.
constexpr Color32 ClearWhite{255, 255, 255, 0};

using PaintLayer = void (*)(Painter&, int);

std::vector<TextureRef> Pictures(std::string_view name, int count, PaintLayer paint) {
    std::vector<TextureRef> pictures;
    for (int index = 0; index < count; ++index) {
        const auto paintPicture = [=] {
            Image picture(PictureSize, PictureSize, ClearWhite);
            Painter painter(picture);
            paint(painter, index);
            return picture;
        };
        pictures.push_back(Texture::Lazy(fmt::format("{} {}", name, index), glm::ivec2(PictureSize), paintPicture,
                                         {.repeats = false}));
    }
    return pictures;
}

AtlasLayer Layer(const std::string& name, int count, PaintLayer paint, Color32 ground, const BadgeLayerNames& names) {
    // The division rounds down, so `count` must be a multiple of AtlasColumns. 16 emblems give 4 x
    // 4 cells, or 512 x 512 pixels. 10 drawings would give 2 rows, and the last two would have no
    // cell.
    const glm::ivec2 grid(AtlasColumns, count / AtlasColumns);
    const auto paintAtlas = [=] {
        Image atlas(grid.x * CellSize, grid.y * CellSize, ground);
        for (int index = 0; index < count; ++index) {
            Painter cell = Painter(atlas).Cell(index, grid.x, grid.y);
            paint(cell, index);
        }
        return atlas;
    };
    // The cache knows an atlas by its name alone. Badge materials with different value names share
    // it, but another count, paint function or ground needs a new name, or the first atlas comes
    // back.
    const TextureRef atlas =
        Cached<Texture>(name, [&] { return Texture::Lazy(name, grid * CellSize, paintAtlas, {.repeats = false}); });
    return {atlas, grid, names.cell, names.color};
}

}  // namespace

std::shared_ptr<const SquadBadgeContents> BadgeContents() {
    return Cached<SquadBadgeContents>("Badges", [] {
        SquadBadgeContents contents;
        // The position in this list is the colour's number, so a new order would recolour existing
        // badges.
        constexpr std::uint32_t Colors[Kestrum::Morvask2::Clan::BadgeColorCount] = {
            0xEEF2F5, 0x1B1F24, 0xFFA125, 0xC9302C, 0x2F6FC4, 0x4E9A3C, 0xF2D03B, 0x8B96A0,
            0x7A1F26, 0x1D3557, 0x4B5531, 0xC8AE7D, 0x6F42A8, 0x2BB3B1, 0xE0609A, 0x6B4528};
        for (const std::uint32_t rgb : Colors) {
            contents.BadgeColors.push_back(Color::Hex(rgb));
        }
        contents.Frame = Pictures("Badge frame", BadgeArt::FrameCount, BadgeArt::PaintFrame);
        // A fill belongs to the frame with the same index, so both lists use FrameCount.
        contents.FrameBackground = Pictures("Badge fill", BadgeArt::FrameCount, BadgeArt::PaintFrameFill);
        contents.Amblem = Pictures("Badge emblem", BadgeArt::EmblemCount, BadgeArt::PaintEmblem);
        contents.Background = Pictures("Badge background", BadgeArt::BackgroundCount, BadgeArt::PaintBackground);
        return contents;
    });
}

MaterialRef BadgeMaterial(const std::string& name, const BadgeLayerNames& background, const BadgeLayerNames& frame,
                          const BadgeLayerNames& emblem) {
    return Material::Badge(name,
                           {Layer("Badge backgrounds", BadgeArt::BackgroundCount, BadgeArt::PaintBackground,
                                  Color32::From(BadgeArt::Cloth), background),
                            Layer("Badge frames", BadgeArt::FrameCount, BadgeArt::PaintFrame, ClearWhite, frame),
                            Layer("Badge emblems", BadgeArt::EmblemCount, BadgeArt::PaintEmblem, ClearWhite, emblem)})
        .Share();
}

MaterialRef BadgePatchMaterial() {
    return Cached<Material>("ClanBadge", [] {
        // This copies the material, so the alias and the hidden state are set on the patch's own
        // copy.
        Material patch = *BadgeMaterial("ClanBadge", {"Background", "BackgroundColor"}, {"Frame", "FrameColor"},
                                        {"Amblem", "AmblemColor"});
        return patch.Alias("_isActive", MaterialProperty::Visible).SetFloat("_isActive", 0);
    });
}

}  // namespace Content
