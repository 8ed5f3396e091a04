#pragma once

#include <memory>
#include <string>

#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Clan {
struct SquadBadgeContents;
}

/// Clan badges: the same white masks as single pictures for the interface and as atlases for cloth.
namespace Content {

/// 8 frames with their fills, 16 emblems, 8 backgrounds and 16 colours. A widget stacks fill, background, frame and
/// emblem over the same square.
std::shared_ptr<const Kestrum::Morvask2::Clan::SquadBadgeContents> BadgeContents();

/// The material values that select and tint a layer of a badge.
struct BadgeLayerNames {
    std::string cell;
    std::string color;
};

/// Shows a badge on cloth of its background colour, across UVs 0..1.
MaterialRef BadgeMaterial(const std::string& name, const BadgeLayerNames& background, const BadgeLayerNames& frame,
                          const BadgeLayerNames& emblem);

/// The material "ClanBadge" for uniforms and vehicles. It is hidden until "_isActive" is 1.
MaterialRef BadgePatchMaterial();

}  // namespace Content
