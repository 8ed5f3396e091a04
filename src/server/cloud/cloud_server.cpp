/*
 * Runs the server as a series of batches. `Batch` does some work, lets the connections catch up,
 * commits, and only then flushes the outbox, so no client hears of a change that was not
 * committed. Network events, the operators' reads and writes, the start and the shutdown all go
 * through it. A refusal fails only the work that met it, but another exception rolls the batch
 * back and drops all connections; the next batch then begins with their on-disconnect writes.
 * `Pump` first hands over the events that have arrived, then serves turns for a limited time, then
 * runs the jobs that are due.
 */
#include "server/cloud/cloud_server.h"

#include "engine/core/log.h"
#include "server/cloud/clients/connections.h"
#include "server/cloud/clients/web_pages.h"
#include "server/cloud/remote_config.h"
#include "server/cloud/sqlite.h"

namespace Server::Cloud {
namespace {

/// As long as all waiting requests fit one batch, a client waits for two at most: the one under way, and the one with
/// its request.
constexpr std::chrono::milliseconds LongestBatch{20};

// Apart from holding the token secret, this file tells `CheckDatabase` that the server has run in
// this folder before.
constexpr const char* IdentityKey = "identity.key";

// On an error `file_size` returns a huge number, not 0, so `missing` must be checked too. `||`
// makes sure that it is read after the call has set it.
bool IsMissingOrEmpty(const std::filesystem::path& file) {
    std::error_code missing;
    return std::filesystem::file_size(file, missing) == 0 || missing;
}

/// Fails if the database is damaged, or missing although the server has had players. With a new, empty one, the server
/// would end the sign-in of every guest, and a guest has no other way back to his account.
Result<> CheckDatabase(const Settings& settings) {
    const std::filesystem::path file = settings.folder / Layout::Database;
    const std::filesystem::path key = settings.folder / Layout::Keys / IdentityKey;
    // SQLite may still hold committed data in the `-wal` file when the main file is empty, so the
    // database is new only if both are missing or empty.
    const bool isNew = IsMissingOrEmpty(file) && IsMissingOrEmpty(file.string() + "-wal");
    if (isNew && !IsMissingOrEmpty(key)) {
        return Engine::Error{fmt::format(
            "{} is missing or empty, and with it every account. Put it back from a back-up; or, to begin anew "
            "without the players' accounts, remove {}",
            file.string(), key.string())};
    }
    try {
        Sqlite(file, settings.flushCommits).CheckIntegrity();
        return {};
    } catch (const StorageFailure& failure) {
        // Without damage, do not advise removing the file: the accounts in it may be perfectly
        // good.
        if (!failure.isDamage) {
            return Engine::Error{fmt::format("The players' accounts cannot be opened: {}", failure.what())};
        }
        return Engine::Error{fmt::format(
            "{} is damaged ({}). Put it back from a back-up; or, to begin anew without the players' accounts, "
            "remove it and {}",
            file.string(), failure.what(), key.string())};
    }
}

}  // namespace

// Owns all parts of the server. Members are built in the order of their declaration and destroyed
// in reverse, and many keep references to earlier ones: `outbox` to the listener, `database` to
// `sqlite`, `connections` to nearly all. So keep that order, here and in the initialiser list. The
// callbacks capture `this`, so a state must stay where it was built.
struct CloudServer::State {
    State(Settings givenSettings, Definition givenDefinition, const Engine::Clock& clock,
          std::unique_ptr<Online::WebListener> givenListener, std::string_view tokenSecret)
        : settings(std::move(givenSettings)),
          definition(std::move(givenDefinition)),
          clock(clock),
          listener(std::move(givenListener)),
          signer(tokenSecret),
          sqlite(settings.folder / Layout::Database, settings.flushCommits),
          outbox(*listener, settings.limits.backlogBytes),
          database(sqlite, definition, signer, settings.limits, clock, outbox),
          accounts(sqlite, settings, clock, [this] { listener->Wake(); }),
          remoteConfig(sqlite, definition.remoteConfig),
          pages(settings.folder / Layout::Files, remoteConfig, accounts, outbox),
          requestQueue(settings.limits),
          connections(database, accounts, signer, settings.limits, clock, outbox, requestQueue),
          jobsDueAt(definition.jobs.size()) {
        accounts.onSignInsChanged = [this](const std::string& userId) { connections.RecheckSignIns(userId); };
        accounts.onGuestLeft = [this](const std::string& userId) { DeleteGuest(userId); };
    }

    /// Runs `work`, commits, and then sends the answers and events that it caused.
    Result<> Batch(const std::function<Result<>()>& work);
    void Handle(Online::WebEvent& event);
    void ServeTurns();
    void RunDueJobs();
    void DeleteGuest(const std::string& userId);

    const Settings settings;
    const Definition definition;
    const Engine::Clock& clock;
    const std::unique_ptr<Online::WebListener> listener;
    const Online::Cloud::TokenSigner signer;
    Sqlite sqlite;
    Outbox outbox;
    Database database;
    Accounts accounts;
    RemoteConfig remoteConfig;
    WebPages pages;
    FairQueue requestQueue;
    std::map<ConnectionId, Online::WebEvent> pageRequests;  ///< waiting for their turn
    Connections connections;
    std::function<void(const std::string& userId, bool disabled)> onDisabled;
    // These begin at 0, so each job is due in the first `Pump` after a start.
    std::vector<std::int64_t> jobsDueAt;  ///< Unix ms
    /// The database still holds the on-disconnect writes of connections that are gone.
    bool hasOrphans = true;
    // Whether the last batch failed. A lasting fault, such as a full disk, is then logged once and
    // not at each `Pump`.
    bool failing = false;
};

Result<> CloudServer::State::Batch(const std::function<Result<>()>& work) {
    try {
        // These writes come before `work`, so that they cannot overwrite anything newer. The flag
        // is cleared only after the commit; if this batch fails, the next one tries again.
        if (hasOrphans) {
            database.DisconnectAll();
        }
        Result<> result;
        // A refusal is an ordinary answer, not a breakdown. It becomes the result, and the batch
        // goes on to commit whatever else it holds, such as the writes above.
        try {
            result = work();
        } catch (const Refusal& refusal) {
            result = refusal.error;
        }
        // Keep this order. What `Pump` writes must be part of the commit, and nothing may be sent
        // before the commit has succeeded, because a crash could still undo it.
        connections.Pump();
        sqlite.Commit();
        outbox.Flush();
        hasOrphans = false;
        failing = false;
        return result;
    } catch (const std::exception& failure) {
        // What the connections hold in memory may now be ahead of the disk. So all of them are closed, as after a
        // crash.
        sqlite.Rollback();
        connections.Abandon();
        outbox.Abandon();
        hasOrphans = true;
        if (!std::exchange(failing, true)) {
            Engine::Log::Error("Nothing could be committed, so all clients were disconnected: {}", failure.what());
        }
        return Engine::Error{failure.what()};
    }
}

void CloudServer::State::Handle(Online::WebEvent& event) {
    switch (event.kind) {
        case Online::WebEvent::Kind::Opened: return connections.Open(event.connection, std::move(event.peer));
        case Online::WebEvent::Kind::Message: return connections.Receive(event.connection, std::move(event.message));
        case Online::WebEvent::Kind::Closed: return connections.Leave(event.connection);
        case Online::WebEvent::Kind::Request:
            requestQueue.Add(event.peer, event.connection, clock.Now());
            pageRequests.emplace(event.connection, std::move(event));
            return;
    }
}

void CloudServer::State::ServeTurns() {
    // The time is checked after each turn, so at least one is served however long it takes. With
    // turns of 5 ms, the fourth is the last; the others stay queued for the next `Pump`.
    const Engine::Duration end = clock.Now() + LongestBatch;
    while (const std::optional<ConnectionId> next = requestQueue.Take(clock.Now())) {
        // A connection with an entry here waits for a page, and any other has a message to be
        // served. The extracted node keeps the event alive until its cost, known only after
        // serving, is charged.
        if (const auto request = pageRequests.extract(*next)) {
            const double cost = pages.Serve(request.mapped());
            requestQueue.Charge(request.mapped().peer, cost, clock.Now());
        } else {
            connections.ServeNext(*next);
        }
        if (clock.Now() >= end) {
            break;
        }
    }
}

void CloudServer::State::RunDueJobs() {
    const std::int64_t now = clock.UnixMilliseconds();
    for (std::size_t i = 0; i < definition.jobs.size(); ++i) {
        const std::int64_t interval = definition.jobs[i].interval.count();
        // Skip a job that is not due yet. But if it is due later than one interval from now, the calendar was set back
        // after it was planned, so run it.
        if (now < jobsDueAt[i] && now >= jobsDueAt[i] - interval) {
            // With an interval of 1000 and a due time of 5000, the job is skipped from 4000 to
            // 4999, and runs from 5000 on or before 4000.
            continue;
        }
        // Plan the next run before this one, so that a job that fails waits a full interval too.
        // Runs that were missed are not made up for.
        jobsDueAt[i] = now + interval;
        try {
            Transaction transaction = database.Begin();
            JobRun run{transaction};
            definition.jobs[i].run(run);
            // The accounts go first, so that their on-disconnect writes cannot bring back what the job removes.
            for (const std::string& userId : run.accountsToDelete) {
                accounts.Delete(userId);
            }
            database.Apply(transaction);
        } catch (const Refusal& refusal) {
            // The other jobs still run after a refusal. Any other exception leaves the loop and
            // makes `Batch` roll back.
            Engine::Log::Error("A housekeeping job failed: {}", refusal.what());
        }
    }
}

/// Deletes a guest's account, unless he is banned, because the ban must stay on record.
void CloudServer::State::DeleteGuest(const std::string& userId) {
    if (database.IsBanned(userId)) {
        return;
    }
    Transaction transaction = database.Begin();
    if (definition.removeUser) {
        definition.removeUser(transaction, userId);
    }
    accounts.Delete(userId);
    database.Apply(transaction);
}

Result<std::unique_ptr<CloudServer>> CloudServer::Start(Settings settings, Definition definition,
                                                        const Engine::Clock& clock,
                                                        std::unique_ptr<Online::WebListener> listener) {
    if (const Result<> prepared = PrepareDataFolder(settings.folder); !prepared) {
        return prepared.Failure();
    }
    if (const Result<> sound = CheckDatabase(settings); !sound) {
        return sound.Failure();
    }
    // This must come after `CheckDatabase`. If the key were created first, a new folder would look
    // like that of a server that has lost its database.
    const Result<std::string> tokenSecret = LoadOrCreateSecret(settings.folder, IdentityKey);
    if (!tokenSecret) {
        return tokenSecret.Failure();
    }
    try {
        auto state = std::make_unique<State>(std::move(settings), std::move(definition), clock, std::move(listener),
                                             *tokenSecret);
        // `hasOrphans` is true at first, so this batch runs the on-disconnect writes of the
        // previous run before any client is served.
        if (const Result<> committed = state->Batch([] { return Result<>(); }); !committed) {
            return committed.Failure();
        }
        // `std::make_unique` cannot reach the private constructor.
        return std::unique_ptr<CloudServer>(new CloudServer(std::move(state)));
    } catch (const std::exception& failure) {
        return Engine::Error{failure.what()};
    }
}

CloudServer::CloudServer(std::unique_ptr<State> state) : state(std::move(state)) {}

CloudServer::~CloudServer() {
    state->connections.Abandon();
    // Makes the empty batch below run the on-disconnect writes of the connections just closed.
    state->hasOrphans = true;
    std::ignore = state->Batch([] { return Result<>(); });  // a failure is logged, and the next start makes up for it
}

void CloudServer::Pump(std::chrono::milliseconds patience) {
    std::vector<Online::WebEvent> events = state->listener->Poll(state->requestQueue.Patience(patience));
    const Result<> committed = state->Batch([&] {
        state->accounts.Pump();
        // Take in all events before serving any turn, so that the queue can choose among all the
        // addresses that have sent requests.
        for (Online::WebEvent& event : events) {
            state->Handle(event);
        }
        state->ServeTurns();
        state->RunDueJobs();
        return Result<>();
    });
    if (!committed) {
        // The batch may have failed before it reached every event, so close these connections by
        // their IDs, even those that `connections` has not heard of. Read nothing else here:
        // `Handle` may have moved it out.
        for (const Online::WebEvent& event : events) {
            state->listener->Close(event.connection);
        }
    }
}

void CloudServer::Wake() {
    state->listener->Wake();
}

const Online::Cloud::TokenVerifier& CloudServer::TokenVerifier() const {
    return state->signer.Verifier();
}

Result<Snapshot> CloudServer::Read(const Path& path) {
    Snapshot node;
    // A batch returns only success or failure, so the value leaves through the capture, and it is
    // handed out only if the batch was committed.
    const Result<> done = Transact([&](Transaction& tree) {
        node = tree.Read(path);
        return Result<>();
    });
    return done ? Result<Snapshot>(node) : done.Failure();
}

Result<> CloudServer::Set(const Path& path, Json value) {
    return Transact([&](Transaction& tree) {
        tree.Set(path, std::move(value));
        return Result<>();
    });
}

Result<> CloudServer::Transact(const std::function<Result<>(Transaction&)>& work) {
    return state->Batch([&] {
        Transaction transaction = state->database.Begin();
        Result<> result = work(transaction);
        // If `work` fails, its transaction is dropped without being applied, but the batch around
        // it is still committed.
        if (result) {
            state->database.Apply(transaction);
        }
        return result;
    });
}

std::optional<std::filesystem::path> CloudServer::FindFile(const std::string& name) const {
    return state->pages.FindFile(name);
}

Result<> CloudServer::SetAccountDisabled(const std::string& userId, bool disabled) {
    return state->Batch([&] {
        const Result<> result = state->accounts.SetDisabled(userId, disabled);
        if (result && state->onDisabled && (disabled || !state->database.IsBanned(userId))) {
            // This runs inside the batch, so an observer that called the server would start a
            // second batch within the first.
            state->onDisabled(userId, disabled);
        }
        return result;
    });
}

Result<Json> CloudServer::RemoteConfigValues() {
    Json values;
    const Result<> done = state->Batch([&] {
        values = state->remoteConfig.Values();
        return Result<>();
    });
    return done ? Result<Json>(std::move(values)) : done.Failure();
}

Result<> CloudServer::SetRemoteConfig(const std::string& key, const Json& value) {
    return state->Batch([&]() -> Result<> {
        const Result<> usable = state->definition.checkConfig ? state->definition.checkConfig(key, value) : Result<>();
        // A null that restores the default has to pass `checkConfig` as well.
        return usable ? state->remoteConfig.Set(key, value) : usable;
    });
}

// There is one observer at a time: another call replaces it.
void CloudServer::Observe(std::function<void(const LeafChange&)> observer) {
    state->database.onChange = std::move(observer);
}

void CloudServer::ObserveAccounts(std::function<void(const std::string& userId, bool disabled)> observer) {
    state->onDisabled = std::move(observer);
}

}  // namespace Server::Cloud
