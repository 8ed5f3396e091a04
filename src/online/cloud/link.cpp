/*
 * Keeps one socket to the server and matches answers to requests by id. `Request` opens the socket
 * if needed and files the handler in `pending`. `Pump`, called repeatedly, delivers what has
 * arrived, sends heartbeats and reconnects after a delay. A closed socket, a late answer or an
 * unreadable message ends in `GiveUp`, which fails the pending requests.
 */
#include "online/cloud/link.h"

#include <nlohmann/json.hpp>

#include "online/cloud/error.h"
#include "online/cloud/protocol.h"

namespace Online::Cloud {
namespace {

using Engine::Json;

constexpr Engine::Duration FirstRetryDelay = std::chrono::seconds(1);
constexpr Engine::Duration LongestRetryDelay = std::chrono::seconds(10);

}  // namespace

Engine::Error ErrorIn(const Json& message) {
    const Json code = message.value("error", Json());
    const Json text = message.value("message", Json());
    return MakeError(code.is_number_integer() ? code.get<ErrorCode>() : ErrorCode::General,
                     text.is_string() ? text.get<std::string>() : "");
}

Link::Link(WebAddress server, const Engine::Clock& clock, WebConnector& connector, std::uint64_t seed, Hooks hooks)
    : server(std::move(server)),
      clock(clock),
      connector(connector),
      random(seed),
      hooks(std::move(hooks)),
      retryDelay(FirstRetryDelay) {}

Link::~Link() {
    GiveUp();
}

void Link::Open() {
    if (!socket) {
        // Set before the hook runs, so that requests made in the hook find this socket and do not
        // open another.
        socket = connector.Connect(server);
        hooks.onOpening();
    }
}

void Link::Request(Json request, OnAnswer onAnswer) {
    Open();
    request["id"] = ++lastRequestId;
    std::string text = Protocol::Encode(request);
    if (text.size() > MaxMessageBytesToServer) {
        if (onAnswer) {
            onAnswer(MakeError(ErrorCode::TooLarge, "The request is too large"));
        }
        return;
    }
    lastSent = clock.Now();
    // The wait starts with the first unanswered request, so further requests do not put off the
    // timeout.
    if (pending.empty()) {
        waitingSince = lastSent;
    }
    pending.emplace(lastRequestId, std::move(onAnswer));
    socket->Send(std::move(text));
}

void Link::Pump() {
    if (!socket) {
        if (clock.Now() >= nextAttempt && hooks.isWanted()) {
            Open();
        }
        return;
    }
    while (const std::optional<std::string> text = socket->Receive()) {
        waitingSince = clock.Now();
        retryDelay = FirstRetryDelay;
        if (!Dispatch(*text)) {
            GiveUp();
            return;
        }
    }
    if (socket->IsClosed() || (!pending.empty() && clock.Now() - waitingSince >= Protocol::AnswerTimeout)) {
        GiveUp();
    } else if (clock.Now() - lastSent >= Protocol::HeartbeatInterval) {
        // This request has no handler but still counts as pending, so a dead connection runs into
        // the answer timeout even when the client is idle.
        Request({{"op", "time"}});
    }
}

bool Link::Dispatch(const std::string& text) {
    std::optional<Json> message = Protocol::Decode(text);
    if (!message) {
        return false;
    }
    if (!message->contains("id")) {
        hooks.onNotice(*message);
        return true;
    }
    const Json& id = (*message)["id"];
    // Taken out before its handler runs, since that may send new requests. Ids start at 1, so an
    // id that is no integer becomes 0, matches nothing and drops the connection.
    auto request = pending.extract(id.is_number_integer() ? id.get<std::int64_t>() : 0);
    if (!request) {
        return false;
    }
    if (const OnAnswer& onAnswer = request.mapped()) {
        if (message->contains("ok")) {
            onAnswer(std::move((*message)["ok"]));
        } else {
            onAnswer(ErrorIn(*message));
        }
    }
    return true;
}

void Link::GiveUp() {
    socket.reset();
    // The random factor keeps clients from reconnecting all at once after a server restart.
    nextAttempt = clock.Now() + Engine::FromSeconds(Engine::ToSeconds(retryDelay) * random.Float(0.5f, 1));
    // Failures in a row give delays of 1, 2, 4, 8 and then 10 s, before the random factor; the
    // first wait is thus 0.5 to 1 s.
    retryDelay = std::min(retryDelay * 2, LongestRetryDelay);
    // The list is emptied first, so that a request made by one of these handlers is not failed
    // along with the old ones.
    for (const auto& [id, onAnswer] : std::exchange(pending, {})) {
        if (onAnswer) {
            onAnswer(MakeError(ErrorCode::Unreachable, "The server cannot be reached"));
        }
    }
}

}  // namespace Online::Cloud
