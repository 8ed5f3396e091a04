#pragma once

#include "content/models/vehicles/blueprint.h"

/// The parts that vehicles are put together from. A function named Add draws a part, and enters its seats, wheels or
/// guns in `Blueprint::places`.
namespace Content::Vehicles {

/// How far lines, lamps and patches stand off the plate below them, to avoid z-fighting at a distance.
constexpr float Lift = 0.008f;  // m
/// Returns a flat part, turned over if need be, so that it looks along `direction`.
Shape Facing(Shape flat, Vec3 direction);

// ---- Sheet metal

/// Two plates, one on each side of the vehicle, from `inner` to `outer` m beside the middle. `side` is their outline
/// from the side, (z, y).
Shape SidePlates(const Outline& side, float inner, float outer, float bevel = 0);
/// A body seen from the side, (z, y), across the whole width.
Shape Slab(const Outline& side, float width, float bevel = 0);
/// The arch over a wheel, as part of the lower edge of a side view. Its points run forward.
Outline Arch(Vec2 center, float radius, float foot, int segments = 5);
/// The lower edge of a side view from `tail` forward to `nose` at the height `sill`, with an arch over every wheel.
/// `wheels` has the (z, y) of each axle, from the rear. The caller adds the upper edge, from the nose back.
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

/// The upper half of a cabin: four walls with windows, pillars in the corners and a roof. Windows are in the (u, v) of
/// their wall. On both side walls, u runs from back to front.
struct CabinStyle {
    float halfWidth = 0.9f;  ///< at the belt
    float lean = 0.08f;      ///< how far the sides lean in up to the roof (m)
    float belt = 1.2f;       ///< m above the ground
    float roof = 1.9f;       ///< its edge
    float back = -2;         ///< z of the belt's ends
    float front = 0.6f;
    float backRake = 0.04f;   ///< how far the rear wall leans forward (m)
    float frontRake = 0.18f;  ///< how far the windscreen leans back (m)
    std::vector<Rect> sides;
    std::vector<Rect> windscreen;
    std::vector<Rect> rear;
    float thickness = 0.05f;
};
void AddCabin(Blueprint& vehicle, const CabinStyle& cabin);

/// Raised plates or bricks that cover a flat side. The order of `corners` is that of Wall::corners.
Shape Tiles(const std::array<Vec3, 4>& corners, int columns, int rows, float thickness, float gap = 0.03f);

/// Dark lines on the planes x = `beside` and x = -`beside`: the gaps around doors and lids. Points are (z, y).
Shape Seams(const std::vector<Vec2>& points, float beside);
/// A closed door: the gap around it, two hinges and a handle. As seen from outside, its corners run anticlockwise. The
/// hinges are on the side between the first and the last corner.
Shape ClosedDoor(const std::array<Vec3, 4>& corners);
/// The back of an ambulance: two door leaves above a tailgate. Each leaf is `halfWidth` wide, and reaches from `foot`
/// to `top`, both (z, y). The tailgate reaches down to the height `sill`.
Shape AmbulanceDoors(float halfWidth, Vec2 foot, Vec2 top, float sill);
/// A row of dark slots just in front of a plate that looks along `axis`.
Shape Vents(Vec3 first, Vec2 size, int count, Vec3 step, Along axis, float sign = 1);

// ---- Running gear

struct WheelStyle {
    float radius = 0.4f;
    float width = 0.25f;
    float rim = 0.56f;  ///< share of the radius
    int sides = 14;     ///< 10, 14 or 18, so that the wheel stands on a corner
    int nuts = 0;
};
/// A wheel about the origin, with its outside toward +x.
Shape Wheel(const WheelStyle& style);

/// A spare wheel, carried on a vehicle's back with its outside toward -z.
Shape SpareWheel(WheelStyle style);

struct AxleStyle {
    float z = 0;
    float track = 0.75f;  ///< from the middle of the vehicle to the middle of a tyre (m)
    bool steers = false;
    WheelStyle wheel;
};
void AddAxle(Blueprint& vehicle, const AxleStyle& axle);

struct TrackStyle {
    float middle = 1.45f;  ///< from the middle of the vehicle to the middle of a track (m)
    float width = 0.6f;
    std::vector<float> wheels;  ///< z of the road wheels, from the front
    float wheelRadius = 0.33f;
    Vec2 idler;     ///< (z, y), in front
    Vec2 sprocket;  ///< (z, y), behind
    float gearRadius = 0.3f;
    float sag = 0.05f;  ///< m, of the upper run
};
/// Adds both tracks, with everything that turns in them.
void AddTracks(Blueprint& vehicle, const TrackStyle& style);

// ---- Lamps

enum class Lamp { Head, Brake, Signal };
/// A lamp and its twin on the other side. They are round if both sizes are equal, and otherwise rectangular. `axis` is
/// 1 for lamps that look forward, and -1 for those that look back.
void AddLamps(Blueprint& vehicle, Lamp lamp, Vec3 center, Vec2 size, float axis = 1);

// ---- Crew

/// Adds a seat to the places of the vehicle, and draws it. Without an `exit`, people leave on the nearer side.
void AddSeat(Blueprint& vehicle, SeatPlace seat);
/// Adds a canvas between two poles, for somebody who lies on it.
void AddStretcher(Blueprint& vehicle, SeatPlace seat);
/// Adds a steering wheel for somebody who drives from `seat`.
void AddSteeringWheel(Blueprint& vehicle, const SeatPlace& seat, float radius = 0.2f);
/// Adds a handlebar for somebody who sits astride. `bar` has +z down the steering column.
void AddHandlebar(Blueprint& vehicle, const Pose& bar, float halfWidth);

// ---- Guns

/// Adds a station to the vehicle's places. The caller draws its gun.
Station AddStation(Blueprint& vehicle, const StationPlace& station);
/// Adds the simple barrel that is shown from afar.
void AddDistantBarrel(Blueprint& vehicle, const StationPlace& station, const Station& bones, float radius, Color color);
/// Adds a gun with the ring on which it turns, for any mount but the main gun and the howitzer. `seat` is the gunner's
/// seat or, behind an open mount, where he stands.
void AddGun(Blueprint& vehicle, Mount mount, Vec3 ring, SeatPlace seat, float bearing = 0);

/// A barrel along +z from the origin. `profile` has (radius, z) pairs.
Shape Barrel(const std::vector<Vec2>& profile, int sides = 8);

// ---- Fittings

/// A round or square hatch on a roof, with a grip and hinges.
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
/// Adds a whip aerial, which also serves as the mast for a flag.
void AddMast(Blueprint& vehicle, Vec3 foot, float height);
/// A rolled tarpaulin or net between two points, with straps.
Shape Roll(Vec3 from, Vec3 to, float radius, Color cloth = Canvas);
Shape Shovel(float length = 1);
/// The sign of an ambulance: a green cross on white, which looks along `outward`.
Shape MedicSign(Vec3 center, float size, Vec3 outward);

/// The country flag and the clan badge, lying in a plane that looks along `outward`, 4 wide to 3 high.
void AddFlagPatch(Blueprint& vehicle, Vec3 center, float height, Vec3 outward);
void AddBadgePatch(Blueprint& vehicle, Vec3 center, float height, Vec3 outward);

}  // namespace Content::Vehicles
