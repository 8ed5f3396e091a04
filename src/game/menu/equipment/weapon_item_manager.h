#pragma once

#include <array>

#include "game/menu/equipment/stage_tab.h"

namespace Kestrum::UI {
class StatsBarUI;
class TabManager;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::Item {

class AllWeaponMenuManager;
class WeaponAttachmentManager;
struct WeaponAttachmentItem;
struct WeaponItem;

/// One of the two weapon slots.
struct WeaponSelectionTab {
    Ref<Ui::Image> WeaponImage;
    Ref<Ui::Text> WeaponName;
    Ref<Entity> Locked;
    Ref<Entity> Highlight;
};

/// The tab for hand weapons, with the two slots that hold them. It shows the chosen weapon on a turntable, and compares
/// it with the weapon in the selected slot.
class WeaponItemManager final : public StageTab {
public:
    static constexpr int Primary = 0;
    static constexpr int Secondary = 1;

    std::array<WeaponSelectionTab, 2> weaponSelection;
    Ref<UI::TabManager> weaponTabManager;  ///< A tab for each WeaponType, in the order of `listContents`.
    Template displayTemplate;              ///< The 3D stage, with an AllWeaponMenuManager. Built when first needed.

    std::array<Ref<UI::StatsBarUI>, 4> statsBars;  ///< In the order of WeaponStats.
    Ref<Ui::Text> magazineCapText;
    Ref<Entity> magUpIcon;
    Ref<Entity> magDownIcon;
    Ref<Ui::Text> compareInfoText;
    Ref<Entity> weaponProgressionMain;  ///< Shows the WeaponProgression of an owned weapon.
    Ref<Ui::Image> weaponProgressionBar;
    Ref<Ui::Text> weaponProgressionText;

    void SceneOpened() override;
    void SceneClosed() override;
    void OnItemsChanged() override;
    /// Selects a slot. Does nothing if the second slot is still locked.
    void ChangeWeaponSelectorTab(int slot);

    // ---- For the store

    /// Shows the turntable instead of the lobby's soldier, and moves the camera for `view`. CloseStage hides the
    /// turntable again.
    void OpenStage(TabView view);
    void CloseStage();
    /// The next functions show a weapon on the open stage: bare, with all attachments or with one.
    void SetStorePreviewModel(const WeaponItem& item);
    void SetStorePreviewModel(const WeaponItem& item, const WeaponAttachmentItem& skin,
                              const WeaponAttachmentItem& scope, const WeaponAttachmentItem& grip,
                              const WeaponAttachmentItem& muzzle);
    void SetStorePreviewModel(const WeaponItem& item, const WeaponAttachmentItem& attachment);
    /// Shows the player's first weapon after it has changed in the record.
    void EquipItemRefresh();
    /// Shows a weapon's attachments after they have changed in the record, or after its purchase.
    void EquipAttachmentRefresh(int weaponId);

protected:
    std::vector<Listed> ListAllItems() const override;
    const CatalogueEntry& ItemOf(int itemId) const override;
    SoldierItemData PriceOf(int itemId) const override;
    Ownership OwnershipOf(int itemId) const override;
    bool CanTakeOff(int itemId) const override;
    bool CanCustomize(int) const override { return true; }
    std::string ClassText(int itemId) const override;
    void SetCamera(TabView view) override;
    void ShowDetails(int itemId) override;
    void PreviewModel(int itemId) override;
    void ResetPreviewModel() override;
    Future<FunctionResult> CallBuy(int itemId, CostType currency) override;
    Future<FunctionResult> CallEquip(int itemId) override;
    Future<FunctionResult> CallUnequip(int itemId) override;
    void OnBought(int itemId) override;
    void OnEquipped(int itemId) override;
    void OnUnequipped(int itemId) override;
    void OnRequestBegins() override;
    void OnChangeEnded(int itemId) override;

private:
    void MakeDisplay();
    void SetWeaponProgression(int itemId);
    void RefreshWeaponTabs();

    Ref<Entity> display;
    Ref<AllWeaponMenuManager> allWeaponMenuManager;  ///< on the display's turntable
    Quat turntableAtRest;
    int currentSelectorIndex = Primary;
    int requestedSlot = Primary;  ///< The slot that the running request is for.
    bool weaponSceneOpened = false;
};

}  // namespace Kestrum::Morvask2::Item
