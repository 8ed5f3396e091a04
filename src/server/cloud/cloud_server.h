#pragma once

#include "engine/core/clock.h"
#include "online/cloud/identity_token.h"
#include "online/transport/web_transport.h"
#include "server/cloud/definition.h"
#include "server/cloud/settings.h"

namespace Server::Cloud {

/// Accounts, the live database, server functions and a few web pages, served on one thread. Each `Pump` runs all the
/// requests that have arrived, commits them together, and only then answers: the busier the server is, the more
/// requests share a flush.
class CloudServer {
public:
    /// Makes whatever is missing in the folder, and runs the on-disconnect writes that a crash left behind.
    static Result<std::unique_ptr<CloudServer>> Start(Settings settings, Definition definition,
                                                      const Engine::Clock& clock,
                                                      std::unique_ptr<Online::WebListener> listener);
    /// Closes all connections and runs their on-disconnect writes.
    ~CloudServer();

    /// Waits up to `patience` when there is nothing to do.
    void Pump(std::chrono::milliseconds patience = {});
    /// Ends the wait of `Pump`. The only call that another thread may make.
    void Wake();

    const Online::Cloud::TokenVerifier& TokenVerifier() const;

    // For operators, without access rules. When a call returns, its change is on disk and on its way to the listeners.

    Result<Snapshot> Read(const Path& path);
    Result<> Set(const Path& path, Json value);
    /// Commits what `work` writes, unless it fails.
    Result<> Transact(const std::function<Result<>(Transaction&)>& work);
    /// The path of the file that players download by this name, or nothing if there is none.
    std::optional<std::filesystem::path> FindFile(const std::string& name) const;
    Result<> SetAccountDisabled(const std::string& userId, bool disabled);
    Result<Json> RemoteConfigValues();
    /// Null restores the default.
    Result<> SetRemoteConfig(const std::string& key, const Json& value);

    /// `observer` is called with each leaf that changes. It must not call the server.
    void Observe(std::function<void(const LeafChange&)> observer);
    /// `observer` is called for each account that is disabled, and for each that is enabled and not banned. It must not
    /// call the server.
    void ObserveAccounts(std::function<void(const std::string& userId, bool disabled)> observer);

private:
    struct State;

    explicit CloudServer(std::unique_ptr<State> state);

    std::unique_ptr<State> state;
};

}  // namespace Server::Cloud
