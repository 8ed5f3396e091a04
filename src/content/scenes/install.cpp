/*
 * Registers the game's content with an App and plans the work that prepares it for drawing and
 * playing. To find the meshes and textures of figures and weapons, the plan builds them under
 * inactive entities, collects their work as chores and destroys the entities again. This happens
 * while planning, on the caller's thread. The returned function only runs the chores, in parallel,
 * so no chore may rely on another having finished.
 */
#include "content/scenes/install.h"

#include "content/clips/graphs.h"
#include "content/clips/rigs.h"
#include "content/effects/effects.h"
#include "content/maps/maps.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/vehicles/vehicle_model.h"
#include "content/models/weapons/weapon_model.h"
#include "content/photographs/title_art.h"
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
#include "content/templates/vehicles/vehicle.h"
#include "engine/core/parallel.h"
#include "engine/render/crag_pattern.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"
#include "engine/scene/app.h"
#include "game/base/framework/auto_loader.h"
#include "game/match/operation/sandbox_task.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2::Item;

namespace {

/// The first three scenes are loaded by their index, so their order must stay.
void AddScenes(Scenes& scenes) {
    scenes.Add({"Startup", BuildStartupScene});
    scenes.Add({"SignIn", BuildSignInScene});
    scenes.Add(MainMenuScene());
}

using Chores = std::vector<std::function<void()>>;

void AddTextures(Chores& chores, const Material& material) {
    for (const TextureRef& texture : material.Textures()) {
        // Asking for the pixels makes a lazy texture paint itself now. The chore holds its own
        // reference, so the texture outlives the model it was found on.
        chores.emplace_back([texture] { texture->Pixels(); });
    }
}

/// Adds chores that make the meshes and textures of all models under `wardrobe`.
void AddModels(Chores& chores, Entity& wardrobe) {
    // The models hang under an inactive entity, so a search without Inactive::Include would miss
    // them.
    for (const Ref<MeshRenderer>& renderer : wardrobe.GetAllInChildren<MeshRenderer>(Inactive::Include)) {
        if (renderer->supplyMeshes) {
            // The function is copied into the list, because the renderer is gone by the time the
            // chore runs.
            chores.emplace_back(renderer->supplyMeshes);
        }
        for (const MaterialRef& material : renderer->Materials()) {
            AddTextures(chores, *material);
        }
    }
    wardrobe.Destroy();
}

/// Adds the models of every face, piece of gear and enemy, because any of them may appear in the middle of a fight.
void AddFigures(Chores& chores) {
    Entity& wardrobe = CreateEntity("Wardrobe").SetActive(false);
    BuildSoldier(wardrobe.AddChild("Soldier"));
    BuildEnemy(wardrobe.AddChild("Enemy"));
    AddModels(chores, wardrobe);
}

/// Adds the models of every weapon with all its attachments.
void AddWeapons(Chores& chores) {
    Entity& rack = CreateEntity("Rack").SetActive(false);
    for (const WeaponItem& weapon : ItemManagement::Get().weaponItems) {
        const WeaponModel model = BuildWeapon(rack.AddChild("Weapon"), weapon.id);
        // AddModels finds only materials that a renderer holds at that moment. The skins to choose
        // from are therefore added here, or their textures would be made in the middle of a match.
        for (const WeaponSkin& skin : model.visualManager->weaponSkins) {
            AddTextures(chores, *skin.skin_1024);
        }
    }
    AddModels(chores, rack);
}

}  // namespace

void InstallGame(App& app) {
    AddTables(app);
    AddEffectTables(app.GetAssets());
    AddSoldierAssets(app.GetAssets());
    AddVehicleAssets(app.GetAssets());
    app.GetAssets().Add<Template>(Kestrum::Morvask2::GameManagement::EnemyTemplatePath, EnemyTemplate);
    // This must come before AddMatchScenes, because the startup, sign-in and menu scenes need the
    // first three indices.
    AddScenes(app.GetScenes());
    AddMatchScenes(app);
    // The framework's objects are loaded last, when the tables, templates and scenes are in place.
    KestrumFramework::Core::AutoLoader::LoadAutoLoadableObjects();
}

std::function<void()> PlanWarmUp() {
    Chores chores;
    for (const TextureRef& texture : {LogoPicture(), NoiseTexture(), CragPattern(), SurfacePatterns(), KeyArtSky(),
                                      FlagAtlas(), SpriteAtlas(), ChartPicture()}) {
        chores.emplace_back([texture] { texture->Pixels(); });
    }
    for (int map = 0; map < Maps::MapCount; ++map) {
        chores.emplace_back([map] { Maps::PrepareMapForDrawing(static_cast<Maps::MapId>(map)); });
    }
    for (const auto graph : {SoldierGraph, EnemyGraph, DeadBodyGraph}) {
        chores.emplace_back(graph);
    }
    AddFigures(chores);
    for (const auto& clip : Sounds::All()) {
        chores.emplace_back([clip] { clip->Samples(); });
    }
    const ItemManagement& catalogue = ItemManagement::Get();
    for (const auto* vehicles : {&catalogue.landVehicles, &catalogue.helicopters}) {
        for (const VehicleItem& vehicle : *vehicles) {
            // The chore keeps a reference to the catalogue's entry, not a copy. The vehicle lists
            // must not be changed until the warm-up has ended.
            chores.emplace_back([&vehicle] { PrepareVehicle(vehicle); });
        }
    }
    AddWeapons(chores);
    // The quit handler and the returned function share ownership of this flag, so either may
    // outlive the other. It is atomic because worker threads read it while the handler may set it.
    const auto isOver = std::make_shared<std::atomic<bool>>(false);
    App::Current().quitting.Add(nullptr, [isOver] { *isOver = true; });
    return [chores = std::move(chores), isOver] {
        ParallelFor(static_cast<int>(chores.size()), [&](int index) {
            // The flag is checked before each chore. A chore that has already begun runs to its
            // end, so quitting may still have to wait for it.
            if (!*isOver) {  // If the player quits, the remaining work is skipped.
                chores[index]();
            }
        });
    };
}

}  // namespace Content
