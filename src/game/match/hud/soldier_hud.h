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

/// In a team deathmatch.
bool IsOpponent(const Player::PlayerBehaviour& soldier);
/// What tells friend from foe there.
Color SideColorOf(const Player::PlayerBehaviour& soldier);

/// Ties a soldier to the HUD. The local soldier gets the HUD itself, which is built on no other copy; every soldier
/// gets its markers, and the others their name tags.
class SoldierHud final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Tollvane::Markers::HUDNavigationElement> navigationElement;
    Ref<Entity> enemySleeves;  ///< Worn while the soldier is an opponent.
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
