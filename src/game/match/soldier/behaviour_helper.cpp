/*
 * Returns the soldier as a Vulnerable, a conversion that needs PlayerBehaviour's full definition.
 */
#include "game/match/soldier/behaviour_helper.h"

#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::Player {

Ref<Vulnerable> BehaviourHelper::Body() const {
    return playerBehaviour;
}

}  // namespace Kestrum::Morvask2::Player
