/*
 * Makes a built vehicle able to fly. AddFlight puts one HelicopterController on the root and hands
 * it to the rotors, the visual effects and the audio, so that they share it. The controller gets
 * its parts twice: those that are seen come from the model, and the solid ones come from the
 * colliders. The audio step also writes back to it, because the lengths of two clips set how long
 * the engine takes to start and stop. The vehicle must already have its body, abilities, network
 * view and colliders.
 */
#include "content/templates/vehicles/helicopter.h"

#include "content/models/vehicles/vehicle_model.h"
#include "content/sounds/sounds.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/base/framework/effect_assets.h"
#include "game/match/vehicles/helicopter/heli_rotor_controller.h"
#include "game/match/vehicles/helicopter/helicopter_audio.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/helicopter/helicopter_visual_effects.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "rules/catalogue.h"
#include "rules/json_reader.h"

namespace Content {

using namespace Kestrum::Morvask2::Vehicle;
using namespace Kestrum::Morvask2::Vehicle::Helicopter;

namespace {

// The last rotor of the model counts as the tail rotor and those before it as main rotors. With
// three rotors, 0 and 1 go to MainRotor and 2 to TailRotor. The list must not be empty, because
// back() has no meaning then.
HelicopterParts SeenParts(const VehicleModel& model) {
    HelicopterParts parts{.TailRotor = model.rotors.back().rotor, .Tail = model.tail};
    // Adding to the index, rather than subtracting from the unsigned size, keeps the bound from
    // wrapping round.
    for (std::size_t index = 0; index + 1 < model.rotors.size(); ++index) {
        parts.MainRotor.push_back(model.rotors[index].rotor);
    }
    return parts;
}

// Fills the same structure as SeenParts, but finds the parts by the names of the entities under
// "Colliders", so a renamed collider would be left out. Several main rotors are collected. Of
// several tails or tail rotors the last one wins, and a missing one leaves its field empty.
HelicopterParts SolidParts(const Entity& root) {
    HelicopterParts parts;
    for (Entity& solid : root.Find("Colliders")->Children()) {
        if (solid.Name() == "MainRotor") {
            parts.MainRotor.emplace_back(solid);
        } else if (solid.Name() == "TailRotor") {
            parts.TailRotor = solid;
        } else if (solid.Name() == "Tail") {
            parts.Tail = solid;
        }
    }
    return parts;
}

/// Adds the rotors. If there are two, they turn in opposite directions.
void AddRotors(Entity& root, const VehicleModel& model, const Ref<HelicopterController>& flight) {
    HeliRotorController& rotors = root.Add<HeliRotorController>();
    rotors.flight = flight;
    rotors.BlurTextures = RotorBlurs();
    float way = -1;
    for (const RotorModel& made : model.rotors) {
        HeliRotor& rotor = rotors._rotors.emplace_back();
        rotor.rotor = made.rotor;
        rotor.blades = made.blades;
        // An upright rotor turns about the sideways axis and ignores the direction. The others
        // take it in turn: the first spins about -Up, the second about +Up. The sign also flips
        // after an upright rotor, so the order of the model's rotors matters.
        rotor.turnAxis = made.isUpright ? Axis::Right : Axis::Up * way;
        rotor.disc = made.disc->Get<MeshRenderer>();
        for (const Ref<Entity>& blade : made.blades) {
            // The search includes inactive children, so a blade's mesh is found even while it is
            // hidden.
            rotor.bladeMeshes.push_back(blade->GetInChildren<MeshRenderer>(Inactive::Include));
        }
        way = -way;
    }
}

/// Adds a red lamp at the left, a green one at the right, and a white one that flashes on the fin. They break off with
/// the tail.
Entity& AddTailLamps(const VehicleModel& model, const VehiclePlaces& places) {
    // The index of a lamp's place picks its colour, so the places must come in this order, and
    // there can be no more than three.
    constexpr std::array Tints = {Color::Hex(0xFF3A2A), Color::Hex(0x3CFF6A), Color::Hex(0xF4F8FF)};
    // Without a separate tail the lamps hang on the whole model. Their holder starts inactive, so
    // they are dark until it is switched on.
    Entity& lamps = (model.tail ? model.tail : model.model)->AddChild("Lamps").SetActive(false);
    for (std::size_t index = 0; index < places.tailLamps.size(); ++index) {
        const bool flashes = index == 2;
        // The places are given in the root's space, but the lamps may hang on the tail, so each
        // point goes through world space into the holder's. A steady lamp is a single particle
        // that never dies. The flashing one emits a particle every 1.2 s that lives for 0.12 s, so
        // it is lit for a tenth of the time.
        lamps.AddChild("Lamp")
            .SetLocalPosition(lamps.InverseTransformPoint(model.root->TransformPoint(places.tailLamps[index])))
            .Add<ParticleSystem>(ParticleSettings{.loops = flashes,
                                                  .duration = flashes ? 1.2f : 0,
                                                  .burst = 1,
                                                  .lifetime{flashes ? 0.12f : Infinity},
                                                  .size{0.7f},
                                                  .color = Tints[index],
                                                  .followsEmitter = true,
                                                  .look{Sprite::Glow, SpriteLighting::Additive}});
    }
    return lamps;
}

void AddEffects(Entity& root, const VehicleModel& model, const VehiclePlaces& places,
                const Ref<HelicopterController>& flight) {
    HelicopterVisualEffects& effects = root.Add<HelicopterVisualEffects>();
    effects.flight = flight;
    effects.lamps = AddTailLamps(model, places);
    // The model keeps whatever the driver steers with in one field, which here is the stick.
    effects.cylicsJoystick = model.steeringWheel;
    effects.interiorRenderer = model.dials;
    effects.gear = model.gear;
    // The wash belongs to the helicopter but ignores its pose, so it does not tilt or move along
    // with the hull.
    const auto wash = [&root](const Template& effect) {
        return Instantiate(effect, {.parent = root}).SetIgnoresParentPose(true).Get<ParticleSystem>();
    };
    effects.dustParticle = wash(Kestrum::ParticleAssetManager::Instance()->rotorDust);
    effects.sprayParticle = wash(Kestrum::ParticleAssetManager::Instance()->rotorSpray);
}

void AddSounds(VehicleBehaviour& vehicle, const Ref<HelicopterController>& flight) {
    Entity& root = vehicle.GetEntity();
    const Sounds::HelicopterSounds clips = Sounds::OfHelicopters();
    HullContacts& contacts = root.Add<HullContacts>();
    contacts.body = vehicle.compoments.body;
    contacts.pw = vehicle.onlineVehicle.pw;
    contacts.impactMinSpeed = 2;  // m/s; landings are softer

    constexpr float NearRange = 260;  // m
    constexpr float FarRange = 900;
    const AudioSettings outside{
        .group = AudioGroup::Exterior, .spatialBlend = 1, .minDistance = 12, .maxDistance = NearRange, .width = 20};
    Entity& holder = root.AddChild("Sounds");
    // The settings come by value, so each source can change its own copy without touching the
    // shared ones.
    const auto add = [&holder](const char* name, AudioSettings settings, const AudioClipRef& clip) -> Ref<AudioSource> {
        settings.clip = clip;
        return holder.AddChild(name).Add<AudioSource>(settings);
    };
    // A loop runs from the start at zero volume, so it can be faded in without having to be
    // started.
    const auto loop = [&add](const char* name, AudioSettings settings, const AudioClipRef& clip) {
        settings.loop = true;
        settings.playOnEnable = true;
        settings.volume = 0;
        return add(name, settings, clip);
    };
    // The distant rotor is set for 900 m, where the near sounds are set for 260 m.
    AudioSettings distant = outside;
    distant.minDistance = 60;
    distant.maxDistance = FarRange;
    // The alarm repeats but is not made with `loop`, so it does not play by itself when enabled.
    AudioSettings alarm = outside;
    alarm.loop = true;

    HelicopterAudio& audio = holder.Add<HelicopterAudio>();
    audio.vehicleBehaviour = vehicle;
    audio.helicopterController = flight;
    audio.contacts = contacts;
    // The starter's source has no clip of its own. The start and stop clips are passed beside it,
    // so one source can serve both.
    audio.engine = {.startupSource = add("Starter", outside, nullptr),
                    .rotorSource = loop("Rotor", outside, clips.rotor),
                    .rotorDistanSource = loop("Distant rotor", distant, clips.rotorDistant),
                    .tribuneSource = loop("Turbine", outside, clips.turbine),
                    .mainRotorCrashSource = add("Rotor crash", outside, clips.mainRotorCrash),
                    .alarmSource = add("Alarm", alarm, clips.alarm),
                    .startupClip = clips.startup,
                    .shutdownClip = clips.shutdown};
    audio.interiorSource = loop("Cockpit", {}, clips.interior);
    audio.hardImpactAudioClip = clips.hardImpact;
    audio.explosionClip = Sounds::OfVehicles().explosion;
    audio.audioClipTemplate = outside;
    // The rotor is at full speed when the sound of its start ends.
    flight->engineStartSeconds = clips.startup->Length();
    flight->engineStopSeconds = clips.shutdown->Length();
}

}  // namespace

void AddFlight(VehicleBehaviour& vehicle, const VehicleModel& model, const VehiclePlaces& places) {
    Entity& root = vehicle.GetEntity();
    HelicopterController& flight = root.Add<HelicopterController>();
    vehicle.compoments.drive = flight;
    flight.vehicleBehaviour = vehicle;
    flight.body = vehicle.compoments.body;
    // Handling that fails to load throws here, so no helicopter is finished with default values.
    flight.handling = Rules::ValueOrThrow(HelicopterHandling::Load());
    flight.topSpeed = vehicle.vehicleAbilities->maxSpeed;
    flight.visiualParts = SeenParts(model);
    // This looks up the colliders under the root, so they must have been added before AddFlight is
    // called.
    flight.colliders = SolidParts(root);
    AddRotors(root, model, flight);
    AddEffects(root, model, places, flight);
    AddSounds(vehicle, flight);
}

}  // namespace Content
