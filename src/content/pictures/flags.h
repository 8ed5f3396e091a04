#pragma once

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

/// Country flags, from the system's flag pictures. An unknown id gives the default flag.
namespace Content {

/// A flag for the interface, 4:3.
TextureRef FlagPicture(int flagId);

/// All flags in one picture. A flag's id is the number of its cell, counted row by row.
TextureRef FlagAtlas();
constexpr int FlagAtlasColumns = 16;
constexpr int FlagAtlasRows = 12;

/// The material "Patch", which shows the flag "_FlagIndex" across UVs 0..1.
MaterialRef FlagPatchMaterial();

}  // namespace Content
