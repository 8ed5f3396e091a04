#pragma once

#include "engine/mesh/outline.h"
#include "engine/mesh/shape.h"

/// The shapes that models start from. All are closed and look outward unless they say otherwise, whichever way their
/// points were listed. Round shapes are shaded smooth, others flat.
namespace Engine {

using Path = std::vector<Vec3>;

/// Centred on the origin, with its edges cut off by `bevel` (12 triangles without, 44 with).
Shape Box(Vec3 size, float bevel = 0);
/// The box with these two opposite corners.
Shape BoxBetween(Vec3 corner, Vec3 opposite, float bevel = 0);
/// A box that runs from one point to another; `section` is its width and height.
Shape Beam(Vec3 from, Vec3 to, Vec2 section, float bevel = 0);

/// A profile of (radius, y) pairs turned about the y axis. An end with a radius above 0 gets a flat lid.
Shape Lathe(const std::vector<Vec2>& profile, int sides = 12);
/// Upright and centred on the origin.
Shape Cylinder(float radius, float height, int sides = 12, float bevel = 0);
/// A cylinder or cone from one point to another.
Shape Rod(Vec3 from, Vec3 to, float radius, int sides = 8);
Shape Cone(Vec3 from, Vec3 to, float fromRadius, float toRadius, int sides = 8);
Shape Ellipsoid(Vec3 radii, int sides = 10, int bands = 6);
/// A ball of 20, 80 or 320 even, flat triangles (`detail` 0, 1, 2). Roughened, it is a rock or a tree's crown.
Shape FacetedBall(Vec3 radii, int detail = 1);
/// Lying flat about the y axis.
Shape Torus(float radius, float tubeRadius, int sides = 12, int tubeSides = 6);

/// An outline given `thickness` along an axis, centred on the origin. The outline is the view along that axis:
/// (z, y) for X, (x, z) for Y and (x, y) for Z.
Shape Extrude(const Outline& outline, Along axis, float thickness, float bevel = 0);
/// A cross-section for Loft: the outline at a right angle to `axis` (as in Extrude), with its origin at `center`.
Path Section(const Outline& outline, Along axis, Vec3 center);

enum class Ends { Closed, Open };

/// A skin over closed cross-sections. All have the same number of points, except that a tip is a single point.
Shape Loft(const std::vector<Path>& sections, Ends ends = Ends::Closed);
/// An outline carried along a path. Its y axis points toward `up` at the start, and turns with the path without
/// twisting.
Shape Sweep(const Outline& outline, const Path& path, Vec3 up = {0, 1, 0}, Ends ends = Ends::Closed);
/// A pipe, cable or branch along a path.
Shape Tube(const Path& path, float radius, int sides = 6);
Shape TaperedTube(const Path& path, float startRadius, float endRadius, int sides = 6);

/// An open surface through rows of equally many points. It has one side, which faces cross(along a row, across rows).
Shape Sheet(const std::vector<Path>& rows);
/// A flat face with one side, which faces cross(second - first, third - first) if the outline is convex.
Shape Polygon(const Path& corners);

/// A smooth curve through the points, with `segments` pieces between each two.
Path Spline(const Path& through, int segments);

}  // namespace Engine
