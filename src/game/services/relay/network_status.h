/// Shows and passes on the state of the connection to the relay.
#pragma once

#include <cstdint>
#include <string>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "online/relay/relay_value.h"

namespace Kestrum::Networking {

/// While this component exists, forwards the room's signals to `Hooks`, which last as long as the App.
class RelayCallbackManager final : public Component {
public:
    struct Hooks {
        Signal<Online::PlayerRef, const Online::RelayTable&> PlayerPropertiesUpdate;
        Signal<Online::PlayerRef> PlayerLeftRoom;
        Signal<Online::PlayerRef> PlayerEnteredRoom;
        Signal<const Online::RelayTable&> RoomPropertiesUpdate;
        Signal<> LeftRoom;
        Signal<> JoinRoom;
        Signal<Online::PlayerRef> MasterClientSwitched;
    };

    static Hooks& GetHooks();

    void OnCreate() override;
};

/// The round-trip time, and the number of players in the room.
class PingUI final : public Component {
public:
    Ref<Ui::Text> pingTxt;
    std::string separator = "\n";

    void OnUpdate() override;
};

/// The bytes sent and received, and the time since the scene was loaded.
class TrafficInfo final : public Component {
public:
    /// 1536 as "1.5 KB".
    static std::string FormatBytes(std::int64_t bytes);

    Ref<Ui::Text> text;
    Ref<Ui::Text> timeText;

    void OnCreate() override;
    void OnUpdate() override;

private:
    double sceneStart = 0;  ///< s
};

}  // namespace Kestrum::Networking
