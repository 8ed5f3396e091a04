#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Switches between the two looks of an on/off button, which is off at first.
class OnOffButtonHandle final : public Component {
public:
    Ref<Entity> onImage;
    Ref<Entity> offImage;

    bool State() const { return m_state; }
    void SetState(bool value) {
        m_state = value;
        onImage->SetActive(value);
        offImage->SetActive(!value);
    }

private:
    bool m_state = false;
};

}  // namespace Kestrum::UI
