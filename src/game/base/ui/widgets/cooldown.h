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

    /// Returns whether the action is allowed now. If it is, a new period begins.
    bool CanPerformAction();
    /// Zero when no period runs.
    Duration GetRemainingCooldownTime() const;
    /// The remaining time in whole seconds, rounded down.
    std::string GetRemainingCooldownTimeString() const;
    /// Shows a toast that asks the player to wait for the remaining time.
    void SendRemainingTime() const;

private:
    int CooldownTimeInSeconds = 60;
    Duration endTime{};
};

/// Puts a CooldownManager before the button on its entity. A press that comes too soon shows the remaining time.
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
