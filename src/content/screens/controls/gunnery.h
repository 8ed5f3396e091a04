#pragma once

#include "content/screens/kit/node.h"

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Content {

/// What a mounted gun is aimed and fired with.
Ui::Node Gunnery(const Ref<Kestrum::InputSystem::MobileInput>& input,
                 const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

/// What its commander sees and decides.
Ui::Node GunCommand(const Ref<Kestrum::InputSystem::MobileInput>& input,
                    const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

/// The pilot's rockets: how many are left, and what fires them.
Ui::Node RocketControls(const Ref<Kestrum::InputSystem::MobileInput>& input,
                        const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

/// The co-pilot's: the button that opens his weapon computer, and what that shows.
Ui::Node CopilotComputer(const Ref<Kestrum::InputSystem::MobileInput>& input,
                         const Ref<Kestrum::Morvask2::Player::PlayerBehaviour>& soldier);

}  // namespace Content
