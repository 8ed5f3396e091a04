#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;
class TargetDedector;

/// Leads from any collider of a soldier, a hit zone or its controller, to the soldier.
class BehaviourHelper final : public Component {
public:
    Ref<PlayerBehaviour> playerBehaviour;
    Ref<TargetDedector> targetDedector;
};

}  // namespace Kestrum::Morvask2::Player
