#pragma once

#include "game/menu/equipment/item_tab.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::Item {

struct SoldierItem;

/// The tab with the soldier's gear. The soldier of the lobby shows the chosen item.
class SoldierItemManager final : public ItemTab {
public:
    Ref<UI::TabManager> combatTabManager;  ///< A tab for each kind of gear, in the order of `listContents`.
    Ref<Ui::Image> ballisticSlider;
    Ref<Ui::Image> ammoLoadSlider;
    Ref<Ui::Image> weightSlider;
    Ref<Entity> coveredInfo;  ///< Shown for an item that other gear hides.

    void SceneOpened() override;
    void SceneClosed() override;

    // ---- For the store

    /// The next two show store items on the lobby's soldier, together with basic gear, and move the camera to them.
    void SetStorePreviewModel(const SoldierItem& item);
    void SetStorePreviewModel(const SoldierItem& helmet, const SoldierItem& suit, const SoldierItem& vest,
                              const SoldierItem& backpack, const SoldierItem& extra);
    /// Dresses the soldier as in the player's record, after a preview or a change of the record.
    void RefreshCurrentItems();

    void OnCreate() override;

protected:
    std::vector<Listed> ListAllItems() const override;
    const CatalogueEntry& ItemOf(int itemId) const override;
    SoldierItemData PriceOf(int itemId) const override;
    Ownership OwnershipOf(int itemId) const override;
    bool IsEmptySlot(int itemId) const override;
    bool CanTakeOff(int itemId) const override;
    std::string ClassText(int itemId) const override;
    void ShowDetails(int itemId) override;
    void PreviewModel(int itemId) override;
    void ResetPreviewModel() override;
    Future<FunctionResult> CallBuy(int itemId, CostType currency) override;
    Future<FunctionResult> CallEquip(int itemId) override;
    Future<FunctionResult> CallUnequip(int itemId) override;
    void OnBought(int itemId) override;
    void OnEquipped(int itemId) override;
    void OnUnequipped(int itemId) override;

private:
    void ChangeTabIndex(int index);
    void SetSoldierCamera(int view);
    void Wear(SoldierItemType kind, int itemId);

    Quat turntableAtRest;
};

}  // namespace Kestrum::Morvask2::Item
