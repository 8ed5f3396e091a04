/// The sign-in scene's messages about a form or a failed request.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Kestrum::Morvask2::AuthMessages {

// The next two return the text key of what is wrong with a form, or nothing if it may be sent.

std::optional<std::string_view> CheckRegistration(std::string_view mail, std::string_view password,
                                                  std::string_view passwordAgain);
std::optional<std::string_view> CheckUsername(std::string_view typed);

// The next functions take an error code of the cloud or `AuthManager::TimedOut`, and return localised text. If the
// player cannot do anything about a failure, the text has a number to quote to the support.

std::string OfSignIn(int code);
std::string OfPasswordReset(int code);
std::string OfRegistration(int code);
std::string OfEmailLink(int code);
std::string OfGuest(int code);
/// Takes the argument of `UsernameError`.
std::string OfUsername(int code);

}  // namespace Kestrum::Morvask2::AuthMessages
