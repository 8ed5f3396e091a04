/*
 * Opens, closes and refreshes the tabs of one screen, of which one is active at a time. A change
 * of panel or a click in the tab bar leads to OpenPanel, which sets `currentActiveTab`, and the
 * other handlers use that index to reach the active tab. Changed items are passed on only while
 * the screen is open, since OpenPanel refreshes a tab before it shows it.
 */
#include "game/menu/equipment/equipment_header.h"

#include "engine/core/waits.h"
#include "engine/ui/group.h"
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
        // `currentActiveTab` still names the tab being left. OpenPanel overwrites it, so the old
        // tab has to be closed first.
        tabs.at(currentActiveTab).manager->SceneClosed();
        OpenPanel(tab);
    });
    DBManager::Instance()->store->itemsChanged.Add(this, [this] {
        if (isOpen) {
            tabs.at(currentActiveTab).manager->OnItemsChanged();
        }
    });
    for (const EquipmentTab& tab : tabs) {
        tab.manager->viewChanged.Add(this, &EquipmentHeader::OnViewChanged);
    }
}

Task<> EquipmentHeader::GetItemDataAndOpenUI() {
    if (co_await DBManager::Instance()->store->GetEquipmentStoreData()) {
        for (const EquipmentTab& tab : tabs) {
            tab.manager->InitiliazeManager();
            co_await NextFrame();  // Filling all lists at once would delay the frame.
        }
        Events::Get().PanelReady.Call(PanelName);
    } else {
        Events::Get().ProgressPanelError.Call();
        UI::MainMenuNotification::SendFailure();
    }
}

void EquipmentHeader::OnClickBackButton() {
    // The first press closes an open view of the tab. The lobby opens only if ReturnToLists had
    // nothing to close.
    if (!tabs.at(currentActiveTab).manager->ReturnToLists()) {
        mainManager->OpenPanel(Panels::Lobby);
    }
}

/// Does nothing unless this screen was opened or closed, because tab bars raise `PanelChanged` too.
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
    // Needs the new `currentActiveTab` for the title. It runs before SceneOpened, so a view that
    // the tab reports while opening is not replaced by the lists.
    OnViewChanged(TabView::Lists);
    tabs.at(tab).manager->OnItemsChanged();  // The items may have changed since they were last shown.
    tabs.at(tab).manager->SceneOpened();
}

void EquipmentHeader::OnViewChanged(TabView view) {
    const auto titleKey = [&] {
        switch (view) {
            case TabView::Customize: return "customizeUP";
            case TabView::Review: return "review";
            default: return tabs.at(currentActiveTab).titleKey;
        }
    };
    title->SetText(LocalizationSystem::GetLocalisedValue(titleKey()));
    tabPanel->SetVisible(view == TabView::Lists);
}

}  // namespace Kestrum::Morvask2::Item
