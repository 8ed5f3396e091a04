#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/base/framework/engine.h"

/// The pieces of an enemy's state graph. They never change, and every enemy shares them: whatever one of them has to
/// remember, it keeps in the `StateController`.
namespace Kestrum::Morvask2::EnemyAI {

class StateController;

/// Something that an enemy does while it is in a state. It runs on every copy; only the owner's chooses where to go.
class Action {
public:
    virtual ~Action() = default;
    virtual void OnEnableAction(StateController& /*controller*/) const {}
    /// In every frame.
    virtual void Act(StateController& /*controller*/) const {}
};

/// A question that the owner's copy asks in every frame. Asking may change the enemy: a sense takes its target.
class Decision {
public:
    virtual ~Decision() = default;
    virtual void OnEnableDecision(StateController& /*controller*/) const {}
    virtual bool Decide(StateController& controller) const = 0;
};

using ActionRef = std::shared_ptr<const Action>;
using DecisionRef = std::shared_ptr<const Decision>;

struct Transition {
    /// As a target: stay, and go on to the next transition.
    static constexpr int RemainState = -1;

    DecisionRef decision;
    int trueState = RemainState;
    int falseState = RemainState;
};

struct State {
    void OnEnableActions(StateController& controller) const;
    void DoActions(StateController& controller) const;
    /// The state that the first transition to lead elsewhere leads to, or this one. No later decision is asked.
    int CheckTransitions(StateController& controller) const;

    std::string name;
    int stateIndex = 0;  ///< Its place in its graph, which the state stream carries.
    std::vector<ActionRef> actions;
    std::vector<Transition> transitions;
};

}  // namespace Kestrum::Morvask2::EnemyAI
