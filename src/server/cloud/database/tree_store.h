#pragma once

#include <limits>

#include "server/cloud/definition.h"

namespace Server::Cloud {

class Sqlite;

/// The tree on disk: one row for each plain value, keyed by its path. A subtree is a range of rows, so the cost of
/// reading or writing depends on what is touched, not on the size of the tree.
class TreeStore final : public Tree {
public:
    static constexpr std::size_t Unlimited = std::numeric_limits<std::size_t>::max();

    /// Builds the indexes anew when they differ from the last run's.
    TreeStore(Sqlite& sqlite, std::vector<Index> indexes);

    Snapshot Read(const Path& path) const override;
    bool Exists(const Path& path) const override;
    Snapshot Find(const Query& query) const override;

    Json ValueAt(const Path& path) const;
    /// The first of the plain values at or below `path`. Costs the same however large the node is.
    std::optional<Write> FirstLeaf(const Path& path) const;
    /// The ancestor of `path` that holds a plain value, if one does.
    std::optional<Path> FindLeafAbove(const Path& path) const;
    /// Makes all changes, or none when one is refused.
    void Apply(const std::vector<LeafChange>& changes);

    /// From now on, reading more than this in all is refused.
    void LimitReading(std::size_t bytes);
    /// What all reads so far have cost: their text, and something for each row.
    std::size_t BytesRead() const { return bytesRead; }

private:
    struct RowRange;

    Json ReadRows(const RowRange& range) const;
    /// Reads one child that a query has found, but only the parts that the query shows.
    Snapshot ReadFound(const Path& child, const Query& query) const;
    std::int64_t CountChildren(const Path& path) const;
    /// Runs a read, which is refused if it meets a damaged page. What has been written stays.
    template <class Read>
    auto Guard(Read read) const;
    void Apply(const LeafChange& change);
    void RebuildIndexes();
    void UpdateIndex(std::size_t number, const LeafChange& change);

    Sqlite& sqlite;
    std::vector<Index> indexes;
    mutable std::size_t bytesRead = 0;
    std::size_t readingEnd = Unlimited;
};

}  // namespace Server::Cloud
