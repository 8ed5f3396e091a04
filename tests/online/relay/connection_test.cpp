/*
 * Checks how a relay client connects, is refused, loses its link and follows the server's clock.
 * Peers live in a RelayWorld that is stepped until a condition holds, and what happens to a peer
 * is noted in its diary as text, which the tests compare in order. Taking the diary empties it, so
 * the next check sees just what came later. The RelayConnection tests run over both wires, while
 * those for link loss and time need the simulated one, since they cut the network or move the
 * clock.
 */
#include <gmock/gmock.h>

#include "support/relay/relay_world.h"

namespace Testing {
namespace {

using namespace Online;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

using RelayConnection = OverBothWires;

TEST_P(RelayConnection, ConnectsOnceAndDisconnectsOnce) {
    RelayPeer& wolf = world.Add("wolf");
    wolf.relay.Connect(world.OptionsFor("wolf"));
    // A second call while connecting must change nothing: the user below is still "wolf".
    wolf.relay.Connect(world.OptionsFor("hawk"));
    EXPECT_EQ(wolf.relay.State(), RelayState::Connecting);
    ASSERT_TRUE(world.RunUntil([&] { return wolf.relay.IsConnectedAndReady(); }));
    EXPECT_THAT(wolf.TakeDiary(), ElementsAre("connected", "connectedToMaster"));
    EXPECT_EQ(wolf.relay.UserId(), "wolf");
    EXPECT_EQ(wolf.relay.PlayersOnline(), 1);
    EXPECT_GT(wolf.relay.BytesIn(), 0);
    EXPECT_GT(wolf.relay.BytesOut(), 0);

    wolf.relay.Disconnect();
    // The diary stays empty until the world is stepped, and then holds a single entry for the two
    // calls.
    wolf.relay.Disconnect();
    EXPECT_FALSE(wolf.relay.IsConnected());
    EXPECT_THAT(wolf.diary, IsEmpty());
    ASSERT_TRUE(world.RunUntil([&] { return world.server->PlayerCount() == 0; }));
    EXPECT_THAT(wolf.TakeDiary(), ElementsAre("disconnected 15"));
    // The same peer must be able to connect again after leaving.
    world.Connect(wolf);
}

TEST_P(RelayConnection, RefusalsNameTheirCause) {
    // Starts from good claims and changes one thing, so that a refusal can have no other cause.
    const auto tokenWith = [&](const auto& change) {
        Cloud::IdentityClaims claims = world.ClaimsOf("wolf");
        change(claims);
        return world.TokenFor(claims);
    };
    const std::string expired =
        tokenWith([&](auto& claims) { claims.expiresAt = world.Clock().UnixMilliseconds() - 1000; });
    // The claims are in order here, but the signer was made with a different secret.
    const std::string forged = Cloud::TokenSigner("another cloud").Issue(world.ClaimsOf("wolf"));
    // Each case spoils one field of otherwise good options, chosen through a pointer to member.
    const struct {
        std::string ConnectOptions::* field;
        std::string value;
        std::vector<std::string> diary;
    } cases[] = {
        {&ConnectOptions::cloudToken, expired, {"authenticationFailed", "disconnected 11"}},
        {&ConnectOptions::region, "moon", {"disconnected 13"}},
        {&ConnectOptions::applicationId, SealingKeyToText(SealingKeyPair::Generate().publicKey), {"disconnected 9"}},
        {&ConnectOptions::applicationId, "", {"disconnected 9"}},
        {&ConnectOptions::address, "relay:70000", {"disconnected 3"}},
    };
    RelayPeer& wolf = world.Add("wolf");
    // The same peer serves all cases, so each attempt has to end disconnected and with its diary
    // taken.
    const auto outcomeWith = [&](std::string ConnectOptions::* field, const std::string& value) {
        ConnectOptions options = world.OptionsFor("wolf");
        options.*field = value;
        wolf.relay.Connect(options);
        EXPECT_TRUE(world.RunUntil([&] { return !wolf.diary.empty(); }));
        // One more step catches entries that follow the first one, wanted or not.
        world.Step();
        return wolf.TakeDiary();
    };
    for (const auto& refusal : cases) {
        EXPECT_EQ(outcomeWith(refusal.field, refusal.value), refusal.diary) << "case " << &refusal - cases;
    }
    // Tokens that prove nothing, and those of a banned player and of an unfinished account.
    for (const std::string& token : {std::string("nonsense"), forged, world.TokenFor(world.ClaimsOf("hawk")),
                                     tokenWith([](auto& claims) { claims.banned = true; }),
                                     tokenWith([](auto& claims) { claims.name.clear(); })}) {
        EXPECT_THAT(outcomeWith(&ConnectOptions::cloudToken, token),
                    ElementsAre("authenticationFailed", "disconnected 10"));
    }
    // No refused attempt may leave a player behind in the count.
    EXPECT_EQ(world.server->PlayerCount(), 0u);
}

TEST_P(RelayConnection, AFullServerSaysSo) {
    RelayWorld small(GetParam(), 1, 1);
    // Wolf must be in before hawk tries, because it takes up the place that hawk then lacks.
    small.Connected("wolf");
    RelayPeer& hawk = small.Add("hawk");
    hawk.relay.Connect(small.OptionsFor("hawk"));
    EXPECT_TRUE(small.RunUntil([&] { return hawk.HasNoted("disconnected 12"); }));
}

TEST_P(RelayConnection, AServerThatStopsEndsTheRoomFirst) {
    RelayPeer& wolf = world.Member("wolf");
    // Destroys the server, so world.server must not be used after this.
    world.server.reset();
    ASSERT_TRUE(world.RunUntil([&] { return !wolf.relay.InRoom(); }));
    EXPECT_THAT(wolf.diary, ElementsAre("roomLeft", "disconnected 7"));
}

// Wolf is online and in room "123456", yet a stranger who differs in region or version counts
// itself alone and finds no such room.
TEST_P(RelayConnection, VersionsAndRegionsDoNotMeet) {
    world.Member("wolf");
    for (const auto& [field, value] : {std::pair{&ConnectOptions::region, "jp"}, {&ConnectOptions::version, "1.2.4"}}) {
        // The first character of the value keeps the names apart: "hawkj" and "hawk1".
        RelayPeer& stranger = world.Add(std::string("hawk") + value[0]);
        ConnectOptions options = world.OptionsFor(stranger.name);
        options.*field = value;
        stranger.relay.Connect(options);
        ASSERT_TRUE(world.RunUntil([&] { return stranger.relay.IsConnected(); }));
        EXPECT_EQ(stranger.relay.PlayersOnline(), 1);
        stranger.relay.JoinRoom("123456");
        EXPECT_TRUE(world.RunUntil([&] { return stranger.HasNoted("joinRoomFailed 32758"); }));
    }
}

RUN_OVER_BOTH_WIRES(RelayConnection);

TEST(RelayLinkLoss, EachKindOfSilenceHasItsCause) {
    RelayWorld world(Wire::Simulated);
    RelayPeer& wolf = world.Member("wolf");
    RelayPeer& hawk = world.Connected("hawk");
    RelayPeer& bear = world.Add("bear");

    // An outage of 5 seconds is outlived without leaving the room.
    world.network.Cut("relay");
    world.RunFor(5);
    world.network.Restore("relay");
    world.RunFor(10);
    EXPECT_TRUE(wolf.relay.InRoom());

    // The cut comes before the two calls, so neither can be answered. It thus catches the peers in
    // three phases: in a room, joining and connecting.
    world.network.Cut("relay");
    hawk.relay.JoinRoom("123456");
    bear.relay.Connect(world.OptionsFor("bear"));
    world.RunFor(20);
    EXPECT_THAT(wolf.diary, ElementsAre("roomLeft", "disconnected 6"));
    EXPECT_THAT(hawk.diary, ElementsAre("joinRoomFailed 32750", "disconnected 6"));
    EXPECT_THAT(bear.diary, ElementsAre("disconnected 1"));
}

TEST(RelayLinkLoss, OnlyACutPutsAClientOutOfTouch) {
    RelayWorld world(Wire::Simulated);
    world.network.SetConditions({.delay = 200ms, .jitter = 50ms, .loss = 0.15});
    const RelayPeer& wolf = world.Member("wolf");
    const auto isOut = [&] { return wolf.relay.HasStaleStates(); };
    // The run has to last its full time without the condition coming true, so false is the good
    // result.
    EXPECT_FALSE(world.RunUntil(isOut, 300)) << "lost messages in a quiet room";

    // Cuts off this one peer rather than the relay.
    world.network.Cut("wolf");
    EXPECT_TRUE(world.RunUntil(isOut, 3));
    world.network.Restore("wolf");
    world.RunFor(1);
    // One second after the link is back the states still count as stale; two more seconds must be
    // enough to refresh them.
    EXPECT_TRUE(isOut()) << "not all has been told of again";
    world.RunFor(2);
    EXPECT_FALSE(isOut());
}

TEST(RelayTime, FollowsTheServerOverASlowLinkAndNeverGoesBack) {
    RelayWorld world(Wire::Simulated);
    world.network.SetConditions({.delay = 120ms, .jitter = 40ms, .loss = 0.1});
    RelayPeer& wolf = world.Connected("wolf");
    // Right after connecting a rough estimate will do. Once the frames below have passed, the
    // tolerance shrinks from 500 to 25 ms.
    EXPECT_NEAR(wolf.relay.ServerMilliseconds(), world.Clock().UnixMilliseconds(), 500);

    world.Connected("hawk");
    std::int64_t before = 0;
    for (int frame = 0; frame < 1000; ++frame) {
        world.Step();
        // exchange hands over the reading of the frame before and stores the present one; the
        // first frame compares with 0.
        ASSERT_GE(wolf.relay.ServerMilliseconds(), std::exchange(before, wolf.relay.ServerMilliseconds()));
    }
    EXPECT_NEAR(wolf.relay.ServerMilliseconds(), world.Clock().UnixMilliseconds(), 25);
    EXPECT_NEAR(wolf.relay.RoundTripMilliseconds(), 300, 40);
    EXPECT_EQ(wolf.relay.PlayersOnline(), 2);
}

TEST(RelayTime, TheStampWrapsAndSkipsZero) {
    RelayWorld world(Wire::Simulated);
    constexpr std::int64_t Wrap = std::int64_t{1} << 32;
    // Moves the clock to 5 seconds before the next multiple of 2^32 ms, so the client connects
    // shortly before the wrap.
    world.simulatedClock.Advance(1ms * (Wrap - world.Clock().UnixMilliseconds() % Wrap) - 5s);
    RelayPeer& wolf = world.Connected("wolf");
    const std::int32_t early = wolf.relay.ServerStamp();
    // Taken from the client's own estimate, since connecting has used up part of the 5 seconds.
    const std::int64_t left = Wrap - wolf.relay.ServerMilliseconds() % Wrap;

    world.simulatedClock.Advance(1ms * left);
    // Exactly at the wrap the stamp would be 0, and it must give 1 instead.
    EXPECT_EQ(wolf.relay.ServerStamp(), 1);
    world.simulatedClock.Advance(7ms);
    // The difference has to hold across the wrap: with 4,200 ms left before it, the result is
    // 4,207.
    EXPECT_EQ(StampDifference(wolf.relay.ServerStamp(), early), left + 7);
}

}  // namespace
}  // namespace Testing
