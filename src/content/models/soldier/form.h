#pragma once

#include <vector>

#include "engine/mesh/primitives.h"
#include "game/base/framework/engine.h"

namespace Content {

/// A height that changes around a form, as (bearing, y) pairs from the front (0) to the back (180). Both sides are
/// alike.
using Hem = std::vector<Vec2>;

/// An upright rounded solid, such as a torso, a limb or a skull. Parts that are laid on it follow its surface. Bearings
/// are degrees around it, 0 at the front (+z) and 90 at the right (+x). `lift` is the distance above the surface.
class Form {
public:
    struct Level {
        float y;
        float halfWidth;
        float front;  ///< z
        float back;   ///< z
        float x = 0;  ///< of the centre
    };

    /// Levels run upward. `boxiness` is 2 for ellipses and grows toward rectangles.
    Form(std::vector<Level> levels, float boxiness);

    Vec3 At(float bearing, float y, float lift = 0) const;
    /// The point of the surface at (x, y), on the front or on the back.
    Vec3 Front(Vec2 seenAt, float lift = 0) const;
    Vec3 Back(Vec2 seenAt, float lift = 0) const;
    /// Stands a part on the surface: its +z points away from the form and its +y stays up.
    Shape Mount(Shape part, float bearing, float y, float lift = 0) const;
    /// Returns `position`, moved inward to `lift` above the surface if it is farther out.
    Vec3 Confine(Vec3 position, float lift) const;

    /// The surface itself.
    Shape Skin(int sides) const;
    /// A belt all the way round.
    Shape Band(float bottom, float top, float lift, int sides) const;
    /// A layer between two hems, with its edges turned in by `thickness`.
    Shape Wrap(const Hem& bottom, const Hem& top, float lift, float thickness, glm::ivec2 sidesAndRows) const;
    /// A layer from a hem up over the top, with its edge turned in by `thickness`.
    Shape Cap(const Hem& bottom, float lift, float thickness, glm::ivec2 sidesAndRows) const;
    /// A raised pocket or pad between two (bearing, y) corners, with sloping edges.
    Shape Pad(Vec2 lowCorner, Vec2 highCorner, float thickness, int columns = 2) const;
    /// A flat figure printed on the front.
    Shape Print(const Outline& seenFromFront, float lift) const;
    /// A flat strap through points that lie near the surface.
    Shape Strap(const Path& path, float width, float thickness) const;

private:
    Level LevelAt(float y) const;
    Vec3 SurfaceAt(float bearing, float y) const;
    Vec3 NormalAt(float bearing, float y) const;
    float BearingOf(Vec3 position) const;
    float FrontBearing(Vec2 seenAt) const;
    std::vector<Path> Rows(const Hem& bottom, const Hem& top, float lift, glm::ivec2 sidesAndRows) const;
    Path Loop(const Hem& hem, float lift, int sides) const;

    std::vector<Level> levels;
    float boxiness;
};

/// A hem at one height all round.
inline Hem LevelHem(float y) {
    return {{0, y}};
}

}  // namespace Content
