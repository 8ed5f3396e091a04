#pragma once

#include <string_view>

#include "content/models/weapons/gun_parts.h"

namespace Content::Gun {

enum class IronSights {
    Peep,   ///< a ring close to the eye
    Notch,  ///< a leaf far in front of the eye, so that the player sees the whole receiver
};

/// The shape of one weapon, and where attachments go. Lengths are centimetres, and pairs are (z, y).
struct Design {
    std::string_view name;
    Shape (*body)();
    Vec2 muzzle;
    Vec2 handguard;   ///< the middle of what the left hand closes on
    float underside;  ///< y at which a grip is fixed below the handguard
    Vec2 scopeSeat;
    Vec2 rearSight;  ///< where the rear iron sight stands
    Vec2 frontSight;
    Vec2 ejectionPort;
    IronSights ironSights = IronSights::Peep;
};

/// The catalogue's eight shapes, and the enemies' "militiaRifle", "battleRifle" and "launcher". For an unknown name, it
/// logs an error and returns the first design.
const Design& DesignOf(std::string_view shape);

/// The launcher's rocket, pointing along +z with the middle of its warhead at the origin.
Shape Rocket();

/// A scope, grip or muzzle device as fitted to a design, in the weapon's space.
struct Fitting {
    Shape body;
    Shape reticle;  ///< glows; empty for all but optics
    Shape opening;  ///< the lens, which hides the weapon behind it; empty for most
};

/// `shape` is a name from the catalogue, or "ironSights".
Fitting FittingOf(const Design& design, std::string_view shape);
/// Where the eye is when it looks along +z through that sight.
Vec2 EyeBehind(const Design& design, std::string_view sightShape);
/// The middle of the left hand on that grip, or on the bare handguard for "none".
Vec2 HandOn(const Design& design, std::string_view gripShape);
/// By how much that muzzle device lengthens the barrel.
float LengthOf(std::string_view muzzleShape);

}  // namespace Content::Gun
