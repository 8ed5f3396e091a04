/// Two overlay texts about the link to the relay.
#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/framework/engine.h"

namespace Kestrum::Networking {

/// The round-trip time, and the number of players in the room.
class PingUI final : public Component {
public:
    Ref<Ui::Text> pingTxt;

    void OnUpdate() override;
};

/// The bytes sent and received, and the time since its scene began.
class TrafficInfo final : public Component {
public:
    /// 1536 as "1.5 KB".
    static std::string FormatBytes(std::int64_t bytes);

    Ref<Ui::Text> text;
    Ref<Ui::Text> timeText;

    void OnCreate() override;
    void OnUpdate() override;

private:
    double createdAt = 0;  ///< s
};

}  // namespace Kestrum::Networking
