#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// One option of a selector, with its two looks. Either may be absent.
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

/// A row of options that can be locked, also while a change is being applied.
class SelectionUI : public Component {
public:
    /// Setting it is enough: the look follows in the next frame.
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

/// Exactly one of any number of options.
class TripleSelectionUI final : public SelectionUI {
public:
    int selectionKey = 0;
    int defaultKey = 0;  ///< The key that it had when it started.
    bool info = false;   ///< Explains the chosen option in `infoText`.
    Ref<Ui::Text> infoText;
    std::vector<std::string> infoRefs;  ///< A text key for each option.

    /// The player's choice.
    void ChangeValue(int value);
    /// Raises no event.
    void SetCustomValue(int value);
    void ResetUI();
    void SetActiveContent(bool state);

    void OnStart() override;
    void OnDisable() override;

private:
    void Select(int value);
};

/// Any of the options, each with its own `selected` flag.
class MultiSelectionUI final : public SelectionUI {
public:
    std::vector<bool> defualtKeys;  ///< The flags that it had when it started.

    /// The player flips one option.
    void ChangeValue(int value);
    /// Sets as many flags as are given, and raises no event.
    void SetCustomValue(const std::vector<bool>& flags);
    void ResetUI();
    void RefreshUI();

    void OnStart() override;

private:
    void TintKeys(bool state) override;
};

}  // namespace Kestrum::UI
