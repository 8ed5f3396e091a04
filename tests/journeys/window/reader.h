#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/mesh/image.h"
#include "engine/ui/text/fonts.h"

namespace Testing {

/// Pixels of a window, from its top left corner. `end` is just outside.
struct Area {
    glm::ivec2 start{};
    glm::ivec2 end{};

    glm::ivec2 Middle() const { return (start + end) / 2; }
    bool Contains(glm::ivec2 point) const;
    bool operator==(const Area&) const = default;
};

/// Finds words and icons in pictures of the game, wherever they stand and in whatever typeface, size and colour. It
/// draws them with the game's own fonts and looks for the result.
class Reader {
public:
    /// Pixels for each unit of the interface.
    explicit Reader(float scale) : scale(scale) {}

    /// The topmost place of a sign inside that area. A sign is a text as the screen shows it, or the name of an icon
    /// between colons: "Buy", ":car:".
    std::optional<Area> Find(const Engine::Image& picture, const std::string& sign, const Area& within);

private:
    /// How much of a pixel is ink, 0..1.
    struct Dot {
        glm::ivec2 place;
        float ink;
    };
    /// A sign as it may be drawn. The first dot is all ink and the second is bare, and the rest are in no order, so
    /// that a comparison soon fails.
    struct Print {
        glm::ivec2 size;
        std::vector<Dot> dots;
    };

    const std::vector<Print>& PrintsOf(const std::string& sign);
    Print Draw(const std::vector<Engine::Ui::GlyphId>& glyphs, const std::vector<Engine::Vec2>& pens, float size);
    static bool Matches(const Engine::Image& picture, glm::ivec2 corner, const Print& print);

    float scale;
    Engine::Ui::Fonts fonts;
    std::map<std::string, std::vector<Print>> prints;
};

}  // namespace Testing
