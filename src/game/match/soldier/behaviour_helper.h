#pragma once

#include "game/match/combat/vulnerable.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;
class TargetDedector;

/// Tells to which soldier a collider belongs. It is on his hit zones and on his character controller.
class BehaviourHelper final : public HitZone {
public:
    Ref<Vulnerable> Body() const override;

    Ref<PlayerBehaviour> playerBehaviour;
    Ref<TargetDedector> targetDedector;
};

}  // namespace Kestrum::Morvask2::Player
