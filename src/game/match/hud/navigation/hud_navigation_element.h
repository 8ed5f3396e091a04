#pragma once

#include <string>

#include "engine/scene/template.h"
#include "game/match/hud/navigation/marker_prefabs.h"

namespace Kestrum::Morvask2::GameManagement {
class SandboxTask;
}

namespace Kestrum::Morvask2::Player::HudNavigation {
class HUDManager;
class PlayerHudNavigationCanvas;
}  // namespace Kestrum::Morvask2::Player::HudNavigation

namespace Tollvane::Markers {

/// How an element shows on the compass and the two maps.
struct HUDNavigationElementSettings {
    bool hideInCompassBar = false;
    bool ignoreCompassBarRadius = false;
    float leastCompassBarDistance = 0;  ///< m; the direction to a nearer element would say nothing.
    bool useCompassBarDistanceText = true;
    bool hideInMinimap = false;
    bool ignoreMinimapRadius = false;  ///< An element out of range stays at the rim, at full size.
    bool ignoreMinimapScaling = false;
    bool ignoreMinimapFading = false;
    bool rotateWithGameObjectMM = true;  ///< On both maps its icon points where its entity faces.
    bool useMinimapHeightSystem = true;  ///< An arrow appears if the element is well above or below the player.
    bool hideInFullmap = false;
};

/// A missing template means no such marker.
struct MarkerPrefabs {
    Template CompassBarPrefab;
    Template MinimapPrefab;
    Template FullmapPrefab;  ///< Shows a name, too. If it is missing, the full map uses `MinimapPrefab`.
};

/// Puts its entity on the local player's compass, minimap and full map. It owns its markers, and the navigation system
/// moves them. In a scene without a HUDManager it does nothing.
class HUDNavigationElement final : public Component {
public:
    HUDNavigationElementSettings Settings;
    MarkerPrefabs Prefabs;
    bool isMine = false;                                       ///< The local soldier shows on the full map only.
    bool playerIndactor = false;                               ///< Whether this is a soldier.
    bool IsActive = true;                                      ///< If this is false, the markers are hidden.
    Ref<Kestrum::Morvask2::GameManagement::SandboxTask> task;  ///< If there is one, the markers show its icon.

    // Empty until the local soldier's HUD exists, and while the element is disabled.
    Ref<MarkerCompassBarPrefab> CompassBar;
    Ref<MarkerMinimapPrefab> Minimap;
    Ref<MarkerMinimapPrefab> Fullmap;

    const std::string& Username() const { return username; }
    void SetUsername(std::string value);
    /// Creates the markers again, after a change of templates or flags.
    void Refresh();

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Task<> Initialize();
    void CreateMarkerReferences(const Kestrum::Morvask2::Player::HudNavigation::PlayerHudNavigationCanvas& canvas);
    template <class Marker>
    Ref<Marker> CreateMarker(const Template& recipe, const Ref<Ui::Element>& container) const;

    Ref<Kestrum::Morvask2::Player::HudNavigation::HUDManager> hudManager;
    Routine initialization;
    std::string username;
};

}  // namespace Tollvane::Markers
