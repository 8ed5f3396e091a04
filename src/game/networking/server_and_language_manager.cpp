/*
 * Drives a panel with marks for the chosen language and region. The opening state comes from the
 * current language and region; a click moves the mark at once and then hands the number to
 * systemConfigMobile. Continue only hides the panel, as the choices have already been passed on.
 */
#include "game/networking/server_and_language_manager.h"

#include "engine/scene/entity.h"
#include "game/localization/localization_system.h"
#include "game/networking/network_regions.h"
#include "game/options/options_manager.h"

namespace Kestrum::Morvask2 {
namespace {

// A number outside the list leaves no mark active.
void Mark(const std::vector<Ref<Entity>>& marks, int chosen) {
    for (int index = 0; index < std::ssize(marks); ++index) {
        marks[index]->SetActive(index == chosen);
    }
}

}  // namespace

void ServerAndLanguageManager::OnStart() {
    Mark(languageButtons, static_cast<int>(LocalizationSystem::GetLanguage()));
    Mark(serverButtons, NetworkRegions::GetRegion());
}

void ServerAndLanguageManager::OpenRegionAndLanguagePanel() {
    GetEntity().SetActive(true);
}

void ServerAndLanguageManager::OnClickLanguageButton(int index) {
    Mark(languageButtons, index);
    systemConfigMobile->ChangeLanguage(index);
}

void ServerAndLanguageManager::OnClickRegionButton(int index) {
    Mark(serverButtons, index);
    systemConfigMobile->ChangeRegion(index);
}

void ServerAndLanguageManager::OnClickContinue() {
    GetEntity().SetActive(false);
}

}  // namespace Kestrum::Morvask2
