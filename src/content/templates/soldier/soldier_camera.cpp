/*
 * Builds the player's camera as a chain of nested entities, so that each can be moved without
 * changing the offsets of the others. From the pivot, one branch leads through the helper,
 * container and transform to the camera, and the other leads to the scope point, where an aimed
 * weapon sways. The camera and its script are stored in the soldier, and the scope settings are
 * returned for `AddSoldierWeapons`.
 */
#include "content/screens/controls/sights.h"
#include "content/screens/kit/kit.h"
#include "content/templates/soldier/soldier_parts.h"
#include "engine/render/camera.h"
#include "game/match/soldier/aim_motion.h"
#include "game/match/soldier/camera/camera_render_configs.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/soldier/weapon/scope_overlay.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Player;

namespace {

constexpr Vec3 PivotPosition{0, 1.55f, 0};
// From the pivot.
constexpr Vec3 ShoulderView{0.5f, 0.22f, -2.7f};
constexpr Vec3 RifleShift{0.28f, 0, 0.7f};
constexpr Vec3 AimingEye{0.08f, 0.06f, 0.1f};

/// Makes an aimed weapon sway. Its entity is between the eye and the weapon.
Entity& AddWeaponMount(Entity& eye, PlayerBehaviour& soldier) {
    // Sway and bob are on two nested entities, so that their movements add up. The inner one is
    // returned, because what hangs from it gets both.
    Entity& sway = eye.AddChild("WeaponSway");
    Utilitis::WeaponSway& lag = sway.Add<Utilitis::WeaponSway>();
    lag.playerBehaviour = soldier;
    lag.amount = 0.0015f;
    lag.maxAmount = 0.004f;
    Entity& bob = sway.AddChild("HeadBob");
    Utilitis::HeadBob& steps = bob.Add<Utilitis::HeadBob>();
    steps.playerBehaviour = soldier;
    steps.bobbingAmount = 0.001f;
    return bob;
}

Ref<Ui::Group> AddBlackScreen(Entity& parent) {
    // The order is one below the HUD's, so the black covers the view but not the HUD.
    return Screen("BlackCanvas", Theme::Order::Hud - 1)
        .AttachTo(parent)
        .Children(Block(Theme::Ink))
        .Faded()
        .Get<Ui::Group>();
}

}  // namespace

Weapon::WeaponScopeSettings AddSoldierCamera(PlayerBehaviour& soldier) {
    // The camera is a child of the soldier's root and not of `playerObject`, so it does not turn
    // with the character.
    Entity& root = soldier.GetEntity().AddChild("PlayerCamera");
    PlayerCamera& rig = root.Add<PlayerCamera>();
    rig.playerBehaviour = soldier;
    rig.playerCameraSettings.rifleCameraPosition = RifleShift;
    rig.pivot = root.AddChild("Pivot").SetLocalPosition(PivotPosition);
    rig.scopePoint = rig.pivot->AddChild("ScopePoint").SetLocalPosition(AimingEye);
    rig.cameraPositionHelper = rig.pivot->AddChild("CameraPositionHelper");
    // With the helper at the pivot, the camera stands 1.55 + 0.22 = 1.77 m high, 0.5 m to the
    // right and 2.7 m behind.
    rig.cameraContainer = rig.cameraPositionHelper->AddChild("CameraContainer").SetLocalPosition(ShoulderView);
    rig.cameraTransform = rig.cameraContainer->AddChild("CameraTransform");
    Entity& lens = rig.cameraTransform->AddChild("Main Camera");
    rig.mainCamera = lens.Add<Camera>();
    lens.Add<GameCore::CameraRenderConfigs>();
    rig.blackCanvas = AddBlackScreen(root);

    soldier.playerCompoments.playerCameraScript = rig;
    soldier.playerCompoments.playerCamera = rig.mainCamera;
    return {AddWeaponMount(*rig.scopePoint, soldier), AddScopeOverlay(root)};
}

}  // namespace Content
