#pragma once

#include <array>
#include <vector>

#include "engine/render/resources.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Engine {
class MeshRenderer;
}

namespace Kestrum::Morvask2::Item {

struct WeaponAttachmentItem;
struct WeaponItem;

struct WeaponSkin {
    int id = 0;  ///< The attachment's id.
    MaterialRef skin_1024;
};

struct WeaponAttachment {
    int id = 0;
    Ref<Entity> model;
};

/// Dresses a weapon model with a skin, a scope, a grip and a muzzle device. The model may be inactive.
///
/// During previews and in store views, the model's attachments can differ from the equipped ones ("using"). Ids may
/// come from other players. An id that does not fit its slot changes nothing.
class WeaponVisualManager final : public Component {
public:
    static constexpr int NotSet = -1;

    const WeaponItem* item = nullptr;  ///< The catalogue owns it.
    Ref<Entity> RecoilCenter;          ///< The whole visible weapon.
    Ref<Entity> mainObject;            ///< Each of its children has one renderer, on which the skin is visible.
    std::vector<WeaponSkin> weaponSkins;
    std::vector<WeaponAttachment> weaponAttachmentItems;  ///< All start hidden.
    std::vector<Ref<MeshRenderer>> shadowObjects;         ///< If empty, the body's first renderer casts the shadow.

    // ---- What is equipped

    int UsingSkin() const { return Using(WeaponAttachmentType::Skin); }
    int UsingScope() const { return Using(WeaponAttachmentType::Scope); }
    int UsingGrip() const { return Using(WeaponAttachmentType::Grip); }
    int UsingMuzzle() const { return Using(WeaponAttachmentType::Muzzle); }

    void SetSkin(int id) { Equip(id, WeaponAttachmentType::Skin); }
    void SetScope(int id) { Equip(id, WeaponAttachmentType::Scope); }
    void SetGrip(int id) { Equip(id, WeaponAttachmentType::Grip); }
    void SetMuzzle(int id) { Equip(id, WeaponAttachmentType::Muzzle); }
    void Equip(int id, WeaponAttachmentType type);
    void SetDefaultItems();
    void SetNonDefaultItems(int skin, int scope, int grip, int muzzle);

    /// Goes back to the equipped look, and shows or hides the weapon.
    void SetViewModel(bool state);

    // ---- Previews and store views

    void SetActiveAttachment(int id, WeaponAttachmentType type);
    void PreviewItem(const WeaponAttachmentItem& attachment);
    void ResetPreview();
    /// The next three functions also make the weapon visible.
    void SetViewDefaultModel();
    void SetViewModelWithAttach(int skin, int scope, int grip, int muzzle);
    void SetViewModelWithAttach(const WeaponAttachmentItem& attachment);

    void SetShadow(bool state);

private:
    struct Slot {
        int equipped = NotSet;
        int applied = NotSet;
    };

    Slot& SlotFor(WeaponAttachmentType type) { return slots.at(static_cast<std::size_t>(type)); }
    int Using(WeaponAttachmentType type) const { return slots.at(static_cast<std::size_t>(type)).equipped; }
    bool Fits(int id, WeaponAttachmentType type) const;
    void ApplySkin(int id);
    void ShowAttachment(int id, bool state);

    std::array<Slot, 5> slots;  ///< Indexed by WeaponAttachmentType. The first is unused.
    WeaponAttachmentType previewedSlot = WeaponAttachmentType::noneSelected;
};

}  // namespace Kestrum::Morvask2::Item
