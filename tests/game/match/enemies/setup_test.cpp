/*
 * Checks that enemy tables are refused with a message that names the faulty entry, and that a
 * state picks its next state in transition order. The table test loads sound data first, then
 * breaks one entry at a time in a fresh copy, so a refusal can only come from that entry.
 */
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "game/match/enemies/state_controller.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

TEST(EnemyTables, AFaultyEntryIsNamed) {
    struct Case {
        const char* place;
        Json value;
        const char* complaint;
    };
    const Case cases[] = {
        {"/graphs/states/Idle/exits/0/then", "Atack", "Idle/exits/0/then names no state"},
        {"/graphs/states/Idle/exits/0/then", nullptr, "Idle/exits/0 leads nowhere"},
        {"/graphs/states/Idle/exits/1/if", "Smell", "Idle/exits/1/if names something of no known kind"},
        {"/graphs/states/Idle/do/0", "Look", "Idle/do/0 names something of no known kind"},
        {"/graphs/decisions/Engage/isViewing", "Engage", "depends on itself"},
        {"/graphs/decisions/ClearShot/targetNear", nullptr, "ClearShot/targetNear is missing"},
        {"/graphs/decisions/Rested/minTimeToWait", 60, "Rested has its times the wrong way round"},
        {"/graphs/graphs/Guard", nullptr, "graphs/Guard is missing"},
        {"/stats/classes/Guard/viewRadius", 0, "Guard/viewRadius must be a number above 0"},
        {"/stats/common/shotMask/0", 32, "shotMask/0 is no layer"},
        {"/stats/rifles/1/rateOfFire", nullptr, "rifles/1/rateOfFire must be a number above 0"},
    };
    const Json sound{{"stats", *ReadDataJson("enemies/stats.json")}, {"graphs", *ReadDataJson("enemies/graphs.json")}};
    ASSERT_TRUE(EnemySetupAllData::Load(sound["stats"], sound["graphs"]));

    for (const Case& fault : cases) {
        Json tables = sound;
        // Assigning nullptr leaves the key in place with a JSON null, and the loader is expected
        // to complain about that as it does about a missing value.
        tables[Json::json_pointer(fault.place)] = fault.value;
        const Result<EnemySetupAllData> loaded = EnemySetupAllData::Load(tables["stats"], tables["graphs"]);
        ASSERT_FALSE(loaded) << fault.place;
        EXPECT_NE(loaded.Failure().message.find(fault.complaint), std::string::npos) << loaded.Failure().message;
    }
}

TEST(EnemyState, TheFirstTransitionThatLeadsElsewhereWinsAndLaterOnesAreNotAsked) {
    struct Answer final : Decision {
        explicit Answer(bool value) : value(value) {}
        bool Decide(StateController&) const override {
            ++asked;
            return value;
        }
        bool value;
        // Decide is const, so the count it keeps has to be mutable.
        mutable int asked = 0;
    };
    const auto yes = std::make_shared<Answer>(true);
    const auto no = std::make_shared<Answer>(false);
    const auto last = std::make_shared<Answer>(true);
    // From state 1, the first entry says no and has no state for that answer, the second leads
    // back to state 1, and the third says no and leads to 4, which wins before the last is
    // reached.
    const State state{.stateIndex = 1, .transitions = {{no, 2}, {yes, 1}, {no, 3, 4}, {last, 5}}};

    StateController controller;
    EXPECT_EQ(state.CheckTransitions(controller), 4);
    EXPECT_EQ(last->asked, 0);
}

}  // namespace
}  // namespace Kestrum::Morvask2::EnemyAI
