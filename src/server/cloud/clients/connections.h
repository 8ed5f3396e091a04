#pragma once

#include <deque>

#include "engine/core/rate_limit.h"
#include "online/cloud/identity_token.h"
#include "server/cloud/accounts/accounts.h"
#include "server/cloud/clients/fair_queue.h"
#include "server/cloud/database/database.h"

namespace Server::Cloud {

/// The connected clients: reads their requests, runs them in order as the right user, and drops those that misbehave.
class Connections {
public:
    Connections(Database& database, Accounts& accounts, const Online::Cloud::TokenSigner& signer, const Limits& limits,
                const Engine::Clock& clock, Outbox& outbox, FairQueue& requestQueue);

    void Open(ConnectionId id, std::string peer);
    /// The message waits until it is the connection's turn.
    void Receive(ConnectionId id, std::string message);
    /// Serves the connection's next request. If it has none, the client has left, and the connection is dropped.
    void ServeNext(ConnectionId id);
    /// The client has hung up or fallen silent. What it had sent is served, unless too much from its address waits.
    void Leave(ConnectionId id);
    /// Closes all connections, without touching the database.
    void Abandon();
    /// Drops clients that are silent, leave too much unread, or get more events than their allowance covers.
    void Pump();
    /// Signs out those of the user's connections whose sign-in is no longer valid.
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
        bool hasLeft = false;  ///< the client has left; its connection waits in a queue to be dropped

        Engine::Duration lastHeard{};
        // Used in the regular check of all connections.
        std::size_t unread = 0;        ///< bytes
        std::size_t events = 0;        ///< sent to its listeners since the last check
        std::size_t recentEvents = 0;  ///< events of about the last ten checks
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

    /// Returns the result, or nothing if `Answer` will send it later.
    using Handler = std::optional<Json> (Connections::*)(const Request&);
    static Handler FindHandler(std::string_view operation);

    void AskForTurn(Connection& connection);
    /// Hangs up, and forgets what the client had sent and listened to.
    void Dismiss(Connection& connection);
    /// Closes the connection, if need be, and runs its on-disconnect writes.
    void Drop(ConnectionId id);
    using Measure = std::size_t Connection::*;
    /// Limits the sum of `part` over all connections of one address. If the sum is higher, drops the connections with
    /// the highest `blame` until the rest keep to the limit.
    void LimitTogether(std::size_t limit, Measure part, Measure blame);
    /// Whether too many bytes from the address are waiting, and this connection has more than its share of them.
    bool IsHoarding(const Connection& connection) const;
    /// Returns false if the connection must be dropped.
    bool Serve(Connection& connection, const std::string& message);
    void Answer(ConnectionId id, std::int64_t request, Result<Json> result);
    void SetUser(Connection& connection, const std::string& userId);
    /// If the user has too many connections, drops the oldest ones, but never `newest`.
    void LimitLinks(const Connection& newest);
    /// Signs the connection in as the user to whom its secret belongs, or signs it out if the secret is no longer
    /// valid.
    Result<> Resume(Connection& connection);
    Accounts::Done<SignIn> CompleteSignIn(const Request& request);
    /// Limits what the connection's next request may add to the tree. Returns the allowance that pays for it: that of
    /// the address or, once that is used up, the user's own.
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
    FairQueue& requestQueue;

    std::map<ConnectionId, Connection> connections;
    std::map<std::string, ConnectionId> byInstance;
    std::set<std::pair<std::string, ConnectionId>> byUser;
    std::map<std::string, std::size_t> waitingBytes;  ///< in all inboxes of an address
    /// How many bytes may still be stored, by address. When an address has used up its allowance, each of its users has
    /// one of his own, by user id.
    std::map<std::string, Engine::RateLimit> storedAllowance;
    Engine::Duration nextLook{};
    Engine::Duration nextDropNotice{};
};

}  // namespace Server::Cloud
