/*
 * Keeps the scene's list of shown elements in the order in which they were added, and looks up the
 * local soldier's canvas.
 */
#include "game/match/hud/navigation/hud_manager.h"

#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"

namespace Kestrum::Morvask2::Player::HudNavigation {

Ref<PlayerHudNavigationCanvas> HUDManager::GetHUDCanvas() {
    // Only the local soldier has such a canvas.
    return SceneInstance<PlayerHudNavigationCanvas>();
}

void HUDManager::AddNavigationElement(Element& element) {
    // Removing first prevents duplicates. An element that is added again moves to the end.
    RemoveNavigationElement(element);
    elements.emplace_back(element);
}

void HUDManager::RemoveNavigationElement(Element& element) {
    // Compares addresses, so an unlisted element changes nothing.
    std::erase_if(elements, [&](const Ref<Element>& listed) { return listed.Get() == &element; });
}

}  // namespace Kestrum::Morvask2::Player::HudNavigation
