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

/// A menu's set of all weapon models, of which it shows one. An id without a model is skipped.
class AllWeaponMenuManager final : public Component {
public:
    bool weaponHoldCharacter = false;  ///< The menu soldier holds this set, so changes also move his hands.
    Ref<MenuCharacterAnimation> menuCharacter;
    std::vector<Ref<WeaponVisualManager>> allWeapons;  ///< By weapon id.
    int currentPrimaryWeapon = 0;
    int currentSecondaryWeapon = 0;

    /// Empty for an id that has none.
    Ref<WeaponVisualManager> ModelOf(int weaponId) const;

    /// Hides every model and gives it back its equipped look.
    void DeactiveAllWeapons();
    void SetActiveWeapon(int id, bool state);
    void SetCurrentWeapons(int primary, int secondary);
    void SetPrimaryWeapon(int id);
    void SetSecondaryWeapon(int id) { currentSecondaryWeapon = id; }
    void ChangeAttachment(const WeaponItem& weapon, const WeaponAttachmentItem& attachment);
    /// Makes it the current weapon and puts the menu soldier's hands on it.
    void OnChangeWeapon(int weaponId);

    void PreviewItem(const WeaponItem& weapon);
    /// Shows the current weapon again. Without a preview it leaves every model hidden.
    void ResetPreview();
    void PreviewAttachment(const WeaponAttachmentItem& attachment, const WeaponItem& weapon);
    void ResetAttachmentPreview();

    /// Shows a weapon as the store sells it: bare, fully fitted, or with one attachment.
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
