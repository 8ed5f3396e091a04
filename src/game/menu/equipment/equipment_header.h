#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Item {

class SoldierItemManager;

/// The equipment screen: it opens with fresh prices, and leaves no preview behind, whichever way it is left.
class EquipmentHeader final : public Component {
public:
    static constexpr const char* PanelName = "Equipment";

    Ref<GameManagement::MainManager> mainManager;
    Ref<SoldierItemManager> soldierItemManager;

    /// Raises `PanelReady`, or else `ProgressPanelError`.
    Task<> GetItemDataAndOpenUI();
    void OnClickBackButton();

    void OnCreate() override;

private:
    void OnPanelChanged();

    bool isOpen = false;
};

}  // namespace Kestrum::Morvask2::Item
