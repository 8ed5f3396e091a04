#pragma once

#include <memory>

#include "engine/core/json.h"
#include "online/cloud/path.h"

namespace Online::Cloud {

/// A node as it was when read: immutable and cheap to copy. An absent node is a snapshot too, so
/// `snapshot.At("5-Others/Ban").AsInt64().value_or(-1)` needs no test on the way down.
class Snapshot {
public:
    Snapshot() = default;
    Snapshot(std::string key, Engine::Json value);
    /// The answer to a query. Its children keep the order of `children`.
    static Snapshot InOrder(std::string key, const std::vector<Snapshot>& children);

    const std::string& Key() const { return key; }
    bool Exists() const;
    /// Null when absent. A node with children is always an object, even if written as an array.
    const Engine::Json& Value() const;

    /// `childKey` is a single key. An invalid key gives an absent node.
    Snapshot Child(std::string_view childKey) const;
    Snapshot Child(std::int64_t childKey) const;
    Snapshot At(const Path& route) const;
    bool HasChild(std::string_view childKey) const;
    std::size_t ChildCount() const;
    /// Returns the children in key order, or in the query's order.
    std::vector<Snapshot> Children() const;

    // Each returns nothing if the node is absent, of another type or out of range.
    std::optional<int> AsInt() const;
    std::optional<std::int64_t> AsInt64() const;
    std::optional<bool> AsBool() const;
    std::optional<std::string> AsString() const;

    /// Any value as text: a string as it is, "12", "0.5", "true", JSON for a node with children, and "" when absent.
    std::string Text() const;

private:
    std::string key;
    std::shared_ptr<const Engine::Json> value;  ///< points into the tree that was read, and keeps it alive
    std::shared_ptr<const std::vector<std::string>> order;
};

}  // namespace Online::Cloud
