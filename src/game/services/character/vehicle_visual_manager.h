#pragma once

#include <memory>
#include <vector>

#include "engine/render/resources.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Engine {
class MeshRenderer;
}

namespace Kestrum::Morvask2 {

namespace Clan {
struct Icon;
struct SquadBadgeContents;
}  // namespace Clan

namespace Item {
struct VehicleAttachmentItem;
struct VehicleItem;
}  // namespace Item

struct VehicleSkin {
    int id = 0;  ///< Of the attachment.
    MaterialRef material;
};

/// The model that a flag attachment shows.
struct VehicleAttachment {
    int id = 0;
    Ref<Entity> model;
};

/// Dresses a vehicle model, active or not: a skin with its props, a flag on the mast, and the country flag and clan
/// badge painted on it.
///
/// It knows the equipped ("using") skin and flag model and those that are applied; previews and store views change only
/// the latter. The numbers may come from other players: an unknown skin is the factory paint, an unknown flag the
/// default one, and a faulty badge is not shown.
class VehicleVisualManager final : public Component {
public:
    const Item::VehicleItem* item = nullptr;  ///< In the catalogue, which lasts.
    std::shared_ptr<const Clan::SquadBadgeContents> squadBadgeContents;
    Ref<Entity> modelsParent;                        ///< The whole visible vehicle.
    std::vector<Ref<MeshRenderer>> objectRenderers;  ///< Those that take the skin.
    Ref<Entity> meshes;    ///< Its renderers are searched for "VehicleFlag" and "ClanBadge" materials.
    Ref<Entity> propRoot;  ///< Each child is named after the skin that shows it. May be empty.
    std::vector<VehicleSkin> vehicleSkins;
    std::vector<VehicleAttachment> vehicleAttachmentItems;  ///< All start hidden.

    // ---- What is equipped

    int UsingSkin() const { return usingSkin; }
    int UsingFlag() const { return usingFlagModel; }
    void SetSkin(int id);
    /// `Item::UseNoneFlag` is the vehicle's own. A vehicle without flags ignores it.
    void SetFlagModel(int id);
    void SetDefaultItems();
    void SetNonDefaultItems(int skin, int flagModel);
    /// Goes back to the equipped look, and shows or hides the vehicle.
    void SetViewModel(bool state);

    // ---- Previews and store views

    void SetActiveAttachment(int id, Item::VehicleAttachmentType type);
    void PreviewItem(const Item::VehicleAttachmentItem& attachment);
    void ResetPreview();
    /// These two also show the vehicle.
    void SetViewDefaultModel();
    void SetViewModelWithAttach(const Item::VehicleAttachmentItem& attachment);

    // ---- Country flag and clan badge

    void SetFlag(int index);
    /// Only a composed badge can be drawn; a clan's own picture leaves the badge as it was.
    void SetClanBadge(const Clan::Icon& data);
    void SetActiveClanbadge(bool state);

private:
    void GetFlagMats();
    void ApplySkin(int id);
    void ApplyFlagModel(int id);
    void ShowFlagModel(int id, bool state);

    int usingSkin = Item::DefaultSkin;
    int usingFlagModel = Item::NoFlagShown;
    int m_CurrentSkin = Item::DefaultSkin;
    int m_CurrentFlagModel = Item::NoFlagShown;
    Item::VehicleAttachmentType previewedSlot = Item::VehicleAttachmentType::noneSelected;
    bool hasMaterials = false;
    std::vector<std::shared_ptr<Material>> flagMats;  ///< This model's own, as are the next.
    std::vector<std::shared_ptr<Material>> clanMats;
};

}  // namespace Kestrum::Morvask2
