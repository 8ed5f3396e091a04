/// What the sign-in scene tells the player about a form or a failed request.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Kestrum::Morvask2::AuthMessages {

// These answer the key of the complaint, or nothing for input that may be sent.

std::optional<std::string_view> CheckRegistration(std::string_view mail, std::string_view password,
                                                  std::string_view passwordAgain);
std::optional<std::string_view> CheckUsername(std::string_view typed);

// These take an error code of the cloud or `AuthManager::TimedOut`, and answer localised text. A failure that the
// player cannot mend carries a number to quote to the support.

std::string OfSignIn(int code);
std::string OfPasswordReset(int code);
std::string OfRegistration(int code);
std::string OfEmailLink(int code);
std::string OfGuest(int code);
/// For the argument of `UsernameError`.
std::string OfUsername(int code);

}  // namespace Kestrum::Morvask2::AuthMessages
