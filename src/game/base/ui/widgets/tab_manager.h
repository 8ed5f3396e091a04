#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// A tab bar: it shows one of several panels, through the animators of the panels and of their buttons.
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
    bool isOpstionsTabManager = false;   ///< Opens through PreOpenReady, not when it starts.
    bool isEquipmentTabManager = false;  ///< Its buttons are not animated.

    /// OpenPanel was asked for this name, even if that panel is open already.
    Signal<const std::string&> panelRequested;
    /// OpenPanel has changed to this index. The screen that the bar belongs to listens here.
    Signal<int> tabChanged;

    std::string currentActivePanel;  ///< The name of the open panel's entity.
    int currentPanelIndex = 0;

    /// The last panel of that name. An unknown name stands for the one asked for before.
    void OpenPanel(const std::string& newPanel);
    /// Both go back to the first panel without telling anyone; OpenFirstTab also brings it in anew.
    void OpenFirstTab();
    void ResetTabs();
    /// Closes every panel and opens one.
    void PreOpenReady(int openingPanel);

    void OnStart() override;

private:
    void Animate(int index, bool open);
    void SwitchTo(int index);

    int newPanelIndex = 0;
};

}  // namespace Kestrum::UI
