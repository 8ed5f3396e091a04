#pragma once

#include "engine/core/color.h"
#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Tollvane::Markers {
class HUDNavigationElement;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// What tells friend from foe in a team deathmatch.
Color SideColorOf(const Player::PlayerBehaviour& soldier);

/// Ties a soldier to the HUD. The local soldier gets the HUD itself, which is built on no other copy; every soldier
/// gets its markers, and the others their name tags.
class SoldierHud final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Tollvane::Markers::HUDNavigationElement> navigationElement;
    Template hudTemplate;
    Ref<Entity> hudParent;

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void OnSetupCompleted();
    void SetFullmapElement();
    void ShowSide() const;
};

}  // namespace Kestrum::Morvask2::UI
