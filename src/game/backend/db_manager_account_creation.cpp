// A new account is made in two steps: the default record, and then the character.

#include "game/backend/db_manager_internal.h"
#include "game/backend/user_record.h"
#include "rules/names.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr double WriteRetrySeconds = 5;

// The arguments of `UsernameError`.
constexpr int RequestFailed = 0;
constexpr int NameTaken = 1;

Cloud::Path NamePath(std::string_view username) {
    return Cloud::Path(Roots::Usernames) / username;
}

}  // namespace

void DBManager::CreateMainUserDatabase() {
    RunSignInStep(AsyncCreateMainDB());
}

// Tries until the record is stored or nobody is signed in any more. The user is checked again
// after each wait, and only the loss of the user leads to the failure at the end.
Task<> DBManager::AsyncCreateMainDB() {
    const Ref<UserData> user = UserData::Instance();
    while (Database().CurrentUser()) {
        if (co_await CheckInternetConnectionIfEnabled()) {
            FillDefaultRecord(*user);
            const auto record = WritesOf(OwnPath(), Rules::DefaultUserRecord(user->GetCountryFlag()));
            if (co_await Succeeds(Database().Update(record), "The default record could not be written:")) {
                // Set before the event that starts the next step, because CreateCharacter reads it
                // to decide whether the local data is already complete.
                createThisSeason = true;
                Events::Get().AccountProcessSetup2.Call();
                co_return;
            }
            co_await Delay::Real(WriteRetrySeconds);
        } else {
            co_await Screen().AskToReconnect();
        }
        co_await Delay::Real(WriteRetrySeconds);
    }
    FailSignIn(DBGetDataFaild::AccountDataProblem);
}

void DBManager::CreateSecondDatabase(const std::string& username) {
    RunSignInStep(CreateCharacter(username));
}

// The name is taken by value because the coroutine can outlive the string its caller passed by
// reference.
Task<> DBManager::CreateCharacter(std::string username) {
    if (!co_await CheckInternetConnectionIfEnabled()) {
        co_await Screen().AskToReconnect();
        Screen().RestoreUsernameInput();
        co_return;
    }
    // An earlier attempt may have been stored although its answer was lost; the server takes no second one.
    const auto mark = co_await ReadNode(OwnPath(UserTree::RegisterIsComplete), "The account could not be checked:");
    // A failed read leaves the mark empty and the attempt goes on; ReserveUsername does its own
    // reads and refuses if those fail too.
    if (mark && Int64Of(*mark) > 0) {
        co_await GetUserData();
        co_return;
    }
    // The name is secured before the character is written. If that write fails, the player keeps
    // the name, and a new attempt with it passes the owner check.
    if (const std::optional<int> refusal = co_await ReserveUsername(username)) {
        Events::Get().UsernameError.Call(*refusal);
        co_return;
    }

    const Ref<UserData> user = UserData::Instance();
    user->SetUsername(username);
    // The completion mark travels in the same update as the data it stands for, since a later
    // attempt that finds it skips this write.
    const std::vector<Cloud::Write> character{{OwnPath(UserTree::CountryFlag), user->GetCountryFlag()},
                                              {OwnPath(UserTree::Face), user->characterDetails.GetFaceIndex()},
                                              {OwnPath(UserTree::RegisterIsComplete), Cloud::ServerTime()}};
    if (!co_await Succeeds(Database().Update(character), "The character could not be written:")) {
        // A record made in this session matches the defaults filled in locally, so sign-in can
        // finish without loading. Otherwise the record dates from an earlier session and has to be
        // fetched.
        Events::Get().UsernameError.Call(RequestFailed);
    } else if (createThisSeason) {
        user->other.registerDateValue = GetCurrentTimeStamp();
        co_await FinishSignIn(true);
    } else {
        co_await GetUserData();
    }
}

/// Answers the argument of `UsernameError`, or nothing once the name is the player's.
Task<std::optional<int>> DBManager::ReserveUsername(std::string username) {
    if (!Rules::IsValidUsername(username)) {
        co_return RequestFailed;
    }
    const std::string userId = UserData::Instance()->GetUserId();
    const auto owner = co_await ReadNode(NamePath(username), "The name could not be checked:");
    const auto earlierName = co_await ReadNode(OwnPath(UserTree::Username), "The name could not be checked:");
    // An empty result is a failed read. A name that nobody holds still gives a node, one that does
    // not exist.
    if (!owner || !earlierName) {
        co_return RequestFailed;
    }
    if (owner->Exists() && owner->Text() != userId) {
        co_return NameTaken;
    }

    // The name points to the user and the user to the name, and one update sets both.
    std::vector<Cloud::Write> reservation{{NamePath(username), userId}, {OwnPath(UserTree::Username), username}};
    // Going from "ann" to "bob" also clears the entry of "ann". For an unchanged name this must be
    // skipped, or the same path would be both reserved and cleared.
    if (earlierName->Exists() && earlierName->Text() != username) {
        reservation.push_back({NamePath(earlierName->Text()), nullptr});
    }
    const Result<> reserved = co_await Database().Update(reservation);
    if (reserved) {
        co_return std::nullopt;
    }
    // The server never writes over a reservation, so a denial means that somebody else was quicker.
    co_return Cloud::CodeOf(reserved.Failure()) == Cloud::ErrorCode::Denied ? NameTaken : RequestFailed;
}

}  // namespace Kestrum::Morvask2
