/*
 * Turns what the player types, and the error codes of failed requests, into what the sign-in scene
 * shows. The form checks return a bare text key, which still has to be localised, while the
 * request functions return finished text. Except for usernames, a request's code is searched in a
 * table of text keys first, and a code that is not there gives a general sentence with a short
 * number from a second table. No state is kept here, so the calls need no order.
 */
#include "game/services/gateway/auth_messages.h"

#include <algorithm>
#include <span>

#include <fmt/core.h>

#include "engine/core/text.h"
#include "game/base/localization/localization_system.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/db_manager.h"
#include "online/cloud/error.h"
#include "rules/names.h"

namespace Kestrum::Morvask2::AuthMessages {
namespace {

constexpr int ShortestPassword = 6;

using Online::Cloud::ErrorCode;

constexpr int UserDisabled = static_cast<int>(ErrorCode::AccountDisabled);
constexpr int EmailInUse = static_cast<int>(ErrorCode::EmailInUse);
constexpr int TooManyRequests = static_cast<int>(ErrorCode::TooManyAttempts);

struct Entry {
    int code;
    std::string_view text;
};

// The "Keys" tables have text keys for failures that the player can understand. The "Numbers" tables have error numbers
// for all others, which he can quote to the support.

constexpr Entry MailKeys[] = {{UserDisabled, "userDisabled"},
                              {static_cast<int>(ErrorCode::MalformedEmail), "invalidEmail"},
                              {static_cast<int>(ErrorCode::WrongPassword), "wrongPassword"},
                              {static_cast<int>(ErrorCode::UnknownEmail), "userNotFound"},
                              {static_cast<int>(ErrorCode::LockedSignIn), "signInLocked"},
                              {AuthManager::TimedOut, "timeOutError"}};
// The two tables list the same codes with different numbers, so a quoted number also tells which
// request failed: code 7 is "x111" here and "x121" at registration.
constexpr Entry SignInNumbers[] = {{1, "x110"}, {7, "x111"}, {19, "x112"}, {58, "x113"}, {60, "x114"}};
constexpr Entry RegistrationNumbers[] = {{1, "x120"}, {7, "x121"}, {19, "x122"}, {58, "x123"}, {60, "x124"}};

constexpr Entry GuestKeys[] = {{UserDisabled, "userDisabled"},
                               {static_cast<int>(ErrorCode::ExpiredSignIn), "signInExpired"},
                               {static_cast<int>(ErrorCode::LockedSignIn), "signInLocked"},
                               {998, "at3"},
                               {AuthManager::TimedOut, "timeOutError"}};
constexpr Entry GuestNumbers[] = {{-1, "x117"},  {0, "x116"},   {1, "x118"},   {2, "x119"},   {4, "x1110"},
                                  {7, "x1111"},  {10, "x1112"}, {13, "x1113"}, {15, "x1114"}, {16, "x1115"},
                                  {17, "x1116"}, {18, "x1117"}, {19, "x1118"}, {20, "x1119"}, {21, "x1120"},
                                  {58, "x1121"}, {59, "x1122"}, {60, "x1123"}, {65, "x1124"}, {997, "x210"}};

// Searches from the front, so the tables need no order. The returned view points to a string
// literal and stays valid after the call.
std::optional<std::string_view> Find(std::span<const Entry> table, int code) {
    const auto entry = std::ranges::find(table, code, &Entry::code);
    return entry == table.end() ? std::nullopt : std::optional(entry->text);
}

// `MailKeys` takes precedence over `numbers`, and a code in neither table gets `otherNumber`. For
// a registration, code 19 appends "x122" unless it is a mail key. The number follows the text
// directly, so any space between them must come from the localised text.
std::string OfMailRequest(int code, std::string_view baseKey, std::span<const Entry> numbers,
                          std::string_view otherNumber) {
    if (const auto key = Find(MailKeys, code)) {
        return LocalizationSystem::GetLocalisedValue(*key);
    }
    return LocalizationSystem::GetLocalisedValue(baseKey).append(Find(numbers, code).value_or(otherNumber));
}

}  // namespace

std::optional<std::string_view> CheckRegistration(std::string_view mail, std::string_view password,
                                                  std::string_view passwordAgain) {
    if (mail.empty() || password.empty() || passwordAgain.empty()) {
        return "notification1";
    }
    // Asks only for an "@" that is not the first character: "@b" fails, "a@" passes.
    if (const std::size_t atSign = mail.find('@'); atSign == 0 || atSign == std::string_view::npos) {
        return "notification8";
    }
    if (Utf16Length(password) < ShortestPassword) {
        return "notification6";
    }
    if (password != passwordAgain) {
        return "notification7";
    }
    return std::nullopt;
}

std::optional<std::string_view> CheckUsername(std::string_view typed) {
    // Every check below works on the trimmed name, but only a key is returned, so the caller still
    // holds the untrimmed text.
    const std::string_view name = Trim(typed);
    if (name.empty()) {
        return "at5";
    }
    if (Utf16Length(name) < Rules::ShortestFirstUsername) {
        return "at6";
    }
    if (!Rules::HasNoHiddenCharacters(name)) {
        return "usernameHidden";
    }
    if (!Rules::IsValidUsername(Rules::NormalizeUsername(name))) {
        return "usernameFirstInfo";
    }
    return std::nullopt;
}

std::string OfSignIn(int code) {
    if (code == TooManyRequests) {
        return LocalizationSystem::GetLocalisedValue("at2");
    }
    // Codes that a table knows read the same as for a password reset. Any other code is shown
    // itself, so that it is not lost behind the shared number: 5 would end in "[5] (x115)".
    if (Find(MailKeys, code) || Find(SignInNumbers, code)) {
        return OfPasswordReset(code);
    }
    return fmt::format("{} [{}] (x115)", LocalizationSystem::GetLocalisedValue("at2"), code);
}

std::string OfPasswordReset(int code) {
    return OfMailRequest(code, "at2", SignInNumbers, "x115");
}

std::string OfRegistration(int code) {
    return code == EmailInUse ? LocalizationSystem::GetLocalisedValue("emailAlreadyInUse")
                              : OfMailRequest(code, "signUpError", RegistrationNumbers, "x125");
}

std::string OfEmailLink(int code) {
    // A code without an entry becomes the number itself, for example 42 gives "x42", where
    // `OfRegistration` would give "x125". The formatted string is a temporary that lives until
    // `OfMailRequest` has returned, which is long enough because the text is appended there.
    return code == EmailInUse ? OfRegistration(code)
                              : OfMailRequest(code, "signUpError", RegistrationNumbers, fmt::format("x{}", code));
}

std::string OfGuest(int code) {
    if (const auto key = Find(GuestKeys, code)) {
        return LocalizationSystem::GetLocalisedValue(*key);
    }
    return fmt::format("{}\n({})", LocalizationSystem::GetLocalisedValue("at2"),
                       Find(GuestNumbers, code).value_or("x1125"));
}

std::string OfUsername(int code) {
    // A taken name and a timeout have their own texts. All other failures share "at1" and show no
    // number.
    if (code == DBManager::NameTaken) {
        return LocalizationSystem::GetLocalisedValue("at7");
    }
    return LocalizationSystem::GetLocalisedValue(code == AuthManager::TimedOut ? "timeOutError" : "at1");
}

}  // namespace Kestrum::Morvask2::AuthMessages
