/*
 * Judges what clients ask to write into a room before it is stored, and reports the first
 * objection found as text, or nothing if the write may go ahead. The checks of room options, room
 * writes and player writes end in `CheckValues`, which tests each change by itself and then the
 * table as it would be afterwards. What differs between them is decided earlier: who may write a
 * key and when. Nothing here changes its arguments or keeps state, so the caller must apply an
 * accepted write itself.
 */
#include "server/relay/room_rules.h"

#include <algorithm>
#include <limits>

#include "online/relay/plausible.h"
#include "rules/game_values.h"
#include "rules/room_keys.h"
#include "server/relay/relay_limits.h"

namespace Server::Relay {

using namespace Rules::RoomKeys;
using namespace Kestrum::Morvask2::GameCore::GameValues;
using Online::RelayTable;
using Online::RelayValue;
namespace Protocol = Online::RelayProtocol;

namespace {

// The protocol and the room keys each have a constant for these two names, so the build stops if
// they drift apart.
static_assert(Online::TeamKey == PLAYER_TEAM && Online::SceneKey == SCENE);

// A key of type `None` accepts no value at all, and `Any` leaves only the limits on the whole
// table. Text is limited by its size in bytes, not by its characters.
bool HasType(const RelayValue& value, ValueType type) {
    switch (type) {
        case ValueType::None: return false;
        case ValueType::Any: return true;
        case ValueType::Byte: return value.As<std::uint8_t>().has_value();
        case ValueType::Int: return value.As<int>().has_value();
        case ValueType::Double: return value.As<double>().has_value();
        case ValueType::String: {
            const auto text = value.As<std::string>();
            return text && text->size() <= LongestRoomText;
        }
    }
    return false;
}

ValueType RoomKeyType(std::string_view key) {
    return RoomKeyRule(key).type;
}

/// A team's score counts its kills, so it never falls.
bool IsFallenScore(const RelayTable::Entry& change, const RelayTable& present) {
    // A missing score counts as 0, so a first write of -1 is refused, while 0 passes. Writing 7
    // over 7 passes too. An empty optional is less than any int, so a value that is no int also
    // counts as fallen.
    return (change.key == TEAM1_SCORE || change.key == TEAM2_SCORE) &&
           change.value.As<int>() < present.GetOr<int>(change.key, 0);
}

/// Whether the room's scene does not belong to its map. Once the scene is set, neither can change any more.
bool IsForeignScene(const RelayTable& room) {
    const auto map = room.Get<std::uint8_t>(GAME_MAP);
    const auto scene = room.Get<std::string>(Online::SceneKey);
    // A scene without a map is foreign, but a map without a scene is not. With map 3, the scene
    // must be the prefix followed by "3".
    return scene && (!map || *scene != std::string(Online::MatchScenePrefix) + std::to_string(*map));
}

// Takes the present table as `result`, by value, because it becomes a draft of the table after the
// write.
Objection CheckValues(const RelayTable& changes, RelayTable result, ValueType (*typeOf)(std::string_view),
                      std::size_t mostBytes) {
    for (const RelayTable::Entry& change : changes.Entries()) {
        if (!HasType(change.value, typeOf(change.key))) {
            return "\"" + change.key + "\" does not hold that";
        }
        if (IsFallenScore(change, result)) {
            return "a score never falls";
        }
    }
    // The merge has to follow the loop: scores are compared with their old values, and after it
    // each would be compared with itself. The tests below need the merged table, so that many
    // small writes cannot add up to more than the limits.
    result.Merge(changes);
    if (IsForeignScene(result)) {
        return "the scene is that of another map";
    }
    if (std::ssize(result.Entries()) > Protocol::MostTableKeys || Protocol::EncodedSize(result) > mostBytes) {
        return "the properties are too large";
    }
    return std::nullopt;
}

/// Whether an object's data takes little memory. The room keeps it, also while it waits for players who have lost the
/// connection. Lists and tables within it would take forty times their encoded size.
bool IsSmall(const Online::RelayArray& data) {
    const auto isNested = [](const RelayValue& value) {
        return value.As<Online::RelayArray>().has_value() || value.As<RelayTable>().has_value();
    };
    // The number of values is tested first, so that an overlong list is neither searched nor
    // encoded.
    return data.size() <= Limits::CreationValues && std::ranges::none_of(data, isNested) &&
           Protocol::EncodedSize(data) <= Limits::CreationDataBytes;
}

}  // namespace

bool IsDeathmatch(const RelayTable& room) {
    return room.Get<std::uint8_t>(GAME_MODE) == static_cast<std::uint8_t>(GameMode::TDM);
}

// One team at the goal is enough, and a score not yet written counts as 0.
bool IsRoundOver(const RelayTable& room) {
    return IsDeathmatch(room) &&
           std::max(room.GetOr<int>(TEAM1_SCORE, 0), room.GetOr<int>(TEAM2_SCORE, 0)) >= TDM_KILL_GOAL;
}

Objection CheckRoomOptions(const Online::RoomOptions& options, std::string_view creatorId) {
    if (!IsRoomName(options.name)) {
        return "a room's name is six digits";
    }
    if (options.maxPlayers < SmallestRoom || options.maxPlayers > LargestRoom) {
        return "no room has that size";
    }
    if (options.lobby != PRIVATE_LOBBY && !options.lobby.empty()) {
        return "there is no such lobby";
    }
    if (std::ssize(options.listedKeys) > Protocol::MostTableKeys) {
        return "too many keys are listed";
    }
    // The creator's id may be left out, but if it is given it must be that of `creatorId`.
    if (const RelayValue* claimed = options.properties.Find(CREATOR_USERID); claimed && *claimed != creatorId) {
        return "the creator's id is another user's";
    }
    for (const std::string_view key : {CREATOR, ROOM_DESCRIPTION}) {
        if (!IsRoomTitle(options.properties.GetOr<std::string>(key, ""))) {
            return "\"" + std::string(key) + "\" does not fit into a list";
        }
    }
    // Nothing is present yet, so scores are compared with 0. Writers are not consulted, so the
    // creator may set keys here that `CheckRoomWrite` refuses to everyone later.
    return CheckValues(options.properties, {}, RoomKeyType, Limits::RoomPropertyBytes);
}

Objection CheckRoomWrite(const RelayTable& changes, const RelayTable& present, bool byMaster) {
    for (const RelayTable::Entry& change : changes.Entries()) {
        const Writer writer = RoomKeyRule(change.key).writer;
        if (writer == Writer::Nobody) {
            return "\"" + change.key + "\" is fixed";
        }
        // `present` is the table before the write, so a write that sets the scene may still change
        // such keys along with it. A key that has no value yet can be added even after the scene
        // is set.
        if (writer == Writer::MasterBeforeMatch && present.Contains(change.key) && present.Contains(Online::SceneKey)) {
            return "\"" + change.key + "\" is fixed since the match began";
        }
        if (writer != Writer::AnyMember && !byMaster) {
            return "only the master writes \"" + change.key + "\"";
        }
    }
    return CheckValues(changes, present, RoomKeyType, Limits::RoomPropertyBytes);
}

Objection CheckPlayerWrite(const RelayTable& changes, const RelayTable& present) {
    return CheckValues(changes, present, PlayerKeyType, Limits::PlayerPropertyBytes);
}

Objection CheckCreation(const Protocol::CreateObject& creation) {
    if (creation.templatePath.size() > Limits::LongestTemplatePath || !IsSmall(creation.data)) {
        return "the object's data is too large";
    }
    // This follows the size test, so only data of limited size is examined value by value.
    if (!Online::IsPlausible(creation.position) || !Online::IsPlausible(creation.rotation) ||
        !Online::IsPlausible(creation.data)) {
        return "the object's place or data cannot be";
    }
    return std::nullopt;
}

std::optional<RelayTable> Sums(const RelayTable& amounts, const RelayTable& present) {
    using IntRange = std::numeric_limits<int>;
    RelayTable sums;
    for (const RelayTable::Entry& entry : amounts.Entries()) {
        const std::optional<int> amount = entry.value.As<int>();
        // A missing key counts as 0, but one that holds something other than an int leaves
        // `before` empty and refuses the whole request.
        const std::optional<int> before = present.Contains(entry.key) ? present.Get<int>(entry.key) : 0;
        if (!amount || !before) {
            return std::nullopt;
        }
        // Adding in 64 bits cannot overflow: 2147483647 + 1 gives 2147483648, which the clamp
        // brings back to 2147483647.
        const std::int64_t sum = std::int64_t{*before} + *amount;
        sums.Set(entry.key, static_cast<int>(std::clamp<std::int64_t>(sum, IntRange::min(), IntRange::max())));
    }
    return sums;
}

}  // namespace Server::Relay
