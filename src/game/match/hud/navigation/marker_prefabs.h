/// The widgets that stand for a navigation element.
#pragma once

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"

namespace Tollvane::Markers {

using namespace Engine;

class MarkerPrefab : public Component {
public:
    Ref<Ui::Element> PrefabRect;
    Ref<Ui::Image> Icon;
};

class MarkerCompassBarPrefab final : public MarkerPrefab {
public:
    Ref<Ui::Text> DistanceText;
};

/// Serves the full map too. The name and the arrows are optional.
class MarkerMinimapPrefab final : public MarkerPrefab {
public:
    Ref<Ui::Group> PrefabCanvasGroup;
    Ref<Ui::Text> usernameText;
    Ref<Entity> ArrowAbove;
    Ref<Entity> ArrowBelow;
};

}  // namespace Tollvane::Markers
