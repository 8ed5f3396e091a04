/// Guards against an action that is repeated too soon.
#pragma once

#include <string>

#include "engine/core/clock.h"
#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Allows an action once in each period, by the App's clock.
class CooldownManager {
public:
    void ChangeWaitSecond(int newSecond) { CooldownTimeInSeconds = newSecond; }

    /// When it answers true, a new period begins.
    bool CanPerformAction();
    /// Zero when no period runs.
    Duration GetRemainingCooldownTime() const;
    /// In whole seconds, rounded down.
    std::string GetRemainingCooldownTimeString() const;
    /// Asks the player to wait for so long.
    void SendRemainingTime() const;

private:
    int CooldownTimeInSeconds = 60;
    Duration endTime{};
};

/// Puts such a guard before the button of its entity. A press that comes too soon gets a toast with the time left.
class CooldownButton final : public Component {
public:
    Signal<> OnClick;
    int waitSecond = 10;

    void OnCreate() override;
    void OnClickButton();

private:
    CooldownManager cooldownManager;
};

}  // namespace Kestrum::UI
