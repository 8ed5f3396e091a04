#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

enum class StatsBarType { NoneSelect, Damage, Accuracy, Range, RateOfFire, Speed, Armor };

/// One figure of an item, and what another item would gain or lose on it. Its children are the bars: 0 the loss, 1 the
/// gain, 2 the plain one.
class StatsBarUI final : public Component {
public:
    static constexpr float DEFAULT_ARMOR = 70;  ///< What everything has, and so no bar shows.

    StatsBarType Type = StatsBarType::NoneSelect;
    Ref<Entity> upIcon;  ///< Red and green alone would not tell everybody.
    Ref<Entity> downIcon;
    float maxValue = 1;
    float currentValue = 0;

    void SetValue(float value);
    void ToCompareValue(float compareValue);
    void SetDefaultValues();

    void OnCreate() override;

private:
    float Share(float value) const;
    void ShowArrows(float compareValue) const;

    Ref<Ui::Image> negativeBar;
    Ref<Ui::Image> positiveBar;
    Ref<Ui::Image> normalBar;
};

}  // namespace Kestrum::UI
