#pragma once

#include <chrono>

#include "online/cloud/identity_token.h"
#include "server/cloud/database/access_rules.h"

namespace Server::Cloud {

/// One call of a server function by a signed-in user who is not banned.
struct FunctionCall {
    const std::string& userId;
    Snapshot arguments;  ///< absent when called without data
    Transaction& tree;   ///< committed if the function succeeds, dropped if it fails
    const Online::Cloud::TokenSigner& signer;
};

/// A failure's message is the error key that the caller gets: `return Engine::Error{"notAvailable"};`
using Function = std::function<Result<Json>(FunctionCall&)>;

/// Lets clients query the children of `parent` by the value at `orderBy` in each.
struct Index {
    Path parent;
    Path orderBy;

    bool operator==(const Index&) const = default;
};

struct JobRun {
    Transaction& tree;
    /// Filled by the job: the sign-ins and e-mail addresses to erase together with its writes.
    std::vector<std::string> accountsToDelete = {};
};

/// Housekeeping, run at the start and then at intervals of the server's wall clock.
struct Job {
    std::chrono::milliseconds interval;
    std::function<void(JobRun&)> run;
};

/// Adds the server's own notes about a change, which are written together with it.
using Annotation = std::function<void(Transaction& notes, const LeafChange& change)>;

/// Everything that the cloud server knows about the game that it serves.
struct Definition {
    AccessRules rules;
    std::map<std::string, Function, std::less<>> functions;
    std::vector<Index> indexes;
    std::vector<Job> jobs;
    std::vector<Annotation> annotations;
    /// Removes all that the tree holds of a user whose account is being deleted.
    std::function<void(Transaction& tree, const std::string& userId)> removeUser;

    /// The tree's first content. Later starts bring in what has changed in the seed, but never over
    /// a value that an operator has changed or removed.
    Json seed;
    /// The remote configuration's keys and defaults. A key keeps the type of its default.
    Json remoteConfig = Json::object();
    /// Refuses a value of the right type that games could not use.
    std::function<Result<>(const std::string& key, const Json& value)> checkConfig;

    /// A banned user can call no function, and his identity tokens name him as banned. `now` is in Unix ms.
    std::function<bool(const Tree& tree, const std::string& userId, std::int64_t now)> isBanned;
    /// The name that a user's identity tokens carry: empty until the account is finished.
    std::function<std::string(const Tree& tree, const std::string& userId)> nameOf;
    /// The error key of a banned user's calls.
    std::string bannedErrorKey = "securityFail";
};

}  // namespace Server::Cloud
