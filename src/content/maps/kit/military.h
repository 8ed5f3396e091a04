/// Fortifications and the things of a camp. "Cover" marks what enemies may fight from.
#pragma once

#include <string_view>

#include "content/maps/kit/prop.h"

namespace Content::Maps {

// ---- Stretches.

/// Cover.
Prop Sandbags(float length);
/// Cover.
Prop ConcreteBarrier(float length);
/// Baskets of earth, higher than a soldier.
Prop Bastion(float length);
/// Concrete slabs, 3.6 m high.
Prop BlastWall(float length);
/// Sharpened trunks, higher than a soldier.
Prop Palisade(float length);
Prop WireFence(float length);

// ---- Positions.

/// Cover on three sides, open toward -z; 4 m wide.
Prop SandbagNest();
/// With stairs that come up from -z to a deck WatchtowerHeight up.
Prop Watchtower();
inline constexpr float WatchtowerHeight = 4.4f;
/// 7 by 5 m, with slits at the front and a way in at the back.
Prop Bunker();
Prop TankTrap();
/// Raised, with its post at the origin.
Prop BoomGate();
Prop Mortar();
Prop FieldGun();
Prop Radar();
Prop RadioMast(float height);

// ---- The camp.

/// 5 m wide and 7 m long, open at both ends, with two beds.
Prop Tent(Color canvas);
/// A tent with a cross on its roof, and what a medic needs.
Prop AidTent(Color canvas);
/// A name in capitals on a gantry, astride 10 m of road.
Prop Gateway(std::string_view name, Color paint);
/// 10 by 5 m, with a door that opens.
Prop Cabin(Color color);
Prop CamouflageNet(Vec2 size, Color color);
/// A roof on posts that the largest vehicle fits under.
Prop Shelter(Vec2 size, Color color);
/// Cover.
Prop AmmunitionCrates();
/// Cover.
Prop Crate();
/// Higher than a soldier.
Prop CrateStack();
/// Cover: three drums on a pallet.
Prop Barrels(Color color);
/// Cover.
Prop Generator();
Prop FieldDesk();
Prop Campfire();
Prop Floodlight();
Prop Flagpole(Color color);
/// 20 m across, and landing ground.
Prop Helipad();
/// Painted lines around a place to stand or park.
Prop Marking(Vec2 size, Color color);

enum class Service { Ammunition, Aid, Repair, Vehicles, Helicopters };
/// A board on two posts with a picture of what is to be had there.
Prop Signboard(Service service);

}  // namespace Content::Maps
