#pragma once

#include <string_view>

#include "engine/mesh/image.h"
#include "game/base/framework/engine.h"

namespace Content {

/// The vertex colour of a surface that shows its material's pattern.
constexpr Color Patterned{1, 1, 1, 1};

/// The vertex colour of a surface that is plain, whatever its material's pattern. So one material can draw a whole
/// model.
constexpr Color Plain(std::uint32_t rgb) {
    return Color::Hex(rgb, 0);
}

/// The plain colours that go with a camouflage.
struct Trim {
    Color webbing;  ///< belts, straps, pads and gloves
    Color jersey;   ///< the plain body of a combat shirt
    Color leather;  ///< boots
};

/// A seamless tile. The names are the catalogue's: olive, tan, black, woodland, desert, urban, tiger and arctic.
Image PaintCamouflage(std::string_view name, int size);
const Trim& TrimOf(std::string_view camouflage);

}  // namespace Content
