#include "server/cloud/cloud_server.h"

#include "engine/core/log.h"
#include "server/cloud/clients/connections.h"
#include "server/cloud/clients/web_pages.h"
#include "server/cloud/remote_config.h"
#include "server/cloud/sqlite.h"

namespace Server::Cloud {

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
          connections(database, accounts, signer, settings.limits, clock, outbox),
          jobsDueAt(definition.jobs.size()) {
        accounts.onSignInsChanged = [this](const std::string& userId) { connections.RecheckSignIns(userId); };
    }

    /// Runs `work`, commits, and then lets out what it had to say.
    Result<> Batch(const std::function<Result<>()>& work);
    void Handle(Online::WebEvent& event);
    void RunDueJobs();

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
    Connections connections;
    std::vector<std::int64_t> jobsDueAt;  ///< Unix ms
    /// The database still holds the on-disconnect writes of connections that are gone.
    bool hasOrphans = true;
    bool failing = false;
    std::function<void(const std::string&)> onDisabled;
};

Result<> CloudServer::State::Batch(const std::function<Result<>()>& work) {
    try {
        if (hasOrphans) {
            database.DisconnectAll();
        }
        Result<> result;
        try {
            result = work();
        } catch (const Refusal& refusal) {
            result = refusal.error;
        }
        connections.Pump();
        sqlite.Commit();
        outbox.Flush();
        hasOrphans = false;
        failing = false;
        return result;
    } catch (const std::exception& failure) {
        // What the connections believe may now be ahead of the disk. They start afresh, as after a crash.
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
        case Online::WebEvent::Kind::Closed: return connections.Drop(event.connection);
        case Online::WebEvent::Kind::Request: return pages.Serve(event);
    }
}

void CloudServer::State::RunDueJobs() {
    const std::int64_t now = clock.UnixMilliseconds();
    for (std::size_t i = 0; i < definition.jobs.size(); ++i) {
        if (now < jobsDueAt[i]) {
            continue;
        }
        jobsDueAt[i] = now + definition.jobs[i].interval.count();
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
            Engine::Log::Error("A housekeeping job failed: {}", refusal.what());
        }
    }
}

Result<std::unique_ptr<CloudServer>> CloudServer::Start(Settings settings, Definition definition,
                                                        const Engine::Clock& clock,
                                                        std::unique_ptr<Online::WebListener> listener) {
    if (const Result<> prepared = PrepareDataFolder(settings.folder); !prepared) {
        return prepared.Failure();
    }
    const Result<std::string> tokenSecret = LoadOrCreateSecret(settings.folder, "identity.key");
    if (!tokenSecret) {
        return tokenSecret.Failure();
    }
    try {
        auto state = std::make_unique<State>(std::move(settings), std::move(definition), clock, std::move(listener),
                                             *tokenSecret);
        if (const Result<> committed = state->Batch([] { return Result<>(); }); !committed) {
            return committed.Failure();
        }
        return std::unique_ptr<CloudServer>(new CloudServer(std::move(state)));
    } catch (const std::exception& failure) {
        return Engine::Error{failure.what()};
    }
}

CloudServer::CloudServer(std::unique_ptr<State> state) : state(std::move(state)) {}

CloudServer::~CloudServer() {
    state->connections.Abandon();
    state->hasOrphans = true;
    std::ignore = state->Batch([] { return Result<>(); });  // a failure is logged, and made up for at the next start
}

void CloudServer::Pump(std::chrono::milliseconds patience) {
    std::vector<Online::WebEvent> events = state->listener->Poll(patience);
    const Result<> committed = state->Batch([&] {
        state->accounts.Pump();
        for (Online::WebEvent& event : events) {
            state->Handle(event);
        }
        state->RunDueJobs();
        return Result<>();
    });
    if (!committed) {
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
        if (result) {
            state->database.Apply(transaction);
        }
        return result;
    });
}

Result<> CloudServer::SetAccountDisabled(const std::string& userId, bool disabled) {
    const Result<> changed = state->Batch([&] { return state->accounts.SetDisabled(userId, disabled); });
    if (changed && disabled && state->onDisabled) {
        state->onDisabled(userId);
    }
    return changed;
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
    return state->Batch([&] { return state->remoteConfig.Set(key, value); });
}

void CloudServer::Observe(std::function<void(const LeafChange&)> observer) {
    state->database.onChange = std::move(observer);
}

void CloudServer::ObserveDisabling(std::function<void(const std::string&)> observer) {
    state->onDisabled = std::move(observer);
}

}  // namespace Server::Cloud
