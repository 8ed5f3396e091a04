/// The names of the chat's channels: those that the game asks for, and those that the chat server uses.
#pragma once

#include <string>
#include <string_view>

namespace Rules::ChatChannels {

inline constexpr std::string_view World = "productionworld_";
/// The region's token and "_" come after this.
inline constexpr std::string_view General = "productiongeneral_";
/// A channel's name ends with this. If the channel is full, players enter another one, whose name ends with
/// `OverflowIndex`.
inline constexpr std::string_view MainIndex = "0";
inline constexpr std::string_view OverflowIndex = "01";

/// Whether the name is that of the world channel, of a region's general channel, or of the overflow of one of these.
bool IsPublic(std::string_view name);

// The names by which the chat server knows the channels.

std::string PublicChannel(std::string_view name);
std::string RoomChannel(std::string_view realm, std::string_view room);
std::string ClanChannel(std::string_view clanId);

}  // namespace Rules::ChatChannels
