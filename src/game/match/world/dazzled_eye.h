#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Sky;
}

namespace Kestrum::Morvask2::World {

/// Leaves rooms dark to whoever looks into them from a sunny street. Under a roof the eye soon gets used to them.
class DazzledEye final : public Component {
public:
    Ref<Sky> sky;

    void OnLateUpdate() override;
};

}  // namespace Kestrum::Morvask2::World
