#pragma once

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Content {

/// Gives a soldier its child "PlayerCanvases": the touch controls or the key map, the crosshair, prompts and notices.
void AddSoldierCanvases(Kestrum::Morvask2::Player::PlayerBehaviour& soldier);

}  // namespace Content
