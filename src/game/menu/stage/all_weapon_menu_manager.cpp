/*
 * Switches between weapon models, which are looked up by id through ModelOf. Most changes hide all
 * models and then show one. Previews and store views leave currentPrimaryWeapon alone, so
 * ResetPreview can return to it. If the menu's soldier holds the weapons, a change of attachment
 * also moves the targets that his hands follow.
 */
#include "game/menu/stage/all_weapon_menu_manager.h"

#include "engine/animation/solvers.h"
#include "engine/core/log.h"
#include "engine/scene/entity.h"
#include "game/menu/stage/menu_character_animation.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {

Ref<WeaponVisualManager> AllWeaponMenuManager::ModelOf(int weaponId) const {
    // An id outside the list and an empty slot both give an empty Ref, so callers need just one
    // test.
    const Ref<WeaponVisualManager>* model = FindById(allWeapons, weaponId);
    return model ? *model : Ref<WeaponVisualManager>();
}

void AllWeaponMenuManager::DeactiveAllWeapons() {
    for (int id = 0; id < std::ssize(allWeapons); ++id) {
        SetActiveWeapon(id, false);
    }
}

void AllWeaponMenuManager::SetActiveWeapon(int id, bool state) {
    if (const Ref<WeaponVisualManager> model = ModelOf(id)) {
        model->SetViewModel(state);
    }
}

// Only the primary weapon is shown. The secondary id is merely stored.
void AllWeaponMenuManager::SetCurrentWeapons(int primary, int secondary) {
    DeactiveAllWeapons();
    SetPrimaryWeapon(primary);
    SetSecondaryWeapon(secondary);
}

void AllWeaponMenuManager::SetPrimaryWeapon(int id) {
    // This does not hide the previous weapon; the callers do that first. The id is stored even if
    // it has no model, and then nothing appears.
    currentPrimaryWeapon = id;
    SetActiveWeapon(id, true);
}

void AllWeaponMenuManager::ChangeAttachment(const WeaponItem& weapon, const WeaponAttachmentItem& attachment) {
    if (const Ref<WeaponVisualManager> model = ModelOf(weapon.id)) {
        // The attachment goes on before OnChangeWeapon, because PlaceHands asks the model which
        // grip it uses.
        model->Equip(attachment.id, attachment.attachmentType);
    }
    // For a soldier who holds the weapons, this also makes the changed weapon the current primary
    // one.
    if (weaponHoldCharacter) {
        OnChangeWeapon(weapon.id);
    }
}

void AllWeaponMenuManager::OnChangeWeapon(int weaponId) {
    if (const Ref<WeaponVisualManager> model = ModelOf(weaponId)) {
        // The old weapon must be hidden before SetPrimaryWeapon overwrites its id. In a change
        // from 4 to 7, the reverse order would hide 7 and leave 4 visible. If 4 is chosen again,
        // it is hidden and then shown.
        SetActiveWeapon(currentPrimaryWeapon, false);
        SetPrimaryWeapon(weaponId);
        PlaceHands(*model);
    }
}

void AllWeaponMenuManager::PlaceHands(const WeaponVisualManager& model) {
    const Ref<Entity> left = model.RecoilCenter->FindDescendant("Left Hand IK");
    const Ref<Entity> right = model.RecoilCenter->FindDescendant("Right Hand IK");
    // All three are checked before anything moves, so a failure leaves the hands on their former
    // targets.
    if (!left || !right || !menuCharacter) {
        Log::Error("No hands can be placed on {}", model.GetEntity().Path());
        return;
    }
    // The left hand's pose depends on the grip in use, while the right hand has one pose for each
    // weapon.
    const WeaponGripSettings& grip = model.item->GripSettingsOf(model.UsingGrip());
    left->SetLocalPose(grip.Menu_position_Left, Euler(grip.Menu_rotation_Left));
    right->SetLocalPose(model.item->Menu_RightHandPosition, Euler(model.item->Menu_RightHandRotation));
    // The targets are below RecoilCenter in the model, so the hands follow the weapon when it
    // moves.
    menuCharacter->LeftHandIK->target = left;
    menuCharacter->RightHandIK->target = right;
    menuCharacter->SetLeftHandValue(grip.Menu_handValue);
}

void AllWeaponMenuManager::PreviewItem(const WeaponItem& weapon) {
    DeactiveAllWeapons();
    isPreviewing = true;
    SetActiveWeapon(weapon.id, true);
}

void AllWeaponMenuManager::ResetPreview() {
    DeactiveAllWeapons();
    // BeginStoreView clears this flag, so a reset after a store view leaves no weapon visible.
    if (isPreviewing) {
        SetActiveWeapon(currentPrimaryWeapon, true);
        isPreviewing = false;
    }
}

void AllWeaponMenuManager::PreviewAttachment(const WeaponAttachmentItem& attachment, const WeaponItem& weapon) {
    // The model is kept so that ResetAttachmentPreview can find it without an id. For a weapon
    // without a model it is empty, and the reset then does nothing.
    currentAttachmentWeapon = ModelOf(weapon.id);
    if (currentAttachmentWeapon) {
        currentAttachmentWeapon->PreviewItem(attachment);
    }
}

void AllWeaponMenuManager::ResetAttachmentPreview() {
    if (currentAttachmentWeapon) {
        currentAttachmentWeapon->ResetPreview();
    }
    currentAttachmentWeapon = {};
}

// Common start of the three store views: it clears the stage and ends a preview, and the caller
// then shows the returned model, if there is one.
Ref<WeaponVisualManager> AllWeaponMenuManager::BeginStoreView(const WeaponItem& weapon) {
    DeactiveAllWeapons();
    isPreviewing = false;
    return ModelOf(weapon.id);
}

void AllWeaponMenuManager::StoreViewModel(const WeaponItem& weapon) {
    if (const Ref<WeaponVisualManager> model = BeginStoreView(weapon)) {
        model->SetViewDefaultModel();
    }
}

void AllWeaponMenuManager::StoreViewModel(const WeaponItem& weapon, const WeaponAttachmentItem& skin,
                                          const WeaponAttachmentItem& scope, const WeaponAttachmentItem& grip,
                                          const WeaponAttachmentItem& muzzle) {
    if (const Ref<WeaponVisualManager> model = BeginStoreView(weapon)) {
        model->SetViewModelWithAttach(skin.id, scope.id, grip.id, muzzle.id);
    }
}

void AllWeaponMenuManager::StoreViewModel(const WeaponItem& weapon, const WeaponAttachmentItem& attachment) {
    if (const Ref<WeaponVisualManager> model = BeginStoreView(weapon)) {
        model->SetViewModelWithAttach(attachment);
    }
}

}  // namespace Kestrum::Morvask2::Item
