#pragma once

#include "engine/input/key.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// Pushes a light vehicle along for as long as its local driver holds a key.
class VehicleNitro final : public Component {
public:
    Ref<VehicleBehaviour> vehicle;
    float value = 10;        ///< m/s²
    float maxVelocity = 50;  ///< m/s, from which on it does nothing
    Key key = Key::N;

    void OnFixedUpdate() override;
};

}  // namespace Kestrum::Morvask2::Vehicle
