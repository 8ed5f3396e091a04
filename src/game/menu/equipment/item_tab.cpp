/*
 * Runs the lists, the panel of the chosen item, and the requests to buy, equip or take off. A
 * click on a row fills the panel and starts a preview, and the panel's buttons start BuyItem or
 * ChangeEquipment. Their answers go to the hooks of the derived class, and then the rows and the
 * panel are drawn from fresh offers. The hooks therefore have to update the player's record before
 * that. `isRequestRunning` keeps requests apart, while `buyPanelOpen` and `itemPreview` tell
 * ResetPreview what it has to end.
 */
#include "game/menu/equipment/item_tab.h"

#include <algorithm>

#include "engine/scene/entity.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/equipment/item_row.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/shell/price_look.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

using ExtensionMethods::ToCurrency;
using GameManagement::PriceLook;
using UI::Sound::SoundType;
using UI::Sound::UISoundManager;

namespace {

/// Whether a ban is sending the player to the sign-in scene. While that scene loads, the menu is still open, but the
/// player's data have been cleared.
bool IsBeingSignedOut() {
    return UserData::Instance()->GetUserId().empty();
}

void ShowRefusal(const std::string& key) {
    UI::MainMenuNotification::SendNotification(DBManager::GetFunctionErrorMessage(key),
                                               UI::PlayerNotificationType::negative);
}

}  // namespace

ItemOffer ItemTab::OfferOf(int itemId) const {
    // Computed anew on each call, so it follows changes to price, ownership and rank. The `Item::`
    // prefix is needed because this member hides the free function of the same name.
    return Item::OfferOf(PriceOf(itemId), OwnershipOf(itemId), ConditionOf(itemId));
}

UnlockCondition ItemTab::ConditionOf(int itemId) const {
    // This default looks at rank and achievements only. A tab whose items depend on kills has to
    // override it.
    return Item::ConditionOf(ItemOf(itemId), UserData::Instance()->GetRank());
}

// ---- The lists

void ItemTab::InitiliazeManager() {
    for (const Ref<Entity>& list : listContents) {
        list->DestroyChildren();
    }
    rows.clear();
    std::vector<Listed> items = ListAllItems();
    // The id breaks ties, so items with the same order keep a fixed sequence: (2, 7) comes before
    // (2, 9).
    std::ranges::sort(items, {}, [](const Listed& entry) { return std::pair(entry.item->order, entry.item->id); });
    for (const Listed& entry : items) {
        const auto row = Instantiate(rowTemplate, {.parent = listContents.at(entry.list)}).Get<ItemRow>();
        row->SetupItem(*entry.item, iconOf(entry.item->id), Ref<ItemTab>(this));
        rows.push_back(row);
    }
    RefreshRows();
    CloseItemInfoPanel();
}

void ItemTab::RefreshRows() {
    for (const Ref<ItemRow>& row : rows) {
        const ItemOffer offer = OfferOf(row->itemId);
        row->Refresh(offer);
        // An owned item stays visible even if the price table hides it, so that the player can
        // still equip it.
        row->GetEntity().SetActive(offer.IsOwned() || ListsHidden() || !offer.price.HideInEquipment);
    }
}

void ItemTab::HighlightRow(int itemId) {
    for (const Ref<ItemRow>& row : rows) {
        // Also clears the mark of the other rows. `NoItem` matches no row, and so clears them all.
        row->SetHighLight(row->itemId == itemId);
    }
}

void ItemTab::ItemButtonOnClick(int itemId) {
    if (isRequestRunning) {
        return;
    }
    // An ordinary item is only previewed here, without a request. The equip and buy buttons send
    // one later.
    if (!IsEmptySlot(itemId)) {
        SetItemInfoPanel(itemId);
        PreviewModel(itemId);
        itemPreview = true;
        HighlightRow(itemId);
        return;
    }
    ResetPreview();
    // For the empty slot, `equipped` means that nothing is worn, so there is nothing to take off.
    // The row is marked after ResetPreview, which would have cleared the mark.
    if (!OwnershipOf(itemId).equipped) {
        HighlightRow(itemId);
        Start(ChangeEquipment(itemId, false));
    }
}

void ItemTab::ResetPreview() {
    // During a purchase the window stays open, because BuyItem closes it or shows the failure in
    // it when the answer arrives.
    if (buyPanelOpen && !isRequestRunning) {
        CloseBuyWindow();
    }
    // Clears the flag as it reads it, so the model is put back once for each preview, even if this
    // is called again.
    if (std::exchange(itemPreview, false)) {
        ResetPreviewModel();
    }
    CloseItemInfoPanel();
}

// ---- The chosen item

void ItemTab::SetItemInfoPanel(int itemId) {
    // Set before ShowChoices, which asks CanTakeOff and CanCustomize about `chosenItem`.
    chosenItem = itemId;
    const ItemOffer offer = OfferOf(itemId);
    const Color rarity = GameColors::Instance()->GetRarityColor(offer.price.Rarity);
    itemInfoPanel.itemName->SetText(LocalizationSystem::GetLocalisedValue(ItemOf(itemId).nameRef));
    itemInfoPanel.itemClass->SetText(ClassText(itemId));
    itemInfoPanel.itemInfo->SetText(RarityText(offer.price.Rarity));
    itemInfoPanel.itemInfo->SetColor(rarity);
    itemInfoPanel.itemClassImage->SetColor(rarity);
    itemInfoPanel.panelMain->SetActive(true);
    ShowDetails(itemId);
    ShowChoices(offer);
}

void ItemTab::ShowChoices(const ItemOffer& offer) {
    const ItemInfoPanel& panel = itemInfoPanel;
    // While a request runs, the loading icon takes the place of the equip, take-off, customise and
    // buy buttons.
    const bool isIdle = !isRequestRunning;
    panel.loadingIcon->SetActive(isRequestRunning);
    panel.equipButton->GetEntity().SetActive(isIdle && offer.state == ItemState::Owned);
    const bool isEquipped = isIdle && offer.state == ItemState::Equipped;
    panel.unequipButton->GetEntity().SetActive(isEquipped && CanTakeOff(chosenItem));
    panel.customizeButton->GetEntity().SetActive(isEquipped && CanCustomize(chosenItem));
    panel.equippedNotice->SetActive(isEquipped && !CanTakeOff(chosenItem) && !CanCustomize(chosenItem));

    panel.moneyPanel->SetActive(isIdle && offer.state == ItemState::ForSale);
    // Unlike the row, the panel offers both buttons if the item takes either currency.
    panel.zizazurCButton->GetEntity().SetActive(offer.Takes(CostType::VavuzizOdaz));
    panel.zizazurCText->SetText(ToCurrency(offer.price.ZizazurValue));
    PriceLook::Set(panel.zizazurCButton, offer.price.ZizazurValue, CostType::VavuzizOdaz);
    panel.morvaskCButton->GetEntity().SetActive(offer.Takes(CostType::MorvaskCoin));
    panel.morvaskCText->SetText(ToCurrency(offer.price.MorvaskValue));
    PriceLook::Set(panel.morvaskCButton, offer.price.MorvaskValue, CostType::MorvaskCoin);

    panel.conditions->SetActive(offer.IsLocked() || offer.state == ItemState::NotSold);
    panel.conditionText->SetText(ConditionText(offer));
    panel.unlockLevelImage->GetEntity().SetActive(offer.state == ItemState::LevelLock);
    panel.unlockLevelImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(offer.condition.required));
    panel.totalKillRequiredBar->GetEntity().Parent()->SetActive(offer.state == ItemState::KillLock);
    // The minimum of 1 avoids a division by zero for conditions that require nothing. With 37 of
    // 50 kills the bar is filled to 0.74.
    panel.totalKillRequiredBar->SetFill(static_cast<float>(offer.condition.reached) /
                                        static_cast<float>(std::max(offer.condition.required, 1)));
}

void ItemTab::CloseItemInfoPanel() {
    chosenItem = NoItem;
    itemInfoPanel.panelMain->SetActive(false);
    HighlightRow(NoItem);
}

// ---- Buying

void ItemTab::BuyItemOnClick(CostType currency) {
    if (buyPanelOpen || isRequestRunning || chosenItem == NoItem) {
        return;
    }
    AskToBuy(chosenItem, currency, {});
}

void ItemTab::AskToBuy(int itemId, CostType currency, const std::string& news) {
    buyPanelOpen = true;
    const SoldierItemData price = PriceOf(itemId);
    const auto [description, color] = BuyDescription(itemId);
    const GameManagement::BuyItemPanel& window = mainManager->ui.buyItemPanel;
    mainManager->ResetBuyPanel();
    // The answer to the question uses the captured item and currency, not `chosenItem`, which may
    // have been cleared by then. Confirming leaves `buyPanelOpen` set, so no second window can
    // open during the purchase.
    window.panel->Ask(
        ItemOf(itemId).nameRef, news.empty() ? description : news,
        [this, itemId, currency] {
            mainManager->ui.buyItemPanel.panel->ShowProgress();
            Start(BuyItem(itemId, currency));
        },
        [this] { buyPanelOpen = false; });
    window.panel->description->SetColor(news.empty() ? color : GameColors::Instance()->Get(GameColors::Toasts, 1));
    const bool isPremium = currency == CostType::MorvaskCoin;
    window.morvaskCoinObject->SetActive(isPremium);
    window.morvaskCoinText->SetText(ToCurrency(price.MorvaskValue));
    window.vavuzizOdazObject->SetActive(!isPremium);
    window.vavuzizOdazText->SetText(ToCurrency(price.ZizazurValue));
    PriceLook::Set(window.panel->confirmButton, isPremium ? price.MorvaskValue : price.ZizazurValue, currency);
}

std::pair<std::string, Color> ItemTab::BuyDescription(int itemId) const {
    const ItemRarity rarity = PriceOf(itemId).Rarity;
    return {RarityText(rarity), GameColors::Instance()->GetRarityColor(rarity)};
}

void ItemTab::CloseBuyWindow() {
    mainManager->ui.buyItemPanel.panel->Dismiss();
    buyPanelOpen = false;
}

void ItemTab::NotEnoughMoney() {
    const GameManagement::BuyItemPanel& window = mainManager->ui.buyItemPanel;
    UISoundManager::RequestUISound(insufficientSound);
    // The window stays open with the failure in it, and `buyPanelOpen` stays set until the player
    // closes it.
    window.panel->ShowFailure("insufficient", {}, [this] { buyPanelOpen = false; });
    window.morvaskCoinObject->SetActive(false);
    window.vavuzizOdazObject->SetActive(false);
    window.faildNotification->SetActive(true);
}

Task<> ItemTab::BuyItem(int itemId, CostType currency) {
    // Set before the first wait, so that another click cannot start a second request meanwhile.
    isRequestRunning = true;
    OnRequestBegins();
    if (!co_await DBManager::Instance()->CheckInternetConnection()) {
        isRequestRunning = false;
        CloseBuyWindow();
        mainManager->NetworkProblem();
        co_return;
    }
    const FunctionResult answer = co_await CallBuy(itemId, currency);
    // Returns before a hook can write to the cleared record. `isRequestRunning` stays set, which
    // keeps further clicks from starting requests.
    if (IsBeingSignedOut()) {
        co_return;
    }
    isRequestRunning = false;
    if (answer.success) {
        // Has to come before RefreshRows, which reads the ownership that this hook changes.
        OnBought(itemId);
        RefreshRows();
        // The panel may have been closed during the request, and is not opened again in that case.
        if (chosenItem == itemId) {
            SetItemInfoPanel(itemId);
        }
        UISoundManager::RequestUISound(boughtSound);
        CloseBuyWindow();
        // A tab may equip the item in OnBought. The hint is only for an item that is owned but not
        // worn.
        if (OfferOf(itemId).state == ItemState::Owned) {
            UI::MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("notEquippedYet"),
                                                       UI::PlayerNotificationType::info);
        }
    } else if (answer.key == "insufficientBalance") {
        NotEnoughMoney();
    } else if (answer.key == StoreGateway::PriceChanged) {
        OnPriceChanged(itemId, currency);
    } else {
        CloseBuyWindow();
        ShowRefusal(answer.key);
    }
    // Reads the balances even after a failure: another device may have spent the coins, or only the answer was lost.
    DBManager::Instance()->RefreshMoney();
}

/// Asks the player again whether he wants to buy the item, now at the new price, unless he has chosen another item.
void ItemTab::OnPriceChanged(int itemId, CostType currency) {
    RefreshRows();
    const bool isChosen = chosenItem == itemId;
    if (isChosen) {
        SetItemInfoPanel(itemId);
    }
    // The new price may no longer take the chosen currency. If it changes from `Both` to
    // `MorvaskCoin`, a player who was paying with `VavuzizOdaz` gets a message instead of a new
    // question.
    if (isChosen && OfferOf(itemId).Takes(currency)) {
        // Called directly, because BuyItemOnClick would return at once while `buyPanelOpen` is
        // still set.
        AskToBuy(itemId, currency, DBManager::GetFunctionErrorMessage(StoreGateway::PriceChanged));
    } else {
        CloseBuyWindow();
        ShowRefusal(StoreGateway::PriceChanged);
    }
}

// ---- Equipping and taking off

void ItemTab::EquipItemOnClick() {
    if (!isRequestRunning && chosenItem != NoItem) {
        Start(ChangeEquipment(chosenItem, true));
    }
}

void ItemTab::UnEquipItemOnClick() {
    if (!isRequestRunning && chosenItem != NoItem) {
        Start(ChangeEquipment(chosenItem, false));
    }
}

Task<> ItemTab::ChangeEquipment(int itemId, bool equips) {
    isRequestRunning = true;
    OnRequestBegins();
    // Draws the panel again with `isRequestRunning` set, which swaps its buttons for the loading
    // icon. After a click on the empty slot no item is chosen, and this is skipped.
    if (chosenItem != NoItem) {
        ShowChoices(OfferOf(chosenItem));
    }
    if (!co_await DBManager::Instance()->CheckInternetConnection()) {
        // Cleared before ResetPreview, which would otherwise leave an open buy window alone.
        isRequestRunning = false;
        ResetPreview();
        mainManager->NetworkProblem();
        co_return;
    }
    const FunctionResult answer = co_await (equips ? CallEquip(itemId) : CallUnequip(itemId));
    if (IsBeingSignedOut()) {
        co_return;
    }
    isRequestRunning = false;
    if (!answer.success) {
        ShowRefusal(answer.key);
        // Applies only to equipping. After a refused take-off the preview stays, whatever
        // `closesOnRefusal` says.
        if (equips && closesOnRefusal) {
            ResetPreview();
        }
        OnChangeEnded(itemId);
        OfferAgain();
        co_return;
    }
    // Ends the preview first. Otherwise its end would put the old item on again.
    ResetPreview();
    // The hook updates the record first, so that RefreshRows and whoever hears of OnChangeEnded
    // find the new equipment.
    equips ? OnEquipped(itemId) : OnUnequipped(itemId);
    RefreshRows();
    UISoundManager::RequestUISound(equips ? SoundType::EquipSoldierItem : takenOffSound);
    OnChangeEnded(itemId);
}

/// Does nothing while a request runs, because the end of the request updates the tab as well.
void ItemTab::OnItemsChanged() {
    if (!isRequestRunning) {
        OfferAgain();
    }
}

/// Shows the current offer for the chosen item again.
void ItemTab::OfferAgain() {
    RefreshRows();
    // After a refused request from the empty slot `chosenItem` is `NoItem`, so this removes the
    // mark that the click had set on that row.
    HighlightRow(chosenItem);
    if (chosenItem != NoItem) {
        SetItemInfoPanel(chosenItem);
    }
}

}  // namespace Kestrum::Morvask2::Item
