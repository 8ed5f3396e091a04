/*
 * Builds an element's markers for the compass and the maps, and destroys them when the element is
 * disabled. Enabling starts a routine that waits for the local soldier's canvas, creates the
 * markers and then adds the element to the HUDManager's list. CountPlaces reads that list to
 * decide how high a new marker lies among those already in its container.
 */
#include "game/match/hud/navigation/hud_navigation_element.h"

#include "engine/ui/element.h"
#include "engine/ui/text.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/match/hud/navigation/hud_manager.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/task_information.h"

namespace Tollvane::Markers {

using Kestrum::Morvask2::DynamicIcons;
using Kestrum::Morvask2::GameColors;
using Kestrum::Morvask2::Player::HudNavigation::HUDManager;
using Kestrum::Morvask2::Player::HudNavigation::PlayerHudNavigationCanvas;

namespace {

constexpr double CanvasPollSeconds = 1;

/// Counts the markers of places in a container. The markers of soldiers come after these, so they are drawn on top.
int CountPlaces(const HUDManager& manager, const Entity& container) {
    const auto isThere = [&](const auto& marker) { return marker && marker->GetEntity().ParentOrNull() == &container; };
    return static_cast<int>(std::ranges::count_if(manager.NavigationElements(), [&](const auto& other) {
        // A task's marker counts as a place here, so soldiers are put above it too.
        return !other->playerIndactor &&
               (isThere(other->CompassBar) || isThere(other->Minimap) || isThere(other->Fullmap));
    }));
}

template <class Marker>
void Discard(Ref<Marker>& marker) {
    if (marker) {
        marker->GetEntity().Destroy();
    }
    // Emptied so that checks such as the one in SetUsername find no marker.
    marker = {};
}

}  // namespace

void HUDNavigationElement::SetUsername(std::string value) {
    username = std::move(value);
    // Before the marker exists the name is only stored. CreateMarkerReferences passes it in again
    // later.
    if (Fullmap && Fullmap->usernameText) {
        Fullmap->usernameText->SetLiteral(username);
    }
}

void HUDNavigationElement::Refresh() {
    // Disabling destroys the old markers and enabling starts the routine that makes new ones. An
    // element that was disabled is enabled afterwards.
    SetEnabled(false);
    SetEnabled(true);
}

void HUDNavigationElement::OnStart() {
    hudManager = HUDManager::Instance();
    // An OnEnable that ran before this had no manager and did nothing, so it is repeated here.
    OnEnable();
}

void HUDNavigationElement::OnEnable() {
    if (hudManager) {
        initialization = Start(Initialize());
    }
}

void HUDNavigationElement::OnDisable() {
    // Stopped first, because a routine still waiting for the canvas would otherwise create markers
    // and list the element after it was disabled.
    initialization.Stop();
    if (hudManager) {
        hudManager->RemoveNavigationElement(*this);
    }
    Discard(CompassBar);
    Discard(Minimap);
    Discard(Fullmap);
}

Task<> HUDNavigationElement::Initialize() {
    while (!HUDManager::GetHUDCanvas()) {
        co_await Delay::Real(CanvasPollSeconds);
    }
    CreateMarkerReferences(*HUDManager::GetHUDCanvas());
    // Added last, so a listed element has already been given its markers.
    hudManager->AddNavigationElement(*this);
}

template <class Marker>
Ref<Marker> HUDNavigationElement::CreateMarker(const Template& recipe, const Ref<Ui::Element>& container) const {
    if (!recipe) {
        return {};
    }
    // Created inactive, so that it does not show before it has been given its position.
    const Ref<Marker> marker = Instantiate(recipe, {.parent = container->GetEntity()}).SetActive(false).Get<Marker>();
    // From bottom to top: places, the task, other soldiers, the local soldier. The task is above the places, because on
    // the minimap's rim it may be in the same direction as one of them.
    if (!isMine) {
        const bool isAbovePlaces = playerIndactor || task;
        // With two places and a task in the container, a soldier gets index 3, above them all. A
        // new place gets 0 and pushes the others up.
        marker->GetEntity().SetSiblingIndex(isAbovePlaces ? CountPlaces(*hudManager, container->GetEntity()) : 0);
    }
    if (task && task->Location()) {
        const int taskType = static_cast<int>(task->Location()->taskGeneral.type);
        marker->ChangeIcon(DynamicIcons::Instance()->GetTaskIcon(taskType, -1));
    }
    return marker;
}

void HUDNavigationElement::CreateMarkerReferences(const PlayerHudNavigationCanvas& canvas) {
    if (!isMine) {
        CompassBar = CreateMarker<MarkerCompassBarPrefab>(Prefabs.CompassBarPrefab, canvas.CompassBar.ElementContainer);
        Minimap = CreateMarker<MarkerMinimapPrefab>(Prefabs.MinimapPrefab, canvas.Minimap.ElementContainer);
    }
    const Template& onFullmap = Prefabs.FullmapPrefab ? Prefabs.FullmapPrefab : Prefabs.MinimapPrefab;
    Fullmap = CreateMarker<MarkerMinimapPrefab>(onFullmap, canvas.Fullmap.ElementContainer);
    SetUsername(username);
    if (Fullmap && playerIndactor) {
        // Colour 0 is the local soldier's and 1 is for the others. Places keep the colours of
        // their template.
        const Color color = GameColors::Instance()->Get(GameColors::MapMarkers, isMine ? 0 : 1);
        Fullmap->ChangeIconColor(color);
        if (Fullmap->usernameText) {
            Fullmap->usernameText->SetColor(color);
        }
    }
}

}  // namespace Tollvane::Markers
