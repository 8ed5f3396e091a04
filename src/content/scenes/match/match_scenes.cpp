/*
 * Registers one scene for each map index, with a step that builds it and a step that prepares its
 * map, and then the template for an operation's task object. The index is both the end of the
 * scene's name and the value cast to MapId, so the two must keep the same numbering.
 */
#include "content/scenes/match/match_scenes.h"

#include <fmt/format.h>

#include "content/maps/maps.h"
#include "content/screens/hud/hud.h"
#include "engine/render/renderer.h"
#include "engine/scene/app.h"
#include "engine/scene/template.h"
#include "game/match/operation/sandbox_task.h"
#include "online/replication/relay_service.h"

namespace Content {

using namespace Kestrum::Morvask2::GameManagement;

void AddMatchScenes(App& app) {
    for (int index = 0; index < Maps::MapCount; ++index) {
        const auto map = static_cast<Maps::MapId>(index);
        // KarstDepot alone gets the deathmatch builder.
        const auto build = map == Maps::MapId::KarstDepot ? BuildDeathmatchScene : BuildOperationScene;
        app.GetScenes().Add({.name = fmt::format("{}{}", Online::MatchScenePrefix, index),
                             .build =
                                 [=] {
                                     // The lambdas copy map and build, because the loop's
                                     // variables are gone when the scene is built.
                                     build(map);
                                     Shared<Renderer>().DeferView();
                                 },
                             .prepare =
                                 [=](const auto& /*report*/) {
                                     Maps::PrepareMap(map);
                                     Maps::RestoreGround(map);
                                 }});
    }
    app.GetAssets().Add<Template>(TaskTemplatePath, [] { return Template{"Task", BuildTaskObject}; });
}

void BuildTaskObject(Entity& root) {
    root.SetTag("Task");
    Online::NetworkView& view = root.Add<Online::NetworkView>();
    // The view must exist first, because the task refers to it through pw.
    root.Add<SandboxTask>().pw = view;
    AddTaskMarker(root);
}

}  // namespace Content
