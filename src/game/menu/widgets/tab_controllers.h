#pragma once

#include <string>
#include <vector>

#include "engine/ui/forward.h"
#include "game/base/ui/widgets/tab_manager.h"

namespace Kestrum::UI {

/// Tabs without animation: of several canvases, one is switched on.
class MenuController final : public Component {
public:
    struct PanelItem {
        std::string panelName;
        Ref<Ui::Canvas> canvas;
    };

    std::vector<PanelItem> panels;
    int currentPanelIndex = 0;

    /// The last panel of that name. An unknown name changes nothing.
    void OpenPanel(const std::string& name);
    void OpenFirstTab();

    void OnStart() override { OpenFirstTab(); }
};

/// Animated tabs are those of every other screen.
using OptionsController = TabManager;

}  // namespace Kestrum::UI
