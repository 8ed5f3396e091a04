#include "game/match/vehicles/helicopter/helicopter_handling.h"

#include <cmath>

#include <nlohmann/json.hpp>

#include "engine/physics/physics.h"
#include "rules/json_reader.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

/// A held stick tilts the hull until the levelling balances it. The lift then pushes the helicopter along, too. The
/// result is the push that is still missing for `topSpeed`.
float HelicopterHandling::PushFor(float topSpeed) const {
    constexpr float KilometresPerHour = 3.6f;
    const float tilt = cylicsForce / autoLevelForce;  // as a sine
    const float fromLift = -Physics::Gravity.y * std::tan(std::asin(tilt));
    return (drag * topSpeed / KilometresPerHour - fromLift) / (tilt * cylicsForce);
}

Result<HelicopterHandling> HelicopterHandling::Load() {
    constexpr const char* TableName = "helicopter_handling.json";
    const Result<Json> table = ReadDataJson(TableName);
    if (!table) {
        return table.Failure();
    }
    return Rules::ReadJson([&] {
        const Rules::JsonReader root(*table, TableName);
        HelicopterHandling handling;
        root["mainRotorPower"].Read(handling.mainRotorPower);
        root["effectiveHeight"].Read(handling.effectiveHeight);
        root["tailRotorPower"].Read(handling.tailRotorPower);
        root["cylicsForce"].Read(handling.cylicsForce);
        root["cylicsTorque"].Read(handling.cylicsTorque);
        root["cylicsDeadHeight"].Read(handling.cylicsDeadHeight);
        root["autoLevelForce"].Read(handling.autoLevelForce);
        root["drag"].Read(handling.drag);
        root["angularDrag"].Read(handling.angularDrag);
        return handling;
    });
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
