/*
 * Turns the two enemy tables into one set of stats, state graphs and rifles that is built once and
 * then shared. For each class, Load reads the numbers through a StatReader, which falls back to
 * the common values, and then walks the class's graph from its start state. Transitions refer to
 * states by their index in the class's list, so the order in which states are discovered must be
 * kept. Load hands back faults as a Result, which Get turns into an exception.
 */
#include "game/match/enemies/enemy_setup.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "engine/core/cache.h"
#include "game/match/enemies/graph_pieces.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

using Rules::JsonReader;

/// In the order of `EnemyType`.
constexpr std::array ClassNames{"Patrol", "Guard", "Action"};
// Valid layer numbers run from 0 to 31.
constexpr int LayerCount = 32;

/// Reads a class's own value or, if it has none, the one for all classes.
class StatReader {
public:
    StatReader(const JsonReader& stats, std::string_view className)
        : own(stats["classes"][className].Required()), common(stats["common"]) {}

    // The fallback works key by key, so a class needs to list only the values in which it differs.
    JsonReader operator[](std::string_view key) const { return own[key].Exists() ? own[key] : common[key]; }

private:
    JsonReader own;
    JsonReader common;
};

// The default fallback of 0 fails the check itself, which makes a value mandatory unless the
// caller passes a positive fallback.
template <class Number>
Number Positive(const JsonReader& value, Number fallback = 0) {
    const Number number = value.Or(fallback);
    value.Expect(number > 0, "must be a number above 0");
    return number;
}

// Combines the listed layers into one mask, so [8, 10] selects both. An empty list gives a mask of
// 0, but the list itself must be there.
LayerMask ReadMask(const JsonReader& layers) {
    LayerMask mask = 0;
    for (const JsonReader& entry : layers.Required().Elements()) {
        const int layer = entry.Or(0);
        entry.Expect(layer >= 0 && layer < LayerCount, "is no layer");
        mask |= MaskOf(layer);
    }
    return mask;
}

GeneralStats ReadGeneralStats(const StatReader& stats) {
    GeneralStats general;
    const std::pair<const char*, float*> numbers[] = {
        {"patrolSpeed", &general.patrolSpeed},
        {"chaseSpeed", &general.chaseSpeed},
        {"evadeSpeed", &general.evadeSpeed},
        {"patrolWaitTime", &general.patrolWaitTime},
        {"angleDeadzone", &general.angleDeadzone},
        {"speedDampTime", &general.speedDampTime},
        {"angularSpeedDampTime", &general.angularSpeedDampTime},
        {"angleResponseTime", &general.angleResponseTime},
        {"aboveCoverHeight", &general.aboveCoverHeight},
    };
    // Each field's initial value is its own fallback, so a table without "chaseSpeed" leaves it at
    // 5 m/s.
    for (const auto& [key, field] : numbers) {
        *field = Positive(stats[key], *field);
    }
    general.obstacleMask = ReadMask(stats["obstacleMask"]);
    general.coverMask = ReadMask(stats["coverMask"]);
    general.shotMask = ReadMask(stats["shotMask"]);
    general.targetDedector = ReadMask(stats["targetDedector"]);
    return general;
}

ClassStats ReadClassStats(const StatReader& stats) {
    // No fallbacks are given here, so each number must come from the class or the common values.
    // The cover chance skips Positive because 0 is a valid chance.
    ClassStats own{.bulletDamage = Positive<float>(stats["bulletDamage"]),
                   .shotRateFactor = Positive<float>(stats["shotRateFactor"]),
                   .shotErrorRate = Positive<float>(stats["shotErrorRate"]),
                   .viewRadius = Positive<float>(stats["viewRadius"]),
                   .viewAngle = Positive<float>(stats["viewAngle"]),
                   .perceptionRadius = Positive<float>(stats["perceptionRadius"]),
                   .shotDistance = Positive<float>(stats["shotDistance"]),
                   .changeCoverChance = stats["changeCoverChance"].Required().Or(0)};
    stats["weaponType"].Required().ReadName(own.weaponType, {"NONE", "SHORT", "LONG"});
    return own;
}

// The weapon type isn't read and keeps its default, AssaultRifle.
WeaponStats ReadRifle(const JsonReader& entry) {
    WeaponStats rifle{.rateOfFire = Positive<float>(entry["rateOfFire"]),
                      .magazineCapaticy = Positive<int>(entry["magazineCapaticy"])};
    entry["bullet"].Required().ReadName(rifle.bullet, {"9x19", "5.7x28", "5.56x45", "7.62x39", "7.62x51"});
    return rifle;
}

/// Returns the states that a class can reach from the start of its graph. The class may have its own version of any
/// state.
std::vector<State> ReadGraph(const JsonReader& table, std::string_view className, GraphPieces& pieces) {
    const JsonReader graph = table["graphs"][className].Required();
    std::vector<State> states;
    // Returns the index of the named state and appends the state if it is new. An absent name
    // means that the enemy stays in its current state.
    const auto indexOf = [&](const JsonReader& name) {
        if (!name.Exists()) {
            return Transition::RemainState;
        }
        const std::string wanted = name.Or<std::string>("");
        name.Expect(graph["states"][wanted].Exists() || table["states"][wanted].Exists(), "names no state");
        const int index = static_cast<int>(std::ranges::find(states, wanted, &State::name) - states.begin());
        if (index == std::ssize(states)) {
            states.push_back({.name = wanted, .stateIndex = index});
        }
        return index;
    };

    // The list grows as transitions name further states, so it ends up with exactly those that can be reached.
    indexOf(graph["start"].Required());
    // If start state A leads to B, B is appended at index 1 and handled in the next round. An exit
    // from B back to A finds index 0 and adds nothing, so cycles end. States are accessed by index
    // because appending may reallocate the vector and would invalidate a reference held across the
    // loop body.
    for (std::size_t index = 0; index < states.size(); ++index) {
        const JsonReader own = graph["states"][states[index].name];
        // A class's own version replaces the shared state as a whole; their actions and exits
        // aren't merged.
        const JsonReader entry = own.Exists() ? own : table["states"][states[index].name];
        for (const JsonReader& action : entry["do"].Elements()) {
            states[index].actions.push_back(pieces.ActionNamed(action));
        }
        for (const JsonReader& exit : entry["exits"].Elements()) {
            exit.Expect(exit["then"].Exists() || exit["else"].Exists(), "leads nowhere");
            // The transition is finished before `states[index]` is accessed, since `indexOf` may
            // move the vector's elements. The braces also fix the order: "then" gets its index
            // before "else".
            const Transition transition{pieces.DecisionNamed(exit["if"]), indexOf(exit["then"]), indexOf(exit["else"])};
            states[index].transitions.push_back(transition);
        }
    }
    return states;
}

}  // namespace

Result<EnemySetupAllData> EnemySetupAllData::Load(const Json& stats, const Json& graphs) {
    return Rules::ReadJson([&] {
        const JsonReader statTable(stats, "enemies/stats");
        const JsonReader graphTable(graphs, "enemies/graphs");
        // One GraphPieces serves all classes, so classes that name the same action or decision
        // share one object. The states hold shared pointers, which keep these objects alive after
        // `pieces` is gone.
        GraphPieces pieces(graphTable);

        EnemySetupAllData data;
        for (const char* name : ClassNames) {
            const StatReader reader(statTable, name);
            data.classes.push_back(
                {ReadGeneralStats(reader), ReadClassStats(reader), ReadGraph(graphTable, name, pieces)});
        }
        const std::vector<JsonReader> rifles = statTable["rifles"].Elements();
        // The count is checked before the copy because `transform` writes one element for each
        // entry into an array of fixed size.
        statTable["rifles"].Expect(rifles.size() == data.rifles.size(), "must list two rifles");
        std::ranges::transform(rifles, data.rifles.begin(), ReadRifle);
        return data;
    });
}

std::shared_ptr<const EnemySetupAllData> EnemySetupAllData::Get() {
    return Cached<EnemySetupAllData>("enemies", [] {
        return Rules::ValueOrThrow(Load(Rules::ValueOrThrow(ReadDataJson("enemies/stats.json")),
                                        Rules::ValueOrThrow(ReadDataJson("enemies/graphs.json"))));
    });
}

}  // namespace Kestrum::Morvask2::EnemyAI
