#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// The two looks of a button that is on or off. It starts off.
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
