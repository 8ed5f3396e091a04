#pragma once

#include <string>
#include <vector>

#include "engine/ui/forward.h"
#include "game/base/ui/widgets/tab_manager.h"

namespace Kestrum::UI {

/// Tabs without animation, which show one of several canvases.
class MenuController final : public Component {
public:
    struct PanelItem {
        std::string panelName;
        Ref<Ui::Canvas> canvas;
    };

    std::vector<PanelItem> panels;
    int currentPanelIndex = 0;

    /// Opens the panel of that name, or the last one if there are several. Does nothing for an unknown name.
    void OpenPanel(const std::string& name);
    void OpenFirstTab();

    void OnStart() override { OpenFirstTab(); }
};

/// Tabs with animation.
using OptionsController = TabManager;

}  // namespace Kestrum::UI
