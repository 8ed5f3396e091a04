#pragma once

#include <gtest/gtest.h>

#include "engine/core/json.h"
#include "game/services/cloud/database.h"
#include "game/services/record/user_data.h"
#include "server/cloud/cloud_server.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"

namespace Testing {

using namespace Engine;
using namespace Kestrum;
using namespace Kestrum::Morvask2;

class SignInJourney : public testing::Test {
protected:
    static UserData& RecordOf(Player& player) { return *player.Inside(UserData::Instance); }
    static Cloud::Path PathOf(Player& player, const Cloud::Path& route) {
        return UserPath(RecordOf(player).GetUserId(), route);
    }

    Json Stored(const Cloud::Path& path) { return world.Servers().RunningCloud()->Read(path)->Value(); }
    void Store(const Cloud::Path& path, Json value) {
        ASSERT_TRUE(world.Servers().RunningCloud()->Set(path, std::move(value)));
    }

    /// Lets the fades end first.
    void Picture(Player& player, const std::string& name) {
        world.RunFor(400ms);
        player.Screenshot("sign_in/" + name);
    }

    Playtest world;
};

}  // namespace Testing
