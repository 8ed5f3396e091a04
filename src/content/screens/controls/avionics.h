#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Content {

/// What the pilot of an attack helicopter sees on his windscreen.
Ui::Node PilotAvionics(const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);
/// Where a helicopter's nose points, in place of the soldier's own compass.
Ui::Node HeadingAvionics(const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

}  // namespace Content
