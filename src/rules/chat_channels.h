/// The channels of the chat, as the game asks for them and as the chat server keeps them apart.
#pragma once

#include <string>
#include <string_view>

namespace Rules::ChatChannels {

inline constexpr std::string_view World = "productionworld_";
/// Followed by the region's token and "_".
inline constexpr std::string_view General = "productiongeneral_";
/// What follows each of them: the index, and for those who find that one full, the index with "1" appended.
inline constexpr std::string_view MainIndex = "0";
inline constexpr std::string_view OverflowIndex = "01";

/// Whether it is the world channel, the general channel of a region, or the overflow of one of these.
bool IsPublic(std::string_view name);

// The server's own names.

std::string PublicChannel(std::string_view name);
std::string RoomChannel(std::string_view realm, std::string_view room);
std::string ClanChannel(std::string_view clanId);

}  // namespace Rules::ChatChannels
