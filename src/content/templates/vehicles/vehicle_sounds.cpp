/*
 * Gives a land vehicle its sounds and connects them to one VehicleAudioManager. AddSounds first
 * sorts the vehicle into a kind of motor, which decides the engine's clips and whether the sounds
 * of wheels exist at all. Loops become sources that already run silently, while the other clips
 * are mostly handed over without a source. The vehicle must already have its abilities, body and
 * network view.
 */
#include "content/templates/vehicles/vehicle_sounds.h"

#include "content/sounds/sounds.h"
#include "engine/scene/entity.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/land_drive.h"
#include "game/match/vehicles/vehicle_audio_manager.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Vehicle;
using Sounds::Motor;

namespace {

Motor MotorOf(const Item::VehicleItem& vehicle) {
    constexpr float Diesel = 5000;  // the least mass of a vehicle with a truck's engine (kg)
    if (vehicle.type == Item::VehicleType::Tracked) {
        return Motor::Tracked;
    }
    // Tracks have been handled above, whatever the weight. Of the rest, 4999 kg is still light and
    // exactly 5000 kg is heavy.
    return vehicle.weight < Diesel ? Motor::Light : Motor::Heavy;
}

/// The sound of a vehicle from outside. The vehicle's camera is nearer than `width`, so the driver hears the sound less
/// clearly from one direction.
AudioSettings Outside() {
    return {.group = AudioGroup::Exterior, .spatialBlend = 1, .minDistance = 7, .maxDistance = 260, .width = 16};
}

// The settings come by value, so setting the clip does not change the caller's. Each source gets a
// child entity of its own.
Ref<AudioSource> AddSource(Entity& parent, const char* name, const AudioClipRef& clip, AudioSettings settings) {
    settings.clip = clip;
    return parent.AddChild(name).Add<AudioSource>(settings);
}

VehicleLoops AddLoops(Entity& parent, Motor kind) {
    // Loops play from the start at zero volume, so they can be faded in without being started. A
    // missing clip gives a null source rather than a silent one, so users of the loops must check
    // for null.
    const auto add = [&parent](const AudioClipRef& clip, AudioSettings settings) -> Ref<AudioSource> {
        settings.volume = 0;
        settings.loop = true;
        settings.playOnEnable = true;
        return clip ? AddSource(parent, "Loop", clip, settings) : nullptr;
    };
    const auto outside = [&add](const AudioClipRef& clip) { return add(clip, Outside()); };
    // A tracked vehicle gets null for these. That includes wind and water, not just the skids and
    // the rolling noise.
    const auto ofWheels = [&outside, kind](const AudioClipRef& clip) {
        return kind == Motor::Tracked ? nullptr : outside(clip);
    };
    // Cabin sounds keep the default settings instead of those of the exterior group.
    const auto cabin = [&add](const AudioClipRef& clip) { return add(clip, {}); };
    const Sounds::EngineSounds motor = Sounds::OfMotor(kind);
    const Sounds::VehicleSounds body = Sounds::OfVehicles();
    return {.engine = outside(motor.engine),
            .turbo = outside(motor.turbo),
            .transmission = outside(motor.transmission),
            .engineIdle = outside(motor.engineIdle),
            .engineRunning = outside(motor.engineRunning),
            .damaged = outside(motor.damaged),
            .brake = outside(motor.brake),
            .wind = ofWheels(body.wind),
            .skid = ofWheels(body.skid),
            .offroadSkid = ofWheels(body.offroadSkid),
            .offroad = ofWheels(body.offroad),
            .water = ofWheels(body.water),
            .hardDrag = outside(body.hardDrag),
            .softDrag = outside(body.softDrag),
            .interior = cabin(body.interior),
            .interiorAmbiance = cabin(body.interiorAmbiance),
            .warning = cabin(body.warning)};
}

// Clips without a source of their own. A tracked vehicle has no bump, just as AddLoops leaves out
// its wheel loops, so that entry can be null.
VehicleClips ClipsOf(Motor kind) {
    const Sounds::EngineSounds motor = Sounds::OfMotor(kind);
    const Sounds::VehicleSounds body = Sounds::OfVehicles();
    return {.engineStart = motor.engineStart,
            .engineStop = motor.engineStop,
            .turboDump = motor.turboDump,
            .horn = motor.horn,
            .bump = kind == Motor::Tracked ? nullptr : body.bump,
            .hardImpact = body.hardImpact,
            .softImpact = body.softImpact,
            .scratch = body.scratch,
            .door = body.door,
            .explosion = body.explosion,
            .lightButton = body.lightButton,
            .handbrake = body.handbrake,
            .gear = body.gear};
}

}  // namespace

void AddSounds(VehicleBehaviour& vehicle, const Ref<LandDrive>& drive) {
    Entity& root = vehicle.GetEntity();
    const Motor kind = MotorOf(*vehicle.vehicleAbilities);
    const Sounds::VehicleSounds body = Sounds::OfVehicles();
    // The minimum speed of an impact keeps its default here, while a helicopter sets its own.
    HullContacts& contacts = root.Add<HullContacts>();
    contacts.body = vehicle.compoments.body;
    contacts.pw = vehicle.onlineVehicle.pw;

    VehicleAudioManager& audio = root.Add<VehicleAudioManager>();
    audio.m_vehicleBehaviour = vehicle;
    audio.drive = drive;
    audio.contacts = contacts;
    audio.audioClipTemplate = Outside();
    // The loops share one parent, so they can be switched together. The repair and fire sounds
    // hang on the root instead and are not affected by that.
    audio.loopsRoot = root.AddChild("Running sounds");
    audio.loops = AddLoops(*audio.loopsRoot, kind);
    audio.clips = ClipsOf(kind);
    audio.repair = AddSource(root, "Repair", body.repair, Outside());
    audio.engineFire = AddSource(root, "Engine fire", body.engineFire, Outside());
    // The fire repeats but does not play when enabled, so it stays quiet until it is started. The
    // repair sound does not repeat.
    audio.engineFire->loop = true;
    // Registered on the vehicle so that its other parts can reach the audio.
    vehicle.compoments.vehicleAudioManager = audio;
}

}  // namespace Content
