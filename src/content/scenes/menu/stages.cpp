/*
 * Builds the camp and the five stages that stand in it, each with its own camera, and hands them
 * to MainManager. Only the lobby starts active. Its camera can move between named views through an
 * animator, while the background, the leaderboard and the friend's profile have one view each. The
 * lobby and the friend's stage share the code that adds a soldier who can be turned.
 */
#include "content/scenes/menu/stages.h"

#include "content/maps/camp/camp.h"
#include "content/models/soldier/menu_soldier.h"
#include "content/models/weapons/weapon_model.h"
#include "content/scenes/menu/clan_stage.h"
#include "content/screens/equipment/pages.h"
#include "engine/animation/animator.h"
#include "engine/animation/graph.h"
#include "engine/animation/solvers.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/menu/stage/menu_character_animation.h"
#include "game/services/character/player_visiual_manager.h"

namespace Content {

using namespace Kestrum::Morvask2;

namespace {

// The cameras look along +z, so 180 would face them squarely; 200 turns the soldier 20 degrees
// aside.
constexpr float SoldierYaw = 200;  ///< nearly towards the camera (degrees)

Pose LobbyView() {
    return {{0, 1.15f, -4.1f}, Euler(2.5f, 0, 0)};
}

/// A view with the soldier in the left third, closer than LobbyView.
Pose ProfileView() {
    return {{0.5f, 1.4f, -2.9f}, Euler(0.5f, Equipment::StageYaw, 0)};
}

/// Like ProfileView, but closer: `share` is the fraction of that view's distance.
Pose CloseView(float height, float share) {
    // The soldier stands at the origin, so scaling x and z brings the camera closer along the same
    // line, while the height is given directly. A share of 0.5 turns x = 0.5 and z = -2.9 into
    // 0.25 and -1.45.
    const Pose view = ProfileView();
    return {{share * view.position.x, height, share * view.position.z}, view.rotation};
}

/// A view up along the flagpole to the ridge.
Pose LeaderboardView() {
    return {{-2.5f, 1.5f, -2}, Euler(-9, 8, 0)};
}

// Lists the lobby camera's views by name; several names share a view. All except the default take
// ProfileView's rotation, so a move between them shifts the camera without turning it.
std::vector<NamedPlacement> LobbyViews() {
    const Pose head = CloseView(1.6f, 0.5f);
    const Pose torso = CloseView(1.38f, 0.86f);  // with the face below the panel's title
    const Pose weapon{{-0.07f, 1.31f, -1.55f}, ProfileView().rotation};
    const Pose weaponBesideLists{{0.27f, 1.51f, -2.35f}, ProfileView().rotation};
    const Pose weaponAlone{{-0.16f, 1.41f, -1.34f}, ProfileView().rotation};  // beside its name
    return {{"Default_Pos", LobbyView()},      {"Profile_Pos", ProfileView()},
            {"SoldierScene_0", ProfileView()}, {"SoldierScene_1", head},
            {"SoldierScene_2", torso},         {"SoldierScene_3", torso},
            {"SoldierScene_4", head},          {"WeaponScene_0", weaponBesideLists},
            {"WeaponScene_1", weapon},         {"WeaponScene_2", weaponAlone}};
}

// This is at z = 1, beyond the soldier's place at the origin, and looks away from it, 6 degrees
// upward.
Pose BackgroundView() {
    return {{0, 2.2f, 1}, Euler(-6, 0, 0)};
}

// The clan's stage sets the same field of view and shadow values for its own camera, so change
// them in both places to keep the stages alike.
Camera& AddCamera(Entity& stage, const Pose& view) {
    Camera& camera = stage.AddChild("Camera").SetLocalPose(view.position, view.rotation).Add<Camera>();
    camera.fieldOfView = 36;
    camera.shadowRadius = 14;
    camera.shadowFocus = 13;
    camera.GetEntity().Add<Menu::StageLens>();
    return camera;
}

// MenuCamera gets the soldier's entity and not the stage, so turning him leaves the camera where
// it is.
MenuSoldier AddSoldierOnTurntable(Entity& stage, AnimSceneType type) {
    Entity& character = stage.AddChild("Soldier").SetLocalEulerAngles({0, SoldierYaw, 0});
    const MenuSoldier soldier = BuildMenuSoldier(character, type);
    stage.Add<Menu::MenuCamera>().rotateObject = character;
    return soldier;
}

Entity& BuildLobbyStage(GameManagement::MainManager& menu) {
    Entity& stage = CreateEntity("Lobby stage");
    const MenuSoldier soldier = AddSoldierOnTurntable(stage, AnimSceneType::main);
    menu.lobbySoldier = soldier.visuals;
    // The weapons are children of the soldier's weapon holder, so they follow its movement.
    menu.lobbyWeapons = BuildWeaponSet(soldier.weaponHolder->AddChild("Weapons"));
    menu.lobbyWeapons->weaponHoldCharacter = true;
    menu.lobbyWeapons->menuCharacter = soldier.animation;

    // The camera starts in the same view as "Default_Pos", so the animator's default does not make
    // it jump.
    Entity& camera = AddCamera(stage, LobbyView()).GetEntity();
    menu.menuCameraAnimation = camera.Add<Menu::MenuCameraAnimation>();
    menu.menuCameraAnimation->animator = camera.Add<Animator>(PlacementGraph(LobbyViews()));
    return stage;
}

}  // namespace

void BuildMenuStages(GameManagement::MainManager& menu) {
    BuildCamp(CreateEntity("Camp"));

    Entity& background = CreateEntity("Background stage").SetActive(false);
    AddCamera(background, BackgroundView());
    Entity& leaderboard = CreateEntity("Leaderboard stage").SetActive(false);
    AddCamera(leaderboard, LeaderboardView());
    // The position in this list identifies a stage: lobby 0, background 1, clan 2, leaderboard 3.
    // Inserting one in the middle would shift those after it.
    menu.menuScenes = {BuildLobbyStage(menu), background, BuildClanStage(), leaderboard};

    // The friend's stage has its own field and is not in menuScenes. Its camera is the only one
    // here with an explicit priority, which matters when another stage is active at the same time.
    menu.friendProfileScene = CreateEntity("Friend stage").SetActive(false);
    AddSoldierOnTurntable(*menu.friendProfileScene, AnimSceneType::friend_);
    AddCamera(*menu.friendProfileScene, ProfileView()).priority = 1;
}

}  // namespace Content
