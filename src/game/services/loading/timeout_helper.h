#pragma once

#include <string>
#include <string_view>

#include "engine/ui/forward.h"
#include "game/base/framework/singleton.h"
#include "online/transport/disconnect_cause.h"

namespace Kestrum::Networking {

/// The screen that a match shows when it has lost the relay. The menu builds it, and it lasts across scenes.
class TimeoutHelper final : public LastingInstance<TimeoutHelper> {
public:
    /// The localisation key of an `Online::DisconnectCause`.
    static std::string_view CauseKey(int cause);

    Ref<Ui::Popup> window;
    Online::DisconnectCause lastCause{};  ///< Why the last connection ended.

    /// Shows the cause and ends the session. Does nothing if the session has already ended.
    void Timeout(int cause);
    /// Returns to the sign-in scene.
    void OnClickButton();

    void OnCreate() override;

private:
    static std::string GetTimeoutInfo(int cause);
    void ClearAllNetworkObjects();
    void CloseTimeOutCanvas();
};

}  // namespace Kestrum::Networking
