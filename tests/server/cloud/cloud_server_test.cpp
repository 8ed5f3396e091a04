/*
 * Runs whole clients and raw web sockets against a cloud server and checks what it does with bad
 * input, greedy addresses, lost or damaged files and a full disk. Apart from the test of password
 * turns, each test builds a CloudWorld of its own, often with limits set so low that a few
 * requests reach them, so no state passes from one test to the next. Must guards the steps a test
 * builds on, RunFor moves the world on, and Stored or CodeOf then shows what the server holds or
 * answered. Many tests ask for an on-disconnect write first: its value appears in the tree once
 * the server has ended that link, which makes it the sign that a client was dropped.
 */
#include <fstream>

#include <gmock/gmock.h>

#include "engine/core/files.h"
#include "server/cloud/accounts/passwords.h"
#include "support/basics/expected_errors.h"
#include "support/basics/full_disk.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using namespace Server::Cloud;
using Online::Cloud::Client;
using Testing::CloudWorld;
using Testing::Must;
using Testing::Wire;

// ReplyTo counts on one reply to each of these two messages, hence the 2 it adds to the number of
// messages. The id is what marks a message as a reply there.
constexpr const char* Hello = R"({"id":1,"op":"hello","version":1,"instance":"raw"})";
constexpr const char* SignInAsGuest = R"({"id":2,"op":"signInAsGuest"})";

/// Sends the messages as a signed-in guest, and returns the reply to the last: null when the server hangs up instead.
Json ReplyTo(CloudWorld& world, const std::vector<std::string>& messages) {
    // A raw socket is used because a Client would not send malformed messages. The socket lives
    // only as long as this call, so its listeners do not reach into the next one.
    const auto socket = world.RawConnector().Connect(world.address);
    socket->Send(Hello);
    socket->Send(SignInAsGuest);
    for (const std::string& message : messages) {
        socket->Send(message);
    }
    std::vector<Json> replies;
    // Replies are counted and not matched by id, so a test may send the same id many times.
    // Messages without an id, such as events, are read and passed over. The socket is emptied
    // before IsClosed is asked, so replies that came just before a hang-up still count.
    world.RunUntil([&] {
        while (const std::optional<std::string> text = socket->Receive()) {
            if (Json message = Json::parse(*text); message.contains("id")) {
                replies.push_back(std::move(message));
            }
        }
        return socket->IsClosed() || replies.size() == messages.size() + 2;
    });
    // One reply too few makes the result null, whichever message it was that ended the connection.
    return replies.size() == messages.size() + 2 ? replies.back() : Json();
}

// An expected nullopt means that the server hangs up, and a code means that it answers and keeps
// talking. The limits are small so that single cases can pass them: 2,000 stored characters
// against 1,000 readable bytes, a third listener against 2, and 600 requests against a burst of
// 500.
TEST(CloudServer, BadInputGetsAnErrorOrAClosedConnectionAndHarmsNobody) {
    for (const Wire wire : {Wire::Simulated, Wire::Real}) {
        CloudWorld world(wire, Testing::WithSampleGame(), {.requestBurst = 500, .listeners = 2, .readBytes = 1'000});
        Client& bystander = world.NewGuest("bystander");
        Must(world.server->Set("Open/large", std::string(2'000, 'x')));

        const auto listen = [](int id) {
            return fmt::format(R"({{"id":3,"op":"listen","path":"Open/a","listener":{}}})", id);
        };
        // Valid by itself, so the two cases built on it fail only for their size or number: one
        // pads it with spaces beyond the longest message, the other sends it 600 times.
        const std::string time = R"({"id":3,"op":"time"})";
        const std::pair<std::vector<std::string>, std::optional<ErrorCode>> cases[] = {
            {{"nonsense"}, std::nullopt},
            {{R"({"op":"time"})"}, std::nullopt},
            {{Hello}, std::nullopt},
            {{R"({"id":3,"op":"call","name":"pay","arguments":)" + std::string(50'000, '[') + std::string(50'000, ']') +
              "}"},
             std::nullopt},
            {{time + std::string(Online::MaxMessageBytesToServer, ' ')}, std::nullopt},
            {std::vector(600, time), std::nullopt},
            {{R"({"id":3,"op":"format"})"}, ErrorCode::BadRequest},
            {{R"({"id":3,"op":"read","path":7})"}, ErrorCode::BadRequest},
            {{R"({"id":3,"op":"read","path":"Open/../Private"})"}, ErrorCode::BadRequest},
            {{R"({"id":3,"op":"write","writes":[["Open//a",1]]})"}, ErrorCode::BadRequest},
            {{R"({"id":3,"op":"write","writes":[["Open",{"a/b":1}]]})"}, ErrorCode::BadRequest},
            {{R"({"id":3,"op":"read","path":"Open"})"}, ErrorCode::TooLarge},
            {{listen(1), listen(2), listen(3)}, ErrorCode::TooLarge},
            {{R"({"id":3,"op":"listen","listener":1,"path":"Open/)" + std::string(255, 'a') + R"("})"},
             ErrorCode::TooLarge},
        };
        for (const auto& [messages, expected] : cases) {
            const Json reply = ReplyTo(world, messages);
            // A reply without an error field reads as Success, so a request that is wrongly
            // accepted fails the comparison instead of passing for a hang-up.
            EXPECT_EQ(reply.is_null() ? std::nullopt : std::optional(reply.value("error", CloudWorld::Success)),
                      expected)
                << messages.back().substr(0, 60);
            // Asked after each case and not once at the end, so that a failure points to the input
            // that hurt the other client.
            EXPECT_EQ(world.CodeOf(bystander.Set("Open/a", 1)), CloudWorld::Success);
        }
    }
}

// The cut link takes nothing more, so the news piles up on the server: 26 values of 1,000
// characters make 26,000, well over the backlog of 10,000.
TEST(CloudServer, AListenerThatFallsBehindIsDropped) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.backlogBytes = 10'000});
    Client& slow = world.NewGuest("slow");
    const auto listener = slow.OnValue("Open/news", [](const auto&) {});
    Must(world.Await(slow.SetOnDisconnect("Open/dropped", true)));
    world.network.Cut("slow");
    for (char letter = 'a'; letter <= 'z'; ++letter) {
        Must(world.server->Set("Open/news", std::string(1'000, letter)));
    }
    world.RunFor(100ms);
    EXPECT_EQ(world.Stored("Open/dropped"), true);
}

// Nobody passes 10,000 alone: a, b and c each have 5,000 characters waiting, and greedy, who
// listens to the whole of Open, has 8,000. Together they have 23,000, more than the two allowances
// of 10,000 for the address. Dropping greedy leaves 15,000, so the other three stay.
TEST(CloudServer, OfThoseWhoFallBehindTogetherAtOneAddressTheFurthestAreDropped) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.allowancesPerHost = 2, .backlogBytes = 10'000});
    world.NewGuest("school");
    std::vector<Online::Cloud::Listener> listeners;
    for (const auto& [pupil, node] :
         std::map<std::string, Path>{{"a", "Open/news"}, {"b", "Open/news"}, {"c", "Open/news"}, {"greedy", "Open"}}) {
        Client& client = world.NewClient("school");
        listeners.push_back(client.OnValue(node, [](const auto&) {}));
        Must(world.Await(client.SetOnDisconnect(Path("Open/dropped") / pupil, true)));
    }
    world.network.Cut("school");
    Must(world.server->Set("Open/news", std::string(5'000, 'x')));
    Must(world.server->Set("Open/more", std::string(3'000, 'x')));
    world.RunFor(2s);
    EXPECT_EQ(world.Stored("Open/dropped"), Json({{"greedy", true}}));
}

// Twenty sockets from one place each ask for a picture of 400,000 characters. Five are served at
// once and the other 15 within five seconds, so the requests are delayed but not lost, and a new
// connection brings no new allowance.
TEST(CloudServer, AnAddressThatAsksForTooMuchWaitsAndConnectingAgainDoesNotHelp) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.requestBurst = 100});
    Client& bystander = world.NewGuest("bystander");
    Must(world.server->Set("Open/large", std::string(400'000, 'x')));
    std::vector<std::unique_ptr<Online::WebSocket>> sockets;
    while (sockets.size() < 20) {
        sockets.push_back(world.RawConnector().Connect(world.address));
        sockets.back()->Send(fmt::format(R"({{"id":1,"op":"hello","version":1,"instance":"raw {}"}})", sockets.size()));
        sockets.back()->Send(SignInAsGuest);
        sockets.back()->Send(R"({"id":3,"op":"read","path":"Open/large"})");
    }
    // Reads each socket until it is empty, so a second call counts only what has come since the
    // first. A message longer than 400,000 must be the picture, since the replies to hello and
    // sign-in are far shorter.
    const auto countPictures = [&] {
        return std::ranges::count_if(sockets, [](const auto& socket) {
            bool hasCome = false;
            while (const std::optional<std::string> message = socket->Receive()) {
                hasCome = hasCome || message->size() > 400'000;
            }
            return hasCome;
        });
    };
    // Awaiting this write also gives the sockets time to be served, and shows that another address
    // does not wait behind them.
    EXPECT_EQ(world.CodeOf(bystander.Set("Open/a", 1)), CloudWorld::Success);
    EXPECT_EQ(countPictures(), 5);
    world.RunFor(5s);
    EXPECT_EQ(countPictures(), 15);
}

// The 40 writes are not awaited, so they may still be on their way when the client quits. Finding
// 39, the last of the values from 0 on, shows that they were all taken in order, and left shows
// that the on-disconnect write came too.
TEST(CloudServer, TheLastRequestsOfAClientThatQuitsAreServed) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.requestBurst = 50});
    Client& client = world.NewGuest("phone");
    Must(world.Await(client.SetOnDisconnect("Open/left", true)));
    for (int write = 0; write < 40; ++write) {
        client.Set("Open/last", write);
    }
    world.Quit(client);
    world.RunFor(1s);
    EXPECT_EQ(world.Stored("Open"), Json::parse(R"({"last": 39, "left": true})"));
}

// NewGuest makes the account and each NewClient of the same name adds a link to it. Every link has
// a path of its own for its on-disconnect write, so the tree tells which one was ended.
TEST(CloudServer, ANinthLinkOfAnAccountEndsItsOldest) {
    CloudWorld world;
    Must(world.Await(world.NewGuest("phone").SetOnDisconnect("Open/oldest", "gone")));
    for (int link = 2; link <= 8; ++link) {
        Must(world.Await(world.NewClient("phone").SetOnDisconnect(Path("Open") / link, "gone")));
    }
    // Eight links are allowed side by side: had one been ended by now, its "gone" would be here.
    EXPECT_EQ(world.Stored("Open"), nullptr);
    EXPECT_EQ(world.CodeOf(world.NewClient("phone").Set("Open/ninth", "here")), CloudWorld::Success);
    EXPECT_EQ(world.Stored("Open"), Json::parse(R"({"oldest": "gone", "ninth": "here"})"));
}

// Both links name the same path, unlike in the test above, where the write of the ended link lands
// while others of its account live on. Here the value must stay true when the first link quits,
// and turn false only after the second.
TEST(CloudServer, AUserIsGoneOnlyWithTheLastOfItsLinks) {
    CloudWorld world;
    Client& phone = world.NewGuest("phone");
    Client& secondRun = world.NewClient("phone");
    for (Client* client : {&phone, &secondRun}) {
        Must(world.Await(client->SetOnDisconnect("Open/online", false)));
    }
    Must(world.Await(phone.Set("Open/online", true)));
    world.Quit(phone);
    world.RunFor(1s);
    EXPECT_EQ(world.Stored("Open/online"), true);
    world.Quit(secondRun);
    world.RunFor(1s);
    EXPECT_EQ(world.Stored("Open/online"), false);
}

// The client sends nothing while the news comes, and the server itself does the writing, so only
// the reports can use up its allowance. With 60 listeners, 40 writes make 2,400 reports, which are
// borne, and 60 more writes make another 3,600, which are not.
TEST(CloudServer, EventsCountAgainstWhoListens) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.requestBurst = 300});
    Client& greedy = world.NewGuest("greedy");
    Must(world.Await(greedy.SetOnDisconnect("Open/greedy", "gone")));
    std::vector<Online::Cloud::Listener> listeners;
    for (int listener = 0; listener < 60; ++listener) {
        listeners.push_back(greedy.OnValue("Open/a", [](const auto&) {}));
    }
    world.Settle(greedy);
    // The value counts down, so each write differs from the one before and is a change to report.
    // That also holds between the calls, where 1 is followed by 60.
    const auto write = [&](int times) {
        for (; times > 0; --times) {
            Must(world.server->Set("Open/a", times));
        }
        world.RunFor(100ms);
        return world.Stored("Open/greedy");
    };
    EXPECT_EQ(write(40), nullptr);
    EXPECT_EQ(write(60), "gone");
}

// Each of the ten writes has the rule checked for 50 listeners of the crowd, 50 of the mob and one
// of the neighbour. The cost must fall on the links with many listeners: the neighbour shares the
// crowd's address and still keeps his link, and the player's writes all succeed.
TEST(CloudServer, CrowdsThatListenToAPlayerLoseTheirLinksAndHeDoesNot) {
    Definition definition = Testing::WithSampleGame();
    // The hall's rule reads the guests, so the server checks each listener again when they change.
    definition.rules.AllowRead("Hall", [](const Access& access) { return access.before.Read("Open/guests").Exists(); });
    CloudWorld world(Wire::Simulated, definition, {.requestBurst = 300, .eventsPerHost = 60});
    Client& player = world.NewGuest("player");
    // The hall can be read only while this value exists, so it must be set before anyone listens.
    // The later writes replace it and do not remove it, so the listeners keep their right to read.
    Must(world.Await(player.Set("Open/guests", 1)));
    std::vector<Online::Cloud::Listener> listeners;
    const auto listen = [&](Client& client, const std::string& name, int times) {
        for (; times > 0; --times) {
            listeners.push_back(client.OnValue("Hall", [](const auto&) {}));
        }
        Must(world.Await(client.SetOnDisconnect(Path("Open/dropped") / name, true)));
    };
    listen(world.NewGuest("crowd"), "crowd", 50);
    listen(world.NewClient("crowd"), "neighbour", 1);
    listen(world.NewGuest("mob"), "mob", 50);

    for (char letter = 'a'; letter <= 'j'; ++letter) {
        EXPECT_EQ(world.CodeOf(player.Set("Open/guests", std::string(4'000, letter))), CloudWorld::Success);
    }
    world.RunFor(2s);
    EXPECT_EQ(world.Stored("Open/dropped"), Json({{"crowd", true}, {"mob", true}}));
}

// The crowd's 40 reports a second stay under the limit of 50 for the address. When the friend's 45
// come in the same moment there are 85, and someone must go. It is the crowd, which has used the
// allowance all along, although the friend's burst is the larger one.
TEST(CloudServer, OneBurstOfNewsIsForgivenBesideACrowdThatNeverStopsListening) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.eventsPerHost = 50});
    world.NewGuest("school");
    std::vector<Online::Cloud::Listener> listeners;
    for (const auto& [name, count] : {std::pair("crowd", 40), std::pair("friend", 45)}) {
        Client& client = world.NewClient("school");
        for (int listener = 0; listener < count; ++listener) {
            listeners.push_back(client.OnValue(Path("Open") / name, [](const auto&) {}));
        }
        Must(world.Await(client.SetOnDisconnect(Path("Open/dropped") / name, true)));
    }
    for (int second = 0; second < 5; ++second) {
        Must(world.server->Set("Open/crowd", second));
        world.RunFor(1s);
    }
    EXPECT_EQ(world.Stored("Open/dropped"), nullptr);
    Must(world.server->Set("Open/friend", 1));
    Must(world.server->Set("Open/crowd", 5));
    world.RunFor(2s);
    EXPECT_EQ(world.Stored("Open/dropped"), Json({{"crowd", true}}));
}

// A burst of 300 would cover 200 plain writes, but each of these is told to 50 listeners and costs
// the writer more. The writes are served in order, so the stored value is also the number done so
// far: under 40, then under 140, and all 200 after ten seconds.
TEST(CloudServer, WhoMakesTheServerTellManyWaitsAndTheyDoNot) {
    constexpr int Listeners = 50;
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.requestBurst = 300});
    std::vector<Online::Cloud::Listener> listeners;
    for (int index = 0; index < Listeners; ++index) {
        listeners.push_back(world.NewGuest(fmt::format("listener {}", index)).OnValue("Open/a", [](const auto&) {}));
    }
    Client& bystander = world.NewGuest("bystander");
    Client& writer = world.NewGuest("writer");
    for (int write = 1; write <= 200; ++write) {
        writer.Set("Open/a", write);
    }
    // Sent after the writer's 200 requests, yet answered while most of them still wait.
    EXPECT_EQ(world.CodeOf(bystander.Set("Open/b", 1)), CloudWorld::Success);
    EXPECT_LT(world.Stored("Open/a"), 40);
    world.RunFor(5s);
    EXPECT_LT(world.Stored("Open/a"), 140);
    world.RunFor(5s);
    EXPECT_EQ(world.Stored("Open/a"), 200);
}

// The cost grows with the listeners and with the size of the value. Twenty listeners with a small
// value pass, and so does one listener with 200 items, but 20 listeners with 200 items, 4,000 in
// all, end the connection. The value differs in each call, so that every write is a change.
TEST(CloudServer, AClientCannotMakeOneWriteCostHundreds) {
    CloudWorld world;
    const auto listenAndWrite = [&](int listeners, const Json& value) {
        std::vector<std::string> messages;
        for (int id = 0; id < listeners; ++id) {
            messages.push_back(fmt::format(R"({{"id":3,"op":"listen","path":"Open/a","listener":{}}})", id));
        }
        messages.push_back(fmt::format(R"({{"id":4,"op":"write","writes":[["Open/a",{}]]}})", value.dump()));
        return ReplyTo(world, messages);
    };
    EXPECT_TRUE(listenAndWrite(20, 1).contains("ok"));
    EXPECT_EQ(listenAndWrite(200, 2), nullptr);
    EXPECT_TRUE(listenAndWrite(1, std::vector(200, 1)).contains("ok"));
    EXPECT_EQ(listenAndWrite(20, std::vector(200, 2)), nullptr);
}

// NewGuest has used up the single attempt of its address, so the next sign-in there is refused.
// Another address has its own count.
TEST(CloudServer, OneHostCannotMakeAccountsWithoutEnd) {
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(), {.attemptsPerHost = 1});
    EXPECT_EQ(world.CodeOf(world.NewGuest("greedy").SignInAsGuest()), ErrorCode::TooManyAttempts);
    EXPECT_EQ(world.CodeOf(world.NewClient("other").SignInAsGuest()), CloudWorld::Success);
}

// The rule allows a name only if it was free before the update and the same update, or an earlier
// one, enters it under the user's private path. So the name alone is denied, both writes together
// pass, and repeating them is denied because the name now exists.
TEST(CloudServer, RulesSeeTheWholeUpdateAndAFaultyFunctionChangesNothing) {
    Definition definition = Testing::WithSampleGame();
    definition.rules.AllowWrite("Names/$name", [](const Access& access) {
        return !access.before.Exists(access.path) &&
               access.after.Read(Path("Private") / access.userId).AsString() == access.Key("name");
    });
    definition.functions["faulty"] = [](FunctionCall& call) -> Result<Json> {
        call.tree.Set("Open/half", 1);
        throw std::out_of_range("no such item");
    };
    CloudWorld world(Wire::Simulated, definition);
    Client& client = world.NewGuest("phone");
    const std::vector<Write> claim = {{"Names/wolf", true}, {Path("Private") / client.CurrentUser()->id, "wolf"}};
    EXPECT_EQ(world.CodeOf(client.Update({claim[0]})), ErrorCode::Denied);
    EXPECT_EQ(world.CodeOf(client.Update(claim)), CloudWorld::Success);
    EXPECT_EQ(world.CodeOf(client.Update(claim)), ErrorCode::Denied);

    const Testing::ExpectedErrors expected("no such item");
    EXPECT_EQ(world.CodeOf(client.Call("faulty")), ErrorCode::General);
    // The function had set Open/half before it threw, so an empty Open shows that its write was
    // undone with it.
    EXPECT_EQ(world.Stored("Open"), nullptr);
}

// A seed value changes only where the operator has left the old one alone. So raised goes from 1
// to 2, edited keeps the operator's 5, removed stays away, and retired goes because the new seed
// lacks it. A list is stored as an object keyed by position.
TEST(CloudServer, ANewSeedNeverOverwritesTheOperator) {
    Definition definition;
    definition.seed = Json::parse(R"({"Store": {"kept": 1, "raised": 1, "edited": 1, "removed": 1, "retired": 1}})");
    CloudWorld world(Wire::Simulated, definition);
    EXPECT_EQ(world.Stored(""), definition.seed);
    Must(world.server->Set("Store/edited", 5));
    Must(world.server->Set("Store/removed", nullptr));

    world.StopServer();
    world.definition.seed =
        Json::parse(R"({"Store": {"kept": 1, "raised": 2, "edited": 2, "removed": 2, "new": [1]}})");
    world.StartServer();
    EXPECT_EQ(world.Stored("Store"), Json::parse(R"({"kept": 1, "raised": 2, "edited": 5, "new": {"0": 1}})"));
}

TEST(CloudServer, ALostDatabaseIsNotReplacedByAnEmptyOne) {
    CloudWorld world;
    const std::string userId = world.NewGuest("phone").CurrentUser()->id;
    const std::filesystem::path file = world.settings.folder / Layout::Database;
    const std::filesystem::path kept = world.folder.Path() / "kept.db";
    // Turns a refused start into its message. Where the start succeeds it gives "none" and leaves
    // the server running, which the last steps of the test rely on.
    const auto reasonToRefuse = [&] {
        try {
            world.StartServer();
        } catch (const std::runtime_error& refusal) {
            return std::string(refusal.what());
        }
        return std::string("none");
    };
    world.StopServer();
    std::filesystem::rename(file, kept);
    EXPECT_NE(reasonToRefuse().find("back-up"), std::string::npos);
    Must(Engine::WriteFileAtomically(file, ""));
    EXPECT_NE(reasonToRefuse().find("back-up"), std::string::npos);

    std::string damaged = Must(Engine::ReadFile(kept));
    // The first 4,096 bytes stay as they were, so the file still begins like the real one and must
    // be told apart from a missing or empty one.
    std::fill(damaged.begin() + 4096, damaged.end(), 'x');
    Must(Engine::WriteFileAtomically(file, damaged));
    EXPECT_NE(reasonToRefuse().find("damaged"), std::string::npos);

    std::filesystem::rename(kept, file);
    std::optional<Testing::FullDisk> fullDisk(std::in_place);
    const std::string reason = reasonToRefuse();
    // The disk is freed before anything is checked, so that the checks and the next start do not
    // run into it. A full disk must not be mistaken for a lost file, or the operator would restore
    // a back-up over sound data.
    fullDisk.reset();
    EXPECT_THAT(reason, testing::HasSubstr("cannot be opened"));
    EXPECT_THAT(reason, testing::Not(testing::HasSubstr("back-up"))) << "the file is sound";
    EXPECT_EQ(reasonToRefuse(), "none");
    EXPECT_EQ(world.NewClient("phone").CurrentUser()->id, userId);
    EXPECT_EQ(world.CodeOf(world.NewClient("phone").IdentityToken(true)), CloudWorld::Success);
}

// The 26 values of 700 characters take 18,200, far more than one page of 4,096, so the page that
// holds z is not the one that holds a.
TEST(CloudServer, ADamagedPageFailsOnlyTheRequestsThatNeedIt) {
    CloudWorld world;
    for (char letter = 'a'; letter <= 'z'; ++letter) {
        Must(world.server->Set(Path("Open") / std::string(1, letter), std::string(700, letter)));
    }
    world.StopServer();
    world.StartServer();  // with nothing in its cache
    Client& client = world.NewGuest("tablet");
    Client& neighbour = world.NewGuest("phone");
    Must(world.Await(neighbour.SetOnDisconnect("Open/gone", true)));
    const std::filesystem::path file = world.settings.folder / Layout::Database;
    std::string content = Must(Engine::ReadFile(file));
    // Rounds the position down to the start of its page: 21,000 / 4096 is 5, and 5 * 4096 is
    // 20,480.
    const std::size_t page = content.find(std::string(700, 'z')) / 4096 * 4096;
    // Opening for both reading and writing keeps the rest of the file, where writing alone would
    // empty it. The stream is a temporary, so the bytes are flushed and the file closed at the end
    // of the statement.
    std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(page) << std::string(16, '\xFF');

    // Each of these requests shares a transaction with a write that succeeds.
    int serial = 0;
    for (const auto& fail : std::initializer_list<std::function<ErrorCode()>>{
             [&] { return world.CodeOf(client.Read("Open/z")); }, [&] { return world.CodeOf(client.Set("Open/z", 1)); },
             [&] { return world.CodeOf(client.Set("Open/zz", 1)); },
             [&] { return world.CodeOf(client.Update({{"Open/b", 1}, {"Open/zz", 1}})); },
             [&] { return world.CodeOf(client.Read("Open")); }}) {
        // Sent but not awaited until the failing request has its answer, so that both can fall
        // into one transaction. The serial number makes each value new, so an old one cannot pass
        // for it.
        const auto written = neighbour.Set("Open/a", Json{{"count", ++serial}, {"share", 0.1}, {"flag", true}});
        EXPECT_EQ(fail(), ErrorCode::General) << serial;
        EXPECT_EQ(world.CodeOf(written), CloudWorld::Success);
        EXPECT_EQ(world.Stored("Open/a"),
                  Json::parse(R"({"count": )" + std::to_string(serial) + R"(, "share": 0.1, "flag": true})"));
    }
    // One of the failing updates also wrote to b, on a sound page. The old value shows that an
    // update fails as a whole.
    EXPECT_EQ(world.Stored("Open/b"), std::string(700, 'b'));
    EXPECT_EQ(world.Stored("Open/gone"), nullptr) << "the neighbour was disconnected";
}

// With the largest possible reserve, any disk counts as nearly full. A new key is refused, while
// replacing 1 by 2 adds nothing and passes. The expected error is declared before the world and so
// outlives it.
TEST(CloudServer, OnlyWhatAddsToAFullDiskIsRefused) {
    const Testing::ExpectedErrors toldOnce("The disk is nearly full");
    CloudWorld world(Wire::Simulated, Testing::WithSampleGame(),
                     Limits{.diskReserveBytes = std::numeric_limits<std::uintmax_t>::max()});
    Client& client = world.NewGuest("phone");
    Must(world.server->Set("Open/a", 1));
    EXPECT_EQ(world.CodeOf(client.Set("Open/b", 1)), ErrorCode::General);
    EXPECT_EQ(world.CodeOf(client.Set("Open/a", 2)), CloudWorld::Success);
    EXPECT_EQ(world.Stored("Open"), Json::parse(R"({"a": 2})"));
}

// Each address gets one turn per round, however many passwords it has waiting: a, b and c, then a
// and b, then the last of a.
TEST(CloudServer, AddressesTakeTurnsWithTheirPasswords) {
    Passwords passwords(0, true, [] {});
    std::string order;
    for (const char* peer : {"a", "a", "a", "b", "b", "c"}) {
        passwords.Hash(peer, "hunter22", [&order, peer](const auto&) { order += peer; });
    }
    passwords.Collect();
    EXPECT_EQ(order, "abcaba");
}

// The address may store 20,000 bytes at once and regains 100 a second, and each account has 10,000
// of its own for the day. The 21 and 10 pages are 18,900 and 9,000 characters. One more of either
// would still fit by length alone, so more than the characters is counted.
TEST(CloudServer, AnAddressStoresOnlySoMuchAtOnceAndThenEachAccountALittle) {
    Definition definition = Testing::WithSampleGame();
    definition.functions["fill"] = [](FunctionCall& call) -> Result<Json> {
        call.tree.Set("Open/filled", std::string(10'000, 'x'));
        return Json();
    };
    // Over loopback, all clients have one address.
    CloudWorld world(
        Wire::Real, definition,
        Limits{.storedBytesPerDay = 86'400 * 100, .storedBytesBurst = 20'000, .ownStoredBytesPerDay = 10'000});
    Client& spammer = world.NewGuest("phone");
    Client& neighbour = world.NewGuest("tablet");
    const std::string page(900, 'x');
    int stored = 0;
    while (world.CodeOf(spammer.Set(Path("Open") / std::to_string(stored), page)) == CloudWorld::Success) {
        ++stored;
    }
    EXPECT_EQ(stored, 31) << "21 for the address, and 10 of his own";
    // An on-disconnect write is charged when it is asked for, so it cannot be used to store what a
    // plain write may not.
    EXPECT_NE(world.CodeOf(spammer.SetOnDisconnect("Open/gone", page)), CloudWorld::Success);
    EXPECT_EQ(world.CodeOf(spammer.Set("Open/flag", 1)), CloudWorld::Success);
    EXPECT_EQ(world.CodeOf(neighbour.Set("Open/other", page)), CloudWorld::Success);
    EXPECT_NE(world.CodeOf(neighbour.Set("Open/more", std::string(6'000, 'x'))), CloudWorld::Success)
        << "it would take a page of its own";
    // What a function stores is charged to its caller: the 10,000 characters do not fit into what
    // the neighbour has left.
    EXPECT_NE(world.CodeOf(neighbour.Call("fill", {})), CloudWorld::Success);
    // Ten seconds bring back 1,000 bytes, enough for one more page of 900.
    world.RunFor(10s);
    EXPECT_EQ(world.CodeOf(spammer.Set("Open/later", page)), CloudWorld::Success);
}

// The same address signs up in both rounds, which works only because the first account is wholly
// erased. The job finds its accounts by their data under Private, so the client must write there
// first.
TEST(CloudServer, AJobCanEraseAnAccountWithItsData) {
    Definition definition = Testing::WithSampleGame();
    definition.jobs.push_back({1h, [](JobRun& run) {
                                   for (const Snapshot& user : run.tree.Read("Private").Children()) {
                                       run.tree.Remove(Path("Private") / user.Key());
                                       run.accountsToDelete.push_back(user.Key());
                                   }
                               }});
    CloudWorld world(Wire::Simulated, definition);
    Client& client = world.NewClient("phone");
    for (const std::chrono::hours jump : {1h, -24h}) {  // a calendar that is set back must not stop the job
        const Path own = Path("Private") / Must(world.Await(client.SignUp("wolf@example.org", "hunter22"))).id;
        client.Set(own / "online", 1);
        // Erasing the account ends its link, and this write must not bring the data back
        // afterwards: Private is expected to be empty.
        Must(world.Await(client.SetOnDisconnect(own / "left", true)));
        world.RunFor(1s);
        EXPECT_TRUE(client.CurrentUser());

        world.clock.SkipCalendar(jump);
        world.RunFor(1s);
        EXPECT_FALSE(client.CurrentUser());
        EXPECT_EQ(world.Stored("Private"), nullptr);
        EXPECT_EQ(world.CodeOf(client.SignIn("wolf@example.org", "hunter22")), ErrorCode::UnknownEmail);
    }
}

// A failed commit costs the client its link, so the outcome is Unreachable and the on-disconnect
// write appears, while a stays unset. The client then connects again by itself, as the write to b
// shows.
TEST(CloudServer, AWriteThatCannotBeCommittedIsNeitherAcknowledgedNorHeard) {
    CloudWorld world;
    Client& client = world.NewGuest("phone");
    int reports = 0;
    const auto listener = client.OnValue("Open/a", [&](const auto&) { ++reports; });
    Must(world.Await(client.SetOnDisconnect("Open/gone", true)));

    const Testing::ExpectedErrors expected("Nothing could be committed");
    std::optional<Testing::FullDisk> fullDisk(std::in_place);
    const ErrorCode outcome = world.CodeOf(client.Set("Open/a", 1));
    // Freed before the checks, since the later steps need a server that can commit again.
    fullDisk.reset();
    EXPECT_EQ(outcome, ErrorCode::Unreachable);
    EXPECT_EQ(world.Stored("Open"), Json::parse(R"({"gone": true})"));
    EXPECT_EQ(world.CodeOf(client.Set("Open/b", 1)), CloudWorld::Success);
    // One report in all means that the listener heard neither of the lost write nor of the new
    // connection.
    EXPECT_EQ(reports, 1);
}

}  // namespace
