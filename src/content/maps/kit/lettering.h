#pragma once

#include <string_view>

#include "content/maps/kit/prop.h"

namespace Content::Maps {

/// A line of stencilled capitals and digits, `height` m high and centred on the origin, to be read from +z. It is for
/// names and numbers, which are the same in every language.
Shape Lettering(std::string_view text, float height, Color color);
/// Width in m of a line of lettering that is `height` m high.
float LetteringWidth(std::string_view text, float height);

}  // namespace Content::Maps
