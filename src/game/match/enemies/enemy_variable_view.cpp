#include "game/match/enemies/enemy_variable_view.h"

#include "engine/navigation/navigation_agent.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::Network {
namespace {

constexpr float PullRate = 5;       ///< per second
constexpr float JumpDistance = 15;  ///< m
// What is still this far off after this long stands on another storey or behind a wall, where no pull brings it down.
constexpr float StrayDistance = 1;     ///< m
constexpr float StrayPatience = 1.5f;  ///< s

}  // namespace

void EnemyVariableView::WriteState(Online::StreamWriter& stream) {
    const EnemyAI::StateController& mind = *enemy->controller;
    stream.Write(mind.Position(), Online::Coarse(mind.personalTarget), Online::Coarse(mind.nav->Destination()),
                 enemy->GetCurrentHP(), mind.IsActive() ? mind.CurrentState().stateIndex : 0, mind.targetIndex);
}

void EnemyVariableView::ReadState(Online::StreamReader& stream, const Online::MessageInfo&) {
    Report report;
    if (stream.Read(report.position, report.personalTarget, report.destination, report.hp, report.stateIndex,
                    report.targetIndex)) {
        received = report;
    }
}

void EnemyVariableView::OnFixedUpdate() {
    if (enemy->view->IsMine() || !enemy->IsAlive()) {
        received.reset();
    }
    if (!received) {
        return;
    }
    Entity& body = GetEntity();
    const float distance = glm::distance(body.Position(), received->position);
    straySeconds = distance > StrayDistance ? straySeconds + Time::Delta() : 0;
    const bool jumps = distance >= JumpDistance || straySeconds > StrayPatience;
    body.SetPosition(Lerp(body.Position(), received->position, jumps ? 1 : Time::Delta() * PullRate));

    EnemyAI::StateController& mind = *enemy->controller;
    enemy->UpdateHealthValueOtherPlayer(received->hp);
    mind.HeadFor(received->destination);
    mind.personalTarget = received->personalTarget.value_or(EnemyAI::Nowhere);
    mind.FollowState(received->stateIndex);
    mind.targetIndex = received->targetIndex;
}

}  // namespace Kestrum::Morvask2::Network
