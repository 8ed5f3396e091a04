/*
 * Runs chat clients against a chat server in one ChatWorld and checks who gets in, who is told
 * what, and when a session ends. Each player notes events as short strings in a diary; a test
 * acts, lets the world run until an entry appears or a time has passed, and compares the whole
 * diary, so surplus and misplaced entries fail too. Entry takes steps in order: sign in, get a
 * token for the channel, then connect with it. Rooms also need the relay's pass, which exists once
 * the player is in the room. The last test repeats the basics over real sockets.
 */
#include <gmock/gmock.h>

#include "support/chat/chat_world.h"
#include "support/cloud/cloud_world.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using namespace Online::Chat;
using testing::ElementsAre;
using testing::IsEmpty;

// The three channels differ in what a token for them takes: the world's needs a signed-in player,
// the clan's a member record, and the room's a pass from the relay.
constexpr const char* World = "productionworld_0";
constexpr const char* Clan = "clan-of-wolves";
constexpr const char* Room = "123456";

// The two extra arguments travel with the text. The receiver finds the JSON as
// applicationNamespace and the "a" as applicationBody, as the first test checks.
void Say(const ChatPlayer::Session& session, const std::string& text) {
    session->SendText(text, R"({"MessageType":0,"Level":12,"ClanId":null})", "a");
}

// Path of the record that makes the player a clan member; writing null there ends the membership.
std::string MemberOf(const ChatPlayer& player) {
    return fmt::format("ClanDataPublic/{}/Members/{}", Clan, player.userId);
}

/// A player's microphone and ear, which count frames in place of sound.
struct Handset final : VoiceEngine {
    void SetMicrophoneOpen(bool open) override { isOpen = open; }
    // Hands out one frame per call while any are due, then nullopt for silence. The frame number
    // goes on rising across pauses.
    std::optional<VoiceFrame> TakeFrame() override {
        if (due == 0) {
            return std::nullopt;
        }
        --due;
        return VoiceFrame{++spoken, 100, "speech"};
    }
    void Hear(TalkerId talker, const VoiceFrame&) override { ++heard[talker]; }
    // Drops the count altogether, so an empty map can mean a talker who was forgotten as well as
    // one who was not heard.
    void Forget(TalkerId talker) override { heard.erase(talker); }

    bool isOpen = false;
    // Frames the test still wants spoken; raising it is how a test makes the player talk.
    int due = 0;
    int spoken = 0;
    std::map<TalkerId, int> heard;
};

class ChatServiceJourney : public testing::Test {
protected:
    // The handset belongs to the chat client, so this reference is good only while the client
    // keeps its voice engine.
    struct Talker {
        ChatPlayer& player;
        Handset& handset;
        ChatPlayer::Session session;
    };

    // The order matters: the handset is in place before the voice channel is joined, and the
    // player is in the room before the pass is asked for, since outside it the pass is empty.
    Talker InRoom(const std::string& name) {
        ChatPlayer& player = world.SignedIn(name);
        auto handset = std::make_unique<Handset>();
        Handset& held = *handset;
        player.chat->SetVoiceEngine(std::move(handset));
        world.EnterRoom(player, Room);
        return {player, held, world.Join(player, Room, true, world.RoomPass(player))};
    }

    /// Talks for a second.
    void Talk(Talker& talker) {
        // 25 frames of 40 ms make one second of speech. One falls due per step, so the client
        // takes them at the pace of real talk; the silent second afterwards lets late frames and
        // the pause arrive.
        for (int frame = 0; frame < 25; ++frame) {
            ++talker.handset.due;
            world.RunFor(40ms);
        }
        world.RunFor(1s);
    }

    ChatWorld world;
};

TEST_F(ChatServiceJourney, EveryoneReadsEveryMessageOnceAndInOrder) {
    // Jitter as large as the delay lets packets overtake each other, and one in ten is lost, so
    // order and completeness have to come from the protocol.
    world.network.SetConditions({.delay = 60ms, .jitter = 60ms, .loss = 0.1});
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& hawk = world.SignedIn("hawk");
    ChatPlayer& lynx = world.SignedIn("lynx");
    const ChatPlayer::Session wolfs = world.Join(wolf, World);
    const ChatPlayer::Session hawks = world.Join(hawk, World);
    EXPECT_THAT(hawk.diary, ElementsAre("wolf enters", "hawk enters"));
    const ChatPlayer::Session lynxs = world.Join(lynx, World);
    EXPECT_THAT(lynx.diary, ElementsAre("wolf enters", "hawk enters", "lynx enters")) << "itself last";
    // Waits for the late entry before the diaries are emptied, or it could turn up among wolf's
    // messages below.
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("lynx enters"); }));

    std::vector<std::string> attachments;
    // Each message overwrites the last, so in the end this holds hawk's third one, the final
    // message sent.
    lynxs->messageAdded.Add(&lynx, [&](const ChannelMessage& message) {
        attachments = {message.sender->accountName, message.applicationNamespace, message.applicationBody};
    });
    wolf.diary = hawk.diary = lynx.diary = {};
    for (int round = 1; round <= 3; ++round) {
        Say(wolfs, fmt::format("один {}", round));
        Say(hawks, fmt::format("two {}", round));
        world.RunFor(1100ms);
    }
    world.RunFor(3s);
    EXPECT_THAT(attachments, ElementsAre(hawk.userId, R"({"MessageType":0,"Level":12,"ClanId":null})", "a"));
    // Two senders times three rounds; a message delivered twice would make it seven, a lost one
    // five.
    EXPECT_EQ(lynx.diary.size(), 6);
    EXPECT_EQ(wolf.diary, lynx.diary) << "one order for all, the senders included";
    EXPECT_EQ(hawk.diary, lynx.diary);
    const auto ofWolf = [](const std::string& entry) { return entry.starts_with("wolf"); };
    // Keeps wolf's lines alone, to show that one sender's messages stay in the order he sent them
    // and that Cyrillic text arrives intact.
    std::erase_if(lynx.diary, std::not_fn(ofWolf));
    EXPECT_THAT(lynx.diary, ElementsAre("wolf: один 1", "wolf: один 2", "wolf: один 3"));
}

TEST_F(ChatServiceJourney, OneWhoseLinkIsCutLeavesTheListsAndCanReturn) {
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& hawk = world.SignedIn("hawk");
    world.Join(wolf, World);
    world.Join(hawk, World);
    world.network.Cut("hawk");
    // Both ends have to notice the silence by themselves: the server takes hawk off wolf's list,
    // and hawk's client ends its own session.
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("hawk leaves"); }, 40s));
    ASSERT_TRUE(world.RunUntil([&] { return hawk.HasNoted("signed out"); }, 40s));
    // TakeDiary also empties the diary, so the check after ten more seconds sees new entries only.
    EXPECT_THAT(hawk.TakeDiary(), ElementsAre("wolf enters", "hawk enters", "channel left", "signed out"));
    EXPECT_EQ(hawk.login->State(), LoginState::LoggedOut);
    world.RunFor(10s);
    EXPECT_THAT(hawk.diary, IsEmpty()) << "there is no automatic return";

    world.network.Restore("hawk");
    Must(world.SignIn(hawk));
    world.Join(hawk, World);
    EXPECT_THAT(hawk.diary, ElementsAre("wolf enters", "hawk enters"));
}

TEST_F(ChatServiceJourney, AHandlerMayLeaveAndRejoinItsChannel) {
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& hawk = world.SignedIn("hawk");
    const ChatPlayer::Session first = world.Join(wolf, World);
    const ChatPlayer::Session hawks = world.Join(hawk, World);
    // Fetched in advance, so the handler can connect at once without waiting for an answer.
    const std::string token = Must(world.Token(wolf, World));
    world.RunFor(1s);
    wolf.diary.clear();

    ChatPlayer::Session second;
    // Leaves and rejoins from within the session's own event. Asking for the same channel after
    // Disconnect yields a separate session, so first can be deleted later while second lives on.
    first->messageAdded.Add(&wolf, [&] {
        first->Disconnect();
        second = wolf.login->GetChannelSession(first->Channel());
        second->participantAdded.Add(
            &wolf, [&](const ParticipantRef& who) { wolf.diary.push_back("again " + who->displayName); });
        std::ignore = second->BeginConnect(false, true, true, token);
    });
    first->participantRemoved.Add(&wolf, [&](const ParticipantRef& who) {
        EXPECT_TRUE(who->isSelf);
        // The event comes before the participant is taken off the list, so wolf and hawk both
        // still count. Deleting the session here, inside its own event, has to be possible as
        // well.
        EXPECT_EQ(first->Participants().size(), 2) << "still listed";
        wolf.login->DeleteChannelSession(first);
    });
    Say(hawks, "shoo");
    // Sent right behind the first message, yet the diary must not show it: a session that has been
    // disconnected reports no further text.
    Say(hawks, "and this one is for nobody");
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("again wolf"); }));
    EXPECT_THAT(wolf.diary, ElementsAre("hawk: shoo", "wolf leaves", "again hawk", "again wolf"));
    EXPECT_FALSE(first) << "deleted";
    EXPECT_THAT(wolf.login->ChannelSessions(), ElementsAre(second));
    EXPECT_EQ(second->TextState(), ConnectionState::Connected);

    wolf.diary.clear();
    second->Disconnect();
    // Follows Disconnect with no time between them, so the leave is still under way. Wolf hears no
    // more of it, but the server must learn of it and tell hawk.
    wolf.chat->Uninitialize();
    world.RunFor(2s);
    EXPECT_THAT(wolf.diary, IsEmpty()) << "nothing is reported after uninitialising";
    EXPECT_TRUE(hawk.HasNoted("wolf leaves"));
}

TEST_F(ChatServiceJourney, ASignInFailsInTimeAndWorksOnceTheServerIsBack) {
    ChatPlayer& wolf = world.SignedIn("wolf");
    world.Join(wolf, World);
    world.host.StopChat();
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("signed out"); }));
    // Measured on the world's clock, so the limit of ten seconds holds in the time the client
    // itself goes by.
    const Engine::Duration start = world.Clock().Now();
    EXPECT_FALSE(world.SignIn(wolf));
    EXPECT_LT(world.Clock().Now() - start, 10s);

    Must(world.host.StartChat());
    Must(world.SignIn(wolf));
    EXPECT_TRUE(world.Join(wolf, World));
}

TEST_F(ChatServiceJourney, AMuteStopsTheNextMessageUntilItEnds) {
    ChatPlayer& wolf = world.SignedIn("wolf");
    const ChatPlayer::Session wolfs = world.Join(wolf, World);
    wolf.diary.clear();
    Must(world.host.Operate({"mute", "wolf", "1m"}));
    // Senders read their own messages back from the server, so wolf's diary alone shows what was
    // let through.
    Say(wolfs, "muted");
    world.RunFor(2s);
    Must(world.host.Operate({"mute", "wolf", "off"}));
    Say(wolfs, "lifted");
    world.RunFor(2s);
    Must(world.host.Operate({"mute", "wolf", "1m"}));
    // One second beyond the minute, so the second mute ends by running out and not by a command.
    world.RunFor(61s);
    Say(wolfs, "over");
    world.RunFor(1s);
    EXPECT_THAT(wolf.diary, ElementsAre("wolf: lifted", "wolf: over"));
}

TEST_F(ChatServiceJourney, ABanAndADisabledAccountEndTheSession) {
    for (const auto& words : {std::vector<std::string>{"ban", "wolf", "1m"}, {"disable", "hawk"}}) {
        ChatPlayer& player = world.SignedIn(words[1]);
        world.Join(player, World);
        // Taken while the account is still in order. It must be refused later too, which shows
        // that the server checks the account at sign-in and not just when it issues a token.
        const std::string earlierToken = Must(world.Token(player));
        Must(world.host.Operate(words));
        ASSERT_TRUE(world.RunUntil([&] { return player.HasNoted("signed out"); }, 2s)) << words[0];
        EXPECT_FALSE(world.Token(player)) << words[0];
        EXPECT_FALSE(world.Await(player.login->BeginLogin(world.host.ChatAddress(), earlierToken))) << words[0];
    }
}

TEST_F(ChatServiceJourney, OneWhoLosesItsClanLeavesTheClansChannel) {
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& hawk = world.SignedIn("hawk");
    for (const ChatPlayer* member : {&wolf, &hawk}) {
        world.Put(MemberOf(*member), {{"JoinDate", 1}, {"Role", 0}});
    }
    world.Join(wolf, Clan);
    world.Join(hawk, Clan);
    const std::string earlierToken = Must(world.Token(hawk, Clan));
    hawk.diary.clear();
    // Removing the record ends the clan channel alone: the diary has "channel left" but no "signed
    // out".
    world.Put(MemberOf(hawk), nullptr);
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("hawk leaves"); }));
    world.RunFor(1s);
    EXPECT_THAT(hawk.diary, ElementsAre("hawk leaves", "channel left"));
    EXPECT_FALSE(world.Token(hawk, Clan));
    const ChatPlayer::Session again = hawk.login->GetChannelSession(hawk.Id(Clan));
    // The token dates from his membership, so its refusal shows that joining checks the member
    // record anew.
    EXPECT_FALSE(world.Await(again->BeginConnect(false, true, true, earlierToken)));

    world.Put(MemberOf(hawk), {{"JoinDate", 2}, {"Role", 0}});
    EXPECT_TRUE(world.Join(hawk, Clan));
}

TEST_F(ChatServiceJourney, ARoomsMembersMeetWithARelaysPass) {
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& hawk = world.SignedIn("hawk");
    EXPECT_EQ(world.RoomPass(wolf), "") << "outside a room there is none";
    EXPECT_FALSE(world.Token(wolf, Room));
    world.EnterRoom(wolf, Room);
    world.EnterRoom(hawk, Room);
    const std::string pass = world.RoomPass(wolf);
    EXPECT_FALSE(world.Token(hawk, Room, pass)) << "another's pass";
    EXPECT_FALSE(world.Token(wolf, "654321", pass)) << "another room";
    world.Join(wolf, Room, true, pass);
    // Kept for later: it is used once more after hawk has left the room.
    const std::string hawksPass = world.RoomPass(hawk);
    world.Join(hawk, Room, false, hawksPass);
    EXPECT_THAT(hawk.diary, ElementsAre("wolf enters", "hawk enters"));

    ChatPlayer& lynx = world.SignedIn("lynx");
    world.EnterRoom(lynx, Room, "1.0.1");
    world.Join(lynx, Room, false, world.RoomPass(lynx));
    EXPECT_THAT(lynx.diary, ElementsAre("lynx enters")) << "the room of that number in another version";

    hawk.relay->LeaveRoom();
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("hawk leaves"); }));
    // The pass is still fresh and yields a token even now, so the refusal below comes from the
    // membership check on joining.
    const std::string token = Must(world.Token(hawk, Room, hawksPass));
    const ChatPlayer::Session again = hawk.login->GetChannelSession(hawk.Id(Room));
    EXPECT_FALSE(world.Await(again->BeginConnect(false, true, true, token))) << "he is no member any more";

    // Wolf is still in the room and this pass worked before, so its age is the one thing that has
    // changed.
    world.simulatedClock.SkipCalendar(91s);
    EXPECT_FALSE(world.Token(wolf, Room, pass)) << "an old pass";
}

TEST_F(ChatServiceJourney, TheRoomHearsATalkerWhoseMicrophoneIsOpen) {
    Talker wolf = InRoom("wolf");
    Talker hawk = InRoom("hawk");
    world.Join(wolf.player, World);
    EXPECT_TRUE(wolf.handset.isOpen) << "a text channel does not take the microphone from the room";
    wolf.player.Follow(wolf.session);
    hawk.player.diary = wolf.player.diary = {};
    Talk(wolf);
    EXPECT_THAT(wolf.player.TakeDiary(), ElementsAre("wolf speaks", "wolf pauses"));
    EXPECT_THAT(hawk.player.TakeDiary(), ElementsAre("wolf speaks", "wolf pauses"));
    // The talker's id is left open; the 25 are the frames of one Talk, with none lost.
    EXPECT_THAT(hawk.handset.heard, ElementsAre(testing::Pair(testing::_, 25)));
    EXPECT_THAT(wolf.handset.heard, IsEmpty()) << "nobody hears itself";

    // 100 frames at once are four seconds of speech, as after a stall. What comes of them is
    // cleared after 100 ms, so a backlog still trickling in would push the next count above 25.
    wolf.handset.due = 100;
    world.RunFor(100ms);
    hawk.handset.heard.clear();
    Talk(wolf);
    EXPECT_THAT(hawk.handset.heard, ElementsAre(testing::Pair(testing::_, 25))) << "after all that a stall held back";

    // Wolf entered the room first, so he heads hawk's list.
    const ParticipantRef heard = hawk.session->Participants().front();
    hawk.session->SetLocalMute(heard, true);
    Talk(wolf);
    // The 25 counted before the mute are gone too, so muting a talker must also make the engine
    // forget him.
    EXPECT_THAT(hawk.handset.heard, IsEmpty());
    // Lifted before the microphone is muted, so that the next silence has a single cause.
    hawk.session->SetLocalMute(heard, false);
    wolf.player.chat->MuteMicrophone(true);
    Talk(wolf);
    EXPECT_FALSE(wolf.handset.isOpen);
    EXPECT_THAT(hawk.handset.heard, IsEmpty());
    wolf.player.chat->MuteMicrophone(false);
    world.RunFor(1s);
    EXPECT_TRUE(wolf.handset.isOpen);
    wolf.session->Disconnect();
    world.RunFor(1s);
    EXPECT_FALSE(wolf.handset.isOpen) << "outside the room it is closed";
}

TEST(ChatServiceOnRealSockets, SignInAndTextWork) {
    ChatWorld world(Wire::Real);
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& hawk = world.SignedIn("hawk");
    const ChatPlayer::Session wolfs = world.Join(wolf, World);
    world.Join(hawk, World);
    Say(wolfs, "hello");
    EXPECT_TRUE(world.RunUntil([&] { return hawk.HasNoted("wolf: hello") && wolf.HasNoted("wolf: hello"); }));

    const std::string token = Must(world.Token(wolf));
    // A second connection signs in with wolf's token and displaces his first. WasDismissed tells
    // this apart from a stopped server, which also signs a player out.
    world.AddRaw().Send(Online::Chat::Protocol::SignIn{token});
    ASSERT_TRUE(world.RunUntil([&] { return wolf.HasNoted("signed out"); }));
    EXPECT_TRUE(wolf.login->WasDismissed()) << "another device has taken the place";
    world.host.StopChat();
    ASSERT_TRUE(world.RunUntil([&] { return hawk.HasNoted("signed out"); }));
    EXPECT_FALSE(hawk.login->WasDismissed());
}

}  // namespace
}  // namespace Testing
