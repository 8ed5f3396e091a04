/*
 * Runs the clock of a match and what follows from it: the ambience, the time text and the lamps.
 * SetWorldTimeParameters puts the sky's clock at the right hour and, if time progresses, hooks
 * three updates to the sky's minute event. The timer from OnStart lets the master share its clock
 * and check the weather. The sky holds the time itself, and the updates read it afresh.
 */
#include "game/match/world/world_manager.h"

#include <fmt/format.h>

#include "engine/audio/audio_source.h"
#include "engine/render/sky.h"
#include "engine/scene/tween.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::World {
namespace {

using Online::Relay;

constexpr double FirstCheckSeconds = 1;
constexpr double CheckIntervalSeconds = 5;
constexpr float AmbienceFadeSeconds = 1;
constexpr double MinutesPerDay = 1440;
constexpr float LampsBelowSunHeight = 0.1f;        ///< The sine of the sun's elevation below which lamps are lit.
constexpr float LampsEarlierInDarkWeather = 1.2f;  ///< added to `LampsBelowSunHeight`, times the gloom (0..1)
constexpr float LampsFromRain = 0.5f;              ///< The intensity of rain from which lamps are lit at any hour.

struct Period {
    float from;
    float to;
    TimeOfDay name;
};

constexpr std::array<Period, 7> Periods{{{0, 6, TimeOfDay::Middnight},
                                         {6, 8, TimeOfDay::Dawn},
                                         {8, 12, TimeOfDay::Morning},
                                         {12, 14, TimeOfDay::Midday},
                                         {14, 18, TimeOfDay::Afternoon},
                                         {18, 20, TimeOfDay::Dusk},
                                         {20, 24, TimeOfDay::Evening}}};

bool SoundsLikeNight(TimeOfDay period) {
    return period == TimeOfDay::Dawn || period == TimeOfDay::Evening || period == TimeOfDay::Middnight;
}

}  // namespace

std::optional<TimeOfDay> TimeOfDayAt(float hour) {
    for (const Period& period : Periods) {
        // Both ends are excluded: at 8.0 neither Dawn (6 to 8) nor Morning (8 to 12) matches.
        if (period.from < hour && hour < period.to) {
            return period.name;
        }
    }
    return std::nullopt;
}

void WorldManager::OnStart() {
    Relay().roomPropertiesChanged.Add(this, &WorldManager::OnRoomPropertiesChanged);
    // Both calls do their work only on the master, so a player who becomes master takes over at
    // the next check.
    Every(FirstCheckSeconds, CheckIntervalSeconds, [this] {
        RaiseTimeSyncEvent();
        CheckWeatherState();
    });
}

void WorldManager::SetWorldTimeParameters(bool timeProgress, float startHour, float dayLengthInMinutes,
                                          double roomStartTime) {
    // Without this, a second call would hook the updates twice, and a clock that no longer
    // progresses would keep its hooks.
    sky->minuteChanged.RemoveAll(this);
    sky->SetHour(startHour);
    sky->progresses = timeProgress;
    timeSetup = timeProgress;
    if (timeProgress) {
        sky->dayLengthInMinutes = dayLengthInMinutes;
        const double elapsedSecond = (static_cast<double>(Relay().ServerMilliseconds()) - roomStartTime) / 1000;
        // With a day of 24 minutes, 60 real seconds become 60 * 1440 / 24 = 3600 game seconds, one
        // hour.
        const double gameElapsedSecond = elapsedSecond * MinutesPerDay / dayLengthInMinutes;
        sky->AddSeconds(gameElapsedSecond);

        // The period of the day is checked every minute and not every hour, because exactly on the hour the clock may
        // be between two periods.
        sky->minuteChanged.Add(this, &WorldManager::UpdateTimeOfDayUI);
        sky->minuteChanged.Add(this, &WorldManager::UpdateTimeOfDay);
        sky->minuteChanged.Add(this, &WorldManager::UpdateLamps);
    }
    // Nothing is hooked when time stands still, so the first values are set here.
    UpdateTimeOfDay();
    UpdateTimeOfDayUI();
    UpdateLamps();
}

void WorldManager::SetTimeTick(std::int64_t tick) {
    sky->SetTicks(tick);
}

void WorldManager::RaiseTimeSyncEvent() {
    if (timeSetup && Relay().IsMaster()) {
        clockShared.Call(sky->Ticks());
    }
}

void WorldManager::UpdateTimeOfDay() {
    // Exactly on a boundary there is no period, so the current one goes on. If there is none yet, look a minute ahead.
    const float ahead = m_currentTimeOfDay == TimeOfDay::NoneSet ? 1.0f / 60 : 0;
    // At 6.0 with no period set, this looks up 6.017 and finds Dawn. With Middnight set it finds
    // nothing, and Middnight goes on.
    const std::optional<TimeOfDay> period = TimeOfDayAt(sky->Hour() + ahead);
    if (period && *period != m_currentTimeOfDay) {
        m_currentTimeOfDay = *period;
        SetTimeOfDayAmbianceSound();
    }
}

void WorldManager::SetTimeOfDayAmbianceSound() {
    const auto& [night, day] = m_weatherInformation.globalSounds;
    SetGlobalAmbianceSource(SoundsLikeNight(m_currentTimeOfDay) ? night : day);
}

void WorldManager::UpdateTimeOfDayUI() {
    // Drops whole days, then seconds: 07:15:30 gives 435 minutes, shown as 07:15.
    const std::int64_t minutes = sky->Ticks() % Sky::TicksPerDay / Sky::TicksPerMinute;
    timeTextChanged.Call(fmt::format("{:02}:{:02}", minutes / 60, minutes % 60));
}

void WorldManager::UpdateLamps() {
    // Reads the new weather and not the values the sky is fading through, so the lamps switch as
    // soon as a weather begins.
    const float gloom = m_CurrentWeatherItem ? std::max(1 - m_CurrentWeatherItem->atmosphere.brightness, 0.0f) : 0;
    const bool isRaining = m_CurrentWeatherItem && m_CurrentWeatherItem->rainInstensity >= LampsFromRain;
    // A brightness of 0.75 gives a gloom of 0.25, so lamps are lit below 0.1 + 1.2 * 0.25 = 0.4.
    const bool areLit =
        isRaining || SunDirectionAt(sky->Hour()).y < LampsBelowSunHeight + LampsEarlierInDarkWeather * gloom;
    for (const Ref<Entity>& group : lamps) {
        group->SetActive(areLit);
    }
}

void WorldManager::SetGlobalAmbianceSource(const AudioClipRef& clip) {
    // Stores the new clip and compares the old one, so that going from Morning to Midday does not
    // restart the sound.
    if (std::exchange(ambience, clip) == clip) {
        return;
    }
    AudioSource& source = *m_GlobalAudioSource;
    const auto setVolume = [&source](float volume) { source.volume = volume; };
    const auto swapClip = [&source, clip] {
        source.clip = clip;
        source.Play();
    };
    // An unfinished fade could still swap in its older clip. The new one starts from the present
    // volume, so there is no jump.
    KillTweens(source);
    TweenSequence(source, {TweenValue(source, source.volume, 0, AmbienceFadeSeconds, setVolume),
                           TweenCall(source, swapClip), TweenValue(source, 0.f, 1, AmbienceFadeSeconds, setVolume)});
}

}  // namespace Kestrum::Morvask2::World
