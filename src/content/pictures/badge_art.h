#pragma once

#include "engine/mesh/painter.h"
#include "game/base/framework/engine.h"

/// The drawings of a clan badge's layers. Each paints its mask in white onto a clear square.
namespace Content::BadgeArt {

constexpr int FrameCount = 8;
constexpr int EmblemCount = 16;
constexpr int BackgroundCount = 8;

void PaintFrame(Painter& painter, int frame);
void PaintFrameFill(Painter& painter, int frame);
void PaintEmblem(Painter& painter, int emblem);
/// A faint pattern that fades out before it reaches any frame.
void PaintBackground(Painter& painter, int background);

}  // namespace Content::BadgeArt
