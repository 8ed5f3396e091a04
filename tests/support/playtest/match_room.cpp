/*
 * Takes players from the menu into a match by asking the relay for the room directly. The first
 * player creates the room and loads its scene, and the rest join by its name. Entering has two
 * stages: Join ends when everyone is in the room, and WaitForMatch when the scene is loaded and
 * all soldiers are ready. Relay, UserData and the managers belong to the current game, so they are
 * reached through Player::Inside.
 */
#include "support/playtest/match_room.h"

#include <algorithm>

#include "game/base/framework/events.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"
#include "rules/room_keys.h"
#include "support/playtest/either_hand.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Rules::RoomKeys;
using Kestrum::Morvask2::UserData;
using Kestrum::Morvask2::GameManagement::GameController;
using Kestrum::Morvask2::GameManagement::MainManager;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::UI::LoadingSceneManager;
using Online::Relay;

constexpr std::uint8_t TwentyMinutes = 1;

// Brings int and bool settings to the one-byte type that these properties are stored as. Values
// above 255 would wrap.
std::uint8_t Byte(int value) {
    return static_cast<std::uint8_t>(value);
}

// Map 3 gives mode 1, and the operations 0 to 2 give mode 0.
int ModeOf(const MatchSettings& settings) {
    return settings.map == DeathmatchMap ? 1 : 0;
}

// Lists every property first and then copies all but withoutKey, so that a test can see how the
// game copes with a room that lacks one. A quick room carries the public lobby's name as its
// creator in place of the username.
Online::RelayTable PropertiesOf(const MatchSettings& settings, const UserData& creator) {
    const Online::RelayTable all{{CREATOR, settings.isQuickRoom ? std::string(PUBLIC_LOBBY) : creator.GetUsername()},
                                 {CREATOR_USERID, creator.GetUserId()},
                                 {GAME_MODE, Byte(ModeOf(settings))},
                                 {GAME_MAP, Byte(settings.map)},
                                 {VOICE_SUPPORT, Byte(settings.voice)},
                                 {ROOM_DESCRIPTION, creator.GetUsername()},
                                 {ROOM_STATUS, Byte(0)},
                                 {ROOM_VISIBILTY, Byte(2)},
                                 {GAME_SETUP, Byte(0)},
                                 {ROOM_CREATE_TIME, 0.0},
                                 {DAY_LENGTH, TwentyMinutes},
                                 {GAME_START_TIME, settings.startTime},
                                 {TIME_PROGRESS, Byte(settings.timeProgress)},
                                 {FRIENDLY_FIRE, Byte(settings.friendlyFire)},
                                 {WEATHER, Byte(settings.changingWeather)},
                                 {GAME_START_WEATHER, settings.startWeather},
                                 {SANDBOX_TASKS, settings.tasks},
                                 {NEXT_TASK_COUNTER, 0}};
    Online::RelayTable properties;
    for (const auto& [key, value] : all.Entries()) {
        if (key != settings.withoutKey) {
            properties.Set(key, value);
        }
    }
    return properties;
}

/// Leaves the menu as quick play does.
void LeaveMenu(const MatchSettings& settings) {
    // Set before the event is raised, so that whatever handles the closing menu already finds the
    // flag.
    MainManager::Instance()->quickMatchJoin = true;
    Kestrum::Events::Get().MainMenuClosed.Call();
    LoadingSceneManager::Instance()->LoadLevelInGame(settings.map, ModeOf(settings));
}

void WaitForRoom(Playtest& world, Player& player) {
    world.RunUntil([&] { return player.Inside([] { return Relay().InRoom(); }); });
}

}  // namespace

// The name is a six-digit number drawn from the world's next seed.
MatchRoom::MatchRoom(Playtest& world, MatchSettings settings)
    : world(world), settings(std::move(settings)), name(std::to_string(Random(world.NextSeed()).Int(100000, 999999))) {}

Player& MatchRoom::Enter(std::string playerName, const PlayerSetup& setup) {
    Player& player = world.PlayerInMenu(std::move(playerName), setup);
    EnterTogether({&player});
    return player;
}

// Everyone joins before the first wait for the match, because WaitForMatch looks at all players in
// the room.
void MatchRoom::EnterTogether(const std::vector<Player*>& players) {
    Join(players);
    for (Player* player : players) {
        WaitForMatch(world, *player);
    }
}

void MatchRoom::Join(const std::vector<Player*>& players) {
    for (Player* player : players) {
        player->Inside([&] { LeaveMenu(settings); });
        // The flag outlasts the call: only the first player ever to come here creates the room,
        // and players of later calls join it.
        if (std::exchange(exists, true)) {
            player->Inside([&] { Relay().JoinRoom(name); });
        } else {
            Create(*player);
        }
    }
    // Waiting in a loop of its own lets the requests to join overlap instead of running one after
    // another.
    for (Player* player : players) {
        WaitForRoom(world, *player);
    }
}

// Runs inside the master's game, since the properties take their username and id from its
// UserData. It returns only once the room exists, so the next player can join by name.
void MatchRoom::Create(Player& master) {
    master.Inside([&] {
        Relay().CreateRoom({.name = name,
                            .maxPlayers = settings.size,
                            .properties = PropertiesOf(settings, *UserData::Instance()),
                            .lobby = std::string(PRIVATE_LOBBY)});
    });
    WaitForRoom(world, master);
    // The scene is named by the prefix and the map's number, so map 3 ends in "3". WaitForMatch
    // looks for the same prefix.
    master.Inside([&] { Relay().LoadRoomScene(std::string(Online::MatchScenePrefix) + std::to_string(settings.map)); });
}

// The room and both players depend on world, which must therefore stay the first member. Wolf
// comes first in the list and so becomes the master.
TwoPlayers::TwoPlayers(MatchSettings settings, const PlayerSetup& hawksSetup)
    : room(world, std::move(settings)), wolf(world.PlayerInMenu("wolf")), hawk(world.PlayerInMenu("hawk", hawksSetup)) {
    room.EnterTogether({&wolf, &hawk});
}

void WaitForMatch(Playtest& world, Player& player) {
    const auto isReady = [] {
        // The scene is checked first because the code below uses the GameController without
        // testing for null.
        if (!App::Current().GetScenes().ActiveName().starts_with(Online::MatchScenePrefix) ||
            LoadingSceneManager::Instance()->LoadiginScreenActive()) {
            return false;
        }
        // Covers everyone in the room, so one soldier whose data is still on its way holds up the
        // wait.
        return std::ranges::all_of(Relay().Players(), [](const Online::PlayerRef& member) {
            const Ref<PlayerBehaviour> soldier = GameController::Instance()->GetPlayerBehaviourWithPlayer(member);
            return soldier && soldier->DataReciveComplate;
        });
    };
    world.RunUntil([&] { return player.Inside(isReady); }, 60s);
}

void Deploy(Player& player) {
    player.WaitToTap("Deploy");
    // PointAt is used because it also works while the pointer is locked to the view.
    PointAt(player, "Deploy");
}

// The user id is read in the owner's game and looked up in the viewer's, as it is the same in both
// while the soldier objects differ. Without a running match the result is empty.
Ref<PlayerBehaviour> SoldierOf(Player& owner, Player& viewer) {
    const std::string userId = owner.Inside([] { return UserData::Instance()->GetUserId(); });
    return viewer.Inside([&] {
        const Ref<GameController> match = GameController::Instance();
        return match ? match->GetPlayerBehaviourWithUserID(userId) : nullptr;
    });
}

Ref<PlayerBehaviour> SoldierOf(Player& player) {
    return SoldierOf(player, player);
}

}  // namespace Testing
