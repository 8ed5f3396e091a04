/*
 * Builds a gun's abilities from its entry in the weapon table. Load() fetches the table and picks
 * the entry by name, ReadWeapon() reads the gun itself, and ReadSet() and ReadFlight() read each
 * of its ammunition sets and the shell within. Checks on the values follow the reads that they
 * depend on.
 */
#include "game/match/vehicles/vehicle_weapon_abilities.h"

#include <nlohmann/json.hpp>

#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr const char* TableName = "vehicle_weapons.json";

Ballistic::ShellFlight ReadFlight(const Rules::JsonReader& from) {
    Ballistic::ShellFlight flight;
    from["launch"].ReadName(flight.projectileType, {"Velocity", "Impluse"});
    from["force"].Read(flight.force);
    from["airTime"].Read(flight.airTime);
    from["mass"].Read(flight.mass);
    from["falls"].Read(flight.falls);
    // The mass is checked for either kind of launch.
    from.Expect(flight.mass > 0, "needs a mass");
    return flight;
}

VehicleSubWeaponAbilities ReadSet(const Rules::JsonReader& from) {
    VehicleSubWeaponAbilities set;
    from["name"].Required().Read(set.nameRef);
    from["class"].Required().ReadName(set.WepClass,
                                      {"Cannon", "Coaxiel", "Gatling", "TV_GuidedMissle", "AutoCannon_30mm"});
    from["singleMagazine"].Read(set.singleMagazine);
    from["maxAmmo"].Read(set.maxAmmo);
    from["reloadTime"].Read(set.reloadTime);
    from["rackRecoilForce"].Read(set.rackRecoilForce);
    from["fireRate"].Read(set.fireRate);
    from["spread"].Read(set.spreadAmount);
    // A set needs both values above zero, so a table entry with a maxAmmo of 0 is refused.
    from.Expect(set.fireRate > 0 && set.maxAmmo > 0, "needs a rate of fire and ammunition");
    set.shell = ReadFlight(from["shell"]);
    return set;
}

VehicleWeaponAbilities ReadWeapon(const Rules::JsonReader& weapon) {
    // The name is the entry's own key and not a field inside it.
    VehicleWeaponAbilities abilities{.nameRef = weapon.Key()};
    weapon["id"].Required().Read(abilities.id);
    weapon["system"].Required().ReadName(abilities.weaponSystem, {"Remote", "OpenTower", "TankMainGun", "Artillery"});
    weapon["recoil"].ReadName(abilities.recoilType, {"LessVibration", "_25mmRecoil", "_50calRecoil"});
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
    for (const Rules::JsonReader& set : weapon["sets"].Elements()) {
        abilities.sets.push_back(ReadSet(set));
    }
    // Required() above asks for the list of zoom steps, but an empty list is caught only here.
    weapon.Expect(abilities.fireRate > 0 && !abilities.zoomFOV.empty(), "needs a rate of fire and a sight");
    // This relies on the order of WeaponSystem: TankMainGun and Artillery come last. A new kind
    // that fires no shells has to stand before them. A Remote gun may have no sets, while an
    // Artillery gun without any is refused.
    const bool firesShells = abilities.weaponSystem >= WeaponSystem::TankMainGun;
    weapon.Expect(!firesShells || !abilities.sets.empty(), "needs a shell");
    return abilities;
}

}  // namespace

Result<VehicleWeaponAbilities> VehicleWeaponAbilities::Load(std::string_view name) {
    const Result<Json> table = ReadDataJson(TableName);
    if (!table) {
        return table.Failure();
    }
    // The lambda borrows the table, which lives until this call returns.
    return Rules::ReadJson([&] { return ReadWeapon(Rules::JsonReader(*table, TableName)[name].Required()); });
}

}  // namespace Kestrum::Morvask2::Vehicle
