#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {
class InteractiveCollider;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// One prompt for the zone in which the local soldier stands. Its entity is active only while it has one to show.
class InteractiveButton final : public Component {
public:
    Ref<PlayerBehaviour> player;
    Ref<Ui::Image> icon;
    Ref<Ui::Text> label;

    /// Shows the zone's option of that number, if it has one and no other prompt is showing.
    void OnEnterInteractive(GameCore::InteractiveCollider& zone, int option);
    void OnExitInteractive();
    void OnClickInteractive();

    void OnUpdate() override;

private:
    Ref<GameCore::InteractiveCollider> shownZone;
};

}  // namespace Kestrum::Morvask2::Player
