/// Players who press anything at any moment, on a link that comes and goes: for the orders of events that nobody would
/// think of writing down. MORVASK_SEED=N plays another run than the usual ones, and MORVASK_VERBOSE=1 tells each tap.
#include <cstdlib>
#include <deque>

#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/input/input.h"
#include "engine/scene/scenes.h"
#include "game/match/mode/weighted_draw.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "support/playtest/clan_steps.h"
#include "support/playtest/enemy_steps.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/playtest.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GameCore::Interactive;
using Kestrum::Morvask2::GameCore::InteractiveCollider;
using Kestrum::Morvask2::GameManagement::GameController;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;

// Each is well over the longest that the game means it to last.
constexpr Duration LongestDeadEnd = 90s;
constexpr Duration LongestReload = 5s;
constexpr Duration LongestDeath = 20s;

constexpr std::array Keys{Key::W,      Key::A,     Key::S,       Key::D,        Key::C,      Key::R,   Key::F,
                          Key::B,      Key::E,     Key::H,       Key::L,        Key::Q,      Key::M,   Key::G,
                          Key::N,      Key::F1,    Key::F2,      Key::Digit1,   Key::Digit2, Key::Tab, Key::Space,
                          Key::Escape, Key::Enter, Key::LeftAlt, Key::LeftShift};
constexpr std::array Words{
    "wolf",        "hawk",
    "lynx",        "fox@example.org",
    "long enough", "",
    "<b>{0}%s",    "../.#$[]",
    "123456",      "ذئب İı 狼",
    "   ",         "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"};

/// Blind chance would sign out soon and never find the way back, so it is drawn to what leads towards a match.
float AppealOf(std::string_view path) {
    constexpr std::array Onward{"authGuest",  "authAccept",  "authContinue", "creationConfirm", "play",
                                "findMatch",  "browseRooms", "createRoom",   "createOperation", "startGame",
                                "Confirm",    "Join",        "Deploy",       "Close",           "equipment",
                                "Weapon Tab", "customize",   "clan"};
    constexpr std::array Away{"signOut", "deleteAccount", "leaveOperation"};
    const std::string_view name = path.substr(path.rfind('/') + 1);
    if (std::ranges::count(Away, name) > 0) {
        return 0.1f;
    }
    return std::ranges::count(Onward, name) > 0 || name == "Back" ? 4 : 1;
}

/// Tells for how long something has been so without a break.
class Spell {
public:
    Duration Note(bool isSo, Duration now) {
        if (!isSo || !since) {
            since = now;
        }
        return now - *since;
    }

private:
    std::optional<Duration> since;
};

/// Acts for one player in each frame. It never waits for anything.
class Fidget {
public:
    Fidget(Playtest& world, Player& player) : world(world), player(player), dice(world.NextSeed()) {}

    void Act() {
        if (!player.IsRunning()) {
            player.Launch();
            fingersDown = {};
            return;
        }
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
            Controls().FeedText(dice.Chance(0.5f) ? dice.Pick(Words) : std::to_string(dice.Int(100, 1000)));
        }
        if (OnceIn(15s)) {
            DropWhereThingsHappen();
        }
        if (OnceIn(900s)) {
            player.Kill();
        }
    }

    /// Ends the test if the game has come to a state that it does not leave.
    void CheckNotTrapped() {
        const Duration now = world.clock.Now();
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

    Ref<PlayerBehaviour> Soldier() const {
        if (!player.IsRunning()) {
            return nullptr;
        }
        return player.Inside([] {
            const Ref<GameController> game = GameController::Instance();
            return game ? game->LocalPlayerBehaviour() : nullptr;
        });
    }

    /// It would never find the way to the enemies, to a vehicle, or to where one is called.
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
        for (const Ref<InteractiveCollider>& zone : player.FindAll<InteractiveCollider>()) {
            if (zone->_interactive == Interactive::vehicleSpawner) {
                rides.push_back(zone->GetEntity().Position());
            }
        }
        for (const Ref<VehicleBehaviour>& vehicle : player.FindAll<VehicleBehaviour>()) {
            rides.push_back(vehicle->seats.exitPosition.front()->Position());
        }
        if (!rides.empty() && (places.empty() || dice.Chance(0.5f))) {
            places = rides;
        }
        if (!places.empty()) {
            const Vec3 place = dice.Pick(places) + Axis::Up * 0.2f;
            player.Inside([&] { soldier->SetPosition(place); });
        }
    }

    bool OnceIn(std::chrono::duration<double> interval) { return dice.Double() < world.frameTime / interval; }
    Input& Controls() const { return player.GetApp().Shared<Input>(); }
    Vec2 Anywhere() { return Vec2(dice.Float(), dice.Float()) * Vec2(player.GetDisplay().Size()); }

    void LiftFingers() {
        if (std::exchange(fingersDown.tapping, false)) {
            player.FingerUp(0);
        }
        if (fingersDown.swiping && OnceIn(1s)) {
            player.FingerUp(1);
            fingersDown.swiping = false;
        }
    }

    void TapSomething() {
        const std::vector<Player::Tappable> choice = player.Tappables();
        std::vector<std::string> paths;
        std::vector<float> appeals;
        for (const Player::Tappable& tappable : choice) {
            paths.push_back(tappable.path);
            appeals.push_back(AppealOf(tappable.path));
        }
        choiceHasChanged |= std::exchange(lastChoice, paths) != paths;
        if (choice.empty()) {
            return;
        }
        const Player::Tappable& chosen = choice[Kestrum::Morvask2::DrawByChance(appeals, dice.Double())];
        Log::Info("{} taps {}", player.Name(), chosen.path);
        player.ScreenUser::CheckOverflows();
        player.FingerDown(0, chosen.point);
        fingersDown.tapping = true;
    }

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
        player.KeyUp(dice.Chance(0.7f) ? key : dice.Pick(Keys));
        if (Controls().IsPointerLocked()) {
            Controls().FeedMouseMove({}, dice.InsideCircle() * 300.0f);
            Controls().FeedMouseButton(dice.Chance(0.7f) ? MouseButton::Left : MouseButton::Right, dice.Chance(0.5f));
        }
    }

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
    Random dice;
    struct {
        bool tapping = false;
        bool swiping = false;
    } fingersDown;
    std::vector<std::string> lastChoice;
    bool choiceHasChanged = false;
    Spell deadEnd;
    Spell reload;
    Spell death;
};

std::uint64_t Seed() {
    const char* asked = std::getenv("MORVASK_SEED");
    return asked ? ParseInt(asked).value_or(1) : 1;
}

/// The parameter is the map on which everyone starts, or none for the menu.
class RestlessJourney : public testing::TestWithParam<std::string> {};

TEST_P(RestlessJourney, NothingBreaksAndNobodyIsTrapped) {
    Playtest world(Seed());
    std::vector<Player*> players;
    for (const std::string name : {"wolf", "hawk", "lynx"}) {
        players.push_back(&world.PlayerInMenu(name, {.touchControls = name != "hawk"}));
        world.Operate({"grant", name, "cards", "100"});
        world.Operate({"grant", name, "soft", "20000"});
        if (!GetParam().empty()) {
            QuickPlay(world, *players.back(), GetParam());
        }
    }
    StoreClan(world, "wolves", {players[0], players[1], players[2]});
    world.network.SetConditions({.delay = 120ms, .jitter = 80ms, .loss = 0.03});
    std::deque<Fidget> fidgets;
    for (Player* player : players) {
        fidgets.emplace_back(world, *player);
    }

    for (const Duration end = world.clock.Now() + 600s; world.clock.Now() < end; world.Step()) {
        for (Fidget& fidget : fidgets) {
            fidget.Act();
            ASSERT_NO_FATAL_FAILURE(fidget.CheckNotTrapped());
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, RestlessJourney, testing::Values("", "Marusha", "Karst Depot"), [](const auto& info) {
    return info.param.empty() ? "Menu" : info.param.substr(0, info.param.find(' '));
});

}  // namespace
}  // namespace Testing
