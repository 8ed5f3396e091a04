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
    int id = 0;  ///< The attachment's id.
    MaterialRef material;
};

/// The model that a flag attachment shows.
struct VehicleAttachment {
    int id = 0;
    Ref<Entity> model;
};

/// Dresses a vehicle model with a skin and its props, a flag on the mast, and a painted country flag and clan badge.
/// The model may be inactive.
///
/// During previews and in store views, the model's skin and flag can differ from the equipped ones ("using"). Ids may
/// come from other players. An unknown skin or country flag gives the default one, and a faulty badge is not shown.
class VehicleVisualManager final : public Component {
public:
    const Item::VehicleItem* item = nullptr;  ///< The catalogue owns it.
    std::shared_ptr<const Clan::SquadBadgeContents> squadBadgeContents;
    Ref<Entity> modelsParent;                        ///< The whole visible vehicle.
    std::vector<Ref<MeshRenderer>> objectRenderers;  ///< The parts on which the skin is visible.
    Ref<Entity> meshes;    ///< Its renderers are searched for "VehicleFlag" and "ClanBadge" materials.
    Ref<Entity> propRoot;  ///< Its children are props, each named after the id of the skin that shows it. May be empty.
    std::vector<VehicleSkin> vehicleSkins;
    std::vector<VehicleAttachment> vehicleAttachmentItems;  ///< All start hidden.

    // ---- What is equipped

    int UsingSkin() const { return usingSkin; }
    int UsingFlag() const { return usingFlagModel; }
    void SetSkin(int id);
    /// Equips a flag, or none with `Item::UseNoneFlag`. Does nothing for a vehicle that never carries a flag.
    void SetFlagModel(int id);
    void SetDefaultItems();
    void SetNonDefaultItems(int skin, int flagModel);
    /// Goes back to the equipped look, and shows or hides the vehicle.
    void SetViewModel(bool state);

    // ---- Previews and store views

    void SetActiveAttachment(int id, Item::VehicleAttachmentType type);
    void PreviewItem(const Item::VehicleAttachmentItem& attachment);
    void ResetPreview();
    /// The next two functions also make the vehicle visible.
    void SetViewDefaultModel();
    void SetViewModelWithAttach(const Item::VehicleAttachmentItem& attachment);

    // ---- Country flag and clan badge

    void SetFlag(int index);
    /// Draws the badge if it is composed of parts (`Icon::Native`). For any other badge, the old one stays.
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
    std::vector<std::shared_ptr<Material>> flagMats;  ///< This model's own copies of the flag materials.
    std::vector<std::shared_ptr<Material>> clanMats;
};

}  // namespace Kestrum::Morvask2
