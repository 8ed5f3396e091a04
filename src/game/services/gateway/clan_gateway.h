#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/server_function.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2 {

/// The outcome of an attempt to join a clan, to send it a request to join, or to accept another player.
struct ClanAnswer {
    bool success = false;
    std::string key;  ///< The text key of a failure. Empty if `handedOver`.
    /// Nothing was done, because the clan has just changed its conditions: the player must now ask instead of joining,
    /// or can join instead of asking.
    bool handedOver = false;
};

/// Looks clans up, and follows and changes the player's own clan: `DBManager::Instance()->clans`. The server makes each
/// change completely or not at all. The listeners report it before the server's answer arrives.
class ClanGateway final : public Component {
public:
    using ClanMap = std::vector<std::pair<std::string, Clan::ClanListing>>;  ///< Ids and clans, in display order.

    // ---- Any clan. The summaries are cached for the whole run.

    Task<std::optional<Clan::Summary>> GetClanSummary(std::string clanId);
    Task<std::optional<Clan::Summary>> GetClanSummaryWithUserID(std::string userId);
    Task<std::optional<Clan::Icon>> GetClanIcon(std::string clanId);
    /// Fails with `NoDataAvailable` if there is no such clan, and with another error if it could not be read.
    Task<Result<Clan::Profile, Clan::ClanDataError>> GetClanProfile(std::string clanId);

    // The next functions return nothing if the read fails or a clan is malformed.

    /// The newest first.
    Task<std::optional<ClanMap>> GetRecommendClans();
    /// Finds the clans whose name begins with exactly this text. The next function searches the tags.
    Task<std::optional<ClanMap>> SearchClan(std::string searchInput);
    Task<std::optional<ClanMap>> SearchClanWithTag(std::string searchInput);

    // ---- Founding a clan

    /// Downloads `clanPriceData` and `hasPaidForClan`.
    Task<bool> GetClanPriceData();
    /// Checks whether name and tag are free. Returns `NotInit` if they could not be read.
    Task<Clan::ClanCreateNameResult> CheckNewClanInfo(std::string name, std::string tag);
    /// Pays for a new clan with premium coins (0) or soft coins (1). Costs nothing if the player has already paid for a
    /// clan that was never founded. Fails with the key "insufficientBalance", or with `StoreGateway::PriceChanged`
    /// before anything is paid.
    Future<FunctionResult> CheckCreateClan(int moneyIndex);
    /// Founds the clan with the player as its leader. If that fails, he need not pay again.
    Future<bool> CreateSquad(const std::string& clanId, const Clan::ClanData& data);

    Clan::ClanCreatePrice clanPriceData;
    bool hasPaidForClan = false;  ///< The player has paid for a clan but not founded it, so the next one costs nothing.

    // ---- Joining a clan

    Future<ClanAnswer> JoinDirectlyClan(const std::string& clanId);
    /// Sends a request to join.
    Future<ClanAnswer> SentInviteClan(const std::string& clanId);
    Future<bool> AcceptClanInvite(const std::string& clanId);
    Future<bool> DeclineClanInvite(const std::string& clanId);
    /// Downloads which clans the player has asked to join and which have invited him.
    Task<bool> ReadClanInvites();
    /// Calls ReadClanInvites for the refresh button, but after two seconds, which limits how often the button can be
    /// used.
    Future<bool> RefreshClanInvites();
    bool AlreadySentRequest(const std::string& clanId) const;
    bool AlreadyIncomingRequest(const std::string& clanId) const;

    std::vector<std::string> SentInvitesClanIds;     ///< Clans that the player has asked to join. Filled at sign-in.
    std::vector<std::string> IncomingInviteClanIds;  ///< Clans that have invited the player. Also set by the inbox.

    // ---- The player's own clan

    /// Loads the clan's public and private trees and the rows of the player and the leader, and then follows both
    /// trees.
    Future<Result<void, Clan::ClanDataError>> RequestClanData(const std::string& clanId);
    bool IsMemberClan() const;
    /// Loads the missing rows of a small clan, or the next page of a large one. Returns true even if some reads fail.
    Future<bool> HandleClanMembers();
    /// Reads the loaded rows again, because no listener reports a member's new name or rank. Raises `clanDataChanged`
    /// with `MemberRows` if anything is new. A row whose read fails stays as it was.
    Task<> RefreshClanMembers();
    /// Returns null until the member's row is loaded.
    const Clan::MemberDetails* GetClanMemberDetail(std::string_view userId) const;
    /// If the listeners of both trees are not attached, attaches them and reads the trees again, because no changes
    /// were reported without them.
    Future<Result<void, Clan::ClanDataError>> CheckClanDataListenerState();
    void RemoveAllClanListener();
    /// Forgets the loaded clan. That also happens when the server reports that the player has left it.
    void OnQuitClan();

    Clan::ClanDataInitStatus ClanInitStatus = Clan::ClanDataInitStatus::NotInitialized;
    std::string CurrentClanID;
    std::optional<Clan::ClanData> CurrentClanData;
    std::vector<Clan::MemberDetails> ClanMembersDetails;
    /// Raised with the part of `CurrentClanData` that has changed: "Profile", "Members", "Announcement", "Roles" or
    /// "Requests"; or with `MemberRows` for names and ranks in `ClanMembersDetails`.
    Signal<const std::string&> clanDataChanged;
    static constexpr char MemberRows[] = "MemberRows";
    /// True while the player himself joins or leaves a clan. Ignore `ChangeLocalClanData` during this time, because the
    /// screen with the button also shows the outcome.
    bool clanDataChangeFromClient = false;

    // ---- The player's rights in his clan

    Clan::RolePermission CurrentUserRolePermissionLevel() const;
    bool CP_CanEditClanInfo() const { return HasLevel(Clan::RolePermission::ClanOwner); }
    bool CP_CanEditRole() const { return HasLevel(Clan::RolePermission::ClanOwner); }
    bool CP_CanManageMember() const { return HasLevel(Clan::RolePermission::ClanOwner); }
    bool CP_CanEditAnnouncement() const { return HasLevel(Clan::RolePermission::Permission2); }
    bool CP_CanKickMember() const { return HasLevel(Clan::RolePermission::Permission2); }
    bool CP_CanManageIncomingInvite() const { return HasLevel(Clan::RolePermission::Permission1); }
    bool CP_CanSentInvite() const { return HasLevel(Clan::RolePermission::Permission1); }
    /// The localised name, or empty for an unknown level.
    static std::string GetPermissionName(Clan::RolePermission permission);

    // ---- Managing the clan

    Future<bool> KickMember(const std::string& userId);
    Future<bool> UpdateMemberRole(const std::string& userId, int roleIndex);
    Future<bool> TransferLeadership(const std::string& userId);
    /// Leaves the clan. If the last member leaves, the clan is dissolved.
    Future<bool> LeaveClan();
    /// Changes the profile except for the name, the tag and `CreationTime`.
    Future<bool> UpdateClanProfile(const Clan::Profile& profile);
    Future<bool> UpdateClanRole(const std::string& roleKey, const Clan::Role& role);
    /// Adds a role with the lowest free number. Fails if the clan already has the most roles allowed.
    Future<bool> CreateNewClanRole(const Clan::Role& role);
    /// Deletes a role. Its members get the default role.
    Future<bool> DeleteClanRole(const std::string& roleKey);
    Future<bool> UpdateAnnouncement(const std::string& text);

    /// Accepts or refuses a player who has asked to join.
    Future<ClanAnswer> ReplyClanInvite(const std::string& userId, bool response);
    Future<bool> SentClanInvite(const std::string& userId);
    Future<bool> DeleteOutgoingClanInvite(const std::string& userId);

    // ---- For DBManager, as the player comes and goes

    /// Starts to follow which clan the player is in.
    void StartUserClanListener();
    void StopUserClanListener();
    void ForgetClan();

private:
    /// A clan's conditions for new members.
    struct ClanStatus {
        Clan::ClanAppType appType = Clan::ClanAppType::Open;
        int minimumLevel = 0;
        bool clanIsFull = false;

        /// The text key of why the clan takes nobody, or empty if it takes members.
        std::string WhyShut() const;
    };

    static Task<std::optional<ClanStatus>> CheckClanCurrentStatus(std::string clanId);
    static Task<std::string> WhyRefused(std::string clanId);
    Task<ClanAnswer> Join(std::string clanId);
    Task<ClanAnswer> AskToJoin(std::string clanId);
    Task<ClanAnswer> AcceptRequest(std::string userId);
    /// Stores the writes and the player's own `Clan` value in one update. An empty id stands for no clan.
    Task<bool> ChangeOwnClan(std::string clanId, std::vector<Cloud::Write> writes, std::string complaint);
    bool HasLevel(Clan::RolePermission lowest) const;
    /// The path of a node of the player's clan, below the public or the private root.
    Cloud::Path OwnClan(const char* root, const Cloud::Path& route = {}) const;

    Task<Result<void, Clan::ClanDataError>> LoadClan(std::string clanId);
    Task<Result<void, Clan::ClanDataError>> FollowClan(std::string clanId);
    /// The id of the loaded clan's leader, or empty if nobody has that role.
    std::string LeaderId() const;
    Task<> GetClanLeaderInfo();
    Task<> ShowNewLeader();
    Task<> AddMoreMembersToDetails(std::size_t count);
    Task<bool> DoWorkMembersData(std::string userId);
    void ForgetFormerMembers();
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
