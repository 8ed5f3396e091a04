#pragma once

#include "engine/core/math.h"
#include "online/replication/network_view.h"

namespace Online {

/// Streams the local pose of its entity. A mirror glides to each new pose within one round and a little more.
class TransformStream final : public Engine::Component, public Streamed {
public:
    bool sendsPosition = true;
    bool sendsRotation = true;
    float snapDistance = 15;  ///< m; a mirror that is farther off jumps

    void OnUpdate() override;
    void WriteState(StreamWriter& stream) override;
    void ReadState(StreamReader& stream, const MessageInfo& info) override;

private:
    void Approach(float share);

    Engine::Pose target;
    float glideTimeLeft = 0;  ///< s
    bool hasPose = false;
};

}  // namespace Online
