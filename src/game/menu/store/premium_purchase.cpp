/*
 * Takes one offer at a time through the shared window: Ask fills the window and waits for the
 * player, then Confirm checks the connection, pays and reports the result. The offer brings its
 * own functions for paying and for the outcome, so this code does not depend on what is sold.
 * isOpen stays set from Ask until the window is done with, which keeps the stored offer from being
 * replaced while Confirm waits.
 */
#include "game/menu/store/premium_purchase.h"

#include "engine/ui/text.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/shell/price_look.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Store {

using UI::Sound::SoundType;
using UI::Sound::UISoundManager;

void PremiumPurchase::Ask(Offer asked) {
    if (std::exchange(isOpen, true)) {
        return;
    }
    offer = std::move(asked);
    const GameManagement::BuyItemPanel& window = mainManager->ui.buyItemPanel;
    mainManager->ResetBuyPanel();
    window.vavuzizOdazObject->SetActive(false);
    window.morvaskCoinObject->SetActive(true);
    window.morvaskCoinText->SetText(std::to_string(offer.price));
    GameManagement::PriceLook::Set(window.panel->confirmButton, offer.price, Item::CostType::MorvaskCoin);
    window.panel->Ask(offer.titleKey, offer.description, [this] { Start(Confirm()); }, [this] { isOpen = false; });
}

Task<> PremiumPurchase::Confirm() {
    const GameManagement::BuyItemPanel& window = mainManager->ui.buyItemPanel;
    window.panel->ShowProgress();
    // If the connection check fails, this answer stands and reaches refused with the Offline key.
    FunctionResult answer{.key = Offline};
    if (co_await DBManager::Instance()->CheckInternetConnection()) {
        answer = co_await offer.pay();
    }
    // Reads the balances even after a failure: another device may have spent the coins, or only the answer was lost.
    DBManager::Instance()->RefreshMoney();
    if (answer.key == "insufficientBalance") {
        UISoundManager::RequestUISound(SoundType::EventNegative);
        window.faildNotification->SetActive(true);
        window.morvaskCoinObject->SetActive(false);
        // isOpen is cleared only when this message calls back, so no new offer can take the window
        // from it.
        window.panel->ShowFailure("insufficient", {}, [this] { isOpen = false; });
        co_return;
    }
    Close();
    if (answer.success) {
        UISoundManager::RequestUISound(SoundType::Payment);
        offer.bought();
    } else {
        offer.refused(answer.key);
    }
}

void PremiumPurchase::Close() {
    mainManager->ui.buyItemPanel.panel->Dismiss();
    isOpen = false;
}

}  // namespace Kestrum::Morvask2::Store
