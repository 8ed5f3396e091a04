#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/events.h"

namespace Kestrum::Morvask2 {

/// A hidden log of the start-up, which the support may ask a player to open.
class AuthLogger final : public Component {
public:
    Ref<Ui::Group> view;
    Ref<Ui::Text> logEntry;
    int clickCountToTrigger = 10;

    /// Counts a tap on the invisible target. From the tenth on, each shows the log.
    void OnClickAuthLogger();
    void SetActiveAuthLogger(bool state);
    void CopyLog();

    void OnCreate() override;

private:
    void OnReceiveManuelLog(const std::string& message, Events::ManuelLogType type);

    int currentClickTriggerCount = 0;
};

}  // namespace Kestrum::Morvask2
