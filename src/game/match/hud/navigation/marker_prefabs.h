/// The widgets that stand for a navigation element.
#pragma once

#include "engine/core/color.h"
#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"

namespace Tollvane::Markers {

using namespace Engine;

class MarkerPrefab : public Component {
public:
    Ref<Ui::Element> PrefabRect;
    Ref<Ui::Image> Icon;

    void ChangeIcon(const Ui::Picture& picture);
    void ChangeIconColor(Color color);
};

class MarkerCompassBarPrefab final : public MarkerPrefab {
public:
    Ref<Ui::Text> DistanceText;
};

/// A marker for the minimap or the full map. The names and the arrows are optional.
class MarkerMinimapPrefab final : public MarkerPrefab {
public:
    Ref<Ui::Group> PrefabCanvasGroup;
    Ref<Ui::Text> usernameText;
    Ref<Ui::Text> placeNameText;
    Ref<Entity> ArrowAbove;
    Ref<Entity> ArrowBelow;
};

}  // namespace Tollvane::Markers
