/*
 * Condenses a player's stored statistics and weapons into the few figures that his profile shows.
 * One FigureReader serves all the reads and gathers their failures in a flag that Read checks at
 * the end. A single malformed number therefore discards the whole result, while a missing one
 * counts as 0.
 */
#include "game/menu/profile/profile_data.h"

#include <algorithm>

#include "engine/core/text.h"
#include "game/services/cloud/database.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2 {
namespace {

struct Score {
    int id = 0;
    int value = 0;
};

/// Reads numbers, and remembers whether one of them was malformed.
struct FigureReader {
    /// Returns 0 for a missing number.
    int Figure(const Cloud::Snapshot& node) {
        const std::optional<int> figure = node.Exists() ? IntOf(node) : 0;
        failed |= !figure;
        return figure.value_or(0);
    }

    /// Returns the child of `list` with the highest number at `route`, or the last one if several are equal. The
    /// children's keys are item ids.
    std::optional<Score> Best(const Cloud::Snapshot& list, const Cloud::Path& route, std::size_t catalogueSize) {
        std::optional<Score> best;
        for (const Cloud::Snapshot& child : list.Children()) {
            const Cloud::Snapshot node = child.At(route);
            if (!node.Exists()) {
                // Skipped before its key is parsed, so an entry without this number cannot cause a
                // failure.
                continue;
            }
            const std::optional<int> id = ParseInt(child.Key());
            const int value = Figure(node);
            failed |= !id;
            // An id outside the catalogue is passed over without a failure. std::cmp_less compares
            // the signed id with the unsigned size by value.
            if (id && *id >= 0 && std::cmp_less(*id, catalogueSize) && (!best || value >= best->value)) {
                best = Score{*id, value};
            }
        }
        return best;
    }

    bool failed = false;
};

}  // namespace

std::optional<PlayerProfileData> PlayerProfileData::Read(const Cloud::Snapshot& stats, const Cloud::Snapshot& weapons) {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    FigureReader reader;
    const Score weapon =
        reader.Best(weapons, ItemTree::WeaponTotalKill, catalogue.weaponItems.size()).value_or(Score{});
    const Score land =
        reader.Best(stats.At("VehicleStats/Landvehicles"), {}, catalogue.landVehicles.size()).value_or(Score{});
    const auto air = reader.Best(stats.At("VehicleStats/Helicopters"), {}, catalogue.helicopters.size());
    // A tie goes to the land vehicle. Without land entries its value is 0, so a helicopter needs
    // at least 1 to win.
    const bool fliesBest = air && air->value > land.value;

    int tasks = 0;
    for (const Cloud::Snapshot& kind : stats.At("Sandbox/TaskType").Children()) {
        tasks += reader.Figure(kind);
    }

    // Kills are widened to 64 bits before the headshots are added, so the sum of two ints cannot
    // overflow.
    const PlayerProfileData data{
        .TopVehicleId = fliesBest ? air->id : land.id,
        .TopVehicleType = fliesBest ? Item::VehicleType::Helicopter : Item::VehicleType::Wheeled,
        .TopVehicleValue = fliesBest ? air->value : land.value,
        .TopWeaponId = weapon.id,
        .TopWeaponValue = weapon.value,
        .TotalSandboxTaskCount = tasks,
        .TotalKill = std::int64_t{reader.Figure(stats.Child("Kills"))} + reader.Figure(stats.Child("Headshots")),
        .TotalDeath = reader.Figure(stats.Child("Deaths"))};
    return reader.failed ? std::nullopt : std::optional(data);
}

std::string PlayerProfileData::KillDeathRatio() const {
    if (TotalKill == 0 && TotalDeath == 0) {
        return "0";
    }
    // The cast keeps the fraction: 7 kills and 2 deaths give 3.50, and 5 kills without a death
    // give 5.00.
    return FormatFixed(static_cast<double>(TotalKill) / std::max(TotalDeath, 1), 2);
}

}  // namespace Kestrum::Morvask2
