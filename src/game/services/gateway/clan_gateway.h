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

/// The outcome of an attempt to bring somebody into a clan.
struct ClanAnswer {
    bool success = false;
    std::string key;  ///< Of a failure: what to tell the player. Empty for a hand-over.
    /// The clan has changed how it takes members, and nothing was done: the player who wanted to join must ask, or the
    /// one who wanted to ask can join.
    bool handedOver = false;
};

/// Clans: `DBManager::Instance()->clans`. It follows the player's own clan, changes it, and looks others up. Each
/// change is one update of everything that it touches, which the server takes or refuses as a whole. The listeners
/// report it before its answer comes.
class ClanGateway final : public Component {
public:
    using ClanMap = std::vector<std::pair<std::string, Clan::ClanListing>>;  ///< With their ids, in a list's order.

    // ---- Any clan. The summaries are cached for the whole run.

    Task<std::optional<Clan::Summary>> GetClanSummary(std::string clanId);
    Task<std::optional<Clan::Summary>> GetClanSummaryWithUserID(std::string userId);
    Task<std::optional<Clan::Icon>> GetClanIcon(std::string clanId);
    /// `NoDataAvailable` means that there is no such clan, and any other failure that it could not be read.
    Task<Result<Clan::Profile, Clan::ClanDataError>> GetClanProfile(std::string clanId);

    // Nothing when the read fails or a clan is malformed.

    /// The newest first.
    Task<std::optional<ClanMap>> GetRecommendClans();
    /// Those whose name, or tag, begins with exactly that text.
    Task<std::optional<ClanMap>> SearchClan(std::string searchInput);
    Task<std::optional<ClanMap>> SearchClanWithTag(std::string searchInput);

    // ---- Founding one

    /// Reads `clanPriceData` and `hasPaidForClan` anew.
    Task<bool> GetClanPriceData();
    /// Whether name and tag are free. `NotInit` when that could not be read.
    Task<Clan::ClanCreateNameResult> CheckNewClanInfo(std::string name, std::string tag);
    /// Pays with premium coins (0) or soft coins (1), unless the player has paid for a clan that was not founded. Fails
    /// with the key "insufficientBalance", or, without taking anything, with `StoreGateway::PriceChanged`.
    Future<FunctionResult> CheckCreateClan(int moneyIndex);
    /// Makes the player its leader. A failure leaves it paid for.
    Future<bool> CreateSquad(const std::string& clanId, const Clan::ClanData& data);

    Clan::ClanCreatePrice clanPriceData;
    bool hasPaidForClan = false;  ///< and not founded it, so that the next one costs nothing

    // ---- Getting into one

    Future<ClanAnswer> JoinDirectlyClan(const std::string& clanId);
    /// Asks to be taken in.
    Future<ClanAnswer> SentInviteClan(const std::string& clanId);
    Future<bool> AcceptClanInvite(const std::string& clanId);
    Future<bool> DeclineClanInvite(const std::string& clanId);
    /// Reads anew which clans the player has asked, and which have invited them.
    Task<bool> ReadClanInvites();
    /// The same for a button, and so that it cannot be used more often, two seconds later.
    Future<bool> RefreshClanInvites();
    bool AlreadySentRequest(const std::string& clanId) const;
    bool AlreadyIncomingRequest(const std::string& clanId) const;

    std::vector<std::string> SentInvitesClanIds;     ///< Whom the player has asked; filled at sign-in.
    std::vector<std::string> IncomingInviteClanIds;  ///< Who has invited the player; the inbox fills it too.

    // ---- The player's own clan

    /// Loads both trees and the rows of the player and the leader, and then follows the trees.
    Future<Result<void, Clan::ClanDataError>> RequestClanData(const std::string& clanId);
    bool IsMemberClan() const;
    /// Loads the missing rows of a small clan, or the next page of a large one. True even if some reads fail.
    Future<bool> HandleClanMembers();
    /// Reads the loaded rows again, as nothing tells of a member's new name or rank, and then reports `MemberRows` if
    /// anything is new. A row whose read fails stays.
    Task<> RefreshClanMembers();
    /// Null until that row is loaded.
    const Clan::MemberDetails* GetClanMemberDetail(std::string_view userId) const;
    /// Follows both trees, unless it does already, and takes them anew: nobody tells of what changed in the meantime.
    Future<Result<void, Clan::ClanDataError>> CheckClanDataListenerState();
    void RemoveAllClanListener();
    /// Forgets the loaded clan. Leaving it does so too, as soon as the server reports it.
    void OnQuitClan();

    Clan::ClanDataInitStatus ClanInitStatus = Clan::ClanDataInitStatus::NotInitialized;
    std::string CurrentClanID;
    std::optional<Clan::ClanData> CurrentClanData;
    std::vector<Clan::MemberDetails> ClanMembersDetails;
    /// With the part of `CurrentClanData` that is new: "Profile", "Members", "Announcement", "Roles" or "Requests"; or
    /// with `MemberRows`, for names and ranks in `ClanMembersDetails`.
    Signal<const std::string&> clanDataChanged;
    static constexpr char MemberRows[] = "MemberRows";
    /// While the player's own step changes which clan they are in. The screen that took the step shows the outcome, so
    /// `ChangeLocalClanData` is no news then.
    bool clanDataChangeFromClient = false;

    // ---- What the player may do in it

    Clan::RolePermission CurrentUserRolePermissionLevel() const;
    bool CP_CanEditClanInfo() const { return HasLevel(Clan::RolePermission::ClanOwner); }
    bool CP_CanEditRole() const { return HasLevel(Clan::RolePermission::ClanOwner); }
    bool CP_CanManageMember() const { return HasLevel(Clan::RolePermission::ClanOwner); }
    bool CP_CanEditAnnouncement() const { return HasLevel(Clan::RolePermission::Permission2); }
    bool CP_CanKickMember() const { return HasLevel(Clan::RolePermission::Permission2); }
    bool CP_CanManageIncomingInvite() const { return HasLevel(Clan::RolePermission::Permission1); }
    bool CP_CanSentInvite() const { return HasLevel(Clan::RolePermission::Permission1); }
    /// Localised; empty for a level that there is not.
    static std::string GetPermissionName(Clan::RolePermission permission);

    // ---- Managing it

    Future<bool> KickMember(const std::string& userId);
    Future<bool> UpdateMemberRole(const std::string& userId, int roleIndex);
    Future<bool> TransferLeadership(const std::string& userId);
    /// The last member dissolves the clan.
    Future<bool> LeaveClan();
    /// Name, tag and `CreationTime` stay as they are.
    Future<bool> UpdateClanProfile(const Clan::Profile& profile);
    Future<bool> UpdateClanRole(const std::string& roleKey, const Clan::Role& role);
    /// Under the lowest free number. Fails when there are as many roles as there may be.
    Future<bool> CreateNewClanRole(const Clan::Role& role);
    /// Its members get the default role.
    Future<bool> DeleteClanRole(const std::string& roleKey);
    Future<bool> UpdateAnnouncement(const std::string& text);

    /// Takes in a player who has asked, or refuses.
    Future<ClanAnswer> ReplyClanInvite(const std::string& userId, bool response);
    Future<bool> SentClanInvite(const std::string& userId);
    Future<bool> DeleteOutgoingClanInvite(const std::string& userId);

    // ---- For DBManager, as the player comes and goes

    /// Follows which clan the player is in.
    void StartUserClanListener();
    void StopUserClanListener();
    void ForgetClan();

private:
    /// What decides whether a player gets into a clan.
    struct ClanStatus {
        Clan::ClanAppType appType = Clan::ClanAppType::Open;
        int minimumLevel = 0;
        bool clanIsFull = false;

        /// The key of why it takes nobody; empty if it does.
        std::string WhyShut() const;
    };

    static Task<std::optional<ClanStatus>> CheckClanCurrentStatus(std::string clanId);
    static Task<std::string> WhyRefused(std::string clanId);
    Task<ClanAnswer> Join(std::string clanId);
    Task<ClanAnswer> AskToJoin(std::string clanId);
    Task<ClanAnswer> TakeIn(std::string userId);
    /// Adds the player's own `Clan` value to the update; an empty id leaves the clan.
    Task<bool> ChangeOwnClan(std::string clanId, std::vector<Cloud::Write> writes, std::string complaint);
    bool HasLevel(Clan::RolePermission lowest) const;
    /// A node of the player's own clan, below one of the two roots.
    Cloud::Path OwnClan(const char* root, const Cloud::Path& route = {}) const;

    Task<Result<void, Clan::ClanDataError>> LoadClan(std::string clanId);
    Task<Result<void, Clan::ClanDataError>> FollowClan(std::string clanId);
    /// Of the loaded clan; empty if nobody has the leader's role.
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
