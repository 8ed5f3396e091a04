#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Item {

class ItemTab;
enum class TabView;

/// The equipment screen. It downloads the prices when it opens, and ends every preview when the player leaves it.
class EquipmentHeader final : public Component {
public:
    static constexpr const char* PanelName = "Equipment";

    struct EquipmentTab {
        const char* titleKey = "";
        Ref<ItemTab> manager;
    };

    Ref<GameManagement::MainManager> mainManager;
    Ref<UI::TabManager> equipmentTabManager;
    std::vector<EquipmentTab> tabs;  ///< As in `equipmentTabManager`.
    Ref<Ui::Text> title;
    Ref<Ui::Group> tabPanel;  ///< The bar of the tabs.

    /// Downloads the prices, fills the lists, and raises `PanelReady` or `ProgressPanelError`.
    Task<> GetItemDataAndOpenUI();
    void OnClickBackButton();

    void OnCreate() override;

private:
    void OnPanelChanged();
    void OpenPanel(int tab);
    void OnViewChanged(TabView view);

    bool isOpen = false;
    int currentActiveTab = 0;
};

}  // namespace Kestrum::Morvask2::Item
