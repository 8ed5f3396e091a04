#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/ref.h"
#include "engine/physics/collider_shape.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"
#include "game/match/vehicles/helicopter/folding_leg.h"

namespace Engine {
class Entity;
class Light;
class MeshRenderer;
}  // namespace Engine

namespace Kestrum::Morvask2::Item {
struct VehicleItem;
}

/// Land vehicles and helicopters. Each has its origin on the ground below the middle of its hull, +z forward and +y up,
/// and all places are in that space unless they say otherwise.
namespace Content {

// ---- Where things are. This is plain data, which needs no model and no App.

/// A wheel as it stands on level ground. For a tracked vehicle it is a road wheel together with the track below it.
struct WheelPlace {
    Vec3 center;
    float radius = 0;  ///< m, to the ground
    float width = 0;
    bool steers = false;
};

/// How somebody sits. In every clip, the soldier's origin is at the seat's pose.
enum class Posture {
    Driving,   ///< `SeatedBody`, with both hands on the controls
    Sitting,   ///< `SeatedBody`, with the hands in the lap
    Astride,   ///< on a saddle 0.5 m above the origin, with the feet at the height of the origin
    Standing,  ///< upright, with the soles at the origin
    Lying,     ///< on the back, with the hips at the origin and the head toward -z
};

/// The body that seats are made for, in the seat's space: the origin is on the floor below the hips.
namespace SeatedBody {
inline constexpr Vec3 Hips{0, 0.42f, 0};
inline constexpr Vec3 Eyes{0, 1.12f, 0.02f};
inline constexpr Vec3 Shoulder{0.195f, 0.92f, -0.05f};  ///< the right one
inline constexpr Vec3 Heel{0.12f, 0, 0.58f};
inline constexpr float Crown = 1.31f;  ///< height above the floor (m), with a helmet
inline constexpr float Reach = 0.64f;  ///< from a shoulder to the middle of a closed fist (m)
}  // namespace SeatedBody

struct SeatPlace {
    Posture posture = Posture::Sitting;
    Pose pose;
    Vec3 exit;                  ///< on the ground beside the hull
    bool isEnclosed = true;     ///< Whoever sits here hears outside sounds through the cabin's walls.
    std::optional<Pose> sight;  ///< Hatch or vision block through which somebody under armour sees.
};

/// A steering wheel, yoke or stick. It turns about its own z axis.
struct ControlsPlace {
    Pose wheel;
    std::array<Pose, 2> hands;   ///< left, right: the middles of the fists, in the wheel's space
    std::array<Vec3, 2> elbows;  ///< what each elbow points at
};

/// The guns that vehicles carry, from the lightest.
enum class Mount { LightGun, ShieldedGun, RemoteGun, LightCannon, MainGun, Howitzer };

/// A gun that a crew member operates. Its ring turns about y; its cradle, on the ring, turns about x.
struct StationPlace {
    Mount mount = Mount::LightGun;
    float bearing = 0;  ///< direction of the ring at rest, in degrees to the right
    Vec3 ring;
    Vec3 cradle;
    Vec3 muzzle;                ///< with the gun pointing forward and level
    Vec3 sight;                 ///< position of the gunner's camera, which moves with the cradle
    std::array<Pose, 2> hands;  ///< of an open mount: left and right fist, in the cradle's space
    SeatPlace seat;             ///< In an open mount it turns with the ring.
    float lowestPitch = -8;     ///< degrees of elevation
    float highestPitch = 45;    ///< degrees
    float widestTurn = 180;     ///< in degrees to either side of `bearing`; 180 is all round
};

/// The disc that blades sweep.
struct RotorPlace {
    Vec3 hub;
    float radius = 0;  ///< m
    int blades = 2;
    bool isUpright = false;  ///< turns about x, as tail rotors mostly do, not about y
};

/// Something that stops shots and other vehicles.
struct SolidPlace {
    Vec3 center;
    ColliderShape shape;  ///< about the centre
    int station = -1;     ///< index of the station whose ring turns it; -1 for none
};

struct VehiclePlaces {
    Bounds bounds;                   ///< of the hull, wheels and guns, without masts
    std::vector<WheelPlace> wheels;  ///< from the front, left before right
    std::vector<SeatPlace> seats;    ///< driver, commander, passengers and last the stretchers
    std::vector<StationPlace> stations;
    std::optional<ControlsPlace> controls;
    std::vector<SolidPlace> hull;         ///< the parts that never break off
    std::vector<SolidPlace> doors;        ///< what an explosion blows off
    std::optional<SolidPlace> tail;       ///< of a helicopter: what can break off
    std::vector<RotorPlace> rotors;       ///< of a helicopter; the last one is the tail's
    std::vector<Vec3> tailLamps;          ///< of a helicopter: at the left, at the right and on the fin
    std::optional<StationPlace> chinGun;  ///< aimed by the co-pilot, and not one of the `stations`
    std::vector<Pose> rockets;            ///< the pose of each before it is launched along its +z
    std::vector<Pose> missiles;
    std::vector<Pose> exhausts;  ///< +z is where the smoke goes
    Vec3 engine;                 ///< where it smokes and burns
};

const VehiclePlaces& PlacesOf(const Kestrum::Morvask2::Item::VehicleItem& vehicle);

// ---- The model

/// A track that runs over one side's wheels.
struct TrackModel {
    Ref<MeshRenderer> links;         ///< Its base map scrolls along u.
    std::vector<Ref<Entity>> bones;  ///< one below each road wheel; they move up and down with the ground
    std::vector<Ref<Entity>> gears;  ///< the idler and the sprocket, which turn with the road wheels
};

struct StationModel {
    Ref<Entity> ring;
    Ref<Entity> cradle;
    Ref<Entity> barrel;  ///< Its local position is zero, and it recoils along -z.
    Ref<Entity> muzzle;  ///< +z is the shot
    Ref<Entity> sight;
};

struct RotorModel {
    Ref<Entity> rotor;  ///< turns about its y axis or, if it is upright, about its x axis
    bool isUpright = false;
    std::vector<Ref<Entity>> blades;  ///< pivots, which pitch about z
    Ref<Entity> disc;                 ///< the blur of a fast rotor, hidden; "_MainTex" takes one of `RotorBlurs`
};

/// The look of an attachment from the catalogue: a material for a skin, and an object for a flag.
struct VehicleSkin {
    int id = 0;
    MaterialRef material;
};
struct VehicleFlag {
    int id = 0;
    Ref<Entity> model;
};

/// The places of a built vehicle. Its tree is
///
///     Model              everything that is seen
///       Meshes           where the game looks for the country flag and the clan badge
///         Body           each child is a renderer that takes the skin
///         Window         glass, "VehicleFlag", "ClanBadge", rockets and missiles, gone from a wreck
///         Attachments    a flag for each flag attachment, hidden
///         Props          a child for each skin that brings one, named by its id, hidden; gone from a wreck
///       Lights           gone from a wreck
///     Seats, ExitPosition
struct VehicleModel {
    Ref<Entity> root;
    Ref<Entity> model;
    Ref<Entity> meshes;
    Ref<Entity> body;
    Ref<Entity> window;
    Ref<Entity> props;
    Ref<Entity> lights;
    std::vector<Ref<MeshRenderer>> scrap;  ///< the renderers that an explosion chars
    std::vector<VehicleSkin> skins;
    std::vector<VehicleFlag> flags;

    /// Move and turn these with the physics; each starts at its place, and turns about x as it rolls.
    std::vector<Ref<Entity>> wheels;
    std::vector<TrackModel> tracks;  ///< left, right
    std::vector<StationModel> stations;
    std::vector<RotorModel> rotors;
    std::vector<Kestrum::Morvask2::Vehicle::Helicopter::FoldingLeg> gear;
    Ref<Entity> tail;  ///< of a helicopter, with its rotor on it
    std::optional<StationModel> chinGun;
    std::vector<Ref<Entity>> rockets;  ///< one for each place
    std::vector<Ref<Entity>> missiles;
    std::vector<Ref<Entity>> seats;
    std::vector<Ref<Entity>> exits;
    std::vector<Ref<Entity>> hiddenFromDriver;  ///< Barrels above a driver's sight. Scale them to 0 to hide them.

    Ref<Entity> steeringWheel;
    std::vector<Ref<Entity>> speedNeedles;  ///< They point up, and turn about z.
    std::array<Ref<Entity>, 2> hands;       ///< left, right, on the steering wheel
    std::array<Ref<Entity>, 2> elbows;

    /// The lamps glow in the colour "Color_F3342F14" of their material, and cost nothing while it is black.
    Ref<MeshRenderer> headLamps;
    Ref<MeshRenderer> brakeLamps;  ///< This and the next two are empty on tracked vehicles.
    Ref<MeshRenderer> leftSignals;
    Ref<MeshRenderer> rightSignals;
    Ref<MeshRenderer> dials;  ///< Glow while "_EMISSION" is 1.
    Ref<Light> beam;          ///< the only light that the vehicle casts; starts hidden

    std::vector<Ref<Entity>> exhausts;
    Ref<Entity> engine;
};

/// Turns `root` into the catalogue's vehicle, in its factory paint and without a flag.
VehicleModel BuildVehicle(Entity& root, const Kestrum::Morvask2::Item::VehicleItem& vehicle);

/// Makes a vehicle's meshes and textures ahead of time, on any thread, so that no frame waits for them.
void PrepareVehicle(const Kestrum::Morvask2::Item::VehicleItem& vehicle);

/// Adds the colliders for a match. Those of the hull are under "Colliders", with "MainRotor", "TailRotor" and "Tail" on
/// a helicopter. Doors, which an explosion takes away, are under "DoorColliders", and turrets are on their rings.
void AddVehicleColliders(VehicleModel& model, const VehiclePlaces& places);

/// Pictures of a rotor's disc with growing motion blur, from standing blades to full speed.
const std::vector<TextureRef>& RotorBlurs();

/// The texture that replaces the skin of a burnt-out hull.
TextureRef ScrapTexture();
/// The tint of a burnt-out hull's renderers, which also blackens what no skin covers.
inline constexpr Color Charred{0.34f, 0.32f, 0.31f, 1};

}  // namespace Content
