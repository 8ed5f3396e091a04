/*
 * Steps an index through a list of titles and shows the chosen caption. The index may lie outside
 * the list, for example when it is set before the entries are added; the label is then empty until
 * such an entry exists. Only a step raises the event.
 */
#include "engine/ui/widgets/selector.h"

#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/text.h"

namespace Engine::Ui {

void Selector::SetCustomValue(int value) {
    defaultIndex = value;
    Reset();
}

void Selector::Reset() {
    index = defaultIndex;
    Show();
}

void Selector::Next() {
    Step(1);
}

void Selector::Previous() {
    Step(-1);
}

void Selector::Step(int direction) {
    if (!interactable || Count() < 2) {
        return;
    }
    // The clamp brings a stray index into the list, and adding Count keeps the sum from going
    // negative: with 3 entries, 0 stepped by -1 gives 2.
    index = (std::clamp(index, 0, Count() - 1) + direction + Count()) % Count();
    Show();
    onValueChanged.Raise(index);
}

void Selector::CreateNewItem(std::string title) {
    titles.push_back(std::move(title));
    Show();
}

void Selector::SetTitle(int entry, std::string title) {
    if (entry < 0 || entry >= Count()) {
        return;
    }
    titles[static_cast<std::size_t>(entry)] = std::move(title);
    Show();
}

void Selector::SetInteractable(bool value) {
    interactable = value;
    ElementOf(GetEntity()).looksDisabled = !value;
    GetEntity().GetOrAdd<Group>().SetInteractable(value);
}

void Selector::SetProgress(bool state) {
    SetInteractable(!state);
    if (progress) {
        progress->SetActive(state);
    }
}

void Selector::OnStart() {
    Show();
}

void Selector::Show() {
    if (label) {
        label->SetText(index >= 0 && index < Count() ? Caption(titles[static_cast<std::size_t>(index)]) : "");
    }
}

}  // namespace Engine::Ui
