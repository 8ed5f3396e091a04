#pragma once

#include <set>

#include "server/cloud/database/access_rules.h"
#include "server/cloud/outbox.h"

namespace Server::Cloud {

/// Every client's listeners. Each is filed under its node and under every node that its read rule looked at, so a write
/// finds the listeners that it concerns without visiting the others.
class Subscriptions {
public:
    Subscriptions(const AccessRules& rules, const Tree& tree, Outbox& outbox, int listenersPerWrite);

    /// Sends the node's present value. Throws `Refusal`.
    void Add(ConnectionId connection, std::int64_t listener, const std::string& userId, const Path& path,
             std::int64_t now);
    void Remove(ConnectionId connection, std::int64_t listener);
    void RemoveAll(ConnectionId connection);
    std::size_t Count(ConnectionId connection) const;
    void Clear();

    /// Ends those of the connection's listeners that its new user may not keep.
    void ChangeUser(ConnectionId connection, const std::string& userId, std::int64_t now);
    /// Reports changes that the tree already holds. `writer` is the user who made them; empty for the server itself.
    void Publish(const std::vector<LeafChange>& changes, std::int64_t now, const std::string& writer);
    /// How many events each connection's listeners have got since the last call.
    std::map<ConnectionId, int> TakeEventCounts() { return std::exchange(eventCounts, {}); }
    /// How many events listeners have got because of another user's writes, since the start.
    std::size_t EventsToOthers() const { return eventsToOthers; }

private:
    using Key = std::pair<ConnectionId, std::int64_t>;
    using PathIndex = std::map<std::string, std::set<Key>, std::less<>>;

    struct Subscription {
        std::string userId;
        Path path;
        bool seesAll = true;
        std::set<std::string> ruleReads = {};
    };

    /// Tells a listener of changes. `changes` is null if only the listener's right to read may have changed.
    void Tell(const Key& key, Json changes, std::int64_t now);
    /// The node's value, as a list of one change.
    Json WholeNode(const std::string& userId, const Path& path, std::int64_t now) const;
    std::vector<Key> KeysOf(ConnectionId connection) const;
    /// Whether the listener may read its node. Also updates `seesAll` and `ruleReads`.
    bool CheckRight(const Key& key, std::int64_t now);
    void EndForLostRight(const Key& key);

    const AccessRules& rules;
    const Tree& tree;
    Outbox& outbox;
    const int listenersPerWrite;
    std::map<Key, Subscription> all;
    PathIndex byNode;
    PathIndex byRuleRead;
    std::map<ConnectionId, int> eventCounts;
    std::size_t eventsToOthers = 0;
};

}  // namespace Server::Cloud
