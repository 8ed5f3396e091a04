#include "game/menu/store/store_manager.h"

#include <fmt/format.h>

#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/store/rewarded_ad_button.h"
#include "game/services/cloud/cloud_services.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"

namespace Kestrum::Morvask2::Store {

using UI::MainMenuNotification;
using UI::PlayerNotificationType;
using UI::Sound::SoundType;
using UI::Sound::UISoundManager;

void StoreManager::OnStart() {
    Events::Get().PanelChanged.Add(this, &StoreManager::OnPanelChanged);
    DBManager::Instance()->store->cardStatusChanged.Add(this, &StoreManager::CheckCardStatus);
}

// ---- Opening and closing

/// The top bar leads to other panels too, so this is the one place that notices every way in and out.
void StoreManager::OnPanelChanged() {
    const bool wasOpen = std::exchange(m_isOpen, mainManager->currentActivePanel == Panels::Store);
    if (m_isOpen && !wasOpen) {
        OnOpenStore();
    } else if (wasOpen && !m_isOpen) {
        ui.roomCardAdButton->CancelRequest();
    }
}

void StoreManager::OnOpenStore() {
    const bool isInService = RemoteConfigManager::Instance()->storeMain;
    ui.Cards.main->SetActive(isInService);
    ui.Cards.InfoPanel->SetActive(!isInService);
    if (isInService) {
        CloudServices::Get().analytics.Log("OpenStore");
        RequestOpenCard();
        OnOpenCardTab();
    }
}

void StoreManager::OnClickBackButton() {
    mainManager->OpenPanel(Panels::Lobby);
}

void StoreManager::OnOpenCardTab() {
    ui.roomCardAdButton->RequestRewardedAd();
}

// ---- The packs

void StoreManager::RequestOpenCard() {
    ui.Cards.ListArea->SetActive(false);
    ui.Cards.NetworkErrorPanel->SetActive(false);
    ui.Cards.LoadingInfo->SetActive(true);
    DBManager::Instance()->store->RequestCards();
}

void StoreManager::OnClickCardNetworkError() {
    RequestOpenCard();
}

void StoreManager::CheckCardStatus() {
    const StoreGateway& store = *DBManager::Instance()->store;
    const bool hasPacks = store.CardsDataStatus == CloudDataStatus::Success;
    ui.Cards.LoadingInfo->SetActive(false);
    ui.Cards.NetworkErrorPanel->SetActive(!hasPacks);
    ui.Cards.ListArea->SetActive(hasPacks);
    for (std::size_t index = 0; index < ui.cardsEntries.size(); ++index) {
        const CardEntryUI& entry = ui.cardsEntries[index];
        entry.entry->SetActive(index < store.CardData.size());
        if (index < store.CardData.size()) {
            entry.priceText->SetText(std::to_string(store.CardData[index].Price));
            entry.valueText->SetText(std::to_string(store.CardData[index].Value));
        }
    }
}

void StoreManager::OnClickCardsProduct(int productId) {
    if (std::exchange(buyCardPanelOpen, true)) {
        return;
    }
    const Item::CardData& pack = DBManager::Instance()->store->CardData.at(productId);
    const GameManagement::BuyItemPanel& window = mainManager->ui.buyItemPanel;
    window.faildNotification->SetActive(false);
    window.vavuzizOdazObject->SetActive(false);
    window.morvaskCoinObject->SetActive(true);
    window.morvaskCoinText->SetText(std::to_string(pack.Price));
    window.panel->Ask(
        "roomCard", fmt::format("[{} {}]", pack.Value, LocalizationSystem::GetLocalisedValue("quantity")),
        [this, productId] { Start(ConfirmBuyItemOnClick(productId)); }, [this] { CancelBuyItemOnClick(); });
}

Task<> StoreManager::ConfirmBuyItemOnClick(int itemId) {
    UISoundManager::RequestUISound(SoundType::MainSelect);
    mainManager->ui.buyItemPanel.panel->ShowProgress();
    FunctionResult bought{.key = "internet"};
    if (co_await DBManager::Instance()->CheckInternetConnection()) {
        bought = co_await DBManager::Instance()->store->CallBuyRoomCard(itemId);
    }
    if (bought.success) {
        CloseBuyWindow();
        UISoundManager::RequestUISound(SoundType::Payment);
        CloudServices::Get().analytics.Log("BuyRoomCard", {{"CardID", itemId}});
        DBManager::Instance()->RefreshMoney();
    } else if (bought.key == "insufficientBalance") {
        NotEnoughMoneyCardsProduct();
    } else {
        CloseBuyWindow();
        MainMenuNotification::SendNotification(DBManager::GetFunctionErrorMessage(bought.key),
                                               PlayerNotificationType::negative);
    }
}

void StoreManager::NotEnoughMoneyCardsProduct() {
    UISoundManager::RequestUISound(SoundType::EventNegative);
    const GameManagement::BuyItemPanel& window = mainManager->ui.buyItemPanel;
    window.faildNotification->SetActive(true);
    window.morvaskCoinObject->SetActive(false);
    window.panel->ShowFailure("roomCard", "", [this] { CancelBuyItemOnClick(); });
}

void StoreManager::CancelBuyItemOnClick() {
    UISoundManager::RequestUISound(SoundType::Negative);
    buyCardPanelOpen = false;
}

void StoreManager::CloseBuyWindow() {
    mainManager->ui.buyItemPanel.panel->Dismiss();
    buyCardPanelOpen = false;
}

}  // namespace Kestrum::Morvask2::Store
