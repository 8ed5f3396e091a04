#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

class PlayerBehaviour;

/// The friends whom the camera over a shoulder looks past. They would fill its picture, so they are not shown.
class Bystanders {
public:
    /// Hides those who stand between the eye and the soldier, or what he aims at, and shows all others.
    void LookPast(const PlayerBehaviour& soldier, const Pose& eye);
    void ShowAll();

private:
    std::vector<Ref<PlayerBehaviour>> hidden;
};

}  // namespace Kestrum::Morvask2::Player
