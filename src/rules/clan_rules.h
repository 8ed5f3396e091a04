/// Who may change what in a clan. A clan is two trees, and its players' records name it, so an update is judged as a
/// whole, by how things stand without it and with it.
#pragma once

#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

/// A player whom the update names, and what his record says of the clan.
struct ClanPlayer {
    bool isFinished = false;  ///< has completed character creation
    std::string username;
    int rank = 1;
    std::string clanId;                ///< of the clan that he is in, whichever it is
    bool hasPaidForClan = false;       ///< and not yet founded one
    std::optional<TimeStamp> request;  ///< his own note of a request to this clan
    Engine::Json mail;                 ///< in his inbox under this clan's id
    std::size_t invitations = 0;       ///< into any clan; counted only with the update, and if it changes `mail`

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
    /// Has the same players as `before`: everyone whom a written value names.
    ClanStanding after;
    /// For a new clan: no other has its id, its name or its tag.
    bool isFree = false;
};

/// A clan as it is founded. Of the profile, the founder chooses the summary, the badge and the details that can be
/// edited later; the rest is filled in.
ClanData NewClan(const std::string& founder, Profile profile, TimeStamp now = WhenStored);

/// The mail by which a member invites a player.
Engine::Json InvitationMail(const std::string& sender, const Engine::Json& sentTime);
bool IsInvitation(const Engine::Json& mail);

/// Every value of the clan has its range, every member a role, and the clan one leader.
bool IsSound(const ClanData& clan);

bool IsAllowed(const ClanUpdate& update);

}  // namespace Kestrum::Morvask2::Clan
