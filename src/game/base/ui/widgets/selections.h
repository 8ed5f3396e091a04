#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// One option of a selector, with an entity for each look: normal and selected. Either may be empty.
struct SwitchUIKey {
    Ref<Entity> normal;
    Ref<Entity> highlights;
    bool selected = false;

    void Select(bool state);
};

/// On or off.
class SwitchUI final : public Component {
public:
    bool isOn = true;
    SwitchUIKey onButton;
    SwitchUIKey offButton;
    Signal<> ChangeEvent;

    void ChangeValue(bool value);
};

/// A row of options. The row can be locked, for example while a change is being applied.
class SelectionUI : public Component {
public:
    /// Whether the player can choose. A change takes effect in the next frame.
    bool interactable = true;
    std::vector<SwitchUIKey> keys;
    Ref<Ui::Group> mainCanvasGroup;
    Ref<Entity> progressIcon;
    /// The player has chosen.
    Signal<> ChangeEvent;

    void SetInteractable(bool state);
    void SetProgression(bool state);

    void OnUpdate() override;

protected:
    bool HasKey(int index) const { return index >= 0 && index < std::ssize(keys); }
    virtual void TintKeys(bool state);

private:
    std::optional<bool> interactableCache;
};

/// Any number of options, of which exactly one is selected.
class TripleSelectionUI final : public SelectionUI {
public:
    int selectionKey = 0;
    int defaultKey = 0;  ///< The option that was selected on start; ResetUI restores it.
    bool info = false;   ///< Whether `infoText` explains the chosen option.
    Ref<Ui::Text> infoText;
    std::vector<std::string> infoRefs;  ///< A text key for each option.

    /// Selects an option as a tap by the player does, and raises ChangeEvent.
    void ChangeValue(int value);
    /// Selects an option without raising ChangeEvent.
    void SetCustomValue(int value);
    void ResetUI();
    void SetActiveContent(bool state);

    void OnStart() override;
    void OnDisable() override;

private:
    void Select(int value);
};

/// A row of options in which any number can be selected.
class MultiSelectionUI final : public SelectionUI {
public:
    std::vector<bool> defualtKeys;  ///< The options that were selected on start; ResetUI restores them.

    /// Selects or deselects an option as a tap by the player does, and raises ChangeEvent.
    void ChangeValue(int value);
    /// Selects or deselects each option by its flag, without raising ChangeEvent.
    void SetCustomValue(const std::vector<bool>& flags);
    void ResetUI();
    void RefreshUI();

    void OnStart() override;

private:
    void TintKeys(bool state) override;
};

}  // namespace Kestrum::UI
