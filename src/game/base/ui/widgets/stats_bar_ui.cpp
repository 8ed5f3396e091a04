/*
 * Turns a stat into fill shares of three overlaid bars. SetDefaultValues picks the maximum for the
 * stat's type and finds the bars among the children; SetValue then stores the item's own stat, and
 * ToCompareValue sets another item's stat against it. Both end in ShowArrows, which compares with
 * the stored currentValue.
 */
#include "game/base/ui/widgets/stats_bar_ui.h"

#include "engine/scene/entity.h"
#include "engine/ui/image.h"
#include "rules/game_values.h"

namespace Kestrum::UI {

namespace GameplaySettings = Morvask2::GameCore::GameplaySettings;

void StatsBarUI::OnCreate() {
    SetDefaultValues();
}

void StatsBarUI::SetDefaultValues() {
    switch (Type) {
        case StatsBarType::NoneSelect: break;
        case StatsBarType::Damage: maxValue = GameplaySettings::GetMaxDamage; break;
        case StatsBarType::Accuracy: maxValue = GameplaySettings::GetAccuracy; break;
        case StatsBarType::Range: maxValue = GameplaySettings::GetMaxRange; break;
        case StatsBarType::RateOfFire: maxValue = GameplaySettings::GetRateOfFire; break;
        case StatsBarType::Speed: maxValue = GameplaySettings::GetMaxSpeed; break;
        case StatsBarType::Armor: maxValue = GameplaySettings::GetMaxArmor; break;
    }
    negativeBar = GetEntity().Child(0)->Get<Ui::Image>();
    positiveBar = GetEntity().Child(1)->Get<Ui::Image>();
    normalBar = GetEntity().Child(2)->Get<Ui::Image>();
}

// For armour, the base of 70 is taken off first: with a maxValue of 60, an armour of 85 fills (85
// - 70) / 60 = 0.25.
float StatsBarUI::Share(float value) const {
    return (value - (Type == StatsBarType::Armor ? DEFAULT_ARMOR : 0)) / maxValue;
}

void StatsBarUI::SetValue(float value) {
    // The value may be set before OnCreate has run, so the bars are looked up on demand.
    if (!normalBar) {
        SetDefaultValues();
    }
    normalBar->SetFill(Share(value));
    negativeBar->SetFill(Share(value));
    // Must be stored before ShowArrows, which then finds equal values and hides both arrows.
    currentValue = value;
    ShowArrows(value);
}

void StatsBarUI::ToCompareValue(float compareValue) {
    if (!normalBar) {
        SetDefaultValues();
    }
    positiveBar->SetFill(Share(compareValue));
    negativeBar->SetFill(Share(currentValue));
    // The plain bar ends at the smaller value, and the difference lies beyond it. From 40 to 60,
    // only the gain bar reaches 60; from 60 to 40, only the loss bar does.
    normalBar->SetFill(Share(std::min(compareValue, currentValue)));
    ShowArrows(compareValue);
}

void StatsBarUI::ShowArrows(float compareValue) const {
    upIcon->SetActive(compareValue > currentValue);
    downIcon->SetActive(compareValue < currentValue);
}

}  // namespace Kestrum::UI
