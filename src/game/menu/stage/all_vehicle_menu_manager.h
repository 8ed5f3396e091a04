#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Engine {
class Animator;
}

namespace Kestrum::Morvask2 {
class VehicleVisualManager;
}

namespace Kestrum::Morvask2::Item {

struct VehicleAttachmentItem;
struct VehicleItem;

/// A menu's stage for land vehicles or for helicopters, of which it shows one, in the player's own paint and with his
/// flags. A model is made when it is first shown.
class AllVehicleMenuManager final : public Component {
public:
    std::vector<Template> vehicleTemplates;  ///< By vehicle id, each with a VehicleVisualManager.
    Ref<Entity> rotateObject;                ///< The turntable that carries the models.
    Ref<Animator> anim;                      ///< Of the camera, which has two views for each size of vehicle.

    void SetCurrentVehicle(const VehicleItem& mainVehicle);
    void PreviewItem(const VehicleItem& item);
    /// Shows the current vehicle again.
    void ResetPreview();
    void PreviewAttachment(const VehicleAttachmentItem& item, const VehicleItem& vehicle);
    void ResetAttachmentPreview();
    void ChangeAttachment(const VehicleItem& vehicle, const VehicleAttachmentItem& item);
    /// Shows a vehicle as it is sold, or with one attachment.
    void StoreViewModel(const VehicleItem& vehicle);
    void StoreViewModel(const VehicleItem& vehicle, const VehicleAttachmentItem& item);

    /// Looks at the whole vehicle with room around it, or from beside the lists. Coming back from there, the turntable
    /// returns to where it was at first.
    void SetVehicleCamera(bool fullScreen);

    /// Marks every model with the player's country and clan.
    void SetInsignia(int flagIndex, const std::optional<Clan::Icon>& badge);

    void OnCreate() override;
    void OnEnable() override;

private:
    /// Takes away what was on the turntable. The caller says how the vehicle shows.
    VehicleVisualManager& ClearFor(const VehicleItem& item);
    VehicleVisualManager& ModelOf(const VehicleItem& item);
    void Mark(VehicleVisualManager& model) const;
    static void Dress(VehicleVisualManager& model);

    std::vector<Ref<VehicleVisualManager>> allVehicles;  ///< By vehicle id; empty until they are made.
    // In the catalogue, which lasts.
    const VehicleItem* currentVehicle = nullptr;
    const VehicleItem* shownVehicle = nullptr;
    const VehicleItem* currentAttachmentVehicle = nullptr;  ///< Whose attachments are previewed.
    Quat turntableAtRest;
    bool isFullScreen = false;
    int countryFlag = 0;
    std::optional<Clan::Icon> clanBadge;
};

}  // namespace Kestrum::Morvask2::Item
