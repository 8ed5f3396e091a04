#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum {

/// For map designers: the Text on its entity shows where a character stands, and the button copies the position.
class PositionDebug final : public Component {
public:
    Ref<Ui::Button> button;
    Ref<Entity> character;

    void OnCreate() override;
    void OnUpdate() override;

private:
    Ref<Ui::Text> text;
};

}  // namespace Kestrum
