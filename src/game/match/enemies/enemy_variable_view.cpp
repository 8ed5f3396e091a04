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
// A mirror that is off by `StrayDistance` for `StrayPatience` is on another storey or behind a wall, and can't be
// pulled back.
constexpr float StrayDistance = 1;            ///< m
constexpr float StrayPatience = 1.5f;         ///< s
constexpr float LongestExtrapolation = 0.5f;  ///< how long a mirror moves on without messages (s)
constexpr float ReturnSpeed = 1;              ///< m/s, back to the last received position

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
        age = Clamp(lateness.Of(info), -LongestExtrapolation, LongestExtrapolation);
    }
}

/// Pulls the mirror to where the enemy probably is by now. A pull to the position in the last message would hold the
/// mirror back until the next one.
void EnemyVariableView::OnUpdate() {
    if (!received || enemy->view->IsMine() || !enemy->IsAlive()) {
        return;
    }
    age += Time::Delta();
    const bool isNews = age < LongestExtrapolation;
    extrapolation =
        isNews ? enemy->controller->nav->Velocity() * age : MoveTowards(extrapolation, {}, ReturnSpeed * Time::Delta());
    const Vec3 place = received->position + extrapolation;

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
    mind.nav->SetStopped(received && age >= LongestExtrapolation);
    if (!received) {
        return;
    }
    enemy->UpdateHealthValueOtherPlayer(received->hp);
    // A mirror that has strayed heads for the received position, because its way to the destination may lead round the
    // other side of an obstacle.
    mind.HeadFor(straySeconds > 0 ? received->position : received->destination);
    mind.personalTarget = received->personalTarget.value_or(EnemyAI::Nowhere);
    mind.FollowState(received->stateIndex);
    mind.targetIndex = received->targetIndex;
}

}  // namespace Kestrum::Morvask2::Network
