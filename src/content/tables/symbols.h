#pragma once

#include "engine/mesh/painter.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

/// The military signs that the icon font lacks, each filling a square. They are white, to be tinted, unless noted.
namespace Content::Symbols {

/// In colour. Every twenty ranks have a metal, every five a device, and the pips count the steps between.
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

/// The four parts below together.
void Helicopter(Painter painter);
void HelicopterBody(Painter painter);
void HelicopterMainRotor(Painter painter);
void HelicopterTail(Painter painter);
void HelicopterTailRotor(Painter painter);

}  // namespace Content::Symbols
