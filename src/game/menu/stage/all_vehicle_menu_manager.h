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

/// A menu's stage for land vehicles or for helicopters. It shows one vehicle at a time, with the player's own skin and
/// flags. Each model is created when it is first shown.
class AllVehicleMenuManager final : public Component {
public:
    std::vector<Template> vehicleTemplates;  ///< By vehicle id, each with a VehicleVisualManager.
    Ref<Entity> rotateObject;                ///< The turntable that carries the models.
    Ref<Animator> anim;                      ///< The camera's animator. There are two views for each size of vehicle.

    void SetCurrentVehicle(const VehicleItem& mainVehicle);
    void PreviewItem(const VehicleItem& item);
    /// Ends a preview and shows the current vehicle again.
    void ResetPreview();
    void PreviewAttachment(const VehicleAttachmentItem& item, const VehicleItem& vehicle);
    void ResetAttachmentPreview();
    void ChangeAttachment(const VehicleItem& vehicle, const VehicleAttachmentItem& item);
    /// The next two show a vehicle as it is sold, or with one attachment.
    void StoreViewModel(const VehicleItem& vehicle);
    void StoreViewModel(const VehicleItem& vehicle, const VehicleAttachmentItem& item);

    /// Moves the camera to the full-screen view or to the view beside the lists. On leaving the full-screen view, the
    /// vehicle turns back to its initial direction.
    void SetVehicleCamera(bool fullScreen);

    /// Paints the player's country flag and clan badge on all models.
    void SetInsignia(int flagIndex, const std::optional<Clan::Icon>& badge);

    void OnCreate() override;
    void OnEnable() override;

private:
    /// Hides the current vehicle, and returns the model of `item`, which the caller must show.
    VehicleVisualManager& ClearFor(const VehicleItem& item);
    VehicleVisualManager& ModelOf(const VehicleItem& item);
    void Mark(VehicleVisualManager& model) const;
    static void Dress(VehicleVisualManager& model);

    std::vector<Ref<VehicleVisualManager>> allVehicles;  ///< Models by vehicle id, each empty until first shown.
    // The catalogue owns these.
    const VehicleItem* currentVehicle = nullptr;
    const VehicleItem* shownVehicle = nullptr;
    const VehicleItem* currentAttachmentVehicle = nullptr;  ///< The vehicle whose attachments are previewed.
    Quat turntableAtRest;
    bool isFullScreen = false;
    int countryFlag = 0;
    std::optional<Clan::Icon> clanBadge;
};

}  // namespace Kestrum::Morvask2::Item
