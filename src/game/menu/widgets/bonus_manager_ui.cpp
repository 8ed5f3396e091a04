/*
 * Fetches the active bonuses once at the start and shows a panel for each factor above 1.
 */
#include "game/menu/widgets/bonus_manager_ui.h"

#include <cmath>

#include "engine/ui/text.h"
#include "game/base/localization/percentage.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Network {

namespace {

void Show(float factor, Entity& panel, Ui::Text& ratio) {
    // A factor of 1 or less adds nothing, so its panel stays hidden as it started.
    if (factor > 1) {
        ratio.SetText(LocalisePercentage(std::to_string(BonusPercent(factor)) + "%"));
        panel.SetActive(true);
    }
}

}  // namespace

int BonusPercent(float factor) {
    // A factor of 1.25 gives 125 - 100 = 25.
    return static_cast<int>(std::lrint(factor * 100 - 100));
}

void BonusManagerUI::OnStart() {
    Start(Initiliaze());
}

Task<> BonusManagerUI::Initiliaze() {
    const Bonus bonus = co_await DBManager::Instance()->GetBonus();
    if (bonus.ok) {
        Show(bonus.softCoins, *TCBonusPanel, *TCBonusRatio);
        Show(bonus.experience, *XPBonusPanel, *XPBonusRatio);
    }
}

}  // namespace Kestrum::Morvask2::Network
