// Tests which chat channels players find, and what they see without any.

#include <list>

#include "game/services/chat/main_chat_manager.h"
#include "online/chat/chat_client.h"
#include "online/cloud/chat_token.h"
#include "online/transport/simulated_datagram.h"
#include "rules/chat_channels.h"
#include "server/cloud/settings.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

using Kestrum::Comms::ChatSlot;
using Kestrum::Comms::MainChatManager;
using Online::Chat::ChannelSession;
using Online::Chat::Client;

/// Chat clients without a game, in the world's channel of that index.
class Crowd {
public:
    // The credentials are read from the world's own store and signing key, so a Playtest must
    // already have set them up. Construction returns after each visitor has been tried in turn.
    Crowd(Playtest& world, int size, std::string_view index = Rules::ChatChannels::MainIndex)
        : world(world),
          channel(fmt::format("{}{}", Rules::ChatChannels::World, index)),
          cloud(*Server::Cloud::LoadOrCreateSecret(world.ServerFolder(), "identity.key")),
          published(Stored(world, "0-Credentials/Voice")) {
        // The handler has to be added before the first Enter, which waits in RunUntil for answers
        // that arrive while the clients are pumped.
        world.stepping.Add(&owner, [this] {
            for (Client& client : clients) {
                client.Pump();
                client.Flush();
            }
        });
        // The index is part of the name, so the visitors of two crowds in one world do not share
        // accounts.
        for (int number = 1; number <= size; ++number) {
            Enter(fmt::format("visitor{}-{}", index, number));
        }
    }

private:
    // An empty channel makes a token for signing in, a channel's name one for joining it. It is
    // valid for 60 seconds of the world's clock, and name serves as both id and display name.
    std::string Token(const std::string& name, const std::string& channel) {
        return IssueChatToken(cloud, {.userId = name,
                                      .userName = name,
                                      .channel = channel,
                                      .id = static_cast<std::int64_t>(world.NextSeed() / 2),
                                      .expiresAt = world.clock.UnixMilliseconds() + 60'000});
    }

    // Signs one visitor in, then joins the channel with a second token, waiting for each answer.
    // ASSERT_TRUE needs a function that returns void, so these steps could not stand in the
    // constructor; a failure ends this call but not the loop that made it.
    void Enter(const std::string& name) {
        Client& client =
            clients.emplace_back(world.clock, std::make_unique<Online::SimulatedDatagramNetwork>(world.network, name));
        client.Initialize();
        const std::string issuer = published.Child("TokenIssuer").Text();
        const std::string domain = published.Child("Domain").Text();
        const auto login = client.GetLoginSession({issuer, name, domain, name});
        const auto signedIn = login->BeginLogin(published.Child("Server").Text(), Token(name, ""));
        world.RunUntil([&] { return signedIn.IsReady(); });
        ASSERT_TRUE(signedIn.Get());
        const auto joined =
            login->GetChannelSession({issuer, channel, domain})
                ->BeginConnect(false, true, true, Token(name, Rules::ChatChannels::PublicChannel(channel)));
        world.RunUntil([&] { return joined.IsReady(); });
        ASSERT_TRUE(joined.Get());
    }

    Playtest& world;
    const std::string channel;
    Online::Cloud::TokenSigner cloud;
    Snapshot published;
    // A list leaves its elements in place as it grows, so a reference from emplace_back remains
    // valid.
    std::list<Client> clients;
    // Declared last and therefore destroyed first, before the clients that the stepping handler
    // uses.
    Engine::Object owner;
};

class ChatPlacesJourney : public testing::Test {
protected:
    void Write(Player& player, const std::string& text) {
        player.Type("chatPlaceholder", text);
        player.Tap("send");
    }

    Playtest world;
};

TEST_F(ChatPlacesJourney, WhoFindsTheWorldFullMovesOnToItsOverflow) {
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Chat ticker");
    wolf.WaitToTap("send");
    // Wolf is already in the channel, so he and these visitors make ChannelCapacity - 1. Hawk
    // would bring it exactly to the capacity, and is already expected in the overflow.
    const Crowd crowd(world, MainChatManager::ChannelCapacity - 2);
    Player& hawk = world.PlayerInMenu("hawk");
    Player& lynx = world.PlayerInMenu("lynx");
    // Reads the manager from inside the given player. An empty name means that he has no session
    // in the world slot, which the waits below use as the sign of a lost channel.
    const auto channelOf = [](Player& player) {
        return player.Inside([] {
            const auto session = MainChatManager::Instance()->SessionOf(ChatSlot::World);
            return session ? session->Channel().name : std::string();
        });
    };
    world.RunUntil([&] { return !channelOf(hawk).empty() && !channelOf(lynx).empty(); });
    EXPECT_EQ(channelOf(wolf), "productionworld_0");
    EXPECT_EQ(channelOf(hawk), "productionworld_01");
    EXPECT_EQ(channelOf(lynx), "productionworld_01");

    hawk.Tap("Chat ticker");
    hawk.WaitToTap("send");
    Write(hawk, "Quiet in here");
    lynx.WaitToSee("[World] hawk: Quiet in here");
    // Checked after lynx has the message, so it has had time to travel; wolf's chat has been open
    // since the start.
    EXPECT_FALSE(wolf.Sees("Quiet in here"));

    // After a lost link the player returns to his channel, however full it is by then.
    const Crowd more(world, MainChatManager::ChannelCapacity, Rules::ChatChannels::OverflowIndex);
    world.network.Cut("hawk");
    // The loss must be seen first, or the wait after Restore could be met at once by the session
    // from before the cut.
    world.RunUntil([&] { return channelOf(hawk).empty(); }, 60s);
    world.network.Restore("hawk");
    world.RunUntil([&] { return channelOf(hawk) == "productionworld_01"; }, 60s);
    EXPECT_TRUE(hawk.CanTap("send"));
}

TEST_F(ChatPlacesJourney, EachRegionHasAGeneralChannelOfItsOwn) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    hawk.Tap("Play");
    hawk.Tap("Region");
    hawk.Tap("Japan");
    hawk.Tap("Confirm");
    hawk.WaitForScene("SignIn");
    // Confirming another region leads back to the sign-in scene, so hawk has to reach the menu
    // again before he can open the chat.
    WaitForMenu(world, hawk);
    // Waits for the send button twice: once for the window to open, and again after the switch, so
    // that Write does not type before the chosen channel takes text.
    const auto open = [](Player& player, std::string_view channel) {
        player.Tap("Chat ticker");
        player.WaitToTap("send");
        player.Tap(channel);
        player.WaitToTap("send");
    };
    open(wolf, "General (Europe)");
    open(hawk, "General (Japan)");
    Write(wolf, "Good morning");
    Write(hawk, "Good evening");
    wolf.WaitToSee("Good morning");
    hawk.WaitToSee("Good evening");
    // A message that should not come cannot be waited for, so a stray one gets a second to show
    // up.
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees("Good evening") || hawk.Sees("Good morning"));
}

TEST_F(ChatPlacesJourney, WithoutTheChatRoomsWork) {
    // Set before the player exists, so he meets the disabled chat from his first start.
    world.Operate({"set", "0-Credentials/Voice/State", "false"});
    Player& wolf = world.PlayerInMenu("wolf");
    wolf.Tap("Chat ticker");
    wolf.WaitToSee("The chat is not available");
    EXPECT_FALSE(wolf.CanTap("send"));
    wolf.Tap("Close");
    QuickPlay(world, wolf);
}

TEST_F(ChatPlacesJourney, WhoFollowsByQuickPlayIsInTheConversation) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    QuickPlay(world, wolf);
    QuickPlay(world, hawk);
    world.RunFor(1s + 4 * world.network.LongestWay());  // until both are in the room's channel
    wolf.Tap("Chat ticker");
    wolf.WaitToTap("send");
    Write(wolf, "Meet me at the bridge");
    // Hawk has not opened his chat window, so the line must reach him outside it.
    hawk.WaitToSee("wolf: Meet me at the bridge");
}

}  // namespace
}  // namespace Testing
