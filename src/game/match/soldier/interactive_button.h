#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {
class InteractiveCollider;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// A button that offers one option of the zone in which the local soldier stands. Its entity is active only while there
/// is something to offer.
class InteractiveButton final : public Component {
public:
    Ref<PlayerBehaviour> player;
    Ref<Ui::Image> etkilesimImg;  ///< The icon.
    Ref<Ui::Text> etkilesimTXT;   ///< The label.

    /// Offers the zone's option of that number, or nothing if that option is not available.
    void OnEnterInteractive(GameCore::InteractiveCollider& zone, int interactiveNo);
    void OnExitInteractive();
    void OnClickInteractive();

private:
    bool IsAvailable(const GameCore::InteractiveCollider& zone, int option) const;

    Ref<GameCore::InteractiveCollider> currentInteractiveCollider;
    int chosenOption = 0;
};

}  // namespace Kestrum::Morvask2::Player
