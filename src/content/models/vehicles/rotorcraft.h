#pragma once

#include <string_view>

#include "content/models/vehicles/parts.h"

/// The parts that only helicopters have.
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
    int lastCabinBay = 0;  ///< index of the last bay whose metal also has an inside
};
constexpr int FuselageStrips = 7;
void AddFuselage(Blueprint& craft, const Fuselage& fuselage);

/// A tapered boom, which can break off at its front.
Shape TailBoom(Vec3 root, Vec2 rootRadii, Vec3 end, Vec2 endRadii);

/// A rotor with its hub, and with a mast that stands on the hull at `foot`. Without a foot there is no mast.
void AddMainRotor(Blueprint& craft, const RotorPlace& place, float chord, std::optional<Vec3> foot);
void AddTailRotor(Blueprint& craft, const RotorPlace& place, float chord);

/// Adds a panel across the cabin in front of a seat, with its instruments up to `halfWidth` m beside the middle.
void AddPanel(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat, float halfWidth);
/// Closes the nose, from the panel in front of a seat to the windscreen's foot.
void AddDeck(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat, float panelHalfWidth);
/// Adds the panel in front of a pilot, and his stick, which leans about its foot. Also places his hands.
void AddFlightControls(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& pilot, float panelHalfWidth);
/// Adds the frame of a narrow canopy around the view from a seat. Only the person in that seat sees it, because it
/// would block the view of others.
void AddCanopyFrame(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat);
/// A gun under the nose, which hangs from `ring` and is aimed by the co-pilot.
void AddChinGun(Blueprint& craft, Vec3 ring, float length);
/// A short wing on each side, from `root` out to `tip`, with a rocket pod and four missiles below each.
void AddArmedWings(Blueprint& craft, Vec3 root, Vec3 tip, float chord);

/// Two runners under the belly.
Shape Skids(float halfWidth, float back, float front, float belly);
/// Adds a wheel on a leg, and its twin. They never drive, so the physics does not count them as wheels. `folded` is the
/// pose of the right leg in flight, inside the hull. It is relative to `hip`.
void AddLandingWheels(Blueprint& craft, Vec3 ground, Vec3 hip, float radius, const std::optional<Pose>& folded);

}  // namespace Content::Vehicles
