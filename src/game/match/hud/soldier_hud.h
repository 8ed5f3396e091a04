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

/// Whether a soldier is an opponent in a team deathmatch.
bool IsOpponent(const Player::PlayerBehaviour& soldier);
/// Returns the colour that tells friend from foe in a team deathmatch.
Color SideColorOf(const Player::PlayerBehaviour& soldier);

/// Gives the local soldier his HUD, the others name tags, and all of them map markers.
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
