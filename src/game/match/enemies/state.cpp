/*
 * Runs one state of the graph for whichever enemy's controller is passed in. The state itself
 * keeps nothing, so its methods are const.
 */
#include "game/match/enemies/state.h"

namespace Kestrum::Morvask2::EnemyAI {

void State::OnEnableActions(StateController& controller) const {
    for (const ActionRef& action : actions) {
        action->OnEnableAction(controller);
    }
    // The reverse order gives the first transition the last word if two decisions set the same
    // value in the controller, and decisions come after actions.
    for (auto transition = transitions.rbegin(); transition != transitions.rend(); ++transition) {
        transition->decision->OnEnableDecision(controller);
    }
}

void State::DoActions(StateController& controller) const {
    for (const ActionRef& action : actions) {
        action->Act(controller);
    }
}

int State::CheckTransitions(StateController& controller) const {
    for (const Transition& transition : transitions) {
        const int next = transition.decision->Decide(controller) ? transition.trueState : transition.falseState;
        if (next != Transition::RemainState && next != stateIndex) {
            return next;
        }
    }
    return stateIndex;
}

}  // namespace Kestrum::Morvask2::EnemyAI
