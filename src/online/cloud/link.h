#pragma once

#include <functional>
#include <map>

#include "engine/core/clock.h"
#include "engine/core/json.h"
#include "engine/core/random.h"
#include "online/transport/web_transport.h"

namespace Online::Cloud {

/// The client's socket to the cloud server: pairs requests with answers, notices a dead connection, and reconnects.
class Link {
public:
    using OnAnswer = std::function<void(Engine::Result<Engine::Json>)>;

    struct Hooks {
        /// Called while a new socket opens. Requests made in this hook are sent first.
        std::function<void()> onOpening;
        /// Called with each message that answers no request.
        std::function<void(Engine::Json&)> onNotice;
        /// Returns whether the client needs a connection even when it has no request to send.
        std::function<bool()> isWanted;
    };

    Link(WebAddress server, const Engine::Clock& clock, WebConnector& connector, std::uint64_t seed, Hooks hooks);
    /// Fails the pending requests.
    ~Link();

    bool HasSocket() const { return socket != nullptr; }
    void Open();
    void Request(Engine::Json request, OnAnswer onAnswer = {});
    void Pump();
    /// Gives the server longer to answer, by `stall`.
    void ExtendTimeout(Engine::Duration stall) { waitingSince = std::min(waitingSince + stall, clock.Now()); }

private:
    bool Dispatch(const std::string& text);
    void GiveUp();

    const WebAddress server;
    const Engine::Clock& clock;
    WebConnector& connector;
    Engine::Random random;
    const Hooks hooks;

    std::unique_ptr<WebSocket> socket;
    std::map<std::int64_t, OnAnswer> pending;
    std::int64_t lastRequestId = 0;
    Engine::Duration lastSent{};
    Engine::Duration waitingSince{};  ///< when the server was last heard, or the first pending request sent
    Engine::Duration nextAttempt{};
    Engine::Duration retryDelay;
};

/// The error in an answer or a notice.
Engine::Error ErrorIn(const Engine::Json& message);

}  // namespace Online::Cloud
