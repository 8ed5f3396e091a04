/// The mails below `UserTree::Inbox`, as the server writes and the game reads them. docs/records.md lists their fields.
#pragma once

#include <cstddef>

namespace Rules {

enum class InboxContentType {
    System,          ///< Its subject is a SystemMailTitle.
    SupportTeam,     ///< Subject and content are as the operator wrote them.
    ClanInvitation,  ///< Its key is the clan's id, its subject the name of the member who invites.
};

/// The system's mails, whose texts the game has in every language. Their numbers are stored.
enum class SystemMailTitle { Welcome, ReportHandled, Warning };
inline constexpr int SystemMailTitleCount = 3;

/// Signing in reads the player's whole tree, so the inbox is bounded.
inline constexpr std::size_t MostMails = 100;
inline constexpr std::size_t LongestMailSubject = 200;   ///< bytes
inline constexpr std::size_t LongestMailContent = 4000;  ///< bytes

}  // namespace Rules
