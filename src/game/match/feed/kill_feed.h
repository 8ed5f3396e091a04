#pragma once

#include <cstdint>
#include <string>

namespace Kestrum::Morvask2::Structures {

enum class KillFeedMessageType { WeaponKillEvent, TeamHighlightMessage, Message };

/// One row of the kill feed. It also describes the killer on the victim's kill-camera panel.
struct KillFeed {
    std::string Killer;  ///< A nickname. In a team message, the words to highlight.
    std::string Killed;
    std::string Message;
    bool HeadShot = false;
    int GunID = 0;
    std::uint8_t KillerTeam = 0;
    KillFeedMessageType messageType = KillFeedMessageType::WeaponKillEvent;
    int KillerFlag = 0;  ///< 0 for none
    int KilledFlag = 0;
    int KillerLevel = 0;
};

}  // namespace Kestrum::Morvask2::Structures
