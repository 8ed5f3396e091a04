#pragma once

#include <memory>
#include <vector>

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Camera;
}

namespace Kestrum::InputSystem {
class AdvancedTouchpad;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Tollvane::Markers {
class HUDNavigationElement;
class MarkerMinimapPrefab;
struct MarkerMapProfile;
namespace HUDNavigationExtensions {
struct RowSpan;
}
}  // namespace Tollvane::Markers

namespace Kestrum::Morvask2::Player::HudNavigation {

class HUDManager;
class PlayerHudNavigationCanvas;

enum class MinimapModes {
    RotateMinimap,  ///< The map turns under a fixed arrow.
    RotatePlayer    ///< North stays up.
};

/// Moves the local soldier's compass, maps and markers in every frame. Distances are metres on the ground.
class PlayerHudNavigationSystem final : public Component {
public:
    Ref<PlayerBehaviour> playerBehaviour;
    Ref<PlayerHudNavigationCanvas> playerHudCanvas;
    Ref<InputSystem::AdvancedTouchpad> fullmapTouchpad;

    float compassBarRadius = 150;
    MinimapModes minimapMode = MinimapModes::RotatePlayer;
    float minimapRadius = 75;  ///< The minimap is scaled to show just this much.
    // Markers shrink and fade over the last metres to the minimap's rim.
    float minimapScaleDistance = 10;
    float minimapMinScale = 0.35f;
    float minimapFadeDistance = 5;
    float minimapMinFade = 0;
    // The differences in height from which a marker has an arrow.
    float minimapDistanceAbove = 10;
    float minimapDistanceBelow = 10;

    float FullmapScale() const { return fullmapScale; }
    void OnClickFullmapZoomIn();
    void OnClickFullmapZoomOut();
    void OnClickPlayerPosition();

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;

private:
    using Element = Tollvane::Markers::HUDNavigationElement;

    /// How the ground is projected onto a map panel in this frame.
    struct MapView {
        Vec2 centre;  ///< x and z
        Vec2 unitsPerMetre;
        float heading = 0;  ///< The bearing that is up.

        Vec2 Place(Vec2 ground) const;
    };

    void Update();
    void UpdateCompassBar(float heading);
    void PlaceCompassMarks(const Camera& camera) const;
    void UpdateCompassMarker(const Element& element, const Camera& camera,
                             std::vector<Tollvane::Markers::HUDNavigationExtensions::RowSpan>& taken) const;
    void UpdateMinimap(float heading) const;
    void UpdateMinimapMarker(const Element& element, const MapView& view, float rim) const;
    void UpdateFullmap() const;
    void SpreadNames() const;
    void ReadFullmapTouchpad();
    void Zoom(float change);
    void UpdateFullmapScrollSpeed();
    void PoseMarker(const Element& element, Tollvane::Markers::MarkerMinimapPrefab& marker, const MapView& view,
                    Vec2 place) const;
    Vec3 PlayerPosition() const;

    Ref<HUDManager> hudManager;
    std::shared_ptr<const Tollvane::Markers::MarkerMapProfile> minimapProfile;
    float fullmapScale = 1;
    float fullmapManuelZoomRate = 0;  ///< The step of the zoom buttons.
    float fullmapSpeed = 0;           ///< The speed of a drag at the present zoom.
};

}  // namespace Kestrum::Morvask2::Player::HudNavigation
