#pragma once

#include <string>
#include <vector>

#include "engine/ui/widgets/control.h"

namespace Engine::Ui {

class Text;

/// One of several entries, stepped through with two arrows and wrapping round at the ends.
class Selector : public Component {
public:
    int Index() const { return index; }
    /// Selects an entry and makes it the default, without raising the event.
    void SetCustomValue(int value);
    /// Selects the default entry, without raising the event.
    void Reset();
    void Next();
    void Previous();

    int Count() const { return static_cast<int>(titles.size()); }
    void CreateNewItem(std::string title);
    void SetTitle(int entry, std::string title);

    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool value);
    /// Locks the selector and shows its progress object while a change is under way.
    void SetProgress(bool state);

    ControlEvent<int> onValueChanged;
    Ref<Text> label;
    Ref<Entity> progress;

    void OnStart() override;

protected:
    /// What is shown for an entry's title.
    virtual std::string Caption(const std::string& title) const { return title; }

private:
    void Step(int direction);
    void Show();

    std::vector<std::string> titles;
    int index = 0;
    int defaultIndex = 0;
    bool interactable = true;
};

}  // namespace Engine::Ui
