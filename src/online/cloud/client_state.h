#pragma once

// The inside of `Client`, shared by its source files.

#include <list>

#include "engine/core/files.h"
#include "online/cloud/client.h"
#include "online/cloud/link.h"
#include "online/cloud/subscription.h"

namespace Online::Cloud {

inline std::string TextIn(const Snapshot& fields, std::string_view name) {
    return fields.Child(name).AsString().value_or("");
}

struct Client::State {
    static constexpr std::string_view PresentSignIn = "sign-in";
    static constexpr std::string_view GuestPutAside = "guest";
    static constexpr std::string_view EndedSignIn = "ended";

    State(Client& client, ClientSettings settings, const Engine::Clock& clock, std::shared_ptr<WebConnector> connector);

    /// Sends a request and turns its result into the answer with `convert`.
    template <class T, class Convert>
    Answer<T> Ask(Engine::Json request, Convert convert) {
        const Engine::Promise<Engine::Result<T>> promise;
        link.Request(std::move(request), [promise, convert](Engine::Result<Engine::Json> result) {
            promise.Resolve(result ? Engine::Result<T>(convert(*result)) : result.Failure());
        });
        return promise.GetFuture();
    }
    Answer<> Ask(Engine::Json request);

    void OnOpening();
    void OnNotice(Engine::Json& notice);

    // client_account.cpp
    /// `kind` is one of the names above.
    std::string FileName(std::string_view kind) const;
    /// Null when there is none. Fails when there is one that cannot be read.
    Engine::Result<Snapshot> ReadSignIn(std::string_view kind) const;
    /// False when the file is there and cannot be read.
    bool LoadSignIn();
    bool SaveSignIn(std::string_view kind) const;
    /// Tells the game if that fails, and tries again until it succeeds.
    void StoreSignIn();
    void PutGuestAside() const;
    void ForgetSignIn();
    /// The account's address as the server has it.
    void TakeEmail(const Engine::Json& email);
    /// An earlier request has linked the account although its answer was lost, and perhaps after this link's greeting:
    /// learns the address, and then fails the present one.
    void FetchEmail(const Engine::Promise<Engine::Result<>>& linked, const Engine::Error& failure);
    /// Tells the server of a sign-out that it may not have heard of.
    void RequestSignOut(bool keeps);
    Answer<User> SignIn(Engine::Json request);

    // client_database.cpp
    Answer<Snapshot> ReadServerTimeOffset();
    Listener Attach(Subscription::Kind kind, const Path& path, Listener::Handler handler);
    void SendListen(std::int64_t id, const Path& path);
    void PumpListeners();

    // client_http.cpp
    struct Download {
        std::unique_ptr<HttpExchange> exchange;
        Engine::Duration deadline;
        std::function<void(Engine::Result<HttpResponse>)> onDone;
    };
    std::string UrlOf(std::string_view target) const;
    void StartDownload(const std::string& url, Engine::Duration timeout, decltype(Download::onDone) onDone);
    void PumpDownloads();

    Client& client;
    const WebAddress server;
    const Engine::Storage storage;
    const Engine::Clock& clock;
    const std::shared_ptr<WebConnector> connector;
    Engine::Random random;
    /// Lets the server see that a new link takes the place of one that it has not given up yet.
    const std::string instance;
    bool everConnected = false;

    std::optional<User> user;
    std::string secret;
    int signOutCount = 0;     ///< tells a sign-in whose answer was overtaken by a sign-out
    std::string endedSecret;  ///< of a sign-out that the server has not confirmed; only while there is no user
    bool isLocked = false;    ///< the present sign-in's file is there and cannot be read
    std::optional<Engine::Duration> nextStoring;  ///< while the present sign-in could not be stored
    std::string token;
    Engine::Duration tokenFreshUntil{};

    std::map<std::int64_t, std::shared_ptr<Subscription>> subscriptions;
    std::int64_t lastListenerId = 0;
    std::map<std::string, Engine::Json> onDisconnectRequests;  ///< by path
    std::int64_t serverTimeOffset = 0;                         ///< ms
    std::int64_t lastPushTime = 0;
    std::uint64_t lastPushSerial = 0;

    std::list<Download> downloads;
    std::optional<Engine::Duration> lastPump;

    Link link;  ///< last, because ending it answers the pending requests, which use the rest
};

}  // namespace Online::Cloud
