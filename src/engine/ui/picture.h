#pragma once

#include <memory>
#include <string>

#include "engine/ui/geometry.h"

namespace Engine {
class Texture;
}

namespace Engine::Ui {

/// Anything that an `Image` can show: a part of a texture or a glyph of the icon font. It is a cheap value, so tables
/// hold it directly. An empty picture leaves the image a plain shape.
struct Picture {
    std::shared_ptr<const Texture> texture;
    Rect region{{0, 0}, {1, 1}};  ///< part of the texture that shows; (0, 0) is its top left corner
    Vec2 size{1, 1};              ///< pixels of the region, for its aspect and native size
    Edges slices;                 ///< pixels at each side that keep their size when the image is stretched
    std::string icon;

    /// By its name in the icon font: "settings", "chevron-left", "account-multiple".
    static Picture Icon(std::string name);
    static Picture Of(std::shared_ptr<const Texture> texture, Rect region = {{0, 0}, {1, 1}});

    explicit operator bool() const { return texture || !icon.empty(); }
    bool operator==(const Picture& other) const {
        return texture == other.texture && region == other.region && icon == other.icon;
    }
};

}  // namespace Engine::Ui
