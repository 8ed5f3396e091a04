#include "content/scenes/install.h"

#include "content/effects/effects.h"
#include "content/maps/maps.h"
#include "content/pictures/chart.h"
#include "content/pictures/flags.h"
#include "content/scenes/main_menu.h"
#include "content/scenes/match/match_scenes.h"
#include "content/scenes/sign_in_scene.h"
#include "content/scenes/startup_scene.h"
#include "content/sounds/sounds.h"
#include "content/tables/tables.h"
#include "content/templates/enemy/enemy.h"
#include "content/templates/soldier/soldier.h"
#include "engine/core/parallel.h"
#include "engine/render/texture.h"
#include "engine/scene/app.h"
#include "game/framework/auto_loader.h"
#include "game/match/tasks/sandbox_task.h"

namespace Content {
namespace {

/// The first three are loaded by index, so their order binds.
void AddScenes(Scenes& scenes) {
    scenes.Add({"Startup", BuildStartupScene});
    scenes.Add({"SignIn", BuildSignInScene});
    scenes.Add(MainMenuScene());
}

}  // namespace

void InstallGame(App& app) {
    AddTables(app);
    AddEffectTables(app.GetAssets());
    AddSoldierAssets(app.GetAssets());
    app.GetAssets().Add<Template>(Kestrum::Morvask2::GameManagement::EnemyTemplatePath, EnemyTemplate);
    AddScenes(app.GetScenes());
    AddMatchScenes(app);
    KestrumFramework::Core::AutoLoader::LoadAutoLoadableObjects();
}

void WarmUp() {
    FlagAtlas()->Pixels();
    ChartPicture()->Pixels();
    const auto& clips = Sounds::All();
    ParallelFor(static_cast<int>(clips.size()), [&](int index) { clips[index]->Samples(); });
    // The play panel shows a picture of each.
    for (int map = 0; map < Maps::MapCount; ++map) {
        Maps::PrepareMapForDrawing(static_cast<Maps::MapId>(map));
    }
}

}  // namespace Content
