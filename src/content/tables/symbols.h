#pragma once

#include "engine/mesh/painter.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

/// The military signs that the icon font lacks, each filling a square. They are white, to be tinted, unless noted.
namespace Content::Symbols {

/// The badge of a rank, in colour. The metal changes every twenty ranks and the emblem every five. Pips count the ranks
/// between.
void Insignia(Painter painter, int rank);

void Task(Painter painter, Kestrum::Morvask2::TaskType type);
/// In colour.
void TaskMedal(Painter painter, Kestrum::Morvask2::TaskType type, Kestrum::Morvask2::TaskClass grade);

void Skull(Painter painter);
/// The emblems of the four squads.
void Wolf(Painter painter);
void Viper(Painter painter);
void Raven(Painter painter);
void BearPaw(Painter painter);

void Helmet(Painter painter);
void Vest(Painter painter);
void Backpack(Painter painter);
void Cartridges(Painter painter);

/// Draws all four parts below.
void Helicopter(Painter painter);
void HelicopterBody(Painter painter);
void HelicopterMainRotor(Painter painter);
void HelicopterTail(Painter painter);
void HelicopterTailRotor(Painter painter);

}  // namespace Content::Symbols
