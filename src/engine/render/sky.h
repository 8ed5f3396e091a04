#pragma once

#include <cstdint>

#include "engine/core/signal.h"
#include "engine/render/sky_model.h"
#include "engine/render/visual.h"

namespace Engine {

/// The sky and its clock. Sun, moon, stars, clouds, ambient light and the colour of fog follow the hour and the
/// weather. If the sky has a child named "Light", sun and moon shine only while that child is active. A directional
/// Light takes the place of sun and moon.
class Sky final : public Visual {
public:
    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static constexpr std::int64_t TicksPerMinute = 60 * TicksPerSecond;
    static constexpr std::int64_t TicksPerHour = 60 * TicksPerMinute;
    static constexpr std::int64_t TicksPerDay = 24 * TicksPerHour;

    explicit Sky(float hour = 12);

    /// The date and time, in 100 ns units from the start of the year 1; kept within the years 1 to 9999.
    std::int64_t Ticks() const { return ticks; }
    void SetTicks(std::int64_t value);
    void AddSeconds(double seconds);

    /// From 0 to just below 24. Setting it keeps the date.
    float Hour() const;
    void SetHour(float hour);
    /// Whether the sun is below the horizon.
    bool IsNight() const { return SunDirectionAt(Hour()).y < 0; }

    void OnUpdate() override;
    void Illuminate(Lighting& lighting) const override;

    float dayLengthInMinutes = 20;  ///< Of real time.
    bool progresses = false;

    Clouds clouds;
    Atmosphere atmosphere;
    bool fog = true;
    float fogDensity = 0.002f;  ///< per metre: 0.001 is clear mountain air, 0.007 haze, 0.02 thick fog
    float wetness = 0;          ///< 0..1, how much the ground mirrors the sky after rain
    float dazzle = 0;           ///< 0..1, how far the eye is used to daylight, which leaves rooms dark until dusk

    /// Raised once, after any move of the clock that ends in another minute or hour.
    Signal<> minuteChanged;
    Signal<> hourChanged;

private:
    std::int64_t ticks;
};

}  // namespace Engine
