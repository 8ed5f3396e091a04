#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"
#include "game/base/sound/sound_type.h"
#include "game/menu/equipment/item_offer.h"
#include "game/services/gateway/server_function.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Item {

class ItemRow;

/// What a tab tells about the chosen item.
struct ItemInfoPanel {
    Ref<Entity> panelMain;
    Ref<Ui::Text> itemName;
    Ref<Ui::Text> itemInfo;  ///< The rarity.
    Ref<Ui::Text> itemClass;
    Ref<Ui::Image> itemClassImage;

    Ref<Entity> conditions;
    Ref<Ui::Text> conditionText;
    Ref<Ui::Image> unlockLevelImage;  ///< The badge of the rank that is needed.
    Ref<Ui::Image> totalKillRequiredBar;
    Ref<Entity> moneyPanel;
    Ref<Ui::Button> morvaskCButton;
    Ref<Ui::Text> morvaskCText;
    Ref<Ui::Button> zizazurCButton;
    Ref<Ui::Text> zizazurCText;
    Ref<Ui::Button> equipButton;
    Ref<Ui::Button> unequipButton;
    Ref<Ui::Button> customizeButton;
    Ref<Entity> equippedNotice;  ///< For what can only be replaced.
    Ref<Entity> loadingIcon;
};

/// What lies over a tab's stage.
enum class TabView { Lists, Customize, Review };

/// A tab of the equipment screen: its lists, the panel of the chosen item, and how that is bought, equipped and taken
/// off. Which items these are, and what wearing one changes, is up to the derived class.
///
/// One request runs at a time, and until it has ended no other item can be chosen. Its answer holds for the item that
/// it was sent for, even if the screen has been left or opened anew meanwhile.
class ItemTab : public Component {
public:
    Ref<GameManagement::MainManager> mainManager;
    ItemInfoPanel itemInfoPanel;
    Template rowTemplate;
    std::vector<Ref<Entity>> listContents;
    std::function<Ui::Picture(int itemId)> iconOf;
    bool closesOnRefusal = false;  ///< What cannot be equipped is taken off again.
    UI::Sound::SoundType boughtSound = UI::Sound::SoundType::Payment;
    UI::Sound::SoundType insufficientSound = UI::Sound::SoundType::Insufficient;
    UI::Sound::SoundType takenOffSound = UI::Sound::SoundType::EquipSoldierItem;

    /// Lists the items anew, by the price table and the player's record.
    void InitiliazeManager();
    /// Ends the preview and closes the panel, and the buy window if nothing has been confirmed in it.
    void ResetPreview();

    void ItemButtonOnClick(int itemId);
    /// These act on the chosen item.
    void BuyItemOnClick(CostType currency);
    void EquipItemOnClick();
    void UnEquipItemOnClick();
    virtual void CustomizeOnClick() {}
    /// Leads from another view back to the lists; false if they are open already.
    virtual bool ReturnToLists() { return false; }

    /// The player owns or wears something else than he did, by this device or another.
    virtual void OnItemsChanged();

    Signal<TabView> viewChanged;

    /// The tab has come into view, or gone.
    virtual void SceneOpened() = 0;
    virtual void SceneClosed() = 0;

protected:
    static constexpr int NoItem = -1;

    struct Listed {
        const CatalogueEntry* item = nullptr;
        int list = 0;  ///< In listContents.
    };

    virtual std::vector<Listed> ListAllItems() const = 0;
    virtual const CatalogueEntry& ItemOf(int itemId) const = 0;
    virtual SoldierItemData PriceOf(int itemId) const = 0;
    virtual Ownership OwnershipOf(int itemId) const = 0;
    virtual UnlockCondition ConditionOf(int itemId) const;
    /// Whether it lists what the price table hides from those who do not own it.
    virtual bool ListsHidden() const { return false; }
    /// Of what kind it is, in words.
    virtual std::string ClassText(int itemId) const = 0;
    virtual void ShowDetails(int /*itemId*/) {}
    /// Below its name in the buy window.
    virtual std::pair<std::string, Color> BuyDescription(int itemId) const;

    virtual void PreviewModel(int itemId) = 0;
    virtual void ResetPreviewModel() = 0;

    /// Before any request. The calls and outcomes below belong to what was chosen by now, even if that changes.
    virtual void OnRequestBegins() {}
    virtual Future<FunctionResult> CallBuy(int itemId, CostType currency) = 0;
    virtual Future<FunctionResult> CallEquip(int itemId) = 0;
    // What a success changes in the player's record and on the models.
    virtual void OnBought(int itemId) = 0;
    virtual void OnEquipped(int itemId) = 0;
    /// After either answer to a request to equip or to take off.
    virtual void OnChangeEnded(int /*itemId*/) {}

    // For a tab whose items can be taken off, and not just replaced.
    /// Whether this row stands for the empty slot, so that choosing it takes off what is worn there.
    virtual bool IsEmptySlot(int /*itemId*/) const { return false; }
    virtual bool CanTakeOff(int /*itemId*/) const { return false; }
    virtual Future<FunctionResult> CallUnequip(int /*itemId*/) { return Resolved(FunctionResult{}); }
    virtual void OnUnequipped(int /*itemId*/) {}

    /// Asked of an equipped item.
    virtual bool CanCustomize(int /*itemId*/) const { return false; }

    int ChosenItem() const { return chosenItem; }
    bool IsRequestRunning() const { return isRequestRunning; }

private:
    ItemOffer OfferOf(int itemId) const;
    void RefreshRows();
    void HighlightRow(int itemId);
    void SetItemInfoPanel(int itemId);
    void CloseItemInfoPanel();
    void ShowChoices(const ItemOffer& offer);
    /// With what is new about the offer, if anything.
    void AskToBuy(int itemId, CostType currency, const std::string& news);
    void OnPriceChanged(int itemId, CostType currency);
    void CloseBuyWindow();
    void NotEnoughMoney();
    Task<> BuyItem(int itemId, CostType currency);
    Task<> ChangeEquipment(int itemId, bool equips);
    void OfferAgain();

    std::vector<Ref<ItemRow>> rows;
    int chosenItem = NoItem;
    bool itemPreview = false;
    bool buyPanelOpen = false;
    bool isRequestRunning = false;
};

}  // namespace Kestrum::Morvask2::Item
