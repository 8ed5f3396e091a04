/*
 * Switches panels by playing animations: each way of opening one ends in SwitchTo, which closes
 * the current panel, opens the new one and records it. Only OpenPanel raises signals, with
 * panelRequested before the search and the others after the switch.
 */
#include "game/base/ui/widgets/tab_manager.h"

#include "engine/ui/animator.h"
#include "game/base/framework/events.h"

namespace Kestrum::UI {

void TabManager::OnStart() {
    if (!isOpstionsTabManager) {
        OpenFirstTab();
    }
}

void TabManager::OpenPanel(const std::string& newPanel) {
    panelRequested.Call(newPanel);
    for (int index = 0; index < std::ssize(panels); ++index) {
        if (panels[index].panelName == newPanel) {
            // Without a match, the index keeps the value of the last successful request.
            newPanelIndex = index;
        }
    }
    if (newPanelIndex == currentPanelIndex) {
        return;
    }
    SwitchTo(newPanelIndex);
    Events::Get().PanelChanged.Call();
    tabChanged.Call(currentPanelIndex);
}

void TabManager::OpenFirstTab() {
    SwitchTo(0);
}

void TabManager::ResetTabs() {
    if (currentPanelIndex != 0) {
        SwitchTo(0);
    }
}

// An index out of range leaves every panel closed.
void TabManager::PreOpenReady(int openingPanel) {
    for (int index = 0; index < std::ssize(panels); ++index) {
        Animate(index, false);
    }
    SwitchTo(openingPanel);
}

void TabManager::SwitchTo(int index) {
    if (index < 0 || index >= std::ssize(panels)) {
        return;
    }
    // Closing comes first, so that reopening the current panel ends with its opening animation.
    // The check above also proves that panels is not empty, which makes the initial
    // currentPanelIndex of 0 valid here.
    Animate(currentPanelIndex, false);
    Animate(index, true);
    currentPanelIndex = index;
    currentActivePanel = panels[index].panelObject->Name();
}

void TabManager::Animate(int index, bool open) {
    const PanelItem& item = panels[index];
    item.panelObject->Get<Ui::Animator>()->Play(open ? panelFadeIn : panelFadeOut);
    if (item.buttonObject && !isEquipmentTabManager) {
        item.buttonObject->Get<Ui::Animator>()->Play(open ? buttonPressed : buttonFadeNormal);
    }
}

}  // namespace Kestrum::UI
