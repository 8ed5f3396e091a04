// Leads from the opening of the sign-in scene to the sign-in methods or to an automatic sign-in.

#include "engine/core/text.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/db_manager_internal.h"
#include "online/replication/relay_service.h"
#include "rules/versions.h"

namespace Kestrum::Morvask2 {
namespace {

using enum Events::ManuelLogType;

constexpr const char* ENVIRONMENT = "production";
// Applies to each wait separately: a retry that finds the configuration still missing waits up to
// 20 seconds again.
constexpr double RemoteConfigLimitSeconds = 20;

/// Adds a line to the sign-in screen's hidden log.
void Report(const std::string& line, Events::ManuelLogType level = info) {
    Events::Get().SystemLoggerMessage.Call(line, level);
}

void ReportParts(std::string_view side, std::vector<std::string_view> parts) {
    parts.resize(3);
    Report(fmt::format("Split Result {} \n 0-{} \n 1-{} \n 2-{} ", side, parts[0], parts[1], parts[2]));
}

/// Signs in to the game services anonymously, unless already signed in. Returns false if that fails.
Task<bool> JoinGameServices(Cloud::GameServices& services) {
    // Kept from before Initialize, so that the log lines below can tell a repeated run from a
    // first one. It does not affect the result.
    const bool wasInitialized = services.IsInitialized();
    if (wasInitialized) {
        Report("GameServices Initilialized", success);
    } else if (!co_await services.Initialize(ENVIRONMENT)) {
        co_return false;
    }
    if (wasInitialized && !services.IsSignedIn()) {
        Report("Try Auth with AnonymouslyAsync");
    }
    if (!services.IsSignedIn() && !co_await services.SignInAnonymously()) {
        Report(wasInitialized ? "GameServices Init Faild" : "GameServices Fail", error);
        co_return false;
    }
    Report("GameServices Init Finish", success);
    co_return true;
}

// Returns at once if the configuration is already there, so both InitiliazeGameServices and
// InitiliazeCloud can call it. Returns false if the fetch is not complete in time.
Task<bool> WaitRemoteConfigs() {
    const Ref<RemoteConfigManager> config = RemoteConfigManager::Instance();
    if (!config->FetchComplete) {
        config->BeginFetch();
        Report("Wait Remote Confings...");
        // The lambda holds its own reference to the manager, which it needs while this task is
        // suspended.
        if (!co_await UntilOrTimeout([config] { return config->FetchComplete; }, RemoteConfigLimitSeconds)) {
            co_return false;
        }
        Report("Remote Config Data Downloaded.", success);
    }
    co_return true;
}

}  // namespace

// Finds the screen on first use and keeps it until AuthSceneClosed clears it.
SignInScreen& DBManager::Screen() {
    if (!authSystem) {
        authSystem = SignInScreen::Find();
    }
    return *authSystem;
}

void DBManager::RunSignInStep(Task<> step) {
    Screen().Start(std::move(step));
}

// Starts the chain CheckNetworkConnection, InitiliazeGameServices, InitiliazeCloud,
// AllInitiliazeFinish. Each stage awaits the next, and a stage that fails shows its panel and ends
// the chain.
void DBManager::AuthSceneOpened() {
    // The player leaves his room, which would otherwise keep his seat and load its match over this scene.
    if (auto* relay = GetApp().FindShared<Online::RelayService>()) {
        relay->LeaveRoom();
    }
    RunSignInStep(CheckNetworkConnection(false));
}

void DBManager::AuthSceneClosed() {
    Events::Get().AuthRemoveListener.Call();
    // The next sign-in scene has a screen of its own, so Screen() must search again.
    authSystem = nullptr;
}

// Resumes at the stage that failed instead of repeating the whole chain. Passing true makes that
// stage pause for RetrySeconds first; the stages after it run without a pause.
void DBManager::RequestTryAgainInit(MainInitFaild failure) {
    switch (failure) {
        case MainInitFaild::InternetFail:
        case MainInitFaild::AnotherServer: RunSignInStep(CheckNetworkConnection(true)); break;
        case MainInitFaild::GameServicesFail: RunSignInStep(InitiliazeGameServices(true)); break;
        case MainInitFaild::CloudFail: RunSignInStep(InitiliazeCloud(true)); break;
        default: break;
    }
}

// The value passed here decides where RequestTryAgainInit resumes, so it must name a stage whose
// repetition can cure the failure.
void DBManager::FailStartUp(MainInitFaild failure) {
    Screen().HideLoading();
    Screen().SetInitFaild(true, failure);
}

Task<> DBManager::CheckNetworkConnection(bool tryAgain) {
    Report("Start Initliaze...");
    Screen().SetSignInMethods(false);
    Screen().ShowLoading("connectionInfo");
    if (tryAgain) {
        co_await Delay::Real(RetrySeconds);
    }
    Report("Check Internet Connection....");
    if (!co_await CheckInternetConnectionRaw()) {
        // `metAnotherServer` separates a connection that something else answered from no
        // connection at all. Both are retried from this stage.
        FailStartUp(metAnotherServer ? MainInitFaild::AnotherServer : MainInitFaild::InternetFail);
        Report("Internet Fail!", error);
        co_return;
    }
    Report("Internet Successfully", success);
    co_await InitiliazeGameServices(false);
}

Task<> DBManager::InitiliazeGameServices(bool tryAgain) {
    Report("Start GameServices Initiliaze...");
    Screen().SetSignInMethods(false);
    Screen().ShowLoading("connectToService");
    if (tryAgain) {
        co_await Delay::Real(RetrySeconds);
    }
    // The configuration is awaited only after the services have been joined. Either failure leads
    // to the same retry, which passes quickly over the part that has already succeeded.
    if (!co_await JoinGameServices(CloudServices::Get().gameServices) || !co_await WaitRemoteConfigs()) {
        FailStartUp(MainInitFaild::GameServicesFail);
        co_return;
    }
    co_await InitiliazeCloud(false);
}

Task<> DBManager::InitiliazeCloud(bool tryAgain) {
    Screen().SetSignInMethods(false);
    Screen().ShowLoading("serverConnectInfo");
    Report("Starting Cloud Initiliaze...");
    if (tryAgain) {
        co_await Delay::Real(RetrySeconds);
    }
    // Normally complete by now, but a retry after CloudFail enters here directly, and
    // PassesVersionGate may have asked for a new fetch.
    if (!co_await WaitRemoteConfigs()) {
        FailStartUp(MainInitFaild::CloudFail);
        co_return;
    }
    // Checked only once the configuration is present. This ends the start-up without offering a
    // retry.
    if (RemoteConfigManager::Instance()->shoutdown) {
        GameShoutdown();
        co_return;
    }
    Report("Cloud-Init Status (1/7)");
    // Stages 2 to 6 only add a line to the log, because the client needs no preparation.
    constexpr int LastStage = 7;
    for (int stage = 2; stage < LastStage; ++stage) {
        Report(fmt::format("Cloud-Init Status ({}/7)", stage));
    }
    Report("Cloud-Init Finish (7/7)", success);
    co_await AllInitiliazeFinish();
}

void DBManager::GameShoutdown() {
    Screen().HideLoading();
    Screen().GameShoutDown();
}

void DBManager::UpdateRequiredNotification() {
    Screen().SetUpdateRequiredPanel(true);
}

Task<> DBManager::AllInitiliazeFinish() {
    Report("All Init Finish.", success);
    Report("Starting Version Control...");
    Report("Version Control (0/5)");
    Screen().ShowLoading("checkVersion");
    // Comes before any automatic sign-in, so that a game that is too old does not resume a
    // session. The gate has already shown the reason when it returns false.
    if (!PassesVersionGate()) {
        co_return;
    }
    Report("Exit Version Control.");
    Report("Check Auto Login.");

    const bool autoLogin = RemoteConfigManager::Instance()->autoLogin;
    // The block applies to one user id: it is set when a sign-in stops at a ban or a pending
    // deletion, and removed when a sign-in finishes. A different cached user is therefore not held
    // back.
    if (autoLogin && Database().CurrentUser() && !IsAutoSignInBlocked()) {
        co_await ResumeCachedUser();
        co_return;
    }
    Report(autoLogin ? "No user saved in cache." : "Check Auto Login False.");
    ShowSignInMethods();
}

void DBManager::ShowSignInMethods() {
    Screen().HideLoading();
    Screen().SetSignInMethods(true);
    // The exchange clears the flag even if a user is present, so the notice about an ended sign-in
    // appears at most once for each time OnSignInEnded sets it.
    if (std::exchange(signInHasEnded, false) && !Database().CurrentUser()) {
        Events::Get().ThirdPartyAuthError.Call(static_cast<int>(Cloud::ErrorCode::ExpiredSignIn));
    }
}

bool DBManager::PassesVersionGate() {
    const std::string& lowest = RemoteConfigManager::Instance()->gameVersion;
    // This setting turns the check off, so it must be tested before the parsing below, which
    // expects numbers.
    if (lowest == Rules::AnyVersion) {
        return true;
    }
    // The split parts serve only the log; ParseVersion reads the full strings for the decision.
    const std::vector<std::string_view> remoteParts = Split(lowest, '.');
    const std::vector<std::string_view> localParts = Split(GetApp().Version(), '.');
    Report(fmt::format("Version Control (1/5) remote version:({}) current version:({})", lowest, GetApp().Version()));
    Report(
        fmt::format("Version Control (2/5) split Count: {} current split: {} ", remoteParts.size(), localParts.size()));
    ReportParts("Remote", remoteParts);
    ReportParts("Local", localParts);
    Report("Version Control (3/5)");
    Report("Version Control (4/5)");

    const std::optional<Rules::Version> remote = Rules::ParseVersion(lowest);
    const std::optional<Rules::Version> local = Rules::ParseVersion(GetApp().Version());
    if (!remote || !local) {
        Report("A version must begin with three whole numbers.", error);
        Report("Version Split Error!", error);
        // Only the operator can correct the version, so a retry must fetch the configuration again.
        RemoteConfigManager::Instance()->FetchComplete = false;
        // CloudFail makes the retry enter InitiliazeCloud, where the cleared FetchComplete leads
        // to a new fetch. The retry then reaches this check again.
        FailStartUp(MainInitFaild::CloudFail);
        return false;
    }
    // The configured version itself is still allowed: with a lowest version of 1.4.0, a game at
    // 1.4.0 passes.
    if (*local < *remote) {
        UpdateRequiredNotification();
        return false;
    }
    Report("Successfuly Versions (5/5)", success);
    return true;
}

// Ends in one of four ways: the automatic sign-in, the sign-in methods, the notice about
// agreements, or a failure panel.
Task<> DBManager::ResumeCachedUser() {
    Report("There is an account in the cache.");
    Screen().ShowLoading("loggingIn");
    Report("Check Auth Token");
    const bool hasToken = co_await AuthManager::Instance()->GetCloudAuthToken();
    // If there is no user, the server has ended the sign-in. No retry would help, so the sign-in methods are shown
    // below.
    const std::optional<Cloud::User> user = Database().CurrentUser();
    // A user without a token means that the sign-in still exists but could not be confirmed, so a
    // retry can make sense.
    if (!hasToken && user) {
        Log::Warning("Get Cloud User Token Errorn On Auto Login");
        // Retrying does not help with a disabled account, but the player may have another one.
        if (const Error& failure = AuthManager::Instance()->authTokenException;
            Cloud::CodeOf(failure) == Cloud::ErrorCode::AccountDisabled) {
            Screen().HideLoading();
            Screen().SetSignInMethods(true);
            Events::Get().ThirdPartyAuthError.Call(failure.code);
        } else {
            // The retry runs InitiliazeCloud and the version check again before it comes back to
            // the cached user.
            FailStartUp(MainInitFaild::CloudFail);
        }
        co_return;
    }
    if (user) {
        Screen().ShowLoading("identityVerified");
        Report("Token Succesfuly.");
    }

    // Without a user, ShowSignInMethods can also report the expired sign-in. A user who has not
    // accepted the agreements must choose a sign-in method again, while one who lacks only their
    // current version gets the notice below.
    if (!user || !Screen().agreementsAccept) {
        ShowSignInMethods();
    } else if (Screen().agreementsVersion) {
        Screen().SetSignInMethods(false);
        AuthManager::Instance()->AutoLogin(user->id);
    } else {
        Screen().OpenAgreementsUpdateNotice();
        Screen().HideLoading();
    }
}

}  // namespace Kestrum::Morvask2
