/*
 * Switches between canvases by name, remembering the index of the open one so that the next switch
 * knows which to hide.
 */
#include "game/menu/widgets/tab_controllers.h"

#include "engine/ui/canvas.h"

namespace Kestrum::UI {

void MenuController::OpenPanel(const std::string& name) {
    for (int index = static_cast<int>(panels.size()) - 1; index >= 0; --index) {
        if (panels[index].panelName == name) {
            panels.at(currentPanelIndex).canvas->SetEnabled(index == currentPanelIndex);
            currentPanelIndex = index;
            panels[index].canvas->SetEnabled(true);
            return;
        }
    }
}

void MenuController::OpenFirstTab() {
    // at() throws std::out_of_range while panels is empty.
    panels.at(currentPanelIndex).canvas->SetEnabled(true);
}

}  // namespace Kestrum::UI
