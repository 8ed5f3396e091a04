#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// Beside a soldier's controller: tells the soldier of the interactive zones that it stands in.
class PlayerTriggerController final : public Component, public ContactListener {
public:
    Ref<PlayerBehaviour> player;

    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
};

}  // namespace Kestrum::Morvask2::Player
