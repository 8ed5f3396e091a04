#pragma once

#include <vector>

#include "online/replication/network_view.h"

namespace Online {

/// Streams the float, int and bool parameters and the layer weights of the Animator on its entity. On the other copies,
/// floats and weights change smoothly, and the rest at once. Triggers are left to remote calls, which cannot be lost.
class AnimatorStream final : public Engine::Component, public Streamed {
public:
    void OnUpdate() override;
    void WriteState(StreamWriter& stream) override;
    void ReadState(StreamReader& stream, const MessageInfo& info) override;

private:
    std::vector<float> targetValues;   ///< by parameter; used for the floats only
    std::vector<float> targetWeights;  ///< by layer
    float glideTimeLeft = 0;           ///< s
};

}  // namespace Online
