#include "online/cloud/client_state.h"
#include "online/cloud/protocol.h"
#include "online/transport/secrets.h"

namespace Online::Cloud {

using Engine::Json;
using Engine::Result;

Client::State::State(Client& client, ClientSettings settings, const Engine::Clock& clock,
                     std::shared_ptr<WebConnector> webConnector)
    : client(client),
      server(std::move(settings.server)),
      storage(std::move(settings.folder)),
      clock(clock),
      connector(std::move(webConnector)),
      random(settings.seed.value_or(NewSeed())),
      instance(NewSecret()),
      link(server, clock, *connector, random.Bits(),
           {.onOpening = [this] { OnOpening(); },
            .onNotice = [this](Json& notice) { OnNotice(notice); },
            .isWanted =
                [this] { return !subscriptions.empty() || !onDisconnectRequests.empty() || !endedSecret.empty(); }}) {
    isLocked = !LoadSignIn();
    const std::string ended = TextIn(ReadSignIn(EndedSignIn).ValueOr({}), "secret");
    if (user && secret == ended) {
        ForgetSignIn();  // finish the sign-out that the end of the program had interrupted
    }
    if (!user) {
        endedSecret = ended;
    }
}

Answer<> Client::State::Ask(Json request) {
    return Ask<void>(std::move(request), [](const Json&) { return Result<>(); });
}

void Client::State::OnOpening() {
    Json hello = {{"op", "hello"}, {"version", Protocol::Version}, {"instance", instance}};
    if (user || !endedSecret.empty()) {
        hello["secret"] = user ? secret : endedSecret;
    }
    link.Request(std::move(hello), [this, greeted = user](const Result<Json>& result) {
        // Take the account's e-mail address from the answer. It may have been set on another device, or by a
        // request whose answer was lost.
        if (result && user && greeted && user->id == greeted->id) {
            TakeEmail(*result);
        }
        if (result && std::exchange(everConnected, true)) {
            client.reconnected.Call();
        }
    });
    if (!user && !endedSecret.empty()) {
        RequestSignOut(false);
    }
    for (const auto& [id, subscription] : subscriptions) {
        SendListen(id, subscription->Node());
    }
    for (const auto& [path, request] : onDisconnectRequests) {
        link.Request(request);
    }
}

void Client::State::OnNotice(Json& notice) {
    if (const Json& code = notice["signInEnded"]; !code.is_null()) {
        if (!user) {
            return;
        }
        // Keep the sign-in of a disabled account. It may be enabled again, and a guest has no other way back in.
        if (code == ErrorCode::AccountDisabled) {
            token.clear();
            onDisconnectRequests.clear();
        } else {
            PutGuestAside();  // keep a guest's sign-in, which works again if the operator restores lost data
            ForgetSignIn();
        }
        client.signInEnded.Call();
        return;
    }
    const Json& id = notice["listener"];
    const auto found = subscriptions.find(id.is_number_integer() ? id.get<std::int64_t>() : 0);
    if (found == subscriptions.end()) {
        return;
    }
    if (notice.contains("changes")) {
        found->second->Apply(notice["changes"]);
    } else {
        found->second->Fail(ErrorIn(notice));
    }
}

Client::Client(ClientSettings settings, const Engine::Clock& clock, std::shared_ptr<WebConnector> connector)
    : state(std::make_unique<State>(*this, std::move(settings), clock, std::move(connector))) {}

Client::~Client() {
    for (const auto& [id, subscription] : state->subscriptions) {
        subscription->End();
    }
    for (const State::Download& download : state->downloads) {
        download.onDone(MakeError(ErrorCode::Unreachable, "The download was abandoned"));
    }
}

void Client::Pump() {
    // Answers are read only here, so during a long frame one may have arrived unnoticed. Extend the timeouts by that
    // time.
    constexpr Engine::Duration LongestCountedFrame = std::chrono::milliseconds(500);
    const Engine::Duration now = state->clock.Now();
    const Engine::Duration stall = now - std::exchange(state->lastPump, now).value_or(now) - LongestCountedFrame;
    if (stall > Engine::Duration::zero()) {
        state->link.ExtendTimeout(stall);
        for (auto& download : state->downloads) {
            download.deadline += stall;
        }
    }

    if (state->nextStoring && now >= *state->nextStoring) {
        state->StoreSignIn();
    }
    state->connector->Poll();
    state->PumpListeners();
    state->link.Pump();
    state->PumpDownloads();
}

}  // namespace Online::Cloud
