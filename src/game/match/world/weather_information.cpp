/*
 * Reads one map's weathers from a JSON table and chooses which state follows another. Load builds
 * the list in which an item's id is its index, and GetWeatherItem looks ids up in it.
 * GetNewWeather tries the next stage of the same weather first, then draws a new kind by the map's
 * chances. Both ways end in GetWeatherWithTpe, which picks among the matching items.
 */
#include "game/match/world/weather_information.h"

#include <nlohmann/json.hpp>

#include "game/match/mode/weighted_draw.h"
#include "rules/json_reader.h"

namespace Kestrum::Morvask2::World {
namespace {

using Rules::JsonReader;

constexpr const char* TableName = "weather.json";
constexpr int StartChoices = 3;

WeatherItem ReadItem(const JsonReader& state, int id) {
    WeatherItem item{.id = id};
    // The names stand in the order of the Weather enum, as the stages below do in that of
    // WeatherSeedType.
    state["weather"].Required().ReadName(item.weather,
                                         {"sunny", "partlyCloudy", "overcast", "rainy", "thunderstorm", "foggy"});
    state["stage"].ReadName(item.seedType, {"pre", "normal", "post"});
    state["seconds"].Read(item.ProgressTime);
    state["fogDensity"].Read(item.fogDensity);
    state["rain"].Read(item.rainInstensity);

    const JsonReader clouds = state["clouds"];
    clouds["size"].Read(item.clouds.size);
    clouds["opacity"].Read(item.clouds.opacity);
    clouds["coverage"].Read(item.clouds.coverage);
    clouds["sharpness"].Read(item.clouds.sharpness);
    clouds["coloring"].Read(item.clouds.coloring);
    clouds["attenuation"].Read(item.clouds.attenuation);
    clouds["brightness"].Read(item.clouds.brightness);

    const JsonReader air = state["atmosphere"];
    air["contrast"].Read(item.atmosphere.contrast);
    air["fogginess"].Read(item.atmosphere.fogginess);
    air["brightness"].Read(item.atmosphere.brightness);
    return item;
}

WeatherMapInfo ReadMap(const JsonReader& table, int mapId) {
    const std::vector<JsonReader> maps = table["maps"].Elements();
    // Must come before the lookup, since `mapId` is used as an index.
    table.Expect(mapId >= 0 && mapId < std::ssize(maps), "has no such map");
    const JsonReader& map = maps[mapId];

    WeatherMapInfo info;
    map["startWeatherStride"].Read(info.startWeatherStride);
    const std::vector<JsonReader> chances = map["chances"].Elements();
    // The loop below reads exactly WeatherKinds entries, and their order must be that of Weather,
    // because GetRandomWeather casts the drawn index to it.
    map.Expect(chances.size() == WeatherKinds, "needs a chance for each kind of weather");
    for (int kind = 0; kind < WeatherKinds; ++kind) {
        chances[kind].Read(info.WeatherChances[kind]);
    }
    for (const JsonReader& entry : map["items"].Elements()) {
        const int id = static_cast<int>(info.allWeathers.size());
        // An entry that names no state still takes a slot, so later ids keep matching their
        // indices: in a list of a state, a blank and a state, the last has id 2.
        std::optional<WeatherItem>& item = info.allWeathers.emplace_back();
        if (const std::string state = entry.Or(std::string()); !state.empty()) {
            item = ReadItem(table["states"][state].Required(), id);
        }
    }
    return info;
}

}  // namespace

Result<WeatherMapInfo> WeatherMapInfo::Load(int mapId) {
    const Result<Json> table = ReadDataJson(TableName);
    if (!table) {
        return table.Failure();
    }
    return Rules::ReadJson([&] { return ReadMap(JsonReader(*table, TableName), mapId); });
}

const WeatherItem* WeatherMapInfo::GetWeatherItem(int weatherId) const {
    // Ids 0 to 2 are start choices: with a stride of 5, choice 2 gives index 10, while id 7 stays
    // 7.
    const int index = weatherId < StartChoices ? weatherId * startWeatherStride : weatherId;
    // The pointer leads into `allWeathers` and holds only while that list is unchanged.
    return index >= 0 && index < std::ssize(allWeathers) && allWeathers[index] ? &*allWeathers[index] : nullptr;
}

std::optional<int> WeatherMapInfo::GetNewWeather(const WeatherItem& current, Random& random) const {
    // Post is the last stage, so adding 1 to it would leave the enum. A map without an item for
    // the next stage also falls through to a new weather.
    if (current.seedType != WeatherSeedType::Post) {
        const auto nextStage = static_cast<WeatherSeedType>(static_cast<int>(current.seedType) + 1);
        if (const std::optional<int> next = GetWeatherWithTpe(nextStage, current.weather, random)) {
            return next;
        }
    }
    return GetRandomNewWeather(random);
}

Weather WeatherMapInfo::GetRandomWeather(Random& random) const {
    return static_cast<Weather>(PickWeighted(WeatherChances, random.Double()));
}

// Starts with the build-up, or with the normal stage if the map has none for this kind. With
// neither, the result is empty; no other kind is drawn.
std::optional<int> WeatherMapInfo::GetRandomNewWeather(Random& random) const {
    const Weather kind = GetRandomWeather(random);
    const std::optional<int> buildUp = GetWeatherWithTpe(WeatherSeedType::Pre, kind, random);
    return buildUp ? buildUp : GetWeatherWithTpe(WeatherSeedType::Normal, kind, random);
}

std::optional<int> WeatherMapInfo::GetWeatherWithTpe(WeatherSeedType stage, Weather kind, Random& random) const {
    std::vector<int> ids;
    for (const std::optional<WeatherItem>& item : allWeathers) {
        if (item && item->weather == kind && item->seedType == stage) {
            ids.push_back(item->id);
        }
    }
    // Nothing is picked from an empty list. A state that the map lists twice has two ids and so
    // appears twice here.
    return ids.empty() ? std::nullopt : std::optional(random.Pick(ids));
}

}  // namespace Kestrum::Morvask2::World
