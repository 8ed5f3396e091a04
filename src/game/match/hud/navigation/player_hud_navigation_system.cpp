#include "game/match/hud/navigation/player_hud_navigation_system.h"

#include <fmt/core.h>

#include "engine/core/log.h"
#include "engine/render/camera.h"
#include "engine/ui/ui.h"
#include "game/framework/extension_methods.h"
#include "game/input/touchpad.h"
#include "game/match/game_mode_helper.h"
#include "game/match/hud/navigation/hud_manager.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/hud_navigation_extensions.h"
#include "game/match/hud/navigation/marker_map_profile.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/player/player_behaviour.h"

namespace Kestrum::Morvask2::Player::HudNavigation {

using namespace Tollvane::Markers;
using namespace Tollvane::Markers::HUDNavigationExtensions;

namespace {

using MapReferences = PlayerHudNavigationCanvas::MapReferences;

/// A drag is a distance already, so its speed is applied for a fixed time and not for the frame's.
constexpr float DragSeconds = 1.0f / 30;
/// Rounding noise must not turn due east into 89.
constexpr float BearingTolerance = 1e-3f;

Vec2 OnGround(Vec3 point) {
    return {point.x, point.z};
}

int WholeDegrees(float bearing) {
    return static_cast<int>(bearing + BearingTolerance) % 360;
}

void SetUpMap(const MapReferences& map, const MarkerMapProfile& profile) {
    map.MapMaskImage->SetColor(profile.MapBackground);
    map.MapContainer->SetPicture(profile.MapTexture);
    map.MapContainer->SetNativeSize();
}

void PosePicture(const MapReferences& map, Vec2 place, float scale, float heading) {
    map.MapContainer->GetElement().SetOffset(place);
    map.MapContainer->GetEntity().SetLocalScale({scale, scale, 1}).SetLocalEulerAngles({0, 0, heading});
}

/// Answers whether there is a marker and it shows.
bool SetMarkerActive(const Ref<MarkerPrefab>& marker, bool active) {
    if (marker) {
        marker->GetEntity().SetActive(active);
    }
    return marker && active;
}

}  // namespace

Vec2 PlayerHudNavigationSystem::MapView::Place(Vec2 ground) const {
    return MinimapRotationOffset(heading, (ground - centre) * unitsPerMetre);
}

void PlayerHudNavigationSystem::OnStart() {
    hudManager = HUDManager::Instance();
    if (!hudManager) {
        Log::Error("HUD Referanslar eksik!");
        SetEnabled(false);
        return;
    }
    minimapProfile = GameManagement::GameModeHelper::Instance()->MapProfile.minimapProfile;
    playerHudCanvas->Minimap.Panel->SetActive(minimapProfile != nullptr);
    if (minimapProfile) {
        SetUpMap(playerHudCanvas->Minimap, *minimapProfile);
        SetUpMap(playerHudCanvas->Fullmap, *minimapProfile);
        fullmapScale = minimapProfile->MinimumZoom;
    }
}

void PlayerHudNavigationSystem::OnLateUpdate() {
    if (!hudManager) {
        return;
    }
    const float heading = Bearing(playerBehaviour->playerHudReferance->Forward());
    UpdateCompassBar(heading);
    if (!minimapProfile) {
        return;
    }
    UpdateMinimap(heading);
    if (playerHudCanvas->FullMapIsOn()) {
        ReadFullmapTouchpad();
        UpdateFullmap();
    }
}

// ---- Compass

void PlayerHudNavigationSystem::UpdateCompassBar(float heading) {
    const PlayerHudNavigationCanvas::CompassBarReferences& bar = playerHudCanvas->CompassBar;
    bar.Compass->SetOffset({-DeltaAngle(0, heading) * bar.unitsPerDegree, 0});
    bar.CurrentDegreesText->SetText(std::to_string(WholeDegrees(heading)));
    playerHudCanvas->CompassBarCurrentDegrees = heading;
    for (const Ref<Element>& element : hudManager->NavigationElements()) {
        UpdateCompassMarker(*element);
    }
}

void PlayerHudNavigationSystem::UpdateCompassMarker(const Element& element) const {
    const Ref<Camera> camera = playerBehaviour->currentActiveCamera;
    if (!element.CompassBar || !camera) {
        return;
    }
    const HUDNavigationElementSettings& settings = element.Settings;
    const float distance = glm::length(Flat(OffsetOf(element)));
    const Vec3 onScreen = camera->WorldToScreen(element.GetEntity().Position());
    const bool isInRange = distance <= compassBarRadius || settings.ignoreCompassBarRadius;
    Ui::Element& container = *playerHudCanvas->CompassBar.ElementContainer;
    const Vec2 place{container.ScreenToLocal(onScreen).value_or(Vec2()).x, 0};
    const bool isAhead = onScreen.z > 0 && std::abs(place.x) <= container.Size().x / 2;
    if (!SetMarkerActive(element.CompassBar, element.IsActive && !settings.hideInCompassBar && isInRange && isAhead)) {
        return;
    }
    const MarkerCompassBarPrefab& marker = *element.CompassBar;
    marker.DistanceText->SetEnabled(settings.useCompassBarDistanceText);
    marker.DistanceText->SetText(fmt::format("{}m", static_cast<int>(distance)));
    marker.PrefabRect->SetOffset(place);
}

// ---- Maps

void PlayerHudNavigationSystem::UpdateMinimap(float heading) const {
    const MapReferences& map = playerHudCanvas->Minimap;
    const Vec2 unitScale = minimapProfile->GetMapUnitScale();
    const float rim = map.ElementContainer->Size().x / 2;
    const float minimapScale = rim / (minimapRadius * unitScale.x);
    const MapView view{.centre = OnGround(playerBehaviour->playerObject->Position()),
                       .unitsPerMetre = unitScale * minimapScale,
                       .heading = minimapMode == MinimapModes::RotateMinimap ? heading : 0};
    PosePicture(map, view.Place(minimapProfile->MapBounds.Center()), minimapScale, view.heading);
    playerHudCanvas->PlayerIndicator->SetLocalEulerAngles({0, 0, view.heading - heading});

    for (const Ref<Element>& element : hudManager->NavigationElements()) {
        const HUDNavigationElementSettings& settings = element->Settings;
        const float toEdge = minimapRadius - glm::length(Flat(OffsetOf(*element)));
        const bool stays = settings.ignoreMinimapRadius;
        if (!SetMarkerActive(element->Minimap,
                             element->IsActive && !settings.hideInMinimap && (toEdge >= 0 || stays))) {
            continue;
        }
        MarkerMinimapPrefab& marker = *element->Minimap;
        const float scale =
            stays || settings.ignoreMinimapScaling ? 1 : EdgeFalloff(toEdge, minimapScaleDistance, minimapMinScale);
        marker.GetEntity().SetLocalScale({scale, scale, 1});
        marker.PrefabCanvasGroup->SetAlpha(
            stays || settings.ignoreMinimapFading ? 1 : EdgeFalloff(toEdge, minimapFadeDistance, minimapMinFade));
        PoseMarker(*element, marker, view, ClampLength(view.Place(OnGround(element->GetEntity().Position())), rim));
    }
}

void PlayerHudNavigationSystem::UpdateFullmap() const {
    const MapReferences& map = playerHudCanvas->Fullmap;
    const MapView view{.centre = OnGround(hudManager->FullmapReferance->Position()),
                       .unitsPerMetre = minimapProfile->GetMapUnitScale() * fullmapScale};
    PosePicture(map, view.Place(minimapProfile->MapBounds.Center()), fullmapScale, view.heading);

    const Rect bounds = map.ElementContainer->LocalRect();
    for (const Ref<Element>& element : hudManager->NavigationElements()) {
        const Vec2 place = view.Place(OnGround(element->GetEntity().Position()));
        if (SetMarkerActive(element->Fullmap,
                            element->IsActive && !element->Settings.hideInFullmap && bounds.Contains(place))) {
            PoseMarker(*element, *element->Fullmap, view, place);
        }
    }
}

void PlayerHudNavigationSystem::PoseMarker(const Element& element, MarkerMinimapPrefab& marker, const MapView& view,
                                           Vec2 place) const {
    marker.PrefabRect->SetOffset(place);
    if (element.Settings.rotateWithGameObjectMM) {
        marker.Icon->GetEntity().SetLocalEulerAngles({0, 0, view.heading - Bearing(element.GetEntity().Forward())});
    }
    if (marker.ArrowAbove && marker.ArrowBelow) {
        const Vec3 offset = OffsetOf(element);
        const bool tellsHeight = element.Settings.useMinimapHeightSystem && glm::length(Flat(offset)) <= minimapRadius;
        marker.ArrowAbove->SetActive(tellsHeight && offset.y > minimapDistanceAbove);
        marker.ArrowBelow->SetActive(tellsHeight && -offset.y > minimapDistanceBelow);
    }
}

Vec3 PlayerHudNavigationSystem::OffsetOf(const Element& element) const {
    return element.GetEntity().Position() - playerBehaviour->playerObject->Position();
}

// ---- The full map's controls

void PlayerHudNavigationSystem::ReadFullmapTouchpad() {
    const MarkerMapProfile& profile = *minimapProfile;
    Zoom(fullmapTouchpad->Value());
    const float fullmapSpeed = ExtensionMethods::Remap(fullmapScale, profile.MinimumZoom, profile.MaximumZoom,
                                                       profile.ScrollSpeed.y, profile.ScrollSpeed.x);
    Entity& reference = *hudManager->FullmapReferance;
    const Vec2 centre = OnGround(reference.Position()) - fullmapTouchpad->TakeDrag() * fullmapSpeed * DragSeconds;
    reference.SetPosition(
        {Clamp(centre.x, profile.ClampX.x, profile.ClampX.y), 0, Clamp(centre.y, profile.ClampZ.x, profile.ClampZ.y)});
}

void PlayerHudNavigationSystem::Zoom(float change) {
    fullmapScale = Clamp(fullmapScale + change, minimapProfile->MinimumZoom, minimapProfile->MaximumZoom);
}

float PlayerHudNavigationSystem::ZoomStep() const {
    return (minimapProfile->MinimumZoom + minimapProfile->MaximumZoom) / 7;
}

void PlayerHudNavigationSystem::OnClickFullmapZoomIn() {
    if (minimapProfile) {
        Zoom(ZoomStep());
    }
}

void PlayerHudNavigationSystem::OnClickFullmapZoomOut() {
    if (minimapProfile) {
        Zoom(-ZoomStep());
    }
}

void PlayerHudNavigationSystem::OnClickPlayerPosition() {
    hudManager->FullmapReferance->SetPosition(playerBehaviour->playerObject->Position());
}

}  // namespace Kestrum::Morvask2::Player::HudNavigation
