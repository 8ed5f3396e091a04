#pragma once

#include "engine/physics/contacts.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {

/// On a trigger below the map: kills who drops into it, and a player who has got past it.
class FallingTrigger final : public Component, public ContactListener {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnFixedUpdate() override;
};

}  // namespace Kestrum::Morvask2::GameCore
