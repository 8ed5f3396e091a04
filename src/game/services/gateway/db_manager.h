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

/// The "other" types tell the operators nothing without a description.
constexpr bool NeedsDescription(ReportType type) {
    using enum ReportType;
    return type == GeneralOther || type == Player_Report_Other || type == Store_Other;
}

/// The gateway to the cloud. It brings the player from start-up to the menu, calls the server's functions, and owns the
/// listeners and caches of the player's data. Each section below has its own source file in gateway/. Friends, clans
/// and the store have gateways of their own.
///
/// Failures are returned, not thrown. A function that returns a Future has started at once and runs to its end whether
/// or not anyone waits. One that returns a Task only reads, and must be awaited. Times are Unix milliseconds.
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
    bool JoinGameFromLobby = false;  ///< The player has entered a room from the menu.

    // ---- Time, connection and service settings

    /// The server's current time, or the device's own until GetServerOffset has succeeded.
    static std::int64_t GetCurrentTimeStamp();
    static bool TimeIsExpired(std::int64_t currentTime, std::int64_t endTime) { return endTime <= currentTime; }
    /// Whether `timeValue` is 0 or differs from now by more than `elapsedSecond` whole seconds in either direction.
    static bool TimeIsExpired(std::int64_t timeValue, int elapsedSecond);
    /// Whether at least `hours` have passed since `timestamp`, or `timestamp` is `Rules::Never`.
    static bool IsPassed(std::int64_t timestamp, float hours);
    Future<bool> GetServerOffset();
    /// The first three parts of the app's version.
    static std::string GetRelayAppVersion();

    /// Whether the remotely configured address answers 204.
    Task<bool> CheckInternetConnection();
    /// Calls CheckInternetConnection, but returns true at once if the remote switch "InternetReability" is off.
    Task<bool> CheckInternetConnectionIfEnabled();
    Future<bool> GetCredentials();

    // Filled by GetCredentials.
    bool VoiceState = false;
    std::string VServer;
    std::string VDomain;
    std::string VTokenIssuer;
    std::string PNK;                                ///< The relay's application id.
    std::map<std::string, std::string> relayHosts;  ///< "host:port" by region token.

    // ---- Start-up and sign-in. These drive the SignInScreen, and report through the event bus.

    void RequestTryAgainInit(MainInitFaild failure);
    /// Makes this user the signed-in player, and clears what an earlier sign-in has left.
    void BeginSession(const std::string& userId);
    /// Reads the player's account, and opens the menu, the character creation or a notice.
    void CheckAndGetUserData(bool tryAgain);
    void RequestTryAgainReceiveData(DBGetDataFaild failure);
    /// Stores the record of a new account, then raises `AccountProcessSetup2`. Repeats failed attempts.
    void CreateMainUserDatabase();
    /// Gives the new account this name, and the face and flag of the player's record. Raises `UsernameError` if that
    /// fails.
    void CreateSecondDatabase(const std::string& username);
    void CancelAccountDeleteRequest();

    // ---- The session

    /// Stores `Rules::Offline`, `Rules::InMenu` or the number of a room. Does nothing while nobody is signed in.
    void SetPlayerOnlineStatus(int state);
    Future<bool> WriteDeleteAccountRequest();
    void RemoveAllUserListener();
    void SignOut();

    /// Raised when a ban or an expired sign-in leads back to the sign-in scene. The loading screen then shows the
    /// progress.
    Signal<SceneLoad> sentBackToSignIn;

    // ---- Server functions. They change nothing in the record.

    Future<FunctionResult> CallKillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId,
                                                bool isHeadshot);
    Future<FunctionResult> CallPlayerSandboxDeath();
    Future<FunctionResult> CallCompleteSandboxTask(int startTime, TaskType type, TaskClass taskClass);
    Future<FunctionResult> CallChangeUsername(const std::string& requestedUsername);
    /// Returns the localised message for a failed call's key.
    static std::string GetFunctionErrorMessage(std::string_view returnKey);

    // ---- Progress

    // Reports from a match. What the player earns appears in his record a moment later.
    void KillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId, bool isHeadshot);
    void AddDeathStats();
    /// `startTime` identifies the task. The server pays for each task only once, even if the player leaves after
    /// winning and returns before the task has ended.
    void CompleteSandboxTask(int startTime, TaskType type, TaskClass taskClass);

    /// Copies the balances from the server into the player's record, which raises `ChangeMoney` and `ChangeRoomCard`.
    Future<> RefreshMoney();
    /// Returns the stored total.
    Task<std::optional<int>> RefreshExperience();
    /// Stores the record's flag.
    Future<bool> SetSoldierFlag();

    Task<Bonus> GetBonus();

    // ---- Reports. One of an "other" kind is sent only with a description.

    void SendGeneralReport(ReportType type, const std::string& description);
    /// `chatLog` is sent only with reports of verbal abuse and spam.
    void SendPlayerReport(ReportType type, const std::string& description, const std::string& userId,
                          const std::string& chatLog = {});
    void SendStoreReport(ReportType type, const std::string& description);

    // ---- Other players

    /// Returns nothing if a read fails. If there is no such player, `userId` is `OtherPlayer::NotFound`.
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
    /// Also tells the player if the server has ended his sign-in.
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
    std::int64_t m_serverOffset = 0;  ///< The server's clock minus the device's (ms).
    std::int64_t calendarLead = 0;    ///< The device's calendar time minus its steady clock, as of the last frame (ms).
    int presence = 0;                 ///< As last written.
    bool createThisSeason = false;    ///< This sign-in created the record, so there is nothing to download.
    bool metAnotherServer = false;    ///< The last connection test reached a server that is not the game's.
    bool signInHasEnded = false;      ///< The server has ended the sign-in, but the player has not been told yet.
    std::string pushToken;
    bool writtenThisSeason = false;  ///< The push token was stored in this run.
    std::map<std::string, std::string> usernamesCache;
};

}  // namespace Kestrum::Morvask2
