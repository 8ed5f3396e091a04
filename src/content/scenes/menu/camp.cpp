/*
 * Adds the camp's sky below the given root, at hour 18.8, which is 18:48.
 */
#include "content/scenes/menu/camp.h"

#include "engine/render/sky.h"
#include "engine/scene/scene.h"

namespace Content {

void BuildCamp(Entity& root) {
    root.AddChild("Sky").Add<Sky>(18.8f);
}

}  // namespace Content
