#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Content {

/// The readings on the windscreen of an attack helicopter's pilot.
Ui::Node PilotAvionics(const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);
/// The heading of a helicopter's nose. Replaces the soldier's own compass.
Ui::Node HeadingAvionics(const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

}  // namespace Content
