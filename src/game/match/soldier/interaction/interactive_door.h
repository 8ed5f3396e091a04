#pragma once

#include "engine/scene/component.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameCore {

/// A door leaf that swings. It is solid only while it is shut, or it would push along whoever stands beside the door.
/// An AudioSource on its entity, if there is one, plays whenever the door opens or shuts.
class InteractiveDoor final : public Component {
public:
    Ref<Entity> _doorModel;
    float speed = 0.5f;  ///< duration of a swing (s)
    Vec3 openVector;     ///< local Euler angles
    Vec3 closedVector;

    bool Open() const { return open; }
    void SetOpen(bool value);

private:
    bool open = false;
    Tween swing;
};

}  // namespace Kestrum::Morvask2::GameCore
