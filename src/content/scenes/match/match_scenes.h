#pragma once

#include "content/maps/layout/map_sites.h"

namespace Engine {
class App;
class Entity;
}  // namespace Engine

namespace Content {

/// Adds "game_scene_0" to "game_scene_3", and the template of an operation's task.
void AddMatchScenes(App& app);

void BuildOperationScene(Maps::MapId map);
void BuildDeathmatchScene(Maps::MapId map);

/// The networked object of the running task.
void BuildTaskObject(Entity& root);

}  // namespace Content
