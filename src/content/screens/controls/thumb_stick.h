#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class VirtualJoystick;
}

namespace Content {

/// The icons for the four directions of a stick.
struct StickMarks {
    const char* up = "chevron-up";
    const char* down = "chevron-down";
    const char* left = "chevron-left";
    const char* right = "chevron-right";
};

/// A stick for one thumb, whose ring rests in a lower corner of the screen.
Ui::Node ThumbStick(const char* name, Vec2 corner, Ref<Kestrum::InputSystem::VirtualJoystick>& field,
                    const StickMarks& marks = {});

}  // namespace Content
