#pragma once

#include <vector>

#include "game/base/framework/singleton.h"

namespace Tollvane::Markers {
class HUDNavigationElement;
}

namespace Kestrum::Morvask2::Player::HudNavigation {

class PlayerHudNavigationCanvas;

/// A match scene's list of everything that the compass and the maps show.
class HUDManager final : public Component {
public:
    using Element = Tollvane::Markers::HUDNavigationElement;

    /// The scene's instance, or empty.
    static Ref<HUDManager> Instance() { return SceneInstance<HUDManager>(); }
    /// The local soldier's canvas; empty until he has been created.
    static Ref<PlayerHudNavigationCanvas> GetHUDCanvas();

    Ref<Entity> FullmapReferance;  ///< The point of the world at the centre of the full map.

    const std::vector<Ref<Element>>& NavigationElements() const { return elements; }
    /// An element is listed once, however often it is added.
    void AddNavigationElement(Element& element);
    void RemoveNavigationElement(Element& element);

private:
    std::vector<Ref<Element>> elements;
};

}  // namespace Kestrum::Morvask2::Player::HudNavigation
