#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {

/// Heals the soldiers who stand in its entity's trigger.
class MedicAreaCollider final : public Component, public ContactListener {
public:
    void OnTriggerStay(Collider& other) override;
};

}  // namespace Kestrum::Morvask2::GameManagement
