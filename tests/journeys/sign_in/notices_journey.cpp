// Tests what stops a sign-in.

#include "engine/core/text.h"
#include "game/services/gateway/db_manager.h"
#include "online/transport/simulated_web.h"
#include "sign_in_journey.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

constexpr int UtcOffsetMinutes = 180;

// Shifts the time by 180 * 60,000 = 10,800,000 ms before formatting it, so 0 becomes 01/01/1970
// 03:00:00. It matches the screen only for a player whose device has the same offset.
std::string LocalDate(std::int64_t unixMilliseconds) {
    return FormatDate(unixMilliseconds + UtcOffsetMinutes * 60'000, "MM/dd/yyyy HH:mm:ss");
}

/// Acts as if a stranger answered at the server's address, so that nothing gets past the check of its certificate.
class MisledConnector final : public Online::WebConnector {
public:
    explicit MisledConnector(Online::SimulatedNetwork& network)
        : way(Online::MakeSimulatedConnector(network, "phone")) {}

    std::unique_ptr<Online::WebSocket> Connect(const Online::WebAddress& server) override {
        // The socket goes to a place where nobody answers and so fails in the ordinary way. The
        // reason for the failure comes from Request.
        return way->Connect(isMisled ? Online::WebAddress{.host = "nowhere", .port = 1} : server);
    }
    std::unique_ptr<Online::HttpExchange> Request(const Online::WebAddress& server,
                                                  Online::HttpRequest request) override {
        // Nothing is sent while misled; the caller gets an exchange that has already failed.
        if (isMisled) {
            return std::make_unique<Rejection>();
        }
        return way->Request(server, std::move(request));
    }
    // Passed on in either state, because the real exchanges move only when they are polled.
    void Poll() override { way->Poll(); }

    // Public so that the test can switch it while the game runs. It starts as true, so the very
    // first contact is refused.
    bool isMisled = true;

private:
    // Finished at once and without a response, as a lost connection could be too. Only
    // MetAnotherServer tells the two apart.
    struct Rejection final : Online::HttpExchange {
        bool IsDone() override { return true; }
        std::optional<Online::HttpResponse> TakeResponse() override { return std::nullopt; }
        bool MetAnotherServer() const override { return true; }
    };

    std::unique_ptr<Online::WebConnector> way;
};

TEST_F(SignInJourney, AStrangersServerIsToldFromALostConnection) {
    // Shared between the test and the player, so that clearing isMisled below reaches the
    // connector the running game uses.
    const auto connector = std::make_shared<MisledConnector>(world.network);
    Player& player = world.AddPlayer("phone", {.connector = connector});
    player.WaitToSee("Another server answers at this address", 60s);
    Picture(player, "another_server");
    connector->isMisled = false;
    player.Tap("tryAgain");
    player.AcceptAgreements();
    player.Tap("Play as guest");
    player.CreateCharacter("wolf");
    WaitForMenu(world, player);
}

TEST_F(SignInJourney, AStartWithoutTheServerIsRetriedAndLogged) {
    world.Servers().StopCloud();
    Player& player = world.AddPlayer("phone");
    player.WaitToSee("No connection", 60s);
    Picture(player, "no_connection");

    // Looks before each tap, so the log must still be closed after nine taps and open with the
    // tenth.
    for (int tap = 0; tap < 10; ++tap) {
        EXPECT_FALSE(player.Sees("Start-up log"));
        player.Tap("Log trigger");
    }
    EXPECT_TRUE(player.Sees("Internet Fail!"));
    Picture(player, "log");
    player.Tap("Copy");
    EXPECT_NE(player.device.clipboard.find(": Check Internet Connection"), std::string::npos);
    player.Tap("Close");

    // Everything below needs the server, so a failed start ends the test here.
    ASSERT_TRUE(world.Servers().StartCloud());
    player.Tap("tryAgain");
    Picture(player, "loading");
    player.AcceptAgreements();

    // The server now goes away between the agreements and the sign-in. "Confirm" must take up the
    // interrupted sign-in, as the guest's button is not tapped a second time.
    world.Servers().StopCloud();
    player.Tap("Play as guest");
    player.WaitToSee("No connection", 60s);
    ASSERT_TRUE(world.Servers().StartCloud());
    player.Tap("Confirm");
    player.CreateCharacter("wolf");
    WaitForMenu(world, player);
}

TEST_F(SignInJourney, AnOldVersionAndAShutdownOfferNoWayIn) {
    // A version far above the game's own, which makes any start an outdated one.
    world.Operate({"config", "GameVersion", "99.0.0"});
    Player& player = world.AddPlayer("phone");
    player.WaitToSee("Update required");
    Picture(player, "update");
    player.Tap("Get the update");
    EXPECT_EQ(player.device.openedAddresses, std::vector<std::string>{"https://example.org/morvask2/android"});
    EXPECT_FALSE(player.CanTap("authGuest"));

    // The required version is still 99.0.0, so this also shows that the shutdown's notice comes
    // before the one about the update.
    world.Operate({"config", "Shoutdown", "true"});
    player.Restart();
    player.WaitToSee("Servers offline");
    Picture(player, "shutdown");
    EXPECT_FALSE(player.CanTap("authGuest"));
}

TEST_F(SignInJourney, ABanTakesThePlayerOutOfTheMenuUntilItsEnd) {
    Player& player = world.PlayerInMenu("wolf", {.device = {.utcOffsetMinutes = UtcOffsetMinutes}});
    const Path ban = PathOf(player, UserTree::Ban);
    world.Operate({"ban", "wolf", "forever"});
    player.WaitToSee("Ends: Never");

    world.Operate({"ban", "wolf", "off"});
    // A ban ends the automatic sign-in: even after it is lifted, the guest has to tap the button
    // once. The restart after that goes straight to the menu again.
    player.Restart();
    player.WaitToTap("Play as guest");
    player.Tap("Play as guest");
    WaitForMenu(world, player);
    player.Restart();
    WaitForMenu(world, player);
    world.Operate({"ban", "wolf", "7d"});
    // The stored value is the end of the ban in milliseconds, and the notice must show it in the
    // device's local time. A missing entry would throw here.
    player.WaitToSee("Ends: " + LocalDate(Stored(world, ban).AsInt64().value()));
    Picture(player, "ban");

    // Moves the calendar on by 168 hours. Some time has passed since the ban was given, so its end
    // is now behind the player.
    world.clock.SkipCalendar(7 * 24h);
    player.Restart();
    player.WaitToTap("Play as guest");
    player.Tap("Play as guest");
    WaitForMenu(world, player);
    // The ban that has run out must also be gone from the server, not merely ignored.
    EXPECT_FALSE(Stored(world, ban).Exists());
}

TEST_F(SignInJourney, ABanHoldsThoughTheRoomsMatchBeginsJustThen) {
    Player& wolf = world.PlayerInMenu("wolf");
    Player& hawk = world.PlayerInMenu("hawk");
    EnterRoom(hawk, OpenRoom(world, wolf));
    StartRoomMatch(wolf);
    // Hawk is cut off as the match is started, and the ban is given before he returns. Both pieces
    // of news then wait for him, and the ban must win over entering the match.
    world.network.Cut("hawk");
    world.RunFor(8s);
    world.Operate({"ban", "hawk", "forever"});
    world.network.Restore("hawk");  // He hears of the match and of the ban at once.
    hawk.WaitToSee("Ends: Never");
}

TEST_F(SignInJourney, ANoticeLeavesTheDeviceToOtherAccounts) {
    Player& player = world.PlayerInMenu("wolf");
    world.Operate({"ban", "wolf", "forever"});
    player.WaitToSee("Ends: Never");
    // The restart must not lead back into the banned account, or the registration could not begin.
    // The one after it must enter hawk's, the account used last.
    player.Restart();
    RegisterIntoMenu(world, player, "hawk@example.org", "hawk");
    player.Restart();
    WaitForMenu(world, player);
    EXPECT_TRUE(player.Sees("hawk"));
}

TEST_F(SignInJourney, APendingDeletionShowsItsDateAndCanBeCancelled) {
    Player& player = world.PlayerInMenu("wolf", {.device = {.utcOffsetMinutes = UtcOffsetMinutes}});
    const Path request = Path(Rules::Roots::DeleteAccountRequest) / IdOf(player) / "SentTime";
    const std::int64_t requested = world.clock.UnixMilliseconds();
    // Writes the request straight to the server, with the simulated clock's time, so that the date
    // on the notice can be worked out below.
    Store(world, request, requested);

    player.Restart();
    // The date shown lies 30 days after the request: 30 * 24 h = 2,592,000,000 ms, more than 32
    // bits with a sign can hold.
    player.WaitToSee(LocalDate(requested + std::chrono::milliseconds(30 * 24h).count()));
    Picture(player, "deletion");
    const Vec2 quit = player.PointOf("Quit game");
    // Presses and lifts the finger with one step of the world between them; the game then has a
    // second to end.
    player.FingerDown(0, quit);
    world.Step();
    player.FingerUp(0);
    world.RunUntil([&] { return !player.IsRunning(); }, 1s);

    player.Launch();
    player.WaitToTap("Play as guest");
    player.Tap("Play as guest");
    // Quitting decides nothing: the request still stands, and the same choice comes up at the next
    // sign-in.
    player.WaitToTap("Keep my account");
    player.Tap("Keep my account");
    WaitForMenu(world, player);
    EXPECT_FALSE(Stored(world, request).Exists());
}

TEST_F(SignInJourney, ADisabledGuestIsToldSo) {
    // Without the automatic sign-in the next launch stops at the start screen, so the refusal
    // answers the guest's own tap.
    world.Operate({"config", "AutoLogin", "false"});
    Player& player = world.PlayerInMenu("wolf");
    // Quits before the account is disabled, so that it is a new sign-in that gets refused and not
    // a running session that ends.
    player.Quit();
    world.Operate({"disable", "wolf"});
    player.Launch();
    player.WaitToTap("Play as guest");
    player.Tap("Play as guest");
    player.WaitToSee("This account has been disabled");
    Picture(player, "disabled");
    player.Tap("OK");
    player.WaitToTap("Play as guest");
}

}  // namespace
}  // namespace Testing
