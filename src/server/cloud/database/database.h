#pragma once

#include "engine/core/clock.h"
#include "server/cloud/database/subscriptions.h"
#include "server/cloud/database/tree_store.h"
#include "server/cloud/settings.h"
#include "server/cloud/sqlite.h"

namespace Server::Cloud {

/// The live database: the stored tree behind the access rules, with its listeners, functions and on-disconnect writes.
/// A call that throws `Refusal` has changed nothing. An empty user id stands for a connection that is not signed in.
class Database {
public:
    /// Applies the changes of the seed to the tree.
    Database(Sqlite& sqlite, const Definition& definition, const Online::Cloud::TokenSigner& signer,
             const Limits& limits, const Engine::Clock& clock, Outbox& outbox);

    // For clients.

    Snapshot Read(const std::string& userId, const Path& path);
    Snapshot Find(const std::string& userId, const Query& query);
    void Update(const std::string& userId, const std::vector<Write>& writes);
    Json Call(const std::string& userId, const std::string& name, Json arguments);
    void Listen(ConnectionId connection, std::int64_t listener, const std::string& userId, const Path& path);
    void Unlisten(ConnectionId connection, std::int64_t listener);
    void UnlistenAll(ConnectionId connection) { subscriptions.RemoveAll(connection); }
    /// The write is checked against the rules now, and again when it runs. It is stored, so that it also runs after a
    /// crash. The bytes that it will add to the tree are counted now.
    void SetOnDisconnect(ConnectionId connection, const std::string& userId, const Write& write);
    std::map<ConnectionId, int> TakeEventCounts() { return subscriptions.TakeEventCounts(); }
    /// From now on, a client's request that adds more bytes than this to the tree is refused.
    void LimitGrowth(double bytes) { mostGrowth = bytes; }
    /// By how many bytes clients have made the tree grow since the last call.
    double TakeGrowth() { return std::exchange(growth, 0); }

    // For the server itself.

    /// Runs the on-disconnect writes of the connection's earlier user.
    void ChangeUser(ConnectionId connection, const std::string& userId);
    void Disconnect(ConnectionId connection);
    /// Treats every connection as ended, including those of an earlier run.
    void DisconnectAll();

    /// Begins a transaction without rules or limits.
    Transaction Begin();
    void Apply(const Transaction& transaction);
    bool IsBanned(const std::string& userId);
    /// See `Definition::nameOf`.
    std::string NameOf(const std::string& userId);
    /// How many bytes were read for requests. What was read to inform listeners does not count, because those who
    /// listen to a player could use up his allowance.
    std::size_t BytesRead() const { return store.BytesRead() - readForListeners; }
    std::size_t EventsToOthers() const { return subscriptions.EventsToOthers(); }
    /// These two can undo the writes of a request that has met a damaged page.
    std::size_t WrittenCount() const { return sqlite.WrittenCount(); }
    void RewindTo(std::size_t writtenCount) { sqlite.RewindTo(writtenCount); }

    std::function<void(const LeafChange&)> onChange;

private:
    void RequireReadable(const std::string& userId, const Path& path);
    std::vector<LeafChange> CheckedChanges(const std::string& userId, const std::vector<Write>& writes);
    /// Refuses changes that add too many bytes. Counts the bytes that the allowed ones add.
    void RequireSpace(const std::vector<LeafChange>& changes);
    void ApplyChanges(std::vector<LeafChange> changes, const std::string& writer = {});
    void RunOnDisconnectWrites(ConnectionId first, ConnectionId last);
    void ApplySeed();

    Sqlite& sqlite;
    const Definition& definition;
    const Online::Cloud::TokenSigner& signer;
    const Limits& limits;
    const Engine::Clock& clock;
    TreeStore store;
    Subscriptions subscriptions;
    std::size_t readForListeners = 0;
    double mostGrowth = std::numeric_limits<double>::infinity();
    double growth = 0;
    bool isDiskFull = false;
    Engine::Duration nextDiskCheck{};
};

}  // namespace Server::Cloud
