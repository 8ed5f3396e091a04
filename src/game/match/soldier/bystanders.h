#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// Hides friends who are in the way of the camera over a soldier's shoulder, because they would fill its picture.
class Bystanders {
public:
    /// Hides friends who stand between the camera and the soldier or right in front of the camera, and shows all
    /// others.
    void HideObstructing(const PlayerBehaviour& soldier, const Pose& eye);
    void ShowAll();

private:
    std::vector<Ref<PlayerBehaviour>> hidden;
};

}  // namespace Kestrum::Morvask2::Player
