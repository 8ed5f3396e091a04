#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"
#include "game/base/framework/game_layers.h"

namespace Kestrum::Morvask2 {

/// The solid world: what feet stand on and cameras keep out of.
inline constexpr LayerMask SceneryLayers =
    MaskOf(GameLayers::DEFAULT, GameLayers::COVER, GameLayers::TERRAIN, GameLayers::ORGANIC, GameLayers::VEHICLE);

/// What figures stand on and fall against.
inline constexpr LayerMask GroundLayers = SceneryLayers & ~MaskOf(GameLayers::ORGANIC);

/// Cloth, lattices and window panes, which stop nothing but cameras.
inline constexpr LayerMask CameraBlockerLayer = MaskOf(GameLayers::IGNORE_RAYCAST);

/// What stops a bullet. Figures are struck in their hit zones, so their coarse colliders must be on other layers.
inline constexpr LayerMask ShotLayers = SceneryLayers | MaskOf(GameLayers::PLAYER_BOUNDS, GameLayers::IN_VEHICLE_PLAYER,
                                                               GameLayers::ENEMY, GameLayers::ENEMY_BOUND);

}  // namespace Kestrum::Morvask2
