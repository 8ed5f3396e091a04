#pragma once

#include "content/screens/menu/menu_shell.h"
#include "game/menu/store/house_advert.h"

namespace Content {

/// The advert's full screen, and the behaviour that plays it.
Ref<Kestrum::Ad::HouseAdvert> BuildAdvert(const MenuShell& shell);

}  // namespace Content
