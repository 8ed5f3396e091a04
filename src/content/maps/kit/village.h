/// What people leave around their houses and along their roads. Enemies may take cover behind the props marked "Cover".
#pragma once

#include <string_view>

#include "content/maps/kit/prop.h"

namespace Content::Maps {

// ---- Stretches.

/// Cover.
Prop StoneWall(float length, Color color = Paints::Stone);
Prop FieldWall(float length);
/// Cover.
Prop LowMudWall(float length);
/// Higher than a soldier.
Prop MudWall(float length);
/// With battlements, 4 m high.
Prop Rampart(float length);
Prop RailFence(float length);
Prop PicketFence(float length);

// ---- Yards and streets.

/// Cover.
Prop Well();
/// Cover: a counter of goods under an awning.
Prop Stall(int seed);
/// Cover.
Prop Cart();
/// Cover.
Prop Woodpile();
/// Cover: whole trunks, 6 m long.
Prop Logs();
/// Cover.
Prop HayBales();
Prop RoundBale();
Prop Haystack();
Prop Pots(int seed);
/// 5 m of washing line.
Prop Laundry(int seed);
/// Striped cloth on four poles, sloping down toward +z.
Prop Awning(Vec2 size, Color color);
Prop Bench();
/// A church bench that looks toward -z.
Prop Pew();
/// Pennants on a line whose ends are at y = 0. Where no house is high enough to let tanks pass below, the line hangs on
/// posts of `posts` m.
Prop Bunting(float length, float posts = 0);
/// Carpets for sale, on a frame 3 m long.
Prop Carpets(int seed);
/// Rows of vegetables.
Prop Garden(Vec2 size);
Prop Graves();
Color ClothColor(int seed);

Prop PowerPole();
inline constexpr std::array<Vec3, 2> PowerPoleInsulators{{{-0.8f, 7.1f, 0}, {0.8f, 7.1f, 0}}};
/// A road sign with the name of a place in capitals on both sides.
Prop RoadSign(std::string_view name, Color color);

}  // namespace Content::Maps
