#pragma once

#include "engine/core/clock.h"
#include "online/cloud/identity_token.h"
#include "online/transport/web_transport.h"
#include "server/cloud/definition.h"
#include "server/cloud/settings.h"

namespace Server::Cloud {

/// Accounts, the live database, server functions and a few web pages, served on one thread. Each `Pump` runs all the
/// requests that have arrived, commits them together, and only then answers: the busier it is, the more share a flush.
class CloudServer {
public:
    /// Makes whatever is missing in the folder, and runs the on-disconnect writes that a crash left behind.
    static Result<std::unique_ptr<CloudServer>> Start(Settings settings, Definition definition,
                                                      const Engine::Clock& clock,
                                                      std::unique_ptr<Online::WebListener> listener);
    /// Hangs up on everyone and runs their on-disconnect writes.
    ~CloudServer();

    /// Waits up to `patience` when there is nothing to do.
    void Pump(std::chrono::milliseconds patience = {});
    /// Ends the wait of `Pump`. The only call that another thread may make.
    void Wake();

    const Online::Cloud::TokenVerifier& TokenVerifier() const;

    // For operators. No rule applies; a change is on disk, and on its way to listeners, when the call returns.

    Result<Snapshot> Read(const Path& path);
    Result<> Set(const Path& path, Json value);
    /// Commits what `work` writes, unless it fails.
    Result<> Transact(const std::function<Result<>(Transaction&)>& work);
    /// Where the file lies that players download by that name; nothing if they can't.
    std::optional<std::filesystem::path> FindFile(const std::string& name) const;
    Result<> SetAccountDisabled(const std::string& userId, bool disabled);
    Result<Json> RemoteConfigValues();
    /// Null goes back to the default.
    Result<> SetRemoteConfig(const std::string& key, const Json& value);

    /// `observer` hears each leaf that anyone changes. It must not call the server.
    void Observe(std::function<void(const LeafChange&)> observer);
    /// `observer` hears of each account that is disabled, and of each that is enabled and not banned. It must not call
    /// the server.
    void ObserveAccounts(std::function<void(const std::string& userId, bool disabled)> observer);

private:
    struct State;

    explicit CloudServer(std::unique_ptr<State> state);

    std::unique_ptr<State> state;
};

}  // namespace Server::Cloud
