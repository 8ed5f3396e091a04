/// A player's soldier in a match.
#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Assets;
}

namespace Content {

/// Registers the template "Relay/Player/RelayPlayer" and how far a match's cameras see.
void AddSoldierAssets(Assets& assets);

/// Adds what soldiers need in every match scene besides its controllers: the kill camera, the night-vision effect and
/// the pools of bullet marks.
void AddSoldierServices();

}  // namespace Content
