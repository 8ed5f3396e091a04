#pragma once

#include "engine/input/key.h"
#include "engine/ui/widgets/control.h"

namespace Engine::Ui {

class Button final : public Control {
public:
    ControlEvent<> onClick;
    /// Clicks as the finger goes down, for what cannot wait in a fight.
    bool clicksOnPress = false;

    void OnPointerDown(const Pointer& pointer) override;
    void OnClick(const Pointer& pointer) override;
};

/// Lets a key press its entity as a finger would. That only works while the entity shows, takes input and is not
/// covered.
class KeyShortcut final : public Component {
public:
    explicit KeyShortcut(Key key = Key::None) : key(key) {}

    Key key;

    void OnUpdate() override;
    void OnDisable() override;

private:
    bool IsWithinReach() const;
    void Send(void (PressHandler::*hook)(const Pointer&)) const;

    bool isDown = false;
};

}  // namespace Engine::Ui
