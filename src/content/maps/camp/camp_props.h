/// Props of the menu's camp. They are seen from close by and from one side only, so they are more detailed than the
/// maps' props, and have no colliders. Each stands on y = 0 around the origin and faces -z.
#pragma once

#include "engine/mesh/primitives.h"
#include "game/base/framework/engine.h"

namespace Content::Camp {

/// The material index of emissive faces.
inline constexpr int Glowing = 1;

Shape SandbagWall(Vec2 from, Vec2 to, int courses);
Shape AmmunitionCase(Vec3 size, Color paint);
Shape FuelCan(Color paint);
Shape Drum(Color paint);
Shape Lantern();
Shape FieldRadio();
/// A round floor of planks.
Shape Deck(float radius, float height);
Shape Tent();
Shape Watchtower();
Shape RadioMast();
Shape FlagPole(float height);
Shape Hedgehog();

}  // namespace Content::Camp
