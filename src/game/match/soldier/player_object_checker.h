#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// Takes a player out of a co-operative room in which his own soldier has been destroyed.
class PlayerObjectChecker final : public Component {
public:
    Ref<PlayerBehaviour> behaviour;

    void OnDestroy() override;
};

}  // namespace Kestrum::Morvask2::Player
