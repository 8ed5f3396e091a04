/*
 * Floods the room's notice list with players who join and leave at once, and checks that it caps
 * its rows, drops the oldest names and empties by itself.
 */
#include <gtest/gtest.h>

#include "content/screens/deathmatch/feed_screens.h"
#include "content/tables/tables.h"
#include "game/match/feed/room_info_panel_manager.h"
#include "support/screen/test_screen.h"

namespace Testing {
namespace {

using namespace Kestrum::Morvask2::Network;

TEST(RoomNotices, OneWhoComesAndGoesFillsFiveRowsAtMost) {
    TestScreen screen;
    Content::AddTables(screen.app);
    screen.Build([] { Content::RoomNoticeScreen(); });
    const auto notices = Engine::FindComponents<RoomInfoPanelManager>().front();
    const auto come = [&](const std::string& name) {
        notices->CreateRoomNotification(name, InGameRoomInfo::Join);
        notices->CreateRoomNotification(name, InGameRoomInfo::Left);
    };
    come("hawk");
    come("lynx");
    screen.RunFor(1);
    EXPECT_TRUE(screen.Sees("hawk"));
    come("crow");
    come("rat");
    // Four names that come and go make eight notices. The five newest are the departure of lynx
    // and both notices of crow and rat, so hawk is the name that goes.
    EXPECT_EQ(notices->listContent->ChildCount(), 5);
    screen.RunFor(1);
    EXPECT_FALSE(screen.Sees("hawk"));
    EXPECT_TRUE(screen.Sees("lynx") && screen.Sees("crow") && screen.Sees("rat"));
    screen.Screenshot("feed/room_notices");
    screen.RunFor(5);
    EXPECT_EQ(notices->listContent->ChildCount(), 0);
}

}  // namespace
}  // namespace Testing
