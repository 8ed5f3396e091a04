#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Sky;
}

namespace Kestrum::Morvask2::World {

/// Makes rooms look dark from a sunny street. Under a roof the eye soon gets used to the dark.
class DazzledEye final : public Component {
public:
    Ref<Sky> sky;

    void OnLateUpdate() override;
};

}  // namespace Kestrum::Morvask2::World
