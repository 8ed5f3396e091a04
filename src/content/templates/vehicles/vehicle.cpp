/*
 * Registers a template for each vehicle in the catalogue and builds the complete vehicle when a
 * template is instantiated. BuildMatchVehicle makes the model and colliders first, then a
 * VehicleBehaviour that the later steps fill in and read from. Its abilities and rigid body must
 * be set before those steps, because the drive, camera and sounds take them from there. A
 * helicopter then goes through AddFlight, while a land vehicle gets a LandDrive that its effects,
 * dust and sounds share. Camera, weapons, doors and input follow for both kinds.
 */
#include "content/templates/vehicles/vehicle.h"

#include "content/models/vehicles/vehicle_looks.h"
#include "content/templates/vehicles/helicopter.h"
#include "content/templates/vehicles/vehicle_sounds.h"
#include "content/templates/vehicles/vehicle_weapons.h"
#include "engine/physics/physics.h"
#include "engine/physics/wheel.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/base/framework/effect_assets.h"
#include "game/base/framework/game_layers.h"
#include "game/match/soldier/camera/camera_render_configs.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/tracked_vehicle_controller.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_body.h"
#include "game/match/vehicles/vehicle_camera.h"
#include "game/match/vehicles/vehicle_input_system.h"
#include "game/match/vehicles/vehicle_variable_view.h"
#include "game/match/vehicles/vehicle_visual_effects.h"
#include "game/match/vehicles/wheel_dust.h"
#include "game/match/vehicles/wheeled_vehicle_controller.h"
#include "game/services/character/vehicle_visual_manager.h"
#include "rules/catalogue.h"
#include "rules/json_reader.h"
#include "rules/vehicle_templates.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Vehicle;
using Item::VehicleItem;

namespace {

constexpr float DoorReach = 1.6f;  ///< How far from the hull a player can get in, in metres.
// Degrees from lock to lock. With more, the driver's arm would cover his view in every bend.
constexpr float WheelTurn = 90;
// Used instead of WheelTurn when the first seat is astride. Lock to lock means 25 degrees to each
// side.
constexpr float HandlebarTurn = 50;

/// Returns a point between the wheels, so that all carry the same weight, or the middle of a helicopter on skids.
Vec3 CenterOfMass(const VehiclePlaces& places) {
    constexpr float HeightShare = 0.3f;  // low, like the engine and the axles
    // This stays zero for a vehicle without wheels, and the division in the loop is then never
    // reached. Wheels at 1.5, 1.5, -1.3 and -1.3 give 0.1.
    float z = 0;
    for (const WheelPlace& wheel : places.wheels) {
        z += wheel.center.z / static_cast<float>(places.wheels.size());
    }
    return {0, places.bounds.max.y * HeightShare, z};
}

// The posture comes before the role: only someone who sits normally gets a different animation as
// driver and as passenger. AddInnerSeat uses the same passenger name, so the spelling must change
// in both places or in neither.
const char* AnimationOf(Posture posture, bool isDriver) {
    switch (posture) {
        case Posture::Astride: return "Driver_Astride";
        case Posture::Lying: return "Vehicle_Lie";
        default: return isDriver ? "Driver" : "Passanger_0";
    }
}

// A posture without a case of its own gets the eyes of a seated body, so a new posture that is not
// seated needs an entry here.
Vec3 EyesOf(Posture posture) {
    switch (posture) {
        case Posture::Astride: return {0, 1.28f, -0.02f};
        case Posture::Standing: return {0, 1.62f, 0};
        case Posture::Lying: return {0, 0.5f, -0.5f};
        default: return SeatedBody::Eyes;
    }
}

// Pairs the tracks by index, so the model must have at least as many as the controller, with the
// sides in the same order.
void AddTracks(TrackedVehicle_Controller& drive, const VehicleModel& model) {
    for (std::size_t side = 0; side < drive.tracks.size(); ++side) {
        const TrackModel& track = model.tracks[side];
        drive.tracks[side] = {.mesh = track.links, .bones = track.bones, .gears = track.gears};
    }
}

Ref<LandDrive> AddDrive(VehicleBehaviour& vehicle, const VehicleModel& model, const VehiclePlaces& places) {
    constexpr float RestPosition = 0.5f;
    Entity& root = vehicle.GetEntity();
    const VehicleItem& item = *vehicle.vehicleAbilities;
    // Holds either controller through their common base, so the rest of the setup is the same for
    // tracks and wheels.
    Ref<LandDrive> made;
    if (item.type == Item::VehicleType::Tracked) {
        auto& tracked = root.Add<TrackedVehicle_Controller>();
        AddTracks(tracked, model);
        made = tracked;
    } else {
        made = root.Add<WheeledVehicleController>();
    }
    LandDrive& drive = *made;
    vehicle.compoments.drive = drive;
    drive.body = vehicle.compoments.body;
    // This must come before the wheels are placed, because their height depends on the travel of
    // the suspension.
    drive.handling = Rules::ValueOrThrow(VehicleHandling::Load(item));
    drive.topSpeed = item.maxSpeed;
    for (std::size_t index = 0; index < places.wheels.size(); ++index) {
        const WheelPlace& place = places.wheels[index];
        // The modelled centre is where the wheel sits with the suspension half pressed, so the
        // wheel is mounted higher by half the travel. With a travel of 0.2 m, a centre at 0.4 m
        // gives a mount at 0.5 m.
        const Vec3 pressed = place.center + Axis::Up * drive.handling.travel * RestPosition;
        Wheel& wheel = root.AddChild("Wheel").SetLocalPosition(pressed).Add<Wheel>(place.radius);
        wheel.width = place.width;
        // The physical wheel, its model and its place are matched by index. The order of the
        // places is kept, and AddDust relies on the last wheel being at the rear.
        drive.wheels.push_back({wheel, model.wheels[index], place.steers});
    }
    return drive;
}

void AddSeats(VehicleBehaviour& vehicle, const VehicleModel& model, const VehiclePlaces& places) {
    vehicle.seats.seat = model.seats;
    vehicle.seats.exitPosition = model.exits;
    for (const SeatPlace& place : places.seats) {
        // The list is still empty only for the first seat, so the first place is the driver's.
        vehicle.seats.seatPositions.push_back(
            {.animation = AnimationOf(place.posture, vehicle.seats.seatPositions.empty()),
             .eyes = EyesOf(place.posture),
             .applyInteriorEffect = place.isEnclosed,
             .specialPosition = place.sight});
    }
    vehicle.vehicleIk.wheelTargetPositions = model.hands;
    vehicle.vehicleIk.wheelBendGoalPositions = model.elbows;
}

void AddLooks(VehicleBehaviour& vehicle, const VehicleModel& model) {
    VehicleVisualManager& looks = AddVehicleLooks(model, *vehicle.vehicleAbilities);
    for (const VehicleFlag& flag : model.flags) {
        for (Entity& cloth : flag.model->Children()) {
            cloth.Add<VehicleFlagPhysics>().vehicleBehaviour = vehicle;
        }
    }
    // A model without needles gets no speedometer at all.
    if (!model.speedNeedles.empty()) {
        Speedometer& speedometer = vehicle.GetEntity().Add<Speedometer>();
        speedometer.vehicleBehaviour = vehicle;
        speedometer.needles = model.speedNeedles;
        speedometer.lastMark = vehicle.vehicleAbilities->IsHelicopter() ? 360 : 180;
    }
    vehicle.vehicleRenderer = {.ExpolisionRenderer = model.scrap,
                               .ScrapTexture = Kestrum::ParticleAssetManager::Instance()->ScrapTexture,
                               .ScrapTint = Charred,
                               .vehicleVisualManager = looks,
                               .HidePartsInFPS = model.hiddenFromDriver};
    // AddDoors hangs its zone on the DoorColliders found here, so AddLooks must run first and that
    // entity must already exist.
    vehicle.parts = {.Window = model.window,
                     .Props = model.props,
                     .DoorColliders = vehicle.GetEntity().Find("DoorColliders"),
                     .LightsRoot = model.lights};
}

Entity& AddEffect(Entity& place, const Template& effect) {
    return Instantiate(effect, {.parent = place});
}

/// Adds dust behind the last wheel on each side.
void AddDust(VehicleBehaviour& vehicle, const Ref<LandDrive>& drive) {
    const Kestrum::ParticleAssetManager& effects = *Kestrum::ParticleAssetManager::Instance();
    constexpr float TrackForce = 1.5f;  // relative to a wheel's
    const float force = vehicle.vehicleAbilities->type == Item::VehicleType::Tracked ? TrackForce : 1;
    // Takes the last wheel as the rear one, so the drive must already have its wheels, listed from
    // front to back.
    const float rearAxle = drive->wheels.back().wheel->GetEntity().LocalPosition().z;
    for (const RoadWheel& road : drive->wheels) {
        // Wheels ahead of the rear axle are skipped. With wheels at 1.4, 1.4, -1.3 and -1.3, the
        // last two get dust. There is no tolerance, so both wheels of the axle need the same z. A
        // single rear wheel gets a single trail.
        if (road.wheel->GetEntity().LocalPosition().z > rearAxle) {
            continue;
        }
        // The trail ignores the vehicle's pose, so it does not tilt or move along with the hull.
        Entity& trail = vehicle.GetEntity().AddChild("Wheel dust").SetIgnoresParentPose(true);
        WheelDust& dust = trail.Add<WheelDust>();
        dust.drive = drive;
        dust.wheel = road.wheel;
        dust.force = force;
        dust.offroadDustEmitter = AddEffect(trail, effects.dustEmitter_0).Get<ParticleSystem>();
        // Scales both ends of the range on this instance, so sizes from 0.4 to 0.8 become 0.6 to
        // 1.2 for a tracked vehicle. The spray keeps its size.
        Spread& size = dust.offroadDustEmitter->settings.size;
        size = {size.min * force, size.max * force};
        dust.sprayEmitter = AddEffect(trail, effects.sprayEmitter_0).Get<ParticleSystem>();
    }
}

void AddEffects(VehicleBehaviour& vehicle, const VehicleModel& model, const Ref<LandDrive>& drive) {
    const Kestrum::ParticleAssetManager& effects = *Kestrum::ParticleAssetManager::Instance();
    VehicleVisualEffects& lamps = vehicle.GetEntity().Add<VehicleVisualEffects>();
    lamps.vehicleBehaviour = vehicle;
    lamps.drive = drive;
    lamps.steeringWheel = model.steeringWheel;
    // The driver's posture tells handlebars from a steering wheel, so the vehicle must have at
    // least one seat.
    const bool isAstride = PlacesOf(*vehicle.vehicleAbilities).seats.front().posture == Posture::Astride;
    lamps.degreesOfRotation = isAstride ? HandlebarTurn : WheelTurn;
    lamps.mainLightRenderer = model.headLamps;
    lamps.brakesRenderer = model.brakeLamps;
    lamps.leftSignalRenderer = model.leftSignals;
    lamps.rightSignalRenderer = model.rightSignals;
    lamps.interiorRenderer = model.dials;
    lamps.mainLights = {model.beam};
    vehicle.compoments.vehicleVisualEffect = lamps;

    for (const Ref<Entity>& pipe : model.exhausts) {
        // Each pipe gets its own smoke and burst, and the component that controls both sits on the
        // smoke's entity. A vehicle without pipes gets none.
        Entity& smoke = AddEffect(*pipe, effects.exhaust_0);
        VehicleExhaust& exhaust = smoke.Add<VehicleExhaust>();
        exhaust.vehicleBehavior = vehicle;
        exhaust.drive = drive;
        exhaust.particle = smoke.Get<ParticleSystem>();
        exhaust.burstParticle = AddEffect(*pipe, effects.exhaustBurst_0).Get<ParticleSystem>();
    }
}

void AddDamageEffects(VehicleBehaviour& vehicle, const VehicleModel& model) {
    const Kestrum::ParticleAssetManager& effects = *Kestrum::ParticleAssetManager::Instance();
    VehicleParticleManager& damage = vehicle.GetEntity().Add<VehicleParticleManager>();
    damage.vehicleBehaviour = vehicle;
    // Smoke and flame are created now and kept inactive, so they need only be switched on. The
    // explosion is passed on as a template and not created here.
    damage.blackSmoke = AddEffect(*model.engine, effects.blackSmoke_0).SetActive(false);
    damage.flame = AddEffect(*model.engine, effects.flame_0).SetActive(false);
    damage.expolision = effects.expolision_0;
    damage.engine = model.engine;
}

void AddCamera(VehicleBehaviour& vehicle, const VehiclePlaces& places) {
    // The rig starts inactive, so a new vehicle does not take over the view. It ignores the hull's
    // pose, because the picture would otherwise roll and pitch with every bump.
    Entity& rig = vehicle.GetEntity().AddChild("CameraController").SetActive(false);
    rig.SetIgnoresParentPose(true);
    VehicleCamera& view = rig.Add<VehicleCamera>();
    view._vehicle = vehicle;
    view.target = vehicle.compoments.body;
    const float length = places.bounds.Size().z;
    // The distances grow with the hull. One that is 4.6 m long and 1.5 m high is followed from
    // 7.68 m behind and 2.7 m up, and orbited at 8.6 m.
    view.smoothFollow.distance = length * 0.8f + 4;
    view.smoothFollow.height = places.bounds.Size().y * 0.6f + 1.8f;
    view.mouseOrbit.distance = length + 4;
    if (vehicle.vehicleAbilities->IsHelicopter()) {
        view.seatPitch = 5;
    } else {
        // Only the length beyond this counts: a tank of 9.6 m raises the camera by 0.3 * 5 = 1.5
        // m. The lower limit of zero keeps shorter vehicles from getting a lower camera.
        constexpr float Car = 4.6f;  // m long
        // A longer vehicle gets a higher camera, because a tank's turret would otherwise hide its gun and the way
        // ahead.
        view.smoothFollow.height += 0.3f * std::max(length - Car, 0.0f);
    }
    view.camera = rig.AddChild("Camera").Add<Camera>();
    view.camera->GetEntity().Add<GameCore::CameraRenderConfigs>();
    vehicle.compoments.vehicleCamera = view;
}

/// Adds the zone in which players can get in. A wreck has none.
void AddDoors(VehicleBehaviour& vehicle, const VehiclePlaces& places) {
    // The reach counts once for each side, so a hull of 2 by 5 m gets a zone of 5.2 by 8.2 m. The
    // height stays that of the hull.
    const Vec3 size = places.bounds.Size() + Vec3(2 * DoorReach, 0, 2 * DoorReach);
    Entity& zone = vehicle.parts.DoorColliders->AddChild("Interactive").SetTag(GameCore::InteractiveTag);
    zone.SetLocalPosition(places.bounds.Center());
    Collider& reach = zone.Add<Collider>(ColliderShape::Box(size), Solidity::Trigger);
    reach.noticedByTriggers = false;
    const bool flies = vehicle.vehicleAbilities->IsHelicopter();
    GameCore::InteractiveCollider& doors = zone.Add<GameCore::InteractiveCollider>(
        flies ? GameCore::Interactive::helicopter : GameCore::Interactive::vehicle);
    // The hull itself, without the reach. The zone lies at the centre of the bounds, so the box
    // runs from minus to plus the extents.
    doors.thing = {-places.bounds.Extents(), places.bounds.Extents()};
    // Only the driver's seat can be unavailable, and only while it is taken. Any other seat number
    // counts as available, even when that seat is full. Both functions keep a reference to the
    // vehicle, so they must not outlive it.
    doors.isAvailable = [&vehicle](int seat) { return seat != SoldierSeat::Driver || !vehicle.IsSeatFull(seat); };
    doors.refuses = [&vehicle](const Player::PlayerBehaviour& soldier) { return vehicle.IsBarredTo(soldier); };
}

void BuildMatchVehicle(Entity& root, const VehicleItem& item) {
    root.SetTag(VehicleTag).SetLayer(GameLayers::VEHICLE);
    const VehiclePlaces& places = PlacesOf(item);
    VehicleModel model = BuildVehicle(root, item);
    AddVehicleColliders(model, places);

    VehicleBehaviour& vehicle = root.Add<VehicleBehaviour>();
    // Keeps a pointer to the catalogue's entry, not a copy, so the entry must outlive the vehicle.
    vehicle.vehicleAbilities = &item;
    vehicle.hull = places.bounds;
    RigidBody& body = root.Add<RigidBody>(item.weight);
    body.interpolate = true;
    body.SetCenterOfMass(CenterOfMass(places));
    // Continuous detection keeps a fast body from passing through thin obstacles between two
    // physics steps. It costs more, so land vehicles do without it.
    body.continuous = item.IsHelicopter();
    vehicle.compoments.body = body;

    vehicle.onlineVehicle.pw = root.Add<Online::NetworkView>();
    vehicle.onlineVehicle.vehicleView = root.Add<Network::VehicleVariableView>();
    vehicle.onlineVehicle.vehicleView->vehicle = vehicle;
    root.Add<Vehicle::VehicleBody>().vehicle = vehicle;

    AddSeats(vehicle, model, places);
    AddLooks(vehicle, model);
    AddDamageEffects(vehicle, model);
    if (item.IsHelicopter()) {
        AddFlight(vehicle, model, places);
    } else {
        // The drive must exist first, because the effects, the dust and the sounds all take it,
        // and the dust also reads its wheels.
        const Ref<LandDrive> drive = AddDrive(vehicle, model, places);
        AddContactShade(model, item);
        AddEffects(vehicle, model, drive);
        AddDust(vehicle, drive);
        AddSounds(vehicle, drive);
    }
    AddCamera(vehicle, places);
    AddWeapons(vehicle, model, places);
    AddDoors(vehicle, places);

    auto& controls = root.Add<Kestrum::InputSystem::VehicleInputSystem>();
    controls.vehBehaviour = vehicle;
    // Input starts disabled, so a vehicle that nobody drives does not react to the player's keys.
    controls.SetEnabled(false);
    vehicle.compoments.vehicleInput = controls;
}

}  // namespace

void AddVehicleAssets(Assets& assets) {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    for (const auto* vehicles : {&catalogue.landVehicles, &catalogue.helicopters}) {
        for (const VehicleItem& vehicle : *vehicles) {
            const std::string path = Rules::VehicleTemplates::PathOf(vehicle.type, vehicle.id);
            // Two steps are nested here: the outer function makes the template, and the inner one
            // builds a vehicle for each instance. Both refer to the element in the catalogue, not
            // to the loop's variable, so they stay valid after the loop as long as the catalogue's
            // lists are not changed.
            assets.Add<Template>(path, [&vehicle] {
                return Template{"Vehicle", [&vehicle](Entity& root) { BuildMatchVehicle(root, vehicle); }};
            });
        }
    }
}

}  // namespace Content
