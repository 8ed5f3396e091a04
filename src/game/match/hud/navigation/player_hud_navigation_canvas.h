#pragma once

#include <vector>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player::HudNavigation {

/// The panels of the compass, the minimap and the full map. PlayerHudNavigationSystem moves what is in them.
class PlayerHudNavigationCanvas final : public Component {
public:
    struct CompassBarReferences {
        Ref<Ui::Element> Compass;             ///< The tape with the marks.
        std::vector<Ref<Ui::Element>> Marks;  ///< In equal steps clockwise from north.
        Ref<Ui::Element> ElementContainer;
        Ref<Ui::Text> CurrentDegreesText;
    };

    /// The picture and the markers are placed relative to the middle of the panel.
    struct MapReferences {
        Ref<Entity> Panel;
        Ref<Ui::Image> MapMaskImage;  ///< The background beyond the picture's edge.
        Ref<Ui::Image> MapContainer;  ///< The picture.
        Ref<Ui::Element> ElementContainer;
    };

    CompassBarReferences CompassBar;
    MapReferences Minimap;  ///< Round.
    Ref<Entity> PlayerIndicator;
    MapReferences Fullmap;
    Ref<Ui::Animator> fullmapAnimator;

    float CompassBarCurrentDegrees = 0;

    bool FullMapIsOn() const { return fullMapIsOn; }
    void OpenFullmap();
    void CloseFullmap();

private:
    bool fullMapIsOn = false;
};

}  // namespace Kestrum::Morvask2::Player::HudNavigation
