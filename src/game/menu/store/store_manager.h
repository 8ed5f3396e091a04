#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Ad {
class RewardedAdButton;
}

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Store {

class PremiumPurchase;
class ProductReview;
struct StoreFeaturedProduct;

/// The panel "Store", on the entity "Store Manager". Its tab "Featured" lists the operators' products. "Cards" sells
/// packs of room cards for premium coins, and has the advert that earns one.
class StoreManager final : public Component {
public:
    struct CardEntryUI {
        Ref<Entity> entry;
        Ref<Ui::Text> priceText;
        Ref<Ui::Text> valueText;
    };

    /// The parts of one tab. Only one of them shows at a time.
    struct GeneralContent {
        Ref<Entity> ListArea;
        Ref<Entity> LoadingInfo;
        Ref<Entity> NetworkErrorPanel;
        Ref<Entity> InfoPanel;  ///< Says that the store is closed.

        void Show(const Ref<Entity>& state) const;
    };

    struct UIElements {
        GeneralContent Featured;
        Ref<Entity> FeaturedTabButton;
        Ref<Entity> ItemContent;  ///< The parent of the tiles.
        Template featuredProduct;
        GeneralContent Cards;
        Ref<Entity> cardOffers;  ///< The packs and the advert.
        std::vector<CardEntryUI> cardsEntries;
        Ref<Ad::RewardedAdButton> roomCardAdButton;
    };

    Ref<GameManagement::MainManager> mainManager;
    Ref<UI::TabManager> tabManager;
    Ref<PremiumPurchase> purchase;
    Ref<ProductReview> review;
    /// Returns the picture that the game draws for a product without a downloaded one.
    std::function<Ui::Picture(const StoreFeaturedProduct&)> pictureOf;
    UIElements ui;

    void OnStart() override;

    void OnClickBackButton();
    void OnClickGetFeaturedTryAgainButton();
    void OnClickFeaturedProduct(const std::string& productId);
    void OnClickCardNetworkError();
    void OnClickCardsProduct(int productId);

private:
    void OnPanelChanged();
    void OnOpenStore(bool returns);
    void OnCloseStore();

    void CheckFeaturedStatus();
    void OnFeaturedStatusChanged();
    void ListAllFeaturedProducts();

    void OnOpenCardTab();
    void RequestOpenCard();
    void CheckCardStatus();

    bool m_isOpen = false;
    bool isReviewing = false;
    bool m_cardTabInit = false;  ///< Whether the advert was already requested during this visit to the store.
};

}  // namespace Kestrum::Morvask2::Store
