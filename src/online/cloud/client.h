#pragma once

#include <filesystem>
#include <functional>

#include "engine/core/clock.h"
#include "engine/core/future.h"
#include "engine/core/signal.h"
#include "online/cloud/error.h"
#include "online/cloud/query.h"
#include "online/cloud/snapshot.h"
#include "online/cloud/write.h"
#include "online/transport/web_transport.h"

namespace Online::Cloud {

/// Every answer arrives, in `Client::Pump`; a failure's code is an `ErrorCode`.
template <class T = void>
using Answer = Engine::Future<Engine::Result<T>>;

struct User {
    std::string id;
    std::string email;  ///< empty for a guest

    bool IsGuest() const { return email.empty(); }
};

struct ClientSettings {
    WebAddress server;
    /// Where the sign-in is remembered: a secret for each server, never the password.
    std::filesystem::path folder;
    /// Makes push keys and retry delays repeatable, for tests.
    std::optional<std::uint64_t> seed = {};
};

/// Keeps a listener attached. Once it is destroyed or detached the handler never runs again, so make it a field of the
/// object that the handler uses.
class [[nodiscard]] Listener {
public:
    /// A failure means that the right to read is gone, and is the last that the handler hears.
    using Handler = std::function<void(const Engine::Result<Snapshot>&)>;

    Listener() = default;
    explicit Listener(std::shared_ptr<class Subscription> subscription);

    void Detach();
    bool IsAttached() const;

private:
    std::shared_ptr<Subscription> subscription;
};

/// One player's connection to the cloud server: account, database, server functions and downloads. It connects when
/// first needed. Requests run in the order in which they are made, as the user who was signed in then. When the link is
/// lost, what is pending fails with `Unreachable` and is never sent again; listeners and on-disconnect writes are
/// restored.
class Client {
public:
    static constexpr Engine::Duration DefaultHttpTimeout = std::chrono::seconds(10);

    Client(ClientSettings settings, const Engine::Clock& clock, std::shared_ptr<WebConnector> connector);
    ~Client();

    /// Call once a frame. Handlers and signals run only in here, and must not destroy the client.
    void Pump();

    // The account.

    /// Known from the start, without the network.
    const std::optional<User>& CurrentUser() const;
    /// Also signs in.
    Answer<User> SignUp(const std::string& email, const std::string& password);
    Answer<User> SignIn(const std::string& email, const std::string& password);
    /// Always makes a new account.
    Answer<User> SignInAsGuest();
    /// Signs in as the guest that this device has put aside, because a player with a password took its place, the
    /// server no longer knew it, or `SignOut` kept it. Fails with `BadSignIn` when there is none or the server refuses
    /// it.
    Answer<User> ResumeGuest();
    /// Gives the present guest an address and a password. Its id and data stay.
    Answer<> LinkEmail(const std::string& email, const std::string& password);
    Answer<std::string> IdentityToken(bool forceRefresh);
    /// The mail and its page are in that language, by its code in the game's tables of texts.
    Answer<> SendPasswordReset(const std::string& email, std::string_view language = "en");
    /// `CurrentUser` is empty at once. Earlier requests still run as that user, and then its on-disconnect writes. A
    /// guest that is not kept has no way back, so the server deletes the account. What the server has not heard of when
    /// the link or the program ends, it hears on the next link.
    enum class Guest { Forget, Keep };
    /// From now on the sign-out happens even if the program ends before `SignOut`.
    void BeginSignOut(Guest guest);
    void SignOut(Guest guest = Guest::Forget);

    // The database.

    /// An absent node is a success. ".info/serverTimeOffset" gives the server's clock minus this device's, in ms.
    Answer<Snapshot> Read(const Path& path);
    Answer<Snapshot> Read(const Query& query);
    /// Succeeds once the write is on the server's disk. The value may hold `ServerTime()` and `Increment(n)`.
    Answer<> Set(const Path& path, Engine::Json value);
    Answer<> Remove(const Path& path);
    /// All of the writes, in order, or none.
    Answer<> Update(const std::vector<Write>& writes);
    /// Has the server make this write when the link or the sign-in ends, in place of an earlier one for the same path.
    /// Unless it is refused, it is renewed on each new link until the sign-in ends.
    Answer<> SetOnDisconnect(const Path& path, Engine::Json value);
    /// A key that nobody else makes and that sorts after those made before.
    std::string NewPushKey();

    /// The present value, even if absent, and then each new one.
    Listener OnValue(const Path& path, Listener::Handler handler);
    /// Each existing child, and then each new one.
    Listener OnChildAdded(const Path& path, Listener::Handler handler);
    /// The whole direct child in which something changed.
    Listener OnChildChanged(const Path& path, Listener::Handler handler);

    /// Runs a server function. Its own refusal has the code `Function` and its error key as the message. One server
    /// answers for every function region.
    Answer<Snapshot> Call(const std::string& name, Engine::Json arguments = nullptr);

    // Plain HTTPS; no sign-in is needed.

    /// Any `https://` address, or a path on the cloud server ("/online"). An answer with any status is a success.
    Answer<HttpResponse> Get(const std::string& url, Engine::Duration timeout = DefaultHttpTimeout);
    /// The server's address that answers 204.
    std::string OnlineCheckUrl() const;
    /// The download address of a file in the server's folder of files.
    std::string FileUrl(std::string_view location) const;
    /// One child for each key: `config.Child("AutoLogin").AsBool().value_or(true)`.
    Answer<Snapshot> FetchRemoteConfig();

    /// A lost link is back. The on-disconnect writes have run meanwhile, so presence must be written again.
    Engine::Signal<> reconnected;
    /// The server has ended the sign-in: the password was reset, or the account disabled or deleted.
    Engine::Signal<> signInEnded;
    /// The sign-in could not be stored, so it would end with the program. The client keeps trying.
    Engine::Signal<> signInNotStored;

private:
    struct State;

    std::unique_ptr<State> state;
};

}  // namespace Online::Cloud
