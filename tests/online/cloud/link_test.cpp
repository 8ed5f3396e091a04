/*
 * Exposes the link between client and server to silence, delay, stalls and wrong fingerprints,
 * then checks address parsing and the analytics log. Simulated clocks supply the time, so minutes
 * pass without real waiting, and RunFor lets both ends act meanwhile. A write registered for
 * disconnection serves as a probe: its value appears in the store once the server considers a link
 * ended.
 */
#include <gtest/gtest.h>

#include "online/cloud/local_services.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using namespace Online::Cloud;
using Testing::CloudWorld;
using Testing::Must;

TEST(CloudLink, HeartbeatsKeepAnIdleLinkAndSilenceEndsIt) {
    CloudWorld world;
    Client& client = world.NewGuest("phone");
    Must(world.Await(client.SetOnDisconnect("Open/online", 0)));
    // The value is still absent after three idle minutes, so the server has not ended the link;
    // otherwise it would be 0.
    world.RunFor(3min);
    EXPECT_EQ(world.Stored("Open/online"), nullptr);

    world.network.Cut("phone");
    const auto read = client.Read("Open");
    // The download has its own limit of 2 seconds and fails within the first 3, while the read
    // waits until the link itself is given up.
    const auto download = client.Get(client.OnlineCheckUrl(), 2s);
    world.RunFor(3s);
    EXPECT_TRUE(download.IsReady() && !download.Get());
    EXPECT_FALSE(read.IsReady());
    world.RunFor(1min);
    EXPECT_EQ(world.CodeOf(read), ErrorCode::Unreachable);
    EXPECT_EQ(world.Stored("Open/online"), 0);
}

TEST(CloudLink, AnOldLinksTimeOutDoesNotUndoTheNewOnesPresence) {
    CloudWorld world;
    Client& client = world.NewGuest("phone");
    Must(world.Await(client.SetOnDisconnect("Open/online", 0)));
    // The old link leaves a 0 to be written when it ends. If the server did that after this 1 was
    // stored, a connected client would look absent.
    client.reconnected.Add(nullptr, [&] { client.Set("Open/online", 1); });

    // So slow that the client gives up the old link, and that the server does not learn of it in time.
    world.network.SetConditions("phone", {.delay = 10min});
    client.Read("Open");
    world.RunFor(15s);
    world.network.SetConditions("phone", {});
    // Long enough for the server to time out the old link as well, which is when a late 0 could
    // overwrite the 1.
    world.RunFor(2min);
    EXPECT_EQ(world.Stored("Open/online"), 1);
}

TEST(CloudLink, StalledFramesAreNotTakenForASilentServer) {
    CloudWorld world(Testing::Wire::Real);
    Client& client = world.NewClient("phone");
    client.Pump();
    const auto download = client.Get("/online");
    const auto guest = client.SignInAsGuest();
    // The clock moves 24 seconds in all, more than the 15 in which the previous test expects a
    // client to give up. No time passes while the client is pumping, so it must not blame the
    // server for its own pauses.
    for (int frame = 0; frame < 3; ++frame) {
        world.clock.Advance(8s);
        client.Pump();
    }
    EXPECT_EQ(world.CodeOf(download), CloudWorld::Success);
    EXPECT_EQ(world.CodeOf(guest), CloudWorld::Success);
}

TEST(CloudLink, AServerThatIsNotTheExpectedOneIsNeverSpokenTo) {
    CloudWorld world(Testing::Wire::Real);
    // A reference into the world's address, so each client created in the loop takes the changed
    // fingerprint.
    std::string& fingerprint = world.address.fingerprint;
    // Changes only the first digit, so the fingerprint stays well formed and fails by comparison,
    // not by its length.
    const std::string wrong = (fingerprint[0] == '0' ? "1" : "0") + fingerprint.substr(1);
    for (const std::string& expected :
         {wrong, std::string()}) {  // without a fingerprint, only an authority's certificate will do
        fingerprint = expected;
        Client& client = world.NewClient("phone");
        EXPECT_EQ(world.CodeOf(client.SignInAsGuest()), ErrorCode::Unreachable);
        EXPECT_EQ(world.CodeOf(client.Get(client.OnlineCheckUrl())), ErrorCode::AnotherServer);
    }
}

TEST(CloudLink, AddressesReadBackOrAreRefused) {
    const std::string pinned = "example.org:7440/" + std::string(64, 'a');
    for (const std::string& text : {pinned, std::string("[::1]:80"), std::string("10.0.0.1:443")}) {
        EXPECT_EQ(Online::WebAddress::Parse(text).value().ToString(), text);
    }
    EXPECT_EQ(Online::WebAddress::Parse("example.org").value().port, 443);
    // Ports must lie between 1 and 65535, and a fingerprint as short as "abc" is refused, unlike
    // the 64 digits above.
    for (const char* text : {"", ":80", "host:", "host:0", "host:70000", "host:80/abc", "a b:80", "user@host"}) {
        EXPECT_FALSE(Online::WebAddress::Parse(text)) << text;
    }
}

TEST(CloudAnalytics, AppendsEventsAndStartsANewSessionAfterAPause) {
    const Testing::TemporaryFolder folder;
    Engine::SimulatedClock clock;
    Analytics analytics(folder.Path() / "new", clock);
    analytics.SetUserId("u1");
    // The pauses fall before each event: 29 minutes keep the session, 31 start another.
    for (const auto pause : {0min, 29min, 31min}) {
        clock.Advance(pause);
        analytics.Log("BuyRoomCard", {{"CardID", 2}});
    }
    // Read while the analytics object is still alive, so events must be on disk without waiting
    // for its destructor. The folder "new" did not exist beforehand.
    std::istringstream log(Must(Engine::ReadFile(folder.Path() / "new" / Analytics::FileName)));
    Engine::Json first, second, third;
    log >> first >> second >> third;
    EXPECT_EQ(first["parameters"]["CardID"], 2);
    EXPECT_EQ(first["session"], second["session"]);
    EXPECT_NE(second["session"], third["session"]);
}

}  // namespace
