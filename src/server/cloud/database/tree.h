#pragma once

#include "online/cloud/query.h"
#include "online/cloud/snapshot.h"
#include "online/cloud/write.h"
#include "server/cloud/refusal.h"

namespace Server::Cloud {

using Engine::Json;
using Engine::Result;
using Online::Cloud::Path;
using Online::Cloud::Query;
using Online::Cloud::Snapshot;
using Online::Cloud::Write;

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

/// Calls `visit` with the text of the root, of each node on the way down, and of `path` itself.
template <typename Visit>
void ForEachAncestor(const Path& path, Visit visit) {
    const std::string_view text = path.Text();
    visit(std::string_view());
    for (std::size_t end = 1; end <= text.size(); ++end) {
        if (end == text.size() || text[end] == '/') {
            visit(text.substr(0, end));
        }
    }
}

}  // namespace Server::Cloud
