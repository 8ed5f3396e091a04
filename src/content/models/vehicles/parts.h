#pragma once

#include "content/models/vehicles/blueprint.h"

/// The parts that vehicles are put together from. A function named Add draws a part and notes the places that go with
/// it.
namespace Content::Vehicles {

/// How far lines, lamps and patches stand off the plate below them, so that they do not flicker at a distance.
constexpr float Lift = 0.008f;  // m
/// A flat part, turned over if need be to look that way.
Shape Facing(Shape flat, Vec3 direction);

// ---- Sheet metal

/// A plate seen from the side, (z, y), from `inner` to `outer` m beside the middle, and its twin on the other side.
Shape SidePlates(const Outline& side, float inner, float outer, float bevel = 0);
/// A body seen from the side, (z, y), across the whole width.
Shape Slab(const Outline& side, float width, float bevel = 0);
/// The lower edge of a side view as it runs forward over a wheel, for an outline that runs forward along its bottom.
Outline Arch(Vec2 center, float radius, float foot, int segments = 5);
/// The lower edge of a side view from `tail` forward to `nose` at the height `sill`, with an arch over every wheel.
/// Wheels are (z, y), from the rear; the upper edge is for the caller to add, from the nose back.
Outline Underside(float tail, float nose, float sill, const std::vector<Vec2>& wheels, float archRadius);
/// The lining of a wheel arch, from `inner` to `outer` m beside the middle, and its twin.
Shape ArchLining(Vec2 center, float radius, float foot, float inner, float outer);

/// A flat wall with windows. As seen from outside, `u` runs from left to right and `v` from the foot to the top.
struct Wall {
    std::array<Vec3, 4> corners;  ///< lower left, lower right, upper right, upper left
    std::vector<Rect> windows;    ///< in (u, v), from left to right
    float thickness = 0.05f;

    Vec3 At(float u, float v) const;
};
/// Adds the wall, its panes, and with `mirrored` its twin on the other side.
void AddWall(Blueprint& vehicle, const Wall& wall, Color paint = Patterned, bool mirrored = false);

/// The upper half of a cabin: four walls with windows, pillars in the corners and a roof. Windows are in each wall's
/// own (u, v); those of the sides run from back to front.
struct CabinStyle {
    float halfWidth = 0.9f;  ///< at the belt
    float lean = 0.08f;      ///< m that the sides lean in up to the roof
    float belt = 1.2f;       ///< m above the ground
    float roof = 1.9f;       ///< its edge
    float back = -2;         ///< z of the belt's ends
    float front = 0.6f;
    float backRake = 0.04f;   ///< m that the rear wall leans forward
    float frontRake = 0.18f;  ///< m that the windscreen leans back
    std::vector<Rect> sides;
    std::vector<Rect> windscreen;
    std::vector<Rect> rear;
    float thickness = 0.05f;
};
void AddCabin(Blueprint& vehicle, const CabinStyle& cabin);

/// Raised plates or bricks that cover a flat side, whose corners are listed like a wall's.
Shape Tiles(const std::array<Vec3, 4>& corners, int columns, int rows, float thickness, float gap = 0.03f);

/// Dark lines on a plane x = `beside` and its twin: the gaps around doors and lids. Points are (z, y).
Shape Seams(const std::vector<Vec2>& points, float beside);
/// What shows of a closed door: the gap around it, two hinges and a handle. Its corners are listed like a wall's, but
/// from either end of the side with the hinges, which is between the first and the last.
Shape ClosedDoor(const std::array<Vec3, 4>& corners);
/// The back of an ambulance: two leaves up to `halfWidth` m beside the middle, from `foot` to `top` as (z, y), over a
/// tailgate that reaches down to the height `sill`.
Shape AmbulanceDoors(float halfWidth, Vec2 foot, Vec2 top, float sill);
/// A row of dark slots in a plate that looks along `axis`, lifted off it.
Shape Vents(Vec3 first, Vec2 size, int count, Vec3 step, Along axis, float sign = 1);

// ---- Running gear

struct WheelStyle {
    float radius = 0.4f;
    float width = 0.25f;
    float rim = 0.56f;  ///< share of the radius
    int sides = 14;     ///< 10, 14 or 18, to stand on a corner
    int nuts = 0;
};
/// About the origin, with its outside toward +x.
Shape Wheel(const WheelStyle& style);

/// The same, carried with its outside toward -z on something behind it.
Shape SpareWheel(WheelStyle style);

struct AxleStyle {
    float z = 0;
    float track = 0.75f;  ///< m from the middle of the vehicle to the middle of a tyre
    bool steers = false;
    WheelStyle wheel;
};
void AddAxle(Blueprint& vehicle, const AxleStyle& axle);

struct TrackStyle {
    float middle = 1.45f;  ///< m from the middle of the vehicle to the middle of a track
    float width = 0.6f;
    std::vector<float> wheels;  ///< z of the road wheels, from the front
    float wheelRadius = 0.33f;
    Vec2 idler;     ///< (z, y), in front
    Vec2 sprocket;  ///< (z, y), behind
    float gearRadius = 0.3f;
    float sag = 0.05f;  ///< m, of the upper run
};
/// Both tracks, with all that turns in them.
void AddTracks(Blueprint& vehicle, const TrackStyle& style);

// ---- Lamps

enum class Lamp { Head, Brake, Signal };
/// A round lamp or, with a height, a square one, and its twin on the other side. It looks along `axis`.
void AddLamps(Blueprint& vehicle, Lamp lamp, Vec3 center, Vec2 size, float axis = 1);

// ---- Crew

/// Notes a seat and draws it. Without `exit` it is left by the side that it is nearer to.
void AddSeat(Blueprint& vehicle, SeatPlace seat);
/// A canvas between two poles, for somebody who lies.
void AddStretcher(Blueprint& vehicle, SeatPlace seat);
/// A steering wheel for somebody who drives from `seat`.
void AddSteeringWheel(Blueprint& vehicle, const SeatPlace& seat, float radius = 0.2f);
/// For somebody who sits astride. `bar` has +z down the steering column.
void AddHandlebar(Blueprint& vehicle, const Pose& bar, float halfWidth);

// ---- Guns

/// Notes a station whose gun the caller draws.
Station AddStation(Blueprint& vehicle, const StationPlace& station);
/// What is left of a barrel from afar.
void AddDistantBarrel(Blueprint& vehicle, const StationPlace& station, const Station& bones, float radius, Color color);
/// One of the guns that stand on a ring, which is drawn too: all but the main gun and the howitzer. `seat` is where its
/// gunner sits or, behind an open mount, stands.
void AddGun(Blueprint& vehicle, Mount mount, Vec3 ring, SeatPlace seat, float bearing = 0);

/// A barrel along +z from the origin. `profile` has (radius, z) pairs.
Shape Barrel(const std::vector<Vec2>& profile, int sides = 8);

// ---- Fittings

/// Round or square, lying on a roof, with a grip and hinges.
Shape Hatch(Vec2 size);
/// A ring of vision blocks with a hatch on top.
Shape Cupola(float radius);
/// The glass eye of a periscope or a sight, which looks along +z.
Shape VisionBlock(Vec3 size);
/// A row of tubes that look up and outward along +x.
Shape SmokeLaunchers(int count);

Shape JerryCan();
Shape TowHook();
/// A mirror on an arm, which stands out from `foot` to the right, and its twin.
Shape Mirrors(Vec3 foot, Vec3 head, Vec2 size);
/// A whip aerial; the mast that carries a flag.
void AddMast(Blueprint& vehicle, Vec3 foot, float height);
/// A rolled tarpaulin or net between two points, with straps.
Shape Roll(Vec3 from, Vec3 to, float radius, Color cloth = Canvas);
Shape Shovel(float length = 1);
/// What marks an ambulance: a green cross on white, which looks along `outward`.
Shape MedicSign(Vec3 center, float size, Vec3 outward);

/// The country flag and the clan badge, lying in a plane that looks along `outward`, 4 wide to 3 high.
void AddFlagPatch(Blueprint& vehicle, Vec3 center, float height, Vec3 outward);
void AddBadgePatch(Blueprint& vehicle, Vec3 center, float height, Vec3 outward);

}  // namespace Content::Vehicles
