#include "game/match/enemies/enemy_variable_view.h"

#include "engine/core/easing.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::Network {
namespace {

constexpr float PullRate = 5.5f;    ///< 1/s, see ShareCovered
constexpr float JumpDistance = 15;  ///< m
// What is still this far off after this long stands on another storey or behind a wall, where no pull brings it down.
constexpr float StrayDistance = 1;     ///< m
constexpr float StrayPatience = 1.5f;  ///< s
constexpr float LongestGuess = 0.5f;   ///< s for which a mirror goes on without news
constexpr float ReturnSpeed = 1;       ///< m/s, from where it has gone on to in vain

}  // namespace

void EnemyVariableView::WriteState(Online::StreamWriter& stream) {
    const EnemyAI::StateController& mind = *enemy->controller;
    stream.Write(mind.Position(), Online::Coarse(mind.personalTarget), Online::Coarse(mind.nav->Destination()),
                 enemy->GetCurrentHP(), mind.IsActive() ? mind.CurrentState().stateIndex : 0, mind.targetIndex);
}

void EnemyVariableView::ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) {
    Report report;
    if (stream.Read(report.position, report.personalTarget, report.destination, report.hp, report.stateIndex,
                    report.targetIndex)) {
        received = report;
        age = Clamp(lateness.Of(info), -LongestGuess, LongestGuess);
    }
}

/// Draws the mirror to where its owner's has gone on since the last message. Drawn to where that one was, it would be
/// held back and let go in each round.
void EnemyVariableView::OnUpdate() {
    if (!received || enemy->view->IsMine() || !enemy->IsAlive()) {
        return;
    }
    age += Time::Delta();
    const bool isNews = age < LongestGuess;
    guess = isNews ? enemy->controller->nav->Velocity() * age : MoveTowards(guess, {}, ReturnSpeed * Time::Delta());
    const Vec3 place = received->position + guess;

    Entity& body = GetEntity();
    const float distance = glm::distance(body.Position(), place);
    straySeconds = distance > StrayDistance ? straySeconds + Time::Delta() : 0;
    const bool jumps = distance >= JumpDistance || straySeconds > StrayPatience;
    body.SetPosition(Lerp(body.Position(), place, jumps ? 1 : ShareCovered(PullRate, Time::Delta())));
}

void EnemyVariableView::OnFixedUpdate() {
    if (!enemy->IsAlive()) {
        return;
    }
    if (enemy->view->IsMine()) {
        received.reset();
    }
    EnemyAI::StateController& mind = *enemy->controller;
    mind.nav->SetStopped(received && age >= LongestGuess);
    if (!received) {
        return;
    }
    enemy->UpdateHealthValueOtherPlayer(received->hp);
    // Its own way round an obstacle may be the other one, on which it would run against the pull.
    mind.HeadFor(straySeconds > 0 ? received->position : received->destination);
    mind.personalTarget = received->personalTarget.value_or(EnemyAI::Nowhere);
    mind.FollowState(received->stateIndex);
    mind.targetIndex = received->targetIndex;
}

}  // namespace Kestrum::Morvask2::Network
