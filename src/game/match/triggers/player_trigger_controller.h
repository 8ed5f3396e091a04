#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {
class InteractiveCollider;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// Tells the soldier, in each physics step, in which interactive zone he stands. Of several zones it picks the one
/// whose object is nearest. A zone that would refuse him comes last. This is on the entity of the soldier's controller.
class PlayerTriggerController final : public Component, public ContactListener {
public:
    Ref<PlayerBehaviour> player;

    void OnFixedUpdate() override;
    void OnTriggerStay(Collider& other) override;

private:
    Ref<GameCore::InteractiveCollider> nearest;  ///< The best of the zones that the last step has reported so far.
};

}  // namespace Kestrum::Morvask2::Player
