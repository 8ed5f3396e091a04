#include <gmock/gmock.h>

#include "game/menu/chat/message_object.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/chat/main_chat_manager.h"
#include "online/chat/channel_session.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"

namespace Testing {
namespace {

using Kestrum::Comms::MainChatManager;
using Kestrum::Comms::MessageObject;

constexpr char PlayersRecord[] = R"({"MessageType":0,"Level":7,"ClanId":null})";

class ChatJourney : public testing::Test {
protected:
    void OpenChat(Player& player) {
        player.Tap("Chat ticker");
        player.WaitToTap("send");
    }

    void Write(Player& player, const std::string& text) {
        world.RunFor(2s);
        player.Type("chatPlaceholder", text);
        player.Tap("send");
    }

    /// As a changed game might, past the rules of the screen.
    void SendRaw(Player& player, const std::string& text, const std::string& record) {
        world.RunFor(2s);
        player.Inside([&] { MainChatManager::Instance()->SendTextMessage(MainChatManager::World, text, record); });
    }

    void Picture(Player& player, const std::string& name) {
        world.RunFor(500ms);
        player.Screenshot("chat/" + name);
    }

    Playtest world;
};

TEST_F(ChatJourney, PlayersTalkFromTheLobby) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    Picture(hawk, "lobby_quiet");
    OpenChat(wolf);
    Picture(wolf, "empty");
    Write(wolf, "Anyone up for Orlava tonight?");
    hawk.WaitToSee("[World] wolf: Anyone up for Orlava");
    Picture(hawk, "lobby_ticker");
    OpenChat(hawk);
    EXPECT_TRUE(hawk.Sees("Anyone up for Orlava"));
    EXPECT_TRUE(hawk.Sees("wolf"));
    EXPECT_EQ(hawk.FindAll<MessageObject>().size(), 1u);

    wolf.Type("chatPlaceholder", "We need a driver");
    wolf.Press(Engine::Key::Enter);
    wolf.WaitToSee("Not so fast");
    EXPECT_FALSE(hawk.Sees("driver"));
    world.RunFor(2s);
    wolf.Tap("send");
    hawk.WaitToSee("We need a driver");

    Write(hawk, "<color=red><b>Free</b> coins<br>here");
    wolf.WaitToSee("<color=red><b>Free</b> coins<br>here");
    Write(hawk, std::string(230, 'W'));
    wolf.WaitToSee(std::string(200, 'W'));
    EXPECT_FALSE(wolf.Sees(std::string(201, 'W')));
    Write(hawk, "مرحبا، هل من أحد يلعب الليلة؟ أحتاج إلى فريق للعملية القادمة");
    wolf.WaitToSee("مرحبا");
    Picture(wolf, "talk");

    const std::size_t count = wolf.FindAll<MessageObject>().size();
    for (const char* record : {"", "hello", "[]", R"({"MessageType":1,"Level":7,"ClanId":null})",
                               R"({"MessageType":0,"Level":"7"})", R"({"MessageType":0})"}) {
        SendRaw(hawk, "an advert", record);
    }
    SendRaw(hawk, "a general", R"({"MessageType":0,"Level":-2147483649,"ClanId":"../../Users"})");
    wolf.WaitToSee("a general");
    EXPECT_FALSE(wolf.Sees("an advert"));
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), count + 1);

    hawk.Tap("General (Europe)");
    Write(hawk, "Only for this region");
    hawk.WaitToSee("Only for this region");
    EXPECT_FALSE(wolf.Sees("Only for this region"));
    wolf.Tap("General (Europe)");
    wolf.WaitToSee("Only for this region");
}

TEST_F(ChatJourney, AListKeepsItsNewestLines) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    wolf.Inside([] {
        Online::Chat::Participant sender;
        sender.displayName = "hawk";
        for (int number = 1; number <= 230; ++number) {
            MainChatManager::Instance()->messageReceived.Call(MainChatManager::World,
                                                              {.sender = sender,
                                                               .text = fmt::format("Line {}.", number),
                                                               .applicationNamespace = PlayersRecord,
                                                               .applicationBody = "a"});
        }
    });
    wolf.WaitToSee("Line 230.");
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), 200u);
    Picture(wolf, "full");
}

TEST_F(ChatJourney, AMutedPlayerIsToldUntilWhen) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    world.Operate({"mute", "wolf", "1m"});
    Write(wolf, "Can you hear me?");
    wolf.WaitToSee("You have been muted");
    Picture(wolf, "muted");
    EXPECT_THAT(wolf.FindAll<MessageObject>(), testing::IsEmpty());
    world.RunFor(61s);
    wolf.Tap("send");
    wolf.WaitToSee("Can you hear me?");
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), 1u);
    world.Operate({"mute", "wolf", "forever"});
    Write(wolf, "And now?");
    wolf.WaitToSee("Ends: Never");
}

TEST_F(ChatJourney, TheChatComesBackAfterAnOutageAndAMatch) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    world.Servers().StopChat();
    wolf.WaitToSee("The chat is not available");
    Picture(wolf, "not_available");
    EXPECT_FALSE(wolf.CanTap("send"));
    wolf.Tap("Close");
    ASSERT_TRUE(world.Servers().StartChat());
    OpenChat(wolf);
    Write(wolf, "Back again");
    wolf.WaitToSee("Back again");
    wolf.Tap("Close");

    QuickPlay(world, wolf);
    EXPECT_THAT(wolf.FindAll<MessageObject>(), testing::IsEmpty());
    wolf.Tap("Options");
    wolf.Tap("leaveOperation");
    wolf.Tap("Confirm");
    WaitForMenu(world, wolf);
    OpenChat(wolf);
    Write(wolf, "Home");
    wolf.WaitToSee("Home");
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), 1u);
}

TEST_F(ChatJourney, TheNextAccountWritesUnderItsOwnName) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    Write(wolf, "This is wolf");
    wolf.WaitToSee("This is wolf");
    wolf.Inside([] { Kestrum::Morvask2::GameManagement::MainManager::Instance()->SignOutConfirmOnClick(); });
    wolf.WaitToTap("authGuest", 60s);
    wolf.Tap("authGuest");
    wolf.CreateCharacter("lynx");
    WaitForMenu(world, wolf);
    OpenChat(wolf);
    EXPECT_TRUE(wolf.Sees("Nobody has written here yet"));
    Write(wolf, "Who was here before?");
    wolf.WaitToSee("Who was here before?");
    EXPECT_TRUE(wolf.Sees("lynx"));
    EXPECT_FALSE(wolf.Sees("wolf"));
}

}  // namespace
}  // namespace Testing
