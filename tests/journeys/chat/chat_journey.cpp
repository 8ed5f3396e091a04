/*
 * Plays whole chat sessions with one or more simulated devices that share servers, a network and a
 * clock. Most steps go through the screen: a player taps and types, then the test runs the world
 * until a text or button shows on his own or another player's device. Inside runs code within one
 * player's game, for what the screen does not offer or show. A test for something that must not
 * happen lets time pass first, or waits for a later message, since a missing line proves nothing
 * at once.
 */
#include <gmock/gmock.h>

#include "engine/audio/audio_mixer.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/menu/chat/chat_roster.h"
#include "game/menu/chat/message_object.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/chat/main_chat_manager.h"
#include "online/replication/relay_service.h"
#include "server/host/host.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/room_steps.h"
#include "support/speech/speech.h"

namespace Testing {
namespace {

using Kestrum::Comms::ChatSlot;
using Kestrum::Comms::MainChatManager;
using Kestrum::Comms::MessageObject;
using Kestrum::Comms::PlayerRoosterObject;

class ChatJourney : public testing::Test {
protected:
    void OpenChat(Player& player) {
        player.Tap("Chat ticker");
        player.WaitToTap("send");
    }

    void Write(Player& player, const std::string& text) {
        // Messages that follow each other too quickly are refused with "Not so fast", so two
        // seconds pass before each one.
        world.RunFor(2s);
        player.Type("chatPlaceholder", text);
        player.Tap("send");
    }

    /// Sends a message past the screen's checks, as a changed game might.
    void SendRaw(Player& player, const std::string& text, const std::string& record) {
        world.RunFor(2s);
        player.Inside([&] { MainChatManager::Instance()->SendTextMessage(ChatSlot::World, text, record); });
    }

    void Picture(Player& player, const std::string& name) {
        world.RunFor(500ms);
        player.Screenshot("chat/" + name);
    }

    // GoogleTest builds a new fixture for each test, so players, servers and the clock start
    // afresh every time.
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

    // Sent without the pause that Write makes, so it is refused. The text stays in the field, and
    // after two seconds a tap on "send" is enough.
    wolf.Type("chatPlaceholder", "We need a driver");
    wolf.Press(Engine::Key::Enter);
    wolf.WaitToSee("Not so fast");
    EXPECT_FALSE(hawk.Sees("driver"));
    world.RunFor(2s);
    wolf.Tap("send");
    hawk.WaitToSee("We need a driver");
    // Calls the manager directly, past the screen. The limit must hold there too.
    hawk.Inside([] {
        for (int text = 0; text < 4; ++text) {
            MainChatManager::Instance()->SendTextMessage(ChatSlot::World, "Me", "");
        }
    });
    hawk.WaitToSee("Not so fast");

    // Markup from a player has to appear as plain characters and must not format the list.
    Write(hawk, "<color=red><b>Free</b> coins<br>here");
    wolf.WaitToSee("<color=red><b>Free</b> coins<br>here");
    // A text is cut after 200 characters: of these 230, 200 arrive, and a run of 201 is nowhere to
    // be seen.
    Write(hawk, std::string(230, 'W'));
    wolf.WaitToSee(std::string(200, 'W'));
    EXPECT_FALSE(wolf.Sees(std::string(201, 'W')));
    Write(hawk, "مرحبا، هل من أحد يلعب الليلة؟ أحتاج إلى فريق للعملية القادمة");
    wolf.WaitToSee("مرحبا");
    Picture(wolf, "talk");

    const std::size_t count = wolf.FindAll<MessageObject>().size();
    // Each record is unusable in some way: empty, not an object, or with a field that is missing
    // or of the wrong kind. None of these messages may add a row.
    for (const char* record : {"", "hello", "[]", R"({"MessageType":1,"Level":7,"ClanId":null})",
                               R"({"MessageType":0,"Level":"7"})", R"({"MessageType":0})"}) {
        SendRaw(hawk, "an advert", record);
    }
    // This record has the right shape but odd values: a level one below the smallest 32-bit int,
    // and a clan id that looks like a path. The message is still shown. As it is sent last, its
    // arrival also tells that the adverts had their chance, so exactly one new row is expected.
    SendRaw(hawk, "a general", R"({"MessageType":0,"Level":-2147483649,"ClanId":"../../Users"})");
    wolf.WaitToSee("a general");
    EXPECT_FALSE(wolf.Sees("an advert"));
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), count + 1);

    hawk.Tap("General (Europe)");
    Write(hawk, "Only for this region");
    hawk.WaitToSee("Only for this region");
    EXPECT_FALSE(wolf.Sees("Only for this region"));
    // The message was sent before wolf opened this channel, and it is there when he does.
    wolf.Tap("General (Europe)");
    wolf.WaitToSee("Only for this region");
}

TEST_F(ChatJourney, AClanTalksAmongItself) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    Player& lynx = world.PlayerInMenu("lynx");
    StoreClan(world, "wolves", {&wolf, &hawk});
    OpenChat(lynx);
    // The menu has a "clan" button as well, so the second name tells which one is meant. A player
    // without a clan gets no such channel.
    EXPECT_FALSE(lynx.CanTap("clan", "worldChat"));
    // Hawk stays on the clan page, where the ticker must show the message too.
    hawk.Tap("clan");
    hawk.WaitToSee("Iron Wolves");

    OpenChat(wolf);
    wolf.Tap("clan", "worldChat");
    wolf.WaitToSee("In the chat (2)");
    wolf.WaitToSee("Iron Wolves");
    Write(wolf, "Muster at the ridge");
    hawk.WaitToSee("[Clan] wolf: Muster");
    Picture(hawk, "clan_ticker");
    hawk.Tap("Chat ticker", "Below the flag");
    hawk.WaitToSee("In the chat (2)");
    Write(hawk, "On my way");
    wolf.WaitToSee("On my way");
    Picture(wolf, "clan");
    EXPECT_FALSE(lynx.Sees("Muster") || lynx.Sees("On my way"));

    wolf.Tap("Close");
    wolf.Tap("clan");
    wolf.Tap("Members Tab");
    wolf.Tap("[IW] hawk");
    wolf.Tap("kickMember");
    wolf.Tap("Confirm");
    // The channel has to vanish while hawk has it open. His list is emptied, the world channel
    // stays within reach, and the ticker no longer shows the clan's last line.
    world.RunUntil([&] { return !hawk.CanTap("clan", "worldChat"); });
    EXPECT_THAT(hawk.FindAll<MessageObject>(), testing::IsEmpty());
    EXPECT_TRUE(hawk.CanTap("worldChat"));
    hawk.Tap("Close");
    hawk.WaitToSee("Tap to chat with other players");
    wolf.Tap("Chat ticker", "Below the flag");
    wolf.WaitToSee("In the chat (1)");
}

TEST_F(ChatJourney, AListKeepsItsNewestLines) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    wolf.Inside([] {
        for (int number = 1; number <= 230; ++number) {
            // Raises the event directly, so the sending limit does not apply. Of 230 lines the
            // list keeps 200, which are 31 to 230.
            MainChatManager::Instance()->messageReceived.Call(
                ChatSlot::World, {.userId = "hawk", .username = "hawk", .text = fmt::format("Line {}.", number)});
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
    // One second more than the mute lasts. The refused text is still in the field, so it is sent
    // without typing it again.
    world.RunFor(61s);
    wolf.Tap("send");
    wolf.WaitToSee("Can you hear me?");
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), 1u);
    world.Operate({"mute", "wolf", "forever"});
    Write(wolf, "And now?");
    wolf.WaitToSee("Ends: Never");
}

TEST_F(ChatJourney, WhatADeadLinkHasSwallowedCanBeSentAgain) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    world.network.Cut("wolf");
    Write(wolf, "Is anybody there?");
    // The unsent text belongs to the channel it was written for. It must be hidden in this one and
    // be back on return.
    wolf.Tap("General (Europe)");
    wolf.WaitToSee("The chat is not available");
    EXPECT_FALSE(wolf.Sees("Is anybody there?")) << "it was not for this channel";
    wolf.Tap("worldChat");
    EXPECT_TRUE(wolf.Sees("Is anybody there?"));
    world.network.Restore("wolf");
    wolf.WaitToTap("send", 60s);
    wolf.Tap("send");
    // Exactly one row: the attempt on the dead link must not turn up as a second copy.
    world.RunUntil([&] { return wolf.FindAll<MessageObject>().size() == 1; });
}

TEST_F(ChatJourney, TheChatComesBackAfterAnOutageAndAMatch) {
    Player& wolf = world.PlayerInMenu("wolf");
    OpenChat(wolf);
    world.Servers().StopChat();
    wolf.WaitToSee("The chat is not available");
    Picture(wolf, "not_available");
    EXPECT_FALSE(wolf.CanTap("send"));
    ASSERT_TRUE(world.Servers().StartChat());
    wolf.WaitToTap("send");
    Write(wolf, "Back again");
    wolf.WaitToSee("Back again");
    wolf.Tap("Close");

    QuickPlay(world, wolf);
    // The list of the menu is gone during the match. Afterwards the chat starts empty, so "Home"
    // is the only row at the end.
    EXPECT_THAT(wolf.FindAll<MessageObject>(), testing::IsEmpty());
    LeaveMatch(wolf);
    WaitForMenu(world, wolf);
    OpenChat(wolf);
    Write(wolf, "Home");
    wolf.WaitToSee("Home");
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), 1u);
}

TEST_F(ChatJourney, TheNewestOfTwoDevicesHasTheChatUntilTheOtherAsksForIt) {
    constexpr const char* Mail = "wolf@example.org";
    Player& phone = RegisteredInMenu(world, "phone", Mail, "wolf");
    OpenChat(phone);
    Player& tablet = SignedInInMenu(world, "tablet", Mail);
    phone.WaitToSee("You are in the chat on another device");
    Picture(phone, "elsewhere");
    OpenChat(tablet);
    const auto keepsItAgainst = [&](Player& owner, Player& other) {
        // RunAtMost tells whether the condition came true within the time. It must stay false for
        // 40 seconds: the owner keeps the chat, and the other device does not take it back by
        // reconnecting on its own.
        EXPECT_FALSE(world.RunAtMost([&] { return !owner.CanTap("send") || other.CanTap("send"); }, 40s));
        EXPECT_TRUE(other.Sees("on another device"));
    };
    keepsItAgainst(tablet, phone);

    phone.Tap("Close");
    // Opening the chat again is how the player asks for it on this device.
    OpenChat(phone);
    tablet.WaitToSee("on another device");
    // Both devices belong to the same account. The new clan channel must open on the phone without
    // giving the tablet a reason to claim the chat.
    StoreClan(world, "wolves", {&phone});
    phone.WaitToTap("clan", 30s);
    keepsItAgainst(phone, tablet);
}

TEST_F(ChatJourney, ARoomTakesItsChatBackOnceFromAnotherDevicesMenu) {
    constexpr const char* Mail = "wolf@example.org";
    Player& phone = RegisteredInMenu(world, "phone", Mail, "wolf");
    const auto talks = [](Player& player) {
        return player.Inside([] { return MainChatManager::Instance()->IsReady(ChatSlot::Operation); });
    };
    // True if the room's channel stays ready for all of 20 seconds.
    const auto keepsTalking = [&](Player& player) { return !world.RunAtMost([&] { return !talks(player); }, 20s); };
    MatchRoom(world).EnterTogether({&phone});
    world.RunUntil([&] { return talks(phone); });
    Player& tablet = SignedInInMenu(world, "tablet", Mail);
    // Signing in on the tablet takes the chat away from the phone. The phone is in a room, so it
    // takes the chat back by itself and then holds it.
    world.RunUntil([&] { return !talks(phone); });
    world.RunUntil([&] { return talks(phone); }, 20s);
    EXPECT_TRUE(keepsTalking(phone));

    OpenChat(tablet);
    // This time the player opened the chat on the tablet himself, so the phone must not take it
    // back a second time.
    EXPECT_FALSE(world.RunAtMost([&] { return talks(phone); }, 20s)) << "he wants it there";
    tablet.Tap("Close");
    MatchRoom(world).EnterTogether({&tablet});
    world.RunUntil([&] { return talks(tablet); });
    EXPECT_TRUE(keepsTalking(tablet));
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
    // The text does not contain "wolf", so that name could only be seen below if something of the
    // first account were left over.
    Write(wolf, "Who was here before?");
    wolf.WaitToSee("Who was here before?");
    EXPECT_TRUE(wolf.Sees("lynx"));
    EXPECT_FALSE(wolf.Sees("wolf"));
}

TEST_F(ChatJourney, AWriterCanBeBefriendedReportedAndBlocked) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    OpenChat(wolf);
    OpenChat(hawk);
    Write(hawk, "Buy cheap coins");
    wolf.WaitToSee("Buy cheap coins");
    hawk.Tap("Buy cheap coins");
    EXPECT_FALSE(hawk.Sees("Block")) << "the player's own message opens nothing";

    wolf.Tap("Buy cheap coins");
    wolf.WaitToTap("blockPlayer");
    Picture(wolf, "player");
    // Taps twice, as an impatient player does, and near the lower edge, where "Block" comes up.
    const Engine::Vec2 edge = wolf.PointOf("addFriend") - Engine::Vec2(0, 22);
    wolf.TapAt(edge);
    world.RunFor(200ms);
    // The second tap comes 200 ms later, at the same point, while the window may be changing. It
    // must neither send a second request nor hit "Block", so exactly one invitation is stored.
    wolf.TapAt(edge);
    wolf.WaitToSee("hawk has received your friend request");
    EXPECT_EQ(Stored(world, PathOf(wolf, Rules::UserTree::SentInvites)).ChildCount(), 1);
    EXPECT_FALSE(wolf.CanTap("addFriend"));

    wolf.Tap("report", "Player window");
    wolf.WaitToSee("REPORT: hawk");
    wolf.Tap("Spam");
    wolf.Tap("Send report");
    world.RunFor(1s);
    // Reports are kept under the id of the player who sent them. The log holds the reported line
    // with a mark in front.
    const auto reports = Stored(world, Online::Cloud::Path("Reports") / IdOf(wolf)).Children();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].Child("chatlog").Text(), "[G]Buy cheap coins");

    wolf.Tap("blockPlayer");
    wolf.WaitToSee("hawk has been blocked");
    wolf.Tap("Close", "Player window");
    Write(hawk, "More coins");
    // Hawk sees his own line, so it was sent. The second that follows gives it time to reach wolf,
    // who must not see it.
    hawk.WaitToSee("More coins");
    world.RunFor(1s);
    EXPECT_FALSE(wolf.Sees("More coins"));
}

TEST_F(ChatJourney, ARefusedMicrophoneKeepsAPlayerFromOneJoinOnly) {
    Player& wolf = world.PlayerInMenu("wolf");
    // The device refuses the microphone, so the room's channel is not offered after the first
    // join. The refusal must not be remembered: the next join offers it again.
    wolf.device.permitted = false;
    world.Operate({"grant", "wolf", "cards", "1"});
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    wolf.Tap("Room voice");
    ConfirmRoomCreation(wolf);
    WaitForRoomPanel(wolf);
    const auto isOffered = [] { return MainChatManager::Instance()->IsOffered(ChatSlot::Operation); };
    EXPECT_FALSE(wolf.Inside(isOffered));
    // Creates the channel, as the match does when it starts.
    wolf.Inside([] { MainChatManager::Instance()->CreateOrJoinRoomChannel(); });
    EXPECT_TRUE(wolf.Inside(isOffered));
}

TEST_F(ChatJourney, ARoomTalksFromItsPanelIntoTheMatch) {
    const std::vector<float> words = Speech(4, 7);
    bool speaks = false;
    // Repeats the recording for as long as speaks is set, and gives silence otherwise. At 8,000
    // samples a second and 32,000 samples in all, second 5 would read sample 40,000 % 32,000 =
    // 8,000.
    Engine::SimulatedMicrophone microphone(world.clock, [&](double seconds) {
        return speaks ? words[static_cast<std::size_t>(seconds * Engine::Microphone::SampleRate) % words.size()] : 0;
    });
    Player& wolf = world.PlayerInMenu("wolf");
    // Hawk plays with keys and wolf by touch, so both ways to open and close the chat in a match
    // are covered.
    Player& hawk = world.PlayerInMenu("hawk", {.touchControls = false});
    wolf.GetApp().Shared<Engine::AudioMixer>().SetMicrophone(&microphone);
    world.Operate({"grant", "wolf", "cards", "1"});
    OpenRoomBrowser(wolf);
    wolf.Tap("Create room");
    wolf.Tap("Room voice");
    wolf.Type("roomName", "Night patrol");
    ConfirmRoomCreation(wolf);
    EnterRoom(hawk, WaitForRoomPanel(wolf));
    Picture(wolf, "room_panel");

    OpenChat(wolf);
    Write(wolf, "Everyone ready?");
    hawk.WaitToSee("[Operation] wolf: Everyone ready?");
    OpenChat(hawk);
    const auto shows = [&](PlayerRoosterObject::ChatState state) {
        // Returns a check that can be called at once or handed to RunUntil. The state is copied
        // because the parameter is gone once shows has returned. The number of rows is tested
        // first, so rows[0] exists when it is read.
        return [&hawk, state] {
            const auto rows = hawk.FindAll<PlayerRoosterObject>();
            return rows.size() == 2 && rows[0]->ChatStateImages[state]->IsActive();
        };
    };
    EXPECT_TRUE(shows(PlayerRoosterObject::Silent)());
    speaks = true;
    world.RunUntil(shows(PlayerRoosterObject::Speaking));
    Picture(hawk, "room");
    hawk.Tap("wolf", "Voice");
    EXPECT_TRUE(shows(PlayerRoosterObject::Muted)());
    wolf.Tap("Close");

    StartRoomMatch(wolf);
    WaitForMatch(world, wolf);
    WaitForMatch(world, hawk);
    EXPECT_TRUE(microphone.IsOpen());
    // Remembered because the message below starts with "www", and W is the usual key for walking.
    // What is typed into the chat must not move the soldier.
    const Engine::Vec3 place = hawk.Find<Kestrum::Morvask2::Player::PlayerBehaviour>()->GetEntity().Position();
    hawk.Press(Engine::Key::Enter);
    hawk.WaitToTap("send");
    hawk.Type("www we are moving out");
    Picture(hawk, "match_keys");
    hawk.Press(Engine::Key::Enter);
    wolf.WaitToSee("we are moving out");
    world.RunFor(2s);
    // Typed without opening the chat again, so the field has to keep the focus after a message was
    // sent.
    hawk.Type("follow me");
    hawk.Press(Engine::Key::Enter);
    wolf.WaitToSee("follow me");
    Picture(wolf, "match_ticker");
    OpenChat(wolf);
    Picture(wolf, "match_touch");
    // One line from the room and two from the match: the list is carried over when the match
    // starts.
    EXPECT_EQ(wolf.FindAll<MessageObject>().size(), 3u);
    EXPECT_FALSE(wolf.CanTap("worldChat"));
    wolf.Tap("Close");
    hawk.Press(Engine::Key::Escape);
    world.RunFor(1s);
    EXPECT_FALSE(hawk.CanTap("send"));
    EXPECT_LT(glm::distance(place, hawk.Find<Kestrum::Morvask2::Player::PlayerBehaviour>()->GetEntity().Position()),
              0.1f);

    LeaveMatch(wolf);
    WaitForMenu(world, wolf);
    EXPECT_FALSE(microphone.IsOpen());
    OpenChat(wolf);
    // The room's channel and its lines end with the match, for the one who leaves. Hawk is still
    // inside, and only his own row remains, even when hidden rows are counted.
    EXPECT_FALSE(wolf.CanTap("operation"));
    EXPECT_TRUE(wolf.Sees("Nobody has written here yet"));
    EXPECT_EQ(hawk.FindAll<PlayerRoosterObject>(Engine::Inactive::Include).size(), 1u);
}

TEST_F(ChatJourney, WhoeverIsMutedStaysSoWhenHeOrTheListenerComesBack) {
    MatchRoom room(world, {.voice = true});
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk");
    OpenChat(wolf);
    const auto seesBoth = [&] { return wolf.FindAll<PlayerRoosterObject>().size() == 2; };
    const auto isMuted = [&] {
        const auto rows = wolf.FindAll<PlayerRoosterObject>();
        return std::ranges::any_of(
            rows, [](const auto& row) { return row->ChatStateImages[PlayerRoosterObject::Muted]->IsActive(); });
    };
    wolf.Tap("hawk", "Voice");
    LeaveMatch(hawk);
    WaitForMenu(world, hawk);
    // Waits for the row to go, so that the one found later is new and can only be muted because
    // the choice was remembered.
    world.RunUntil([&] { return !seesBoth(); });
    EXPECT_FALSE(isMuted());
    room.EnterTogether({&hawk});
    world.RunUntil(seesBoth);
    EXPECT_TRUE(isMuted());

    // Now both lose the link and go back through the sign-in, and they meet in another room. Hawk
    // must still be muted for wolf.
    world.Servers().StopRelay();
    wolf.WaitToTap("Back to sign-in");
    ASSERT_TRUE(world.Servers().StartRelay());
    wolf.Tap("Back to sign-in");
    WaitForMenu(world, wolf);
    hawk.Tap("Back to sign-in");
    WaitForMenu(world, hawk);
    MatchRoom next(world, {.voice = true});
    next.EnterTogether({&hawk, &wolf});
    OpenChat(wolf);
    world.RunUntil(seesBoth);
    EXPECT_TRUE(isMuted());
    // The same button takes the mute back. This also clears the way for the next step, where
    // blocking the writer has to mute his voice as well.
    wolf.Tap("hawk", "Voice");
    EXPECT_FALSE(isMuted());

    OpenChat(hawk);
    Write(hawk, "You cannot silence me");
    wolf.WaitToTap("You cannot silence me");
    wolf.Tap("You cannot silence me");
    wolf.Tap("blockPlayer");
    EXPECT_TRUE(isMuted());
    Picture(wolf, "blocked_talker");
}

}  // namespace
}  // namespace Testing
