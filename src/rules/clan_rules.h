/// Who may change what in a clan. An update can change both trees of the clan and the records of several players, so it
/// is judged as a whole, by the state before and after it.
#pragma once

#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// A player whom the update names, and what his record says of the clan.
struct ClanPlayer {
    bool isFinished = false;  ///< has completed character creation
    std::string username;
    int rank = 1;
    std::string clanId;                ///< the player's clan, this one or another; empty for none
    bool hasPaidForClan = false;       ///< he has paid for a clan and not founded it yet
    std::optional<TimeStamp> request;  ///< when he asked to join this clan, according to his own record
    Engine::Json mail;                 ///< the mail in his inbox that has this clan's id as its key
    std::size_t invitations = 0;       ///< from all clans; counted only in `after`, and only if `mail` has changed

    bool operator==(const ClanPlayer&) const = default;
};

struct ClanStanding {
    std::optional<ClanData> clan;  ///< Nothing when there is no such clan.
    std::map<std::string, ClanPlayer, std::less<>> players;
};

struct ClanUpdate {
    std::string clanId;
    std::string writer;
    TimeStamp now = 0;
    ClanStanding before;
    /// Lists the same players as `before`: all whom the written values mention.
    ClanStanding after;
    /// For a new clan: whether no other clan has its id, name or tag.
    bool isUnique = false;
};

/// The data of a new clan. It takes the summary, the badge and the editable details from `profile`, and fills in the
/// rest.
ClanData NewClan(const std::string& founder, Profile profile, TimeStamp now = WhenStored);

/// The mail by which a member invites a player.
Engine::Json InvitationMail(const std::string& sender, const Engine::Json& sentTime);
bool IsInvitation(const Engine::Json& mail);

/// Whether every value is within its range, every member has a role, and the clan has one leader.
bool IsValidClan(const ClanData& clan);

bool IsAllowed(const ClanUpdate& update);

}  // namespace Kestrum::Morvask2::Clan
