/*
 * Drives the chat server with a raw client that sends what an honest player would not, and judges
 * the result by three things: the answer to the raw client, the cause with which its link ends,
 * and the diary of an honest player in the same channels. Tokens come from the simulated cloud and
 * are spent on the chat server, so a test can fail at either place. All waiting is done on the
 * world's simulated clock. Since diaries are compared whole, each test empties the wolf's diary
 * before the part it wants to observe.
 */
#include <gmock/gmock.h>

#include "online/cloud/chat_token.h"
#include "rules/user_tree.h"
#include "support/chat/chat_world.h"
#include "support/cloud/cloud_world.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using namespace Online::Chat;
using namespace Online::Chat::Protocol;
using Online::Delivery;
using Online::DisconnectCause;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* World = "productionworld_0";
constexpr const char* General = "productiongeneral_eu_0";
constexpr const char* Clan = "clan-of-wolves";
constexpr const char* Room = "123456";
constexpr int InWorld = 1;  ///< the rat's session number in the world channel

/// The honest wolf in the world channel and in a room with voice, and a raw client that is signed in as the rat.
class ChatChecks : public testing::Test {
protected:
    // The wolf enters the room before a pass for it is asked. The rat's arrival in the world
    // channel is given a second to reach the wolf and is then struck from the diary, so tests
    // start with an empty one.
    ChatChecks() {
        world.EnterRoom(wolf, Room);
        world.Join(wolf, World);
        world.Join(wolf, Room, true, world.RoomPass(wolf));
        rat = &SignedInRaw();
        Ask(*rat, JoinChannel{InWorld, Token(World), false, true});
        world.RunFor(1s);
        wolf.diary.clear();
    }

    // Issues a token to the rat's account whatever client will use it; without a channel it is one
    // for signing in.
    std::string Token(const std::string& channel = {}, const std::string& pass = {}) {
        return Must(world.Token(ratAccount, channel, pass));
    }

    // Signs in the same account each time, so calling it again ends the session that the account
    // had before.
    RawChatClient& SignedInRaw() {
        RawChatClient& client = world.AddRaw();
        Ask(client, SignIn{Token()});
        EXPECT_TRUE(client.Last<SignedIn>());
        return client;
    }

    /// Sends a message and waits for an answer or the link's end.
    void Ask(RawChatClient& client, const ClientMessage& message) {
        // The count is taken before sending, so older messages do not end the wait. Any new
        // message does, therefore callers look for the type they expect.
        const std::size_t before = client.received.size();
        client.Send(message);
        EXPECT_TRUE(world.RunUntil([&] { return client.received.size() > before || client.link.End(); }));
    }

    // Gives the reason if the channel was closed to this session, and nothing if it opened. The
    // session number is compared so that a refusal of an earlier attempt is not taken for this
    // one.
    std::optional<Refusal> JoinRefusal(int session, const std::string& token, bool audio = false) {
        Ask(*rat, JoinChannel{session, token, audio, true});
        const auto* const left = rat->Last<ChannelLeft>();
        EXPECT_TRUE(!left || left->session == session);
        return left ? std::optional(left->reason) : std::nullopt;
    }

    // Must stay ahead of the two players, which are references obtained from it during
    // construction.
    ChatWorld world;
    ChatPlayer& wolf = world.SignedIn("wolf");
    ChatPlayer& ratAccount = world.Add("rat");
    RawChatClient* rat = nullptr;
};

TEST_F(ChatChecks, NobodySignsInWithAnythingButAFreshTokenOfItsOwn) {
    // Is never used, so that its age is the only ground for refusing it. The other tokens are
    // issued after the skip and are still fresh.
    const std::string old = Token();
    world.simulatedClock.SkipCalendar(90s);
    const std::string used = Token();
    RawChatClient& first = world.AddRaw();
    Ask(first, SignIn{used});
    // Without this first success the second use below would prove nothing about tokens being good
    // for one sign-in.
    ASSERT_TRUE(first.Last<SignedIn>());
    std::string altered = Token();
    altered[20] = altered[20] == '0' ? '1' : '0';
    // The permit names the wolf and has not expired, which leaves the foreign signature as what is
    // wrong with it.
    const Online::Cloud::TokenSigner forger("the rat's own secret");
    const Online::Cloud::ChatPermit dream{
        .userId = wolf.userId, .userName = "wolf", .expiresAt = world.Clock().UnixMilliseconds() + 90'000};

    const std::pair<std::string, DisconnectCause> cases[] = {
        {"", DisconnectCause::TokenRefused},
        {altered, DisconnectCause::TokenRefused},
        {Online::Cloud::IssueChatToken(forger, dream), DisconnectCause::TokenRefused},
        {old, DisconnectCause::TokenExpired},
        {used, DisconnectCause::TokenRefused},
        {Token(World), DisconnectCause::TokenRefused},
        {Must(world.Await(ratAccount.cloud->IdentityToken(true))), DisconnectCause::TokenRefused},
    };
    for (const auto& [token, cause] : cases) {
        RawChatClient& client = world.AddRaw();
        Ask(client, SignIn{token});
        EXPECT_EQ(client.link.End(), cause) << token;
    }
}

TEST_F(ChatChecks, TheCloudLetsNobodyIntoAStrangersChannel) {
    // Makes the clan's channel a real one with a member, so the rat is refused as a stranger and
    // not because the clan is empty.
    world.Put(fmt::format("ClanDataPublic/{}/Members/{}/JoinDate", Clan, wolf.userId), 1);
    const std::string forged(200, '0');
    // A room needs a pass made out to the one who asks: none, the wolf's and an invented one all
    // fail. The rest are names that do not match an open channel.
    const std::pair<std::string, std::string> cases[] = {
        {Clan, ""},
        {Room, ""},
        {Room, world.RoomPass(wolf)},
        {Room, forged},
        {"productionworld_1", ""},
        {"productionworld_", ""},
        {"productiongeneral_xx_0", ""},
        {"public/productionworld_0", ""},
        {"..", ""},
        {"a#b", ""},
    };
    for (const auto& [channel, pass] : cases) {
        EXPECT_FALSE(world.Token(ratAccount, channel, pass)) << channel;
    }
    // The number's spelling counts: productionworld_01 opens, while productionworld_1 above does
    // not.
    for (const char* const open : {"productionworld_01", "productiongeneral_usw_0", "productiongeneral_eu_01"}) {
        EXPECT_TRUE(world.Token(ratAccount, open)) << open;
    }

    world.Put("0-Credentials/Voice/State", false);
    EXPECT_FALSE(world.Token(ratAccount)) << "chat is switched off";
    // Switched on again first, or the next refusal would still come from the switch and not from
    // the account.
    world.Put("0-Credentials/Voice/State", true);
    world.Put(fmt::format("Users/{}/{}", ratAccount.userId, Rules::UserTree::RegisterIsComplete), nullptr);
    EXPECT_FALSE(world.Token(ratAccount)) << "an unfinished account";
}

TEST_F(ChatChecks, WhoIsPardonedMayChatThoughTheServersCalendarIsSetBack) {
    Must(world.host.Operate({"ban", "rat", "1d"}));
    world.RunFor(1s);
    Must(world.host.Operate({"ban", "rat", "off"}));
    // A token issued from now on bears an earlier time than the ban that was lifted. The wait that
    // follows is a second longer than the 90 seconds after which a token has expired elsewhere in
    // these tests.
    world.simulatedClock.SkipCalendar(-1h);
    world.RunFor(91s);
    SignedInRaw();
}

TEST_F(ChatChecks, AChannelOpensToItsOwnTokenOnly) {
    // Each attempt has its own session number, which lets JoinRefusal match the answer to the
    // attempt.
    EXPECT_EQ(JoinRefusal(2, Token()), Refusal::BadToken) << "one for signing in";
    EXPECT_EQ(JoinRefusal(3, Must(world.Token(wolf, General))), Refusal::BadToken) << "another's";
    EXPECT_EQ(JoinRefusal(4, Token(General), true), Refusal::BadToken) << "voice in a text channel";
    EXPECT_EQ(JoinRefusal(5, Token(World)), Refusal::AlreadyInChannel);
    const std::string old = Token(General);
    world.simulatedClock.SkipCalendar(90s);
    EXPECT_EQ(JoinRefusal(6, old), Refusal::ExpiredToken);

    const std::string used = Token("productiongeneral_us_0");
    int session = 10;
    // With the world channel these make four, the most that one client may have open. The loop
    // leaves session at 13, the last one joined.
    for (const std::string& token : {used, Token("productiongeneral_ru_0"), Token("productiongeneral_tr_0")}) {
        EXPECT_EQ(JoinRefusal(++session, token), std::nullopt);
    }
    EXPECT_EQ(JoinRefusal(20, Token(General)), Refusal::TooManyChannels);
    // Frees a place, so that the next refusal cannot be TooManyChannels. The rat is still in the
    // channel of the used token, which shows that the token is judged before AlreadyInChannel.
    rat->Send(LeaveChannel{session});
    EXPECT_EQ(JoinRefusal(21, used), Refusal::BadToken) << "used before";
    EXPECT_THAT(wolf.diary, IsEmpty());
}

TEST_F(ChatChecks, WhatMayNotBeWrittenReachesNobody) {
    // The assertion leaves only this lambda when no refusal came, and the remaining cases still
    // run.
    const auto expectRefusal = [&](const SendText& message, Refusal reason, const char* what) {
        Ask(*rat, message);
        const auto* const refused = rat->Last<TextRefused>();
        ASSERT_TRUE(refused) << what;
        EXPECT_EQ(refused->reason, reason) << what;
    };
    expectRefusal({99, "hello"}, Refusal::NotInChannel, "outside the channel");
    std::string longest;
    // The limit counts UTF-16 units and this sign takes two, hence the step of 2. The text has
    // exactly the permitted length, so one more letter is too much.
    for (int unit = 0; unit < LongestText; unit += 2) {
        longest += "😀";
    }
    const std::string tooLong(LongestAttachment + 1, 'x');
    // In turn: empty, one unit too long, not UTF-8, a line break, a control character, and either
    // attachment one byte too long.
    for (const SendText& message : {SendText{InWorld, ""},
                                    {InWorld, longest + "x"},
                                    {InWorld, "\xff\xfe"},
                                    {InWorld, "two\nlines"},
                                    {InWorld, "bell\x07"},
                                    {InWorld, "x", tooLong},
                                    {InWorld, "x", "", tooLong}}) {
        expectRefusal(message, Refusal::BadText, message.text.c_str());
    }
    Must(world.host.Operate({"mute", "rat", "1m"}));
    // Lets the operator's order take effect before the rat writes.
    world.RunFor(1s);
    expectRefusal({InWorld, "hello"}, Refusal::Muted, "muted");
    Must(world.host.Operate({"mute", "rat", "off"}));
    world.RunFor(1s);
    EXPECT_THAT(wolf.TakeDiary(), IsEmpty());

    // Sent without waiting for answers, so all four fall into one burst. Three pass, among them
    // the longest text, and the fourth is too fast.
    for (const std::string& text : {longest, std::string("two"), std::string("three"), std::string("four")}) {
        rat->Send(SendText{InWorld, text});
    }
    world.RunFor(500ms);
    EXPECT_TRUE(rat->Last<TextRefused>() && rat->Last<TextRefused>()->reason == Refusal::TooFast);
    // By now 1.1 seconds have passed since the burst, enough for another text to be accepted.
    world.RunFor(600ms);
    rat->Send(SendText{InWorld, "five"});
    world.RunFor(500ms);
    EXPECT_THAT(wolf.diary, ElementsAre("rat: " + longest, "rat: two", "rat: three", "rat: five"));
}

TEST_F(ChatChecks, ACrowdNeitherFillsEverybodysLineNorSilencesTheOthers) {
    // This sign is one UTF-16 unit but three bytes, the most that a unit can need in UTF-8, so the
    // adverts are as large as the limit allows.
    std::string advert;
    for (int sign = 0; sign < LongestText; ++sign) {
        advert += "€";
    }
    std::vector<ChatPlayer::Session> crowd;
    for (int guest = 0; guest < 120; ++guest) {
        crowd.push_back(world.Join(world.SignedIn(fmt::format("guest{}", guest)), World));
    }
    const ChatPlayer::Session hawk = world.Join(world.SignedIn("hawk"), World);
    std::vector<Refusal> refusals;
    // Collects what hawk is refused, to show below that the crowd costs hawk nothing and only
    // hawk's own haste does.
    hawk->textRefused.Add(hawk, [&](Refusal reason) { refusals.push_back(reason); });
    const auto shoutFor = [&](int seconds) {
        for (int second = 0; second < seconds; ++second) {
            for (const ChatPlayer::Session& guest : crowd) {
                guest->SendText(advert, std::string(LongestAttachment, 'x'), "");
            }
            world.RunFor(1s);
        }
    };
    // Thirty quiet seconds and an emptied diary keep the arrival of the crowd out of the count.
    world.RunFor(30s);
    wolf.diary.clear();
    shoutFor(10);
    // 120 guests shouting for ten seconds send 1200 texts. One each and then ten a second make
    // about 120 + 100 = 220, so 260 leaves some slack.
    EXPECT_LT(wolf.diary.size(), 260u) << "all once, and then ten a second";
    // Hawk has not written yet and gets through although the channel is crowded. The second text
    // comes a second later and is refused.
    hawk->SendText("Anyone up for Orlava?", "", "");
    shoutFor(1);
    hawk->SendText("Anyone?", "", "");
    shoutFor(1);
    EXPECT_THAT(wolf.diary, Contains("hawk: Anyone up for Orlava?"));
    EXPECT_THAT(refusals, ElementsAre(Refusal::TooFast)) << "of the second";
}

TEST_F(ChatChecks, VoiceIsForwardedToTheRoomAloneAndOnlyWhenItIsSound) {
    world.EnterRoom(ratAccount, Room);
    constexpr int InRoom = 2;
    Ask(*rat, JoinChannel{InRoom, Token(Room, world.RoomPass(ratAccount)), true, false});
    world.RunFor(1s);
    wolf.diary.clear();
    // The pause after each frame keeps the frames apart in time, so none is dropped for coming in
    // a burst.
    const auto speak = [&](int session, int number, std::size_t bytes) {
        rat->Send(SendVoice{session, {number, 200, std::string(bytes, 'x')}}, Delivery::Unreliable);
        world.RunFor(40ms);
    };
    // In turn: a channel joined without voice, a frame one byte too long, the number 0, and a
    // session that was never opened.
    speak(InWorld, 1, 80);
    speak(InRoom, 1, LongestVoiceFrame + 1);
    speak(InRoom, 0, 80);
    speak(99, 2, 80);
    world.RunFor(1s);
    EXPECT_THAT(wolf.TakeDiary(), IsEmpty());

    // The first sound frame may carry a high number. The pause is noted by itself once no more
    // frames follow.
    speak(InRoom, 100, 80);
    world.RunFor(1s);
    EXPECT_THAT(wolf.TakeDiary(), ElementsAre("rat speaks", "rat pauses"));
    // The same number again, and one far behind the newest, are both dropped without ending the
    // link.
    speak(InRoom, 100, 80);
    speak(InRoom, 3, 80);
    world.RunFor(1s);
    EXPECT_THAT(wolf.diary, IsEmpty()) << "repeated, and far too late";
    EXPECT_FALSE(rat->link.End());
}

TEST_F(ChatChecks, FourWhoNeverPauseSilenceARoomNeitherForLongNorFromOutside) {
    constexpr int InRoom = 2;
    // Enters the room before asking for the token, because the pass that the token needs is made
    // for someone in the room.
    const auto join = [&](ChatPlayer& account, RawChatClient& client) {
        world.EnterRoom(account, Room);
        const std::string token = Must(world.Token(account, Room, world.RoomPass(account)));
        Ask(client, JoinChannel{InRoom, token, true, false});
    };
    std::vector<std::pair<ChatPlayer*, RawChatClient*>> shouters;
    for (const char* const name : {"crow", "rook", "jackdaw", "magpie"}) {
        const auto& [account, client] = shouters.emplace_back(&world.Add(name), &world.AddRaw());
        Ask(*client, SignIn{Must(world.Token(*account))});
        join(*account, *client);
    }
    join(ratAccount, *rat);
    // Shared by all calls of shout, so numbers keep rising and no frame is dropped as repeated or
    // late.
    int frame = 0;
    const auto shout = [&](Engine::Duration time, bool ratToo) {
        for (const Engine::Duration end = world.Clock().Now() + time; world.Clock().Now() < end; world.RunFor(40ms)) {
            ++frame;
            for (const auto& [account, client] : shouters) {
                client->Send(SendVoice{InRoom, {frame, 200, "x"}}, Delivery::Unreliable);
            }
            if (ratToo) {
                rat->Send(SendVoice{InRoom, {frame, 200, "x"}}, Delivery::Unreliable);
            }
        }
    };
    // The four get a second's start and hold the room. After 1 + 18 seconds the rat is still
    // unheard, and within two more it gets its turn although nobody paused.
    shout(1s, false);
    shout(18s, true);
    EXPECT_FALSE(wolf.HasNoted("rat speaks"));
    shout(2s, true);
    EXPECT_TRUE(wolf.HasNoted("rat speaks"));

    // The accounts leave the room while their raw clients go on sending. Only the rat may be noted
    // afterwards, so leaving the room also ends the right to speak there.
    for (const auto& [account, client] : shouters) {
        account->relay->LeaveRoom();
    }
    world.RunFor(1s);
    wolf.diary.clear();
    shout(1s, true);
    EXPECT_THAT(wolf.diary, ElementsAre("rat speaks"));
}

TEST_F(ChatChecks, AMalformedOrFloodingClientIsDroppedAndTheOthersNoticeNothing) {
    const std::string plain = Encode(ClientMessage(LeaveChannel{7}));
    // A thousand small messages, each harmless alone, go out as one block, so it is their number
    // that ends the link.
    std::string flood;
    for (int count = 0; count < 1000; ++count) {
        flood += plain;
    }
    const std::pair<std::string, DisconnectCause> cases[] = {
        {"\xff\xff\xff", DisconnectCause::DroppedByServer},
        {Encode(ClientMessage(SendText{1, std::string(LargestClientMessage, 'x')})), DisconnectCause::DroppedByServer},
        {Encode(ClientMessage(SignIn{"again"})), DisconnectCause::NotAllowedNow},
        {flood, DisconnectCause::OperationLimit},
    };
    for (const auto& [bytes, cause] : cases) {
        // Every case needs a new client since the one before has lost its link. The first sign-in
        // here also ends the rat's session from the fixture.
        RawChatClient& client = SignedInRaw();
        client.link.SendEncoded(bytes, Delivery::Reliable);
        EXPECT_TRUE(world.RunUntil([&] { return client.link.End() == cause; })) << static_cast<int>(cause);
    }
    RawChatClient& hasty = world.AddRaw();
    hasty.Send(JoinChannel{1, "token"});
    EXPECT_TRUE(world.RunUntil([&] { return hasty.link.End() == DisconnectCause::NotAllowedNow; }));
    // Never signs in. The wait is given 40 seconds, in which the server must give up on it.
    RawChatClient& idle = world.AddRaw();
    EXPECT_TRUE(world.RunUntil([&] { return idle.link.End() == DisconnectCause::ServerTimeout; }, 40s));
    // Just one entry: the later clients joined no channel, so their end is not noticed.
    EXPECT_THAT(wolf.diary, ElementsAre("rat leaves")) << "when the account signed in again";
    EXPECT_EQ(wolf.login->State(), LoginState::LoggedIn);
}

}  // namespace
}  // namespace Testing
