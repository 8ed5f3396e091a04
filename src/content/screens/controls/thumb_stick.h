#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class VirtualJoystick;
}

namespace Content {

/// A stick for one thumb, whose ring rests in a lower corner of the screen.
Ui::Node ThumbStick(const char* name, Vec2 corner, Ref<Kestrum::InputSystem::VirtualJoystick>& field);

}  // namespace Content
