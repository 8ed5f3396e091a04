#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/services/cloud/database.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2 {

/// Clans: `DBManager::Instance()->clans`. It follows the player's own clan, and looks others up.
class ClanGateway final : public Component {
public:
    std::vector<std::string> SentInvitesClanIds;  ///< Filled at sign-in.

    // ---- Any clan. The summaries are cached for the whole run.

    Task<std::optional<Clan::Summary>> GetClanSummary(std::string clanId);
    Task<std::optional<Clan::Summary>> GetClanSummaryWithUserID(std::string userId);
    Task<std::optional<Clan::Icon>> GetClanIcon(std::string clanId);
    /// `NoDataAvailable` means that there is no such clan, and any other failure that it could not be read.
    Task<Result<Clan::Profile, Clan::ClanDataError>> GetClanProfile(std::string clanId);

    // ---- The player's own clan

    /// Loads both trees and the rows of the player and the leader, and then follows the trees.
    Future<Result<void, Clan::ClanDataError>> RequestClanData(const std::string& clanId);
    bool IsMemberClan() const;
    /// Loads the missing rows of a small clan, or the next page of a large one. True even if some reads fail.
    Future<bool> HandleClanMembers();
    /// Null until that row is loaded.
    const Clan::MemberDetails* GetClanMemberDetail(std::string_view userId) const;
    /// Follows both trees again, unless it does already.
    void CheckClanDataListenerState();
    void RemoveAllClanListener();
    /// Forgets the loaded clan.
    void OnQuitClan();

    Clan::ClanDataInitStatus ClanInitStatus = Clan::ClanDataInitStatus::NotInitialized;
    std::string CurrentClanID;
    std::optional<Clan::ClanData> CurrentClanData;
    std::vector<Clan::MemberDetails> ClanMembersDetails;
    /// With the part of `CurrentClanData` that is new: "Profile", "Members", "Announcement", "Roles" or "Requests".
    Signal<const std::string&> clanDataChanged;

    // ---- For DBManager, as the player comes and goes

    /// Follows which clan the player is in.
    void StartUserClanListener();
    void StopUserClanListener();
    void ForgetClan();

private:
    Task<Result<void, Clan::ClanDataError>> LoadClan(std::string clanId);
    Task<> GetClanLeaderInfo();
    Task<> AddMoreMembersToDetails(std::size_t count);
    Task<bool> DoWorkMembersData(std::string userId);
    bool isUserInList(std::string_view userId) const { return GetClanMemberDetail(userId) != nullptr; }
    void OnChangeUserClanData(const Cloud::Snapshot& clanId);
    void OnChangeClanTree(const Cloud::Snapshot& part);
    void ClearAllClanData();

    Cloud::Listener UserClanValueQuery;
    Cloud::Listener ClanPublicDataListener;
    Cloud::Listener ClanPrivateDataListener;
    std::map<std::string, Clan::Summary> clanSummaryCache;
};

}  // namespace Kestrum::Morvask2
