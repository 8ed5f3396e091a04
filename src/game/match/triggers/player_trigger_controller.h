#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {
class InteractiveCollider;
}

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// Beside a soldier's controller: tells the soldier, in each physics step, of the interactive zone that it stands in,
/// or of the one with the nearest thing. One that would refuse him comes last.
class PlayerTriggerController final : public Component, public ContactListener {
public:
    Ref<PlayerBehaviour> player;

    void OnFixedUpdate() override;
    void OnTriggerStay(Collider& other) override;

private:
    Ref<GameCore::InteractiveCollider> nearest;  ///< Of those that the last step has shown so far.
};

}  // namespace Kestrum::Morvask2::Player
