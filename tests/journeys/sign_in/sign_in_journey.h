/*
 * Base fixture for the sign-in tests, which gives each test its own simulated world and access to
 * a player's record.
 */
#pragma once

#include <gtest/gtest.h>

#include "game/services/record/user_data.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum;
using namespace Kestrum::Morvask2;

class SignInJourney : public testing::Test {
protected:
    // The instance depends on whose game is asked, so it is fetched through Inside.
    static UserData& RecordOf(Player& player) { return *player.Inside(UserData::Instance); }

    /// Takes a picture once all fades have ended.
    void Picture(Player& player, const std::string& name) {
        world.RunFor(400ms);
        player.Screenshot("sign_in/" + name);
    }

    Playtest world;
};

}  // namespace Testing
