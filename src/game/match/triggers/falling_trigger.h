#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {

/// Kills soldiers who fall into its entity's trigger below the map, and the local soldier if he has got past it.
class FallingTrigger final : public Component, public ContactListener {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnFixedUpdate() override;
};

}  // namespace Kestrum::Morvask2::GameCore
