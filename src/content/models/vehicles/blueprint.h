#pragma once

#include "content/models/camouflage.h"
#include "content/models/vehicles/vehicle_model.h"
#include "engine/mesh/primitives.h"

/// The shapes of one vehicle, together with its seats, wheels and other places. One function for each family of
/// vehicles returns both, so that they always match. Lengths are metres, in the vehicle's space.
namespace Content::Vehicles {

// Surfaces that no skin covers.
constexpr Color Rubber = Plain(0x2B2A29);
constexpr Color Iron = Plain(0x34363A);
constexpr Color Steel = Plain(0x6A6E72);
constexpr Color Shade = Plain(0x17181A);  ///< the inside of vents, arches and muzzles
constexpr Color Canvas = Plain(0x6E6650);
constexpr Color Leather = Plain(0x3A3630);
constexpr Color Lining = Plain(0x77776B);  ///< painted metal inside a cabin
constexpr Color Wood = Plain(0x77593A);
// Surfaces in front of a driver. Their colours are a little too warm, because the sky's light makes a cab look blue.
constexpr Color Grip = Plain(0x110F0B);       ///< the rubber of a wheel's rim
constexpr Color WornMetal = Plain(0x857D69);  ///< spokes, and the plate that holds the dials

/// A rigid part. Its shape moves with an entity at `position`.
struct Bone {
    Vec3 position;
    int parent = 0;
    float bearing = 0;  ///< degrees to the right
    Shape shape;
    Shape distant;  ///< replaces `shape` from afar; if empty, `shape` is simplified with the hull
};
constexpr int HullBone = 0;

/// A track. It is a mesh of its own, because its links move.
struct Track {
    Shape links;                   ///< u runs along the track, and grows by 1 for each `LinkPitch`
    Shape distant;                 ///< the track with its wheels, as one block
    std::vector<int> groundBones;  ///< below the road wheels
    std::vector<int> gearBones;
};
constexpr float LinkPitch = 0.64f;  ///< m

/// A rotor. It is drawn apart from the hull, because it blurs and can break off.
struct Rotor {
    RotorPlace place;
    float chord = 0.4f;  ///< m, the width of a blade
    Shape hub;           ///< relative to the place of the hub; may be empty
    bool isOnTail = false;
};

/// A speedometer's needle. It points up from its pivot, and turns about z.
struct Needle {
    Pose pivot;
    Shape shape;
};

/// A leg with a wheel, which a helicopter folds into its hull in flight.
struct GearLeg {
    int bone = 0;
    Pose folded;  ///< pose in flight, relative to the pose on the ground
};

/// The bones of a gun. The barrel recoils on the cradle.
struct Station {
    int ring = 0;
    int cradle = 0;
    int barrel = 0;
};

class Blueprint {
public:
    explicit Blueprint(Color factoryPaint) : factoryPaint(factoryPaint) {}

    int AddBone(Vec3 position, int parent = HullBone, float bearing = 0);

    /// Adds a part to the hull, or to the moving part with that bone.
    Blueprint& Add(const Shape& part, int bone = HullBone);
    /// Adds the few triangles that replace a moving part from `FarRange` on, because wheels and barrels shrivel when
    /// simplified.
    Blueprint& AddDistant(const Shape& standIn, int bone);
    /// Adds a part that shows only from near by and from inside.
    Blueprint& Furnish(const Shape& part);
    /// Adds one side of a pane, which is invisible from behind.
    Blueprint& Glaze(const Shape& pane);

    /// Makes the finished tail a moving part, because it can break off.
    void AttachTail();

    /// Adds a solid box. With `isDoor`, an explosion removes it.
    Blueprint& Block(Vec3 corner, Vec3 opposite, bool isDoor = false);
    /// Adds a solid of this `width`. `side` is its convex outline from the side, (z, y).
    Blueprint& Block(const Outline& side, float width);
    /// Adds a solid turret that turns with the last station's ring.
    Blueprint& BlockTurret(Vec3 corner, Vec3 opposite);

    Color factoryPaint;
    VehiclePlaces places;
    std::vector<Bone> bones{Bone{}};
    std::vector<int> wheelBones;  ///< one for each wheel of `places`
    std::vector<GearLeg> gear;
    std::vector<Track> tracks;          ///< left and right, or none
    std::vector<Station> stationBones;  ///< one for each station of `places`

    std::optional<Station> chinGunBones;
    std::vector<Rotor> rotors;

    Shape tail;                   ///< a helicopter's tail, until AttachTail gives it a bone of its own
    Vec3 tailRoot;                ///< where it breaks off
    std::optional<int> tailBone;  ///< see AttachTail
    Shape inside;
    Shape interiorDetails;  ///< Small things that show only to those who sit inside.
    /// What surrounds the eyes of one crew member: a hatch, or the frame of a narrow canopy. Nobody else sees it.
    std::vector<Shape> lookouts;
    Shape panes;
    Shape steeringWheel;  ///< about the origin, facing -z
    Shape headLamps;
    Shape brakeLamps;
    Shape leftSignals;
    Shape rightSignals;
    Shape dials;
    std::vector<Needle> speedNeedles;
    Shape flagPatches;   ///< UVs 0..1
    Shape badgePatches;  ///< UVs 0..1
    Shape mast;          ///< Does not count as part of the vehicle's size.
    Vec3 mastTop;        ///< where a flag's upper corner is tied to it
};

}  // namespace Content::Vehicles
