#pragma once

// The private parts of `Client`, shared by its source files.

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
    /// `kind` is `PresentSignIn`, `GuestPutAside` or `EndedSignIn`.
    std::string FileName(std::string_view kind) const;
    /// Null if there is no such file. Fails if the file exists but cannot be read.
    Engine::Result<Snapshot> ReadSignIn(std::string_view kind) const;
    /// Returns false if the file exists but cannot be read.
    bool LoadSignIn();
    bool SaveSignIn(std::string_view kind) const;
    /// Stores the sign-in. If that fails, tells the game and tries again until it succeeds.
    void StoreSignIn();
    void PutGuestAside() const;
    void ForgetSignIn();
    /// Updates the account's e-mail address to the one that the server has.
    void TakeEmail(const Engine::Json& email);
    /// Called when the server refuses `LinkEmail` because the account already has an address, which the client may not
    /// know yet. Fetches the address, and then fails the request.
    void FetchEmail(const Engine::Promise<Engine::Result<>>& linked, const Engine::Error& failure);
    /// Sends a sign-out to the server, which may not have heard of it yet.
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
    /// Identifies this client, so that the server can end its old connection when a new one begins.
    const std::string instance;
    bool everConnected = false;

    std::optional<User> user;
    std::string secret;
    int signOutCount = 0;     ///< lets a sign-in notice that the player has signed out meanwhile
    std::string endedSecret;  ///< secret of a sign-in that the server has yet to end; empty while a user is signed in
    bool isLocked = false;    ///< the file of the present sign-in exists but cannot be read
    std::optional<Engine::Duration> nextStoring;  ///< when to try again to store the present sign-in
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

    Link link;  ///< last, because its destructor answers pending requests, whose handlers use the other fields
};

}  // namespace Online::Cloud
