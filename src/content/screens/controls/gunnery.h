#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Content {

/// The controls and readings of a mounted gun's gunner.
Ui::Node Gunnery(const Ref<Kestrum::InputSystem::MobileInput>& input,
                 const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

/// The controls and readings of a mounted gun's commander.
Ui::Node GunCommand(const Ref<Kestrum::InputSystem::MobileInput>& input,
                    const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

/// The pilot's rockets: how many are left, and what fires them.
Ui::Node RocketControls(const Ref<Kestrum::InputSystem::MobileInput>& input,
                        const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

/// The co-pilot's weapon computer, and the button that opens it.
Ui::Node CopilotComputer(const Ref<Kestrum::InputSystem::MobileInput>& input,
                         const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

}  // namespace Content
