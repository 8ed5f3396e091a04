#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Content {

/// Fires while it is held, whatever weapon the soldier uses. It is also a look pad, so that the same thumb can aim.
Ui::Node FireButton(const Ref<Kestrum::InputSystem::MobileInput>& input);

}  // namespace Content
