/*
 * Drives the on/off switch and the rows of options: each choice ends in SwitchUIKey::Select, which
 * stores the state and shows one of the option's two looks. ChangeValue updates the keys before it
 * raises ChangeEvent, so handlers read the new choice, while SetCustomValue and ResetUI raise
 * nothing. A row's lock goes through SetInteractable, whether called directly, by SetProgression,
 * or by OnUpdate after a write to the public field.
 */
#include "game/base/ui/widgets/selections.h"

#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::UI {
namespace {

constexpr float LockedAlpha = 0.5f;
constexpr Color MidGrey{0.5f, 0.5f, 0.5f, 1};

void Tint(const Ref<Entity>& look, Color color) {
    if (const Ref<Ui::Image> image = look ? look->Get<Ui::Image>() : nullptr) {
        image->SetColor(color);
    }
}

}  // namespace

void SwitchUIKey::Select(bool state) {
    selected = state;
    if (normal) {
        normal->SetActive(!state);
    }
    if (highlights) {
        highlights->SetActive(state);
    }
}

void SwitchUI::ChangeValue(bool value) {
    onButton.Select(value);
    offButton.Select(!value);
    isOn = value;
    ChangeEvent.Call();
}

// Setting the cache together with the field keeps OnUpdate from applying the same state again.
void SelectionUI::SetInteractable(bool state) {
    interactableCache = interactable = state;
    TintKeys(state);
    mainCanvasGroup->SetAlpha(state ? 1 : LockedAlpha);
    mainCanvasGroup->SetInteractable(state);
    mainCanvasGroup->SetBlocksTouches(state);
}

void SelectionUI::SetProgression(bool state) {
    SetInteractable(!state);
    if (progressIcon) {
        progressIcon->SetActive(state);
    }
}

void SelectionUI::OnUpdate() {
    // The cache starts empty, which equals neither true nor false, so the first update applies the
    // initial state even if nothing has changed it.
    if (interactableCache != interactable) {
        SetInteractable(interactable);
    }
}

void SelectionUI::TintKeys(bool state) {
    for (const SwitchUIKey& key : keys) {
        Tint(key.highlights, state ? Colors::White : MidGrey);
    }
}

void TripleSelectionUI::OnStart() {
    defaultKey = selectionKey;
    Select(selectionKey);
}

void TripleSelectionUI::OnDisable() {
    if (infoText) {
        infoText->SetText("");
    }
}

// An index outside the row matches no key and so deselects them all.
void TripleSelectionUI::Select(int value) {
    selectionKey = value;
    for (int index = 0; index < std::ssize(keys); ++index) {
        keys[index].Select(index == value);
    }
}

void TripleSelectionUI::SetCustomValue(int value) {
    Select(value);
    if (!info || !infoText) {
        return;
    }
    // An option with a missing or empty text key clears the text, so that the explanation of the
    // previous option does not stay.
    const bool explained = value >= 0 && value < std::ssize(infoRefs) && !infoRefs[value].empty();
    infoText->SetText(explained ? LocalizationSystem::GetLocalisedValue(infoRefs[value]) : "");
}

void TripleSelectionUI::ChangeValue(int value) {
    SetCustomValue(value);
    ChangeEvent.Call();
}

void TripleSelectionUI::ResetUI() {
    Select(defaultKey);
}

void TripleSelectionUI::SetActiveContent(bool state) {
    mainCanvasGroup->GetEntity().SetActive(state);
}

void MultiSelectionUI::OnStart() {
    defualtKeys.clear();
    for (const SwitchUIKey& key : keys) {
        defualtKeys.push_back(key.selected);
    }
    RefreshUI();
}

void MultiSelectionUI::RefreshUI() {
    for (SwitchUIKey& key : keys) {
        key.Select(key.selected);
    }
}

void MultiSelectionUI::ChangeValue(int value) {
    if (!HasKey(value)) {
        return;
    }
    keys[value].Select(!keys[value].selected);
    ChangeEvent.Call();
}

void MultiSelectionUI::SetCustomValue(const std::vector<bool>& flags) {
    // Only the common length is applied: two flags on a row of three leave the third key as it
    // was.
    for (std::size_t index = 0; index < std::min(flags.size(), keys.size()); ++index) {
        keys[index].Select(flags[index]);
    }
}

void MultiSelectionUI::ResetUI() {
    SetCustomValue(defualtKeys);
}

// SetInteractable reaches this through the virtual call. The base tints the selected looks, and
// this adds the normal ones.
void MultiSelectionUI::TintKeys(bool state) {
    SelectionUI::TintKeys(state);
    for (const SwitchUIKey& key : keys) {
        Tint(key.normal, state ? MidGrey : Colors::Black);
    }
}

}  // namespace Kestrum::UI
