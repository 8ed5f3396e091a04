#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Content {

/// Fires for as long as it is held, whatever the soldier has in hand. It is a look pad too, so that the thumb that
/// fires can keep aiming.
Ui::Node FireButton(const Ref<Kestrum::InputSystem::MobileInput>& input);

}  // namespace Content
