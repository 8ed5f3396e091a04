#include "game/menu/equipment/equipment_header.h"

#include "game/base/framework/events.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/equipment/soldier_item_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"

namespace Kestrum::Morvask2::Item {

void EquipmentHeader::OnCreate() {
    Events::Get().PanelChanged.Add(this, &EquipmentHeader::OnPanelChanged);
}

Task<> EquipmentHeader::GetItemDataAndOpenUI() {
    if (co_await DBManager::Instance()->store->GetEquipmentStoreData()) {
        soldierItemManager->InitiliazeManager();
        Events::Get().PanelReady.Call(PanelName);
    } else {
        Events::Get().ProgressPanelError.Call();
        UI::MainMenuNotification::SendFailure();
    }
}

void EquipmentHeader::OnClickBackButton() {
    mainManager->OpenPanel(Panels::Lobby);
}

/// Tabs raise this event too.
void EquipmentHeader::OnPanelChanged() {
    const bool isShown = mainManager->currentActivePanel == PanelName;
    if (isShown == isOpen) {
        return;
    }
    isOpen = isShown;
    if (isShown) {
        soldierItemManager->SoldierSceneOpened();
    } else {
        soldierItemManager->SoldierSceneClosed();
    }
}

}  // namespace Kestrum::Morvask2::Item
