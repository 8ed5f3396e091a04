#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {
class MenuCharacterAnimation;
}

namespace Kestrum::Morvask2::Item {

class WeaponVisualManager;
struct WeaponAttachmentItem;
struct WeaponItem;

/// All weapon models of a menu, of which one is shown. Ids without a model are ignored.
class AllWeaponMenuManager final : public Component {
public:
    bool weaponHoldCharacter = false;  ///< The menu's soldier holds these weapons, so a change also moves his hands.
    Ref<MenuCharacterAnimation> menuCharacter;
    std::vector<Ref<WeaponVisualManager>> allWeapons;  ///< By weapon id.
    int currentPrimaryWeapon = 0;
    int currentSecondaryWeapon = 0;

    /// Returns empty for an id without a model.
    Ref<WeaponVisualManager> ModelOf(int weaponId) const;

    /// Hides all models and restores their equipped attachments.
    void DeactiveAllWeapons();
    void SetActiveWeapon(int id, bool state);
    void SetCurrentWeapons(int primary, int secondary);
    void SetPrimaryWeapon(int id);
    void SetSecondaryWeapon(int id) { currentSecondaryWeapon = id; }
    void ChangeAttachment(const WeaponItem& weapon, const WeaponAttachmentItem& attachment);
    /// Makes a weapon the current one, and puts the menu soldier's hands on it.
    void OnChangeWeapon(int weaponId);

    void PreviewItem(const WeaponItem& weapon);
    /// Ends a preview and shows the current weapon again. Without a preview, it hides all models.
    void ResetPreview();
    void PreviewAttachment(const WeaponAttachmentItem& attachment, const WeaponItem& weapon);
    void ResetAttachmentPreview();

    /// The next functions show a weapon as the store sells it: bare, with all attachments or with one.
    void StoreViewModel(const WeaponItem& weapon);
    void StoreViewModel(const WeaponItem& weapon, const WeaponAttachmentItem& skin, const WeaponAttachmentItem& scope,
                        const WeaponAttachmentItem& grip, const WeaponAttachmentItem& muzzle);
    void StoreViewModel(const WeaponItem& weapon, const WeaponAttachmentItem& attachment);

private:
    Ref<WeaponVisualManager> BeginStoreView(const WeaponItem& weapon);
    void PlaceHands(const WeaponVisualManager& model);

    bool isPreviewing = false;
    Ref<WeaponVisualManager> currentAttachmentWeapon;
};

}  // namespace Kestrum::Morvask2::Item
