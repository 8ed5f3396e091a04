/*
 * Starts, changes and shows the weather. The master checks on a timer whether the current weather
 * has lasted long enough, writes the next one to the room's properties and applies it; the other
 * players apply it when the property reaches them. Each path ends in SetCurrentWeather, which
 * stores the item and its start time before the sky, rain, lamps and sound follow.
 */
#include "engine/core/log.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/scene/tween.h"
#include "game/match/world/weather_audio_source.h"
#include "game/match/world/world_manager.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::World {
namespace {

using Online::Relay;

constexpr float SoundFadeSeconds = 2;
constexpr float SoakingRain = 0.3f;  ///< The intensity of rain from which the ground is wet through.

std::int64_t UnixSeconds() {
    return App::Current().GetClock().UnixMilliseconds() / 1000;
}

/// Moves a field of `owner` to a value over that many seconds.
void Approach(const Object& owner, float& field, float value, float seconds) {
    if (seconds > 0) {
        // The tween writes through a reference, so the field must live as long as the tween runs.
        TweenValue(owner, field, value, seconds, [&field](float now) { field = now; });
    } else {
        field = value;
    }
}

}  // namespace

void WorldManager::InitializeWeatherSystem(bool dynamicWeather, int startWeather) {
    m_weather = dynamicWeather;
    // An unknown start weather falls back to id 0.
    SetCurrentWeather(m_weatherInformation.GetWeatherItem(startWeather) ? startWeather : 0);
}

void WorldManager::OnRoomPropertiesChanged(const Online::RelayTable& changes) {
    // The master has already applied a weather that it chose itself, but not one that its predecessor chose.
    const auto weatherId = changes.Get<std::uint8_t>(GameValues::GAME_START_WEATHER);
    const WeatherItem* item = weatherId ? m_weatherInformation.GetWeatherItem(*weatherId) : nullptr;
    const bool isApplied = item && m_CurrentWeatherItem && m_CurrentWeatherItem->id == item->id;
    // A master that went from 2 to 3 skips its own 3, which would restart the weather's time and
    // sound. A new master still at 2 applies it.
    if (item && !(Relay().IsMaster() && isApplied)) {
        SetCurrentWeather(*weatherId);
    }
}

void WorldManager::CheckWeatherState() {
    // The start time is kept by each player and not only by the master, so a new master can go on
    // counting. With a ProgressTime of 300 and a start at 1000, the change is due from 1300.
    if (!Relay().IsMaster() || !m_weather || !m_CurrentWeatherItem ||
        static_cast<float>(UnixSeconds() - m_CurrentWeatherStartTime) < m_CurrentWeatherItem->ProgressTime) {
        return;
    }
    const std::optional<int> next = m_weatherInformation.GetNewWeather(*m_CurrentWeatherItem, Dice());
    // The start time stays as it was, so the next check tries again.
    if (!next) {
        Log::Warning("Hatalı Weather Index");
        return;
    }
    SetWeatherRoomProperties(*next);
    SetCurrentWeather(*next);
}

void WorldManager::SetWeatherRoomProperties(int weatherId) {
    // The id travels as one byte and is read back as the same type, so ids must stay within 0 to
    // 255.
    Relay().SetRoomProperties({{GameValues::GAME_START_WEATHER, static_cast<std::uint8_t>(weatherId)}});
}

void WorldManager::SetCurrentWeather(int weatherId) {
    const WeatherItem* item = m_weatherInformation.GetWeatherItem(weatherId);
    if (!item) {
        return;
    }
    // Must be read before the item is stored, or the first weather would fade in like the later
    // ones.
    const bool isFirst = !m_CurrentWeatherItem;
    m_CurrentWeatherItem = *item;
    m_CurrentWeatherStartTime = UnixSeconds();
    weatherChanged.Call(item->weather);
    ApplyCurrentWeatherVisiuals(isFirst);
    UpdateLamps();
    SetWeatherAudio(
        m_weatherInformation.allWeatherSounds[static_cast<int>(item->weather)][static_cast<int>(item->seedType)]);
}

void WorldManager::ApplyCurrentWeatherVisiuals(bool atOnce) {
    const WeatherItem& item = *m_CurrentWeatherItem;
    const float skySeconds = atOnce ? 0 : GameValues::WEATHER_EFFECT_TRANSITION;
    // An unfinished transition would go on writing to the same fields as the new one.
    KillTweens(*sky);
    for (const auto value : {&Clouds::size, &Clouds::opacity, &Clouds::coverage, &Clouds::sharpness, &Clouds::coloring,
                             &Clouds::attenuation, &Clouds::brightness}) {
        Approach(*sky, sky->clouds.*value, item.clouds.*value, skySeconds);
    }
    for (const auto value : {&Atmosphere::contrast, &Atmosphere::fogginess, &Atmosphere::brightness}) {
        Approach(*sky, sky->atmosphere.*value, item.atmosphere.*value, skySeconds);
    }
    Approach(*sky, sky->fogDensity, item.fogDensity, atOnce ? 0 : GameValues::WEATHER_FOG_TRANSITION);
    // A rain of 0.15 gives a wetness of 0.15 / 0.3 = 0.5; from 0.3 on it stays at 1.
    Approach(*sky, sky->wetness, Clamp01(item.rainInstensity / SoakingRain),
             atOnce ? 0 : GameValues::WEATHER_RAIN_TRANSITION);

    KillTweens(*m_RainParticle);
    // Unlike the sky, the rain builds up gradually even for the first weather.
    Approach(*m_RainParticle, m_RainParticle->rateMultiplier, item.rainInstensity, GameValues::WEATHER_RAIN_TRANSITION);
}

void WorldManager::SetWeatherAudio(const AudioClipRef& clip) {
    // The old source fades out while a new one fades in, so each weather needs its own instance.
    // Without a clip the member stays empty.
    if (const Ref<WeatherAudioSource> previous = std::exchange(m_ActiveWeatherSource, nullptr)) {
        previous->StopAudio(SoundFadeSeconds);
    }
    if (clip) {
        m_ActiveWeatherSource = Instantiate(m_WeatherAudioSource, {.parent = GetEntity()}).Get<WeatherAudioSource>();
        m_ActiveWeatherSource->PlayAudio(clip, SoundFadeSeconds);
    }
}

}  // namespace Kestrum::Morvask2::World
