/*
 * Keeps the date and hour as one count of ticks and derives the outdoor light from it. Changes of
 * time end in SetTicks, which bounds the count first and raises the signals afterwards, so
 * listeners already read the new time. Illuminate builds the light from hour and weather, then
 * puts back what the scene itself supplied.
 */
#include "engine/render/sky.h"

#include <cmath>

#include "engine/scene/app.h"

namespace Engine {
namespace {

constexpr std::int64_t FirstDay = 739'057;  ///< 21 June 2024
constexpr float NightHaze = 0.001f;         ///< per metre
constexpr std::int64_t LastTick = 3'652'059 * Sky::TicksPerDay - 1;

}  // namespace

Sky::Sky(float hour) : ticks(FirstDay * TicksPerDay) {
    SetHour(hour);
}

void Sky::SetTicks(std::int64_t value) {
    // After its last day the calendar starts again, because the clock would stand still otherwise.
    const std::int64_t before =
        std::exchange(ticks, value > LastTick ? value % TicksPerDay : std::max<std::int64_t>(value, 0));
    const bool newHour = before / TicksPerHour != ticks / TicksPerHour;
    if (before / TicksPerMinute != ticks / TicksPerMinute) {
        minuteChanged.Call();
    }
    if (newHour) {
        hourChanged.Call();
    }
}

void Sky::AddSeconds(double seconds) {
    constexpr auto Longest = static_cast<double>(LastTick);
    // Infinities and NaN have no tick to round to. The clamp keeps the sum within about 6.3e18,
    // which still fits in 64 bits.
    if (std::isfinite(seconds)) {
        SetTicks(ticks + std::llround(std::clamp(seconds * TicksPerSecond, -Longest, Longest)));
    }
}

float Sky::Hour() const {
    const auto hour = static_cast<float>(static_cast<double>(ticks % TicksPerDay) / TicksPerHour);
    // The last tick of a day would round to 24 as a float.
    return std::min(hour, std::nextafter(24.0f, 0.0f));
}

void Sky::SetHour(float hour) {
    // The last remainder keeps a time that rounds up to midnight on the same date. An hour of 6.5
    // lies 234'000'000'000 ticks after midnight.
    SetTicks(ticks - ticks % TicksPerDay +
             std::llround(static_cast<double>(Repeat(hour, 24)) * TicksPerHour) % TicksPerDay);
}

void Sky::OnUpdate() {
    constexpr double MinutesPerDay = 1440;
    if (progresses && dayLengthInMinutes > 0) {
        // With a day of 20 minutes, one real second moves the clock by 72.
        AddSeconds(Time::Delta() * MinutesPerDay / dayLengthInMinutes);
    }
}

void Sky::Illuminate(Lighting& lighting) const {
    Lighting outdoors = SkyLightingAt(Hour(), clouds, atmosphere);
    if (lighting.hasOwnLight) {
        outdoors.toLight = lighting.toLight;
        outdoors.lightColor = lighting.lightColor;
        outdoors.shadowStrength = lighting.shadowStrength;
    } else if (const Ref<Entity> light = GetEntity().Find("Light"); light && !light->IsActiveSelf()) {
        outdoors.lightColor = Vec3(0);
        outdoors.shadowStrength = 0;
        outdoors.bounce = 0;
    }
    // By moonlight only the haze tells far hills from near ground, because both have lost their colours.
    const float darkness = glm::smoothstep(0.02f, 0.3f, -outdoors.toSun.y);
    outdoors.fogDensity = fog ? fogDensity + NightHaze * darkness : 0;
    outdoors.wetness = wetness;
    outdoors.dazzle = dazzle * glm::smoothstep(0.0f, 0.25f, outdoors.toSun.y);
    // The assignment at the end replaces all of `lighting`, so these have to be carried over
    // before it.
    outdoors.localLights = std::move(lighting.localLights);
    outdoors.litRooms = std::move(lighting.litRooms);
    outdoors.grading = lighting.grading;
    lighting = std::move(outdoors);
}

}  // namespace Engine
