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

/// One of the two places for a weapon.
struct WeaponSelectionTab {
    Ref<Ui::Image> WeaponImage;
    Ref<Ui::Text> WeaponName;
    Ref<Entity> Locked;
    Ref<Entity> Highlight;
};

/// The hand weapons, shown on a turntable in the lobby soldier's place, and the two slots that they go into. Whatever
/// is chosen is compared with the weapon of the selected slot.
class WeaponItemManager final : public StageTab {
public:
    static constexpr int Primary = 0;
    static constexpr int Secondary = 1;

    std::array<WeaponSelectionTab, 2> weaponSelection;
    Ref<UI::TabManager> weaponTabManager;  ///< By WeaponType, as in `listContents`.
    Template displayTemplate;              ///< With an AllWeaponMenuManager. It is made at first sight.

    std::array<Ref<UI::StatsBarUI>, 4> statsBars;  ///< In the order of WeaponStats.
    Ref<Ui::Text> magazineCapText;
    Ref<Entity> magUpIcon;
    Ref<Entity> magDownIcon;
    Ref<Ui::Text> compareInfoText;
    Ref<Entity> weaponProgressionMain;  ///< How many of an owned weapon's locked attachments are unlocked.
    Ref<Ui::Image> weaponProgressionBar;
    Ref<Ui::Text> weaponProgressionText;

    void SceneOpened() override;
    void SceneClosed() override;
    void OnItemsChanged() override;
    /// A locked second slot stays as it is.
    void ChangeWeaponSelectorTab(int slot);

    // ---- For the store

    /// Puts the turntable in the lobby soldier's place, as that view of the tab shows it, and takes it away again.
    void OpenStage(TabView view);
    void CloseStage();
    /// These show a weapon bare, fully fitted or with one attachment on the open stage.
    void SetStorePreviewModel(const WeaponItem& item);
    void SetStorePreviewModel(const WeaponItem& item, const WeaponAttachmentItem& skin,
                              const WeaponAttachmentItem& scope, const WeaponAttachmentItem& grip,
                              const WeaponAttachmentItem& muzzle);
    void SetStorePreviewModel(const WeaponItem& item, const WeaponAttachmentItem& attachment);
    /// The record has another first weapon.
    void EquipItemRefresh();
    /// The record has that weapon anew, or with other attachments.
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
