/// The checks on what clients write into a room. Each returns the reason for a refusal, or nothing.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "online/relay/protocol.h"

namespace Server::Relay {

using Objection = std::optional<std::string>;

bool IsDeathmatch(const Online::RelayTable& room);
/// Whether a team of a deathmatch has reached the goal. Nobody can join such a room any more, even if it is open.
bool IsRoundOver(const Online::RelayTable& room);

Objection CheckRoomOptions(const Online::RoomOptions& options, std::string_view creatorId);
Objection CheckRoomWrite(const Online::RelayTable& changes, const Online::RelayTable& present, bool byMaster);
Objection CheckPlayerWrite(const Online::RelayTable& changes, const Online::RelayTable& present);
Objection CheckCreation(const Online::RelayProtocol::CreateObject& creation);

/// Adds the amounts to the present values and returns the sums, kept within the range of int. Returns nothing unless
/// all are ints.
std::optional<Online::RelayTable> Sums(const Online::RelayTable& amounts, const Online::RelayTable& present);

}  // namespace Server::Relay
