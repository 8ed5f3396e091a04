#pragma once

#include <functional>
#include <map>

#include "engine/core/clock.h"
#include "engine/core/json.h"
#include "engine/core/random.h"
#include "online/transport/web_transport.h"

namespace Online::Cloud {

/// The client's socket to the cloud server: pairs requests with answers, notices a dead link, and dials again.
class Link {
public:
    using OnAnswer = std::function<void(Engine::Result<Engine::Json>)>;

    struct Hooks {
        /// A new socket is being opened. Requests made in here go first.
        std::function<void()> onOpening;
        /// A message that answers no request.
        std::function<void(Engine::Json&)> onNotice;
        /// Whether to dial again without waiting for a request.
        std::function<bool()> isWanted;
    };

    Link(WebAddress server, const Engine::Clock& clock, WebConnector& connector, std::uint64_t seed, Hooks hooks);
    /// Fails what is pending.
    ~Link();

    bool HasSocket() const { return socket != nullptr; }
    void Open();
    void Request(Engine::Json request, OnAnswer onAnswer = {});
    void Pump();
    /// Gives the server that much longer to answer.
    void Excuse(Engine::Duration stall) { waitingSince = std::min(waitingSince + stall, clock.Now()); }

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
    Engine::Duration waitingSince{};  ///< the last sign of life while anything is pending
    Engine::Duration nextAttempt{};
    Engine::Duration retryDelay;
};

/// The error in an answer or a notice.
Engine::Error ErrorIn(const Engine::Json& message);

}  // namespace Online::Cloud
