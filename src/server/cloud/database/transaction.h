#pragma once

#include <map>

#include "server/cloud/database/tree.h"

namespace Server::Cloud {

class TreeStore;

/// One plain value that a transaction writes or removes; null stands for absent.
struct LeafChange {
    Path path;
    Json before;
    Json after;
};

/// Writes that happen together or not at all. `Read` and `Exists` see the writes made so far. `Find` and everybody else
/// see them only once they have been applied to the database.
class Transaction final : public Tree {
public:
    Transaction(const TreeStore& store, std::int64_t now);

    Snapshot Read(const Path& path) const override;
    bool Exists(const Path& path) const override;
    Snapshot Find(const Query& query) const override;

    /// The value may hold `ServerTime()` and `Increment(n)`.
    void Set(const Path& path, Json value);
    void Remove(const Path& path);
    /// The server's clock in Unix milliseconds, the same for the whole transaction.
    std::int64_t Now() const { return now; }

    /// Every leaf that was written, changed or not, and every leaf that disappears with a replaced node. Removing an
    /// absent node gives one entry that is null before and after.
    std::vector<LeafChange> Changes() const;
    /// One leaf of each replaced node that has children, found without reading the others.
    std::vector<LeafChange> SampleChanges() const;

private:
    using Pending = std::map<std::string, Write, std::less<>>;

    Json ValueAt(const Path& path) const;
    /// The node's value if it has no children. Otherwise an object that may be incomplete, so that the cost does not
    /// grow with the node.
    Json PlainValueAt(const Path& path) const;
    void FillPlaceholders(const Path& path, Json& value) const;
    /// The key of the pending write at or above `path`.
    std::optional<std::string> FindCovering(const Path& path) const;
    std::vector<Pending::const_iterator> FindBelow(const Path& path) const;

    const TreeStore& store;
    std::int64_t now;
    Pending pending;  ///< by path; no path lies below another
};

}  // namespace Server::Cloud
