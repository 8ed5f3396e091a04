#pragma once

#include "content/models/camouflage.h"
#include "content/models/vehicles/vehicle_model.h"
#include "engine/mesh/primitives.h"

/// What a family of vehicles draws: the shapes of one vehicle together with its places, so that neither can drift from
/// the other. Lengths are metres, in the vehicle's space.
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
// What a driver has before him. The sky tints a cab blue, so they are warmer than they look.
constexpr Color Grip = Plain(0x110F0B);       ///< the rubber of a wheel's rim
constexpr Color WornMetal = Plain(0x857D69);  ///< spokes, and the plate that holds the dials

/// A rigid part: its shape follows an entity that stands at `position`.
struct Bone {
    Vec3 position;
    int parent = 0;
    float bearing = 0;  ///< degrees to the right
    Shape shape;
    Shape distant;  ///< what stands for it from afar; without one it is simplified with the hull
};
constexpr int HullBone = 0;

/// A track is a mesh of its own, as its links run.
struct Track {
    Shape links;                   ///< UVs run along the track in u, once for each `LinkPitch`
    Shape distant;                 ///< the track with its wheels, as one block
    std::vector<int> groundBones;  ///< below the road wheels
    std::vector<int> gearBones;
};
constexpr float LinkPitch = 0.64f;  ///< m

/// Drawn apart from the hull, as it blurs and can be lost.
struct Rotor {
    RotorPlace place;
    float chord = 0.4f;  ///< m, the width of a blade
    Shape hub;           ///< about the hub; may be empty
    bool isOnTail = false;
};

/// A speedometer's: it points up from its pivot, and turns about z.
struct Needle {
    Pose pivot;
    Shape shape;
};

/// A leg that a helicopter takes in.
struct GearLeg {
    int bone = 0;
    Pose folded;  ///< within the hull, from where it stands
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

    /// Part of the hull, or of something that moves.
    Blueprint& Add(const Shape& part, int bone = HullBone);
    /// The few triangles that replace a moving part from `FarRange` on: wheels and barrels shrivel when simplified.
    Blueprint& AddDistant(const Shape& standIn, int bone);
    /// Seen only from near by, and from within.
    Blueprint& Furnish(const Shape& part);
    /// One side of a pane. It does not hide the view from behind.
    Blueprint& Glaze(const Shape& pane);

    /// Makes the finished tail a moving part, as it can come off.
    void AttachTail();

    /// Solid parts. Those of a door are gone from a wreck.
    Blueprint& Block(Vec3 corner, Vec3 opposite, bool isDoor = false);
    /// A convex side view, (z, y), across `width`.
    Blueprint& Block(const Outline& side, float width);
    /// A solid turret that turns with the last station's ring.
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

    Shape tail;                   ///< of a helicopter, until it gets a bone
    Vec3 tailRoot;                ///< where it breaks off
    std::optional<int> tailBone;  ///< see AttachTail
    Shape inside;
    Shape trim;  ///< Small things that only those who sit there see.
    /// What lies around the eyes of one of the crew: a hatch, or the frame of a narrow canopy. Nobody else sees it.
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
