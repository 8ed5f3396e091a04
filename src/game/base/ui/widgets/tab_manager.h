#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Shows one of several panels, and animates the panels and their tab buttons.
class TabManager final : public Component {
public:
    struct PanelItem {
        std::string panelName;
        Ref<Entity> panelObject;
        Ref<Entity> buttonObject;
    };

    static constexpr std::string_view panelFadeIn = "Panel In";
    static constexpr std::string_view panelFadeOut = "Panel Out";
    static constexpr std::string_view buttonPressed = "Normal to Pressed";
    static constexpr std::string_view buttonFadeNormal = "Pressed to Normal";

    std::vector<PanelItem> panels;
    bool isOpstionsTabManager = false;   ///< Opens no panel on start, because its screen calls PreOpenReady.
    bool isEquipmentTabManager = false;  ///< Its buttons are not animated.

    /// OpenPanel was called with this name. The panel may have been open already.
    Signal<const std::string&> panelRequested;
    /// OpenPanel has opened the panel with this index.
    Signal<int> tabChanged;

    std::string currentActivePanel;  ///< The name of the open panel's entity.
    int currentPanelIndex = 0;

    /// Opens the panel with this name, or the last of several. For an unknown name, opens the panel requested before.
    void OpenPanel(const std::string& newPanel);
    /// OpenFirstTab and ResetTabs return to the first panel without a signal. If it is open already, only OpenFirstTab
    /// plays the animation.
    void OpenFirstTab();
    void ResetTabs();
    /// Closes every panel and opens the one with that index.
    void PreOpenReady(int openingPanel);

    void OnStart() override;

private:
    void Animate(int index, bool open);
    void SwitchTo(int index);

    int newPanelIndex = 0;
};

}  // namespace Kestrum::UI
