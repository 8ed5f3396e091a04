/*
 * Runs https downloads by polling. `StartDownload` parses the address, starts an exchange and
 * queues it with a deadline. `PumpDownloads`, which has to be called repeatedly, hands each
 * finished or overdue one to its callback and removes it. `Get` and `FetchRemoteConfig` turn that
 * callback into a promise.
 */
#include "online/cloud/client_state.h"
#include "online/cloud/protocol.h"

namespace Online::Cloud {

using Engine::Json;
using Engine::Result;

Answer<HttpResponse> Client::Get(const std::string& url, Engine::Duration timeout) {
    const Engine::Promise<Result<HttpResponse>> promise;
    state->StartDownload(url, timeout, [promise](Result<HttpResponse> result) { promise.Resolve(std::move(result)); });
    return promise.GetFuture();
}

std::string Client::OnlineCheckUrl() const {
    return state->UrlOf(Protocol::OnlineCheckTarget);
}

std::string Client::FileUrl(std::string_view location) const {
    return state->UrlOf(Protocol::FilesTarget) + PercentEncode(location);
}

Answer<Snapshot> Client::FetchRemoteConfig() {
    const Engine::Promise<Result<Snapshot>> promise;
    const auto onDone = [promise](const Result<HttpResponse>& response) {
        if (!response) {
            promise.Resolve(response.Failure());
        } else if (std::optional<Json> config = Protocol::Decode(response->body); config && response->status == 200) {
            promise.Resolve(Snapshot("", std::move(*config)));
        } else {
            promise.Resolve(MakeError(ErrorCode::General, "The server sent no configuration"));
        }
    };
    state->StartDownload(state->UrlOf(Protocol::RemoteConfigTarget), DefaultHttpTimeout, onDone);
    return promise.GetFuture();
}

std::string Client::State::UrlOf(std::string_view target) const {
    return fmt::format("https://{}{}", server.HostAndPort(), target);
}

void Client::State::StartDownload(const std::string& url, Engine::Duration timeout, decltype(Download::onDone) onDone) {
    // An address such as `/a` is taken as a path on the client's own server.
    const std::optional<WebUrl> parsed = WebUrl::Parse(url.starts_with('/') ? UrlOf(url) : url);
    if (!parsed) {
        // The callback runs here, before `StartDownload` returns.
        onDone(MakeError(ErrorCode::BadRequest, "Not an https address"));
        return;
    }
    // For its own server the client uses the configured address instead of the parsed one, so that
    // whatever it holds beyond host and port still applies.
    const bool own = parsed->server.HostAndPort() == server.HostAndPort();
    downloads.push_back({.exchange = connector->Request(own ? server : parsed->server, {.target = parsed->target}),
                         .deadline = clock.Now() + timeout,
                         .onDone = std::move(onDone)});
}

void Client::State::PumpDownloads() {
    downloads.remove_if([this](const Download& download) {
        const bool done = download.exchange->IsDone();
        // A finished exchange is delivered even when late: with a deadline of 60 s and a pump at
        // 61 s, its response still counts.
        if (!done && clock.Now() < download.deadline) {
            return false;
        }
        if (std::optional<HttpResponse> response = done ? download.exchange->TakeResponse() : std::nullopt) {
            download.onDone(std::move(*response));
        } else if (done && download.exchange->MetAnotherServer()) {
            download.onDone(MakeError(ErrorCode::AnotherServer, "This is not the server of the address"));
        } else {
            // Reached by a timeout as well as by an exchange that ended without a response.
            download.onDone(MakeError(ErrorCode::Unreachable, "The server cannot be reached"));
        }
        return true;
    });
}

}  // namespace Online::Cloud
