#include "content/templates/vehicles/vehicle_sounds.h"

#include "content/sounds/sounds.h"
#include "engine/scene/entity.h"
#include "game/match/vehicles/vehicle_audio_manager.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "rules/catalogue.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Vehicle;
using Sounds::Motor;

namespace {

Motor MotorOf(const Item::VehicleItem& vehicle) {
    constexpr float Diesel = 5000;  // kg from which an engine is a truck's
    if (vehicle.type == Item::VehicleType::Tracked) {
        return Motor::Tracked;
    }
    return vehicle.weight < Diesel ? Motor::Light : Motor::Heavy;
}

const AudioSettings Outside{.group = AudioGroup::Exterior, .spatialBlend = 1, .minDistance = 7, .maxDistance = 260};

}  // namespace

void AddSounds(VehicleBehaviour& vehicle) {
    Entity& speakers = vehicle.GetEntity().AddChild("All Audio Sources");
    const auto loop = [&speakers](const AudioClipRef& clip, AudioSettings settings) -> Ref<AudioSource> {
        settings.clip = clip;
        settings.volume = 0;
        settings.loop = true;
        settings.playOnEnable = true;
        return clip ? Ref<AudioSource>(speakers.AddChild("Loop").Add<AudioSource>(settings)) : nullptr;
    };
    const Sounds::EngineSounds motor = Sounds::OfMotor(MotorOf(*vehicle.vehicleAbilities));
    const Sounds::VehicleSounds body = Sounds::OfVehicles();
    const AudioSettings cabin;

    VehicleAudioManager& audio = vehicle.GetEntity().Add<VehicleAudioManager>();
    audio.m_vehicleBehaviour = vehicle;
    audio.audioClipTemplate = Outside;
    audio.loops = {.engine = loop(motor.engine, Outside),
                   .turbo = loop(motor.turbo, Outside),
                   .transmission = loop(motor.transmission, Outside),
                   .wind = loop(body.wind, Outside),
                   .engineIdle = loop(motor.engineIdle, Outside),
                   .engineRunning = loop(motor.engineRunning, Outside),
                   .brake = loop(motor.brake, Outside),
                   .damaged = loop(motor.damaged, Outside),
                   .skid = loop(body.skid, Outside),
                   .offroadSkid = loop(body.offroadSkid, Outside),
                   .offroad = loop(body.offroad, Outside),
                   .engineFire = loop(body.engineFire, Outside),
                   .interior = loop(body.interior, cabin),
                   .interiorAmbiance = loop(body.interiorAmbiance, cabin),
                   .warning = loop(body.warning, cabin)};
    audio.clips = {.engineStart = motor.engineStart,
                   .engineStop = motor.engineStop,
                   .turboDump = motor.turboDump,
                   .horn = motor.horn,
                   .bump = body.bump,
                   .hardImpact = body.hardImpact,
                   .door = body.door,
                   .repair = body.repair,
                   .explosion = body.explosion,
                   .lightButton = body.lightButton,
                   .handbrake = body.handbrake,
                   .gear = body.gear};
    vehicle.compoments.vehicleAudioManager = audio;
}

}  // namespace Content
