/*
 * Drives cloud clients against a test server, once in memory and once over TLS, and checks stored
 * values, access rules, queries, functions, listeners and web requests. Each test gets a fresh
 * world from the fixture, acts through its clients and then runs the world with Await, Settle or
 * RunUntil, because answers and events do not arrive inside the call that asks for them. Writes
 * through world.server are not held to the rules that bind clients, so they plant data a client
 * may not touch, and Stored shows what the server really holds. Listener events are collected as
 * texts and compared as whole lists, so a repeated, missing or misplaced event fails a test.
 */
#include "engine/core/files.h"
#include "online/cloud/both_wires.h"

namespace {

using namespace std::chrono_literals;
using namespace Online::Cloud;
using Engine::Json;
using Engine::Result;
using Testing::Must;
using Texts = std::vector<std::string>;

// The macro also declares the suite's class, so a new suite has to be listed here before its first
// TEST_P.
ON_BOTH_WIRES(CloudDatabase);
ON_BOTH_WIRES(CloudListeners);
ON_BOTH_WIRES(CloudWeb);

// Keeps the order of Children(), so comparing the result checks the sorting as well as the
// membership.
Texts KeysOf(const Snapshot& node) {
    Texts keys;
    for (const Snapshot& child : node.Children()) {
        keys.push_back(child.Key());
    }
    return keys;
}

/// Notes each event as "key=value", or "error".
Listener::Handler Into(Texts& heard) {
    // The list is held by reference and must outlive the listener, so tests declare their lists
    // before their listeners. An absent value has an empty text and is noted as "key=".
    return [&heard](const Result<Snapshot>& event) {
        heard.push_back(event ? event->Key() + "=" + event->Text() : "error");
    };
}

TEST_P(CloudDatabase, ValuesReadBackInTheirStoredForm) {
    Client& client = world.NewGuest("phone");
    const std::int64_t now = world.clock.UnixMilliseconds();
    // Lists become maps keyed by position, and nulls and empty containers vanish: ["a", null, "c"]
    // keeps only "0" and "2", and a map with nothing but empty children is itself null.
    // 9007199254740993 is 2^53 + 1, which a double cannot hold, so it proves that integers stay
    // integers. Increment(-2) counts from zero where nothing is stored. The text with a NUL needs
    // its explicit length, or it would end after "a".
    const std::pair<Json, std::string> cases[] = {
        {"", R"("")"},
        {std::string("a\0b", 3), R"("a\u0000b")"},
        {"12", R"("12")"},
        {false, "false"},
        {5.0, "5"},
        {0.1, "0.1"},
        {9'007'199'254'740'993, "9007199254740993"},
        {std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {Json::parse(R"(["a", null, "c"])"), R"({"0":"a","2":"c"})"},
        {Json::parse(R"({"a": {"b": {}, "c": null, "d": []}})"), "null"},
        {Json{{"a", {{"b", ServerTime()}, {"c", Increment(-2)}}}}, fmt::format(R"({{"a":{{"b":{},"c":-2}}}})", now)},
        {nullptr, "null"},
    };
    for (const auto& [written, expected] : cases) {
        Must(world.Await(client.Set("Open/value", written)));
        EXPECT_EQ(Must(world.Await(client.Read("Open/value"))).Value().dump(), expected);
    }

    // Keys that read as whole numbers come first, by value: -1, 9, 10. The rest follow by
    // character code, so "B" precedes "b", and "09" counts as text because of its leading zero.
    Must(world.Await(client.Set("Open/map", {{"b", 1}, {"10", 1}, {"9", 1}, {"-1", 1}, {"B", 1}, {"09", 1}})));
    const Snapshot map = Must(world.Await(client.Read("Open/map")));
    EXPECT_EQ(KeysOf(map), (Texts{"-1", "9", "10", "09", "B", "b"}));
}

TEST_P(CloudDatabase, BadKeysAndValuesFailAndReachNothing) {
    Client& client = world.NewGuest("phone");
    Must(world.Await(client.Set("Open/a/b", 1)));
    // Appending with / keeps "a/b" as one bad key instead of splitting it into two good ones. Each
    // key is tried both in a path and inside a written value, since both ways could bring it into
    // the tree.
    for (const char* key : {"", "a/b", "..", "a#", "$a", "a[", "]", "a\n", "\xff"}) {
        EXPECT_EQ(world.CodeOf(client.Read(Path("Open") / key)), ErrorCode::BadRequest) << key;
        EXPECT_EQ(world.CodeOf(client.Remove(Path("Open") / key)), ErrorCode::BadRequest) << key;
        EXPECT_EQ(world.CodeOf(client.Set("Open", {{key, 1}})), ErrorCode::BadRequest) << key;
    }
    // NaN has no JSON form, the largest unsigned number does not fit a signed 64-bit one, and
    // "\xff" is not UTF-8. The increment is valid in itself and fails only against the stored 1,
    // because the sum would overflow.
    for (const Json& value : {Json(std::nan("")), Json(std::numeric_limits<std::uint64_t>::max()), Json("\xff"),
                              Increment(std::numeric_limits<std::int64_t>::max())}) {
        EXPECT_EQ(world.CodeOf(client.Set("Open/a/b", value)), ErrorCode::BadRequest);
    }
    // Open/a holds a map, so there is no number to add to.
    EXPECT_EQ(world.CodeOf(client.Set("Open/a", Increment(1))), ErrorCode::BadRequest);
    EXPECT_EQ(world.CodeOf(client.Set("Open/a", std::string(300'000, 'x'))), ErrorCode::TooLarge);
    // Small in bytes but made of 10,000 separate leaves, unlike the single long text before it.
    EXPECT_EQ(world.CodeOf(client.Set("Open/a", std::vector(10'000, 0))), ErrorCode::TooLarge);
    EXPECT_EQ(world.Stored("Open"), Json::parse(R"({"a": {"b": 1}})"));
}

TEST_P(CloudDatabase, RulesCheckEveryLeafAndARefusalChangesNothing) {
    Client& client = world.NewGuest("phone");
    const Path level = Path("Levels") / client.CurrentUser()->id;
    Must(world.server->Set("Private/other/pin", 1234));
    Must(world.server->Set("Private/other/name", "hawk"));
    Texts heard;
    // Open is still empty, so this listener has nothing to report unless part of a refused update
    // gets through.
    const Listener listener = client.OnChildAdded("Open", Into(heard));

    // Each entry is one update that must fail as a whole; the first pairs a permitted write with a
    // forbidden one, and Open/a must not appear. Adding to the text "hawk" answers Denied and not
    // BadRequest, so the reply does not tell what kind of value is hidden there. Level accepts
    // neither a text nor a map, and an unknown sibling spoils a valid Level.
    const std::vector<Write> refused[] = {
        {{"Open/a", 1}, {"Private/other/pin", 0}},
        {{"Private/other/pin", 1234}},  // the stored value: if this succeeded, one could read by guessing
        {{"Private/other/absent", nullptr}},
        {{"Private/other/name", Increment(1)}},
        {{"Private", nullptr}},
        {{"", {{"Open", {{"a", 1}}}}}},
        {{level / "Level", "high"}},
        {{level / "Level", {{"deeper", 1}}}},
        {{level, {{"Level", 1}, {"Extra", 1}}}},
    };
    for (const std::vector<Write>& writes : refused) {
        EXPECT_EQ(world.CodeOf(client.Update(writes)), ErrorCode::Denied) << writes.back().path.Text();
    }
    EXPECT_EQ(world.Stored(""), Json::parse(R"({"Private": {"other": {"pin": 1234, "name": "hawk"}}})"));
    EXPECT_EQ(heard, Texts{});

    EXPECT_EQ(world.CodeOf(client.Remove(level)), Success) << "absent, and it could remove what would be there";
    EXPECT_EQ(world.CodeOf(client.Update({{level, {{"Level", 2}}}, {"Open/a", 1}})), Success);
    // Set replaces the whole node, so the rules must also cover what disappears. The level now
    // holds Level 2 and Medal 1, and writing only Level 3 would drop Medal.
    Must(world.server->Set(level / "Medal", 1));
    EXPECT_EQ(world.CodeOf(client.Set(level, {{"Level", 3}})), ErrorCode::Denied) << "it would remove the medal";
    Must(world.server->Set(level, "locked"));
    EXPECT_EQ(world.CodeOf(client.Set(level / "Level", 3)), ErrorCode::Denied) << "it would replace the text above";

    // The right to write does not bring the right to read: the client could write its own level
    // above, yet may not read it.
    for (const Path& path : {Path(), Path("Private"), Path("Private/other/pin"), level}) {
        EXPECT_EQ(world.CodeOf(client.Read(path)), ErrorCode::Denied) << path.Text();
    }
    EXPECT_EQ(world.CodeOf(world.NewClient("nobody").Read("Open")), ErrorCode::Denied);
}

TEST_P(CloudDatabase, QueriesFollowTheIndex) {
    Client& client = world.NewGuest("phone");
    const std::pair<const char*, Json> names[] = {{"a", "wolf"},  {"b", "Wolf"}, {"c", "wolves"}, {"10", "wolf"},
                                                  {"9", "wolf"},  {"d", 2.5},    {"e", 10},       {"f", true},
                                                  {"g", "wol🐺"}, {"h", "gone"}, {"i", "old"}};
    // These writes are not awaited; the queries below rely on the server handling one client's
    // requests in the order they were sent.
    for (const auto& [key, name] : names) {
        client.Set(Path("Open/Clans") / key, {{"Profile", {{"Name", name}}}, {"Size", 1}});
    }
    // Removing the indexed value must take "h" out of the index, and changing it must move "i"
    // from "old" to "zebra" without leaving the old entry behind.
    client.Remove("Open/Clans/h/Profile");
    client.Set("Open/Clans/i/Profile/Name", "zebra");

    const auto byName = [] { return Query("Open/Clans", "Profile/Name"); };
    // The order is booleans, numbers, then texts, with equal values sorted by key, so "wolf" gives
    // 9, 10, a. Texts compare by UTF-16 units: the emoji starts with D83D, below F8FF, so the
    // range for the prefix "wol" includes "g". Comparing UTF-8 bytes would put it beyond the end.
    // Last(2) picks from the end but still returns ascending order.
    const std::pair<Query, Texts> cases[] = {
        {byName(), {"f", "d", "e", "b", "9", "10", "a", "c", "g", "i"}},
        {byName().EqualTo("wolf"), {"9", "10", "a"}},
        {byName().EqualTo("wolf").First(1), {"9"}},
        {byName().StartAt("wol").EndAt("wol\uF8FF"), {"9", "10", "a", "c", "g"}},
        {byName().EndAt("wolf").Last(2), {"10", "a"}},
        {byName().StartAt(3).EndAt(10), {"e"}},
        {byName().EqualTo("old"), {}},
    };
    for (const auto& [query, expected] : cases) {
        EXPECT_EQ(KeysOf(Must(world.Await(client.Read(query)))), expected) << query.start << query.end;
    }
    EXPECT_EQ(Must(world.Await(client.Read(byName().Last(1)))).At("i/Size").AsInt(), 1);

    // Count gives the number of direct children whatever their shape, so two maps and a plain 1
    // make 3, and "g", which has no Members, gets 0. Size is left out of the summary because Show
    // does not name it.
    client.Set("Open/Clans/i/Members", {{"wolf", {{"Role", 1}, {"Since", 2}}}, {"hawk", {{"Role", 1}}}, {"owl", 1}});
    const Snapshot summary = Must(world.Await(client.Read(byName().Last(2).Show("Profile").Count("Members"))));
    EXPECT_EQ(summary.Child("g").Value(), Json::parse(R"({"Profile": {"Name": "wol🐺"}, "Members": 0})"));
    EXPECT_EQ(summary.Child("i").Value(), Json::parse(R"({"Profile": {"Name": "zebra"}, "Members": 3})"));

    const Query bySize("Open/Clans", "Size");
    EXPECT_EQ(world.CodeOf(client.Read(bySize)), ErrorCode::BadRequest);
    world.Quit(client);
    world.StopServer();
    // The new index goes in front of the existing one, shifting its position. The last two checks
    // show that data stored earlier is found through the new index and that the old index still
    // gives its own order.
    world.definition.indexes.insert(world.definition.indexes.begin(), {bySize.parent, bySize.orderBy});
    world.StartServer();
    // The same name brings back the saved sign-in: Open is denied to a client without a user, yet
    // this one reads it without signing in.
    Client& later = world.NewClient("phone");
    EXPECT_EQ(Must(world.Await(later.Read(bySize))).ChildCount(), std::size(names));
    EXPECT_EQ(KeysOf(Must(world.Await(later.Read(cases[0].first)))), cases[0].second);
}

TEST_P(CloudDatabase, FunctionsAreAllOrNothing) {
    Client& phone = world.NewClient("phone");
    const std::string userId = Must(world.Await(phone.SignUp("wolf@example.org", "hunter22"))).id;
    Client& tablet = world.NewClient("tablet");
    Must(world.Await(tablet.SignIn("wolf@example.org", "hunter22")));
    const Path coins = Path("Wallets") / userId / "Coins";
    Must(world.server->Set(coins, 100));

    // Both calls are sent before either is awaited. The balance of 100 covers one payment of 70
    // but not two, so one must fail and 30 must remain. Which call wins is left open, since two
    // separate links have no fixed order.
    const auto first = phone.Call("pay", {{"amount", 70}});
    const auto second = tablet.Call("pay", {{"amount", 70}});
    const bool firstWon = static_cast<bool>(world.Await(first));
    EXPECT_EQ(Must(world.Await(firstWon ? first : second)).Text(), "200");
    EXPECT_EQ(world.Await(firstWon ? second : first).Failure(), MakeError(ErrorCode::Function, "insufficientBalance"));
    EXPECT_EQ(world.Stored(coins), 30);

    EXPECT_EQ(world.CodeOf(phone.Call("mint")), ErrorCode::BadRequest);
    EXPECT_EQ(world.CodeOf(world.NewClient("nobody").Call("pay")), ErrorCode::Denied);
    // A payment of 1 is within the remaining 30, so only the ban can make it fail.
    Must(world.server->Set(Path("Banned") / userId, true));
    EXPECT_EQ(world.Await(phone.Call("pay", {{"amount", 1}})).Failure(),
              MakeError(ErrorCode::Function, "securityFail"));
}

TEST_P(CloudDatabase, OffsetAndPushKeysFollowTheServersClock) {
    Engine::SimulatedClock slowClock;
    world.clock.SkipCalendar(90s);
    // The pointer shares ownership of nothing and merely refers to the connector, which belongs to
    // the world. The world is a member of the fixture and so outlives this local client.
    const std::shared_ptr<Online::WebConnector> shared(std::shared_ptr<void>(), &world.RawConnector());
    Client client({world.address, world.folder.Path() / "slow"}, slowClock, shared);
    const auto offset = client.Read(".info/serverTimeOffset");
    // The world did not create this client and does not pump it, so the loop has to.
    world.RunUntil([&] {
        client.Pump();
        return offset.IsReady();
    });
    EXPECT_EQ(Must(offset.Get()).AsInt64(), 90'000);

    // The first key comes from a client on the server's time and the others from one that is 90
    // seconds behind. They sort after it only if the slow client adds the measured offset.
    Texts keys{world.NewClient("punctual").NewPushKey()};
    for (int i = 0; i < 50; ++i) {
        // In every ten rounds the clock jumps ahead once, steps back once and otherwise stands
        // still. Keys must keep rising through all of it, so the time alone cannot order them.
        slowClock.SkipCalendar(i % 10 == 0 ? 20ms : i % 10 == 5 ? -5ms : 0ms);
        keys.push_back(client.NewPushKey());
    }
    EXPECT_TRUE(std::ranges::all_of(keys, IsValidKey));
    EXPECT_EQ(std::ranges::adjacent_find(keys, std::not_fn(KeyComesBefore)), keys.end());
}

TEST_P(CloudListeners, HearOwnWritesFirstAndNothingOutsideTheirLife) {
    Client& client = world.NewGuest("phone");
    Must(world.Await(client.Set("Open/list", {{"b", {{"x", 1}}}, {"2", 1}})));
    Texts values, added, changed, invalid;
    Listener value = client.OnValue("Open/list/c", Into(values));
    const Listener add = client.OnChildAdded("Open/list", Into(added));
    const Listener change = client.OnChildChanged("Open/list", Into(changed));
    const Listener bad = client.OnValue(Path("Open") / "a/b", Into(invalid));
    int heardBeforeDetaching = 0;
    Listener once;
    // The list has two children, so without the detach this handler would run twice. The variable
    // is declared beforehand so that the handler can reach its own listener.
    once = client.OnChildAdded("Open/list", [&](const Result<Snapshot>&) {
        once.Detach();
        ++heardBeforeDetaching;
    });
    EXPECT_TRUE(values.empty() && added.empty() && invalid.empty());

    Answer<> write;
    const Listener order =
        client.OnValue("Open/list/c", [&](const Result<Snapshot>&) { EXPECT_FALSE(write.IsReady()); });
    write = client.Update({{"Open/list/c", 3}, {"Open/list/b/y", 2}});
    Must(world.Await(write));
    EXPECT_EQ(values, (Texts{"c=", "c=3"}));
    // The update was sent right after listening began, yet "b" is first reported with its earlier
    // content. The new "y" then arrives as a change, while "c" counts as added and not as changed.
    EXPECT_EQ(added, (Texts{"2=1", R"(b={"x":1})", "c=3"}));
    EXPECT_EQ(changed, Texts{R"(b={"x":1,"y":2})"});
    EXPECT_EQ(invalid, Texts{"error"});
    EXPECT_EQ(heardBeforeDetaching, 1);

    // Detaching while the write is under way must silence the handler even though the write itself
    // succeeds.
    write = client.Set("Open/list/c", 4);
    value.Detach();
    Must(world.Await(write));
    EXPECT_EQ(values.size(), 2u);
}

TEST_P(CloudListeners, EndWithAnErrorWhenTheRightIsLost) {
    Client& client = world.NewGuest("phone");
    const std::string userId = client.CurrentUser()->id;
    Texts early, club, own;
    // The user is not a member yet, so this listener ends with an error. Gaining the right on the
    // next line does not revive it, which is why its list still holds one entry at the end.
    const Listener tooEarly = client.OnValue("Club", Into(early));
    client.Set(Path("Open/Members") / userId, true);
    const Listener member = client.OnValue("Club", Into(club));
    const Listener owner = client.OnValue(Path("Private") / userId / "x", Into(own));
    world.Settle(client);

    Must(world.server->Set("Club", "plan"));
    // Removing the membership must end a listener that was allowed when it began, so the later
    // "secret" is not heard.
    Must(world.server->Set("Open/Members", nullptr));
    world.Settle(client);
    EXPECT_EQ(club, (Texts{"Club=", "Club=plan", "error"}));
    Must(world.server->Set("Club", "secret"));
    client.SignOut();
    world.Settle(client);
    EXPECT_EQ(early, Texts{"error"});
    EXPECT_EQ(club.size(), 3u);
    EXPECT_EQ(own, (Texts{"x=", "error"}));
    EXPECT_FALSE(member.IsAttached());
}

TEST_P(CloudListeners, OnDisconnectWritesRunAtSignOutAndClose) {
    Client& leaving = world.NewGuest("leaving");
    const Path own = Path("Private") / leaving.CurrentUser()->id;
    EXPECT_EQ(world.CodeOf(leaving.SetOnDisconnect("Private/other", 0)), ErrorCode::Denied);
    // A second registration for the same path replaces the first: sign-out yields 1, not 5 or 6.
    leaving.SetOnDisconnect(own, Increment(5));
    Must(world.Await(leaving.SetOnDisconnect(own, Increment(1))));
    EXPECT_EQ(world.Stored(own), nullptr);
    leaving.SignOut();
    world.Settle(leaving);
    EXPECT_EQ(world.Stored(own), 1);

    Client& quitting = world.NewGuest("quitting");
    Must(world.Await(quitting.SetOnDisconnect("Open/left", ServerTime())));
    // The time is filled in when the write runs, not when it is registered, so the stored value
    // must include this hour.
    world.clock.SkipCalendar(1h);
    world.Quit(leaving);
    world.Quit(quitting);
    world.RunUntil([&] { return world.Stored("Open/left") == world.clock.UnixMilliseconds(); });
    // Sign-out used up the registered write, so closing the same client later does not add another
    // 1.
    EXPECT_EQ(world.Stored(own), 1);
}

TEST_P(CloudListeners, AreRestoredAfterARestartButCallsAreNotRepeated) {
    Client& client = world.NewGuest("phone");
    client.Set("Open/list", {{"a", 1}, {"b", 1}});
    Texts added, changed, unchanged;
    const Listener add = client.OnChildAdded("Open/list", Into(added));
    const Listener change = client.OnChildChanged("Open/list", Into(changed));
    const Listener value = client.OnValue("Open/list/a", Into(unchanged));
    Must(world.Await(client.SetOnDisconnect("Open/drops", Increment(1))));
    bool reconnected = false;
    client.reconnected.Add(nullptr, [&] { reconnected = true; });

    const auto call = client.Call("pay", {{"amount", -1}});
    world.StopServer();
    EXPECT_EQ(world.CodeOf(call), ErrorCode::Unreachable);
    world.StartServer();
    // The data changes before the client is back. It must report only the differences, "b" changed
    // and "c" added, and stay silent about "a".
    Must(world.server->Set("Open/list", {{"a", 1}, {"b", 2}, {"c", 3}}));
    world.clock.Advance(1s);
    world.RunUntil([&] { return reconnected; });
    world.Settle(client);
    EXPECT_EQ(added, (Texts{"a=1", "b=1", "c=3"}));
    EXPECT_EQ(changed, Texts{"b=2"});
    EXPECT_EQ(unchanged, Texts{"a=1"});
    // The interrupted call has failed with Unreachable; an empty Wallets shows that it was not
    // sent again on the new link.
    EXPECT_EQ(world.Stored("Wallets"), nullptr);

    // The lost link ran its increment once. The client registers it anew after reconnecting, so
    // quitting brings the count to 2.
    EXPECT_EQ(world.Stored("Open/drops"), 1);
    world.Quit(client);
    world.RunUntil([&] { return world.Stored("Open/drops") == 2; });
}

TEST_P(CloudWeb, ServesTheCheckTheConfigurationAndOneFolder) {
    Client& client = world.NewClient("phone");
    EXPECT_EQ(Must(world.Await(client.Get(client.OnlineCheckUrl()))).status, 204);
    EXPECT_EQ(Must(world.Await(client.Get("/online"))).status, 204);
    EXPECT_EQ(world.CodeOf(client.Get("file:///etc/passwd")), ErrorCode::BadRequest);

    Must(world.server->SetRemoteConfig("GameVersion", "1.2.0"));
    // A value of the wrong type and an unknown name are both refused, and AutoLogin keeps the
    // value it had.
    EXPECT_FALSE(world.server->SetRemoteConfig("AutoLogin", "no"));
    EXPECT_FALSE(world.server->SetRemoteConfig("Misspelt", true));
    const Snapshot config = Must(world.Await(client.FetchRemoteConfig()));
    EXPECT_EQ(config.Child("GameVersion").AsString(), "1.2.0");
    EXPECT_EQ(config.Child("AutoLogin").AsBool(), true);

    const std::filesystem::path files = world.settings.folder / "files";
    const std::string picture(300'000, '\n');
    Must(Engine::WriteFileAtomically(files / "news/big day.png", picture));
    // This folder's name begins with "files", so comparing paths as plain text would count it as
    // inside the served folder.
    Must(Engine::WriteFileAtomically(world.settings.folder / "files-private/x", "secret"));
    std::filesystem::create_symlink("../cloud.db", files / "link");
    // Compared outside the macro so that a failure does not print 300,000 characters.
    EXPECT_TRUE(Must(world.Await(client.Get(client.FileUrl("news/big day.png")))).body == picture);
    // These names go out as raw requests, without the escaping of FileUrl. They cover climbing out
    // plainly and escaped, a symbolic link to the outside, a folder, a broken escape, a NUL after
    // a real name and an absolute path. All get the same 404, which does not reveal what exists.
    for (const std::string& name : Texts{"../cloud.db", "%2e%2e%2fcloud.db", "../files-private/x", "link", "news", "",
                                         "%", "news/big%20day.png%00", (world.settings.folder / "cloud.db").string()}) {
        EXPECT_EQ(world.Request({"GET", "/files/" + name}).status, 404) << name;
    }

    world.StopServer();
    EXPECT_EQ(world.CodeOf(client.Get(client.OnlineCheckUrl())), ErrorCode::Unreachable);
}

}  // namespace
