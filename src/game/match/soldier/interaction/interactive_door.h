#pragma once

#include "engine/scene/component.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {

/// A leaf that swings, and is solid only while it is shut: it would sweep along whoever stands beside the door. An
/// AudioSource on its entity, if there is one, sounds each time.
class InteractiveDoor final : public Component {
public:
    Ref<Entity> _doorModel;
    float speed = 0.5f;  ///< s that a swing takes
    Vec3 openVector;     ///< local Euler angles
    Vec3 closedVector;

    bool Open() const { return open; }
    void SetOpen(bool value);

private:
    bool open = false;
    Tween swing;
};

}  // namespace Kestrum::Morvask2::GameCore
