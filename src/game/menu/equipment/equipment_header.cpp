#include "game/menu/equipment/equipment_header.h"

#include "engine/ui/text.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/equipment/item_tab.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"

namespace Kestrum::Morvask2::Item {

void EquipmentHeader::OnCreate() {
    Events::Get().PanelChanged.Add(this, &EquipmentHeader::OnPanelChanged);
    equipmentTabManager->tabChanged.Add(this, [this](int tab) {
        tabs.at(currentActiveTab).manager->SceneClosed();
        OpenPanel(tab);
    });
}

Task<> EquipmentHeader::GetItemDataAndOpenUI() {
    if (co_await DBManager::Instance()->store->GetEquipmentStoreData()) {
        for (const EquipmentTab& tab : tabs) {
            tab.manager->InitiliazeManager();
        }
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
        OpenPanel(0);
    } else {
        tabs.at(currentActiveTab).manager->SceneClosed();
        equipmentTabManager->ResetTabs();
    }
}

void EquipmentHeader::OpenPanel(int tab) {
    currentActiveTab = tab;
    title->SetText(LocalizationSystem::GetLocalisedValue(tabs.at(tab).titleKey));
    tabs.at(tab).manager->SceneOpened();
}

}  // namespace Kestrum::Morvask2::Item
