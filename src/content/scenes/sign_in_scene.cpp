#include "content/scenes/sign_in_scene.h"

#include "content/models/menu_soldier.h"
#include "content/models/weapon_model.h"
#include "content/scenes/menu/camp.h"
#include "content/screens/sign_in/sign_in_screens.h"
#include "engine/animation/solvers.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/scene/scene.h"
#include "game/account/player_visiual_manager.h"
#include "game/items/weapon_visual_manager.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

Camera& AddCamera(Entity& stage, Vec3 position, Vec3 angles, float fieldOfView) {
    Camera& camera = stage.AddChild("Camera").SetLocalPose(position, Euler(angles.x, angles.y, angles.z)).Add<Camera>();
    camera.fieldOfView = fieldOfView;
    camera.shadowRadius = 14;
    camera.shadowFocus = 12;
    return camera;
}

void BuildSignInSceneStage(Kestrum::Morvask2::CharacterCreationUI& ui) {
    Entity& stage = CreateEntity("Character stage").SetActive(false);
    AddCamera(stage, {-0.45f, 1.5f, -2.1f}, {1, 0, 0}, 30).priority = 1;
    Entity& soldier = stage.AddChild("Preview soldier").SetLocalEulerAngles({0, 215, 0});
    ui.playerVisualManager = BuildMenuSoldier(soldier, AnimSceneType::soldier).visuals;
    ui.characerRenderCamera = stage;
}

}  // namespace

void BuildSignInScene() {
    BuildCamp(CreateEntity("Camp"));
    AddCamera(CreateEntity("Title stage"), {0, 1.2f, -5}, {0, 0, 0}, 36);
    BuildSignInSceneStage(SignIn::BuildScreen()->character);
}

}  // namespace Content
