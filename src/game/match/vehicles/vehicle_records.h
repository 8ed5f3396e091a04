/// The plain records that a vehicle holds. The code in src/content/ fills in the references.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "engine/render/resources.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Collider;
class MeshRenderer;
class RigidBody;
}  // namespace Engine

namespace Online {
class NetworkView;
}

namespace Kestrum::InputSystem {
class VehicleInputSystem;
}

namespace Kestrum::Morvask2 {
class VehicleVisualManager;
namespace Network {
class VehicleVariableView;
}
}  // namespace Kestrum::Morvask2

namespace Kestrum::Morvask2::Vehicle {

class AttackWeaponBehaviour;
class DriverRocketLauncher;
class VehicleAudioManager;
class VehicleCamera;
class VehicleDrive;
class VehicleVisualEffects;
class VehicleWeaponBehaviour;

struct VehicleCompoments {
    Ref<RigidBody> body;
    Ref<VehicleDrive> drive;
    Ref<InputSystem::VehicleInputSystem> vehicleInput;
    Ref<VehicleVisualEffects> vehicleVisualEffect;  ///< Only on land vehicles, as is the audio manager.
    Ref<VehicleCamera> vehicleCamera;
    Ref<VehicleAudioManager> vehicleAudioManager;
    Ref<DriverRocketLauncher> driverWeapon;  ///< Only on attack helicopters, as is the next.
    Ref<AttackWeaponBehaviour> attackWeaponBehaviour;
};

/// The parts that disappear in an explosion. Each may be empty.
struct VehicleParts {
    Ref<Entity> Window;
    Ref<Entity> Props;
    Ref<Entity> DoorColliders;
    Ref<Entity> LightsRoot;
};

/// Where a soldier's hands go, left and right, to hold a steering wheel or a gun.
struct VehicleIK {
    std::array<Ref<Entity>, 2> wheelTargetPositions;    ///< the fists
    std::array<Ref<Entity>, 2> wheelBendGoalPositions;  ///< the elbows
};

struct VehicleRenderer {
    std::vector<Ref<MeshRenderer>> ExpolisionRenderer;  ///< These turn to scrap.
    TextureRef ScrapTexture;                            ///< The texture of a wreck, tinted with `ScrapTint`.
    Color ScrapTint;
    Ref<VehicleVisualManager> vehicleVisualManager;
    std::vector<Ref<Entity>> HidePartsInFPS;  ///< Parts that would hide the road from the driver.
};

struct VehicleMultiplayerParameters {
    Ref<Online::NetworkView> pw;
    Ref<Network::VehicleVariableView> vehicleView;
};

/// How the world is seen and heard from a seat.
struct SeatPosition {
    std::string animation = "Passanger_0";  ///< The animator state of whoever sits there.
    Vec3 eyes;                              ///< in the seat's space
    bool applyInteriorEffect = true;        ///< The cabin muffles the sounds of the world.
    std::optional<Pose> specialPosition;    ///< For a seat under armour: its sight, in the vehicle's space.
};

/// The driver's seat is 0 and the commander's 1; an ambulance's last ones are stretchers. The gunners' seats count from
/// `FirstGunner`, in the order of their guns.
struct VehicleSeats {
    static constexpr int FirstGunner = 100;

    std::vector<Ref<Entity>> seat;
    std::vector<SeatPosition> seatPositions;  ///< One for each seat.
    std::vector<Ref<Entity>> exitPosition;
    std::vector<Ref<VehicleWeaponBehaviour>> weaponBehaviours;
};

}  // namespace Kestrum::Morvask2::Vehicle
