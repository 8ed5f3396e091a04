#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Kestrum::Morvask2::UI {
class PlayerCanvasManager;
}

namespace Content {

/// Everything that shows while the player sits in a vehicle. Its groups start hidden.
Ui::Node VehicleCanvas(const Ref<Kestrum::InputSystem::MobileInput>& input,
                       const Ref<Kestrum::Morvask2::UI::PlayerCanvasManager>& manager);

}  // namespace Content
