/*
 * Arms a vehicle with whatever its model and places provide. Each station becomes a
 * VehicleWeaponBehaviour in the list of the seats, rockets become the driver's launcher, and a gun
 * below the nose becomes the weapon computer, which also fires the guided missiles. The model
 * supplies the moving parts and the places supply positions and limits, matched by index. The
 * figures for guns and computer are loaded by the name of the vehicle's weapon, and a failed load
 * throws. Within a weapon the seat must be made before the grips, which are placed relative to it.
 */
#include "content/templates/vehicles/vehicle_weapons.h"

#include "content/effects/effects.h"
#include "content/models/vehicles/vehicle_model.h"
#include "content/pictures/painted.h"
#include "content/screens/hud/hud.h"
#include "content/sounds/sounds.h"
#include "content/templates/ordnance.h"
#include "engine/audio/audio_source.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/soldier/camera/camera_render_configs.h"
#include "game/match/soldier/camera/vision_modes.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/gatling_barrel.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "game/match/vehicles/vehicle_weapon_view.h"
#include "rules/catalogue.h"
#include "rules/json_reader.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Vehicle;

namespace {

/// How a mount looks and sounds when it fires.
struct GunKind {
    Sounds::TurretGun sounds;
    // Decides which casings are thrown out, not what damage the gun does.
    Item::BulletType cartridge;
    float flashSize;  ///< small enough to leave the sight free
};

// The default covers the main gun and any mount without a case. For a main gun, the cartridge and
// the flash are those of the machine gun beside it, because the blast of its shells comes from
// AddShells.
GunKind KindOf(Mount mount) {
    using Item::BulletType;
    using Sounds::TurretGun;
    switch (mount) {
        case Mount::LightGun: return {TurretGun::LightMachineGun, BulletType::_7x62_51mm, 0.45f};
        case Mount::ShieldedGun: return {TurretGun::HeavyMachineGun, BulletType::_12x7_99mm, 1.3f};
        case Mount::RemoteGun: return {TurretGun::HeavyMachineGun, BulletType::_12x7_99mm, 0.9f};
        case Mount::LightCannon: return {TurretGun::LightCannon, BulletType::_12x7_99mm, 1.6f};
        default: return {TurretGun::MainGun, BulletType::_7x62_51mm, 1.2f};
    }
}

// Shots have separate clips for the gunner and for those outside. The gunner's keep the default
// settings, while the outside ones have a position in space. A shot is covered by two of these,
// one set for 200 m and one for 1000 m, and a cannon carries to 2000 m.
VehicleWeaponAudio SoundsOf(Sounds::TurretGun gun) {
    const Sounds::TurretSounds clips = Sounds::OfTurret(gun);
    return {.Fire1P{.clip = clips.fire1P},
            .Fire3P{.clip = clips.fire3P,
                    .group = AudioGroup::Exterior,
                    .spatialBlend = 1,
                    .minDistance = 35,
                    .maxDistance = 200,
                    .width = 10},
            .FireDistant{.clip = clips.fireDistant,
                         .group = AudioGroup::Exterior,
                         .spatialBlend = 1,
                         .minDistance = 38,
                         .maxDistance = 1000},
            .Cannon1P{.clip = clips.cannon},
            .Cannon3P{.clip = clips.cannonOutside,
                      .group = AudioGroup::Exterior,
                      .spatialBlend = 1,
                      .minDistance = 60,
                      .maxDistance = 2000,
                      .width = 10},
            .ZoomSound{.clip = clips.zoom, .volume = 0.5f},
            .HeatSound{.clip = clips.heat, .minDistance = 3, .maxDistance = 60},
            .ReloadSound{.clip = clips.reload}};
}

// The camera starts inactive, so it does not draw until someone uses the sight. As a child of the
// sight it turns with whatever carries that.
Ref<Camera> AddSight(Entity& sight, float fieldOfView) {
    Entity& eye = sight.AddChild("Weapon camera").SetActive(false);
    Camera& camera = eye.Add<Camera>();
    camera.fieldOfView = fieldOfView;
    camera.subjectDistance = 3.5f;  // Hides trees that are closer, whose twigs would block the view.
    eye.Add<GameCore::CameraRenderConfigs>();
    return camera;
}

/// Adds a seat in the hull. The gunner sees through the gun's camera.
void AddInnerSeat(VehicleWeaponBehaviour& weapon, const StationPlace& place) {
    const Engine::Pose& seat = place.seat.pose;
    // The seat hangs on the vehicle's root, so the gunner does not turn with the turret.
    weapon.seatTransform =
        weapon.vehicleBehaviour->GetEntity().AddChild("Gunner").SetLocalPose(seat.position, seat.rotation);
    weapon.weaponAnim = "Passanger_0";
}

/// Adds a place for a gunner who stands on the turning ring.
void AddRingSeat(VehicleWeaponBehaviour& weapon, const StationModel& station, const StationPlace& place) {
    // The place is given in the vehicle's space, but the seat hangs on the ring so that it turns
    // with it. The ring's own position is therefore subtracted: a seat at z -0.4 on a ring at -0.1
    // gets -0.3.
    weapon.seatTransform = station.ring->AddChild("Gunner").SetLocalPosition(place.seat.pose.position - place.ring);
    weapon.weaponAnim = "Standup_0";
    weapon.fallenAnim = "Open Tower Die";
}

/// Places both hands of the gunner on the gun.
void AddGrips(VehicleWeaponBehaviour& weapon, const StationModel& station, const StationPlace& place) {
    const bool stands = place.seat.posture == Posture::Standing;
    const Vec3 elbow{0.6f, stands ? 0.95f : 0.6f, -0.2f};  // beside the gunner, on the right
    VehicleIK& grips = weapon.weaponSettings.grips;
    // Side 0 is the left and 1 the right. The elbow is given for the right, and a factor of -1 on
    // x mirrors it, so 0.6 becomes -0.6.
    for (const std::size_t side : {0, 1}) {
        const float outward = side == 0 ? -1 : 1;
        const Pose& hand = place.hands[side];
        // The grips hang on the cradle, so the hands follow the gun when it is raised or lowered.
        grips.wheelTargetPositions[side] = station.cradle->AddChild("Grip").SetLocalPose(hand.position, hand.rotation);
        // The seat itself must have no other child than the gunner.
        Entity& base = *weapon.seatTransform->Parent();
        // The elbow is worked out in the seat's space and passed on in world space, because its
        // parent is the seat's parent. The seat must therefore be set before AddGrips runs.
        grips.wheelBendGoalPositions[side] =
            base.AddChild("Elbow").SetPosition(weapon.seatTransform->TransformPoint(elbow * Vec3(outward, 1, 1)));
    }
}

// Cannons and guided missiles have pictures of their own, and any other class gets the belt. The
// coordinates run from 0 to 1 with y growing downwards, so a top is smaller than a foot.
Ui::Picture IconOf(TankWeaponClass weapon) {
    // Draws one cartridge with a pointed tip. The sides end 0.24 below the top, so the shell with
    // its top at 0.04 narrows from 0.28 upwards.
    const auto round = [](Painter& painter, float x, float halfWidth, float top, float foot) {
        painter.Polygon({{x - halfWidth, foot},
                         {x - halfWidth, top + 0.24f},
                         {x - halfWidth * 0.6f, top + 0.1f},
                         {x, top},
                         {x + halfWidth * 0.6f, top + 0.1f},
                         {x + halfWidth, top + 0.24f},
                         {x + halfWidth, foot}});
    };
    if (weapon == TankWeaponClass::Cannon) {
        // The helper is captured by value, so the drawing function does not depend on this call's
        // local variables.
        return Painted("weapons/shell", [round](Painter painter) {
            round(painter, 0.5f, 0.17f, 0.04f, 0.8f);
            painter.Rectangle({0.31f, 0.85f}, {0.69f, 0.95f});
        });
    }
    if (weapon == TankWeaponClass::TV_GuidedMissle) {
        return Painted("weapons/missile", [](Painter painter) {
            painter.Polygon({{0.42f, 0.9f}, {0.42f, 0.18f}, {0.5f, 0.04f}, {0.58f, 0.18f}, {0.58f, 0.9f}});
            painter.Polygon(
                {{0.24f, 0.94f}, {0.24f, 0.8f}, {0.5f, 0.62f}, {0.76f, 0.8f}, {0.76f, 0.94f}, {0.5f, 0.84f}});
            painter.Polygon({{0.3f, 0.48f}, {0.5f, 0.34f}, {0.7f, 0.48f}, {0.5f, 0.46f}});
        });
    }
    return Painted("weapons/belt", [round](Painter painter) {
        for (const float x : {0.2f, 0.5f, 0.8f}) {
            round(painter, x, 0.1f, 0.14f, 0.86f);
        }
    });
}

/// Adds the main gun's shells and the ammunition of the machine gun beside it.
void AddShells(VehicleWeaponBehaviour& weapon, const StationModel& station) {
    const bool isHowitzer = weapon.System() == WeaponSystem::Artillery;
    for (const VehicleSubWeaponAbilities& abilities : weapon.weaponAbilities.sets) {
        // The reference is used only until the next set is added, because growing the list may
        // move its elements.
        SpecialWeaponSet& set = weapon.TankWeapons.emplace_back();
        set.abilities = abilities;
        set.icon = IconOf(abilities.WepClass);
        // Other sets keep just their figures and icon. A shell, a blast and a marker on the map
        // belong to cannons.
        if (set.IsCannon()) {
            set.ProjectilePrefab =
                ShellTemplate(isHowitzer ? ExplosionType::M107 : ExplosionType::Hesh, abilities.shell);
            set.muzzleEffect = CannonBlast();
            set.groundEffect = CannonDust();
            set.MinimapMarker = ImpactMarker();
        }
    }
    // Shells leave from the main barrel, while the bullets of such a weapon start at the coaxial
    // muzzle that AddWeapon makes.
    weapon.weaponSettings.cannonBarrelPoint = station.muzzle->AddChild("ShellPoint");
}

VehicleWeaponBehaviour& AddWeapon(Entity& root, VehicleBehaviour& vehicle, const StationModel& station,
                                  const StationPlace& place) {
    constexpr Vec3 CoaxialMuzzle{-0.25f, 0.06f, 0.62f};  // in the cradle's space
    const GunKind kind = KindOf(place.mount);
    root.SetLocalPosition(place.cradle);
    VehicleWeaponBehaviour& weapon = root.Add<VehicleWeaponBehaviour>();
    weapon.weaponAbilities = Rules::ValueOrThrow(VehicleWeaponAbilities::Load(vehicle.vehicleAbilities->weapon));
    weapon.vehicleBehaviour = vehicle;
    weapon.pw = root.Add<Online::NetworkView>();
    root.Add<Network::VehicleWeaponView>().weapon = weapon;

    VehicleWeaponRotar& rotar = root.Add<VehicleWeaponRotar>();
    rotar.vehicleWeaponBehaviour = weapon;
    // The pivot faces the direction in which the gun rests, which need not be ahead.
    rotar.pivot = root.AddChild("Pivot").SetLocalRotation(Engine::Euler(0, place.bearing, 0));
    rotar.ring = station.ring;
    rotar.cradle = station.cradle;
    rotar.weaponRecoilPart = station.barrel;
    // A positive pitch points down, so the limits swap places and signs. A gun that reaches from
    // -10 to 60 degrees gets -60 as its minimum and 10 as its maximum.
    rotar.pitch_minLimit = -place.highestPitch;
    rotar.pitch_maxLimit = -place.lowestPitch;
    // A turn of 180 degrees to each side is a full circle, so no limit is needed.
    rotar.useYawLimit = place.widestTurn < 180;
    // A gun that faces backwards at 180 degrees and turns 60 to each side gets limits of 120 and
    // 240.
    rotar.yaw_minLimit = place.bearing - place.widestTurn;
    rotar.yaw_maxLimit = place.bearing + place.widestTurn;
    // Starts the aim at the resting direction. Zero would lie outside the limits of a gun that
    // faces backwards.
    rotar._newX = place.bearing;
    weapon.weaponRotar = rotar;

    // The view of a howitzer's gunner stays level, because the barrel points into the sky.
    const bool staysLevel = weapon.System() == WeaponSystem::Artillery;
    // The panorama hangs on the ring, so it turns with the gun but does not rise with the barrel.
    // Its position is taken relative to the ring, as in AddRingSeat.
    Entity& sight =
        staysLevel ? station.ring->AddChild("Panorama").SetLocalPosition(place.sight - place.ring) : *station.sight;
    weapon.weaponSettings.weaponCamera = AddSight(sight, weapon.weaponAbilities.zoomFOV.front());
    // Sets of ammunition mean that the main barrel fires shells. The bullets, their flash and
    // their tracers then move to a muzzle beside it. Without sets they use the barrel itself.
    const bool firesShells = !weapon.weaponAbilities.sets.empty();
    Entity& muzzle =
        firesShells ? station.cradle->AddChild("Coaxial muzzle").SetLocalPosition(CoaxialMuzzle) : *station.muzzle;
    weapon.weaponSettings.raycastPoint = muzzle.AddChild("FirePoint");
    if (firesShells) {
        AddShells(weapon, station);
    }
    if (place.seat.posture == Posture::Standing) {
        AddRingSeat(weapon, station, place);
    } else {
        AddInnerSeat(weapon, place);
    }
    // Only an open mount has handles to hold. By now either branch above has set the seat, which
    // AddGrips needs.
    if (weapon.System() == WeaponSystem::OpenTower) {
        AddGrips(weapon, station, place);
    }

    ParticleSystem& flash = AddMuzzleFlash(muzzle, kind.flashSize);
    AddTracer(flash, 0);
    // The port faces right and 20 degrees upwards, so the casings fly clear of the gun. It hangs
    // on the cradle and follows the aim.
    Entity& port = station.cradle->AddChild("Ejection port").SetLocalPose({0.1f, 0, 0}, Engine::Euler(-20, 90, 0));
    weapon.weaponEffects = {flash, AddCasings(port, kind.cartridge)};
    weapon.weaponAudio = SoundsOf(kind.sounds);
    return weapon;
}

/// Adds the flash and the sounds of launching a missile or rocket. The flash moves to each launch point in turn.
void AddLaunchEffects(HelicopterLauncher& launcher, VehicleBehaviour& vehicle) {
    const Sounds::HelicopterSounds sounds = Sounds::OfHelicopters();
    launcher.vehicleBehaviour = vehicle;
    // One flash serves all the launch points, so it hangs on the vehicle and not on a pad.
    launcher.flash = AddLaunchFlash(vehicle.GetEntity().AddChild("Launch"));
    launcher.Fire1P = {.clip = sounds.launch1P};
    launcher.Fire3P = {.clip = sounds.launch3P,
                       .group = AudioGroup::Exterior,
                       .spatialBlend = 1,
                       .minDistance = 25,
                       .maxDistance = 1200};
}

/// Adds the weapons that the co-pilot aims: the gun below the nose and the guided missiles, each with a camera.
void AddWeaponComputer(Entity& root, VehicleBehaviour& vehicle, const VehicleModel& model, const StationPlace& place) {
    constexpr float SideReach = 110;  // degrees
    // The gun is used without a check here, so the caller must make sure that the model has one.
    const StationModel& station = *model.chinGun;
    root.SetLocalPosition(place.cradle);
    AttackWeaponBehaviour& computer = root.Add<AttackWeaponBehaviour>();
    computer.weaponAbilities = Rules::ValueOrThrow(VehicleWeaponAbilities::Load(vehicle.vehicleAbilities->weapon));
    for (const VehicleSubWeaponAbilities& abilities : computer.weaponAbilities.sets) {
        computer.WeaponSets.push_back({.abilities = abilities, .icon = IconOf(abilities.WepClass)});
    }
    computer.vehicleBehaviour = vehicle;
    computer.pw = root.Add<Online::NetworkView>();
    root.Add<Network::AttackWeaponVariableView>().weapon = computer;

    AttackHeliWeaponRotar& rotar = root.Add<AttackHeliWeaponRotar>();
    rotar.vehicleWeaponBehaviour = computer;
    // Unlike the pivot in AddWeapon, this one is not turned, so the limits lie evenly to both
    // sides of straight ahead.
    rotar.pivot = root.AddChild("Pivot");
    rotar.ring = station.ring;
    rotar.cradle = station.cradle;
    rotar.pitch_minLimit = -place.highestPitch;
    rotar.pitch_maxLimit = -place.lowestPitch;
    // The side limit is fixed here, and the widest turn of the place is not used.
    rotar.useYawLimit = true;
    rotar.yaw_minLimit = -SideReach;
    rotar.yaw_maxLimit = SideReach;
    computer.weaponRotar = rotar;

    for (Ref<Camera>& camera : computer.m_computerCameras) {
        // Each weapon has a camera of its own on the same sight, so their zoom and effects can
        // differ.
        camera = AddSight(*station.sight, computer.weaponAbilities.zoomFOV.front());
    }
    // This needs the cameras from the loop above. The thermal picture belongs to the missiles'
    // camera alone, and the gun keeps a normal view.
    Entity& thermal = computer.m_computerCameras[AttackWeaponBehaviour::Missiles]->GetEntity();
    thermal.Add<PostEffect>("Thermal", Gradings::Thermal);
    thermal.Add<GameCore::ThermalCameraAdjust>();

    const VehicleWeaponAudio sounds = SoundsOf(Sounds::TurretGun::Gatling);
    computer.ZoomSound = sounds.ZoomSound;
    computer.gun.vehicleBehaviour = vehicle;
    computer.gun.pads = {station.muzzle};
    // Takes the shell of the first set, so the gun must come first in the loaded figures and the
    // list must not be empty.
    computer.gun.projectile = ShellTemplate(ExplosionType::_20mm, computer.weaponAbilities.sets.front().shell);
    computer.gun.flash = AddMuzzleFlash(*station.muzzle, 1.2f);
    computer.gun.Fire1P = sounds.Fire1P;
    computer.gun.Fire3P = sounds.Fire3P;
    Entity& port = station.cradle->AddChild("Ejection port").SetLocalPose({0.1f, 0, 0}, Engine::Euler(-20, 90, 0));
    computer.bulletCasingEffect = AddCasings(port, Item::BulletType::_12x7_99mm);
    GatlingBarrel& barrel = station.barrel->Add<GatlingBarrel>();
    // The sound of the spinning barrel starts at zero volume and is not set to play when enabled,
    // so the barrel has to start it and raise it.
    barrel.rotateAudioSource =
        station.barrel->Add<AudioSource>(AudioSettings{.clip = Sounds::OfHelicopters().barrelSpin,
                                                       .group = AudioGroup::Exterior,
                                                       .volume = 0,
                                                       .spatialBlend = 1,
                                                       .minDistance = 4,
                                                       .maxDistance = 80,
                                                       .loop = true});
    computer.gatlingBarrel = barrel;

    computer.missiles.pads = model.missiles;
    computer.missiles.projectile = GuidedMissileTemplate();
    // This also sets the launcher's vehicle, which the gun was given by hand above.
    AddLaunchEffects(computer.missiles, vehicle);
    vehicle.compoments.attackWeaponBehaviour = computer;
}

/// Adds the rocket pods. Both have the same number of rockets, and fire in turn.
void AddRocketPods(VehicleBehaviour& vehicle, const VehicleModel& model) {
    // The list holds all the rockets of one pod and then all those of the other. It must have an
    // even length, because the division drops a remainder.
    const std::size_t inPod = model.rockets.size() / 2;
    DriverRocketLauncher& launcher = vehicle.GetEntity().Add<DriverRocketLauncher>();
    HelicopterLauncher& pods = launcher.pods;
    for (std::size_t rocket = 0; rocket < inPod; ++rocket) {
        // Taking one rocket from each half by turns makes the pods alternate. With 14 rockets the
        // order is 7, 0, 8, 1 and so on up to 13, 6, so both sides empty evenly.
        pods.pads.push_back(model.rockets[inPod + rocket]);
        pods.pads.push_back(model.rockets[rocket]);
    }
    pods.projectile = PodRocketTemplate();
    AddLaunchEffects(pods, vehicle);
    vehicle.compoments.driverWeapon = launcher;
}

}  // namespace

void AddWeapons(VehicleBehaviour& vehicle, const VehicleModel& model, const VehiclePlaces& places) {
    Entity& holder = vehicle.GetEntity().AddChild("Weapons");
    for (std::size_t index = 0; index < places.stations.size(); ++index) {
        // The weapons go into the list in the order of the stations, so an index means the same
        // station in the places, the model and the seats.
        vehicle.seats.weaponBehaviours.emplace_back(
            AddWeapon(holder.AddChild("Weapon"), vehicle, model.stations[index], places.stations[index]));
    }
    if (!model.rockets.empty()) {
        AddRocketPods(vehicle, model);
    }
    // Whenever the model has this gun, the places must have one too, because theirs is used
    // without a check.
    if (model.chinGun) {
        AddWeaponComputer(holder.AddChild("Computer"), vehicle, model, *places.chinGun);
    }
}

}  // namespace Content
