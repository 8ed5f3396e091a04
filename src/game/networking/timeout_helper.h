#pragma once

#include <string>
#include <string_view>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/framework/engine.h"

namespace Kestrum::Networking {

/// The screen that a match shows when it has lost the relay. The first one lasts across scenes, and later ones destroy
/// themselves.
class TimeoutHelper final : public Component {
public:
    /// Empty until the menu has been opened once.
    static Ref<TimeoutHelper> Instance();
    /// The localisation key of an `Online::DisconnectCause`.
    static std::string_view CauseKey(int cause);

    Ref<Ui::Popup> window;

    /// Names the cause and ends the session. Does nothing while the screen shows.
    void Timeout(int cause);
    /// Back to the sign-in scene.
    void OnClickButton();

    void OnCreate() override;
};

}  // namespace Kestrum::Networking
