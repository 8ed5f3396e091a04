#pragma once

#include "game/menu/equipment/attachment_tab.h"

namespace Kestrum::Morvask2::Item {

class AllVehicleMenuManager;
struct VehicleAttachmentItem;
struct VehicleItem;

enum class VehicleManagerType { Landvehicles, Helicopter };

/// Returns the vehicles of this type from the catalogue, indexed by id.
const std::vector<VehicleItem>& VehiclesOf(VehicleManagerType type);

/// The skins and flags of one vehicle. Some vehicles have no flags.
class VehicleAttachmentManager final : public AttachmentTab {
public:
    VehicleManagerType managerType = VehicleManagerType::Landvehicles;
    Ref<AllVehicleMenuManager> allVehicleMenuManager;  ///< The stage.

    void SceneOpened() override;

protected:
    const CatalogueEntry& ParentOf(int parentId) const override;
    std::vector<Listed> ListAllItems() const override;
    const CatalogueEntry& ItemOf(int itemId) const override;
    SoldierItemData PriceOf(int itemId) const override;
    bool ListsHidden() const override { return true; }
    Ownership OwnershipOf(int itemId) const override;
    bool IsEmptySlot(int itemId) const override;
    bool CanTakeOff(int itemId) const override;
    std::string ClassText(int itemId) const override;
    void PreviewModel(int itemId) override;
    void ResetPreviewModel() override;
    Future<FunctionResult> CallBuy(int itemId, CostType currency) override;
    Future<FunctionResult> CallEquip(int itemId) override;
    Future<FunctionResult> CallUnequip(int itemId) override;
    void OnBought(int itemId) override;
    void OnEquipped(int itemId) override;
    void OnUnequipped(int itemId) override;

private:
    const VehicleItem& Vehicle(int vehicleId) const { return VehiclesOf(managerType).at(vehicleId); }
    /// Returns an attachment of the vehicle that is being customised.
    const VehicleAttachmentItem& Attachment(int itemId) const;
};

}  // namespace Kestrum::Morvask2::Item
