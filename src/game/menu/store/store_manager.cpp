/*
 * Runs the store panel with its tabs for featured products and room cards. Opening the store
 * requests the data of both tabs, unless the remote configuration turns them off. The answers come
 * back later as events, which fill a tab or show its error panel. OnPanelChanged keeps `m_isOpen`
 * up to date, and the featured answers and the advert request depend on it, because events can
 * still arrive after the player has left. Closing destroys the tiles and stops the advert's
 * routine, so the next opening starts afresh.
 */
#include "game/menu/store/store_manager.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/scene/app.h"
#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/store/featured_product_entry.h"
#include "game/menu/store/premium_purchase.h"
#include "game/menu/store/product_review.h"
#include "game/menu/store/rewarded_ad_button.h"
#include "game/services/cloud/cloud_services.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/publishing_gateway.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/network_regions.h"
#include "rules/versions.h"

namespace Kestrum::Morvask2::Store {

namespace {

// Compared with the tab manager's active panel and also used to open it, so it must match the
// tab's name there.
constexpr const char* CardsTab = "Cards";

/// Returns "× 5" for five cards. A plain "1" would not fit the label "Room cards".
std::string CountOf(const Item::CardData& pack) {
    return fmt::format("\u00D7 {}", pack.Value);
}

bool IsAppVersionCompatible(const std::string& requiredVersion) {
    // An empty version sets no minimum.
    return requiredVersion.empty() ||
           Rules::ParseVersionParts(App::Current().Version()) >= Rules::ParseVersionParts(requiredVersion);
}

bool IsForPlayer(const StoreFeaturedProduct& product) {
    // All three conditions must hold: the product's region is the player's or is open to everyone,
    // the app is new enough, and the offer is running at the current time.
    return (product.region == EveryRegion || product.region == NetworkRegions::GetRegion()) &&
           IsAppVersionCompatible(product.version) && product.IsOffered(DBManager::GetCurrentTimeStamp());
}

PublishingGateway& Publishing() {
    return *PublishingGateway::Instance();
}

}  // namespace

void StoreManager::GeneralContent::Show(const Ref<Entity>& state) const {
    ExtensionMethods::ActivateOnly({ListArea, LoadingInfo, NetworkErrorPanel, InfoPanel}, state);
}

void StoreManager::OnStart() {
    Events::Get().PanelChanged.Add(this, &StoreManager::OnPanelChanged);
    mainManager->roomCardsWanted.Add(this, [this] { tabManager->OpenPanel(CardsTab); });
    tabManager->tabChanged.Add(this, [this] {
        if (tabManager->currentActivePanel == CardsTab) {
            OnOpenCardTab();
        }
    });
    Publishing().featured.statusChanged.Add(this, &StoreManager::OnFeaturedStatusChanged);
    DBManager::Instance()->store->cardStatusChanged.Add(this, &StoreManager::CheckCardStatus);
}

// ---- Opening and closing

/// Handles every opening and closing of the store, including those by the menu's top bar.
void StoreManager::OnPanelChanged() {
    const std::string& panel = mainManager->currentActivePanel;
    // Each exchange stores the new state and returns the old one, on every panel change, so the
    // flags describe the panel just left. Going from the review back to the store gives
    // `wasReviewing` true and `wasOpen` false, which counts as an opening that returns. Going from
    // the store to the review counts as a closing.
    const bool wasReviewing = std::exchange(isReviewing, panel == ProductReview::PanelName);
    const bool wasOpen = std::exchange(m_isOpen, panel == Panels::Store);
    if (m_isOpen && !wasOpen) {
        OnOpenStore(wasReviewing);
    } else if (wasOpen && !m_isOpen) {
        OnCloseStore();
    }
}

void StoreManager::OnOpenStore(bool returns) {
    // A new visit may request the advert once more. A return from the review counts as a new visit
    // too.
    m_cardTabInit = false;
    ui.FeaturedTabButton->SetActive(true);
    // With the store switched off, both tabs show their information panel, and the return keeps
    // any request from being sent.
    if (!RemoteConfigManager::Instance()->storeMain) {
        ui.Featured.Show(ui.Featured.InfoPanel);
        ui.cardOffers->SetActive(false);
        ui.Cards.InfoPanel->SetActive(true);
        return;
    }
    // Coming back from a product's review belongs to the same visit, so it is not logged as
    // another opening.
    if (!returns) {
        CloudServices::Get().analytics.Log("OpenStore");
    }
    CheckFeaturedStatus();
    RequestOpenCard();
}

void StoreManager::OnCloseStore() {
    // Otherwise the routine would go on counting down and writing its text while the store is
    // closed.
    ui.roomCardAdButton->CancelRequest();
    ui.ItemContent->DestroyChildren();
    // `m_isOpen` is already false here, so a tab change caused by the reset cannot request the
    // advert again.
    tabManager->ResetTabs();
}

void StoreManager::OnClickBackButton() {
    mainManager->OpenPanel(Panels::Lobby);
}

// ---- Featured products

void StoreManager::CheckFeaturedStatus() {
    if (RemoteConfigManager::Instance()->storeFeatured) {
        ui.Featured.Show(ui.Featured.LoadingInfo);
        Publishing().RequestGetStoreData();
    } else {
        ui.Featured.Show(ui.Featured.InfoPanel);
    }
}

void StoreManager::OnClickGetFeaturedTryAgainButton() {
    CheckFeaturedStatus();
}

void StoreManager::OnFeaturedStatusChanged() {
    // The answer may arrive after the player has left. Tiles built then would undo the clean-up in
    // OnCloseStore, and the next opening asks again anyway.
    if (!m_isOpen) {
        return;
    }
    if (Publishing().featured.status == CloudDataStatus::Success) {
        ListAllFeaturedProducts();
    } else {
        ui.Featured.Show(ui.Featured.NetworkErrorPanel);
    }
}

void StoreManager::ListAllFeaturedProducts() {
    const Published<StoreFeaturedProduct>& featured = Publishing().featured;
    ui.Featured.Show(ui.Featured.ListArea);
    // The status can change more than once during a visit, and the tiles of an earlier answer
    // would otherwise stay beside the new ones.
    ui.ItemContent->DestroyChildren();
    bool isEmpty = true;
    for (const StoreFeaturedProduct& product : featured.items) {
        if (!IsForPlayer(product)) {
            continue;
        }
        isEmpty = false;
        // A downloaded banner, found by the product's id, takes precedence over the picture that
        // the game draws.
        const auto banner = featured.banners.find(product.id);
        const Ui::Picture picture =
            banner == featured.banners.end() ? pictureOf(product) : Ui::Picture::Of(banner->second);
        Instantiate(ui.featuredProduct, {.parent = ui.ItemContent})
            .Get<FeaturedProductEntry>()
            ->Setup(product, picture, Ref<StoreManager>(this));
    }
    // When no product passes IsForPlayer, the tab would be blank, so its button is hidden and the
    // player is taken to the cards. OnOpenStore shows the button again.
    if (isEmpty) {
        ui.FeaturedTabButton->SetActive(false);
        tabManager->OpenPanel(CardsTab);
    }
}

void StoreManager::OnClickFeaturedProduct(const std::string& productId) {
    const std::vector<StoreFeaturedProduct>& products = Publishing().featured.items;
    // Searched by id, because the list may have been replaced since the tile was made. If the
    // product is gone, the tap does nothing.
    const auto product = std::ranges::find(products, productId, &StoreFeaturedProduct::id);
    if (product != products.end()) {
        review->Open(*product);
    }
}

// ---- Room cards

void StoreManager::OnOpenCardTab() {
    // The exchange must stay last. It runs only if the other conditions hold, so a tab change in a
    // closed store does not use up the visit's one request.
    if (m_isOpen && RemoteConfigManager::Instance()->storeMain && !std::exchange(m_cardTabInit, true)) {
        ui.roomCardAdButton->RequestRewardedAd();
    }
}

void StoreManager::RequestOpenCard() {
    ui.Cards.Show(ui.Cards.LoadingInfo);
    DBManager::Instance()->store->RequestCards();
}

void StoreManager::OnClickCardNetworkError() {
    RequestOpenCard();
}

void StoreManager::CheckCardStatus() {
    const StoreGateway& store = *DBManager::Instance()->store;
    const bool hasPacks = store.CardsDataStatus == CloudDataStatus::Success;
    ui.Cards.Show(hasPacks ? ui.Cards.ListArea : ui.Cards.NetworkErrorPanel);
    // The entries are fixed widgets that are matched to the packs by index. With four entries and
    // three packs, the entry at index 3 is hidden and its texts are left alone.
    for (std::size_t index = 0; index < ui.cardsEntries.size(); ++index) {
        const CardEntryUI& entry = ui.cardsEntries[index];
        entry.entry->SetActive(index < store.CardData.size());
        if (index < store.CardData.size()) {
            entry.priceText->SetText(std::to_string(store.CardData[index].Price));
            entry.valueText->SetText(CountOf(store.CardData[index]));
        }
    }
}

void StoreManager::OnClickCardsProduct(int productId) {
    // The id is the pack's index in `CardData`, and `at` throws if it is out of range.
    const Item::CardData& pack = DBManager::Instance()->store->CardData.at(productId);
    const int cards = UserData::Instance()->characterProgression.GetRoomCard();
    purchase->Ask(
        {.titleKey = "roomCard",
         .description = CountOf(pack),
         .price = pack.Price,
         .pay = [productId, pack,
                 cards] { return DBManager::Instance()->store->CallBuyRoomCard(productId, pack, cards); },
         .bought = [productId] { CloudServices::Get().analytics.Log("BuyRoomCard", {{"CardID", productId}}); },
         .refused =
             [this, productId](const std::string& errorKey) {
                 // After a price change the question is asked again with the pack now at this
                 // index. The size is checked first because the list may have become shorter. The
                 // player gets the error message in either case.
                 if (errorKey == StoreGateway::PriceChanged &&
                     productId < std::ssize(DBManager::Instance()->store->CardData)) {
                     OnClickCardsProduct(productId);
                 }
                 UI::MainMenuNotification::SendNotification(DBManager::GetFunctionErrorMessage(errorKey),
                                                            UI::PlayerNotificationType::negative);
             }});
}

}  // namespace Kestrum::Morvask2::Store
