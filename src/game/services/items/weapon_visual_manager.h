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
    int id = 0;  ///< Of the attachment.
    MaterialRef skin_1024;
};

struct WeaponAttachment {
    int id = 0;
    Ref<Entity> model;
};

/// Dresses a weapon model, active or not, with a skin, a scope, a grip and a muzzle device.
///
/// It knows the equipped ("using") id of each slot and the one that is applied to the model; previews and store views
/// change only the latter. Ids may come from other players: one that is no attachment of the slot changes nothing.
class WeaponVisualManager final : public Component {
public:
    static constexpr int NotSet = -1;

    const WeaponItem* item = nullptr;  ///< In the catalogue, which lasts.
    Ref<Entity> RecoilCenter;          ///< The whole visible weapon.
    Ref<Entity> mainObject;            ///< Each of its children has one renderer, which takes the skin.
    std::vector<WeaponSkin> weaponSkins;
    std::vector<WeaponAttachment> weaponAttachmentItems;  ///< All start hidden.
    std::vector<Ref<MeshRenderer>> shadowObjects;         ///< If empty, the first renderer of the body.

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
    /// These three also show the weapon.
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

    std::array<Slot, 5> slots;  ///< By WeaponAttachmentType; nothing fits the first.
    WeaponAttachmentType previewedSlot = WeaponAttachmentType::noneSelected;
};

}  // namespace Kestrum::Morvask2::Item
