/*
 * Turns reads, writes, function calls and listeners into JSON requests on the shared link, and the
 * answers into snapshots. For reads and writes, a bad path or value gives an already failed answer
 * and sends nothing. Listeners and on-disconnect requests are also kept in the state, because a
 * new connection has to send them again. `PumpListeners` has to run repeatedly: it fails listeners
 * with bad paths and drops those that have ended. The offset learned from the server's time shifts
 * later push keys.
 */
#include "online/cloud/client_state.h"

namespace Online::Cloud {
namespace {

using Engine::Json;
using Engine::Result;

constexpr std::string_view ServerTimeOffsetPath = ".info/serverTimeOffset";

template <class T = void>
Answer<T> Failed(Engine::Error error) {
    return Engine::Resolved<Result<T>>(std::move(error));
}

}  // namespace

Answer<Snapshot> Client::Read(const Path& path) {
    // Compared before the validity check, because this path is answered from the server's clock
    // and not from stored data.
    if (path.Text() == ServerTimeOffsetPath) {
        return state->ReadServerTimeOffset();
    }
    if (!path.IsValid()) {
        return Failed<Snapshot>(BadPathError());
    }
    return state->Ask<Snapshot>({{"op", "read"}, {"path", path.Text()}},
                                [path](Json& value) { return Snapshot(std::string(path.Key()), std::move(value)); });
}

Answer<Snapshot> Client::State::ReadServerTimeOffset() {
    return Ask<Snapshot>({{"op", "time"}}, [this, askedAt = clock.Now()](Json& serverTime) {
        // The server is taken to have read its clock halfway through the round trip. Asked at
        // device time 10000 and answered at 10080, half the trip is 40, so a server time of 12040
        // is compared with 10040 and the offset becomes 2000. An answer that is no integer gives
        // 0.
        const auto halfTrip = std::chrono::duration_cast<std::chrono::milliseconds>(clock.Now() - askedAt) / 2;
        const std::int64_t deviceTime = clock.UnixMilliseconds() - halfTrip.count();
        serverTimeOffset = Snapshot("", std::move(serverTime)).AsInt64().value_or(deviceTime) - deviceTime;
        return Snapshot("serverTimeOffset", serverTimeOffset);
    });
}

Answer<Snapshot> Client::Read(const Query& query) {
    if (!query.parent.IsValid() || !query.orderBy.IsValid()) {
        return Failed<Snapshot>(BadPathError());
    }
    Json request = {
        {"op", "query"},    {"path", query.parent.Text()},  {"orderBy", query.orderBy.Text()}, {"start", query.start},
        {"end", query.end}, {"fromEnd", query.limitFromEnd}};
    if (query.limit) {
        request["limit"] = *query.limit;
    }
    if (!query.ShowsAll()) {
        request["show"] = query.shown.Text();
        request["count"] = query.counted.Text();
    }
    return state->Ask<Snapshot>(std::move(request), [parent = query.parent](Json& entries) {
        std::vector<Snapshot> children;
        for (Json& entry : entries) {
            // An entry is a pair of key and value, such as `["a", 1]`. One of another shape is
            // skipped without failing the query.
            if (entry.is_array() && entry.size() == 2 && entry[0].is_string()) {
                children.emplace_back(entry[0].get<std::string>(), std::move(entry[1]));
            }
        }
        return Snapshot::InOrder(std::string(parent.Key()), children);
    });
}

Answer<> Client::Set(const Path& path, Json value) {
    return Update({Write{path, std::move(value)}});
}

Answer<> Client::Remove(const Path& path) {
    return Set(path, nullptr);
}

Answer<> Client::Update(const std::vector<Write>& writes) {
    Json list = Json::array();
    for (const Write& write : writes) {
        // Every write is checked before anything is sent, so one bad value among several keeps
        // them all back.
        Result<Json> value = Normalize(write);
        if (!value) {
            return Failed(value.Failure());
        }
        list.push_back(Json::array({write.path.Text(), std::move(*value)}));
    }
    return state->Ask({{"op", "write"}, {"writes", std::move(list)}});
}

Answer<> Client::SetOnDisconnect(const Path& path, Json value) {
    const Result<Json> normalized = Normalize({path, std::move(value)});
    if (!normalized) {
        return Failed(normalized.Failure());
    }
    const Json request = {{"op", "onDisconnect"}, {"path", path.Text()}, {"value", *normalized}};
    // Open the connection before storing this request. A new connection sends all stored ones, so this one would be
    // sent twice.
    state->link.Open();
    state->onDisconnectRequests[path.Text()] = request;

    const Engine::Promise<Result<>> promise;
    state->link.Request(request, [&requests = state->onDisconnectRequests, promise, path](const Result<Json>& result) {
        // An unreachable server has not refused the request, so it stays stored for the next
        // connection. Another error removes it, or each reconnect would repeat it.
        if (!result && CodeOf(result.Failure()) != ErrorCode::Unreachable) {
            requests.erase(path.Text());
        }
        promise.Resolve(result ? Result<>() : result.Failure());
    });
    return promise.GetFuture();
}

std::string Client::NewPushKey() {
    const std::int64_t now = state->clock.UnixMilliseconds() + state->serverTimeOffset;
    // Within one millisecond, or after the clock was set back, only the serial rises, so this
    // client's keys keep ascending. At 1000 with a random serial of 5, the key is `k0000000003e8`
    // and a serial of 6; a call at 990 keeps the 1000 and takes 7. The fixed widths make text
    // order match number order.
    if (now > state->lastPushTime) {
        state->lastPushTime = now;
        state->lastPushSerial = state->random.Bits() / 2;  // half the range, so that counting up cannot overflow
    }
    // Without the letter, a key of digits alone would sort as a number.
    return fmt::format("k{:012x}{:016x}", state->lastPushTime, ++state->lastPushSerial);
}

Answer<Snapshot> Client::Call(const std::string& name, Json arguments) {
    return state->Ask<Snapshot>({{"op", "call"}, {"name", name}, {"arguments", std::move(arguments)}},
                                [name](Json& result) { return Snapshot(name, std::move(result)); });
}

Listener Client::OnValue(const Path& path, Listener::Handler handler) {
    return state->Attach(Subscription::Kind::Value, path, std::move(handler));
}

Listener Client::OnChildAdded(const Path& path, Listener::Handler handler) {
    return state->Attach(Subscription::Kind::ChildAdded, path, std::move(handler));
}

Listener Client::OnChildChanged(const Path& path, Listener::Handler handler) {
    return state->Attach(Subscription::Kind::ChildChanged, path, std::move(handler));
}

Listener Client::State::Attach(Subscription::Kind kind, const Path& path, Listener::Handler handler) {
    // Open the connection before listing this listener. Otherwise its request would be sent twice, because a new
    // connection repeats those of all listeners.
    link.Open();
    const auto subscription = std::make_shared<Subscription>(kind, path, std::move(handler));
    subscriptions.emplace(++lastListenerId, subscription);
    SendListen(lastListenerId, path);
    return Listener(subscription);
}

void Client::State::SendListen(std::int64_t id, const Path& path) {
    // Nothing is sent for a bad path. The listener stays listed until `PumpListeners` fails it.
    if (!path.IsValid()) {
        return;
    }
    link.Request({{"op", "listen"}, {"path", path.Text()}, {"listener", id}}, [this, id](const Result<Json>& result) {
        // A lost connection does not fail the listener, since the next one repeats the request.
        // The id is looked up again because the subscription may have been erased while the
        // request was under way.
        if (!result && CodeOf(result.Failure()) != ErrorCode::Unreachable && subscriptions.contains(id)) {
            subscriptions.at(id)->Fail(result.Failure());
        }
    });
}

void Client::State::PumpListeners() {
    // Subscriptions are erased only here, so none is destroyed while its handler runs.
    for (auto entry = subscriptions.begin(); entry != subscriptions.end();) {
        const auto& [id, subscription] = *entry;
        if (!subscription->Node().IsValid()) {
            subscription->Fail(BadPathError());
        }
        if (!subscription->HasEnded()) {
            ++entry;
            continue;
        }
        // `Request` would otherwise open a new connection just to cancel a listener.
        if (link.HasSocket()) {
            link.Request({{"op", "unlisten"}, {"listener", id}});
        }
        entry = subscriptions.erase(entry);
    }
}

}  // namespace Online::Cloud
