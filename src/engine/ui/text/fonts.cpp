/*
 * Turns characters into glyphs and glyphs into pixels, with raqm for shaping and FreeType for the
 * font files. Shaping picks a face for each character, lets raqm lay out the paragraph at one
 * fixed size and converts the result to ems; finished paragraphs are cached. Rasterising renders
 * one glyph at the requested size. Both share the same FreeType faces, and each sets a face's size
 * before using it, because the other may have left a different one.
 */
#include "engine/ui/text/fonts.h"

#include <raqm.h>
#include <utf8proc.h>
#include FT_OUTLINE_H

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>

#include "engine/core/log.h"

namespace Engine::Ui {
namespace {

constexpr std::string_view FontFolder = "/usr/share/fonts/truetype/";
// One em is 256 * 64 = 16384 FreeType units while shaping, so an advance of 8192 becomes 0.5 em.
constexpr int ShapingPixels = 256;
constexpr float FixedPointOne = 64;  ///< FreeType counts in 64ths of a pixel
constexpr std::size_t MostCachedParagraphs = 4096;

// clang-format off
enum Face : std::uint16_t {
    // The order must match FaceFiles, which is indexed by these values. GlyphId::face carries them
    // too.
    Roboto, RobotoBold, RobotoCondensedBold, Noto, NotoBold, Arabic, ArabicBold, Thai, ThaiBold,
    Chinese, ChineseBold, Symbols, MoreSymbols, Icons, FaceCount
};
// clang-format on

struct FaceFile {
    std::string_view path;
    float tracking = 0;    ///< added after each glyph (ems)
    float thickening = 0;  ///< ems, for a bold that has no file of its own
};

// The bold Chinese entry opens the regular file a second time; its outlines grow by 0.03 em and
// its advances by the same.
constexpr std::array<FaceFile, FaceCount> FaceFiles = {{
    {"roboto/unhinted/RobotoTTF/Roboto-Regular.ttf"},
    {"roboto/unhinted/RobotoTTF/Roboto-Bold.ttf"},
    {"roboto/unhinted/RobotoCondensed-Bold.ttf", 0.03f},
    {"noto/NotoSans-Regular.ttf"},
    {"noto/NotoSans-Bold.ttf"},
    {"noto/NotoSansArabic-Regular.ttf"},
    {"noto/NotoSansArabic-Bold.ttf"},
    {"noto/NotoSansThai-Regular.ttf"},
    {"noto/NotoSansThai-Bold.ttf"},
    {"droid/DroidSansFallbackFull.ttf"},
    {"droid/DroidSansFallbackFull.ttf", 0.03f, 0.03f},
    {"noto/NotoSansSymbols-Regular.ttf"},
    {"noto/NotoSansSymbols2-Regular.ttf"},
    {"materialdesignicons-webfont/materialdesignicons-webfont.ttf"},
}};

/// The files to try for each `Font`, best first.
constexpr Face Fallbacks[][7] = {
    {Roboto, Noto, Arabic, Thai, Chinese, Symbols, MoreSymbols},
    {RobotoBold, NotoBold, ArabicBold, ThaiBold, ChineseBold, Symbols, MoreSymbols},
    {RobotoCondensedBold, NotoBold, ArabicBold, ThaiBold, ChineseBold, Symbols, MoreSymbols},
};

/// Marks, joiners and spaces stay in the font of the letter before them, so that a word is shaped as a whole.
bool FollowsItsNeighbour(char32_t character) {
    const utf8proc_category_t category = utf8proc_category(static_cast<utf8proc_int32_t>(character));
    return category == UTF8PROC_CATEGORY_MN || category == UTF8PROC_CATEGORY_CF || character == U' ';
}

}  // namespace

struct Fonts::Library {
    FT_Library freeType = nullptr;
    std::array<std::optional<FT_Face>, FaceCount> faces;  ///< null once opening has failed
    std::unordered_map<std::u32string, std::vector<ShapedGlyph>> paragraphs;
    // 0 marks a name that has no icon, so it is not looked up again.
    std::unordered_map<std::string, FT_UInt> icons;

    FT_Face Open(std::uint16_t face) {
        // Empty means not tried yet, so a file that cannot be opened is tried and logged only
        // once.
        if (!faces[face]) {
            const std::string path = std::string(FontFolder).append(FaceFiles[face].path);
            FT_Face opened = nullptr;
            if (FT_New_Face(freeType, path.c_str(), 0, &opened) != 0) {
                Log::Error("Cannot open the font {}", path);
            }
            faces[face] = opened;
        }
        return *faces[face];
    }

    bool Has(Face face, char32_t character) { return Open(face) && FT_Get_Char_Index(Open(face), character) != 0; }

    Face Choose(char32_t character, Font font, std::optional<Face> before) {
        // A space after a Thai letter stays in the Thai face if that has a space, whatever `font`
        // says, so the run is not split.
        if (before && FollowsItsNeighbour(character) && Has(*before, character)) {
            return *before;
        }
        const auto& candidates = Fallbacks[static_cast<std::size_t>(font)];
        for (const Face face : candidates) {
            if (Has(face, character)) {
                return face;
            }
        }
        return candidates[0];
    }

    std::vector<ShapedGlyph> Shape(std::u32string_view paragraph, const std::vector<Font>& fonts) {
        const std::unique_ptr<raqm_t, decltype(&raqm_destroy)> shaper(raqm_create(), raqm_destroy);
        const std::vector<std::uint32_t> codes(paragraph.begin(), paragraph.end());
        if (codes.empty() || !raqm_set_text(shaper.get(), codes.data(), codes.size())) {
            return {};
        }
        // Hinting would fit the advances to the pixels of this one size, and they would not scale
        // well to others.
        raqm_set_freetype_load_flags(shaper.get(), FT_LOAD_NO_HINTING);

        std::vector<Face> chosen;
        for (std::size_t index = 0; index < codes.size(); ++index) {
            const std::optional<Face> before = index > 0 ? std::optional(chosen.back()) : std::nullopt;
            chosen.push_back(Choose(paragraph[index], fonts[index], before));
            const FT_Face face = Open(chosen.back());
            if (!face) {
                return {};
            }
            // Rasterise may have left this face at another size, so it is set again wherever the
            // face changes, before raqm_layout reads it.
            if (chosen.back() != before) {
                FT_Set_Pixel_Sizes(face, 0, ShapingPixels);
            }
            raqm_set_freetype_face_range(shaper.get(), face, index, 1);
        }
        if (!raqm_layout(shaper.get())) {
            return {};
        }

        std::size_t count = 0;
        const raqm_glyph_t* shaped = raqm_get_glyphs(shaper.get(), &count);
        std::vector<ShapedGlyph> glyphs;
        const auto ems = [](int length) { return static_cast<float>(length) / (ShapingPixels * FixedPointOne); };
        for (const raqm_glyph_t* glyph = shaped; glyph != shaped + count; ++glyph) {
            // The text went in as UTF-32, so a cluster is an index into `paragraph` and `chosen`.
            const Face face = chosen[glyph->cluster];
            // Tracking skips glyphs without an advance, so marks stay on their letter: 8192 units
            // in RobotoCondensedBold give 0.5 + 0.03 = 0.53, while 0 stays 0.
            glyphs.push_back({.id = {face, static_cast<std::uint16_t>(glyph->index)},
                              .character = glyph->cluster,
                              .advance = ems(glyph->x_advance) + (glyph->x_advance ? FaceFiles[face].tracking : 0),
                              .offset = {ems(glyph->x_offset), ems(glyph->y_offset)}});
        }
        return glyphs;
    }
};

Fonts::Fonts() : library(std::make_unique<Library>()) {
    FT_Init_FreeType(&library->freeType);
}

Fonts::~Fonts() {
    // This also closes the faces that were opened through the library.
    FT_Done_FreeType(library->freeType);
}

// `fonts` needs an entry for each character. The returned list stays valid until a later call
// empties the cache.
const std::vector<ShapedGlyph>& Fonts::Shape(std::u32string_view paragraph, const std::vector<Font>& fonts) {
    constexpr int FontShift = 24;  // above the 21 bits of a character
    std::u32string key(paragraph);
    for (std::size_t index = 0; index < key.size(); ++index) {
        // The same words in another font need their own entry: 'A' (0x41) in Font::Title (2)
        // becomes 0x02000041.
        key[index] |= static_cast<char32_t>(fonts[index]) << FontShift;
    }
    if (const auto known = library->paragraphs.find(key); known != library->paragraphs.end()) {
        return known->second;
    }
    if (library->paragraphs.size() >= MostCachedParagraphs) {
        library->paragraphs.clear();
    }
    // Failures are stored as empty lists and are not tried again while the cache lasts.
    return library->paragraphs[std::move(key)] = library->Shape(paragraph, fonts);
}

std::optional<GlyphId> Fonts::FindIcon(const std::string& name) {
    const auto [icon, isNew] = library->icons.try_emplace(name, 0);
    if (isNew && library->Open(Icons)) {
        icon->second = FT_Get_Name_Index(library->Open(Icons), name.c_str());
    }
    if (icon->second == 0) {
        return std::nullopt;
    }
    return GlyphId{Icons, static_cast<std::uint16_t>(icon->second)};
}

GlyphBitmap Fonts::Rasterise(GlyphId glyph, float pixelsPerEm, float shift) {
    const FT_Face face = library->Open(glyph.face);
    const auto fixed = [](float pixels) { return std::lround(pixels * FixedPointOne); };
    // With a resolution of 0 FreeType assumes 72 dpi, where a point is a pixel: 20.5 pixels are
    // passed as 1312.
    if (!face || FT_Set_Char_Size(face, 0, fixed(pixelsPerEm), 0, 0) != 0) {
        return {};
    }
    if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) {
        return {};
    }
    if (const float thickening = FaceFiles[glyph.face].thickening; thickening > 0) {
        FT_Outline_Embolden(&face->glyph->outline, fixed(thickening * pixelsPerEm));
    }
    FT_Outline_Translate(&face->glyph->outline, fixed(shift), 0);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) {
        return {};
    }

    const FT_Bitmap& source = face->glyph->bitmap;
    GlyphBitmap bitmap{.width = static_cast<int>(source.width),
                       .height = static_cast<int>(source.rows),
                       .left = face->glyph->bitmap_left,
                       .top = face->glyph->bitmap_top,
                       .pixels = {}};
    // Rows in FreeType's buffer can be padded to `pitch`, so they are copied one by one into a
    // tight array. A space has no pixels and leaves it empty.
    for (int row = 0; row < bitmap.height && bitmap.width > 0; ++row) {
        const std::uint8_t* first = source.buffer + static_cast<std::ptrdiff_t>(row) * source.pitch;
        bitmap.pixels.insert(bitmap.pixels.end(), first, first + bitmap.width);
    }
    return bitmap;
}

}  // namespace Engine::Ui
