/// The limits on what players can enter for a clan. The game's pages observe them, and the server refuses everything
/// else. The limits on members and roles are in clan_records.h.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Kestrum::Morvask2::Clan {

// Lengths in UTF-16 units.
inline constexpr int ShortestName = 6;
inline constexpr int LongestName = 22;
inline constexpr int LongestTag = 4;
inline constexpr int LongestDescription = 200;
inline constexpr int LongestAnnouncement = 300;
inline constexpr int LongestRoleName = 20;

/// The rank from which a player may found a clan.
inline constexpr int FoundingRank = 5;
/// The lowest rank that a clan can require of new members.
inline constexpr int LowestMinimumLevel = 1;
inline constexpr int HighestMinimumLevel = 100;

/// A clan has at most this many requests waiting, and as many invitations.
inline constexpr std::size_t MostWaiting = 200;
/// A player has at most this many invitations into clans.
inline constexpr std::size_t MostInvitations = 50;

// The sizes of the lists that a badge's indices point into.
inline constexpr int BadgeFrameCount = 8;
inline constexpr int BadgeAmblemCount = 16;
inline constexpr int BadgeBackgroundCount = 8;
inline constexpr int BadgeColorCount = 16;
/// The colours that a role's name can have.
inline constexpr int RoleColorCount = 10;

/// The form in which a typed name is stored: no blanks around it, and only single ones inside.
std::string CorrectName(std::string_view typed);
/// The same for a tag, in upper case.
std::string CorrectTag(std::string_view typed);

/// Whether the name is as `CorrectName` returns it, has no invisible characters and is of an allowed length.
bool IsValidName(std::string_view name);
bool IsValidTag(std::string_view tag);
/// A role may go without a name.
bool IsValidRoleName(std::string_view name);
/// These two are stored as typed and may have several lines.
bool IsValidDescription(std::string_view text);
bool IsValidAnnouncement(std::string_view text);

}  // namespace Kestrum::Morvask2::Clan
