/*
 * Carries out what clients and the server ask of the stored tree. A client's write becomes a
 * transaction, is judged by the rules, has its added bytes counted, and is then stored, published
 * to listeners and passed to `onChange`. Functions join that path after the rules, and `Apply`
 * joins it after the space check too. The limit on reading is state of the shared store that
 * several helpers lift, so the order of those calls matters. On-disconnect writes wait in an SQL
 * table and meet the rules again when they run.
 */
#include "server/cloud/database/database.h"

#include "engine/core/log.h"

namespace Server::Cloud {
namespace {

constexpr std::size_t MaxOnDisconnectBytes = 4 * 1024;
constexpr std::size_t LongestListenedPath = 128;  ///< bytes; every path that is listened to stays in memory
constexpr std::size_t RowBytes = 64;              ///< what a stored value takes besides its path and its text
constexpr std::size_t LongestSharingRow = 990;    ///< bytes; a longer row takes a database page of its own
constexpr std::size_t PageBytes = 4096;
constexpr Engine::Duration DiskCheckInterval = std::chrono::seconds(1);
constexpr std::uintmax_t BytesPerMegabyte = 1024 * 1024;

constexpr const char* Schema = R"(
    CREATE TABLE IF NOT EXISTS on_disconnect (
        connection INTEGER NOT NULL, path TEXT NOT NULL, user_id TEXT NOT NULL, value TEXT NOT NULL,
        UNIQUE (connection, path));
    CREATE INDEX IF NOT EXISTS on_disconnect_by_user ON on_disconnect (user_id, path);)";

/// The size of a value stored as rows. Each row repeats its whole path, so a short message can stand for a very large
/// write.
std::size_t StoredSize(std::size_t pathBytes, const Json& value) {
    // For {"x": 1, "yy": 2} at a path of 1 byte this gives 65 for the node, 67 for x and 68 for
    // yy, 200 in all. The text of strings is left out here.
    std::size_t size = RowBytes + pathBytes;
    if (value.is_structured()) {
        for (const auto& child : value.items()) {
            size += StoredSize(pathBytes + 1 + child.key().size(), child.value());
        }
    }
    return size;
}

// A null leaf takes nothing, so a removal counts as negative growth. A path of 10 bytes with a
// string of 20 takes 64 + 30 = 94; with a string of 981 the row has 991 bytes and takes 64 + 991 +
// 4096 = 5151.
double LeafSize(const Path& path, const Json& value) {
    const std::size_t row = path.Text().size() + (value.is_string() ? value.get_ref<const std::string&>().size() : 0);
    return value.is_null() ? 0 : static_cast<double>(RowBytes + row + (row > LongestSharingRow ? PageBytes : 0));
}

/// Applies a change of the seed, the tree's first content, wherever the tree still has the earlier value.
void MergeSeed(Transaction& tree, const Path& path, const Snapshot& earlier, const Snapshot& present) {
    if (earlier.Value() == present.Value()) {
        return;
    }
    const Snapshot stored = tree.Read(path);
    // With an earlier seed of {a: 1, b: 2}, a present one of {a: 1, b: 3} and a stored {a: 5, b:
    // 2}, the children are merged one by one: a is left alone and b becomes 3. A stored leaf that
    // differs from the earlier seed is kept.
    if (stored.Value() == earlier.Value()) {
        tree.Set(path, present.Value());
    } else if (stored.ChildCount() > 0) {
        std::set<std::string> keys;
        for (const Snapshot* seed : {&earlier, &present}) {
            for (const Snapshot& child : seed->Children()) {
                keys.insert(child.Key());
            }
        }
        for (const std::string& key : keys) {
            MergeSeed(tree, path / key, earlier.Child(key), present.Child(key));
        }
    }
}

}  // namespace

Database::Database(Sqlite& sqlite, const Definition& definition, const Online::Cloud::TokenSigner& signer,
                   const Limits& limits, const Engine::Clock& clock, Outbox& outbox)
    : sqlite(sqlite),
      definition(definition),
      signer(signer),
      limits(limits),
      clock(clock),
      store(sqlite, definition.indexes),
      subscriptions(definition.rules, store, outbox, limits.listenersPerWrite) {
    sqlite.ExecuteScript(Schema);
    // Runs before anyone can listen and before `onChange` can be set, so neither hears of the
    // seed's changes.
    ApplySeed();
}

Snapshot Database::Read(const std::string& userId, const Path& path) {
    RequireReadable(userId, path);
    return definition.rules.Read(userId, clock.UnixMilliseconds(), store, path);
}

Snapshot Database::Find(const std::string& userId, const Query& query) {
    store.LimitReading(limits.readBytes);
    if (!definition.rules.MayFind(userId, clock.UnixMilliseconds(), store, query.parent)) {
        throw Denied();
    }
    return store.Find(query);
}

void Database::Update(const std::string& userId, const std::vector<Write>& writes) {
    // The rules come first, because `RequireSpace` adds to `growth` and a denied update must not
    // count.
    std::vector<LeafChange> changes = CheckedChanges(userId, writes);
    RequireSpace(changes);
    ApplyChanges(std::move(changes), userId);
}

Json Database::Call(const std::string& userId, const std::string& name, Json arguments) {
    if (userId.empty()) {
        throw Denied();
    }
    const auto function = definition.functions.find(name);
    if (function == definition.functions.end()) {
        throw Refusal(ErrorCode::BadRequest, "No such function");
    }
    if (IsBanned(userId)) {
        throw Refusal(ErrorCode::Function, definition.bannedErrorKey);
    }
    Transaction transaction = Begin();
    // Must follow `Begin`, which lifts the limit.
    store.LimitReading(limits.readBytes);
    FunctionCall call{userId, Snapshot("", std::move(arguments)), transaction, signer};
    // The function writes to the transaction, so a failure leaves the store as it was. Its changes
    // are not put to the access rules; the function itself has to decide what the user may do.
    Result<Json> result = function->second(call);
    if (!result) {
        throw Refusal(ErrorCode::Function, result.Failure().message);
    }
    std::vector<LeafChange> changes = transaction.Changes();
    RequireSpace(changes);
    ApplyChanges(std::move(changes), userId);
    return std::move(*result);
}

void Database::Listen(ConnectionId connection, std::int64_t listener, const std::string& userId, const Path& path) {
    if (subscriptions.Count(connection) >= limits.listeners || path.Text().size() > LongestListenedPath) {
        throw Refusal(ErrorCode::TooLarge, "Too many listeners, or too long a path");
    }
    store.LimitReading(limits.readBytes);
    subscriptions.Add(connection, listener, userId, path, clock.UnixMilliseconds());
}

void Database::Unlisten(ConnectionId connection, std::int64_t listener) {
    subscriptions.Remove(connection, listener);
}

void Database::SetOnDisconnect(ConnectionId connection, const std::string& userId, const Write& write) {
    const std::vector<LeafChange> changes = CheckedChanges(userId, {write});
    const auto id = static_cast<std::int64_t>(connection);
    const std::string value = write.value.dump();
    // Rows for the same path are left out because the new write will replace that row. A
    // connection at its limit can therefore still change a write that it has stored.
    Statement others =
        sqlite.Select("SELECT count(*) FROM on_disconnect WHERE connection = ? AND path != ?", id, write.path.Text());
    others.Next();
    if (std::cmp_greater_equal(others.Integer(0), limits.onDisconnectWrites) || value.size() > MaxOnDisconnectBytes) {
        throw Refusal(ErrorCode::TooLarge, "Too much to write on disconnection");
    }
    RequireSpace(changes);
    // Replacing inserts a new row, so a changed write moves to the end of the order in which the
    // writes run.
    sqlite.Execute("INSERT OR REPLACE INTO on_disconnect VALUES (?, ?, ?, ?)", id, write.path.Text(), userId, value);
}

void Database::ChangeUser(ConnectionId connection, const std::string& userId) {
    // The rows hold the earlier user's id, so these writes are still checked as his.
    RunOnDisconnectWrites(connection, connection);
    store.LimitReading(TreeStore::Unlimited);
    subscriptions.ChangeUser(connection, userId, clock.UnixMilliseconds());
}

void Database::Disconnect(ConnectionId connection) {
    // Listeners go first, so that the connection is not told of its own last writes.
    subscriptions.RemoveAll(connection);
    RunOnDisconnectWrites(connection, connection);
}

void Database::DisconnectAll() {
    subscriptions.Clear();
    RunOnDisconnectWrites(0, std::numeric_limits<std::int64_t>::max());
}

Transaction Database::Begin() {
    // Lifts the limit for whatever reads the store next, not just for this transaction.
    store.LimitReading(TreeStore::Unlimited);
    return {store, clock.UnixMilliseconds()};
}

void Database::Apply(const Transaction& transaction) {
    ApplyChanges(transaction.Changes());
}

bool Database::IsBanned(const std::string& userId) {
    store.LimitReading(TreeStore::Unlimited);
    return definition.isBanned && definition.isBanned(store, userId, clock.UnixMilliseconds());
}

std::string Database::NameOf(const std::string& userId) {
    store.LimitReading(TreeStore::Unlimited);
    return definition.nameOf ? definition.nameOf(store, userId) : "";
}

void Database::RequireReadable(const std::string& userId, const Path& path) {
    store.LimitReading(limits.readBytes);
    if (!definition.rules.MayRead(userId, clock.UnixMilliseconds(), store, path)) {
        throw Denied();
    }
}

// Turns a client's writes into the leaf changes that they amount to, without storing anything. The
// cheap checks run first, so that an update is refused, where possible, before much is read.
std::vector<LeafChange> Database::CheckedChanges(const std::string& userId, const std::vector<Write>& writes) {
    if (userId.empty()) {
        throw Denied();
    }
    const bool isBanned = IsBanned(userId);
    Transaction transaction = Begin();
    store.LimitReading(limits.readBytes);
    std::size_t size = 0;
    for (const Write& write : writes) {
        size += StoredSize(write.path.Text().size(), write.value);
        if (size > limits.writeBytes) {
            throw Refusal(ErrorCode::TooLarge, "The update has too many values");
        }
        // The removal of an absent node passes this early test and is left to `MayWrite`. An
        // invalid path is left to `Set`.
        const bool removesNothing = write.value.is_null() && write.path.IsValid() && !store.Exists(write.path);
        if (write.path.IsValid() && !removesNothing && !definition.rules.CouldWrite(write.path)) {
            throw Denied();
        }
        // If an increment fails, the error would reveal what the node holds. So deny the write to a user who may not
        // read the node.
        try {
            transaction.Set(write.path, write.value);
        } catch (const Refusal&) {
            // A malformed write fails whatever the tree holds, so its own error may be shown.
            const bool wellFormed = static_cast<bool>(Online::Cloud::Normalize(write));
            if (wellFormed && !definition.rules.MayReadAll(userId, transaction.Now(), store, write.path)) {
                throw Denied();
            }
            throw;
        }
    }
    // An update may replace the whole tree. So check a few of the leaves that it removes, before all of them are read.
    if (!definition.rules.MayWriteSamples(userId, isBanned, store, transaction, transaction.SampleChanges())) {
        throw Denied();
    }
    std::vector<LeafChange> changes = transaction.Changes();
    if (!definition.rules.MayWrite(userId, isBanned, store, transaction, changes)) {
        throw Denied();
    }
    return changes;
}

void Database::RequireSpace(const std::vector<LeafChange>& changes) {
    if (const Engine::Duration now = clock.Now(); now >= nextDiskCheck) {
        nextDiskCheck = now + DiskCheckInterval;
        // `exchange` returns the earlier state and stores the new one, so the message is logged
        // just once each time the disk becomes full.
        if (!std::exchange(isDiskFull, sqlite.FreeDiskBytes() < limits.diskReserveBytes) && isDiskFull) {
            Engine::Log::Error("The disk is nearly full: until {} MB are free, no player can add anything",
                               limits.diskReserveBytes / BytesPerMegabyte);
        }
    }
    double added = 0;
    for (const LeafChange& change : changes) {
        added += LeafSize(change.path, change.after) - LeafSize(change.path, change.before);
    }
    // Updates that do not grow the tree pass even on a full disk, so that players can still remove
    // things. What they free is not credited to `growth`.
    if (added <= 0) {
        return;
    }
    if (isDiskFull) {
        throw Refusal(ErrorCode::General, "The server's disk is full");
    }
    if (added > mostGrowth) {
        throw Refusal(ErrorCode::TooManyAttempts, "Too much has come from this address; try again later");
    }
    growth += added;
}

void Database::ApplyChanges(std::vector<LeafChange> changes, const std::string& writer) {
    const auto isNone = [](const LeafChange& change) { return change.before == change.after; };
    std::erase_if(changes, isNone);
    // The notes are taken while the store still holds the old content, and are then stored and
    // published together with the changes that caused them. Annotations are not run on notes.
    Transaction notes = Begin();
    for (const Annotation& annotate : definition.annotations) {
        for (const LeafChange& change : changes) {
            annotate(notes, change);
        }
    }
    std::ranges::move(notes.Changes(), std::back_inserter(changes));
    std::erase_if(changes, isNone);
    store.Apply(changes);
    store.LimitReading(TreeStore::Unlimited);
    const std::size_t readBefore = store.BytesRead();
    // Must follow `store.Apply`, because the listeners' rights and the values of masked nodes are
    // read from the tree as it is now.
    subscriptions.Publish(changes, clock.UnixMilliseconds(), writer);
    readForListeners += store.BytesRead() - readBefore;
    if (onChange) {
        std::ranges::for_each(changes, std::cref(onChange));
    }
}

void Database::RunOnDisconnectWrites(ConnectionId first, ConnectionId last) {
    const auto from = static_cast<std::int64_t>(first);
    const auto to = static_cast<std::int64_t>(last);
    std::vector<std::pair<std::string, Write>> due;
    // Skip a write for which another connection of the same user has asked too, because the user is still connected.
    constexpr const char* DueWrites = R"(
        SELECT user_id, path, value FROM on_disconnect AS due
        WHERE connection BETWEEN ?1 AND ?2 AND NOT EXISTS (
            SELECT 1 FROM on_disconnect AS other
            WHERE other.user_id = due.user_id AND other.path = due.path AND other.connection NOT BETWEEN ?1 AND ?2)
        ORDER BY rowid)";
    // Say connections 3 and 5 of one user both asked for the same path. When 3 ends, its write is
    // skipped because of 5's row; when 5 ends, no other row is left and the write runs.
    for (Statement rows = sqlite.Select(DueWrites, from, to); rows.Next();) {
        due.emplace_back(rows.Bytes(0), Write{Path(rows.Bytes(1)), Engine::ParseJson(rows.Bytes(2)).ValueOr(nullptr)});
    }
    // Skipped rows go as well. All are deleted before any write runs, so a refused one is not
    // tried again.
    sqlite.Execute("DELETE FROM on_disconnect WHERE connection BETWEEN ? AND ?", from, to);
    for (const auto& [userId, write] : due) {
        try {
            // Each write is its own update, so one refusal does not stop the rest. `RequireSpace`
            // is not called, as the bytes were counted when the write was set.
            ApplyChanges(CheckedChanges(userId, {write}), userId);
        } catch (const Refusal&) {
            continue;  // The user may no longer write it. Not logged, as a stranger could fill the log.
        }
    }
}

void Database::ApplySeed() {
    const Result<Json> seed = Online::Cloud::Normalize({Path(), definition.seed});
    if (!seed) {
        throw Refusal(ErrorCode::BadRequest, "The seed is unusable: " + seed.Failure().message);
    }
    const std::string text = seed->dump();
    const std::string earlierText = sqlite.Setting("seed");
    if (text == earlierText) {
        return;
    }
    // If the stored text cannot be parsed, the earlier seed counts as null, and the seed then only
    // fills places where the tree has nothing.
    const Snapshot earlier("", Engine::ParseJson(earlierText).ValueOr(nullptr));
    const Snapshot present("", *seed);
    Transaction transaction = Begin();
    // Go root by root, so that the players' own trees are not read.
    for (const Snapshot& root : present.Children()) {
        MergeSeed(transaction, Path() / root.Key(), earlier.Child(root.Key()), root);
    }
    // A root that the seed has dropped is removed where the tree still has the seed's values; what
    // was changed or added below it stays.
    for (const Snapshot& root : earlier.Children()) {
        if (!present.HasChild(root.Key())) {
            MergeSeed(transaction, Path() / root.Key(), root, {});
        }
    }
    Apply(transaction);
    // Saved after the changes are applied, so that if applying throws, the next start still
    // compares with the earlier seed.
    sqlite.SetSetting("seed", text);
}

}  // namespace Server::Cloud
