#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/events.h"

namespace Kestrum::Comms {

/// A line that runs from right to left through the window that it is on, and opens the chat when it is tapped.
class ChatScrollingText final : public Component {
public:
    ChatRequestFrom request = ChatRequestFrom::Lobby;
    float ScrollSpeed = 40;    ///< units/s
    Ref<Ui::Text> scrollText;  ///< Its left end is pinned to the window's right edge.

    /// Shown as it stands, from its beginning.
    void SetText(const std::string& text);
    void OnClick();

    void OnStart() override;
    void OnUpdate() override;

private:
    float width = 0;
    float textWidth = 0;
};

}  // namespace Kestrum::Comms
