#pragma once

#include <optional>
#include <string_view>

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content {

enum class Banner { Armoury, Enemy, Campfire, Squad };

/// Returns the banner for a location such as "built-in:squad", as operators write it.
std::optional<Banner> BannerNamed(std::string_view location);

/// A picture for the main menu, photographed from the models when it is first shown.
TextureRef BannerPicture(Banner banner);

}  // namespace Content
