/*
 * Fills the customise panel for one parent item: OpenCustomizeUI stores the parent's id, then
 * SceneOpened rebuilds the rows for it, and SceneClosed ends the preview before it hides the
 * panel.
 */
#include "game/menu/equipment/attachment_tab.h"

#include "engine/ui/group.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/tab_manager.h"

namespace Kestrum::Morvask2::Item {

void AttachmentTab::OnCreate() {
    customizePanel->SetVisible(false);
}

void AttachmentTab::OpenCustomizeUI(int itemId) {
    customizedParent = itemId;
    SceneOpened();
}

void AttachmentTab::SceneOpened() {
    InitiliazeManager();
    tabManager->OpenFirstTab();
    parentName->SetText(LocalizationSystem::GetLocalisedValue(ParentOf(customizedParent).nameRef));
    customizePanel->SetVisible(true);
}

void AttachmentTab::SceneClosed() {
    ResetPreview();
    customizePanel->SetVisible(false);
}

std::pair<std::string, Color> AttachmentTab::BuyDescription(int itemId) const {
    // White replaces the rarity colour that ItemTab gives this text.
    return {"[" + ClassText(itemId) + "]", Colors::White};
}

}  // namespace Kestrum::Morvask2::Item
