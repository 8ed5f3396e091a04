// Leads a signed-in user to the main menu: reads the record, and checks for a pending deletion, bans and mutes.

#include "game/base/sound/ui_sound_manager.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/db_manager_internal.h"
#include "game/services/gateway/user_record.h"

namespace Kestrum::Morvask2 {
namespace {

Cloud::Path DeleteRequestPath() {
    return Cloud::Path(Roots::DeleteAccountRequest) / UserData::Instance()->GetUserId();
}

/// The file with the id of the user whose sign-in was stopped.
constexpr const char* StopFile = "stopped-sign-in.txt";

/// Removes a ban or mute on the server, and then from the player's record.
Task<bool> Lift(Cloud::Path route, std::int64_t OtherData::* value) {
    const bool isLifted = co_await Succeeds(Database().Remove(OwnPath(route)), "The ban or mute could not be lifted:");
    if (isLifted) {
        UserData::Instance()->other.*value = Rules::Never;
    }
    co_return isLifted;
}

Task<bool> RemoveBanValue() {
    return Lift(UserTree::Ban, &OtherData::banValue);
}

Task<bool> RemoveMuteValue() {
    return Lift(UserTree::Mute, &OtherData::muteValue);
}

}  // namespace

void SetAutoSignInBlocked(bool isBlocked) {
    const Storage& storage = App::Current().GetStorage();
    if (!isBlocked) {
        storage.Remove(StopFile);
    } else if (const Result<> written = storage.Write(StopFile, OwnId()); !written) {
        Log::Warning("The stopped sign-in cannot be remembered: {}", written.Failure().message);
    }
}

bool IsAutoSignInBlocked() {
    const std::optional<Cloud::User>& user = Database().CurrentUser();
    return user && App::Current().GetStorage().Read(StopFile).ValueOr("") == user->id;
}

void DBManager::CheckAndGetUserData(bool tryAgain) {
    RunSignInStep(AsyncCheckAndGetUserData(tryAgain));
}

void DBManager::RequestTryAgainReceiveData(DBGetDataFaild failure) {
    switch (failure) {
        case DBGetDataFaild::CheckAccountReceiveError:
        case DBGetDataFaild::GetUserDataReceiveError: CheckAndGetUserData(true); break;
        case DBGetDataFaild::AccountDataProblem:
        case DBGetDataFaild::GetUserDataParseError: AccountDatabaseError(); break;
        case DBGetDataFaild::Unknow: break;
    }
}

void DBManager::AccountDatabaseError() {
    // Remembers guests, because a guest has no other way back to his record, which may be repaired later.
    Database().SignOut(Cloud::Client::Guest::Keep);
    Screen().HideLoading();
    Screen().SetSignInMethods(true);
}

void DBManager::FailSignIn(DBGetDataFaild failure) {
    // Without a user no retry can succeed. `AccountDataProblem` shows a panel that leads back to the sign-in methods.
    const bool canRetry = Database().CurrentUser().has_value();
    Screen().HideLoading();
    Screen().SetAuthFaild(true, canRetry ? failure : DBGetDataFaild::AccountDataProblem);
}

Task<> DBManager::AsyncCheckAndGetUserData(bool tryAgain) {
    if (tryAgain) {
        co_await Delay::Real(RetrySeconds);
    }
    if (RemoteConfigManager::Instance()->internetReability) {
        Screen().ShowLoading("connectionInfo");
        while (!co_await CheckInternetConnection()) {
            co_await Screen().AskToReconnect();
            co_await Delay::Real(RetrySeconds);
        }
        Screen().ShowLoading("dataInfo");
    }

    const std::optional<std::int64_t> accountStatus = co_await CheckRegisterIsComplete();
    if (!accountStatus) {
        FailSignIn(DBGetDataFaild::CheckAccountReceiveError);
    } else if (accountStatus > 0) {
        co_await GetUserData();
    } else if (accountStatus == 0) {
        Events::Get().UserDidntComplateAccount.Call();
    } else {
        co_await AsyncCreateMainDB();  // The connection was lost after the sign-up, before the record was stored.
    }
}

/// Returns when the account was completed: 0 if it has no character yet, `Rules::Never` if it has no record, and
/// nothing if the read fails.
Task<std::optional<std::int64_t>> DBManager::CheckRegisterIsComplete() {
    const auto mark = co_await ReadNode(OwnPath(UserTree::RegisterIsComplete), "The account could not be checked:");
    if (!mark) {
        co_return std::nullopt;
    }
    co_return mark->Exists() ? Int64Of(*mark) : Rules::Never;
}

Task<> DBManager::GetUserData() {
    if (const DBGetDataFaild failure = co_await GetUserDataTask(); failure != DBGetDataFaild::Unknow) {
        FailSignIn(failure);
        co_return;
    }
    UI::Sound::UISoundManager::RequestUISound(UI::Sound::SoundType::Login);
    co_await CheckAccountDeleteRequest();
}

Task<> DBManager::CheckAccountDeleteRequest() {
    if (const std::int64_t requested = UserData::Instance()->GetDeleteAccountTimestamp(); requested != Rules::Never) {
        SetAutoSignInBlocked(true);
        Screen().SetAccountDeletePanel(requested);
    } else {
        co_await CheckAccountStatus();
    }
}

/// Downloads the player's record. Returns `Unknow` if nothing went wrong.
Task<DBGetDataFaild> DBManager::GetUserDataTask() {
    co_await GetServerOffset();  // tells which invitations of the record have expired
    const auto tree = co_await ReadNode(OwnPath(), "The record could not be downloaded:");
    const auto request = co_await ReadNode(DeleteRequestPath(), "Check Account Delete Request Error --->");
    if (!tree || !request) {
        co_return DBGetDataFaild::GetUserDataReceiveError;
    }
    UserData& user = *UserData::Instance();
    user.SetDeleteAccountTimestamp(Int64Of(request->Child("SentTime")).value_or(Rules::Never));
    if (!ReadUserRecord(*tree, user)) {
        co_return DBGetDataFaild::GetUserDataParseError;
    }
    friends->ReadSocialCaches(*tree);
    AddKeys(tree->At(UserTree::SentClanRequests), clans->SentInvitesClanIds);
    co_return DBGetDataFaild::Unknow;
}

Future<bool> DBManager::WriteDeleteAccountRequest() {
    return Start([]() -> Task<bool> {
        const bool isStored = co_await Succeeds(Database().Set(DeleteRequestPath() / "SentTime", Cloud::ServerTime()),
                                                "Request Delete Account Error --->");
        if (isStored) {
            UserData::Instance()->SetDeleteAccountTimestamp(GetCurrentTimeStamp());
        }
        co_return isStored;
    });
}

void DBManager::CancelAccountDeleteRequest() {
    RunSignInStep(CancelRequestDeleteAccount());
}

Task<> DBManager::CancelRequestDeleteAccount() {
    if (!co_await Succeeds(Database().Remove(DeleteRequestPath()), "Request Cancel Delete Account Error --->")) {
        FailSignIn(DBGetDataFaild::CheckAccountReceiveError);
        co_return;
    }
    UserData::Instance()->SetDeleteAccountTimestamp(Rules::Never);
    co_await CheckAccountStatus();
}

Task<> DBManager::CheckAccountStatus() {
    if (UserData::Instance()->other.banValue != Rules::Never) {
        co_await AccountBanned();
    } else {
        Start(CheckAccountMuted());
        co_await FinishSignIn(false);
    }
}

/// Shows a ban that is still in force. Removes one that has expired, and continues the sign-in.
Task<> DBManager::AccountBanned() {
    const std::int64_t ban = UserData::Instance()->other.banValue;
    if (ban != Rules::Permanent && !co_await GetServerOffset()) {
        FailSignIn(DBGetDataFaild::CheckAccountReceiveError);
        co_return;
    }
    if (Rules::IsInForce(ban, GetCurrentTimeStamp())) {
        SetAutoSignInBlocked(true);
        Screen().SetAccountBlockPanel(ban);
    } else if (co_await RemoveBanValue()) {
        co_await CheckAccountStatus();
    } else {
        FailSignIn(DBGetDataFaild::CheckAccountReceiveError);
    }
}

Task<> DBManager::CheckAccountMuted() {
    const std::int64_t mute = UserData::Instance()->other.muteValue;
    if (mute == Rules::Never || mute == Rules::Permanent || !co_await GetServerOffset()) {
        co_return;
    }
    if (TimeIsExpired(GetCurrentTimeStamp(), mute)) {
        co_await RemoveMuteValue();
    }
}

Task<> DBManager::FinishSignIn(bool isNewAccount) {
    AddPlayerOnlineListener();
    if (!co_await GetCredentials()) {
        FailSignIn(DBGetDataFaild::CheckAccountReceiveError);
        co_return;
    }
    SetAutoSignInBlocked(false);
    (isNewAccount ? Events::Get().AccountProcessCompleted : Events::Get().UserDataDownloaded).Call();
    clans->StartUserClanListener();
}

}  // namespace Kestrum::Morvask2
