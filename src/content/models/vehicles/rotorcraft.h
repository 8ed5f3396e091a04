#pragma once

#include <string_view>

#include "content/models/vehicles/parts.h"

/// The parts of the kit that only fly.
namespace Content::Vehicles {

/// An oval cross-section of a fuselage.
struct Rib {
    float z = 0;
    float y = 0;  ///< of its middle
    Vec2 radii;
    float squareness = 0.35f;
};

/// A skin over ribs. `bays` has a word for each bay between two ribs, from the front, with a letter for each strip of
/// skin from the keel up both sides to the spine: "m" metal, "w" metal with a window in it, "g" glass, "o" open.
struct Fuselage {
    std::vector<Rib> ribs;
    std::vector<std::string_view> bays;
    int lastCabinBay = 0;  ///< Up to here the metal has an inside too.
};
constexpr int FuselageStrips = 7;
void AddFuselage(Blueprint& craft, const Fuselage& fuselage);

/// A tapered boom, which can break off at its front.
Shape TailBoom(Vec3 root, Vec2 rootRadii, Vec3 end, Vec2 endRadii);

/// A rotor with its hub and mast, which stands on `foot` of the hull. Without a foot there is no mast.
void AddMainRotor(Blueprint& craft, const RotorPlace& place, float chord, std::optional<Vec3> foot);
void AddTailRotor(Blueprint& craft, const RotorPlace& place, float chord);

/// A panel across the cabin, before a seat, with its instruments up to `halfWidth` m beside the middle.
void AddPanel(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat, float halfWidth);
/// Closes the nose in, from the panel before a seat to the windscreen's foot.
void AddDeck(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat, float panelHalfWidth);
/// A pilot's stick, which leans about its foot, and the panel before him. Notes his right hand.
void AddFlightControls(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& pilot, float panelHalfWidth);
/// The frame of a narrow canopy around the view of whoever sits there. Others don't see it: it would stand before them.
void AddCanopyFrame(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat);
/// A gun under the nose, which hangs from `ring` and is aimed by the co-pilot.
void AddChinGun(Blueprint& craft, Vec3 ring, float length);
/// A short wing on each side, from `root` out to `tip`, with a rocket pod and four missiles below each.
void AddArmedWings(Blueprint& craft, Vec3 root, Vec3 tip, float chord);

/// Two runners under the belly.
Shape Skids(float halfWidth, float back, float front, float belly);
/// A wheel on a leg, and its twin. They never drive, so they are no wheels to the physics. `folded` is where the right
/// leg goes in flight, from its hip: into the hull, which has no bays, but whose skin closes behind it.
void AddLandingWheels(Blueprint& craft, Vec3 ground, Vec3 hip, float radius, const std::optional<Pose>& folded);

}  // namespace Content::Vehicles
