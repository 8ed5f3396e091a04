#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player::Weapon {

/// The view through a sniper's scope, over the whole screen.
class ScopeOverlay final : public Component {
public:
    Ref<Entity> ScopeCanvas;
    Ref<Ui::Image> ScopeImage;
    std::vector<Ui::Picture> AllScopeTextures;

    void OpenScopeTexture(int scope);
    void CloseScopeTexture();
};

}  // namespace Kestrum::Morvask2::Player::Weapon
