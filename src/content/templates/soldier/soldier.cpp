/*
 * Builds the player's soldier and sets up what soldiers share in a match scene. `BuildPlayer` puts
 * a `PlayerBehaviour` on the root, and the steps after it add entities below the root and store
 * references to them in that one object. Later steps read what earlier ones stored, so their order
 * matters. The asset function registers this template and the render settings. The service
 * function creates the kill camera, the night vision and the impact pools, and switches off
 * collisions between certain physics layers.
 */
#include "content/templates/soldier/soldier.h"

#include "content/clips/rigs.h"
#include "content/effects/effects.h"
#include "content/models/soldier/soldier_model.h"
#include "content/screens/controls/soldier_canvases.h"
#include "content/templates/soldier/soldier_parts.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/hud/soldier_hud.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/camera/camera_collision.h"
#include "game/match/soldier/camera/camera_render_configs.h"
#include "game/match/soldier/camera/kill_cam.h"
#include "game/match/soldier/camera/vision_modes.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_object_checker.h"
#include "game/match/soldier/relay_player_variable_view.h"
#include "game/match/soldier/target_dedector.h"
#include "game/match/soldier/wading_rings.h"
#include "game/match/triggers/player_trigger_controller.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/services/character/player_visiual_manager.h"
#include "online/replication/animator_stream.h"
#include "online/replication/transform_stream.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Player;

namespace {

constexpr float ControllerRadius = 0.35f;  ///< m
/// The barrel points at the place this far along the line of sight. The shots themselves fly to what is under the
/// crosshair.
constexpr float AimDistance = 30;  ///< m

/// Adds the line of sight, and returns the point at which the body aims. Other players' games receive the line, with
/// its pitch, over the network.
Entity& AddLineOfSight(PlayerBehaviour& soldier) {
    // The line starts at eye height and the target hangs from it, so turning the line moves the
    // target too: a pitch of 10 degrees shifts it about 5.2 m up or down at a distance of 30 m.
    Entity& line = soldier.playerObject->AddChild("CameraRaycastPosition").SetLocalPosition({0, 1.6f, 0});
    line.Add<Online::TransformStream>();
    soldier.playerCompoments.cameraRaycastPosition = line;
    return line.AddChild("AimTarget").SetLocalPosition({0, 0, AimDistance});
}

// Fills `playerBody` from the finished model and adds the hit zones. `AddPresence` relies on the
// list of zones stored here.
void AddBody(PlayerBehaviour& soldier, const SoldierModel& model) {
    PlayerBody& body = soldier.playerBody;
    body.MainHead = model.head;
    body.Body = model.body;
    body.BackpackRoot = model.backpacks;
    // Holds the first-person arms, one entry for each suit, each stored with its suit id so that
    // the pair for the worn suit can be found. The parent starts inactive, so no arms show at
    // first.
    body.FPSBody = soldier.playerObject->AddChild("FPS_Body").SetActive(false);
    for (const FirstPersonBody& arms : BuildFirstPersonBodies(*body.FPSBody, model.figure)) {
        body.allFpsBody.push_back({arms.suitId, arms.model});
    }
    body.layerObjects = AddHitZones(model.figure, ZoneNames::Soldier, GameLayers::PLAYER_BOUNDS);
    // This relies on `AddHitZones` returning the head's zone first. The list must not be empty,
    // because `front()` of an empty vector is undefined.
    body.headCollider = body.layerObjects.front()->Get<Collider>();
    soldier.playerItems.visualManager = model.visualManager;
    soldier.spineTarget = model.figure[Bone::Spine];
}

void AddRig(PlayerBehaviour& soldier, const Figure& figure) {
    Entity& character = *soldier.playerObject;
    // `AddLineOfSight` does more than supply the aim target: it also stores
    // `cameraRaycastPosition` in the soldier. It runs before the rig is built, because the rig
    // needs the target as an argument.
    const SoldierRig rig = RigSoldier(character, figure, AddLineOfSight(soldier));
    soldier.playerIK = {.RightHandIKTarget = rig.rightHandTarget,
                        .aimIK = rig.aim,
                        .leftHandIK = rig.leftHand,
                        .rightHandIK = rig.rightHand,
                        .fullBodyIK = rig.fullBody,
                        .lookIK = rig.look};
    soldier.playerCompoments.recoil = rig.recoil;
    // The weapon in use hangs from the hand, and the two back holders carry the others. The
    // weapons themselves are added later, by `AddSoldierWeapons`.
    soldier.playerWeaponSettings.HandHolder = rig.handHolder;
    soldier.playerWeaponSettings.WeaponHolder_R = rig.rightBackHolder;
    soldier.playerWeaponSettings.WeaponHolder_L = rig.leftBackHolder;

    character.Add<Online::AnimatorStream>();
    soldier.playerAnimation = character.Add<PlayerAnimation>();
    soldier.playerAnimation->anim = rig.animator;
    soldier.playerAnimation->playerBehaviour = soldier;
}

/// Adds the components by which zones, enemies and shots find the soldier. The CharacterController is off until he is
/// ready.
void AddPresence(PlayerBehaviour& soldier) {
    Entity& character = soldier.playerObject->SetLayer(GameLayers::PLAYER_COLLIDER);
    soldier.characterController = character.Add<CharacterController>(ControllerRadius, HumanHeight);
    soldier.characterController->SetEnabled(false);
    character.Add<PlayerTriggerController>().player = soldier;
    character.Add<PlayerObjectChecker>().behaviour = soldier;
    TargetDedector& target = character.Add<TargetDedector>();
    target.playerBehaviour = soldier;

    // This is a copy, so that adding the character to the list does not put it among the hit zones
    // in `playerBody.layerObjects`.
    std::vector<Ref<Entity>> colliders = soldier.playerBody.layerObjects;
    colliders.emplace_back(character);
    // Whichever collider is hit, its helper leads to the same soldier and the same
    // `TargetDedector`. A hit on the head zone and a touch of the character's own collider
    // therefore end at one `PlayerBehaviour`.
    for (const Ref<Entity>& collider : colliders) {
        BehaviourHelper& helper = collider->Add<BehaviourHelper>();
        helper.playerBehaviour = soldier;
        helper.targetDedector = target;
    }
}

// Adds the rings that spread on the water around a wading soldier. They lie flat and grow while
// they fade: one that starts at 0.9 m ends at about 2.5 m. They do not play by themselves, so
// `WadingRings` has to start them.
void AddWadingRings(Entity& character) {
    character.Add<WadingRings>().rings = character.AddChild("Rings").Add<ParticleSystem>(ParticleSettings{
        .playsOnEnable = false,
        .maxParticles = 12,
        .lifetime = {1, 1.4f},
        .size = {0.75f, 0.9f},
        .color = Color::Hex(0xDCE6F0, 0.6f),
        .sizeOverLife = {{0, 1}, {1, 2.8f}},
        .colorOverLife = {{{0, Colors::White}, {1, Colors::Clear}}},
        .look = {.sprite = Sprite::Ring},
        .facing = ParticleFacing::Flat,
    });
}

// Builds the whole player below `root`. The root is on the `PLAYER` layer, the character below it
// on `PLAYER_COLLIDER` and the hit zones on `PLAYER_BOUNDS`, so physics can treat the three
// differently.
void BuildPlayer(Entity& root) {
    root.SetTag("Player").SetLayer(GameLayers::PLAYER);
    PlayerBehaviour& soldier = root.Add<PlayerBehaviour>();
    soldier.onlinePlayer = {root.Add<Online::NetworkView>(), root.Add<Network::RelayPlayerVariableView>()};
    soldier.onlinePlayer.playerVariableView->playerBehaviour = soldier;
    // All the steps below attach their parts to `playerObject`, so it must exist before the first
    // of them runs.
    soldier.playerObject = root.AddChild("Character_Base");
    root.Add<Vehicle::SoldierSeat>().soldier = soldier;

    const SoldierModel model = BuildSoldier(*soldier.playerObject);
    // `AddBody` must come before `AddPresence`. Otherwise the list of hit zones would still be
    // empty, and only the character itself would get a helper.
    AddBody(soldier, model);
    AddRig(soldier, model.figure);
    AddPresence(soldier);
    AddSoldierSounds(soldier);
    AddWadingRings(*soldier.playerObject);
    // The camera is built first, as the argument, because each weapon keeps a copy of the scope
    // settings that it returns.
    AddSoldierWeapons(soldier, AddSoldierCamera(soldier));
    AddSoldierCanvases(soldier);
    // The `SoldierHud` must be on the root by now, so this stays after the canvases.
    root.Get<UI::SoldierHud>()->enemySleeves = BuildEnemySleeves(*soldier.playerObject, model.figure);
}

// Makes the render settings of a match's cameras. Both tables go by quality level, so a new level
// needs an entry in each. Elements missing from `EffectDistances` would silently become 0.
GameCore::LayerRenderConfigs RenderConfigs() {
    // The draw distances of effects such as bullet marks, by quality level (m). Figures have no such limit, because
    // they must be visible as far as they can shoot.
    constexpr std::array<float, QualityLevelCount> EffectDistances{400, 800, 0, 0};
    constexpr float FarPlane = 2500;  // reaches the skyline of the largest map (m)
    GameCore::LayerRenderConfigs configs{.renderDistance = {FarPlane}};
    configs.terrainQualitys = {{{16, 20, 0.5f}, {6, 36, 1}, {5, 44, 1}, {3, 60, 1.3f}}};
    for (int level = 0; level < QualityLevelCount; ++level) {
        // Only the `FX` layer gets a distance here, for example 800 at level 1. The other layers
        // keep the default of `layerDistances`.
        configs.layerDistances[level][GameLayers::FX] = EffectDistances[level];
    }
    return configs;
}

// Adds the kill camera as a chain: the pivot sits 1.3 m above the rig, the container 2.9 m behind
// the pivot, and the camera is on the container. `KillCam` and `CameraCollision` share the pivot,
// so both work on the same arm.
void AddKillCam() {
    Entity& rig = CreateEntity("KillCam");
    GameCore::KillCam& killCam = rig.Add<GameCore::KillCam>();
    CameraCollision& collision = rig.Add<CameraCollision>();
    collision.pivot = rig.AddChild("Pivot").SetLocalPose({0, 1.3f, 0}, Euler(14, 25, 0));
    killCam.pivot = collision.pivot;
    collision.cameraContainer = collision.pivot->AddChild("CameraContainer").SetLocalPosition({0, 0, -2.9f});
    killCam.mainCamera = collision.cameraContainer->Add<Camera>();
    killCam.mainCamera->priority = 1;
    // The camera exists for the whole match but starts disabled, so that it does not take over the
    // player's view. It must be enabled to show a kill.
    killCam.mainCamera->SetEnabled(false);
    collision.cameraContainer->Add<GameCore::CameraRenderConfigs>();
}

void KeepLayersApart() {
    using namespace GameLayers;
    // Each row names a layer and the layers that it must pass through. A pair that is not listed
    // keeps its setting, so a new layer collides with these unless it is added here.
    // `FRIENDLY_PROJECTTILE` is in its own row, so that two such projectiles do not hit each
    // other.
    const std::pair<int, std::vector<int>> strangers[] = {
        {PLAYER_COLLIDER, {VEHICLE_BLOCK, COVER_INVISIBLE}},
        // Friendly projectiles hit only the world and enemies.
        {FRIENDLY_PROJECTTILE,
         {PLAYER_BOUNDS, PLAYER_COLLIDER, PLAYER, IN_VEHICLE_PLAYER, VEHICLE, VEHICLE_BLOCK, HELICPTER_ROTOR,
          IGNORE_SHOT, FRIENDLY_PROJECTTILE}},
        // Rotors hit only the world and other vehicles.
        {HELICPTER_ROTOR, {PLAYER_BOUNDS, PLAYER_COLLIDER, PLAYER, IN_VEHICLE_PLAYER, ENEMY, ENEMY_BOUND, ENEMY_BLOCK}},
    };
    for (const auto& [layer, others] : strangers) {
        for (const int other : others) {
            Physics::SetLayersCollide(layer, other, false);
        }
    }
    constexpr int Layers = 32;
    // The loop also reaches `IGNORE_RAYCAST` itself, so objects on that layer collide with
    // nothing, not even with one another.
    for (int other = 0; other < Layers; ++other) {
        Physics::SetLayersCollide(IGNORE_RAYCAST, other, false);
    }
}

}  // namespace

void AddSoldierAssets(Assets& assets) {
    // Registering creates no entity. The template only holds `BuildPlayer`, which runs when a
    // soldier is made from it.
    assets.Add<Template>(SoldierTemplatePath, [] { return Template{"RelayPlayer", BuildPlayer}; });
    assets.Add<GameCore::LayerRenderConfigs>("LayerRenderConfigs", RenderConfigs);
}

void AddSoldierServices() {
    AddKillCam();
    Entity& nightVision = CreateEntity("NightVision");
    // The right side of the assignment runs first, so the effect is already on the entity when the
    // manager that refers to it is added.
    nightVision.Add<GameCore::NightVisionManager>().volume =
        nightVision.Add<PostEffect>("Night vision", Gradings::NightVision, 0);
    AddImpactPools(CreateEntity("ObjectPooling"));
    KeepLayersApart();
}

}  // namespace Content
