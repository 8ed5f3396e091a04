#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "engine/core/random.h"
#include "engine/core/result.h"
#include "engine/render/sky_model.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::World {

enum class Weather { Sunny, PartlyCloudy, Overcast, Rainy, Thunderstorm, Foggy };
inline constexpr int WeatherKinds = 6;

/// A weather builds up, holds, and clears.
enum class WeatherSeedType { Pre, Normal, Post };
inline constexpr int WeatherStages = 3;

/// One state of the sky.
struct WeatherItem {
    int id = 0;  ///< Its index in the map's list; sent as a byte.
    Weather weather = Weather::Sunny;
    WeatherSeedType seedType = WeatherSeedType::Normal;
    float ProgressTime = 120;  ///< s that it lasts
    Clouds clouds;
    Atmosphere atmosphere;
    float fogDensity = 0.007f;  ///< per metre
    float rainInstensity = 0;   ///< 1 is a downpour
};

/// The weathers of one map.
struct WeatherMapInfo {
    std::array<float, WeatherKinds> WeatherChances{};     ///< Relative weights, by Weather.
    std::vector<std::optional<WeatherItem>> allWeathers;  ///< By id; some ids may be unused.
    int startWeatherStride = 1;  ///< A room's start choice, 0 to 2, times this is the id of its first weather.
    std::array<std::array<AudioClipRef, WeatherStages>, WeatherKinds> allWeatherSounds;
    std::array<AudioClipRef, 2> globalSounds;  ///< The ambience of the night, and of the day.

    /// Reads one map of data/weather.json. The sounds are left empty.
    static Result<WeatherMapInfo> Load(int mapId);

    /// The item that an id in the room's properties stands for, or null.
    const WeatherItem* GetWeatherItem(int weatherId) const;
    /// Returns the id of the next state: the next stage of the current weather or, if it has none, the start of a
    /// random one.
    std::optional<int> GetNewWeather(const WeatherItem& current, Random& random) const;

private:
    std::optional<int> GetRandomNewWeather(Random& random) const;
    Weather GetRandomWeather(Random& random) const;
    std::optional<int> GetWeatherWithTpe(WeatherSeedType stage, Weather kind, Random& random) const;
};

}  // namespace Kestrum::Morvask2::World
