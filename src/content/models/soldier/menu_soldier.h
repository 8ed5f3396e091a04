#pragma once

#include "game/menu/stage/menu_character_animation.h"

namespace Kestrum::Morvask2 {
class PlayerVisiualManager;
}

namespace Content {

struct MenuSoldier {
    Ref<Kestrum::Morvask2::PlayerVisiualManager> visuals;
    Ref<Kestrum::Morvask2::MenuCharacterAnimation> animation;
    Ref<Entity> weaponHolder;
};

/// Turns `character`, which must have no children yet, into a soldier who stands at ease, as in the menus.
MenuSoldier BuildMenuSoldier(Entity& character, Kestrum::Morvask2::AnimSceneType type);

}  // namespace Content
