#pragma once

#include <deque>

#include "online/cloud/identity_token.h"
#include "online/transport/rate_limit.h"
#include "server/cloud/accounts/accounts.h"
#include "server/cloud/database/database.h"

namespace Server::Cloud {

/// The connected clients: reads their requests, runs them in order as the right user, and drops those that misbehave.
class Connections {
public:
    Connections(Database& database, Accounts& accounts, const Online::Cloud::TokenSigner& signer, const Limits& limits,
                const Engine::Clock& clock, Outbox& outbox);

    void Open(ConnectionId id, std::string peer);
    void Receive(ConnectionId id, std::string message);
    /// Closes it, if need be, and runs its on-disconnect writes.
    void Drop(ConnectionId id);
    /// Hangs up on everyone, without touching the database.
    void Abandon();
    /// Runs the requests that have been waiting, and drops who is silent or too far behind.
    void Pump();
    /// Signs out those of the user's connections whose sign-in is no longer good.
    void RecheckSignIns(const std::string& userId);

private:
    struct Connection {
        ConnectionId id = 0;
        std::string peer;
        Online::RateLimit allowance;  ///< in requests
        std::string instance = {};    ///< empty until it has said hello
        std::string secret = {};
        std::string userId = {};

        std::deque<std::string> inbox = {};
        std::size_t inboxBytes = 0;
        bool busy = false;  ///< a request is waiting for a password's hash, and later ones wait for it

        Engine::Duration lastHeard{};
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

    /// Answers whether both its own allowance and its host's covered that many requests.
    bool Charge(Connection& connection, double requests);
    void Drain(ConnectionId id);
    /// False when the connection must be dropped.
    bool Serve(Connection& connection, const std::string& message);
    void Answer(ConnectionId id, std::int64_t request, Result<Json> result);
    void SetUser(Connection& connection, const std::string& userId);
    /// Takes the user from the connection's secret.
    Result<> Resume(Connection& connection);
    void EndSignIn(Connection& connection);
    Accounts::Done<SignIn> CompleteSignIn(const Request& request);

    // connections_requests.cpp
    std::optional<Json> OnHello(const Request& request);
    std::optional<Json> OnTime(const Request& request);
    std::optional<Json> OnSignUp(const Request& request);
    std::optional<Json> OnSignIn(const Request& request);
    std::optional<Json> OnSignInAsGuest(const Request& request);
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

    std::map<ConnectionId, Connection> connections;
    std::map<std::string, ConnectionId> byInstance;
    std::set<std::pair<std::string, ConnectionId>> byUser;
    std::set<ConnectionId> unblocked;  ///< have an answer now, and further requests waiting
    /// They outlive the connections, or connecting again would refill an allowance.
    std::map<std::string, Online::RateLimit> hostAllowances;
    Engine::Duration nextSilenceCheck{};
};

}  // namespace Server::Cloud
