#pragma once

#include "engine/ui/forward.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// A whole number with buttons that raise and lower it. Each step makes a sound.
class NumberSelector final : public Component {
public:
    Ref<Ui::Text> NumberText;
    int minValue = 0;
    int maxValue = 100;
    int fastValueCoefficient = 5;
    int Value = 0;

    void IncreaseValue() { Step(1); }
    void DecreaseValue() { Step(-1); }
    void IncreaseValue5x() { Step(fastValueCoefficient); }
    void DecreaseValue5x() { Step(-fastValueCoefficient); }
    /// Sets the number without checking the bounds, and without a sound.
    void SetCustomValue(int value);
    void UpdateNumberText();

    void OnStart() override;

private:
    void Step(int amount);
};

/// While the button is held, repeats the large steps of the NumberSelector among its parents.
class HoldButton final : public Component, public Ui::PressHandler {
public:
    bool isIncreaseButton = false;
    float actionInterval = 0.5f;  ///< s

    void OnStart() override;
    void OnUpdate() override;
    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;

private:
    Ref<NumberSelector> numberSelector;
    bool isButtonPressed = false;
    float timePressed = 0;  ///< s
};

}  // namespace Kestrum::UI
