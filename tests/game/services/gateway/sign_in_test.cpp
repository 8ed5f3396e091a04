/*
 * Takes a player through start-up, sign-in and character creation against a simulated world with a
 * cloud server, a network and a clock. A test starts a step with OpenSignIn, Launch or a call on
 * Auth() or Db(), then compares the outcome, a short text such as "menu" or "data error 1", with
 * the one it expects. Put and Stored work on the server's data directly, so a test can plant a
 * record before a launch and look afterwards at what the game left there. Retries are started by
 * hand, after the cause of the failure has been removed.
 */
#include "content/scenes/startup_scene.h"
#include "game/services/gateway/friends_gateway.h"
#include "gateway_fixture.h"
#include "rules/versions.h"

namespace Testing {
namespace {

using namespace Rules::UserTree;

TEST_F(Gateway, ANewGuestIsTheSameSoldierAfterARestart) {
    ASSERT_EQ(OpenSignIn(), "methods");
    Auth().ContinueWithQuest();
    ASSERT_EQ(Outcome(), "character");
    User().characterDetails.SetCharacterDetails(3);
    User().SetCountryFlag(42);
    Db().CreateSecondDatabase("wolf");
    ASSERT_EQ(Outcome(), "new account");

    // Runs twice: on what creation left in memory, and again after a launch. A value that was set
    // in memory but not stored passes the first time and fails the second.
    const auto expectRecruit = [] {
        EXPECT_EQ(User().GetUsername(), "wolf");
        EXPECT_EQ(User().characterDetails.GetFaceIndex(), 3);
        EXPECT_EQ(User().GetCountryFlag(), 42);
        EXPECT_EQ(User().GetRank(), 1);
        EXPECT_EQ(User().characterProgression.GetZizazurCValue(), 100);
        EXPECT_EQ(User().usingItemsData.helicopter, -1);
        EXPECT_EQ(User().usingItemsData.suit, 4);
        EXPECT_EQ(User().haveItemsData.TotalSoldierItemCount(), 5);
        EXPECT_TRUE(User().haveItemsData.HaveWeaponAttachment(0, 3));
        EXPECT_TRUE(User().haveItemsData.HaveVehicleAttachment(0, 0));
        EXPECT_EQ(User().other.muteValue, Rules::Never);
        EXPECT_FALSE(Db().PNK.empty());
        EXPECT_TRUE(Db().relayHosts.contains("eu"));
    };
    expectRecruit();
    ASSERT_EQ(Launch(), "menu");
    expectRecruit();
}

TEST_F(Gateway, CharacterCreationResumesAndRefusesBadAndTakenNames) {
    // Makes the name taken before the player asks for it, by an owner who is not this account.
    Put("Usernames/wolf", "somebody");
    OpenSignIn();
    Auth().Signup("hawk@example.org", "feathers");
    ASSERT_EQ(Outcome(), "character");
    // The account exists but has no character yet, so a restart leads back to creation. The
    // outcome differs from that of the first visit.
    ASSERT_EQ(Launch(), "character again");

    Db().CreateSecondDatabase("wolf");
    EXPECT_EQ(Outcome(), "name error 1");
    // Names become keys under "Usernames", and a slash separates the steps of a path. This name is
    // refused with another code than a taken one.
    Db().CreateSecondDatabase("a/b");
    EXPECT_EQ(Outcome(), "name error 0");

    // The name is reserved, but then the character is refused.
    User().characterDetails.SetCharacterDetails(77);
    // The second "crow" asks for a name that this account already holds. It must fail for the
    // character again (0) and not as taken (1). "kite" then shows that a reservation can move to
    // another name.
    for (const char* name : {"crow", "crow", "kite"}) {
        Db().CreateSecondDatabase(name);
        EXPECT_EQ(Outcome(), "name error 0");
        EXPECT_EQ(Stored(OwnPath(Username)), name);
    }
    User().characterDetails.SetCharacterDetails(1);
    Db().CreateSecondDatabase("hawk");
    EXPECT_EQ(Outcome(), "menu");
    // Compares the whole branch, so "crow" and "kite" must have been released on the way to
    // "hawk".
    EXPECT_EQ(Stored("Usernames"), Json({{"wolf", "somebody"}, {"hawk", User().GetUserId()}}));
}

TEST_F(Gateway, AServerThatTakesNoRecordIsToldOfAndAskedAgain) {
    OpenSignIn();
    Auth().ContinueWithQuest();
    ASSERT_EQ(Outcome(), "character");
    Put(OwnPath(), {{"2-Progression", {{"RoomCard", {{"stray", 1}}}}}});  // a value that a player may not remove
    ASSERT_EQ(Launch(), "data error 1");
    // Putting null removes the record. The retry then finds an account without one and goes on to
    // creation.
    Put(OwnPath(), nullptr);
    Db().RequestTryAgainReceiveData(DBGetDataFaild::CheckAccountReceiveError);
    EXPECT_EQ(Outcome(), "character");
}

TEST_F(Gateway, EachFailedRequestCarriesItsOwnCode) {
    OpenSignIn();
    Auth().Signup("hawk@example.org", "feathers");
    ASSERT_EQ(Outcome(), "character");
    Db().SignOut();

    // The sign-up above left the account on the server, so here only the password is wrong, and
    // the next sign-up meets an address already in use.
    Auth().Login("hawk@example.org", "scales");
    EXPECT_EQ(Outcome(), "login error 12");
    Auth().Signup("hawk@example.org", "feathers");
    EXPECT_EQ(Outcome(), "signup error 8");
    Auth().ForgotPassword("nobody@example.org");
    EXPECT_EQ(Outcome(), "mail error 14");
    Auth().ForgotPassword("hawk@example.org");
    EXPECT_EQ(Outcome(), "mail sent");

    world.Servers().StopCloud();
    Auth().Login("hawk@example.org", "feathers");
    ASSERT_EQ(Outcome(), "no internet");
    ASSERT_TRUE(world.Servers().StartCloud());
    // Confirming the window takes up the login that failed. No second Login call is made, yet the
    // player arrives at the creation that was left unfinished.
    screen->confirmWindow();
    EXPECT_EQ(Outcome(), "character again");
}

TEST_F(Gateway, StartUpIsRetriedOnceTheServerIsBack) {
    world.Servers().StopCloud();
    ASSERT_EQ(OpenSignIn(), "start-up error 1");
    ASSERT_TRUE(world.Servers().StartCloud());
    // The code passed in belongs to the step that failed: InternetFail goes with error 1, and
    // GameServicesFail, in the next test, with error 2. The server has to be back before the call.
    Db().RequestTryAgainInit(MainInitFaild::InternetFail);
    EXPECT_EQ(Outcome(), "methods");
}

TEST_F(Gateway, ALostRemoteConfigurationEndsInAnErrorAndIsAwaitedAgainOnRetry) {
    ASSERT_TRUE(Server().SetRemoteConfig("Shoutdown", true));
    // Stops the server in the moment between the connection check and the arrival of the
    // configuration. The log line is the only sign of that moment here, so its text must match
    // exactly.
    Events::Get().SystemLoggerMessage.Add(screen, [&](const std::string& line, Events::ManuelLogType) {
        if (line == "Internet Successfully") {
            world.Servers().StopCloud();
        }
    });
    ASSERT_EQ(OpenSignIn(), "start-up error 2");
    ASSERT_TRUE(world.Servers().StartCloud());
    Db().RequestTryAgainInit(MainInitFaild::GameServicesFail);
    // This outcome comes from the value set at the top of the test, which proves that the retry
    // did fetch the configuration.
    EXPECT_EQ(Outcome(), "shutdown");
}

TEST_F(Gateway, TheVersionGateComparesThreeNumbers) {
    const std::string present = App::Current().Version();
    const auto [major, minor, patch] = Rules::ParseVersion(present).value();
    // Each case gives the lowest version allowed. If the present one were 2.3.4, the third case
    // would ask for 1.12.13, which is lower because the first number decides, and the fifth for
    // 2.3.5, which is one too high. A fourth number does not count. "10.0.0" would sort before
    // "2.3.4" as text, so it shows that numbers are compared; it needs a present version below 10.
    const std::pair<std::string, std::string> cases[] = {
        {present, "methods"},
        {present + ".7", "methods"},
        {fmt::format("{}.{}.{}", major - 1, minor + 9, patch + 9), "methods"},
        {"-1", "methods"},
        {fmt::format("{}.{}.{}", major, minor, patch + 1), "update"},
        {"10.0.0", "update"}};
    for (const auto& [lowest, outcome] : cases) {
        ASSERT_TRUE(Server().SetRemoteConfig("GameVersion", lowest));
        EXPECT_EQ(Launch(), outcome) << lowest;
    }
}

TEST_F(Gateway, ARememberedGuestIsResumedFromTheSignInMethods) {
    const std::string id = Enlist("wolf");
    // Changed on the server after enlisting, so that the balance at the end can only come from
    // reading the record again.
    Put(OwnPath(SoftCoins), 777);
    screen->agreementsVersion = false;
    // The agreements come first, even though the device remembers a guest.
    EXPECT_EQ(OpenSignIn(), "agreements");

    // Without the automatic login the launch stops at the methods. Continuing as a guest must then
    // find the remembered account, with the same id, and not create a new one.
    ASSERT_TRUE(Server().SetRemoteConfig("AutoLogin", false));
    ASSERT_EQ(Launch(), "methods");
    Auth().ContinueWithQuest();
    EXPECT_EQ(Outcome(), "menu");
    EXPECT_EQ(User().GetUserId(), id);
    EXPECT_EQ(User().characterProgression.GetZizazurCValue(), 777);
}

TEST_F(Gateway, ARegistrationThatWasCutShortIsFinishedAtTheNextSignIn) {
    ASSERT_EQ(OpenSignIn(), "methods");
    // Registers directly at the database, so none of the game's own steps after a registration
    // have run. The account has a login but no record.
    ASSERT_TRUE(Await<Result<Cloud::User>>(Database().SignUp("hawk@example.org", "feathers")));
    Database().SignOut();
    Auth().Login("hawk@example.org", "feathers");
    EXPECT_EQ(Outcome(), "character");
}

TEST_F(Gateway, AGuestCanTakeADeletionBackAfterSigningOut) {
    const std::string id = Enlist("wolf");
    ASSERT_TRUE(Await(Db().WriteDeleteAccountRequest()));
    Db().SignOut();
    ASSERT_EQ(OpenSignIn(), "methods");
    // A guest has no address or password to log in with, so this button has to lead to the same
    // account even after a sign-out.
    Auth().ContinueWithQuest();
    EXPECT_EQ(Outcome(), "deletion");
    EXPECT_EQ(User().GetUserId(), id);
}

TEST_F(Gateway, ADamagedRecordLeadsBackToTheMethodsButABadInvitationDoesNot) {
    const std::string id = Enlist("wolf");
    const std::int64_t now = world.clock.UnixMilliseconds();
    // Only the first invitation is good: 200 seconds old is still accepted, 400 seconds is not,
    // and the third has no sender and a text for a time. The branch is empty afterwards, so the
    // accepted invitation is removed from the server as well.
    Put(OwnPath(OperationInvites), {{"100001", {{"Sender", "hawk"}, {"SentTime", now - 200'000}}},
                                    {"100002", {{"Sender", "hawk"}, {"SentTime", now - 400'000}}},
                                    {"100003", {{"SentTime", "soon"}}}});
    ASSERT_EQ(Launch(), "menu");
    ASSERT_EQ(Db().friends->operationInviteCache.size(), 1u);
    EXPECT_EQ(Db().friends->operationInviteCache[0].opId, "100001");
    EXPECT_EQ(Stored(OwnPath(OperationInvites)), nullptr);

    // Kept in a variable because the value is put back below while nobody is signed in.
    const Cloud::Path kills = OwnPath(WeaponItems) / 0 / "WeaponTotalKill";
    Put(kills, nullptr);
    ASSERT_EQ(Launch(), "data error 4");
    // Unlike the other retries, this one does not read the record again. It signs the player out
    // and returns to the methods, and the outcome is there as soon as the call returns.
    Db().RequestTryAgainReceiveData(DBGetDataFaild::GetUserDataParseError);
    EXPECT_EQ(screen->outcome, "methods");
    EXPECT_FALSE(Database().CurrentUser());

    Put(kills, 0);
    Auth().ContinueWithQuest();
    EXPECT_EQ(Outcome(), "menu");
    EXPECT_EQ(User().GetUserId(), id) << "the guest has no other way back";
}

TEST_F(Gateway, AnInvitationWaitsForTheEndOfAMatchUnlessItExpires) {
    Enlist("wolf");
    // Stands for the start of a match. Invitations that arrive from now on are held back until the
    // menu opens again.
    Events::Get().MainMenuClosed.Call();
    const std::int64_t now = world.clock.UnixMilliseconds();
    Put(OwnPath(OperationInvites), {{"100001", {{"Sender", "hawk"}, {"SentTime", now}}},
                                    {"100002", {{"Sender", "hawk"}, {"SentTime", now - 400'000}}}});
    world.RunFor(10s);
    // Ten seconds do not make the first invitation too old, so an empty cache means that it is
    // waiting and has not been dropped.
    EXPECT_TRUE(Db().friends->operationInviteCache.empty());
    Events::Get().MainMenuOpened.Call();
    world.RunFor(1s);
    ASSERT_EQ(Db().friends->operationInviteCache.size(), 1u);
    EXPECT_EQ(Db().friends->operationInviteCache[0].opId, "100001");
    EXPECT_EQ(Stored(OwnPath(OperationInvites) / "100002"), nullptr) << "it would hide a new one";
}

TEST_F(Gateway, APendingDeletionStopsTheSignInUntilItIsCancelled) {
    Enlist("wolf");
    ASSERT_TRUE(Await(Db().WriteDeleteAccountRequest()));
    ASSERT_EQ(Launch(), "deletion");

    world.Servers().StopCloud();
    // The cancellation does not reach the server, so the request is still stored. The retry
    // therefore ends at the deletion again and not in the menu.
    Db().CancelAccountDeleteRequest();
    ASSERT_EQ(Outcome(), "data error 1");
    ASSERT_TRUE(world.Servers().StartCloud());
    Db().RequestTryAgainReceiveData(DBGetDataFaild::CheckAccountReceiveError);
    ASSERT_EQ(Outcome(), "deletion");

    Db().CancelAccountDeleteRequest();
    EXPECT_EQ(Outcome(), "menu");
    EXPECT_EQ(Stored("DeleteAccountRequest"), nullptr);
}

TEST_F(Gateway, ALiveBanEndsTheSessionAndIsLiftedAfterItsDate) {
    Instantiate({"Services", [](Entity&) { Content::BuildLastingServices(); }});
    const std::string id = Enlist("wolf");
    const std::int64_t end = world.clock.UnixMilliseconds() + 3'600'000;
    bool sentBack = false;
    Db().sentBackToSignIn.Add(nullptr, [&] { sentBack = true; });
    Put(OwnPath(Mute), end);
    // One second after the start of 1970, so this ban ended long ago. It must not end the session,
    // while the mute beside it takes effect at once.
    Put(OwnPath(Ban), 1000);
    world.RunFor(1s);
    EXPECT_EQ(User().other.muteValue, end);
    EXPECT_FALSE(sentBack);

    Put(OwnPath(Ban), end);
    // Uses the id from enlisting, because the session ends here and OwnPath belongs to whoever is
    // signed in.
    world.RunUntil([&] { return Stored(UserPath(id, IsOnline)) == 0; });
    EXPECT_TRUE(sentBack);
    EXPECT_EQ(Launch(), "ban " + std::to_string(end));

    // The ban ends 3,600,000 ms, which is one hour, after the time read above. The clock has moved
    // on since then, so a skip of one hour lands past the end.
    world.clock.SkipCalendar(1h);
    EXPECT_EQ(Launch(), "methods") << "another account may be wanted";
    Auth().ContinueWithQuest();
    EXPECT_EQ(Outcome(), "menu");
    // The mute goes a little later than the menu appears, so it has to be waited for. Both dates
    // are then gone from the server too.
    world.RunUntil([&] { return User().other.muteValue == Rules::Never; });
    EXPECT_EQ(Stored(OwnPath(Ban)), nullptr);
    EXPECT_EQ(Stored(OwnPath(Mute)), nullptr);
}

TEST_F(Gateway, UnusableServiceSettingsEndInAnErrorThatCanBeRetried) {
    Enlist("wolf");
    const Json settings = Stored("0-Credentials/Voice");
    for (const char* lost : {"State", "Domain"}) {
        Put(Cloud::Path("0-Credentials/Voice") / lost, nullptr);
        ASSERT_EQ(Launch(), "data error 1") << lost;
        // Puts the whole branch back, for the retry and so that the next pass lacks one setting
        // only.
        Put("0-Credentials/Voice", settings);
        Db().RequestTryAgainReceiveData(DBGetDataFaild::CheckAccountReceiveError);
        EXPECT_EQ(Outcome(), "menu");
    }
}

TEST_F(Gateway, ABanThatCannotBeLiftedEndsInAnError) {
    Enlist("wolf");
    // The game accepts a number that is stored as a text. The server's rule does not, and refuses to remove the ban.
    Put(OwnPath(Ban), "1000");
    // The ban is long over, so with a proper number this launch would lift it and go on.
    EXPECT_EQ(Launch(), "data error 1");
}

TEST_F(Gateway, PresenceAndNameFollowTheLink) {
    Enlist("wolf");
    Db().SetPlayerOnlineStatus(123456);
    const auto shows = [&](int presence) {
        world.RunUntil([&] { return Stored(OwnPath(IsOnline)) == presence; }, 120s);
    };
    shows(123456);
    world.network.Cut("phone");
    // The phone cannot report its own absence, so the server has to mark it offline. After the
    // link returns, the game must write the earlier presence again by itself.
    shows(Rules::Offline);
    Put(OwnPath(Username), "falcon");  // as when the answer to a change is lost
    world.network.Restore("phone");
    shows(123456);
    world.RunUntil([&] { return User().GetUsername() == "falcon"; });
}

TEST_F(Gateway, TheNextAccountOnTheDeviceInheritsNothing) {
    const std::string first = Enlist("wolf");
    // Gives the first account one value of each kind checked below. The launch loads them into
    // memory, where they could leak into the next account.
    Put(OwnPath(UserTree::Clan), "pack");
    Put(OwnPath(MyFriends) / "somebody", 1);
    Put(OwnPath(SoldierItems) / 13, 1);
    Put(OwnPath(Mute), Rules::Permanent);
    ASSERT_EQ(Launch(), "menu");
    Events::Get().MainMenuOpened.Call();

    // The player signs up without a sign-out, as after a lost connection.
    Auth().Signup("hawk@example.org", "feathers");
    ASSERT_EQ(Outcome(), "character");
    Db().CreateSecondDatabase("hawk");
    ASSERT_EQ(Outcome(), "new account");
    Events::Get().MainMenuOpened.Call();
    EXPECT_EQ(User().GetClan(), "");
    EXPECT_TRUE(Db().friends->FriendsUserIds.empty());
    EXPECT_FALSE(User().haveItemsData.HaveItem(13));
    EXPECT_EQ(User().other.muteValue, Rules::Never);
    // The first account was left without a sign-out, yet it must not stay online.
    EXPECT_EQ(Stored(UserPath(first, IsOnline)), 0);

    // Written to the second account's record. It arrives only if the game now listens there and no
    // longer at the first account's.
    Put(OwnPath(Mute), Rules::Permanent);
    world.RunUntil([&] { return User().other.muteValue == Rules::Permanent; });
}

}  // namespace
}  // namespace Testing
