#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Ad {
class RewardedAdButton;
}

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Store {

/// The panel "Store", on the entity "Store Manager": packs of room cards for premium coins, and the advert that earns
/// one.
class StoreManager final : public Component {
public:
    struct CardEntryUI {
        Ref<Entity> entry;
        Ref<Ui::Text> priceText;
        Ref<Ui::Text> valueText;
    };

    struct CardsUI {
        Ref<Entity> main;  ///< Everything but the notice that the store is closed.
        Ref<Entity> ListArea;
        Ref<Entity> LoadingInfo;
        Ref<Entity> NetworkErrorPanel;
        Ref<Entity> InfoPanel;
    };

    struct UIElements {
        CardsUI Cards;
        std::vector<CardEntryUI> cardsEntries;
        Ref<Ad::RewardedAdButton> roomCardAdButton;
    };

    Ref<GameManagement::MainManager> mainManager;
    UIElements ui;

    void OnStart() override;

    void OnClickBackButton();
    void OnClickCardNetworkError();
    void OnClickCardsProduct(int productId);

private:
    void OnPanelChanged();
    void OnOpenStore();
    void OnOpenCardTab();
    void RequestOpenCard();
    void CheckCardStatus();
    Task<> ConfirmBuyItemOnClick(int itemId);
    void NotEnoughMoneyCardsProduct();
    void CancelBuyItemOnClick();
    void CloseBuyWindow();

    bool m_isOpen = false;
    bool buyCardPanelOpen = false;
};

}  // namespace Kestrum::Morvask2::Store
