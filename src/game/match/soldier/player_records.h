/// The plain records that a soldier holds. The code in src/content/ fills in the references.
#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "engine/scene/entity.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/item_kinds.h"

namespace Engine {
class AimSolver;
class Camera;
class Collider;
class FullBodySolver;
class LimbSolver;
class LookAtSolver;
class RecoilSolver;
}  // namespace Engine

namespace Online {
class NetworkView;
}

namespace Kestrum::UI {
enum class PlayerNotificationType;
}

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Kestrum::Morvask2 {
class PlayerVisiualManager;
namespace Network {
class RelayPlayerVariableView;
}
}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::Player {

class PlayerCamera;
class SoldierCanvases;
namespace Audio {
class CharacterSounds;
}
namespace Weapon {
class PlayerWeapon;
}

/// Values of a soldier's weapon index.
inline constexpr int NoWeapon = -1;
inline constexpr int PrimarySlot = 0;
inline constexpr int SecondarySlot = 1;

inline constexpr int NoEmote = -1;

/// The camera and the canvases are switched off on other players' soldiers.
struct PlayerCompoments {
    Ref<Entity> cameraRaycastPosition;  ///< Its +z is the line of sight, which begins beside the soldier. Streamed.
    Ref<PlayerCamera> playerCameraScript;
    Ref<Camera> playerCamera;
    Ref<InputSystem::MobileInput> inputManager;
    Ref<SoldierCanvases> playerCanvasManager;
    Ref<RecoilSolver> recoil;
    Ref<Ui::Image> HitMarker;
    Ref<Entity> playerNotificationParent;
    Template playerNotificationPrefab;
};

struct PlayerFPSBody {
    int id = 0;  ///< The suit's id.
    Ref<Entity> model;
};

struct PlayerBody {
    Ref<Collider> headCollider;
    Ref<Entity> MainHead;
    Ref<Entity> Body;
    Ref<Entity> FPSBody;  ///< The arms alone.
    Ref<Entity> BackpackRoot;
    std::vector<PlayerFPSBody> allFpsBody;
    std::vector<Ref<Entity>> layerObjects;  ///< The hit zones.
};

/// Who a player is and what he wears, by catalogue id. The defaults are those of a new account.
struct PlayerAllValue {
    int level = 0;
    int characterFace = 0;
    int flag = 0;
    int primaryWeapon = Item::StartingWeapon;
    int secondaryWeapon = Item::NothingEquipped;
    int mainVehicle = Item::StartingVehicle;
    int bag = Item::NoBackpack;
    int helmet = Item::NoHelmet;
    int suit = Item::StartingSuit;
    int vest = Item::NoVest;
    int extra = Item::NoExtra;
};

/// The attachments of one carried weapon.
struct WeaponItemCache {
    int skin = Item::DefaultSkin;
    int scope = Item::NoScope;
    int grip = Item::NoGrip;
    int muzzle = Item::NoMuzzle;
};

struct PlayerItems {
    Ref<PlayerVisiualManager> visualManager;
    PlayerAllValue allValues;
    bool twoWeapon = false;
    WeaponItemCache weapon1;
    WeaponItemCache weapon2;
};

struct PlayerMultiplayerParameters {
    Ref<Online::NetworkView> pw;
    Ref<Network::RelayPlayerVariableView> playerVariableView;
};

struct PlayerCrouchParameters {
    float CharacterHeightCrouching = 1.2f;  ///< m
    Vec3 CharacterCenterCrouching{0, 0.6f, 0};
};

struct PlayerIKParameters {
    Ref<Entity> RightHandIKTarget;
    Ref<AimSolver> aimIK;
    Ref<LimbSolver> leftHandIK;
    Ref<LimbSolver> rightHandIK;
    Ref<FullBodySolver> fullBodyIK;
    Ref<LookAtSolver> lookIK;
};

/// Which solvers should be at work. The owner decides, and the stream tells the mirrors.
struct SolverWishes {
    bool aimIK = false;
    bool limbIK = false;
    bool lookIK = false;
};

struct PlayerAudioParameters {
    Ref<Audio::CharacterSounds> characterSound;
};

struct PlayerWeaponSettings {
    Ref<Entity> WeaponHolder_R;  ///< Where the primary weapon is slung.
    Ref<Entity> WeaponHolder_L;
    Ref<Entity> HandHolder;
    Ref<Weapon::PlayerWeapon> CurrentWeapon;  ///< The one in hand, or the last one held.
    Ref<Weapon::PlayerWeapon> FirstWeapon;
    Ref<Weapon::PlayerWeapon> SecondWeapon;
    std::vector<Ref<Weapon::PlayerWeapon>> allWeapons;  ///< By catalogue id.
};

}  // namespace Kestrum::Morvask2::Player
