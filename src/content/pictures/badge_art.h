#pragma once

#include "engine/mesh/painter.h"
#include "game/base/framework/engine.h"
#include "rules/clan_limits.h"

/// The drawings for the layers of a clan badge. Each is a white mask on a transparent square.
namespace Content::BadgeArt {

constexpr int FrameCount = Kestrum::Morvask2::Clan::BadgeFrameCount;
constexpr int EmblemCount = Kestrum::Morvask2::Clan::BadgeAmblemCount;
constexpr int BackgroundCount = Kestrum::Morvask2::Clan::BadgeBackgroundCount;

/// The cloth, which is tinted with the badge's background colour. It is grey, so that white patterns stand out from it.
/// A frame or an emblem in the colour of the background stands out too.
constexpr Color Cloth = Color::Hex(0xBEBEBE);

void PaintFrame(Painter& painter, int frame);
void PaintFrameFill(Painter& painter, int frame);
void PaintEmblem(Painter& painter, int emblem);
/// A faint pattern that fades out before it reaches any frame.
void PaintBackground(Painter& painter, int background);

}  // namespace Content::BadgeArt
