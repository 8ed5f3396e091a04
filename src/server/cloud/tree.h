#pragma once

#include <exception>

#include "online/cloud/error.h"
#include "online/cloud/query.h"
#include "online/cloud/snapshot.h"
#include "online/cloud/write.h"

namespace Server::Cloud {

using Engine::Json;
using Engine::Result;
using Online::Cloud::ErrorCode;
using Online::Cloud::Path;
using Online::Cloud::Query;
using Online::Cloud::Snapshot;
using Online::Cloud::Write;

/// Ends the request being served, which then changes nothing and answers `error`. The tree throws it
/// for a bad key or value or too large a read, so rules and functions need not test each step. It
/// never leaves the server.
struct Refusal : std::exception {
    explicit Refusal(Engine::Error error) : error(std::move(error)) {}
    Refusal(ErrorCode code, std::string message);

    const char* what() const noexcept override { return error.message.c_str(); }

    Engine::Error error;
};

/// The database as the server's own code reads it, free of access rules.
class Tree {
public:
    virtual ~Tree() = default;

    virtual Snapshot Read(const Path& path) const = 0;
    /// Costs the same however large the node is.
    virtual bool Exists(const Path& path) const = 0;
    /// Needs an index, and does not see the writes of a transaction that is still open.
    virtual Snapshot Find(const Query& query) const = 0;
};

}  // namespace Server::Cloud
