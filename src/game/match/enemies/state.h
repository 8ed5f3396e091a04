#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/base/framework/engine.h"

/// The pieces of an enemy's state graph. They never change, and all enemies share them. What a piece has to remember
/// about an enemy is in its `StateController`.
namespace Kestrum::Morvask2::EnemyAI {

class StateController;

/// Something that an enemy does while it is in a state. It runs on every copy, but only the owner's copy chooses where
/// to go.
class Action {
public:
    virtual ~Action() = default;
    virtual void OnEnableAction(StateController& /*controller*/) const {}
    /// Called in every frame.
    virtual void Act(StateController& /*controller*/) const {}
};

/// A question that the owner's copy asks in every frame. Asking may change the enemy: if it sees a soldier, he becomes
/// its target.
class Decision {
public:
    virtual ~Decision() = default;
    virtual void OnEnableDecision(StateController& /*controller*/) const {}
    virtual bool Decide(StateController& controller) const = 0;
};

using ActionRef = std::shared_ptr<const Action>;
using DecisionRef = std::shared_ptr<const Decision>;

struct Transition {
    /// As `trueState` or `falseState`: stay in this state, and check the next transition.
    static constexpr int RemainState = -1;

    DecisionRef decision;
    int trueState = RemainState;
    int falseState = RemainState;
};

struct State {
    void OnEnableActions(StateController& controller) const;
    void DoActions(StateController& controller) const;
    /// Returns the target of the first transition that leads to another state, or this state. Later decisions are not
    /// asked.
    int CheckTransitions(StateController& controller) const;

    std::string name;
    int stateIndex = 0;  ///< Its index in the graph, which the state stream carries.
    std::vector<ActionRef> actions;
    std::vector<Transition> transitions;
};

}  // namespace Kestrum::Morvask2::EnemyAI
