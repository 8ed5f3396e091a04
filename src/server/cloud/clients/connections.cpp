/*
 * Gives each client's requests their turn and drops clients that cost too much. `Receive` puts a
 * message into the connection's inbox and asks for a turn in `requestQueue`; `ServeNext` takes one
 * message, `Serve` runs its handler, and `Answer` lets the connection ask for its next turn.
 * Leaving takes the same path: a connection marked as left comes up once more with an empty inbox
 * and is then dropped. `inboxBytes` and `waitingBytes` must change together, and `Drop` must clear
 * `byInstance` and `byUser`, or they would name connections that are gone.
 */
#include "server/cloud/clients/connections.h"

#include <ranges>

#include "engine/core/log.h"
#include "online/cloud/protocol.h"
#include "server/cloud/sqlite.h"

namespace Server::Cloud {
namespace {

namespace Protocol = Online::Cloud::Protocol;
using Online::Cloud::MakeError;

// How many bytes cost as much as one more request.
constexpr double ReceivedBytesPerRequest = 1024;
constexpr double ReadBytesPerRequest = 4096;
/// How many events for listeners cost as much as one more request.
constexpr double EventsPerRequest = 20;

/// If more bytes than the limit are waiting from one address, its connections with more than 1/ShareOfWaitingBytes of
/// the limit are dropped.
constexpr std::size_t ShareOfWaitingBytes = 64;

/// The queue for the closed connections of all addresses has this name instead of an address. No requests are charged
/// to it, so it never has to pause.
constexpr const char* ClosedConnections = "";

constexpr double SecondsPerDay = 86'400;

constexpr Engine::Duration LookInterval = std::chrono::seconds(1);
constexpr Engine::Duration DropNoticeInterval = std::chrono::seconds(10);

}  // namespace

Connections::Connections(Database& database, Accounts& accounts, const Online::Cloud::TokenSigner& signer,
                         const Limits& limits, const Engine::Clock& clock, Outbox& outbox, FairQueue& requestQueue)
    : database(database),
      accounts(accounts),
      signer(signer),
      limits(limits),
      clock(clock),
      outbox(outbox),
      requestQueue(requestQueue) {}

void Connections::Open(ConnectionId id, std::string peer) {
    const Engine::RateLimit allowance(limits.requestsPerSecond, limits.requestBurst, clock.Now());
    // `lastHeard` starts now; left at zero, `Pump` could take a new client for a silent one before
    // its first message.
    connections.emplace(
        id, Connection{.id = id, .peer = std::move(peer), .allowance = allowance, .lastHeard = clock.Now()});
}

void Connections::Receive(ConnectionId id, std::string message) {
    const auto found = connections.find(id);
    if (found == connections.end() || found->second.hasLeft) {
        return;
    }
    Connection& connection = found->second;
    connection.lastHeard = clock.Now();
    // A message of 512 bytes costs 1.5 requests. What it makes the server read is charged later,
    // in `ServeNext`.
    const double cost = 1 + static_cast<double>(message.size()) / ReceivedBytesPerRequest;
    const bool covered = connection.allowance.Spend(cost, clock.Now());
    // Count the message before the checks: `IsHoarding` needs the address's entry in
    // `waitingBytes`, and `Dismiss` subtracts the whole of `inboxBytes`.
    connection.inboxBytes += message.size();
    waitingBytes[connection.peer] += message.size();
    connection.inbox.push_back(std::move(message));
    if (!covered || connection.inboxBytes > limits.backlogBytes || IsHoarding(connection)) {
        // Log this only now and then, because a flooder connects again at once and could fill the log.
        if (clock.Now() >= nextDropNotice) {
            nextDropNotice = clock.Now() + DropNoticeInterval;
            Engine::Log::Warning("Dropped {} for too many requests", connection.peer);
        }
        Dismiss(connection);
        return;
    }
    AskForTurn(connection);
}

void Connections::Leave(ConnectionId id) {
    const auto found = connections.find(id);
    if (found == connections.end()) {
        return;
    }
    Connection& connection = found->second;
    if (waitingBytes[connection.peer] > limits.backlogBytes) {
        Dismiss(connection);  // drop its requests too: too many from this address are waiting
    } else {
        // The waiting requests are served one a turn, and the first turn with an empty inbox drops
        // the connection. `Pump` may call this again for a silent client; `awaitsTurn` keeps it
        // from being queued twice.
        connection.hasLeft = true;
        AskForTurn(connection);
    }
}

// Leaves the connection in `connections`, so callers may go on using their reference or iterating.
// A busy connection is queued only once `Answer` is called. If an older entry for it still waits
// in the address's queue, the first of the two turns drops it and `ServeNext` ignores the other.
void Connections::Dismiss(Connection& connection) {
    outbox.Close(connection.id);
    // The connection may have to wait until it is dropped. Its listeners must not cost the server events meanwhile.
    database.UnlistenAll(connection.id);
    waitingBytes[connection.peer] -= std::exchange(connection.inboxBytes, 0);
    connection.inbox.clear();
    connection.hasLeft = true;
    connection.awaitsTurn = false;  // lets `AskForTurn` put it into the queue of closed connections
    AskForTurn(connection);
}

void Connections::Drop(ConnectionId id) {
    // The extracted node keeps the data alive until the end of this method. After that, references
    // to the connection are dead, so callers must not use theirs.
    const auto dropped = connections.extract(id);
    if (!dropped) {
        return;
    }
    const Connection& connection = dropped.mapped();
    byInstance.erase(connection.instance);
    byUser.erase({connection.userId, id});
    if (const auto waiting = waitingBytes.find(connection.peer); waiting != waitingBytes.end()) {
        waiting->second -= connection.inboxBytes;
    }
    outbox.Close(id);
    database.Disconnect(id);
}

void Connections::Abandon() {
    for (const auto& [id, connection] : std::exchange(connections, {})) {
        outbox.Close(id);
    }
    byInstance.clear();
    byUser.clear();
    waitingBytes.clear();
}

void Connections::Pump() {
    const Engine::Duration now = clock.Now();
    std::set<ConnectionId> doomed = outbox.TakeOverflowed();
    for (const auto& [id, events] : database.TakeEventCounts()) {
        const auto found = connections.find(id);
        if (found == connections.end()) {
            continue;
        }
        found->second.events += events;
        // Both the address and the connection pay: 40 events cost each of them two requests. The
        // first charge only delays the address's turns, the second can end the connection.
        requestQueue.Charge(found->second.peer, events / EventsPerRequest, now);
        if (!found->second.allowance.Spend(events / EventsPerRequest, now)) {
            doomed.insert(id);
        }
    }
    if (now >= nextLook) {
        nextLook = now + LookInterval;
        requestQueue.Tidy(now);
        std::erase_if(waitingBytes, [](const auto& entry) { return entry.second == 0; });
        std::erase_if(storedAllowance, [now](const auto& entry) { return entry.second.IsFull(now); });
        for (auto& [id, connection] : connections) {
            connection.unread = outbox.Backlog(id);
            // At a steady 100 events per look this climbs to 991, nearly ten times as many; a
            // single burst of 100 fades to 90, 81, 72.
            connection.recentEvents = connection.recentEvents * 9 / 10 + connection.events;
        }
        LimitTogether(static_cast<std::size_t>(limits.allowancesPerHost * static_cast<double>(limits.backlogBytes)),
                      &Connection::unread, &Connection::unread);
        // Drop the connections with the most events over some time. Friends who all come back at once get many events
        // in one second, but attackers who only listen get them in every second.
        LimitTogether(limits.eventsPerHost, &Connection::events, &Connection::recentEvents);
        for (auto& [id, connection] : connections) {
            // Not earlier, because `LimitTogether` sums these.
            connection.events = 0;
            if (now - connection.lastHeard >= Protocol::SilenceTimeout) {
                // `Leave` erases nothing from `connections`, so this loop's iterator stays valid.
                Leave(id);
            }
        }
    }
    for (const ConnectionId id : doomed) {
        if (const auto found = connections.find(id); found != connections.end()) {
            Dismiss(found->second);
        }
    }
}

void Connections::RecheckSignIns(const std::string& userId) {
    // Collect the ids first, because `Resume` can change `byUser` through `SetUser` and invalidate
    // the iterator.
    std::vector<ConnectionId> affected;
    for (auto entry = byUser.lower_bound({userId, 0}); entry != byUser.end() && entry->first == userId; ++entry) {
        affected.push_back(entry->second);
    }
    for (const ConnectionId id : affected) {
        if (const Result<> resumed = Resume(connections.at(id)); !resumed) {
            outbox.Send(id, {{"signInEnded", resumed.Failure().code}});
        }
    }
}

// Queues a connection only if it is not waiting already, so it gets one request served per turn,
// and none while an earlier one is unanswered. An empty inbox gets as far as the queue only if the
// client has left.
void Connections::AskForTurn(Connection& connection) {
    const bool isServed = connection.inbox.empty() && !connection.hasLeft;
    if (!connection.busy && !isServed && !std::exchange(connection.awaitsTurn, true)) {
        requestQueue.Add(connection.inbox.empty() ? ClosedConnections : connection.peer, connection.id, clock.Now());
    }
}

void Connections::LimitTogether(std::size_t limit, Measure part, Measure blame) {
    std::map<std::string_view, std::vector<std::pair<std::size_t, ConnectionId>>> byHost;
    for (const auto& [id, connection] : connections) {
        if (connection.*part > 0) {
            byHost[connection.peer].emplace_back(connection.*blame, id);
        }
    }
    for (auto& [host, connectionsByBlame] : byHost) {
        // Least blame first, and the higher id last among equals. With a limit of 100 and parts of
        // 20, 30, 60 and 70 in this order, the sums are 20, 50, 110 and 180, so the last two are
        // dropped.
        std::ranges::sort(connectionsByBlame);
        std::size_t sum = 0;
        for (const ConnectionId id : connectionsByBlame | std::views::values) {
            Connection& connection = connections.at(id);
            sum += connection.*part;
            if (sum > limit) {
                Dismiss(connection);
            }
        }
    }
}

// With a backlog limit of 640,000 bytes, a connection from an address above it is dropped only if
// more than 10,000 bytes of its own are waiting. Needs the address's entry in `waitingBytes`, or
// `at` throws.
bool Connections::IsHoarding(const Connection& connection) const {
    return waitingBytes.at(connection.peer) > limits.backlogBytes &&
           connection.inboxBytes > limits.backlogBytes / ShareOfWaitingBytes;
}

void Connections::ServeNext(ConnectionId id) {
    const auto found = connections.find(id);
    if (found == connections.end()) {
        return;
    }
    Connection& connection = found->second;
    connection.awaitsTurn = false;
    if (connection.inbox.empty()) {
        Drop(id);
        return;
    }
    const std::string message = std::move(connection.inbox.front());
    connection.inbox.pop_front();
    connection.inboxBytes -= message.size();
    waitingBytes[connection.peer] -= message.size();

    const std::size_t readBefore = database.BytesRead();
    // Comes before `Serve`, because it sets the growth limit for this request, and because a
    // sign-in may change the user who pays.
    Engine::RateLimit& storage = LimitStorage(connection);
    const bool understood = Serve(connection, message);
    storage.Spend(database.TakeGrowth(), clock.Now());
    const double read = static_cast<double>(database.BytesRead() - readBefore) / ReadBytesPerRequest;
    // A 512-byte message that reads 8,192 bytes costs the address 1 + 0.5 + 2 = 3.5 requests. The
    // connection pays only the 2 here, as `Receive` already took the 1.5.
    requestQueue.Charge(connection.peer, 1 + static_cast<double>(message.size()) / ReceivedBytesPerRequest + read,
                        clock.Now());
    const bool covered = connection.allowance.Spend(read, clock.Now());
    // A read beyond the allowance is forgiven if nothing else waits. Return right after `Drop`,
    // which destroys `connection`.
    if (!understood || (!covered && !connection.inbox.empty())) {
        Drop(id);
        return;
    }
    AskForTurn(connection);
}

Engine::RateLimit& Connections::LimitStorage(const Connection& connection) {
    const auto allowanceOf = [this](const std::string& owner, double perDay, double burst) -> Engine::RateLimit& {
        // An existing allowance is kept; the figures count only when it is created. 864,000 bytes
        // a day refill at 10 a second.
        return storedAllowance.try_emplace(owner, perDay / SecondsPerDay, burst, clock.Now()).first->second;
    };
    Engine::RateLimit& shared = allowanceOf(connection.peer, limits.storedBytesPerDay, limits.storedBytesBurst);
    if (!shared.IsSpent(clock.Now())) {
        database.LimitGrowth(std::numeric_limits<double>::infinity());
        return shared;
    }
    Engine::RateLimit& own = allowanceOf(connection.userId, limits.ownStoredBytesPerDay, limits.ownStoredBytesPerDay);
    database.LimitGrowth(own.BalanceAt(clock.Now()));
    return own;
}

bool Connections::Serve(Connection& connection, const std::string& message) {
    std::optional<Json> fields = Protocol::Decode(message);
    // Without an id no error could be answered, so such a message ends the connection.
    if (!fields || !(*fields)["id"].is_number_integer() || !(*fields)["op"].is_string()) {
        return false;
    }
    const Request request{connection, (*fields)["id"].get<std::int64_t>(), *fields};
    const Handler handler = FindHandler(request.Text("op"));
    // `hello` must come first and only once. Before it, even an unknown operation ends the
    // connection; after it, that is answered with a refusal.
    if (connection.instance.empty() != (handler == &Connections::OnHello)) {
        return false;
    }
    const std::size_t writtenBefore = database.WrittenCount();
    try {
        if (handler == nullptr) {
            throw Refusal(ErrorCode::BadRequest, "Unknown request");
        }
        // Set before the handler runs, because some handlers call `Answer` at once, which clears
        // it. Set later, it would block the connection for good.
        connection.busy = true;
        if (std::optional<Json> result = (this->*handler)(request)) {
            Answer(connection.id, request.id, std::move(*result));
        }
    } catch (const Refusal& refusal) {
        Answer(connection.id, request.id, refusal.error);
    } catch (const DamagedPage&) {
        // Takes back what this request wrote before it met the damage.
        database.RewindTo(writtenBefore);
        Answer(connection.id, request.id, MakeError(ErrorCode::General, "The server's data is damaged"));
    } catch (const StorageFailure&) {
        throw;
    } catch (const std::exception& fault) {
        // One of the game's rules or functions has a bug. Only this request fails.
        Engine::Log::Error("A \"{}\" request failed: {}", request.Text("op"), fault.what());
        Answer(connection.id, request.id, MakeError(ErrorCode::General, "The server failed"));
    }
    // Still empty after a refused `hello`: the client is sent the reason, then dropped.
    return !connection.instance.empty();
}

void Connections::Answer(ConnectionId id, std::int64_t request, Result<Json> result) {
    const auto found = connections.find(id);
    if (found == connections.end()) {
        return;
    }
    Json answer = {{"id", request}};
    if (result) {
        answer["ok"] = std::move(*result);
    } else {
        answer["error"] = result.Failure().code;
        answer["message"] = result.Failure().message;
    }
    outbox.Send(id, answer);
    found->second.busy = false;
    AskForTurn(found->second);
}

void Connections::SetUser(Connection& connection, const std::string& userId) {
    if (connection.userId == userId) {
        return;
    }
    byUser.erase({connection.userId, connection.id});
    connection.userId = userId;
    if (!userId.empty()) {
        byUser.emplace(userId, connection.id);
        LimitLinks(connection);
    }
    database.ChangeUser(connection.id, userId);
}

void Connections::LimitLinks(const Connection& newest) {
    std::vector<ConnectionId> others;
    for (auto entry = byUser.lower_bound({newest.userId, 0}); entry != byUser.end() && entry->first == newest.userId;
         ++entry) {
        if (entry->second != newest.id) {
            others.push_back(entry->second);
        }
    }
    // With a limit of 5 and 5 others, one is dropped: 4 others and `newest` remain. The limit must
    // be at least 1; with 0 the condition would hold even with nobody left to drop.
    for (std::size_t excess = 0; others.size() - excess >= limits.linksPerUser; ++excess) {
        Drop(others[excess]);
    }
}

Result<> Connections::Resume(Connection& connection) {
    const Result<std::string> userId = accounts.Resume(connection.secret);
    SetUser(connection, userId.ValueOr(""));
    return userId ? Result<>() : userId.Failure();
}

Accounts::Done<SignIn> Connections::CompleteSignIn(const Request& request) {
    // Captures ids instead of the request, because both it and the connection may be gone when a
    // password's hash is done.
    return [this, id = request.connection.id, requestId = request.id](const Result<SignIn>& signIn) {
        const auto found = connections.find(id);
        if (found == connections.end()) {
            return;
        }
        if (!signIn) {
            return Answer(id, requestId, signIn.Failure());
        }
        Connection& connection = found->second;
        const std::string earlierSecret = std::exchange(connection.secret, signIn->secret);
        SetUser(connection, signIn->userId);
        // If the secret is unchanged, signing it out would end the sign-in just made.
        if (earlierSecret != signIn->secret) {
            accounts.SignOutUnlessGuest(earlierSecret);
        }
        Answer(id, requestId, Json{{"userId", signIn->userId}, {"email", signIn->email}, {"secret", signIn->secret}});
    };
}

}  // namespace Server::Cloud
