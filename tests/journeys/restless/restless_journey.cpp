/// Lets players press anything at any moment, on a link that comes and goes, to find orders of events that nobody would
/// think of testing. MORVASK_SEED plays other runs than the usual ones, at any pace and on any link, and
/// MORVASK_VERBOSE=1 tells each tap.
#include <deque>
#include <map>
#include <span>

#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/input/input.h"
#include "engine/scene/scenes.h"
#include "game/match/mode/weighted_draw.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "rules/catalogue.h"
#include "server/host/host.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/playtest.h"
#include "support/playtest/vehicle_steps.h"
#include "support/playtest/watchers/watcher.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GameCore::Interactive;
using Kestrum::Morvask2::GameCore::InteractiveCollider;
using Kestrum::Morvask2::GameManagement::GameController;
using Kestrum::Morvask2::GameManagement::VehicleSpawnManager;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;

// Each limit is well over the longest that the game allows.
constexpr Duration LongestDeadEnd = 90s;
constexpr Duration LongestReload = 5s;
constexpr Duration LongestDeath = 20s;

/// Land vehicles and helicopters of the catalogue, with every kind of seat and gun among them: a remote gun,
/// stretchers, an open turret, a main gun and a howitzer; then door guns and a weapon computer.
constexpr std::array LandVehicles{3, 10, 14, 35, 39};
// Both lists hold positions in the catalogue, but in separate lists of it, so a number here and
// the same number above would mean different vehicles.
constexpr std::array Helicopters{1, 6};

constexpr std::array Keys{Key::W,      Key::A,   Key::S,     Key::D,      Key::C,      Key::R,       Key::F,
                          Key::B,      Key::E,   Key::H,     Key::L,      Key::Q,      Key::M,       Key::G,
                          Key::N,      Key::F1,  Key::F2,    Key::Digit1, Key::Digit2, Key::Digit3,  Key::Digit4,
                          Key::Digit5, Key::Tab, Key::Space, Key::Escape, Key::Enter,  Key::LeftAlt, Key::LeftShift};
// Typed into whatever field has the focus: names of the players themselves, ordinary text, nothing
// at all, blanks, markup and format marks, characters that matter in paths, other scripts, and a
// word too long for its field.
constexpr std::array Words{
    "wolf",        "hawk",
    "lynx",        "fox@example.org",
    "long enough", "",
    "<b>{0}%s",    "../.#$[]",
    "123456",      "ذئب İı 狼",
    "   ",         "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"};

// A stage with a map makes its players warlike and the menu leaves them curious. Homesick
// overrides both for as long as the player is in a match.
enum class Mood { Curious, Warlike, Homesick };

/// How likely a button is to be tapped. Blind chance would soon sign out and never find the way back, so buttons on the
/// way into a match, or out of one, are likelier.
float AppealOf(std::string_view path, Mood mood) {
    // The results are weights, not probabilities. With "Deploy" at 40, ten plain buttons at 1 each
    // and the choice to wait at 1, "Deploy" is drawn 40 times in 51.
    constexpr std::array ToBattle{"authGuest", "authAccept", "authContinue", "creationConfirm",
                                  "play",      "findMatch",  "Deploy",       "Prompt"};
    constexpr std::array Home{"Options", "leaveOperation", "Confirm"};
    constexpr std::array Onward{
        "browseRooms",    "createRoom",  "createOperation", "startGame",  "Confirm",        "Join",
        "Close",          "Back",        "equipment",       "Weapon Tab", "customize",      "clan",
        "Commander seat", "Gunner seat", "Stretcher",       "Gun sight",  "Weapon computer"};
    constexpr std::array Away{"signOut", "deleteAccount", "leaveOperation",
                              "Region",  "region Button", "authLanguageAndRegion"};
    // The last part of the path. Without a slash, rfind gives npos, and adding 1 wraps it to 0, so
    // the whole path is the name.
    const std::string_view name = path.substr(path.rfind('/') + 1);
    // Judged by the window and not by the name, because a tap in there would end the search before
    // a match is found.
    const bool endsSearch = path.find("/Searching window/") != std::string_view::npos;
    // Has to come first: "leaveOperation" is in Away as well and would get 0.05 below. For a
    // homesick player it is worth 100.
    if (mood == Mood::Homesick && std::ranges::count(Home, name) > 0) {
        return 100;
    }
    if (endsSearch || std::ranges::count(Away, name) > 0) {
        return 0.05f;
    }
    if (std::ranges::count(ToBattle, name) > 0) {
        return mood == Mood::Warlike ? 40 : 4;
    }
    return std::ranges::count(Onward, name) > 0 ? 4 : 1;
}

/// How often each button was tapped, by its path, and in how many frames each kind of seat was taken.
using Diary = std::map<std::string, int>;

// Names the soldier's place for the diary. The seat must belong to a vehicle. The order of the
// questions decides: a gun at the seat comes before everything else, and only a seat without gun,
// controls or command is that of a patient or passenger. The words have to match those in
// OperationSights, or the seat would count as missed.
std::string KindOf(const SoldierSeat& seat) {
    // In the order of the values of System(), which is used as the index. A value beyond these
    // four makes at() throw.
    constexpr std::array Gunners{"a remote gunner", "an open gunner", "a tank gunner", "a howitzer gunner"};
    const VehicleBehaviour& vehicle = *seat.CurrentVehicleBehaviour();
    if (const auto gun = seat.CurrentVehicleWeapon()) {
        return Gunners.at(static_cast<std::size_t>(gun->System()));
    }
    // The seat beside the pilot has a weapon of its own. The player is its operator while that
    // weapon is active, and a co-pilot otherwise.
    if (seat.CopilotWeapon()) {
        return seat.ActiveCopilotWeapon() ? "a weapon operator" : "a co-pilot";
    }
    if (seat.IsDriver()) {
        return vehicle.vehicleAbilities->IsHelicopter() ? "a pilot" : "a driver";
    }
    if (seat.CommandedWeapon()) {
        return seat.ViewedWeapon() ? "a sighting commander" : "a commander";
    }
    return vehicle.IsStretcher(seat.CurrentSeatNumber()) ? "a patient" : "a passenger";
}

// Parts of the entries that a diary should hold in the end.
constexpr std::array MenuSights{"Equipment/Soldier/",     "Equipment/Weapon/",  "Equipment/Vehicle/",
                                "Equipment/Helicopter/",  "Store/Stack/Cards/", "Store/Stack/Featured/",
                                "Panels/Product/",        "Windows/Advert/",    "Panels/Clan/",
                                "Clan/Stack/Stack/Tabs/", "Panels/Inbox/",      "Chat/Chat window/"};
// Looked for as parts of the diary's keys. The leading words keep them apart: "Seat of a pilot" is
// not found within "Seat of a co-pilot".
constexpr std::array OperationSights{"HUD/Vehicle spawner/",
                                     "HUD/Vehicle manager/",
                                     "Seat of a driver",
                                     "Seat of a passenger",
                                     "Seat of a patient",
                                     "Seat of a remote gunner",
                                     "Seat of an open gunner",
                                     "Seat of a tank gunner",
                                     "Seat of a howitzer gunner",
                                     "Seat of a commander",
                                     "Seat of a sighting commander",
                                     "Seat of a pilot",
                                     "Seat of a co-pilot",
                                     "Seat of a weapon operator"};

/// Checks that the diary has at least a third of these. Chance misses some in each run, but a screen that cannot be
/// reached hides nearly all.
void ExpectMostOf(std::span<const char* const> sights, const Diary& diary) {
    std::vector<std::string> missed;
    for (const char* sight : sights) {
        const auto tells = [&](const auto& entry) { return entry.first.find(sight) != std::string::npos; };
        if (std::ranges::none_of(diary, tells)) {
            missed.emplace_back(sight);
        }
    }
    fmt::print("Missed {} of {} sights: {}\n", missed.size(), sights.size(), fmt::join(missed, ", "));
    // The division rounds down. Of the 12 menu sights 8 may be missed, so 4 must be seen; of the
    // 14 in an operation 9 may be missed, so 5 must be seen.
    EXPECT_LE(missed.size(), sights.size() * 2 / 3);
}

/// Acts for one player in each frame. It never waits for anything.
class Fidget {
public:
    // Draws a seed of its own from the world, so each player has separate dice. The diary is
    // shared by all players, and the world, the player and the diary have to outlive this object.
    Fidget(Playtest& world, Player& player, bool longsForBattle, Diary& diary)
        : world(world), player(player), longsForBattle(longsForBattle), diary(diary), dice(world.NextSeed()) {}

    // One frame's worth of whims. Each is drawn separately, so several may fall in the same frame.
    // Fingers are lifted before new taps, which makes a tap last from one frame to the next, and
    // killing the game comes last because the steps above need it running.
    void Act() {
        // A game that was killed starts again on its next turn. It knows of no fingers from
        // before, so the notes on them are cleared, or a finger would be lifted that was never put
        // down.
        if (!player.IsRunning()) {
            player.Launch();
            fingersDown = {};
            return;
        }
        NoteSeat();
        LiftFingers();
        TroubleTheLink();
        if (OnceIn(0.5s)) {
            TapSomething();
        }
        if (OnceIn(2s)) {
            Swipe();
        }
        if (OnceIn(2s)) {
            WorkKeysAndMouse();
        }
        if (Controls().IsTyping() && OnceIn(0.2s)) {
            // Either one of the odd words or a number from 100 to 999, which suits fields that
            // expect an amount or a code.
            Controls().FeedText(dice.Chance(0.5f) ? dice.Pick(Words) : std::to_string(dice.Int(100, 1000)));
        }
        if (OnceIn(7s)) {
            DropWhereThingsHappen();
        }
        if (OnceIn(5s)) {
            ChangeVehicle();
        }
        if (OnceIn(240s)) {
            isHomesick = true;
        }
        if (OnceIn(900s)) {
            player.Kill();
        }
    }

    /// Ends the test if the game has come to a state that it does not leave.
    void CheckNotTrapped() {
        const Duration now = world.clock.Now();
        // The flag is read and cleared first, even while the link is cut, so an old change is not
        // counted later. Time without a link does not count as a dead end, because waiting is all
        // the player can do then.
        const bool isUnchanged = !std::exchange(choiceHasChanged, false) && !world.network.IsCut(player.Name());
        ASSERT_LT(deadEnd.Note(isUnchanged, now), LongestDeadEnd) << Whereabouts();

        const Ref<PlayerBehaviour> soldier = Soldier();
        ASSERT_LT(reload.Note(soldier && soldier->IsReloading(), now), LongestReload) << Whereabouts();
        ASSERT_LT(death.Note(soldier && !soldier->IsAlive(), now), LongestDeath) << Whereabouts();
    }

private:
    std::string Whereabouts() const {
        return fmt::format("{} in {} sees: {}", player.Name(), player.GetApp().GetScenes().ActiveName(),
                           fmt::join(player.VisibleTexts(), " | "));
    }

    // Null when the game is not running or has no local soldier, which the other methods take as
    // not being in a match. The controller is asked for from inside the player's app, because
    // several players run side by side in this process.
    Ref<PlayerBehaviour> Soldier() const {
        if (!player.IsRunning()) {
            return nullptr;
        }
        return player.Inside([] {
            const Ref<GameController> game = GameController::Instance();
            return game ? game->LocalPlayerBehaviour() : nullptr;
        });
    }

    void NoteSeat() {
        const Ref<PlayerBehaviour> soldier = Soldier();
        if (soldier && soldier->InVehicle()) {
            ++diary["Seat of " + player.Inside([&] { return KindOf(SoldierSeat::Of(*soldier)); })];
        }
    }

    /// Puts the soldier near enemies, a vehicle or a place to call one, because chance would never lead him there.
    void DropWhereThingsHappen() {
        const Ref<PlayerBehaviour> soldier = Soldier();
        if (!soldier || !soldier->IsAlive() || soldier->InVehicle()) {
            return;
        }
        std::vector<Vec3> places;
        for (const EnemyRef& enemy : EnemiesOf(player)) {
            places.push_back(PositionOf(enemy));
        }
        std::vector<Vec3> rides;
        for (const Ref<VehicleBehaviour>& vehicle : player.FindAll<VehicleBehaviour>()) {
            // Where the driver would get out, which is a place for a soldier beside the vehicle
            // and not within it.
            rides.push_back(player.Inside([&] { return vehicle->GetExitPosition(SoldierSeat::Driver).position; }));
        }
        for (const Ref<InteractiveCollider>& zone : player.FindAll<InteractiveCollider>()) {
            // While no ride is listed, a place to call one is taken for certain. After that each
            // further one has a chance of one in five, so that existing vehicles are preferred.
            if (zone->_interactive == Interactive::vehicleSpawner && (rides.empty() || dice.Chance(0.2f))) {
                rides.push_back(zone->GetEntity().Position());
            }
        }
        // Rides replace the enemies and are not mixed with them. With both at hand it is seven
        // times in ten a ride, however many enemies there are; with neither, the soldier stays
        // where he is.
        if (!rides.empty() && (places.empty() || dice.Chance(0.7f))) {
            places = rides;
        }
        if (!places.empty()) {
            // Slightly above the spot, so that he lands on the ground instead of starting in it.
            const Vec3 place = dice.Pick(places) + Axis::Up * 0.2f;
            player.Inside([&] { soldier->SetPosition(place); });
        }
    }

    /// Calls a vehicle, and now and then sends it away for the next one.
    void ChangeVehicle() {
        // Vehicles can be ordered just in a match, and on a map that has a spawn manager.
        if (!Soldier() || !player.Find<VehicleSpawnManager>()) {
            return;
        }
        if (const Ref<VehicleBehaviour> own = OwnVehicleOf(player)) {
            // Asked about every 5 seconds, this sends a vehicle back after some 33 seconds on
            // average (5 / 0.15), which leaves time to try its seats. The next one is ordered on a
            // later turn.
            if (dice.Chance(0.15f)) {
                player.Inside([&] { own->OnReturnVehicleRequest(own->owner); });
            }
            return;
        }
        // The count is in the shared diary, so the players work through one list together instead
        // of each starting with the first vehicle. It has 5 + 2 = 7 turns: 0 to 4 are land
        // vehicles, turn 6 is Helicopters[6 - 5], and the eighth call begins again at 0.
        const std::size_t turn = diary["Vehicles called"]++ % (LandVehicles.size() + Helicopters.size());
        const ItemManagement& catalogue = ItemManagement::Get();
        OrderVehicle(player, turn < LandVehicles.size()
                                 ? catalogue.landVehicles.at(LandVehicles.at(turn))
                                 : catalogue.helicopters.at(Helicopters.at(turn - LandVehicles.size())));
    }

    /// A player stays homesick until he is out of the match.
    Mood CurrentMood() {
        // Being without a soldier clears the wish for good, so one that arises in the menu is
        // dropped and does not wait for the next match.
        isHomesick = isHomesick && Soldier();
        return isHomesick ? Mood::Homesick : longsForBattle ? Mood::Warlike : Mood::Curious;
    }

    // Happens on average once per interval, at random moments. The chance in a frame is its share
    // of the interval: at 30 frames per second and 0.5 s it is 1/15. A stage at 60 frames halves
    // the chance and doubles the draws, so players are equally busy at any pace.
    bool OnceIn(std::chrono::duration<double> interval) { return dice.Double() < world.frameTime / interval; }
    Input& Controls() const { return player.GetApp().Shared<Input>(); }
    Vec2 Anywhere() { return Vec2(dice.Float(), dice.Float()) * Vec2(player.GetDisplay().Size()); }

    // Finger 0 taps and finger 1 swipes, so both can be down at once. A tap ends in the next
    // frame, while a swipe is held for about a second on average.
    void LiftFingers() {
        if (std::exchange(fingersDown.tapping, false)) {
            player.FingerUp(0);
        }
        if (fingersDown.swiping && OnceIn(1s)) {
            player.FingerUp(1);
            fingersDown.swiping = false;
        }
    }

    // Draws one of the buttons that can be tapped now, or none, by appeal and by how often this
    // player has tapped it before.
    void TapSomething() {
        const std::vector<Player::Tappable> choice = player.Tappables();
        std::vector<std::string> paths;
        std::vector<float> appeals;
        for (const Player::Tappable& tappable : choice) {
            paths.push_back(tappable.path);
            // Buttons that were tapped less often are more tempting.
            const auto known = taps.find(tappable.path);
            // The square root lets the appeal fade slowly. "Deploy" at 40 is down to 10 after 15
            // taps, since 40 / sqrt(16) = 10, and still well ahead of a new plain button at 1.
            appeals.push_back(AppealOf(tappable.path, CurrentMood()) /
                              std::sqrt(1.0f + (known == taps.end() ? 0 : known->second)));
        }
        // Compared before the way out for an empty list, so that a screen without any button is
        // noticed as a dead end too. The order of the paths counts as well as their names.
        choiceHasChanged |= std::exchange(lastChoice, paths) != paths;
        if (choice.empty()) {
            return;
        }
        // Goes in after all the buttons, so its index equals choice.size(), which is how the draw
        // is recognised below.
        appeals.push_back(1);  // to wait
        const std::size_t drawn = Kestrum::Morvask2::PickWeighted(appeals, dice.Double());
        if (drawn == choice.size()) {
            return;
        }
        const Player::Tappable& chosen = choice[drawn];
        Log::Info("{} taps {}", player.Name(), chosen.path);
        ++taps[chosen.path];
        ++diary[chosen.path];
        // Looks over the screen as it is before the tap can change it, so the texts are checked on
        // the screens that chance leads to.
        player.ScreenUser::CheckOverflows();
        player.FingerDown(0, chosen.point);
        fingersDown.tapping = true;
    }

    // The first call puts the finger down and later ones move it, until LiftFingers takes it away.
    // The point is drawn anew, so the finger jumps across the screen.
    void Swipe() {
        if (std::exchange(fingersDown.swiping, true)) {
            player.FingerMove(1, Anywhere());
        } else {
            player.FingerDown(1, Anywhere());
        }
    }

    void WorkKeysAndMouse() {
        const Key key = dice.Pick(Keys);
        player.KeyDown(key);
        // In three cases of ten the key released is drawn anew and is mostly another one. The
        // pressed key then stays down until chance releases it, as when a player holds several at
        // once.
        player.KeyUp(dice.Chance(0.7f) ? key : dice.Pick(Keys));
        if (Controls().IsPointerLocked()) {
            Controls().FeedMouseMove({}, dice.InsideCircle() * 300.0f);
            // Pressing and releasing are drawn apart from each other, so a button may stay down
            // over many frames or be released without having been pressed.
            Controls().FeedMouseButton(dice.Chance(0.7f) ? MouseButton::Left : MouseButton::Right, dice.Chance(0.5f));
        }
    }

    // Cuts last 10 seconds on average and come some 200 seconds apart, so a player is offline for
    // roughly one twentieth of the time. A cut belongs to the name, not to the running game, and
    // outlasts a restart.
    void TroubleTheLink() {
        if (!world.network.IsCut(player.Name())) {
            if (OnceIn(200s)) {
                Log::Info("{} is cut off", player.Name());
                world.network.Cut(player.Name());
            }
        } else if (OnceIn(10s)) {
            Log::Info("{} is back", player.Name());
            world.network.Restore(player.Name());
        }
    }

    Playtest& world;
    Player& player;
    bool longsForBattle;
    Diary& diary;
    // Kept apart from the shared diary, so that a button stays tempting for this player although
    // the others have tapped it often.
    Diary taps;  ///< This player's.
    Random dice;
    struct {
        bool tapping = false;
        bool swiping = false;
    } fingersDown;
    bool isHomesick = false;
    std::vector<std::string> lastChoice;
    bool choiceHasChanged = false;
    Spell deadEnd;
    Spell reload;
    Spell death;
};

/// Now and then the cloud, the relay or the chat alone is out of reach.
class Outages {
public:
    // Has dice of its own, like each player.
    explicit Outages(Playtest& world) : world(world), dice(world.NextSeed()) {}

    void Act() {
        const auto isDue = [this](std::chrono::duration<double> interval) {
            return dice.Double() < world.frameTime / interval;
        };
        if (isRunning && isDue(100s)) {
            constexpr std::array Stops{&Server::Host::StopCloud, &Server::Host::StopRelay, &Server::Host::StopChat};
            constexpr std::array Names{"cloud", "relay", "chat"};
            // The upper bound is excluded, so this is 0, 1 or 2. Both arrays are read with it and
            // need the same order.
            const int service = dice.Int(0, std::ssize(Stops));
            Log::Info("The {} is out of reach", Names[service]);
            (world.Servers().*Stops[service])();
            // One flag stands for all three services, so a second one cannot fail until the first
            // is back.
            isRunning = false;
        } else if (!isRunning && isDue(15s)) {
            Log::Info("All servers are back");
            ASSERT_TRUE(world.Servers().Start());
            isRunning = true;
        }
    }

private:
    Playtest& world;
    Random dice;
    bool isRunning = true;
};

struct Stage {
    std::string map;  ///< On which everyone starts; empty for the menu.
    int framesPerSecond = 30;
    std::chrono::milliseconds roundTrip{0};
};

/// Each stage has a pace and a link of its own, unless MORVASK_SEED sets them.
class RestlessJourney : public testing::TestWithParam<Stage> {};

TEST_P(RestlessJourney, NothingBreaksAndNobodyIsTrapped) {
    const auto& [map, framesPerSecond, roundTrip] = GetParam();
    Playtest world(RunSetting::Asked({.framesPerSecond = framesPerSecond, .roundTrip = roundTrip}));
    std::vector<Player*> players;
    for (const std::string name : {"wolf", "hawk", "lynx"}) {
        // The hawk plays with keys and mouse and the others with touch controls, so both kinds of
        // input are in each run.
        players.push_back(&world.PlayerInMenu(name, {.touchControls = name != "hawk"}));
        // Enough of everything for cards, purchases and levels, so that the screens behind them
        // are not closed to the players for want of money.
        world.Operate({"grant", name, "cards", "100"});
        world.Operate({"grant", name, "soft", "20000"});
        world.Operate({"grant", name, "premium", "1000"});
        world.Operate({"grant", name, "experience", "20000"});
        world.Operate({"mail", name, "0"});
        if (!map.empty()) {
            QuickPlay(world, *players.back(), map);
        }
    }
    // The lynx stays outside, so that the clan screens are seen both by members and by someone
    // without a clan.
    StoreClan(world, "wolves", {players[0], players[1]});
    // Set after the players have reached the menu or the match, because the steps that lead there
    // expect each tap to work.
    world.network.SetConditions({.jitter = 80ms, .loss = 0.03});
    Diary diary;
    // A deque does not move its elements as it grows, which suits objects that hold references and
    // cannot be assigned.
    std::deque<Fidget> fidgets;
    for (Player* player : players) {
        fidgets.emplace_back(world, *player, !map.empty(), diary);
    }

    Outages outages(world);
    // Ten minutes of the world's time. The number of frames depends on the stage: 12,000 at 20
    // frames per second and 36,000 at 60.
    for (const Duration end = world.clock.Now() + 600s; world.clock.Now() < end; world.Step()) {
        // Servers fail in the menu stage alone. In the stages with a map, the players' own links
        // are the ones that come and go.
        if (map.empty()) {
            outages.Act();
        }
        for (Fidget& fidget : fidgets) {
            fidget.Act();
            // Without this wrapper a failed check would end CheckNotTrapped but not the test, and
            // the run would go on to its end.
            ASSERT_NO_FATAL_FAILURE(fidget.CheckNotTrapped());
        }
    }
    if (map.empty()) {
        ExpectMostOf(MenuSights, diary);
    } else if (map == "Marusha") {
        ExpectMostOf(OperationSights, diary);
    }
}

INSTANTIATE_TEST_SUITE_P(, RestlessJourney,
                         testing::Values(Stage{"", 30, 240ms}, Stage{"Marusha", 20, 40ms},
                                         Stage{"Karst Depot", 60, 800ms}),
                         [](const auto& info) {
                             // GoogleTest allows letters, digits and underscores in a test's name,
                             // and no empty one. So the menu gets a word of its own and "Karst
                             // Depot" becomes "Karst"; without a space, find gives npos and substr
                             // keeps the whole of "Marusha".
                             const std::string& map = info.param.map;
                             return map.empty() ? "Menu" : map.substr(0, map.find(' '));
                         });

}  // namespace
}  // namespace Testing
