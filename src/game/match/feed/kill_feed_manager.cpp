/*
 * Turns kill feed rows into keyed tables for a room event, and such tables back into rows. The
 * senders write a kind under "mt" and the keys that this kind needs. On arrival, OnEvent picks out
 * the feed's event code, ReadMessage checks the table, and a complete row goes to `list`. Senders
 * and ReadFields must agree on each key and its type, or the row is dropped without a word.
 */
#include "game/match/feed/kill_feed_manager.h"

#include "game/match/feed/kill_feed_ui.h"
#include "online/replication/relay_service.h"
#include "rules/room_keys.h"

namespace Kestrum::Morvask2::GameManagement {
namespace {

using Online::RelayTable;
using Rules::RoomKeys::KILL_FEED_EVENT_CODE;
using Structures::KillFeed;
using Structures::KillFeedMessageType;

void Raise(RelayTable data) {
    // The sender is among the receivers, so its own row appears through OnEvent too. Adding it to
    // the list directly as well would show it twice.
    Online::Relay().RaiseEvent(KILL_FEED_EVENT_CODE, std::move(data), Online::Receivers::All,
                               Online::Delivery::Unreliable);
}

template <class Wire, class Field>
bool Take(const RelayTable& data, std::string_view key, Field& field) {
    // `Wire` is the type in the table and `Field` the type in the row. They differ for flags,
    // which travel as a byte and are stored as an int. A failed read leaves the field as it was.
    const std::optional<Wire> value = data.Get<Wire>(key);
    if (value) {
        field = *value;
    }
    return value.has_value();
}

bool ReadFields(const RelayTable& data, KillFeed& feed) {
    // The message is read for all kinds, but a kill does not need it, so a kill without one is
    // still whole.
    const bool hasMessage = Take<std::string>(data, "message", feed.Message);
    const bool hasKiller =
        Take<std::string>(data, "killer", feed.Killer) && Take<std::uint8_t>(data, "team", feed.KillerTeam);
    switch (feed.messageType) {
        case KillFeedMessageType::WeaponKillEvent:
            return hasKiller && Take<std::string>(data, "killed", feed.Killed) &&
                   Take<int>(data, "gunid", feed.GunID) && Take<bool>(data, "headshot", feed.HeadShot) &&
                   Take<std::uint8_t>(data, "killerflag", feed.KillerFlag) &&
                   Take<std::uint8_t>(data, "killedflag", feed.KilledFlag);
        case KillFeedMessageType::TeamHighlightMessage: return hasKiller && hasMessage;
        case KillFeedMessageType::Message: return hasMessage;
    }
    // Reached when "mt" held a number that is none of the three kinds.
    return false;
}

}  // namespace

void KillFeedManager::OnCreate() {
    Online::Relay().eventReceived.Add(this, &KillFeedManager::OnEvent);
}

void KillFeedManager::SendKillMessageEvent(const KillFeed& kill) {
    // The flags are cast to the byte type that ReadFields asks for. An id must fit into 0 to 255:
    // 300 would arrive as 44.
    Raise({{"mt", KillFeedMessageType::WeaponKillEvent},
           {"killer", kill.Killer},
           {"killed", kill.Killed},
           {"gunid", kill.GunID},
           {"team", kill.KillerTeam},
           {"headshot", kill.HeadShot},
           {"killerflag", static_cast<std::uint8_t>(kill.KillerFlag)},
           {"killedflag", static_cast<std::uint8_t>(kill.KilledFlag)}});
}

void KillFeedManager::SendMessageEvent(const std::string& message, bool localOnly) {
    if (localOnly) {
        list->SetKillFeed({.Message = message, .messageType = KillFeedMessageType::Message});
    } else {
        Raise({{"mt", KillFeedMessageType::Message}, {"message", message}});
    }
}

void KillFeedManager::SendTeamHighlightMessage(const std::string& teamHighlightMessage,
                                               const std::string& normalMessage, std::uint8_t playerTeam) {
    Raise({{"mt", KillFeedMessageType::TeamHighlightMessage},
           {"killer", teamHighlightMessage},
           {"message", normalMessage},
           {"team", playerTeam}});
}

std::optional<KillFeed> KillFeedManager::ReadMessage(const RelayTable& data) {
    KillFeed feed;
    // The kind must be read first, because ReadFields chooses the required keys by it.
    const bool isWhole = Take<KillFeedMessageType>(data, "mt", feed.messageType) && ReadFields(data, feed);
    return isWhole ? std::optional(feed) : std::nullopt;
}

void KillFeedManager::OnEvent(const Online::RoomEvent& event) {
    if (event.code == KILL_FEED_EVENT_CODE) {
        // A value that is not a table becomes an empty one. It has no "mt", so ReadMessage turns
        // it away.
        OnMessageReceive(event.value.As<RelayTable>().value_or(RelayTable()));
    }
}

void KillFeedManager::OnMessageReceive(const RelayTable& data) {
    if (const std::optional<KillFeed> feed = ReadMessage(data)) {
        list->SetKillFeed(*feed);
    }
}

}  // namespace Kestrum::Morvask2::GameManagement
