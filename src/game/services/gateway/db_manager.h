#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "game/base/framework/singleton.h"
#include "game/services/gateway/server_function.h"
#include "game/services/gateway/sign_in_screen.h"
#include "game/services/record/other_players.h"
#include "rules/game_values.h"
#include "rules/prices.h"

namespace Online::Cloud {
class Snapshot;
}

namespace Kestrum::Morvask2 {

class ClanGateway;
class FriendsGateway;
class StoreGateway;

struct Bonus {
    bool ok = false;
    float softCoins = 1;  ///< Factors; 1 is no bonus.
    float experience = 1;
};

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
/// listeners and caches of the player's data. Each section below has its own source file in gateway/, and friends,
/// clans and the store each have a gateway of their own behind this one.
///
/// Failures are values. An operation that answers a Future is under way at once and runs to its end whether or not
/// anyone waits; one that answers a Task only reads, and must be awaited. Times are Unix milliseconds.
class DBManager final : public Singleton<DBManager> {
public:
    static constexpr int auth_timeout_miliseconds = 888'000;
    static constexpr int relay_connect_timeout_miliseconds = 888'000;
    /// The arguments of the event `UsernameError`.
    enum UsernameRefusal { RequestFailed = 0, NameTaken = 1 };

    DBManager();
    ~DBManager() override;

    void OnCreate() override;
    void OnUpdate() override;

    Ref<FriendsGateway> friends;
    Ref<ClanGateway> clans;
    Ref<StoreGateway> store;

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
    void CheckAndGetUserData(bool tryAgain);
    void RequestTryAgainReceiveData(DBGetDataFaild failure);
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

    // ---- Server functions. They change nothing in the record.

    Future<FunctionResult> CallKillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId,
                                                bool isHeadshot);
    Future<FunctionResult> CallPlayerSandboxDeath();
    Future<FunctionResult> CallCompleteSandboxTask(int startTime, TaskType type, TaskClass taskClass);
    Future<FunctionResult> CallChangeUsername(const std::string& requestedUsername);
    /// What to tell the player, localised.
    static std::string GetFunctionErrorMessage(std::string_view returnKey);

    // ---- Progress

    // Reports of a match. What they earn reaches the player's record a moment later.
    void KillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId, bool isHeadshot);
    void AddDeathStats();
    /// The server pays only once for each task, which `startTime` tells: whoever has left a won one can be back before
    /// its completion.
    void CompleteSandboxTask(int startTime, TaskType type, TaskClass taskClass);

    /// Copies the stored balances into the record, which announces them.
    Future<> RefreshMoney();
    /// The stored total.
    Task<std::optional<int>> RefreshExperience();
    /// Stores the record's flag.
    Future<bool> SetSoldierFlag();

    Task<Bonus> GetBonus();

    // ---- Reports. One of an "other" kind is sent only with a description.

    void SendGeneralReport(ReportType type, const std::string& description);
    /// `chatLog` goes with verbal abuse and spam only.
    void SendPlayerReport(ReportType type, const std::string& description, const std::string& userId,
                          const std::string& chatLog = {});
    void SendStoreReport(ReportType type, const std::string& description);

    // ---- Other players

    /// Nothing when a read fails. The `userId` is `OtherPlayer::NotFound` when there is no such player.
    Task<std::optional<OtherPlayer>> GetUserDataWithUseranme(std::string username);
    Task<std::optional<OtherPlayer>> GetUserDataWithUserId(std::string userId);
    /// Re-reads the player's own name and raises `OnUsernameChange`.
    Future<> RefreshUsername();
    /// Cached for the whole run.
    Task<std::optional<std::string>> GetUsernameWithUserID(std::string userId);

private:
    using Snapshot = Online::Cloud::Snapshot;
    struct Listeners;

    void RunSignInStep(Task<> step);
    SignInScreen& Screen();
    Task<bool> Probe(std::string url);
    Task<bool> CheckInternetConnectionRaw();
    Task<> RenewServerOffset();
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
    /// Tells the player too if a sign-in has been ended.
    void ShowSignInMethods();

    Task<> AsyncCheckAndGetUserData(bool tryAgain);
    Task<std::optional<std::int64_t>> CheckRegisterIsComplete();
    void AccountDatabaseError();
    Task<> GetUserData();
    Task<DBGetDataFaild> GetUserDataTask();
    Task<> CheckAccountDeleteRequest();
    Task<> CancelRequestDeleteAccount();
    Task<> CheckAccountStatus();
    Task<> AccountBanned();
    Task<> CheckAccountMuted();
    Task<> FinishSignIn(bool isNewAccount);
    void FailSignIn(DBGetDataFaild failure);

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
    void HandleNewAdvertTime(std::int64_t newData);
    void HandleNewItems(const Snapshot& items);
    void AddPlayerOnlineListener();
    void OnSignInEnded();
    void QuitGameDirectlyBeauceBanned();
    void ReturnToSignIn();
    void ForgetUser();
    Task<> WritePushTokenToDB();

    Task<> CollectReward(Future<FunctionResult> report);

    std::unique_ptr<Listeners> listeners;
    Ref<SignInScreen> authSystem;
    std::string sessionUserId;
    std::int64_t m_serverOffset = 0;  ///< ms: the server's clock minus the device's.
    std::int64_t calendarLead = 0;    ///< ms: the device's calendar minus its running time, as of the last frame.
    int presence = 0;                 ///< As last written.
    bool createThisSeason = false;    ///< This sign-in wrote the default record, so there is nothing to download.
    bool metAnotherServer = false;    ///< By the last probe: the address is an old one, or somebody else's.
    bool signInHasEnded = false;      ///< By the server, and the player has not been told yet.
    std::string pushToken;
    bool writtenThisSeason = false;  ///< The push token is stored once in a run.
    std::map<std::string, std::string> usernamesCache;
};

}  // namespace Kestrum::Morvask2
