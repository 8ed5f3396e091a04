/// A player's soldier in a match.
#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Assets;
}

namespace Content {

/// Registers the template "Relay/Player/RelayPlayer" and how far a match's cameras see.
void AddSoldierAssets(Assets& assets);

/// What a match scene of either mode must hold for soldiers, besides its controllers: the kill camera, the night-vision
/// effect and the pools of bullet marks.
void AddSoldierServices();

}  // namespace Content
