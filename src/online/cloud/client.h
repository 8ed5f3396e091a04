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

/// Every request gets an answer: in `Client::Pump`, or at once if the server need not be asked. The code of a failure
/// is an `ErrorCode`.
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

/// Keeps a listener attached. Make it a field of the object that the handler uses, because the handler never runs after
/// the Listener is destroyed or detached.
class [[nodiscard]] Listener {
public:
    /// Called with a failure, and then never again, if the client may not read the node.
    using Handler = std::function<void(const Engine::Result<Snapshot>&)>;

    Listener() = default;
    explicit Listener(std::shared_ptr<class Subscription> subscription);

    void Detach();
    bool IsAttached() const;

private:
    std::shared_ptr<Subscription> subscription;
};

/// One player's connection to the cloud server: account, database, server functions and downloads. It connects when
/// first needed. Requests run in the order in which they are made, as the user who was signed in then. When the
/// connection is lost, pending requests fail with `Unreachable` and are never sent again, but listeners and
/// on-disconnect writes are restored.
class Client {
public:
    static constexpr Engine::Duration DefaultHttpTimeout = std::chrono::seconds(10);

    Client(ClientSettings settings, const Engine::Clock& clock, std::shared_ptr<WebConnector> connector);
    ~Client();

    /// Call once a frame. Handlers and signals run only in here, and must not destroy the client.
    void Pump();

    // The account.

    /// The signed-in user, known from the start even without a network.
    const std::optional<User>& CurrentUser() const;
    /// Makes an account and signs in to it.
    Answer<User> SignUp(const std::string& email, const std::string& password);
    Answer<User> SignIn(const std::string& email, const std::string& password);
    /// Always makes a new account.
    Answer<User> SignInAsGuest();
    /// Signs in again as this device's guest. His sign-in is kept when a user signs in with a password, after
    /// `SignOut(Guest::Keep)`, and when the server no longer knows him. Fails with `BadSignIn` if none was kept or the
    /// server refuses him.
    Answer<User> ResumeGuest();
    /// Gives the present guest an address and a password. Its id and data stay.
    Answer<> LinkEmail(const std::string& email, const std::string& password);
    Answer<std::string> IdentityToken(bool forceRefresh);
    /// `language` is a code from the game's text tables. The mail, and the page to which it links, are in that
    /// language.
    Answer<> SendPasswordReset(const std::string& email, std::string_view language = "en");
    enum class Guest { Forget, Keep };
    /// Makes sure that the sign-out happens even if the program ends before `SignOut`.
    void BeginSignOut(Guest guest);
    /// `CurrentUser` is empty at once. Earlier requests, and then the on-disconnect writes, still run as that user. The
    /// server deletes the account of a guest who is not kept, because he could never sign in again. If the connection
    /// is lost or the program ends first, the next connection repeats the sign-out.
    void SignOut(Guest guest = Guest::Forget);

    // The database.

    /// Reading an absent node succeeds. ".info/serverTimeOffset" gives the server's clock minus this device's, in ms.
    Answer<Snapshot> Read(const Path& path);
    Answer<Snapshot> Read(const Query& query);
    /// Succeeds once the write is on the server's disk. The value may hold `ServerTime()` and `Increment(n)`.
    Answer<> Set(const Path& path, Engine::Json value);
    Answer<> Remove(const Path& path);
    /// Makes all of the writes, in order, or none.
    Answer<> Update(const std::vector<Write>& writes);
    /// Asks the server to make this write when the connection or the sign-in ends. A later request for the same path
    /// replaces it. Each new connection repeats the request while the user is signed in, unless it was refused.
    Answer<> SetOnDisconnect(const Path& path, Engine::Json value);
    /// Returns a unique key that sorts after those made before.
    std::string NewPushKey();

    /// Reports the present value, even if absent, and then each new one.
    Listener OnValue(const Path& path, Listener::Handler handler);
    /// Reports each existing child, and then each new one.
    Listener OnChildAdded(const Path& path, Listener::Handler handler);
    /// Reports a direct child, as a whole, when anything in it changes.
    Listener OnChildChanged(const Path& path, Listener::Handler handler);

    /// Runs a server function. If the function itself refuses, the error has the code `Function` and the function's
    /// error key as its message.
    Answer<Snapshot> Call(const std::string& name, Engine::Json arguments = nullptr);

    // Plain HTTPS; no sign-in is needed.

    /// `url` is an `https://` address or a path on the cloud server ("/online"). Any HTTP status counts as a success.
    Answer<HttpResponse> Get(const std::string& url, Engine::Duration timeout = DefaultHttpTimeout);
    /// A URL on the server that answers 204, to test the connection.
    std::string OnlineCheckUrl() const;
    /// The URL of a file in the server's download folder.
    std::string FileUrl(std::string_view location) const;
    /// The server's configuration, with one child for each key: `config.Child("AutoLogin").AsBool().value_or(true)`.
    Answer<Snapshot> FetchRemoteConfig();

    /// The connection is back. The server has run the on-disconnect writes meanwhile, so write again what they have
    /// replaced, such as the player's online state.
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
