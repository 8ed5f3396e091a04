/*
 * Tells listeners of changes at or below their nodes, and ends them once their right to read is
 * gone. `all` holds the subscriptions, while `byNode` and `byRuleRead` index their keys by the
 * node listened to and by the nodes that the rules read at the last check; the three must change
 * together. `Publish` expects the tree to hold the changes already: it finds listeners through
 * both indexes, and `Tell` checks a listener's right anew before it sends the news.
 */
#include "server/cloud/database/subscriptions.h"

namespace Server::Cloud {
namespace {

/// A listener counts once towards `listenersPerWrite`, and once more for every `ChangesPerListener` changes that it
/// gets. When the largest clan ends, the listeners of one member together count about thirty times.
constexpr int ChangesPerListener = 32;

/// A tree that notes which of its nodes are read.
class WatchedTree final : public Tree {
public:
    explicit WatchedTree(const Tree& tree) : tree(tree) {}

    Snapshot Read(const Path& path) const override {
        // Noted before the reading, so that a node whose reading throws is watched too.
        reads.insert(path.Text());
        return tree.Read(path);
    }
    bool Exists(const Path& path) const override {
        reads.insert(path.Text());
        return tree.Exists(path);
    }
    Snapshot Find(const Query& query) const override {
        // Noting the parent is enough, as `Publish` also looks up the nodes above a change.
        reads.insert(query.parent.Text());
        return tree.Find(query);
    }

    mutable std::set<std::string> reads;

private:
    const Tree& tree;
};

template <class PathIndex, class Key>
void RemoveFromIndex(PathIndex& index, const std::string& path, const Key& key) {
    // The path must be in the index, since the result of `find` is used unchecked. Empty sets are
    // erased, so an entry for a node means that some listener still needs it.
    const auto entry = index.find(path);
    entry->second.erase(key);
    if (entry->second.empty()) {
        index.erase(entry);
    }
}

}  // namespace

Subscriptions::Subscriptions(const AccessRules& rules, const Tree& tree, Outbox& outbox, int listenersPerWrite)
    : rules(rules), tree(tree), outbox(outbox), listenersPerWrite(listenersPerWrite) {}

void Subscriptions::Add(ConnectionId connection, std::int64_t listener, const std::string& userId, const Path& path,
                        std::int64_t now) {
    if (!rules.MayRead(userId, now, tree, path)) {
        throw Denied();
    }
    Json whole = WholeNode(userId, path, now);
    const Key key(connection, listener);
    // Nothing has been stored before this, and `emplace` leaves an existing entry alone, so a
    // refusal here or above changes nothing.
    if (!all.emplace(key, Subscription{userId, path}).second) {
        throw Refusal(ErrorCode::BadRequest, "The listener exists already");
    }
    byNode[path.Text()].insert(key);
    // Called for its side effects: it fills `ruleReads` and `seesAll`. `MayRead` has already
    // allowed the listener.
    CheckRight(key, now);
    outbox.Send(connection, {{"listener", listener}, {"changes", std::move(whole)}});
}

void Subscriptions::Remove(ConnectionId connection, std::int64_t listener) {
    const auto removed = all.extract({connection, listener});
    if (!removed) {
        return;
    }
    RemoveFromIndex(byNode, removed.mapped().path.Text(), removed.key());
    for (const std::string& path : removed.mapped().ruleReads) {
        RemoveFromIndex(byRuleRead, path, removed.key());
    }
}

void Subscriptions::RemoveAll(ConnectionId connection) {
    for (const Key& key : KeysOf(connection)) {
        Remove(key.first, key.second);
    }
}

std::size_t Subscriptions::Count(ConnectionId connection) const {
    return KeysOf(connection).size();
}

void Subscriptions::Clear() {
    all.clear();
    byNode.clear();
    byRuleRead.clear();
}

void Subscriptions::ChangeUser(ConnectionId connection, const std::string& userId, std::int64_t now) {
    for (const Key& key : KeysOf(connection)) {
        all.at(key).userId = userId;
        if (!CheckRight(key, now)) {
            EndForLostRight(key);
        }
    }
}

void Subscriptions::Publish(const std::vector<LeafChange>& changes, std::int64_t now, const std::string& writer) {
    std::map<std::string_view, Json> news;  // by node, because all who listen to a node get the same changes
    for (const LeafChange& change : changes) {
        ForEachAncestor(change.path, [&](std::string_view node) {
            // Makes an entry even where nobody listens, because `byRuleRead` is looked up by the
            // same nodes below.
            Json& list = news[node];
            if (byNode.contains(node)) {
                // A change of Users/7/Level reaches a listener at Users/7 as ["Level", value].
                list.push_back(Json::array({change.path.RelativeTo(Path(node)).Text(), change.after}));
            }
        });
    }
    std::map<Key, const Json*> concerned;  // null if only the listener's right to read may have changed
    for (const auto& [node, list] : news) {
        if (const auto watching = byRuleRead.find(node); watching != byRuleRead.end()) {
            for (const Key& key : watching->second) {
                // Keeps a list that is already there, and the assignment below replaces a null, so
                // the order of the nodes does not matter.
                concerned.try_emplace(key);
            }
        }
        if (const auto listening = byNode.find(node); listening != byNode.end()) {
            for (const Key& key : listening->second) {
                concerned[key] = &list;
            }
        }
    }
    std::map<ConnectionId, int> counts;
    for (const auto& [key, list] : concerned) {
        eventsToOthers += all.at(key).userId == writer ? 0 : 1;
        int& count = counts[key.first];
        // A listener with 70 changes counts 1 + 70 / 32 = 3. Once the connection is over the
        // limit, its remaining listeners are not told either.
        count += 1 + (list ? static_cast<int>(list->size()) / ChangesPerListener : 0);
        if (count > listenersPerWrite) {
            outbox.Overflow(key.first);
        } else {
            Tell(key, list ? *list : Json(), now);
        }
    }
    for (const auto& [connection, count] : counts) {
        eventCounts[connection] += count;
    }
}

void Subscriptions::Tell(const Key& key, Json changes, std::int64_t now) {
    const Subscription& subscription = all.at(key);
    // Must be read before `CheckRight`, which overwrites it.
    const bool sawAll = subscription.seesAll;
    if (!CheckRight(key, now)) {
        EndForLostRight(key);
        return;
    }
    // A mask may also have hidden or revealed values that were not written.
    if (!sawAll || !subscription.seesAll) {
        try {
            changes = WholeNode(subscription.userId, subscription.path, now);
        } catch (const Refusal&) {
            EndForLostRight(key);  // the node cannot be read
            return;
        }
    }
    // Null means that just the right was in question and the user saw everything before and after,
    // so there is nothing new to tell.
    if (!changes.is_null()) {
        outbox.Send(key.first, {{"listener", key.second}, {"changes", std::move(changes)}});
    }
}

Json Subscriptions::WholeNode(const std::string& userId, const Path& path, std::int64_t now) const {
    // Shaped like a list of changes with one entry, whose empty path is the node itself.
    return Json::array({Json::array({"", rules.Read(userId, now, tree, path).Value()})});
}

std::vector<Subscriptions::Key> Subscriptions::KeysOf(ConnectionId connection) const {
    std::vector<Key> keys;
    // Keys sort by connection and then by listener, so a connection's keys lie together, from the
    // smallest possible listener on.
    for (auto entry = all.lower_bound({connection, std::numeric_limits<std::int64_t>::min()});
         entry != all.end() && entry->first.first == connection; ++entry) {
        keys.push_back(entry->first);
    }
    return keys;
}

bool Subscriptions::CheckRight(const Key& key, std::int64_t now) {
    Subscription& subscription = all.at(key);
    const WatchedTree watched(tree);
    bool allowed = false;
    try {
        subscription.seesAll = rules.SeesAll(subscription.userId, now, watched, subscription.path);
        allowed = rules.MayRead(subscription.userId, now, watched, subscription.path);
    } catch (const Refusal&) {
        allowed = false;  // a value on which the right depends cannot be read
    }
    // The old paths must go before the new ones are added, or a path in both sets would be lost.
    for (const std::string& path : std::exchange(subscription.ruleReads, std::move(watched.reads))) {
        RemoveFromIndex(byRuleRead, path, key);
    }
    for (const std::string& path : subscription.ruleReads) {
        byRuleRead[path].insert(key);
    }
    return allowed;
}

void Subscriptions::EndForLostRight(const Key& key) {
    // The client gets the same error as for a listener that is denied from the start.
    const Engine::Error error = Denied().error;
    outbox.Send(key.first, {{"listener", key.second}, {"error", error.code}, {"message", error.message}});
    Remove(key.first, key.second);
}

}  // namespace Server::Cloud
