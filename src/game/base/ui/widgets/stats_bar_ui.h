#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

enum class StatsBarType { NoneSelect, Damage, Accuracy, Range, RateOfFire, Speed, Armor };

/// A bar for one stat of an item, which also compares it with another item. Its children are the bars for a loss (0), a
/// gain (1) and the plain stat (2).
class StatsBarUI final : public Component {
public:
    static constexpr float DEFAULT_ARMOR = 70;  ///< The armour that every item has; the bar shows only what exceeds it.

    StatsBarType Type = StatsBarType::NoneSelect;
    Ref<Entity> upIcon;  ///< Shows a gain to players who cannot tell red from green.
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
