#pragma once

#include "content/screens/menu/menu_shell.h"
#include "game/menu/store/house_advert.h"

namespace Content {

/// Builds the advert, which fills the screen, and its behaviour.
Ref<Kestrum::Ad::HouseAdvert> BuildAdvert(const MenuShell& shell);

}  // namespace Content
