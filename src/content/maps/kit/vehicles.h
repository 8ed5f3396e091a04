/// Vehicles that stand about as scenery. They point along +z.
#pragma once

#include "content/maps/kit/prop.h"

namespace Content::Maps {

struct WheelLook {
    float radius = 0.5f;
    float width = 0.3f;
    float rim = 0.56f;  ///< share of the radius
    Color tyre = Paints::Soot;
    Color hub = Paints::Steel;
    int nuts = 6;  ///< around the hub; 0 leaves out the hub too
    bool hasBack = false;
};
/// A detailed wheel for near views, which covers a plain one of the same size. Its middle is at the origin, and its
/// outside toward +x.
Shape RoundWheel(const WheelLook& look);

/// Hoops are what a fire leaves of a canvas.
enum class Load { Canvas, Hoops, Tank, Crates };

/// 7 m long.
Prop Truck(Color paint, Load load = Load::Canvas);
Prop Pickup(Color paint);
Prop Tractor();
Prop Forklift();
Prop Tank(Color paint);
/// A burnt-out tank with its turret askew.
Prop TankWreck(Color paint);
/// A goods wagon, 11 m long.
Prop Wagon(Color paint);
/// A boat with its keel at y = 0. From a length of 8 m up it has a wheelhouse and a mast.
Prop Boat(float length, Color paint);
/// A boat that has fallen over by `heel` degrees on dry land.
Prop Stranded(const Prop& boat, float heel);

/// A small freighter, 46 m long, afloat at y = 0.
Prop Coaster();

/// The vehicle after a fire, sunk on its axles.
Prop Wreck(Prop vehicle);
/// A wreck that still burns.
Prop Burning(Prop vehicle);

}  // namespace Content::Maps
