#pragma once

#include "engine/ui/widgets/control.h"

namespace Engine::Ui {

/// On or off; a tap flips it.
class Toggle final : public Control {
public:
    bool IsOn() const { return on; }
    /// Raises the event only if the value changes.
    void SetOn(bool value, Notice notice = Notice::Raise);

    ControlEvent<bool> onValueChanged;
    /// The first is active while the toggle is on, the second while it is off.
    Ref<Entity> onLook;
    Ref<Entity> offLook;

    void OnCreate() override;
    void OnClick(const Pointer& pointer) override;

private:
    void Show();

    bool on = false;
};

}  // namespace Engine::Ui
