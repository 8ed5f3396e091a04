#pragma once

#include "engine/mesh/painter.h"
#include "game/base/framework/engine.h"
#include "rules/clan_limits.h"

/// The drawings of a clan badge's layers. Each paints its mask in white onto a clear square.
namespace Content::BadgeArt {

constexpr int FrameCount = Kestrum::Morvask2::Clan::BadgeFrameCount;
constexpr int EmblemCount = Kestrum::Morvask2::Clan::BadgeAmblemCount;
constexpr int BackgroundCount = Kestrum::Morvask2::Clan::BadgeBackgroundCount;

/// What is tinted with a badge's background colour. It is grey, so that white patterns show on it, and a frame and an
/// emblem of the same colour too.
constexpr Color Cloth = Color::Hex(0xBEBEBE);

void PaintFrame(Painter& painter, int frame);
void PaintFrameFill(Painter& painter, int frame);
void PaintEmblem(Painter& painter, int emblem);
/// A faint pattern that fades out before it reaches any frame.
void PaintBackground(Painter& painter, int background);

}  // namespace Content::BadgeArt
