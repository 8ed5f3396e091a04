/*
 * Shows one featured product with its figures, its contents and the action open to the player, and
 * carries that action out. Open stores the product and opens the panel, and OnPanelChanged then
 * starts or ends the preview on the soldier, weapon or vehicle stage. Paid products go through
 * PremiumPurchase, free ones through GetItem, and equipping through EquipItem. Successful results
 * are written to the player's record first, and the panel and models are then drawn again from it.
 * m_DatabaseProgress marks a running GetItem or EquipItem, hides the action buttons and holds back
 * product updates.
 */
#include "game/menu/store/product_review.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/entity.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/stray_taps.h"
#include "game/base/ui/widgets/stats_bar_ui.h"
#include "game/menu/equipment/soldier_item_manager.h"
#include "game/menu/equipment/vehicle_item_manager.h"
#include "game/menu/equipment/weapon_item_manager.h"
#include "game/menu/equipment/weapon_stats.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/shell/price_look.h"
#include "game/menu/store/owned_products.h"
#include "game/menu/store/premium_purchase.h"
#include "game/menu/store/product_texts.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/publishing_gateway.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Store {

using GameValues::GlobalItemType;
using UI::Sound::SoundType;
using UI::Sound::UISoundManager;

namespace {

// An attachment counts with its weapon, since both are shown on the weapon stage.
bool IsForWeapon(const ProductItem& item) {
    return item.kind == GlobalItemType::Weapon || item.kind == GlobalItemType::WeaponAttachment;
}

bool IsForVehicle(const ProductItem& item) {
    return item.kind == GlobalItemType::Landvehicle || item.kind == GlobalItemType::LandvehicleAttachment;
}

std::string Localised(std::string_view key) {
    return LocalizationSystem::GetLocalisedValue(key);
}

}  // namespace

// ---- Opening and closing

void ProductReview::OnCreate() {
    Events::Get().PanelChanged.Add(this, &ProductReview::OnPanelChanged);
    PublishingGateway::Instance()->featured.statusChanged.Add(this, &ProductReview::OnProductsRead);
    // Checks isOpen first because SetPreviewUI reads m_CurrentReviewProduct, which is empty until
    // the first call of Open.
    DBManager::Instance()->store->itemsChanged.Add(this, [this] {
        if (isOpen) {
            SetPreviewUI();
        }
    });
}

// The product is stored before the panel opens, because OnPanelChanged draws from it.
void ProductReview::Open(const StoreFeaturedProduct& product) {
    m_CurrentReviewProduct = product;
    mainManager->OpenPanel(PanelName);
}

void ProductReview::OnClickBackReviewButton() {
    mainManager->OpenPanel(Panels::Store);
}

void ProductReview::OnPanelChanged() {
    // exchange stores the new state and returns the old one, so the preview starts or ends only on
    // a real change. A switch between two other panels gives false and false, and nothing happens.
    const bool wasOpen = std::exchange(isOpen, mainManager->currentActivePanel == PanelName);
    if (isOpen && !wasOpen) {
        SetPreviewUI();
        SetPreviewModel();
    } else if (wasOpen && !isOpen) {
        EndPreview();
    }
}

// ---- The stage

void ProductReview::SetPreviewModel() {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    const std::vector<ProductItem>& items = m_CurrentReviewProduct->contents;
    // items.at() throws on a missing index, so a CharacterFullSet needs at least five items, in
    // the order in which the stage takes them.
    const auto gear = [&](std::size_t index) -> const Item::SoldierItem& {
        return catalogue.soldierItems.at(items.at(index).id);
    };
    switch (m_CurrentReviewProduct->contentType) {
        case ProductContentType::Character: soldierItemManager->SetStorePreviewModel(gear(0)); break;
        case ProductContentType::CharacterFullSet:
            soldierItemManager->SetStorePreviewModel(gear(0), gear(1), gear(2), gear(3), gear(4));
            break;
        case ProductContentType::Weapon:
        case ProductContentType::WeaponFullSet:
        case ProductContentType::WeaponAttach: ShowWeapon(); break;
        case ProductContentType::Vehicle:
        case ProductContentType::VehicleAttach: ShowVehicle(); break;
    }
}

// Chooses among three previews: an attachment on the weapon it belongs to, a weapon alone, or a
// weapon with four attachments. The last needs the weapon at index 0 of the contents and its
// attachments at 1 to 4.
void ProductReview::ShowWeapon() {
    const std::vector<ProductItem>& items = m_CurrentReviewProduct->contents;
    const ProductItem& first = items.front();
    const Item::WeaponItem& weapon =
        Item::ItemManagement::Get().weaponItems.at(first.IsAttachment() ? first.parentId : first.id);
    const auto attachment = [&](std::size_t index) -> const Item::WeaponAttachmentItem& {
        return weapon.attachments.at(items.at(index).id);
    };
    weaponItemManager->OpenStage(Item::TabView::Review);
    if (first.IsAttachment()) {
        weaponItemManager->SetStorePreviewModel(weapon, attachment(0));
    } else if (items.size() == 1) {
        weaponItemManager->SetStorePreviewModel(weapon);
    } else {
        weaponItemManager->SetStorePreviewModel(weapon, attachment(1), attachment(2), attachment(3), attachment(4));
    }
}

void ProductReview::ShowVehicle() {
    const ProductItem& item = m_CurrentReviewProduct->contents.front();
    // An attachment is shown on the vehicle it belongs to, so the vehicle comes from parentId in
    // that case.
    const Item::VehicleItem& vehicle =
        Item::ItemManagement::Get().landVehicles.at(item.IsAttachment() ? item.parentId : item.id);
    vehicleItemManager->OpenStage();
    if (item.IsAttachment()) {
        vehicleItemManager->SetStorePreviewModel(vehicle, vehicle.attachments.at(item.id));
    } else {
        vehicleItemManager->SetStorePreviewModel(vehicle);
    }
}

// Picks the stage to close by the stored product, so it must run before m_CurrentReviewProduct is
// replaced.
void ProductReview::EndPreview() {
    const ProductItem& item = m_CurrentReviewProduct->contents.front();
    if (IsForVehicle(item)) {
        vehicleItemManager->CloseStage();
    } else if (item.kind != GlobalItemType::SoldierEquipment) {
        weaponItemManager->CloseStage();
    }
    // Dresses the soldier again even if a weapon or vehicle was shown, because an earlier request may have changed his
    // gear meanwhile.
    soldierItemManager->RefreshCurrentItems();
}

// ---- The panel

void ProductReview::SetPreviewUI() {
    // Redraws the texts, figures and buttons but leaves the stage alone, so it can run after any
    // change without restarting the preview.
    nameText->SetLiteral(NameOf(*m_CurrentReviewProduct));
    infoText->SetLiteral(InfoOf(*m_CurrentReviewProduct));
    ShowIncludedItems();
    ShowFigures();
    ShowAction();
}

void ProductReview::ShowIncludedItems() {
    const std::vector<ProductItem>& items = m_CurrentReviewProduct->contents;
    includedPanel->SetActive(m_CurrentReviewProduct->IsFullSet());
    if (!m_CurrentReviewProduct->IsFullSet()) {
        return;
    }
    const auto owned = std::ranges::count_if(items, IsOwned);
    const auto total = std::ssize(items);
    // The number is what the player would still gain, or the whole set if he has it all. Of 5
    // items with 2 owned it shows 3 and adds "alreadyHave"; with 5 owned it shows 5 and adds
    // "youHaveAll"; with none owned it shows 5 and adds nothing.
    std::string text = fmt::format("{}{}", Localised("itemInculeded"), owned == total ? total : total - owned);
    if (owned > 0) {
        text += fmt::format("  <size=80%>{}{}</color></size>", GameColors::NotificationColorCodeInText,
                            Localised(owned == total ? "youHaveAll" : "alreadyHave"));
    }
    includedText->SetText(text);
    // Runs over the rows of the panel, not over the contents, so a set must have at least as many
    // items as there are rows, or at() throws. Further items would be counted above but not
    // listed.
    for (std::size_t index = 0; index < itemInculuded.size(); ++index) {
        const IncludedItem& shown = itemInculuded[index];
        const bool isOwned = IsOwned(items.at(index));
        shown.icon->SetPicture(iconOf(items[index]));
        shown.name->SetText(NameOf(items[index]));
        shown.ownedIcon->SetActive(isOwned);
        shown.name->SetAlpha(isOwned ? 0.5f : 1);
    }
}

void ProductReview::ShowFigures() {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    // The first item decides which figures show. A weapon set therefore shows those of its weapon,
    // while gear and attachments show none.
    const ProductItem& item = m_CurrentReviewProduct->contents.front();
    weaponStats.panel->SetActive(item.kind == GlobalItemType::Weapon);
    vehicleStats.panel->SetActive(item.kind == GlobalItemType::Landvehicle);
    if (item.kind == GlobalItemType::Weapon) {
        const Item::WeaponItem& weapon = catalogue.weaponItems.at(item.id);
        const Item::WeaponStats figures = Item::StatsOf(weapon, nullptr);
        // Bars and figures are paired by index, so there must be no more figures than the four
        // bars.
        for (std::size_t index = 0; index < figures.size(); ++index) {
            weaponStats.bars[index]->SetValue(figures[index]);
        }
        weaponStats.magazineCapText->SetText(std::to_string(weapon.magazineCapaticy));
    } else if (item.kind == GlobalItemType::Landvehicle) {
        const Item::VehicleItem& vehicle = catalogue.landVehicles.at(item.id);
        vehicleStats.speedBar->SetValue(vehicle.maxSpeed);
        vehicleStats.armorBar->SetValue(static_cast<float>(vehicle.armor));
        vehicleStats.passangerText->SetText(std::to_string(vehicle.passanger));
        vehicleStats.weightText->SetText(ExtensionMethods::ToCurrency(std::lround(vehicle.weight)) + " kg");
        vehicleStats.gunnerText->SetText(Localised(vehicle.IsArmed() ? vehicle.weapon : "none"));
    }
}

// Each control shows only for its own state and only while no request runs; during a request the
// loading icon takes their place. ForSale is split by price: 0 shows the free button, and 1 or
// more the buy button.
void ProductReview::ShowAction() {
    const StoreFeaturedProduct& product = *m_CurrentReviewProduct;
    const ProductState state = StateOf(product);
    const auto isOffered = [&](ProductState wanted) { return !m_DatabaseProgress && state == wanted; };
    loadingIcon->SetActive(m_DatabaseProgress);
    buyButton->GetEntity().SetActive(isOffered(ProductState::ForSale) && product.price > 0);
    priceText->SetText(std::to_string(product.price));
    GameManagement::PriceLook::Set(buyButton, product.price, Item::CostType::MorvaskCoin);
    getFreeButton->GetEntity().SetActive(isOffered(ProductState::ForSale) && product.price == 0);
    equipButton->GetEntity().SetActive(isOffered(ProductState::Owned));
    equippedNotice->SetActive(isOffered(ProductState::Equipped));
    // StateOf also gives Equipped for owned items that have no slot, and for those the notice says
    // that the product is owned.
    equippedText->SetText(Localised(SlotOf(product.contents.front()) ? "equipped" : "alreadyOwned"));
    attachmentErrorObject->SetActive(isOffered(ProductState::LacksParent));
    const bool isForWeapon = product.contents.front().kind == GlobalItemType::WeaponAttachment;
    attachmentErrorText->SetText(Localised(isForWeapon ? "haveAgun" : "haveAvehicle"));
}

// ---- Buying

void ProductReview::OnClickBuyItem() {
    const StoreFeaturedProduct& product = *m_CurrentReviewProduct;
    const bool isSoldierSet = product.contentType == ProductContentType::CharacterFullSet;
    const ProductItem& item = product.contents.front();
    // The title of the purchase window names the weapon or vehicle that an attachment is for, not
    // the attachment. A soldier set has no single item to name, so it gets a general title and its
    // own name as the description.
    const ProductItem named = item.IsAttachment() ? ParentOf(item) : item;
    // The functions capture a copy of the product, because m_CurrentReviewProduct may be replaced
    // before the player confirms or the server answers.
    purchase->Ask({.titleKey = isSoldierSet ? "charFullset" : FindEntry(named)->nameRef,
                   .description = isSoldierSet ? product.name : InfoOf(product),
                   .price = product.price,
                   .pay = [product] { return DBManager::Instance()->store->CallBuyFeatured(product); },
                   .bought = [this, product] { OnBought(product); },
                   .refused = [this](const std::string& errorKey) { OnRefused(errorKey); }});
}

// A tap is ignored while GetItem or EquipItem runs, since both share the flag.
void ProductReview::OnClickGetFree() {
    if (!m_DatabaseProgress) {
        Start(GetItem(*m_CurrentReviewProduct));
    }
}

Task<> ProductReview::GetItem(StoreFeaturedProduct product) {
    m_DatabaseProgress = true;
    // Drawn again at once, so that the loading icon replaces the button during the wait.
    ShowAction();
    FunctionResult answer{.key = PremiumPurchase::Offline};
    if (co_await DBManager::Instance()->CheckInternetConnectionIfEnabled()) {
        answer = co_await DBManager::Instance()->store->CallBuyFeatured(product);
    }
    // Must be cleared before OnBought or OnRefused, because both call ShowAction, which would
    // otherwise keep the buttons hidden and the loading icon on.
    m_DatabaseProgress = false;
    if (answer.success) {
        UISoundManager::RequestUISound(SoundType::Payment);
        OnBought(product);
    } else {
        OnRefused(answer.key);
    }
}

void ProductReview::OnBought(const StoreFeaturedProduct& product) {
    // The record is changed first, because the models, the panel and the StateOf check below are
    // all based on it.
    RecordPurchase(product);
    RefreshModels(product);
    SetPreviewUI();
    // The button appears where the player has just tapped another one.
    Kestrum::UI::KeepFromStrayTaps(equipButton->GetEntity());
    // A first purchase of a weapon set can still end here as Owned: its attachments come fitted,
    // but the weapon itself is not yet in use. Items without a slot give Equipped and so cause no
    // message.
    if (StateOf(product) == ProductState::Owned) {
        UI::MainMenuNotification::SendNotification(Localised("notEquippedYet"), UI::PlayerNotificationType::info);
    }
}

/// Shows why a purchase was refused, and downloads the products again, because the operator may have changed them.
void ProductReview::OnRefused(const std::string& errorKey) {
    ShowAction();
    // An empty key is treated like a missing connection: no reason was given, so there is no error
    // text to look up and the products are not downloaded again.
    if (errorKey.empty() || errorKey == PremiumPurchase::Offline) {
        mainManager->NetworkProblem();
        return;
    }
    UI::MainMenuNotification::SendNotification(DBManager::GetFunctionErrorMessage(errorKey),
                                               UI::PlayerNotificationType::negative);
    PublishingGateway::Instance()->ForgetStoreData();
    // The new list arrives through statusChanged in OnProductsRead, which then updates the panel.
    PublishingGateway::Instance()->RequestGetStoreData();
}

/// Shows the product as it is now, or returns to the list of products if it is no longer sold.
void ProductReview::OnProductsRead() {
    const Published<StoreFeaturedProduct>& featured = PublishingGateway::Instance()->featured;
    // A list that arrives during a request is passed over, so the product on the panel does not
    // change while its answer is awaited.
    if (!isOpen || m_DatabaseProgress || featured.status != CloudDataStatus::Success) {
        return;
    }
    const auto product = std::ranges::find(featured.items, m_CurrentReviewProduct->id, &StoreFeaturedProduct::id);
    if (product == featured.items.end()) {
        OnClickBackReviewButton();
    } else if (product->contents == m_CurrentReviewProduct->contents) {
        m_CurrentReviewProduct = *product;
        SetPreviewUI();
    } else {
        // Ends the old preview while the old product is still stored. If a weapon were replaced by
        // a vehicle first, EndPreview would close the vehicle stage and leave the weapon stage
        // open.
        EndPreview();
        m_CurrentReviewProduct = *product;
        SetPreviewUI();
        SetPreviewModel();
    }
}

// ---- Equipping

void ProductReview::OnClickEquipItem() {
    if (!m_DatabaseProgress) {
        Start(EquipItem(*m_CurrentReviewProduct));
    }
}

Task<> ProductReview::EquipItem(StoreFeaturedProduct product) {
    m_DatabaseProgress = true;
    ShowAction();
    FunctionResult answer{.key = PremiumPurchase::Offline};
    if (co_await DBManager::Instance()->CheckInternetConnectionIfEnabled()) {
        answer = {.success = true};  // The answer if nothing is left to equip.
        // Sends one request per item and records each success at once. If the third of five fails,
        // the first two stay equipped and the last two are not sent. LeftToEquip returns its own
        // list, so recording an item does not disturb the loop.
        for (const ProductItem& item : LeftToEquip(product)) {
            answer = co_await DBManager::Instance()->store->CallEquipItem(item);
            if (!answer.success) {
                break;
            }
            RecordEquipped(item);
        }
    }
    m_DatabaseProgress = false;
    // Runs after a failure too, because some items may have been equipped before it.
    RefreshModels(product);
    if (answer.success) {
        UISoundManager::RequestUISound(SoundType::EquipSoldierItem);
        SetPreviewUI();
    } else {
        OnRefused(answer.key);
    }
}

void ProductReview::RefreshModels(const StoreFeaturedProduct& product) {
    const ProductItem& item = product.contents.front();
    // The managers refresh by weapon or vehicle, so an attachment passes on the id of its parent.
    const int changedId = item.IsAttachment() ? item.parentId : item.id;
    if (IsForWeapon(item)) {
        weaponItemManager->EquipAttachmentRefresh(changedId);
        weaponItemManager->EquipItemRefresh();
        // The player may have moved on to another product or left the panel during the request.
        // The preview is restored only if the product shown now also uses the weapon stage.
        if (isOpen && IsForWeapon(m_CurrentReviewProduct->contents.front())) {
            ShowWeapon();  // Shows the product again, because EquipAttachmentRefresh has ended its preview.
        }
    } else if (IsForVehicle(item)) {
        vehicleItemManager->EquipAttachmentRefresh(changedId);
        vehicleItemManager->EquipItemRefresh();
        if (isOpen && IsForVehicle(m_CurrentReviewProduct->contents.front())) {
            ShowVehicle();
        }
    } else if (item.kind == GlobalItemType::SoldierEquipment && !isOpen) {
        // While the panel is open, this would put the player's own gear on the previewed soldier.
        // EndPreview makes the same call when the preview ends, so the change is not lost.
        soldierItemManager->RefreshCurrentItems();
    }
}

}  // namespace Kestrum::Morvask2::Store
