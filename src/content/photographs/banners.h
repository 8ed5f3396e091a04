#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content {

enum class Banner { Armoury, Enemy, Campfire, Squad };

/// A picture for the main menu, photographed from the models when it is first shown.
TextureRef BannerPicture(Banner banner);

}  // namespace Content
