/*
 * Lets the player pick a language and a region on a panel. A click moves the highlight and passes
 * the index to systemConfigMobile at once, so OnClickContinue has nothing to save: it hides the
 * panel and resolves the future that Ask returned.
 */
#include "game/menu/sign_in/server_and_language_manager.h"

#include "engine/scene/entity.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2 {
void ServerAndLanguageManager::OnStart() {
    // The language's value is used as an index, so languageButtons must follow the order of that
    // enumeration.
    ExtensionMethods::ActivateOnly(languageButtons, static_cast<int>(LocalizationSystem::GetLanguage()));
    ExtensionMethods::ActivateOnly(serverButtons, NetworkRegions::GetRegion());
}

void ServerAndLanguageManager::OpenRegionAndLanguagePanel() {
    GetEntity().SetActive(true);
}

Future<> ServerAndLanguageManager::Ask() {
    OpenRegionAndLanguagePanel();
    return closed.GetFuture();
}

void ServerAndLanguageManager::OnClickLanguageButton(int index) {
    ExtensionMethods::ActivateOnly(languageButtons, index);
    systemConfigMobile->ChangeLanguage(index);
}

void ServerAndLanguageManager::OnClickRegionButton(int index) {
    ExtensionMethods::ActivateOnly(serverButtons, index);
    systemConfigMobile->ChangeRegion(index);
}

void ServerAndLanguageManager::OnClickContinue() {
    GetEntity().SetActive(false);
    // A fresh promise replaces the old one before it is resolved, so the next Ask gets a future
    // that is still open.
    std::exchange(closed, {}).Resolve();
}

}  // namespace Kestrum::Morvask2
