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

/// The panel with the details of the chosen item.
struct ItemInfoPanel {
    Ref<Entity> panelMain;
    Ref<Ui::Text> itemName;
    Ref<Ui::Text> itemInfo;  ///< The rarity.
    Ref<Ui::Text> itemClass;
    Ref<Ui::Image> itemClassImage;

    Ref<Entity> conditions;
    Ref<Ui::Text> conditionText;
    Ref<Ui::Image> unlockLevelImage;  ///< The badge of the required rank.
    Ref<Ui::Image> totalKillRequiredBar;
    Ref<Entity> moneyPanel;
    Ref<Ui::Button> morvaskCButton;
    Ref<Ui::Text> morvaskCText;
    Ref<Ui::Button> zizazurCButton;
    Ref<Ui::Text> zizazurCText;
    Ref<Ui::Button> equipButton;
    Ref<Ui::Button> unequipButton;
    Ref<Ui::Button> customizeButton;
    Ref<Entity> equippedNotice;  ///< Replaces the buttons of an item that can neither be taken off nor customised.
    Ref<Entity> loadingIcon;
};

/// What a StageTab shows: its lists, the attachments of the chosen item, or only the item.
enum class TabView { Lists, Customize, Review };

/// A tab of the equipment screen. It lists items, and has a panel for buying, equipping and taking off the chosen one.
/// Derived classes decide which items are listed and what equipping them changes.
///
/// Only one request runs at a time, and until it has ended no other item can be chosen. Its answer takes effect even if
/// the screen has been closed meanwhile.
class ItemTab : public Component {
public:
    Ref<GameManagement::MainManager> mainManager;
    ItemInfoPanel itemInfoPanel;
    Template rowTemplate;
    std::vector<Ref<Entity>> listContents;
    std::function<Ui::Picture(int itemId)> iconOf;
    bool closesOnRefusal = false;  ///< Ends the preview if the item could not be equipped.
    UI::Sound::SoundType boughtSound = UI::Sound::SoundType::Payment;
    UI::Sound::SoundType insufficientSound = UI::Sound::SoundType::Insufficient;
    UI::Sound::SoundType takenOffSound = UI::Sound::SoundType::EquipSoldierItem;

    /// Fills the lists again from the price table and the player's record.
    void InitiliazeManager();
    /// Ends the preview, and closes the item's panel. Also closes the buy window, unless a purchase is running.
    void ResetPreview();

    void ItemButtonOnClick(int itemId);
    /// The next functions act on the chosen item.
    void BuyItemOnClick(CostType currency);
    void EquipItemOnClick();
    void UnEquipItemOnClick();
    virtual void CustomizeOnClick() {}
    /// Closes the tab's other views, and shows its lists of items again. Returns false if no other view was open.
    virtual bool ReturnToLists() { return false; }

    /// Called when the items that the player owns or wears have changed, also by another device.
    virtual void OnItemsChanged();

    Signal<TabView> viewChanged;

    /// Called when the tab is shown and when it is hidden.
    virtual void SceneOpened() = 0;
    virtual void SceneClosed() = 0;

protected:
    static constexpr int NoItem = -1;

    struct Listed {
        const CatalogueEntry* item = nullptr;
        int list = 0;  ///< An index into listContents.
    };

    virtual std::vector<Listed> ListAllItems() const = 0;
    virtual const CatalogueEntry& ItemOf(int itemId) const = 0;
    virtual SoldierItemData PriceOf(int itemId) const = 0;
    virtual Ownership OwnershipOf(int itemId) const = 0;
    virtual UnlockCondition ConditionOf(int itemId) const;
    /// Whether the tab also lists items that the price table hides from players who do not own them.
    virtual bool ListsHidden() const { return false; }
    /// Returns the name of the item's kind.
    virtual std::string ClassText(int itemId) const = 0;
    virtual void ShowDetails(int /*itemId*/) {}
    /// Returns the text below the item's name in the buy window.
    virtual std::pair<std::string, Color> BuyDescription(int itemId) const;

    virtual void PreviewModel(int itemId) = 0;
    virtual void ResetPreviewModel() = 0;

    /// Called before each request. Remember here which weapon, vehicle or slot it is for, because the player may choose
    /// another one before the answer arrives.
    virtual void OnRequestBegins() {}
    virtual Future<FunctionResult> CallBuy(int itemId, CostType currency) = 0;
    virtual Future<FunctionResult> CallEquip(int itemId) = 0;
    // Called after a success, to change the player's record and the models.
    virtual void OnBought(int itemId) = 0;
    virtual void OnEquipped(int itemId) = 0;
    /// Called after the answer to a request to equip or take off an item, whether it succeeded or not.
    virtual void OnChangeEnded(int /*itemId*/) {}

    // The next functions are for tabs whose items can be taken off, and not only replaced.

    /// Whether the row stands for the empty slot. Choosing it takes off the worn item.
    virtual bool IsEmptySlot(int /*itemId*/) const { return false; }
    virtual bool CanTakeOff(int /*itemId*/) const { return false; }
    virtual Future<FunctionResult> CallUnequip(int /*itemId*/) { return Resolved(FunctionResult{}); }
    virtual void OnUnequipped(int /*itemId*/) {}

    /// Called only for an equipped item.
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
    /// Opens the buy window. `news` tells what has changed about the offer, if anything.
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
