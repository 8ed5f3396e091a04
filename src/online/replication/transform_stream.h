#pragma once

#include "engine/core/math.h"
#include "online/replication/network_view.h"

namespace Online {

/// Streams the local pose of its entity. The other copies move to each new pose in a little more than one round.
class TransformStream final : public Engine::Component, public Streamed {
public:
    bool sendsPosition = true;
    bool sendsRotation = true;
    float snapDistance = 15;  ///< m; a copy that is farther from its new position jumps there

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
