// A new account is made in two steps: the default record, and then the character.

#include "game/services/gateway/db_manager_internal.h"
#include "game/services/gateway/user_record.h"
#include "rules/names.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr int TRY_WAIT_MILISECOND = 5000;
/// How many attempts to store the default record may fail before the player is asked whether to try again.
constexpr int AttemptsUnasked = 2;

using enum DBManager::UsernameRefusal;

/// Fills the player's record and the tree on the server with the values of a new account.
Task<bool> CreateMainDatabaseTask() {
    UserData& user = *UserData::Instance();
    FillDefaultRecord(user);
    const auto record = WritesOf(OwnPath(), Rules::DefaultUserRecord(user.GetCountryFlag()));
    return Succeeds(Database().Update(record), "The default record could not be written:");
}

/// Returns whether the name is free or already the player's own, or nothing if the read fails.
Task<std::optional<bool>> CheckUsernameTask(std::string username) {
    const auto owner = co_await ReadNode(NamePath(username), "The name could not be checked:");
    if (!owner) {
        co_return std::nullopt;
    }
    co_return !owner->Exists() || owner->Text() == UserData::Instance()->GetUserId();
}

/// Reserves the name, and releases the name that an earlier attempt has reserved. Returns nothing if it succeeds, and
/// otherwise the argument of `UsernameError`.
Task<std::optional<int>> WriteUsernameTask(std::string username) {
    const auto earlierName = co_await ReadNode(OwnPath(UserTree::Username), "The name could not be checked:");
    if (!earlierName) {
        co_return RequestFailed;
    }
    std::vector<Cloud::Write> reservation{{NamePath(username), UserData::Instance()->GetUserId()},
                                          {OwnPath(UserTree::Username), username}};
    if (earlierName->Exists() && earlierName->Text() != username) {
        reservation.push_back({NamePath(earlierName->Text()), nullptr});
    }
    if (const Result<> reserved = co_await Database().Update(reservation); !reserved) {
        // The server denies the update if another player has reserved the name first.
        co_return Cloud::CodeOf(reserved.Failure()) == Cloud::ErrorCode::Denied ? NameTaken : RequestFailed;
    }
    UserData::Instance()->SetUsername(username);
    co_return std::nullopt;
}

Task<bool> WriteCharacterPropertiesTask() {
    const UserData& user = *UserData::Instance();
    const std::vector<Cloud::Write> character{{OwnPath(UserTree::CountryFlag), user.GetCountryFlag()},
                                              {OwnPath(UserTree::Face), user.characterDetails.GetFaceIndex()},
                                              {OwnPath(UserTree::RegisterIsComplete), Cloud::ServerTime()}};
    return Succeeds(Database().Update(character), "The character could not be written:");
}

}  // namespace

void DBManager::CreateMainUserDatabase() {
    RunSignInStep(AsyncCreateMainDB());
}

Task<> DBManager::AsyncCreateMainDB() {
    for (int refusals = 0; Database().CurrentUser();) {
        if (co_await CheckInternetConnectionIfEnabled()) {
            if (co_await CreateMainDatabaseTask()) {
                createThisSeason = true;
                Events::Get().AccountProcessSetup2.Call();
                co_return;
            }
            if (++refusals == AttemptsUnasked) {
                FailSignIn(DBGetDataFaild::CheckAccountReceiveError);
                co_return;
            }
            co_await Delay::Real(TRY_WAIT_MILISECOND / 1000.0);
        } else {
            co_await Screen().AskToReconnect();
        }
        co_await Delay::Real(TRY_WAIT_MILISECOND / 1000.0);
    }
    FailSignIn(DBGetDataFaild::AccountDataProblem);
}

void DBManager::CreateSecondDatabase(const std::string& username) {
    RunSignInStep(CreateCharacter(username));
}

Task<> DBManager::CreateCharacter(std::string username) {
    if (!co_await CheckInternetConnectionIfEnabled()) {
        co_await Screen().AskToReconnect();
        Screen().RestoreUsernameInput();
    } else if ((co_await CheckRegisterIsComplete()).value_or(0) > 0) {
        // The character exists already, because an earlier attempt was stored but its answer was lost. The server would
        // refuse a second one.
        co_await GetUserData();
    } else {
        co_await CheckUsernameAvaibilty(username);
    }
}

Task<> DBManager::CheckUsernameAvaibilty(std::string username) {
    std::optional<bool> usernameIsAviable;
    if (Rules::IsValidUsername(username)) {
        usernameIsAviable = co_await CheckUsernameTask(username);
    }
    if (usernameIsAviable != true) {
        Events::Get().UsernameError.Call(usernameIsAviable.has_value() ? NameTaken : RequestFailed);
    } else if (const std::optional<int> refusal = co_await WriteUsernameTask(username)) {
        Events::Get().UsernameError.Call(*refusal);
    } else {
        co_await WriteCharacterProperties();
    }
}

Task<> DBManager::WriteCharacterProperties() {
    if (!co_await WriteCharacterPropertiesTask()) {
        Events::Get().UsernameError.Call(RequestFailed);
    } else if (createThisSeason) {
        co_await GetCredentialsAndFinishAccount();
    } else {
        co_await GetUserData();
    }
}

Task<> DBManager::GetCredentialsAndFinishAccount() {
    co_await GetServerOffset();  // because the record has the server's time
    UserData::Instance()->other.registerDateValue = GetCurrentTimeStamp();
    co_await FinishSignIn(true);
}

}  // namespace Kestrum::Morvask2
