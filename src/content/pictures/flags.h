#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

/// Country flags, from the system's flag pictures. An unknown id gives the default flag.
namespace Content {

/// For the interface: four wide to three high.
TextureRef FlagPicture(int flagId);

/// Every flag in the cell that has its id, counted along the rows.
TextureRef FlagAtlas();
constexpr int FlagAtlasColumns = 16;
constexpr int FlagAtlasRows = 12;

/// "Patch": shows the flag "_FlagIndex" across UVs 0..1.
MaterialRef FlagPatchMaterial();

}  // namespace Content
