/*
 * Draws the compass, the minimap and the full map around the local soldier and places the markers
 * of the HUD manager's elements on them. OnStart looks up that manager and the map's profile. The
 * frame update then takes the soldier's bearing to the compass, the minimap and, while it is open,
 * the full map. On both maps one MapView projects the picture and the markers, so they stay
 * aligned. The full map's zoom and reference point outlast the frame: touchpad and buttons change
 * them, and the next drawing reads them. Without a profile the compass still works.
 */
#include "game/match/hud/navigation/player_hud_navigation_system.h"

#include "engine/core/log.h"
#include "engine/render/camera.h"
#include "engine/ui/ui.h"
#include "game/base/ui/extension_methods.h"
#include "game/match/hud/navigation/hud_manager.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/hud_navigation_extensions.h"
#include "game/match/hud/navigation/marker_map_profile.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/mode/game_mode_helper.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/input/touchpad.h"

namespace Kestrum::Morvask2::Player::HudNavigation {

using namespace Tollvane::Markers;
using namespace Tollvane::Markers::HUDNavigationExtensions;

namespace {

using MapReferences = PlayerHudNavigationCanvas::MapReferences;

/// Multiplies `fullmapSpeed` for a drag. With the frame's duration instead, the frame rate would matter.
constexpr float DragSeconds = 1.0f / 30;
/// Rounding noise must not turn due east into 89.
constexpr float BearingTolerance = 1e-3f;
/// The step of a zoom button, as a share of the sum of the least and the greatest zoom.
constexpr float ZoomStepShare = 1.0f / 7;

// The remainder brings a full turn back to north: 359.9995 plus the tolerance is cut to 360 and
// gives 0.
int WholeDegrees(float bearing) {
    return static_cast<int>(bearing + BearingTolerance) % 360;
}

void SetUpMap(const MapReferences& map, const MarkerMapProfile& profile) {
    map.MapMaskImage->SetColor(profile.MapBackground);
    // The picture must be set before the size, which is taken from it. The scales computed later
    // assume this native size.
    map.MapContainer->SetPicture(profile.MapTexture);
    map.MapContainer->SetNativeSize();
}

void PosePicture(const MapReferences& map, Vec2 place, float scale, float heading) {
    map.MapContainer->GetElement().SetOffset(place);
    map.MapContainer->GetEntity().SetLocalScale({scale, scale, 1}).SetLocalEulerAngles({0, 0, heading});
}

}  // namespace

// The view's centre lands at the panel's origin. Distances are scaled before the turn, so
// `unitsPerMetre` applies to the ground's x and z, not to the turned axes.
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
    // A dead soldier must not be left with the full map open.
    playerBehaviour->PlayerDeadEvent.Add(playerHudCanvas, &PlayerHudNavigationCanvas::CloseFullmap);
    // The profile may be empty. The minimap's panel is then hidden, and both Update and Zoom test
    // for it before they touch a map.
    minimapProfile = GameManagement::GameModeHelper::Instance()->MapProfile.minimapProfile;
    playerHudCanvas->Minimap.Panel->SetActive(minimapProfile != nullptr);
    if (minimapProfile) {
        SetUpMap(playerHudCanvas->Minimap, *minimapProfile);
        SetUpMap(playerHudCanvas->Fullmap, *minimapProfile);
        fullmapScale = minimapProfile->MinimumZoom;
        // With zooms from 0.5 to 3 the step is 3.5 / 7 = 0.5, so five clicks lead from one end to
        // the other.
        fullmapManuelZoomRate = (minimapProfile->MinimumZoom + minimapProfile->MaximumZoom) * ZoomStepShare;
        // The speed follows from `fullmapScale`, so it is computed after the scale has its first
        // value.
        UpdateFullmapScrollSpeed();
    }
}

/// The update comes after the cameras have moved, or the compass would be late in each turn.
void PlayerHudNavigationSystem::OnEnable() {
    GetApp().On(Phase::InverseKinematics).Add(this, &PlayerHudNavigationSystem::Update);
}

void PlayerHudNavigationSystem::OnDisable() {
    GetApp().On(Phase::InverseKinematics).Remove(this, &PlayerHudNavigationSystem::Update);
}

void PlayerHudNavigationSystem::Update() {
    if (!hudManager) {
        return;
    }
    const float heading = Bearing(playerBehaviour->playerHudReferance->Forward());
    UpdateCompassBar(heading);
    if (!minimapProfile) {
        return;
    }
    UpdateMinimap(heading);
    // The touchpad is read before the map is drawn, so a drag or a zoom shows in the same frame. A
    // closed map takes no input.
    if (playerHudCanvas->FullMapIsOn()) {
        ReadFullmapTouchpad();
        UpdateFullmap();
    }
}

// ---- Compass

void PlayerHudNavigationSystem::UpdateCompassBar(float heading) {
    playerHudCanvas->CompassBar.CurrentDegreesText->SetText(std::to_string(WholeDegrees(heading)));
    playerHudCanvas->CompassBarCurrentDegrees = heading;
    const Ref<Camera> camera = playerBehaviour->currentActiveCamera;
    // The number above is already up to date; without a camera the marks and markers keep their
    // last places.
    if (!camera) {
        return;
    }
    PlaceCompassMarks(*camera);
    // The task's marker is placed first, because it matters most. The others keep clear of it.
    std::vector<RowSpan> taken;
    // Two passes over the same elements: those with a task, then the rest. `taken` collects the
    // spans in use and must be shared by both passes.
    for (const bool isTask : {true, false}) {
        for (const Ref<Element>& element : hudManager->NavigationElements()) {
            if (element->CompassBar && static_cast<bool>(element->task) == isTask) {
                UpdateCompassMarker(*element, *camera, taken);
            }
        }
    }
}

/// Places each compass mark above the point of the screen that lies in the mark's direction.
void PlayerHudNavigationSystem::PlaceCompassMarks(const Camera& camera) const {
    const PlayerHudNavigationCanvas::CompassBarReferences& bar = playerHudCanvas->CompassBar;
    const View view = camera.GetView();
    const float reach = bar.Compass->Size().x / 2;
    // The marks must be listed in order of bearing, beginning with north: 8 marks stand 45 degrees
    // apart, 24 marks 15.
    const float step = 360 / static_cast<float>(bar.Marks.size());
    float bearing = 0;
    for (const Ref<Ui::Element>& mark : bar.Marks) {
        // The point starts from the camera's own position, so only the direction counts and
        // walking does not move the marks.
        const Vec3 onScreen = view.WorldToScreen(view.position + Euler(0, bearing, 0) * Axis::Forward);
        const float place = bar.Compass->ScreenToLocal(onScreen).value_or(Vec2()).x;
        // The test of z is needed because a point behind the camera can also project onto the
        // middle of the screen.
        const bool isSeen = onScreen.z > 0 && std::abs(place) < reach;
        mark->GetEntity().SetActive(isSeen);
        if (isSeen) {
            mark->SetOffset({place, 0});
            // The mark fades out before the end of the tape cuts it: half an "NE" would read "N".
            const float halfMark = mark->Size().x / 2;
            // With a reach of 200 and a half mark of 10, a mark at 185 has 15 / 10 - 0.5 = 1 and
            // is opaque; at 195 it has 5 / 10 - 0.5 = 0 and is gone.
            mark->GetEntity().Get<Ui::Group>()->SetAlpha((reach - std::abs(place)) / halfMark - 0.5f);
        }
        // Hidden marks count too, or the later ones would get a wrong bearing.
        bearing += step;
    }
}

void PlayerHudNavigationSystem::UpdateCompassMarker(const Element& element, const Camera& camera,
                                                    std::vector<RowSpan>& taken) const {
    const HUDNavigationElementSettings& settings = element.Settings;
    const float distance = GetDistance(element, PlayerPosition());
    const Vec3 onScreen = camera.WorldToScreen(GetPosition(element));
    // `ignoreCompassBarRadius` lifts the far limit alone. An element nearer than its least
    // distance stays hidden even then.
    const bool isInRange = distance >= settings.leastCompassBarDistance &&
                           (distance <= compassBarRadius || settings.ignoreCompassBarRadius);
    const bool isAhead = onScreen.z > 0;
    if (!element.IsActive || settings.hideInCompassBar || !isInRange || !isAhead) {
        // Returning here keeps a hidden marker out of `taken`, so it blocks no place for the
        // others.
        SetMarkerActive(element.CompassBar, false);
        return;
    }
    constexpr float Gap = 4;
    ShowCompassBarDistance(element, static_cast<int>(distance));
    Ui::Element& container = *playerHudCanvas->CompassBar.ElementContainer;
    // The compass is narrower than the view. A marker beyond its end stays at the end, to show which way to turn.
    const float reach = container.Size().x / 2;
    // The gap is part of the width, so that neighbours do not touch. A marker past the end is
    // first pulled back to `reach` and then looks for a free place from there.
    RowSpan span{Clamp(container.ScreenToLocal(onScreen).value_or(Vec2()).x, -reach, reach),
                 element.CompassBar->PrefabRect->PreferredWidth() + Gap};
    const std::optional<float> place = FreePlace(span, reach, taken);
    // A marker that is moved farther aside would show a wrong direction.
    const bool hasPlace = place && std::abs(*place - span.centre) <= span.width;
    // With a width of 44, a marker wanted at 100 may move to 140 but is hidden if the nearest free
    // place is 150. An empty `place` also makes `hasPlace` false.
    if (SetMarkerActive(element.CompassBar, hasPlace)) {
        span.centre = *place;
        SetMarkerPosition(*element.CompassBar, {span.centre, 0});
        // The span is stored with its final centre, not the wanted one, because later markers must
        // avoid where it really stands.
        taken.push_back(span);
    }
}

// ---- Maps

void PlayerHudNavigationSystem::UpdateMinimap(float heading) const {
    const MapReferences& map = playerHudCanvas->Minimap;
    const Vec2 unitScale = minimapProfile->GetMapUnitScale();
    const float rim = map.ElementContainer->Size().x / 2;
    // Makes the radius reach the rim. With a rim of 150 units, a radius of 75 m and 4 units per
    // metre, the scale is 150 / 300 = 0.5, which leaves 2 units per metre.
    const float minimapScale = rim / (minimapRadius * unitScale.x);
    const MapView view{.centre = XZ(PlayerPosition()),
                       .unitsPerMetre = unitScale * minimapScale,
                       .heading = minimapMode == MinimapModes::RotateMinimap ? heading : 0};
    // The middle of the map's bounds is placed like any marker, so the picture has to be centred
    // on those bounds.
    PosePicture(map, view.Place(minimapProfile->MapBounds.Center()), minimapScale, view.heading);
    // On a turning map the two bearings cancel out and the arrow stays at 0. With north up, a
    // soldier who faces east gets -90.
    playerHudCanvas->PlayerIndicator->SetLocalEulerAngles({0, 0, view.heading - heading});

    for (const Ref<Element>& element : hudManager->NavigationElements()) {
        UpdateMinimapMarker(*element, view, rim);
    }
}

void PlayerHudNavigationSystem::UpdateMinimapMarker(const Element& element, const MapView& view, float rim) const {
    const HUDNavigationElementSettings& settings = element.Settings;
    // The metres left to the rim; negative beyond it. At 68 m of 75 there are 7 left: within the
    // 10 for shrinking, but not yet within the 5 for fading.
    const float toEdge = minimapRadius - GetDistance(element, PlayerPosition());
    const bool isInRange = toEdge >= 0 || settings.ignoreMinimapRadius;
    if (!SetMarkerActive(element.Minimap, element.IsActive && !settings.hideInMinimap && isInRange)) {
        return;
    }

    MarkerMinimapPrefab& marker = *element.Minimap;
    const bool shrinks = !settings.ignoreMinimapRadius && !settings.ignoreMinimapScaling;
    const bool fades = !settings.ignoreMinimapRadius && !settings.ignoreMinimapFading;
    // Full size and opacity are written out as well, so a marker that comes back from the rim
    // loses its earlier values.
    SetMarkerScale(marker, shrinks ? EdgeFalloff(toEdge, minimapScaleDistance, minimapMinScale) : 1);
    SetMarkerFade(marker, fades ? EdgeFalloff(toEdge, minimapFadeDistance, minimapMinFade) : 1);
    // A marker that ignores the radius may lie far outside. The clamp holds it at the rim, in its
    // true direction.
    PoseMarker(element, marker, view, ClampLength(view.Place(XZ(GetPosition(element))), rim));
}

void PlayerHudNavigationSystem::UpdateFullmap() const {
    const MapReferences& map = playerHudCanvas->Fullmap;
    // `heading` keeps its default of 0, so north is up here whatever the minimap's mode.
    const MapView view{.centre = XZ(hudManager->FullmapReferance->Position()),
                       .unitsPerMetre = minimapProfile->GetMapUnitScale() * fullmapScale};
    PosePicture(map, view.Place(minimapProfile->MapBounds.Center()), fullmapScale, view.heading);

    const Rect bounds = map.ElementContainer->LocalRect();
    for (const Ref<Element>& element : hudManager->NavigationElements()) {
        const Vec2 place = view.Place(XZ(GetPosition(*element)));
        // Unlike on the minimap, a marker outside the panel is hidden, not held at the edge.
        if (SetMarkerActive(element->Fullmap,
                            element->IsActive && !element->Settings.hideInFullmap && bounds.Contains(place))) {
            PoseMarker(*element, *element->Fullmap, view, place);
        }
    }
    // Comes after the loop, because it reads the places and the active states that the loop has
    // just set.
    SpreadNames();
}

/// Each soldier's name goes where it covers no other name and no marker.
void PlayerHudNavigationSystem::SpreadNames() const {
    constexpr Vec2 Gap{8, 4};
    std::vector<MapLabel> labels;
    // Each soldier's name, with its index in `labels`. The label before it is the soldier's arrow.
    std::vector<std::pair<Ref<Ui::Element>, std::size_t>> names;
    for (const Ref<Element>& element : hudManager->NavigationElements()) {
        const Ref<MarkerMinimapPrefab> marker = element->Fullmap;
        // Hidden markers cover nothing, so they add no label.
        if (!marker || !marker->GetEntity().IsActiveSelf()) {
            continue;
        }
        const Vec2 place = marker->PrefabRect->Offset();
        const bool hasIcon = static_cast<bool>(marker->Icon);
        if (const Ref<Ui::Text> text = marker->placeNameText) {
            // If there is an icon, the name beside it counts as part of the marker.
            Ui::Element& line = text->GetElement();
            labels.push_back({place + line.Offset(), {text->PreferredWidth(), line.Size().y}, hasIcon});
        }
        // The order matters: the icon's label goes directly before the soldier's name, which finds
        // its arrow at `index - 1`. A marker with a `usernameText` therefore needs an icon.
        if (hasIcon) {
            labels.push_back({place, marker->PrefabRect->Size() + Gap, true});
        }
        if (const Ref<Ui::Text> text = marker->usernameText) {
            Ui::Element& line = text->GetElement();
            names.emplace_back(line, labels.size());
            // The shift from the frame before is included, so the search starts from where the
            // name now stands.
            labels.push_back({place + line.Offset() + line.Shift(), {text->PreferredWidth() + Gap.x, line.Size().y}});
        }
    }
    // Runs once all labels are known. `labels` no longer grows, so the references stay valid, and
    // each name moved here is seen at its new place by the names after it.
    for (const auto& [line, index] : names) {
        MapLabel& name = labels[index];
        const MapLabel& arrow = labels[index - 1];
        name.centre = PlaceForName(name, arrow, labels);
        // Undoes the sum by which the label was built. With the arrow at (100, 50), an offset of
        // (0, -20) and a centre found at (110, 30), the shift is (10, 0).
        line->SetShift(name.centre - arrow.centre - line->Offset());
    }
}

void PlayerHudNavigationSystem::PoseMarker(const Element& element, MarkerMinimapPrefab& marker, const MapView& view,
                                           Vec2 place) const {
    SetMarkerPosition(marker, place);
    if (element.Settings.rotateWithGameObjectMM) {
        // The map's own turn is taken into account: on a turning map, an element that faces the
        // same way as the soldier points straight up.
        marker.Icon->GetEntity().SetLocalEulerAngles({0, 0, view.heading - Bearing(element.GetEntity().Forward())});
    }
    if (marker.ArrowAbove && marker.ArrowBelow) {
        const Vec3 offset = GetPositionOffset(element, PlayerPosition());
        // The distance is measured on the ground, and the minimap's radius limits the height
        // arrows on the full map too.
        const bool tellsHeight = element.Settings.useMinimapHeightSystem && glm::length(Flat(offset)) <= minimapRadius;
        // An element 12 m higher gets the upper arrow; at exactly 10 m there is none.
        marker.ArrowAbove->SetActive(tellsHeight && offset.y > minimapDistanceAbove);
        marker.ArrowBelow->SetActive(tellsHeight && -offset.y > minimapDistanceBelow);
    }
}

Vec3 PlayerHudNavigationSystem::PlayerPosition() const {
    return playerBehaviour->playerObject->Position();
}

// ---- The full map's controls

void PlayerHudNavigationSystem::ReadFullmapTouchpad() {
    const MarkerMapProfile& profile = *minimapProfile;
    // Zooming first lets the drag below use the speed that belongs to the new zoom.
    Zoom(fullmapTouchpad->Value());

    Entity& reference = *hudManager->FullmapReferance;
    // The centre moves against the drag, so the ground follows the finger. A drag of 30 at a speed
    // of 2 moves it by 30 * 2 / 30 = 2.
    const Vec2 centre = XZ(reference.Position()) - fullmapTouchpad->TakeDrag() * fullmapSpeed * DragSeconds;
    reference.SetPosition(
        {Clamp(centre.x, profile.ClampX.x, profile.ClampX.y), 0, Clamp(centre.y, profile.ClampZ.x, profile.ClampZ.y)});
}

void PlayerHudNavigationSystem::Zoom(float change) {
    // The zoom buttons can call this without a profile, and then nothing happens.
    if (minimapProfile) {
        fullmapScale = Clamp(fullmapScale + change, minimapProfile->MinimumZoom, minimapProfile->MaximumZoom);
        UpdateFullmapScrollSpeed();
    }
}

// Needs a profile; both callers test for it. The speeds are swapped on purpose in the mapping: the
// least zoom gets `ScrollSpeed.y` and the greatest gets `ScrollSpeed.x`.
void PlayerHudNavigationSystem::UpdateFullmapScrollSpeed() {
    const MarkerMapProfile& profile = *minimapProfile;
    fullmapSpeed = ExtensionMethods::Remap(fullmapScale, profile.MinimumZoom, profile.MaximumZoom,
                                           profile.ScrollSpeed.y, profile.ScrollSpeed.x);
}

void PlayerHudNavigationSystem::OnClickFullmapZoomIn() {
    Zoom(fullmapManuelZoomRate);
}

void PlayerHudNavigationSystem::OnClickFullmapZoomOut() {
    Zoom(-fullmapManuelZoomRate);
}

void PlayerHudNavigationSystem::OnClickPlayerPosition() {
    // The position is not clamped here. While the full map is open, the next read of the touchpad
    // brings it within the profile's limits and sets its height to 0.
    hudManager->FullmapReferance->SetPosition(PlayerPosition());
}

}  // namespace Kestrum::Morvask2::Player::HudNavigation
