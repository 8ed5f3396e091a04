#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/singleton.h"
#include "game/match/world/weather_information.h"

namespace Engine {
class AudioSource;
class ParticleSystem;
class Sky;
}  // namespace Engine

namespace Online {
class RelayTable;
}

namespace Kestrum::Morvask2::World {

class WeatherAudioSource;

enum class TimeOfDay { NoneSet, Dawn, Morning, Midday, Afternoon, Dusk, Evening, Middnight };

/// Returns nothing exactly on the hour at which two periods meet.
std::optional<TimeOfDay> TimeOfDayAt(float hour);

/// Keeps the time of day and the weather of an operation the same for all its players: the master sends its clock and
/// chooses each next weather. It is on the entity named "World Manager" and tagged "WorldManager"; a team deathmatch
/// has none.
class WorldManager final : public Component {
public:
    /// The scene's instance, or empty.
    static Ref<WorldManager> Instance() { return SceneInstance<WorldManager>(); }

    int mapId = 0;
    std::vector<Ref<Entity>> worldBounds;  ///< The four corners of the operation's area.
    WeatherMapInfo m_weatherInformation;
    Ref<Sky> sky;
    Ref<ParticleSystem> m_RainParticle;
    std::vector<Ref<Entity>> lamps;        ///< Lit in the dark hours, which are longer in dark weather.
    Ref<AudioSource> m_GlobalAudioSource;  ///< Plays the ambience of day or night.
    Template m_WeatherAudioSource;         ///< Its root has a WeatherAudioSource.

    /// Called with the master's clock, which must then be sent to everyone.
    Signal<std::int64_t> clockShared;
    /// For the HUD: "07:15", when the clock is set and then every game minute.
    Signal<const std::string&> timeTextChanged;
    /// For the HUD: called with the first weather and each later one.
    Signal<Weather> weatherChanged;

    /// Sets the clock to the start hour and, if time progresses, adds the time that has passed in the room. It can be
    /// called again. `roomStartTime` is in milliseconds of server time.
    void SetWorldTimeParameters(bool timeProgress, float startHour, float dayLengthInMinutes, double roomStartTime);
    void SetTimeTick(std::int64_t tick);

    void InitializeWeatherSystem(bool dynamicWeather, int startWeather);
    /// Empty until the first weather begins.
    const std::optional<WeatherItem>& CurrentWeatherItem() const { return m_CurrentWeatherItem; }

    void OnStart() override;

private:
    void RaiseTimeSyncEvent();
    void UpdateTimeOfDay();
    void UpdateTimeOfDayUI();
    void UpdateLamps();
    void SetTimeOfDayAmbianceSound();
    void SetGlobalAmbianceSource(const AudioClipRef& clip);

    void OnRoomPropertiesChanged(const Online::RelayTable& changes);
    void CheckWeatherState();
    static void SetWeatherRoomProperties(int weatherId);
    void SetCurrentWeather(int weatherId);
    void ApplyCurrentWeatherVisiuals(bool atOnce);
    void SetWeatherAudio(const AudioClipRef& clip);

    bool timeSetup = false;
    TimeOfDay m_currentTimeOfDay = TimeOfDay::NoneSet;
    AudioClipRef ambience;  ///< The clip that plays, or that the source is fading to.

    bool m_weather = false;  ///< Whether the weather changes.
    std::optional<WeatherItem> m_CurrentWeatherItem;
    std::int64_t m_CurrentWeatherStartTime = 0;  ///< Unix seconds of this device
    Ref<WeatherAudioSource> m_ActiveWeatherSource;
};

}  // namespace Kestrum::Morvask2::World
