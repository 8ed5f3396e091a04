#pragma once

#include <exception>

#include "online/cloud/error.h"

namespace Server::Cloud {

using Online::Cloud::ErrorCode;

/// Ends the request being served, which then changes nothing and answers `error`. The tree throws it
/// for a bad key or value or too large a read, so rules and functions need not test each step. It
/// never leaves the server.
struct Refusal : std::exception {
    explicit Refusal(Engine::Error error) : error(std::move(error)) {}
    Refusal(ErrorCode code, std::string message);

    const char* what() const noexcept override { return error.message.c_str(); }

    Engine::Error error;
};

/// What a client hears when no rule allows its request.
Refusal Denied();

}  // namespace Server::Cloud
