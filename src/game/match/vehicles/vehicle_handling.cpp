/*
 * Picks a family for a vehicle by its type and weight, reads that family's values from a JSON
 * table, and works out the engine's pull from them.
 */
#include "game/match/vehicles/vehicle_handling.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "rules/catalogue.h"
#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr const char* TableName = "vehicle_handling.json";

const char* FamilyOf(const Item::VehicleItem& vehicle) {
    constexpr float Buggy = 1000;  // kg
    constexpr float Car = 5000;
    if (vehicle.type == Item::VehicleType::Tracked) {
        return "tracked";
    }
    // The bounds belong to the heavier family: 1000 kg is already a car, and 5000 kg a truck.
    return vehicle.weight < Buggy ? "buggy" : vehicle.weight < Car ? "car" : "truck";
}

VehicleHandling ReadFamily(const Rules::JsonReader& family) {
    VehicleHandling handling;
    family["acceleration"].Read(handling.acceleration);
    family["power"].Read(handling.power);
    family["braking"].Read(handling.braking);
    family["coasting"].Read(handling.coasting);
    family["reverseSpeed"].Read(handling.reverseSpeed);
    family["grip"].Read(handling.grip);
    family["fullLock"].Read(handling.fullLock);
    family["turnRate"].Read(handling.turnRate);
    family["suspensionHertz"].Read(handling.suspensionHertz);
    family["suspensionDamping"].Read(handling.suspensionDamping);
    family["travel"].Read(handling.travel);
    return handling;
}

}  // namespace

float VehicleHandling::PullAt(float speed, float limit) const {
    constexpr float FadeShare = 0.06f;  // the last share of the speed limit, in which the pull fades to 0
    // The floor of 0.1 m/s keeps the division valid at rest and in reverse. With the defaults, 5
    // m/s² holds up to 10 m/s, and at 20 m/s power leaves 2.5.
    const float pull = std::min(acceleration, power / std::max(speed, 0.1f));
    // The limit must be above 0, as it is a divisor. With a limit of 20 m/s the fade starts at
    // 18.8, and 19.4 gives half the pull.
    return pull * Clamp01((limit - speed) / (limit * FadeShare));
}

Result<VehicleHandling> VehicleHandling::Load(const Item::VehicleItem& vehicle) {
    const Result<Json> table = ReadDataJson(TableName);
    if (!table) {
        return table.Failure();
    }
    return Rules::ReadJson(
        [&] { return ReadFamily(Rules::JsonReader(*table, TableName)[FamilyOf(vehicle)].Required()); });
}

}  // namespace Kestrum::Morvask2::Vehicle
