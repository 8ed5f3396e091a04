#pragma once

#include <deque>

#include "engine/core/rate_limit.h"
#include "online/cloud/identity_token.h"
#include "server/cloud/accounts/accounts.h"
#include "server/cloud/clients/turns.h"
#include "server/cloud/database/database.h"

namespace Server::Cloud {

/// The connected clients: reads their requests, runs them in order as the right user, and drops those that misbehave.
class Connections {
public:
    Connections(Database& database, Accounts& accounts, const Online::Cloud::TokenSigner& signer, const Limits& limits,
                const Engine::Clock& clock, Outbox& outbox, Turns& turns);

    void Open(ConnectionId id, std::string peer);
    /// The message waits for the connection's turn.
    void Receive(ConnectionId id, std::string message);
    /// Gives the connection its turn: one request, or its farewell.
    void ServeNext(ConnectionId id);
    /// The client has hung up or fallen silent. What it had sent is still served.
    void Leave(ConnectionId id);
    /// Hangs up on everyone, without touching the database.
    void Abandon();
    /// Drops who is silent, too far behind, or has more sent to it than its allowance covers.
    void Pump();
    /// Signs out those of the user's connections whose sign-in is no longer good.
    void RecheckSignIns(const std::string& userId);

private:
    struct Connection {
        ConnectionId id = 0;
        std::string peer;
        Engine::RateLimit allowance;  ///< in requests
        std::string instance = {};    ///< empty until it has said hello
        std::string secret = {};
        std::string userId = {};

        std::deque<std::string> inbox = {};
        std::size_t inboxBytes = 0;
        bool awaitsTurn = false;
        bool busy = false;     ///< a request is waiting for a password's hash, and later ones wait for it
        bool hasLeft = false;  ///< its farewell waits for a turn too, as a crowd may leave at once

        Engine::Duration lastHeard{};
        // As of the last look at all connections.
        std::size_t unread = 0;  ///< bytes
        std::size_t events = 0;  ///< for its listeners, since the look before
        std::size_t told = 0;    ///< all events so far, each counting a tenth less with every look
    };

    /// One request being served. Reading a field that is absent or of the wrong type throws `Refusal`.
    struct Request {
        Connection& connection;
        std::int64_t id;
        Json& fields;

        const std::string& Text(const char* name) const;
        std::int64_t Integer(const char* name) const;
        Path PathAt(const char* name) const;
        Credentials ReadCredentials() const;
    };

    /// Gives the result, or nothing when the answer comes later through `Answer`.
    using Handler = std::optional<Json> (Connections::*)(const Request&);
    static Handler FindHandler(std::string_view operation);

    void AskForTurn(Connection& connection);
    /// Hangs up, and forgets what the client had sent and listened to.
    void Dismiss(Connection& connection);
    /// Closes it, if need be, and runs its on-disconnect writes.
    void Drop(ConnectionId id);
    using Measure = std::size_t Connection::*;
    /// Where all at one address exceed the limit together, drops those who are most to blame until the others keep to
    /// it.
    void LimitTogether(std::size_t limit, Measure part, Measure blame);
    /// Whether the connection leaves more than its share of what its address may leave waiting.
    bool IsHoarding(const Connection& connection) const;
    /// False when the connection must be dropped.
    bool Serve(Connection& connection, const std::string& message);
    void Answer(ConnectionId id, std::int64_t request, Result<Json> result);
    void SetUser(Connection& connection, const std::string& userId);
    /// Drops the user's oldest connections but this one, if there are too many.
    void LimitLinks(const Connection& newest);
    /// Takes the user from the connection's secret.
    Result<> Resume(Connection& connection);
    Accounts::Done<SignIn> CompleteSignIn(const Request& request);
    /// Limits what the connection's next request may add to the tree, and answers the allowance that pays for it: its
    /// address's, or else its user's.
    Engine::RateLimit& LimitStorage(const Connection& connection);

    // connections_requests.cpp
    std::optional<Json> OnHello(const Request& request);
    std::optional<Json> OnTime(const Request& request);
    std::optional<Json> OnSignUp(const Request& request);
    std::optional<Json> OnSignIn(const Request& request);
    std::optional<Json> OnSignInAsGuest(const Request& request);
    std::optional<Json> OnResume(const Request& request);
    std::optional<Json> OnLink(const Request& request);
    std::optional<Json> OnToken(const Request& request);
    std::optional<Json> OnSendReset(const Request& request);
    std::optional<Json> OnSignOut(const Request& request);
    std::optional<Json> OnRead(const Request& request);
    std::optional<Json> OnQuery(const Request& request);
    std::optional<Json> OnWrite(const Request& request);
    std::optional<Json> OnSetOnDisconnect(const Request& request);
    std::optional<Json> OnCall(const Request& request);
    std::optional<Json> OnListen(const Request& request);
    std::optional<Json> OnUnlisten(const Request& request);

    Database& database;
    Accounts& accounts;
    const Online::Cloud::TokenSigner& signer;
    const Limits& limits;
    const Engine::Clock& clock;
    Outbox& outbox;
    Turns& turns;

    std::map<ConnectionId, Connection> connections;
    std::map<std::string, ConnectionId> byInstance;
    std::set<std::pair<std::string, ConnectionId>> byUser;
    std::map<std::string, std::size_t> waitingBytes;  ///< in all inboxes of a host
    /// In bytes, by host, and by user for those whose host has used up its own.
    std::map<std::string, Engine::RateLimit> storedAllowance;
    Engine::Duration nextLook{};
    Engine::Duration nextDropNotice{};
};

}  // namespace Server::Cloud
