#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/base/framework/singleton.h"
#include "game/services/gateway/sign_in_screen.h"
#include "game/services/record/other_players.h"
#include "rules/clan_records.h"
#include "rules/game_values.h"
#include "rules/prices.h"

namespace Online::Cloud {
class Snapshot;
}

namespace Kestrum::Morvask2 {

namespace Item {
struct WeaponItemVariables;
}

/// The answer of a server function. A failure's key goes to `DBManager::GetFunctionErrorMessage`, unless it is one that
/// the caller knows: "insufficientBalance", "alreadyInUse".
struct FunctionResult {
    bool success = false;
    std::string key;
};

struct Bonus {
    bool ok = false;
    float softCoins = 1;  ///< Factors; 1 is no bonus.
    float experience = 1;
};

enum class CloudDataStatus { NotStarted, Running, Success, Error };

enum class ReportType {
    JoinProblem,
    GeneralOther,
    Cheat,
    VerbalAbuse,
    Spam,
    Player_Report_Other,
    Store_ItemNotDelivery,
    Store_Refund,
    Store_Other
};

/// The "other" kinds say nothing without one.
constexpr bool NeedsDescription(ReportType type) {
    using enum ReportType;
    return type == GeneralOther || type == Player_Report_Other || type == Store_Other;
}

/// The gateway to the cloud: it brings the player from start-up to the menu, calls the server's functions, and owns the
/// listeners and caches of the player's data. Each section below has its own source file in gateway/.
///
/// Failures are values. An operation that answers a Future is under way at once and runs to its end whether or not
/// anyone waits; one that answers a Task only reads, and must be awaited. Times are Unix milliseconds.
class DBManager final : public Singleton<DBManager> {
public:
    static constexpr int auth_timeout_miliseconds = 888'000;
    static constexpr int relay_connect_timeout_miliseconds = 888'000;
    static constexpr int operationInvite_Expired_Second = 300;
    /// The arguments of the event `UsernameError`.
    enum UsernameRefusal { RequestFailed = 0, NameTaken = 1 };

    DBManager();
    ~DBManager() override;

    void OnCreate() override;

    std::string userAuthToken;  ///< The latest identity token. Never log it.
    bool inMainMenu = false;
    bool JoinGameFromLobby = false;  ///< The lobby's; cleared whenever the menu opens.

    // ---- Time, connection and service settings

    /// The server's present time, as far as its offset has been read.
    static std::int64_t GetCurrentTimeStamp();
    static bool TimeIsExpired(std::int64_t currentTime, std::int64_t endTime) { return endTime <= currentTime; }
    /// Whether `timeValue` is 0, or lies more than so many whole seconds from now in either direction.
    static bool TimeIsExpired(std::int64_t timeValue, int elapsedSecond);
    /// Whether so many hours have gone by since `timestamp`, or that is `Rules::Never`.
    static bool IsPassed(std::int64_t timestamp, float hours);
    Future<bool> GetServerOffset();
    /// The first three parts of the app's version.
    static std::string GetRelayAppVersion();

    /// Whether the remotely configured address answers 204.
    Task<bool> CheckInternetConnection();
    /// The same, but true at once while the remote switch "InternetReability" is off.
    Task<bool> CheckInternetConnectionIfEnabled();
    Future<bool> GetCredentials();

    // As of the last GetCredentials.
    bool VoiceState = false;
    std::string VServer;
    std::string VDomain;
    std::string VTokenIssuer;
    std::string PNK;                                ///< The relay's application id.
    std::map<std::string, std::string> relayHosts;  ///< "host:port" by region token.

    // ---- Start-up and sign-in. These drive the SignInScreen, and report through the event bus.

    void RequestTryAgainInit(MainInitFaild failure);
    /// Makes that user the player. Whatever was kept of an earlier sign-in goes.
    void BeginSession(const std::string& userId);
    /// Leads a returning player to the menu, to character creation or to a notice.
    void CheckAndGetUserData(bool createIfAbsent, bool tryAgain);
    void RequestTryAgainReceiveData(DBGetDataFaild failure, bool createIfAbsent);
    /// Stores the default record, however many attempts it takes, and raises `AccountProcessSetup2`.
    void CreateMainUserDatabase();
    /// Finishes the account with that name and the record's face and flag, or raises `UsernameError`.
    void CreateSecondDatabase(const std::string& username);
    void CancelAccountDeleteRequest();

    // ---- The session

    /// `Rules::Offline`, `Rules::InMenu` or the number of a room. Does nothing while nobody is signed in.
    void SetPlayerOnlineStatus(int state);
    Future<bool> WriteDeleteAccountRequest();
    void RemoveAllUserListener();
    void SignOut();

    /// A ban, or the end of the sign-in, is taking the player to the sign-in scene: cover it with the loading screen.
    Signal<SceneLoad> sentBackToSignIn;

    // Filled at sign-in, and emptied for the next user.
    std::vector<std::string> FriendsUserIds;
    std::vector<std::string> InviteUserIds;  ///< Who has asked the player; filled by GetFriendsInvite and live.
    std::vector<std::string> SentInviteUserIds;
    std::vector<std::string> SentInvitesClanIds;
    std::vector<OperationInviteData> operationInviteCache;

    /// Takes an invitation into a room out of the cache, and off the server.
    void RemoveOperationInviteCacheList(std::string opId);

    // ---- Friends. A list is nothing when a read fails or a profile is malformed; deleted accounts are left out.

    /// Also renews `FriendsUserIds`.
    Future<std::optional<std::vector<FriendsData>>> GetFriends();
    /// The senders of waiting requests. Also renews `InviteUserIds`.
    Future<std::optional<std::vector<FriendsData>>> GetFriendsInvite();
    /// Any player's name, level and clan. Their presence is not required.
    static Task<Result<FriendsData, ProfileFailure>> GetPublicProfile(std::string userId);
    /// By the exact name, in lower case.
    Task<Result<FriendsData, SearchFailure>> SearchUser(std::string username);

    // Each changes both players' records, or neither.
    Future<bool> SentFriendInvite(const std::string& userID);
    /// Raises `ChangeFriendCount`.
    Future<bool> AcceptFriendInvite(const std::string& userID);
    Future<bool> DeniedFriendInvite(const std::string& userID);
    Future<bool> DeleteFriendFromDB(const std::string& userID);

    bool IsFriend(const std::string& userId) const;
    /// Whether that player is neither a friend, nor has asked or been asked.
    bool IsStranger(const std::string& userId) const;

    // ---- Server functions. They change nothing in the record.

    Future<FunctionResult> CallBuyItem(const Item::SoldierItem& item, Item::CostType costType);
    Future<FunctionResult> CallBuyItem(const Item::WeaponItem& item, Item::CostType costType);
    Future<FunctionResult> CallBuyItem(const Item::VehicleItem& item, Item::CostType costType);
    Future<FunctionResult> CallBuyAttachmentItem(const Item::WeaponItem& item,
                                                 const Item::WeaponAttachmentItem& attachment, Item::CostType costType);
    Future<FunctionResult> CallBuyAttachmentItem(const Item::VehicleItem& item,
                                                 const Item::VehicleAttachmentItem& attachment,
                                                 Item::CostType costType);
    Future<FunctionResult> CallEquipItem(const Item::SoldierItem& item);
    /// `weaponIndex` is 0 for the first slot and 1 for the second.
    Future<FunctionResult> CallEquipItem(const Item::WeaponItem& item, int weaponIndex);
    Future<FunctionResult> CallEquipItem(const Item::VehicleItem& item);
    Future<FunctionResult> CallEquipItem(const Item::WeaponAttachmentItem& item, int parentItem);
    Future<FunctionResult> CallEquipItem(const Item::VehicleAttachmentItem& item, int parentItem,
                                         Item::VehicleType vehType);
    Future<FunctionResult> CallUnequipItem(GameValues::EquippableItems item, int parentItem = 0, int weaponIndex = 0,
                                           int defaultVal = 0);
    Future<FunctionResult> CallBuyRoomCard(int itemId);
    Future<FunctionResult> CallSpendRoomCard();
    Future<FunctionResult> CallCheckRewardedAd(int adIndex);
    Future<FunctionResult> CallWatchedRewardedAd(int adIndex);
    Future<FunctionResult> CallKillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId,
                                                bool isHeadshot);
    Future<FunctionResult> CallPlayerSandboxDeath();
    Future<FunctionResult> CallCompleteSandboxTask(TaskType type, TaskClass taskClass);
    Future<FunctionResult> CallChangeUsername(const std::string& requestedUsername);
    /// What to tell the player, localised.
    static std::string GetFunctionErrorMessage(std::string_view returnKey);

    // ---- Progress

    // Reports of a match. What they earn reaches the player's record a moment later.
    void KillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId, bool isHeadshot);
    void AddDeathStats();
    void CompleteSandboxTask(TaskType type, TaskClass taskClass);

    /// Copies the stored balances into the record, which announces them.
    Future<> RefreshMoney();
    /// The stored total.
    Task<std::optional<int>> RefreshExperience();
    /// Stores the record's flag.
    Future<bool> SetSoldierFlag();

    // Direct writes, which the access rules of our own server refuse.
    Future<bool> UpdateMoney(int value, Item::CostType type);
    /// Adds the weapon to the record too, once it is stored.
    Future<bool> WriteNewWeapon(Item::WeaponItemVariables weapon);
    // The key under which a slot is stored; empty for a kind that has none.
    static std::string GetSoldierItemRefWithType(Item::SoldierItemType type);
    static std::string GetWeaponItemRefWithType(Item::WeaponAttachmentType type);
    static std::string GetVehicleItemRefWithType(Item::VehicleAttachmentType type);

    // ---- Prices and offers

    /// Empties `EquipmentStoreData` and downloads it anew.
    Future<bool> GetEquipmentStoreData();
    /// Downloads `CardData` unless it is there, and then raises `cardStatusChanged`.
    void RequestCards();
    Task<Bonus> GetBonus();

    Item::EquipmentStoreData EquipmentStoreData;
    std::vector<Item::CardData> CardData;
    CloudDataStatus CardsDataStatus = CloudDataStatus::NotStarted;
    Signal<> cardStatusChanged;

    // ---- Reports. One of an "other" kind is sent only with a description.

    void SendGeneralReport(ReportType type, const std::string& description);
    /// `chatLog` goes with verbal abuse and spam only.
    void SendPlayerReport(ReportType type, const std::string& description, const std::string& userId,
                          const std::string& chatLog = {});
    void SendStoreReport(ReportType type, const std::string& description);

    // ---- Other players and their clans

    /// Nothing when a read fails. The `userId` is `OtherPlayer::NotFound` when there is no such player.
    Task<std::optional<OtherPlayer>> GetUserDataWithUseranme(std::string username);
    Task<std::optional<OtherPlayer>> GetUserDataWithUserId(std::string userId);
    /// Re-reads the player's own name and raises `OnUsernameChange`.
    Future<> RefreshUsername();
    /// Cached for the whole run, as is the next.
    Task<std::optional<std::string>> GetUsernameWithUserID(std::string userId);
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

private:
    using Snapshot = Online::Cloud::Snapshot;
    struct Listeners;

    void RunSignInStep(Task<> step);
    SignInScreen& Screen();
    Task<bool> Probe(std::string url);
    Task<bool> CheckInternetConnectionRaw();
    void SubscribePush();
    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const std::string& sender);

    void AuthSceneOpened();
    void AuthSceneClosed();
    Task<> CheckNetworkConnection(bool tryAgain);
    Task<> InitiliazeGameServices(bool tryAgain);
    Task<> InitiliazeCloud(bool tryAgain);
    Task<> AllInitiliazeFinish();
    void GameShoutdown();
    bool PassesVersionGate();
    void UpdateRequiredNotification();
    Task<> ResumeCachedUser();
    void FailStartUp(MainInitFaild failure);

    Task<> AsyncCheckAndGetUserData(bool createIfAbsent, bool tryAgain);
    Task<std::optional<std::int64_t>> CheckRegisterIsComplete();
    void AccountDatabaseError();
    Task<> GetUserData();
    Task<DBGetDataFaild> GetUserDataTask();
    void ReadSocialCaches(const Snapshot& tree);
    Task<> CheckAccountDeleteRequest();
    Task<> CancelRequestDeleteAccount();
    Task<> CheckAccountStatus();
    Task<> AccountBanned();
    Task<> CheckAccountMuted();
    Task<> FinishSignIn(bool isNewAccount);
    void FailSignIn(DBGetDataFaild failure, bool createIfAbsent = false);

    Task<> AsyncCreateMainDB();
    Task<> CreateCharacter(std::string username);
    Task<> CheckUsernameAvaibilty(std::string username);
    Task<> WriteCharacterProperties();
    Task<> GetCredentialsAndFinishAccount();

    void MainMenuOpened();
    void MainMenuClosed();
    void StartOtherNodeListeners();
    void HandleNewBanValue(std::int64_t newData);
    void HandleNewMuteValue(std::int64_t newData);
    void AddPlayerOnlineListener();
    void OnSignInEnded();
    void QuitGameDirectlyBeauceBanned();
    void ReturnToSignIn();
    void ForgetUser();
    Task<> WritePushTokenToDB();

    Task<std::optional<std::vector<FriendsData>>> LoadFriendList(std::string route, std::vector<std::string>& ids);
    void StartIncomingFriendInviteListener();
    void StartIncomingOpInviteListener();
    void StopSocialListeners();
    void NewFriendInviteEvent(const Snapshot& request);
    void NewOpInviteEvent(const Snapshot& invitation);
    Task<> NewFriendInviteArrived(std::string userID);
    void NewOpInvite(const OperationInviteData& invite);

    Future<FunctionResult> CallFunction(const std::string& name, Json arguments);
    Task<> CollectReward(Future<FunctionResult> report);
    Task<> StartGetCardData();
    Task<bool> GetCardData();

    Task<Result<void, Clan::ClanDataError>> LoadClan(std::string clanId);
    Task<> GetClanLeaderInfo();
    Task<> AddMoreMembersToDetails(std::size_t count);
    Task<bool> DoWorkMembersData(std::string userId);
    bool isUserInList(std::string_view userId) const { return GetClanMemberDetail(userId) != nullptr; }
    void StartUserClanListener();
    void StopUserClanListener();
    void OnChangeUserClanData(const Snapshot& clanId);
    void OnChangeClanTree(const Snapshot& part);
    void ClearAllClanData();

    std::unique_ptr<Listeners> listeners;
    Ref<SignInScreen> authSystem;
    std::string sessionUserId;
    std::int64_t m_serverOffset = 0;  ///< ms: the server's clock minus the device's.
    int presence = 0;                 ///< As last written.
    bool createThisSeason = false;    ///< This sign-in wrote the default record, so there is nothing to download.
    std::string pushToken;
    bool writtenThisSeason = false;  ///< The push token is stored once in a run.
    // When each listener was attached.
    std::int64_t friendInviteStartTime = 0;
    std::int64_t opInviteStartTime = 0;
    std::map<std::string, std::string> usernamesCache;
    std::map<std::string, Clan::Summary> clanSummaryCache;
};

}  // namespace Kestrum::Morvask2
