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
#include "game/match/weighted_draw.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/playtest.h"

namespace Testing {
namespace {

using namespace Engine;

/// Longer than any wait of the game's for a server.
constexpr Duration LongestDeadEnd = 90s;

constexpr std::array Keys{Key::W,   Key::A,     Key::S,      Key::D,     Key::C,       Key::R,        Key::F,
                          Key::M,   Key::G,     Key::N,      Key::F1,    Key::F2,      Key::Digit1,   Key::Digit2,
                          Key::Tab, Key::Space, Key::Escape, Key::Enter, Key::LeftAlt, Key::LeftShift};
constexpr std::array Words{
    "wolf",        "hawk",
    "lynx",        "fox@example.org",
    "long enough", "",
    "<b>{0}%s",    "../.#$[]",
    "123456",      "ذئب İı 狼",
    "   ",         "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"};

/// Blind chance would sign out soon and never find the way back, so it is drawn to what leads towards a match.
float AppealOf(std::string_view path) {
    constexpr std::array Onward{
        "authGuest",  "authAccept",      "authContinue", "creationConfirm", "play", "findMatch", "browseRooms",
        "createRoom", "createOperation", "startGame",    "Confirm",         "Join", "Deploy",    "Close"};
    constexpr std::array Away{"signOut", "deleteAccount", "leaveOperation"};
    const std::string_view name = path.substr(path.rfind('/') + 1);
    if (std::ranges::count(Away, name) > 0) {
        return 0.1f;
    }
    return std::ranges::count(Onward, name) > 0 || name == "Back" ? 4 : 1;
}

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
        if (OnceIn(900s)) {
            player.Kill();
        }
    }

    Duration TimeInDeadEnd() const { return world.clock.Now() - lastChange; }
    std::string Whereabouts() const {
        return fmt::format("{} in {} sees: {}", player.Name(), player.GetApp().GetScenes().ActiveName(),
                           fmt::join(player.VisibleTexts(), " | "));
    }

private:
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
        if (std::exchange(lastChoice, paths) != paths) {
            lastChange = world.clock.Now();
        }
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
            return;
        }
        lastChange = world.clock.Now();
        if (OnceIn(10s)) {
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
    Duration lastChange = world.clock.Now();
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
        if (!GetParam().empty()) {
            QuickPlay(world, *players.back(), GetParam());
        }
    }
    world.network.SetConditions({.delay = 120ms, .jitter = 80ms, .loss = 0.03});
    std::deque<Fidget> fidgets;
    for (Player* player : players) {
        fidgets.emplace_back(world, *player);
    }

    for (const Duration end = world.clock.Now() + 600s; world.clock.Now() < end; world.Step()) {
        for (Fidget& fidget : fidgets) {
            ASSERT_LT(fidget.TimeInDeadEnd(), LongestDeadEnd) << fidget.Whereabouts();
            fidget.Act();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, RestlessJourney, testing::Values("", "Marusha", "Karst Depot"), [](const auto& info) {
    return info.param.empty() ? "Menu" : info.param.substr(0, info.param.find(' '));
});

}  // namespace
}  // namespace Testing
