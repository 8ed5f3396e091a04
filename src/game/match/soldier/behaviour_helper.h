#pragma once

#include "game/match/combat/vulnerable.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;
class TargetDedector;

/// Leads from any collider of a soldier, a hit zone or its controller, to the soldier.
class BehaviourHelper final : public HitZone {
public:
    Ref<Vulnerable> Body() const override;

    Ref<PlayerBehaviour> playerBehaviour;
    Ref<TargetDedector> targetDedector;
};

}  // namespace Kestrum::Morvask2::Player
