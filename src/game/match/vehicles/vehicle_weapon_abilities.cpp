#include "game/match/vehicles/vehicle_weapon_abilities.h"

#include <nlohmann/json.hpp>

#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr const char* TableName = "vehicle_weapons.json";

VehicleWeaponAbilities ReadWeapon(const Rules::JsonReader& weapon) {
    VehicleWeaponAbilities abilities;
    weapon["system"].Required().ReadName(abilities.weaponSystem, {"Remote", "OpenTower"});
    weapon["damage"].Read(abilities.damage);
    weapon["fireRate"].Read(abilities.fireRate);
    weapon["heat"].Read(abilities.HeatMultiplier);
    for (const Rules::JsonReader& step : weapon["zoomFOV"].Required().Elements()) {
        abilities.zoomFOV.push_back(step.Or(0.0f));
    }
    weapon["recoilMinY"].Read(abilities.recoilMinY);
    weapon["recoilMaxY"].Read(abilities.recoilMaxY);
    weapon["recoilMinX"].Read(abilities.recoilMinX);
    weapon["recoilMaxX"].Read(abilities.recoilMaxX);
    weapon.Expect(abilities.fireRate > 0 && !abilities.zoomFOV.empty(), "needs a rate of fire and a sight");
    return abilities;
}

}  // namespace

Result<VehicleWeaponAbilities> VehicleWeaponAbilities::Load(std::string_view name) {
    const Result<Json> table = ReadDataJson(TableName);
    if (!table) {
        return table.Failure();
    }
    return Rules::ReadJson([&] { return ReadWeapon(Rules::JsonReader(*table, TableName)[name].Required()); });
}

}  // namespace Kestrum::Morvask2::Vehicle
