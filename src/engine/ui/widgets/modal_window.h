#pragma once

#include "engine/scene/entity.h"

namespace Engine::Ui {

class Button;
class Text;

/// Something that is opened and closed. It plays "In" and "Out" on its entity's Animator, or else just shows and hides.
class Popup : public Component {
public:
    /// Also activates the entity.
    virtual void Open();
    void Close();
    bool IsOpen() const { return open; }

    Ref<Text> title;
    Ref<Text> description;

private:
    void Show(bool shown);

    bool open = false;
};

/// A question or a message that blocks what is beneath. Closing it keeps the listeners of its buttons.
class ModalWindow : public Popup {
public:
    Ref<Button> confirmButton;
    Ref<Button> cancelButton;
    Ref<Entity> progressIcon;
};

/// A message that hides itself.
class Notification final : public Popup {
public:
    /// Shows the message for `seconds`. If it is already open, this time begins anew.
    void Open() override;

    float seconds = 4;

private:
    Routine hiding;
};

}  // namespace Engine::Ui
