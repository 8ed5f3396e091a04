/*
 * Kills by two routes: contact with the trigger, and a height check in each physics step that
 * catches the local soldier if no contact was reported.
 */
#include "game/match/triggers/falling_trigger.h"

#include "engine/physics/collider.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"

namespace Kestrum::Morvask2::GameCore {

void FallingTrigger::OnTriggerEnter(Collider& other) {
    if (const auto helper = other.GetEntity().Get<Player::BehaviourHelper>()) {
        helper->playerBehaviour->Perish();
    }
}

void FallingTrigger::OnFixedUpdate() {
    const Ref<GameManagement::GameController> match = GameManagement::GameController::Instance();
    const Ref<Player::PlayerBehaviour> soldier = match ? match->LocalPlayerBehaviour() : nullptr;
    const float bottom = GetEntity().Get<Collider>()->WorldBounds().min.y;
    // The limit is the underside of the trigger: if that is at -50, a soldier at -50.1 dies. The
    // IsAlive test keeps a dead soldier from perishing again in each step.
    if (soldier && soldier->IsAlive() && soldier->IsInPlay() && soldier->playerObject->Position().y < bottom) {
        soldier->Perish();
    }
}

}  // namespace Kestrum::Morvask2::GameCore
