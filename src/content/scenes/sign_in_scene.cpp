#include "content/scenes/sign_in_scene.h"

#include "content/maps/camp/camp.h"
#include "content/models/soldier/menu_soldier.h"
#include "content/models/weapons/weapon_model.h"
#include "content/screens/sign_in/sign_in_screens.h"
#include "engine/animation/solvers.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/sky.h"
#include "engine/scene/scene.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;

constexpr float Hour = 19.2f;  ///< A little later than in the menu, so that the light of the fire is visible.

/// A soldier on the stage. The item numbers are the catalogue's.
struct Trooper {
    Vec3 position;
    float yaw;
    int face;
    int helmet;
    int vest;
    int backpack;
    int extra;
    int suit;
    int weapon;
};

constexpr Trooper FireTeam[] = {
    {{0, 0, 0}, 202, 1, 18, 25, 30, 5, 8, 0},
    {{-0.56f, -0.07f, 1.0f}, 208, 2, 13, 22, 33, 36, 11, 6},
    {{0.68f, -0.07f, 0.9f}, 178, 4, 20, 26, 32, 35, 10, 4},
};

Camera& AddCamera(Entity& stage, Vec3 position, Vec3 angles, float fieldOfView) {
    Camera& camera = stage.AddChild("Camera").SetLocalPose(position, Euler(angles)).Add<Camera>();
    camera.fieldOfView = fieldOfView;
    camera.shadowRadius = 9;
    camera.shadowFocus = 8;
    return camera;
}

void AddKeyLight(Entity& stage, Vec3 position, float intensity) {
    constexpr float Range = 5;
    stage.AddChild("Key light")
        .SetLocalPosition(position)
        .Add<Light>(Light::Kind::Point, Color::Hex(0xFFE2C2), intensity, Range);
}

void AddTrooper(Entity& stage, const Trooper& trooper) {
    Entity& character = stage.AddChild("Trooper").SetLocalPose(trooper.position, Euler(0, trooper.yaw, 0));
    const MenuSoldier soldier = BuildMenuSoldier(character, AnimSceneType::main);
    soldier.visuals->SetCharacterProperties(trooper.face);
    soldier.visuals->SetAllSoldierItem(trooper.helmet, trooper.vest, trooper.backpack, trooper.extra, trooper.suit);

    const WeaponModel weapon = BuildWeapon(soldier.weaponHolder->AddChild("Weapon"), trooper.weapon);
    weapon.visualManager->SetDefaultItems();
    soldier.animation->LeftHandIK->target = weapon.leftHand;
    soldier.animation->RightHandIK->target = weapon.rightHand;
}

/// Builds the stage with a fire team at the right, seen from below. The left is free for the logo and the forms.
Entity& BuildTitleStage() {
    constexpr float DriftSeconds = 14;
    constexpr Vec3 Drift{0.22f, 0.04f, 0.12f};
    Entity& stage = CreateEntity("Title stage");
    for (const Trooper& trooper : FireTeam) {
        AddTrooper(stage, trooper);
    }
    AddKeyLight(stage, {-1.5f, 2, -0.9f}, 1.5f);
    Entity& camera = AddCamera(stage, {-0.25f, 1.05f, -2.7f}, {-5, -7, 0}, 38).GetEntity();
    TweenLocalPosition(camera, camera.LocalPosition() + Drift, DriftSeconds)
        .SetEase(Ease::InOutSine)
        .SetLoops(Tween::Forever, true);
    return stage;
}

/// Builds the stage for character creation. The camera is close enough to judge the face, and the flag on the sleeve is
/// visible.
void BuildCharacterStage(CharacterCreationUI& ui) {
    Entity& stage = CreateEntity("Character stage").SetActive(false);
    AddCamera(stage, {-0.05f, 1.52f, -2.1f}, {0.5f, -10, 0}, 28);
    AddKeyLight(stage, {-1.3f, 2, -1}, 1.3f);
    Entity& soldier = stage.AddChild("Preview soldier").SetLocalEulerAngles({0, 203, 0});
    ui.playerVisualManager = BuildMenuSoldier(soldier, AnimSceneType::soldier).visuals;
    ui.characerRenderCamera = stage;
}

}  // namespace

void BuildSignInScene() {
    Entity& camp = CreateEntity("Camp");
    BuildCamp(camp);
    camp.GetInChildren<Sky>()->SetHour(Hour);

    CharacterCreationUI& character = SignIn::BuildScreen()->character;
    character.titleStage = BuildTitleStage();
    BuildCharacterStage(character);
}

}  // namespace Content
