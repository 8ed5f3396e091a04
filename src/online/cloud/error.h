#pragma once

#include <string>

#include "engine/core/result.h"

namespace Online::Cloud {

/// The `code` of every error that the cloud client answers. The numbers are wire values, and the
/// sign-in screen chooses its messages by them.
enum class ErrorCode {
    General = 1,
    AccountDisabled = 5,
    EmailInUse = 8,
    MalformedEmail = 11,
    WrongPassword = 12,
    TooManyAttempts = 13,
    UnknownEmail = 14,
    AlreadyLinked = 15,
    BadSignIn = 17,
    ExpiredSignIn = 18,
    Unreachable = 19,  ///< a write or call that was on its way may or may not have happened

    Denied = 100,      ///< by the access rules, or because nobody is signed in
    BadRequest = 101,  ///< a bad key or value, an unknown function, a query without an index
    TooLarge = 102,
    Function = 103,       ///< a server function refused; the message is its error key
    AnotherServer = 104,  ///< the server's certificate is not the one that the address names
    LockedSignIn = 105,   ///< the stored sign-in cannot be read, and signing in would overwrite it
};

Engine::Error MakeError(ErrorCode code, std::string message);
Engine::Error BadPathError();
ErrorCode CodeOf(const Engine::Error& error);

}  // namespace Online::Cloud
