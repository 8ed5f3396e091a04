/*
 * Converts a co-operative room's settings to and from the relay's property table, reads rooms
 * listed in the lobby, and creates or changes rooms. The table `Options` drives the conversion in
 * both directions, so reading, merging and writing treat the same keys alike. Values from the
 * network pass IsValid before they reach a field. Read accepts only a complete table, while Merge
 * takes whatever valid part it finds.
 */
#include "game/services/rooms/room_settings.h"

#include <algorithm>
#include <array>

#include <fmt/core.h>

#include "engine/core/text.h"
#include "game/base/localization/localization_system.h"
#include "game/services/record/user_data.h"
#include "game/services/rooms/maps_and_modes.h"
#include "online/replication/relay_service.h"
#include "rules/room_keys.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using namespace Rules::RoomKeys;
using Online::Relay;
using Online::RelayTable;

namespace {

constexpr int FirstRoomNumber = 100'000;
constexpr int LastRoomNumber = 999'998;
// The step between two room sizes, used by MaxPlayersOfKey and its inverse KeyOfMaxPlayers.
constexpr int PlayersPerSizeKey = 2;

/// An option that is sent as a byte.
struct Option {
    std::string_view key;
    // A pointer to the member, through which the loops in Merge and ToProperties reach the field
    // of any option.
    int RoomSettings::* field;
    int keyCount;  ///< The number of valid keys. 0 for the map, whose keys are in MapsAndModes.
};

// A new byte option needs a row here to be read, merged and written, and also an entry in NewRoom
// to be part of a new room. The keys run from 0 to `keyCount` - 1.
constexpr std::array Options = std::to_array<Option>({
    {GAME_MAP, &RoomSettings::map, 0},
    {VOICE_SUPPORT, &RoomSettings::voiceSupport, 2},
    {ROOM_VISIBILTY, &RoomSettings::visibility, 3},
    {DAY_LENGTH, &RoomSettings::timeSpeed, 3},
    {GAME_START_TIME, &RoomSettings::startTime, 5},
    {TIME_PROGRESS, &RoomSettings::timeProgress, 2},
    {FRIENDLY_FIRE, &RoomSettings::friendlyFire, 2},
    {WEATHER, &RoomSettings::weather, 2},
    {GAME_START_WEATHER, &RoomSettings::startWeather, 3},
});

// The properties that a room shows in the lobby. NewRoom publishes this list and ListedRoom::Read
// requires all of it, so a key added here hides rooms that do not list it. Only four of the keys
// are settings: the map, the visibility, the voice support and the tasks.
constexpr std::array ListedKeys = {CREATOR,        GAME_MODE,     GAME_MAP,       ROOM_DESCRIPTION, ROOM_STATUS,
                                   ROOM_VISIBILTY, VOICE_SUPPORT, CREATOR_USERID, SANDBOX_TASKS};

bool IsCoopMap(int map) {
    const GameCore::MapsAndModes& table = *GameCore::MapsAndModes::Instance();
    // HasMap has to come first, because GetMapInfoData throws for an id outside the table.
    return table.HasMap(map) && table.GetMapInfoData(map).Offers(GameCore::GameModes::Sandbox);
}

// A property that is missing or not stored as a byte is invalid. With a `keyCount` of 2, the
// values 0 and 1 pass and 2 fails. The map is checked against the table of maps instead and must
// offer the sandbox mode.
bool IsValid(const RelayTable& properties, const Option& option) {
    const auto value = properties.Get<std::uint8_t>(option.key);
    return value && (option.key == GAME_MAP ? IsCoopMap(*value) : *value < option.keyCount);
}

}  // namespace

std::optional<RoomSettings> RoomSettings::Read(const RelayTable& properties) {
    const auto isValid = [&](const Option& option) { return IsValid(properties, option); };
    // One bad or missing option rejects the whole table, so no default value slips in unnoticed.
    // After this check, Merge overwrites every option.
    if (!std::ranges::all_of(Options, isValid) || !properties.Get<std::string>(SANDBOX_TASKS)) {
        return std::nullopt;
    }
    RoomSettings settings;
    settings.Merge(properties);
    return settings;
}

// Takes a partial table, such as a change of a single property. Valid options are stored, and
// missing or invalid ones keep their present value: a table with WEATHER 1 and DAY_LENGTH 3
// changes the weather but not the length of the day.
void RoomSettings::Merge(const RelayTable& changes) {
    for (const Option& option : Options) {
        if (IsValid(changes, option)) {
            this->*option.field = *changes.Get<std::uint8_t>(option.key);
        }
    }
    tasks = changes.GetOr<std::string>(SANDBOX_TASKS, tasks);
}

RelayTable RoomSettings::ToProperties() const {
    RelayTable properties;
    for (const Option& option : Options) {
        // IsValid looks for exactly this type, so an option written as an int would be rejected by
        // the reader.
        properties.Set(option.key, static_cast<std::uint8_t>(this->*option.field));
    }
    properties.Set(SANDBOX_TASKS, tasks);
    return properties;
}

// Turns a lobby entry into a room that can be shown, or returns nothing if it is closed, hidden,
// removed, incomplete or holds an invalid value.
std::optional<ListedRoom> ListedRoom::Read(const Online::RoomListing& listing) {
    const RelayTable& listed = listing.properties;
    const auto isListed = [&](std::string_view key) { return listed.Contains(key); };
    if (!listing.open || !listing.visible || listing.removed || !std::ranges::all_of(ListedKeys, isListed)) {
        return std::nullopt;
    }
    // The lobby lists only some of the settings, but RoomSettings::Read wants all of them. The
    // defaults fill the gaps and the listed values then replace them, so the unlisted settings of
    // the result, such as the weather, are defaults and not the room's real ones.
    RelayTable options = RoomSettings().ToProperties();
    for (const std::string_view key : ListedKeys) {
        // The check of `ListedKeys` above guarantees that Find has a result to dereference.
        options.Set(key, *listed.Find(key));
    }
    const auto settings = RoomSettings::Read(options);
    const auto description = listed.Get<std::string>(ROOM_DESCRIPTION);
    const auto creatorName = listed.Get<std::string>(CREATOR);
    const auto creatorId = listed.Get<std::string>(CREATOR_USERID);
    const auto mode = listed.Get<std::uint8_t>(GAME_MODE);
    const auto status = listed.Get<std::uint8_t>(ROOM_STATUS);
    // Containing a key is not enough: each of these is also empty if its value has the wrong type.
    if (!settings || !description || !creatorName || !creatorId || !mode || !status ||
        !GameCore::MapsAndModes::Instance()->HasMode(*mode)) {
        return std::nullopt;
    }
    return ListedRoom{.name = listing.name,
                      .description = *description,
                      .creatorName = *creatorName,
                      .creatorId = *creatorId,
                      .gameMode = *mode,
                      .status = *status,
                      .playerCount = listing.playerCount,
                      .maxPlayers = listing.maxPlayers,
                      .settings = *settings};
}

// Key 0 is the smallest room, and each further key adds two players, so key 3 means `SmallestRoom`
// + 6. A negative key, or one that leads past `LargestRoom`, falls back to the smallest room.
int MaxPlayersOfKey(int key) {
    const int players = SmallestRoom + PlayersPerSizeKey * key;
    return key > 0 && players <= LargestRoom ? players : SmallestRoom;
}

int KeyOfMaxPlayers(int maxPlayers) {
    const int key = (maxPlayers - SmallestRoom) / PlayersPerSizeKey;
    // Converting back exposes sizes that have no key. `SmallestRoom` + 3 is divided down to key 1,
    // which stands for `SmallestRoom` + 2, so the result is 0.
    return MaxPlayersOfKey(key) == maxPlayers ? key : 0;
}

std::string RandomRoomName() {
    // The name is a number of six digits, drawn without checking whether a room already has it.
    return std::to_string(Dice().Int(FirstRoomNumber, LastRoomNumber + 1));
}

// Builds the full set of properties for a new room, so that RoomSettings::Read finds every option
// in it. A blank description is replaced by the creator's name; any other is stored untrimmed.
Online::RoomOptions NewRoom(const RoomSettings& settings, int maxPlayers, const std::string& description) {
    const UserData& user = *UserData::Instance();
    const RelayTable options = settings.ToProperties();
    // Dereferences the result directly, so it may be called only with keys that ToProperties
    // writes.
    const auto option = [&](std::string_view key) { return RelayTable::Entry(key, *options.Find(key)); };
    return {.maxPlayers = maxPlayers,
            .visible = settings.visibility != RoomVisibility::IdOnly,
            .properties = {{CREATOR, user.GetUsername()},
                           {CREATOR_USERID, user.GetUserId()},
                           {GAME_MODE, std::uint8_t{0}},
                           option(GAME_MAP),
                           option(VOICE_SUPPORT),
                           {ROOM_DESCRIPTION, Trim(description).empty() ? user.GetUsername() : description},
                           {ROOM_STATUS, std::uint8_t{RoomStatus::Waiting}},
                           option(ROOM_VISIBILTY),
                           {GAME_SETUP, std::uint8_t{0}},
                           {ROOM_CREATE_TIME, 0.0},
                           option(DAY_LENGTH),
                           option(GAME_START_TIME),
                           option(TIME_PROGRESS),
                           option(FRIENDLY_FIRE),
                           option(WEATHER),
                           option(GAME_START_WEATHER),
                           option(SANDBOX_TASKS),
                           {NEXT_TASK_COUNTER, 0}},
            .listedKeys = {ListedKeys.begin(), ListedKeys.end()},
            .lobby = std::string(PRIVATE_LOBBY)};
}

bool IsOwnPaidRoom() {
    const Engine::Ref<const Online::Room> room = Relay().CurrentRoom();
    // Outside a room the answer is false. A missing creator id also gives false, since an empty
    // optional never equals a string.
    return room && room->properties.Get<std::string>(CREATOR) != PUBLIC_LOBBY &&
           room->properties.Get<std::string>(CREATOR_USERID) == UserData::Instance()->GetUserId();
}

// The property tells the players which visibility was chosen, and the flag tells the relay whether
// to list the room. Both have to change together. A room with `IdOnly` stays open but is not
// listed.
void WriteRoomVisibility(int key) {
    Relay().SetRoomProperties({{ROOM_VISIBILTY, static_cast<std::uint8_t>(key)}});
    Relay().SetRoomOpen(true);
    Relay().SetRoomVisible(key != RoomVisibility::IdOnly);
}

void LoadMatchScene(int map) {
    // The map's index is the end of the scene's name, so map 2 loads the prefix followed by "2".
    Relay().LoadRoomScene(std::string(Online::MatchScenePrefix) + std::to_string(map));
}

std::string DescribePlayerCount(const Online::Room& room) {
    return fmt::format("{} ({}/{})", LocalizationSystem::GetLocalisedValue("players"), room.PlayerCount(),
                       room.maxPlayers);
}

}  // namespace Kestrum::Networking
