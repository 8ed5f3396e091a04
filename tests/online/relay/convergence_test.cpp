/*
 * Lets twelve clients act at random over a slow and lossy simulated network, then checks that all
 * of them hold the same picture of the room. ActAtRandom takes one step for one peer, whatever
 * state that peer is in, and Describe turns a client's view of the room into text that can be
 * compared. The test first runs the chaos, then brings all peers into the room, waits for messages
 * still on their way, and compares. One seed drives both the world and the choice of actions.
 */
#include <fmt/format.h>

#include "online/relay/room_objects.h"
#include "support/relay/relay_world.h"

namespace Testing {
namespace {

using namespace Online;
using namespace std::chrono_literals;

constexpr int PlayerCount = 12;

/// Everything that the members of a room must agree on.
std::string Describe(const RelayClient& client) {
    // The client must be in a room here, as the pointer is not checked.
    const Room& room = *client.CurrentRoom();
    std::string text = fmt::format("master {}, score {}, counter {}\n", room.Master()->actor,
                                   room.properties.GetOr<int>("sT1", 0), room.properties.GetOr<int>("NTC", 0));
    // The order of players is left unsorted, so the clients must agree on it too. The 9 marks a
    // player without a team, as no one joins a team of that number.
    for (const PlayerRef& player : room.Players()) {
        text += fmt::format("player {} {} master {} team {} kills {}\n", player->actor, player->userId,
                            player->isMaster, player->Team().value_or(9), player->properties.GetOr<int>("pKi", 0));
    }
    const ObjectTable& table = client.Objects().Table();
    std::vector<ViewId> ids = table.IdsInOrderOfCreation();
    std::ranges::sort(ids);  // a creator has its own object ahead of those that were still on their way
    for (const ViewId id : ids) {
        text += fmt::format("object {} of {} owned by {}\n", id, table.Find(id)->FirstOwner(),
                            fmt::join(table.Find(id)->owners, " "));
    }
    return text;
}

void ActAtRandom(RelayWorld& world, RelayPeer& peer, Engine::Random& random) {
    RelayService& relay = peer.relay;
    if (relay.State() == RelayState::Disconnected) {
        relay.Connect(world.OptionsFor(peer.name));
    } else if (relay.IsOnMasterServer()) {
        // Joining fails while the room does not exist, so one try in five creates a room instead.
        random.Chance(0.8f) ? relay.JoinRoom("123456") : relay.CreateRoom(TestRoom(peer.name));
    }
    if (!relay.InRoom()) {
        return;
    }
    RoomObjects& objects = relay.Objects();
    const std::vector<ViewId> ids = objects.Table().IdsInOrderOfCreation();
    // With no objects the id is 0, so requests for an object that does not exist are tried as
    // well.
    const ViewId object = ids.empty() ? 0 : random.Pick(ids);
    const ViewId view = object + random.Int(0, 2);
    // The weights keep a room busy: out of 24 draws one leaves it, three create, three destroy,
    // three transfer and ten ask for ownership.
    switch (random.Int(0, 24)) {
        case 0: relay.LeaveRoom(); break;
        case 1:
            random.Chance(0.3f) ? relay.Disconnect() : relay.JoinTeam(static_cast<std::uint8_t>(random.Int(0, 3)));
            break;
        case 2: relay.AddToRoomProperty("sT1", 1); break;
        case 3: relay.AddToPlayerProperty("pKi", 1); break;
        // The master alone sets this property; void() gives both branches the same type.
        case 4: relay.IsMaster() ? relay.SetRoomProperties({{"NTC", random.Int(1, 1000)}}) : void(); break;
        case 5:
        case 6:
        case 7: objects.Create({.viewCount = 2, .roomObject = relay.IsMaster()}); break;
        case 8:
        case 9:
        case 10: objects.Destroy(object); break;
        case 11:
        case 12:
        case 13: objects.TransferOwnership(view, random.Pick(relay.Players())->actor); break;
        default: objects.RequestOwnership(view); break;
    }
}

using RelayConvergence = testing::TestWithParam<int>;

/// Ten seeds to a test.
TEST_P(RelayConvergence, AllMembersAgreeAfterChaosOnABadNetwork) {
    int transfers = 0;
    int masterSwitches = 0;
    // Parameter 3, for example, runs seeds 30 to 39.
    for (int seed = 10 * GetParam(); seed < 10 * (GetParam() + 1); ++seed) {
        SCOPED_TRACE(fmt::format("seed {}", seed));
        RelayWorld world(Wire::Simulated, seed);
        // The 600 frames below thus make 30 simulated seconds, with two actions in each frame.
        world.frameTime = 50ms;
        world.network.SetConditions({.delay = 150ms, .jitter = 30ms, .loss = 0.1});
        for (int index = 0; index < PlayerCount; ++index) {
            RelayPeer& peer = world.Add(fmt::format("player{}", index));
            RoomObjects& objects = peer.relay.Objects();
            // Each request is granted at once, so ownership keeps moving while other messages are
            // under way.
            objects.ownershipRequested.Add(&peer, [&objects](ViewId view, const PlayerRef& requester) {
                objects.TransferOwnership(view, requester->actor);
            });
            // Counted on each client that hears of it, so one transfer can add several to the sum.
            objects.ownershipTransferred.Add(&peer, [&] { ++transfers; });
            peer.relay.masterSwitched.Add(&peer, [&] { ++masterSwitches; });
            peer.relay.refused.Add(&peer, [](const std::string& reason) { ADD_FAILURE() << reason; });
        }

        Engine::Random random(seed);
        for (int frame = 0; frame < 600; ++frame) {
            for (int action = 0; action < 2; ++action) {
                ActAtRandom(world, *random.Pick(world.peers), random);
            }
            world.Step();
        }
        // Players who are outside now join late, and show what state the server holds.
        const auto allAreIn = [&] {
            // The condition also acts: on each call it pushes peers who are outside one step
            // further. Peers who are in do nothing more, so the room comes to rest.
            for (const auto& peer : world.peers) {
                if (!peer->relay.InRoom()) {
                    ActAtRandom(world, *peer, random);
                }
            }
            return std::ranges::all_of(world.peers, [](const auto& peer) { return peer->relay.InRoom(); });
        };
        ASSERT_TRUE(world.RunUntil(allAreIn, 60));
        world.RunFor(20);

        const RelayClient& first = world.peers.front()->relay;
        // Equal descriptions show agreement only if all peers are in the same room.
        ASSERT_EQ(first.CurrentRoom()->PlayerCount(), PlayerCount);
        for (const auto& peer : world.peers) {
            ASSERT_EQ(Describe(peer->relay), Describe(first));
        }
    }
    // The sums run over all ten seeds of the test.
    EXPECT_GT(transfers, 1000) << "the run was too tame to show anything";
    EXPECT_GT(masterSwitches, 50);
}

// Range leaves out its end, which makes ten tests and a hundred seeds.
INSTANTIATE_TEST_SUITE_P(, RelayConvergence, testing::Range(0, 10));

}  // namespace
}  // namespace Testing
