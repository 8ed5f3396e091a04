#pragma once

#include "online/cloud/client.h"

namespace Online::Cloud {

/// The state behind a `Listener`. It keeps a copy of the node and compares new data with it. So after a reconnection it
/// reports exactly what has changed meanwhile.
class Subscription {
public:
    enum class Kind { Value, ChildAdded, ChildChanged };

    Subscription(Kind kind, Path path, Listener::Handler handler);

    const Path& Node() const { return path; }
    bool HasEnded() const { return ended; }
    void End() { ended = true; }

    /// `changes` is the server's list of [route, value].
    void Apply(Engine::Json& changes);
    void Fail(const Engine::Error& error);

private:
    void Report(const Engine::Result<Snapshot>& event);

    const Kind kind;
    const Path path;
    const Listener::Handler handler;
    std::optional<Snapshot> known;
    bool ended = false;
};

}  // namespace Online::Cloud
