#include "content/templates/vehicles/vehicle_weapons.h"

#include "content/effects/effects.h"
#include "content/models/vehicles/vehicle_model.h"
#include "content/sounds/sounds.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/camera/camera_render_configs.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "game/match/vehicles/vehicle_weapon_view.h"
#include "rules/json_reader.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Vehicle;

namespace {

struct GunKind {
    const char* name;  ///< In the table of vehicle weapons.
    Sounds::TurretGun sounds;
    Item::BulletType cartridge;
    float flashSize;
};

/// Empty for those that nobody can serve.
std::optional<GunKind> KindOf(Mount mount) {
    using Item::BulletType;
    using Sounds::TurretGun;
    switch (mount) {
        case Mount::LightGun:
            return GunKind{"lightMachineGun", TurretGun::LightMachineGun, BulletType::_7x62_51mm, 1.5f};
        case Mount::ShieldedGun:
            return GunKind{"heavyMachineGun", TurretGun::HeavyMachineGun, BulletType::_12x7_99mm, 2.1f};
        case Mount::RemoteGun:
            return GunKind{"remoteMachineGun", TurretGun::HeavyMachineGun, BulletType::_12x7_99mm, 0.9f};
        case Mount::LightCannon: return GunKind{"lightCannon", TurretGun::LightCannon, BulletType::_12x7_99mm, 1.6f};
        default: return std::nullopt;
    }
}

VehicleWeaponAudio SoundsOf(Sounds::TurretGun gun) {
    const Sounds::TurretSounds clips = Sounds::OfTurret(gun);
    return {.Fire1P{.clip = clips.fire1P},
            .Fire3P{.clip = clips.fire3P,
                    .group = AudioGroup::Exterior,
                    .spatialBlend = 1,
                    .minDistance = 14,
                    .maxDistance = 200},
            .FireDistant{.clip = clips.fireDistant,
                         .group = AudioGroup::Exterior,
                         .spatialBlend = 1,
                         .minDistance = 90,
                         .maxDistance = 1000},
            .ZoomSound{.clip = clips.zoom, .volume = 0.5f},
            .HeatSound{.clip = clips.heat, .minDistance = 3, .maxDistance = 60}};
}

Ref<Camera> AddSight(Entity& sight, float fieldOfView) {
    Entity& eye = sight.AddChild("Weapon camera").SetActive(false);
    Camera& camera = eye.Add<Camera>();
    camera.fieldOfView = fieldOfView;
    eye.Add<GameCore::CameraRenderConfigs>();
    return camera;
}

/// He stands on the turning ring, with both hands on the gun.
void AddOpenSeat(VehicleWeaponBehaviour& weapon, const StationModel& station, const StationPlace& place) {
    constexpr Vec3 Elbow{0.6f, 0.95f, -0.2f};  // beside the gunner, on the right
    const Vec3 soles = place.seat.pose.position - place.ring;
    weapon.seatTransform = station.ring->AddChild("Gunner").SetLocalPosition(soles);
    weapon.weaponAnim = "Standup_0";
    VehicleIK& grips = weapon.weaponSettings.grips;
    for (const std::size_t side : {0, 1}) {
        const float outward = side == 0 ? -1 : 1;
        const Pose& hand = place.hands[side];
        grips.wheelTargetPositions[side] = station.cradle->AddChild("Grip").SetLocalPose(hand.position, hand.rotation);
        grips.wheelBendGoalPositions[side] =
            station.ring->AddChild("Elbow").SetLocalPosition(soles + Elbow * Vec3(outward, 1, 1));
    }
}

/// He sits in the hull, and sees what the gun sees.
void AddInnerSeat(VehicleWeaponBehaviour& weapon, const StationPlace& place) {
    const Engine::Pose& seat = place.seat.pose;
    weapon.seatTransform =
        weapon.vehicleBehaviour->GetEntity().AddChild("Gunner").SetLocalPose(seat.position, seat.rotation);
    weapon.weaponAnim = "Passanger_0";
}

VehicleWeaponBehaviour& AddWeapon(Entity& root, VehicleBehaviour& vehicle, const StationModel& station,
                                  const StationPlace& place, const GunKind& kind) {
    root.SetLocalPosition(place.cradle);
    VehicleWeaponBehaviour& weapon = root.Add<VehicleWeaponBehaviour>();
    weapon.weaponAbilities = Rules::Essential(VehicleWeaponAbilities::Load(kind.name));
    weapon.vehicleBehaviour = vehicle;
    weapon.pw = root.Add<Online::NetworkView>();
    root.Add<Network::VehicleWeaponView>().weapon = weapon;

    VehicleWeaponRotar& rotar = root.Add<VehicleWeaponRotar>();
    rotar.vehicleWeaponBehaviour = weapon;
    rotar.pivot = root.AddChild("Pivot").SetLocalRotation(Engine::Euler(0, place.bearing, 0));
    rotar.ring = station.ring;
    rotar.cradle = station.cradle;
    rotar.pitch_minLimit = -place.highestPitch;
    rotar.pitch_maxLimit = -place.lowestPitch;
    rotar._newX = place.bearing;
    weapon.weaponRotar = rotar;

    weapon.weaponSettings.weaponCamera = AddSight(*station.sight, weapon.weaponAbilities.zoomFOV.front());
    weapon.weaponSettings.raycastPoint = station.muzzle->AddChild("FirePoint");
    if (weapon.IsRemote()) {
        AddInnerSeat(weapon, place);
    } else {
        AddOpenSeat(weapon, station, place);
    }

    ParticleSystem& flash = AddMuzzleFlash(*station.muzzle, kind.flashSize);
    AddTracer(flash, 0);
    Entity& port = station.cradle->AddChild("Ejection port").SetLocalPose({0.1f, 0, 0}, Engine::Euler(-20, 90, 0));
    weapon.weaponEffects = {flash, AddCasings(port, kind.cartridge)};
    weapon.weaponAudio = SoundsOf(kind.sounds);
    return weapon;
}

}  // namespace

void AddWeapons(VehicleBehaviour& vehicle, const VehicleModel& model, const VehiclePlaces& places) {
    Entity& holder = vehicle.GetEntity().AddChild("Weapons");
    for (std::size_t index = 0; index < places.stations.size(); ++index) {
        const StationPlace& place = places.stations[index];
        if (const std::optional<GunKind> kind = KindOf(place.mount)) {
            vehicle.seats.weaponBehaviours.emplace_back(
                AddWeapon(holder.AddChild(kind->name), vehicle, model.stations[index], place, *kind));
        }
    }
}

}  // namespace Content
