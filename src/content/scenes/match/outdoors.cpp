/*
 * Creates the world manager of an operation and hands it what it controls: the corners of the map,
 * the weather with its sounds, the sky, the lamps, the rain and the audio sources. The rain hangs
 * below the sky's entity, the global sound is on the manager's own. Everything starts quiet and
 * dry, with volumes and the rain's rate at 0, until other code raises them.
 */
#include "content/scenes/match/outdoors.h"

#include "content/sounds/sounds.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "game/match/world/rain_cloud.h"
#include "game/match/world/weather_audio_source.h"
#include "rules/json_reader.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::World;

// Loads the weather by the map's number and adds the sounds in code. A failed load throws, so the
// scene is not built with empty weather.
WeatherMapInfo WeatherOf(Maps::MapId map) {
    WeatherMapInfo info = Rules::ValueOrThrow(WeatherMapInfo::Load(static_cast<int>(map)));
    const AudioClipRef wind = Sounds::WindLoop();
    const AudioClipRef rain = Sounds::RainLoop();
    // A row holds three clips, and nullptr leaves a slot without sound. The rows are found by
    // position, so keep their order.
    info.allWeatherSounds = {{{nullptr, nullptr, nullptr},
                              {nullptr, nullptr, nullptr},
                              {wind, wind, wind},
                              {wind, rain, wind},
                              {wind, Sounds::StormLoop(), rain},
                              {nullptr, wind, nullptr}}};
    info.globalSounds = {Sounds::NightLoop(), Sounds::DayLoop()};
    return info;
}

// The source has no clip yet, so it needs both a clip and a volume before it can be heard.
AudioSource& AddLoop(Entity& entity) {
    return entity.Add<AudioSource>(AudioSettings{.group = AudioGroup::Exterior, .volume = 0, .loop = true});
}

/// Adds heavy rain. Only the drops near the camera are drawn, because the weather's fog hides the others.
ParticleSystem& AddRain(Entity& sky) {
    // A pitch of 82 degrees turns the forward axis almost straight down, 8 degrees off the
    // vertical, so the rain falls at a slant.
    Entity& cloud = sky.AddChild("Rain").SetEulerAngles({82, 60, 0});
    // At full rate, 4000 drops a second that live 0.55 seconds make about 2200 at a time, which
    // fits below the limit of 2400. Raise the limit along with the rate or the lifetime.
    ParticleSystem& drops = cloud.Add<ParticleSystem>(ParticleSettings{
        .rate = 4000,
        .maxParticles = 2400,
        .box = {15, 15, 5},
        .coneAngle = 1.5f,
        .lifetime = {0.55f},
        .speed = {15, 19},
        .size = {0.016f, 0.028f},
        .color = Color::Hex(0xDCE6F0, 0.7f),
        .look = {.sprite = Sprite::Streak},
        .facing = ParticleFacing::Velocity,
        .stretch = 0.045f,
        .widest = 2.2f,
    });
    drops.rateMultiplier = 0;
    RainCloud& rain = cloud.Add<RainCloud>();
    rain.drops = drops;
    // The splashes hang below the sky and not below the cloud, so they do not take on its tilt.
    // They do not start by themselves either.
    rain.splashes = sky.AddChild("Splashes")
                        .Add<ParticleSystem>(ParticleSettings{
                            .playsOnEnable = false,
                            .maxParticles = 240,
                            .lifetime = {0.2f, 0.36f},
                            .size = {0.09f, 0.17f},
                            .color = Color::Hex(0xDCE6F0, 0.95f),
                            .sizeOverLife = {{0, 0.6f}, {1, 2.6f}},
                            .colorOverLife = {{{0, Colors::White}, {1, Colors::Clear}}},
                            .look = {.sprite = Sprite::Ring},
                            .facing = ParticleFacing::Flat,
                        });
    return drops;
}

}  // namespace

WorldManager& AddWorldManager(Maps::MapId id, const Maps::BuiltMap& map, Sky& sky) {
    Entity& holder = CreateEntity("World Manager").SetTag("WorldManager");
    WorldManager& world = holder.Add<WorldManager>();
    world.mapId = static_cast<int>(id);
    for (const Vec3& corner : map.sites.boundMarkers) {
        world.worldBounds.emplace_back(holder.AddChild("Corner").SetPosition(corner));
    }
    world.m_weatherInformation = WeatherOf(id);
    world.sky = sky;
    world.lamps = map.lamps;
    world.m_RainParticle = AddRain(sky.GetEntity());
    world.m_GlobalAudioSource = AddLoop(holder);
    // This is a name and a builder, not a finished source: the lambda adds the loop to the root
    // that it is given, and links it to the component there. It captures nothing, so it can
    // outlive this call.
    world.m_WeatherAudioSource = {"Weather sound", [](Entity& root) {
                                      AudioSource& source = AddLoop(root);
                                      root.Add<WeatherAudioSource>().m_AudioSource = source;
                                  }};
    return world;
}

}  // namespace Content
