/*
 * Declares the tab in which the attachments of a single weapon are compared, bought, fitted and
 * taken off. The base class calls the overrides: some answer questions about an item, the Call
 * methods send requests, and the On methods apply the results.
 */
#pragma once

#include <array>

#include "game/menu/equipment/attachment_tab.h"

namespace Kestrum::UI {
class StatsBarUI;
}

namespace Kestrum::Morvask2::Item {

class AllWeaponMenuManager;
struct WeaponAttachmentItem;

/// The skins, scopes, grips and muzzle devices of a weapon. The chosen attachment is compared with the fitted one.
class WeaponAttachmentManager final : public AttachmentTab {
public:
    std::array<Ref<UI::StatsBarUI>, 4> statsBars;  ///< In the order of WeaponStats.
    Ref<Ui::Text> magazineCapText;
    // WeaponItemManager sets this when it builds the stage. It must be set before a preview or a
    // change of attachment.
    Ref<AllWeaponMenuManager> allWeaponMenuManager;  ///< On the stage.

    void SceneOpened() override;

protected:
    const CatalogueEntry& ParentOf(int parentId) const override;
    std::vector<Listed> ListAllItems() const override;
    const CatalogueEntry& ItemOf(int itemId) const override;
    SoldierItemData PriceOf(int itemId) const override;
    Ownership OwnershipOf(int itemId) const override;
    UnlockCondition ConditionOf(int itemId) const override;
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
    void OnChangeEnded(int itemId) override;

private:
    // Uses customizedParent, so requests look up their attachment through requestedParent instead.
    const WeaponAttachmentItem& Attachment(int itemId) const;
    // Must run again whenever the fitted attachments change.
    void ShowStats();
};

}  // namespace Kestrum::Morvask2::Item
