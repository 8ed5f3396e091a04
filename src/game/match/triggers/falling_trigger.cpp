#include "game/match/triggers/falling_trigger.h"

#include "engine/physics/collider.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::GameCore {

void FallingTrigger::OnTriggerEnter(Collider& other) {
    if (const auto helper = other.GetEntity().Get<Player::BehaviourHelper>()) {
        helper->playerBehaviour->Perish();
    }
}

}  // namespace Kestrum::Morvask2::GameCore
