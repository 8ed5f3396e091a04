/*
 * Carries out the requests that clients send, one handler for each operation. `Serve` finds the
 * handler with `FindHandler`; the handler reads fields through `Request`, whose methods throw a
 * refusal that `Serve` turns into an answer. A handler returns its result, or nothing if a
 * callback sends it through `Answer`, which may happen before the handler returns or much later.
 * Handlers that touch the tree act as the connection's `userId`, which `SetUser` keeps, so a
 * sign-in affects the requests after it.
 */
#include "online/cloud/protocol.h"
#include "server/cloud/clients/connections.h"

namespace Server::Cloud {
namespace {

constexpr std::chrono::milliseconds TokenLifetime = std::chrono::minutes(15);
constexpr std::size_t MaxInstanceBytes = 64;
constexpr std::size_t MaxSecretBytes = 256;  ///< the server's own secrets are far shorter

/// An update costs its writer one more request for each listener of another user that gets it, but at most this many.
/// Otherwise a crowd that listens to a player could use up the allowance of his address.
constexpr std::size_t MostListenersCounted = 100;

Refusal BadField(const char* name) {
    return {ErrorCode::BadRequest, fmt::format("The field \"{}\" is missing or of the wrong type", name)};
}

void Require(const Result<>& result) {
    if (!result) {
        throw Refusal(result.Failure());
    }
}

}  // namespace

// `[]` adds an absent field as null, which then fails the type check like a wrong type. The result
// points into `fields` and lasts no longer than it.
const std::string& Connections::Request::Text(const char* name) const {
    if (!fields[name].is_string()) {
        throw BadField(name);
    }
    return fields[name].get_ref<const std::string&>();
}

std::int64_t Connections::Request::Integer(const char* name) const {
    if (!fields[name].is_number_integer()) {
        throw BadField(name);
    }
    return fields[name].get<std::int64_t>();
}

Path Connections::Request::PathAt(const char* name) const {
    Path path(Text(name));
    if (!path.IsValid()) {
        throw Refusal(Online::Cloud::BadPathError());
    }
    return path;
}

Credentials Connections::Request::ReadCredentials() const {
    return {Text("email"), Text("password")};
}

Connections::Handler Connections::FindHandler(std::string_view operation) {
    constexpr std::pair<std::string_view, Handler> Handlers[] = {
        {"call", &Connections::OnCall},           {"read", &Connections::OnRead},
        {"write", &Connections::OnWrite},         {"time", &Connections::OnTime},
        {"query", &Connections::OnQuery},         {"listen", &Connections::OnListen},
        {"unlisten", &Connections::OnUnlisten},   {"onDisconnect", &Connections::OnSetOnDisconnect},
        {"hello", &Connections::OnHello},         {"signUp", &Connections::OnSignUp},
        {"signIn", &Connections::OnSignIn},       {"signInAsGuest", &Connections::OnSignInAsGuest},
        {"link", &Connections::OnLink},           {"token", &Connections::OnToken},
        {"sendReset", &Connections::OnSendReset}, {"signOut", &Connections::OnSignOut},
        {"resume", &Connections::OnResume},
    };
    for (const auto& [name, handler] : Handlers) {
        if (name == operation) {
            return handler;
        }
    }
    return nullptr;
}

std::optional<Json> Connections::OnHello(const Request& request) {
    // Whatever can be refused is checked before the connection changes. A refused `hello` leaves
    // `instance` empty, and `Serve` then has the client dropped.
    if (request.Integer("version") != Online::Cloud::Protocol::Version) {
        throw Refusal(ErrorCode::BadRequest, "The server speaks another version");
    }
    const std::string& instance = request.Text("instance");
    if (instance.empty() || instance.size() > MaxInstanceBytes) {
        throw BadField("instance");
    }
    Connection& connection = request.connection;
    // A longer secret is cut, not refused. It can match none of the server's, so the client just
    // ends up signed out.
    connection.secret = request.fields.contains("secret") ? request.Text("secret").substr(0, MaxSecretBytes) : "";

    // The client has given up its earlier connection. If that one timed out later, its on-disconnect writes would undo
    // what the client writes now. The instance is the client's secret, so nobody else can end its connection.
    if (const auto earlier = byInstance.find(instance); earlier != byInstance.end()) {
        // Has to come before the new entry: `Drop` erases the instance's name from `byInstance`,
        // and `emplace` would not replace an old entry. It cannot be this connection, whose
        // `instance` is still empty.
        Drop(earlier->second);
    }
    connection.instance = instance;
    byInstance.emplace(instance, connection.id);

    if (connection.secret.empty()) {
        return Json();
    }
    // A sign-in that has ended does not fail the `hello`: the client stays connected without a
    // user and learns the reason from a message of its own.
    if (const Result<> resumed = Resume(connection); !resumed) {
        outbox.Send(connection.id, {{"signInEnded", resumed.Failure().code}});
        return Json();
    }
    return std::make_optional<Json>(accounts.EmailOf(connection.userId));
}

std::optional<Json> Connections::OnTime(const Request&) {
    return Json(clock.UnixMilliseconds());
}

std::optional<Json> Connections::OnSignUp(const Request& request) {
    accounts.SignUp(request.connection.peer, request.ReadCredentials(), CompleteSignIn(request));
    // No result yet, so the connection stays busy and its later requests wait until the callback
    // has called `Answer`.
    return std::nullopt;
}

std::optional<Json> Connections::OnSignIn(const Request& request) {
    accounts.SignInWithPassword(request.connection.peer, request.ReadCredentials(), CompleteSignIn(request));
    return std::nullopt;
}

std::optional<Json> Connections::OnSignInAsGuest(const Request& request) {
    // Runs the callback at once, so `Answer` has been called before this returns. A result here
    // would send a second answer.
    CompleteSignIn(request)(accounts.SignInAsGuest(request.connection.peer));
    return std::nullopt;
}

std::optional<Json> Connections::OnResume(const Request& request) {
    CompleteSignIn(request)(accounts.Continue(request.connection.peer, request.Text("secret")));
    return std::nullopt;
}

std::optional<Json> Connections::OnLink(const Request& request) {
    Connection& connection = request.connection;
    Require(Resume(connection));
    accounts.Link(connection.peer, connection.userId, request.ReadCredentials(),
                  [this, id = connection.id, requestId = request.id](const Result<std::string>& email) {
                      Answer(id, requestId, email ? Result<Json>(Json(*email)) : email.Failure());
                  });
    return std::nullopt;
}

std::optional<Json> Connections::OnToken(const Request& request) {
    // Checks the secret anew, so no token is issued for a sign-in that has ended since the last
    // check.
    Require(Resume(request.connection));
    const std::string& userId = request.connection.userId;
    // The token carries the ban and the name as they are now; a change shows only in the next one.
    // Issued at 1,000,000 ms, it expires at 1,900,000 ms.
    const std::string token = signer.Issue({.userId = userId,
                                            .expiresAt = clock.UnixMilliseconds() + TokenLifetime.count(),
                                            .banned = database.IsBanned(userId),
                                            .name = database.NameOf(userId)});
    return Json{{"token", token}, {"lifetime", TokenLifetime.count()}};
}

std::optional<Json> Connections::OnSendReset(const Request& request) {
    // A language of the wrong type counts as absent instead of being refused.
    const bool namesLanguage = request.fields["language"].is_string();
    Require(accounts.SendResetMail(request.connection.peer, request.Text("email"),
                                   namesLanguage ? request.Text("language") : ""));
    return Json();
}

std::optional<Json> Connections::OnSignOut(const Request& request) {
    Connection& connection = request.connection;
    SetUser(connection, "");
    const std::string secret = std::exchange(connection.secret, "");
    // Only a literal `true` keeps the sign-in, which the client can resume later with its secret;
    // if the field is absent, the secret is signed out.
    if (request.fields["keep"] != true) {
        accounts.SignOut(secret);
    }
    return Json();
}

std::optional<Json> Connections::OnRead(const Request& request) {
    return std::make_optional(database.Read(request.connection.userId, request.PathAt("path")).Value());
}

std::optional<Json> Connections::OnQuery(const Request& request) {
    Query query(request.PathAt("path"), request.PathAt("orderBy"));
    query.StartAt(request.fields["start"]).EndAt(request.fields["end"]);
    query.limit = limits.queryResults;
    if (request.fields.contains("limit")) {
        // With `queryResults` at 100, a limit of 500 becomes 100 and one of -3 becomes 0.
        query.limit = std::clamp<std::int64_t>(request.Integer("limit"), 0, limits.queryResults);
    }
    query.limitFromEnd = request.fields["fromEnd"] == true;
    // The two belong together: if just one is given, `PathAt` refuses the request for lack of the
    // other.
    if (request.fields.contains("show") || request.fields.contains("count")) {
        query.Show(request.PathAt("show")).Count(request.PathAt("count"));
    }

    // Pairs in an array keep the order of the query, which an object would lose by sorting its
    // keys. Starting with `array()` makes an empty result `[]` instead of null.
    Json entries = Json::array();
    for (const Snapshot& child : database.Find(request.connection.userId, query).Children()) {
        entries.push_back(Json::array({child.Key(), child.Value()}));
    }
    return std::make_optional(std::move(entries));
}

std::optional<Json> Connections::OnWrite(const Request& request) {
    Json& list = request.fields["writes"];
    if (!list.is_array()) {
        throw BadField("writes");
    }
    std::vector<Write> writes;
    for (Json& entry : list) {
        // The entries are checked before `Update`, so one malformed entry at the end means that
        // nothing is written.
        if (!entry.is_array() || entry.size() != 2 || !entry[0].is_string()) {
            throw BadField("writes");
        }
        writes.push_back({Path(entry[0].get<std::string>()), std::move(entry[1])});
    }
    const std::size_t toldBefore = database.EventsToOthers();
    database.Update(request.connection.userId, writes);
    // The difference is what this update caused: 3 events to others cost 3 requests, 5,000 cost
    // 100. The address pays afterwards, not the connection's own allowance.
    const std::size_t told = std::min(database.EventsToOthers() - toldBefore, MostListenersCounted);
    requestQueue.Charge(request.connection.peer, static_cast<double>(told), clock.Now());
    return Json();
}

std::optional<Json> Connections::OnSetOnDisconnect(const Request& request) {
    database.SetOnDisconnect(request.connection.id, request.connection.userId,
                             {request.PathAt("path"), request.fields["value"]});
    return Json();
}

std::optional<Json> Connections::OnCall(const Request& request) {
    return std::make_optional(
        database.Call(request.connection.userId, request.Text("name"), std::move(request.fields["arguments"])));
}

std::optional<Json> Connections::OnListen(const Request& request) {
    // The client picks the listener's number and names it again to unlisten. `SetUser` tells the
    // database if the user changes while it listens.
    database.Listen(request.connection.id, request.Integer("listener"), request.connection.userId,
                    request.PathAt("path"));
    return Json();
}

std::optional<Json> Connections::OnUnlisten(const Request& request) {
    database.Unlisten(request.connection.id, request.Integer("listener"));
    return Json();
}

}  // namespace Server::Cloud
