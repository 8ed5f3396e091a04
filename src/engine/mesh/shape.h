#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/math.h"
#include "engine/mesh/mesh_data.h"

namespace Engine {

enum class Along { X, Y, Z };

/// The bones that move one point. Weights add up to 1, or are all 0 on a point that no bone moves.
struct BoneBlend {
    static constexpr int Capacity = 4;
    std::array<int, Capacity> bones{};
    std::array<float, Capacity> weights{};

    static BoneBlend Of(int bone);
    /// `from` at amount 0, `to` at amount 1. Only the strongest bones are kept.
    static BoneBlend Mix(const BoneBlend& from, const BoneBlend& to, float amount);
};

/// How nearby surfaces darken a shape's colours.
struct OcclusionSettings {
    float reach = 0.25f;    ///< surfaces farther away than this do not darken (m)
    float strength = 0.6f;  ///< how much of its colour a fully enclosed corner loses
    bool ground = false;    ///< the plane y = 0 darkens too
};

/// A model in the making: triangles and quads over shared points. Start from primitives.h, chain the modifiers,
/// add the parts together and finish with ToMesh:
///
///     Shape crate = Box({1, 1, 1}, 0.03f).Paint(wood).Move({0, 0.5f, 0});
///     crate.Add(Box({0.05f, 0.1f, 0.3f}).Paint(steel).Move({0.5f, 0.7f, 0}).Mirror());
///     MeshData mesh = crate.BakeOcclusion({.ground = true}).ToMesh();
///
/// Every modifier changes the shape in place and returns it. Lengths are metres, angles degrees.
class Shape {
public:
    struct Point {
        Vec3 position{0};
        BoneBlend skin;
    };

    struct Corner {
        std::uint32_t point = 0;
        Color color{1, 1, 1, 1};
        Vec2 uv{0};
    };

    struct Face {
        std::array<Corner, 4> corners;
        int cornerCount = 3;
        int material = 0;       ///< index of the mesh section that the face goes to
        float smoothAngle = 0;  ///< neighbours that tilt less than this are shaded as one surface (degrees)

        std::span<Corner> Corners() { return std::span(corners).first(cornerCount); }
        std::span<const Corner> Corners() const { return std::span(corners).first(cornerCount); }
    };

    /// A place on the surface, as functions that paint or select faces receive it.
    struct Spot {
        Vec3 position;
        Vec3 normal;
        Color color;
    };

    std::vector<Point> points;
    std::vector<Face> faces;

    // Assembling. A face looks along cross(b - a, c - a).
    std::uint32_t AddPoint(Vec3 position);
    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
    void AddQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d);
    Shape& Add(const Shape& part);
    /// Adds the shape's own reflection in the plane through the origin across `axis`.
    Shape& Mirror(Along axis = Along::X);
    /// Adds copies until there are `count`, each moved by `step` from the one before.
    Shape& Repeat(int count, Vec3 step);
    /// Adds copies until `count` are spread evenly around an axis through the origin.
    Shape& RepeatAround(int count, Along axis = Along::Y);
    /// Drops the faces whose centre `isUnwanted` picks.
    Shape& RemoveFaces(const std::function<bool(const Spot&)>& isUnwanted);
    /// Adds a back to every face, for cloth, leaves and other things with no thickness.
    Shape& TwoSided();
    Shape& TurnInsideOut();
    /// Halves faces until no edge is longer than `longestEdge`, so that paint and occlusion have more corners to vary
    /// between.
    Shape& Subdivide(float longestEdge);
    /// Makes a cheap form for distant views. Drops tiny parts and merges points. The surface, its colour borders and
    /// the places where it bends move by at most about `tolerance`.
    Shape& Simplify(float tolerance);

    // Placing, about the origin.
    Shape& Move(Vec3 offset);
    Shape& Rotate(Vec3 eulerDegrees);
    Shape& Rotate(Quat rotation);
    /// A negative factor reflects, and the faces keep looking outward.
    Shape& Scale(Vec3 factors);
    Shape& Scale(float factor);
    Shape& Apply(const Mat4& matrix);

    // Deforming.
    Shape& Deform(const std::function<Vec3(Vec3)>& move);
    /// Scales the shape across an axis: by 1 at its low end, changing evenly to `endScale` at its high end. The
    /// component of `endScale` on the axis itself is not used.
    Shape& Taper(Along along, Vec3 endScale);
    /// Bends a shape that lies along one axis toward another axis, by `degreesPerMetre` from the origin on.
    Shape& Bend(Along along, Along toward, float degreesPerMetre);
    /// Shifts points by up to `amount` with smooth noise whose bumps are about `featureSize` across.
    Shape& Roughen(float amount, float featureSize, std::uint32_t seed = 0);
    /// Pushes every point outward.
    Shape& Inflate(float distance);

    // Surface. New shapes are white. Round ones are shaded smooth, and others flat.
    Shape& Flat();
    Shape& Smooth(float angle = 60);
    Shape& Paint(Color color);
    /// One colour for each face, chosen at its centre: crisp borders.
    Shape& PaintFaces(const std::function<Color(const Spot&)>& choose);
    /// One colour for each corner: soft gradients.
    Shape& PaintCorners(const std::function<Color(const Spot&)>& choose);
    /// Lightens or darkens each face at random by up to the fraction `amount`.
    Shape& Speckle(float amount, std::uint32_t seed = 0);
    Shape& UseMaterial(int material);
    /// Lays on each face a texture that repeats every `tileSize`, projected along the axis that is closest to the
    /// face's normal.
    Shape& ProjectUv(float tileSize);
    Shape& MapUv(const std::function<Vec2(Vec3)>& uvAt);
    /// Darkens creases and overhangs. `surroundings` darkens the shape as well, without becoming part of it.
    Shape& BakeOcclusion(const OcclusionSettings& settings, const Shape& surroundings);
    Shape& BakeOcclusion(const OcclusionSettings& settings = {});

    // Bones.
    Shape& Bind(int bone);
    Shape& Weigh(const std::function<BoneBlend(Vec3)>& weightsAt);

    // Reading.
    Vec3 Normal(const Face& face) const;
    Vec3 Center(const Face& face) const;
    /// The shading normal of every corner of every face.
    std::vector<std::array<Vec3, 4>> CornerNormals() const;
    Bounds ComputeBounds() const;
    int TriangleCount() const;

    /// The mesh has one section for each material, and a skin if any point has a bone; the caller fills in the inverse
    /// bind poses. Each of `blendTargets`, which are deformed copies of this shape, becomes a blend shape.
    MeshData ToMesh(std::span<const Shape> blendTargets = {}) const;
    MeshRef ToSharedMesh() const;
};

}  // namespace Engine
