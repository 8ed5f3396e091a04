/// Fortifications and camp equipment. Enemies may take cover behind the props marked "Cover".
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

/// A position 4 m wide with cover on three sides, open toward -z.
Prop SandbagNest();
/// A tower with a deck at WatchtowerHeight, and stairs that come up from -z.
Prop Watchtower();
inline constexpr float WatchtowerHeight = 4.4f;
/// A bunker of 7 by 5 m, with slits at the front and an entrance at the back.
Prop Bunker();
Prop TankTrap();
/// A raised barrier with its post at the origin.
Prop BoomGate();
Prop Mortar();
Prop FieldGun();
Prop Radar();
Prop RadioMast(float height);

// ---- The camp.

/// A tent 5 m wide and 7 m long, open at both ends, with two beds.
Prop Tent(Color canvas);
/// A tent with a cross on its roof, and what a medic needs.
Prop AidTent(Color canvas);
/// A gantry over 10 m of road, with a name in capitals.
Prop Gateway(std::string_view name, Color paint);
/// A cabin of 10 by 5 m, with a door that opens.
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
/// A board on two posts with a picture of the service that is available there.
Prop Signboard(Service service);

}  // namespace Content::Maps
