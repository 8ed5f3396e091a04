#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/math.h"

namespace Engine {

/// A unit vector in 32 bits, as vertices store it: true to a tenth of a degree.
class Direction32 {
public:
    Direction32() = default;
    Direction32(Vec3 direction) : x(Packed(direction.x)), y(Packed(direction.y)), z(Packed(direction.z)) {}

    operator Vec3() const { return Vec3(x, y, z) / Scale; }
    /// Marks a corner of a bar whose shadow would be too thin to draw. The alpha of the vertex colour then tells the
    /// shadow map how to widen the bar.
    void MarkSlim() { slim = 1; }
    bool operator==(const Direction32&) const = default;

private:
    static constexpr float Scale = 511;

    static std::int32_t Packed(float share) { return RoundToInt(Clamp(share, -1, 1) * Scale); }

    // In the order of OpenGL's GL_INT_2_10_10_10_REV.
    std::int32_t x : 10 = 0;
    std::int32_t y : 10 = 0;
    std::int32_t z : 10 = 0;
    std::int32_t slim : 2 = 0;
};

/// Texture coordinates in 32 bits, as vertices store them: in steps of a thousandth, and within `Reach` of the origin
/// to each side. Values beyond that wrap round.
class Uv32 {
public:
    static constexpr float Reach = 32;

    Uv32() = default;
    Uv32(float x, float y) : x(Packed(x)), y(Packed(y)) {}
    Uv32(Vec2 uv) : Uv32(uv.x, uv.y) {}

    operator Vec2() const { return Vec2(x, y) / Scale; }
    bool operator==(const Uv32&) const = default;

private:
    static constexpr float Scale = 32768 / Reach;  // as in mesh.glsl

    static std::int16_t Packed(float share) { return static_cast<std::int16_t>(RoundToInt(share * Scale)); }

    std::int16_t x = 0;
    std::int16_t y = 0;
};

struct Vertex {
    Vec3 position;
    Direction32 normal;
    Uv32 uv;
    Color32 color;  ///< sRGB, with baked occlusion multiplied in. The material decides what alpha means.
};

/// The bones that move one vertex. The weights add up to 255.
struct BoneWeights {
    std::array<std::uint8_t, 4> bones{};
    std::array<std::uint8_t, 4> weights{255, 0, 0, 0};
};

/// A run of indices that is drawn with one material.
struct MeshSection {
    std::uint32_t firstIndex = 0;
    std::uint32_t indexCount = 0;
};

/// Vertex indices, which take two bytes each until one of them needs four.
class IndexList {
public:
    IndexList() = default;
    IndexList(std::initializer_list<std::uint32_t> indices) { Append(indices); }

    std::size_t size() const { return IsWide() ? wide.size() : narrow.size(); }
    bool empty() const { return size() == 0; }
    std::uint32_t operator[](std::size_t place) const { return IsWide() ? wide[place] : narrow[place]; }

    void Append(std::uint32_t index) {
        if (!IsWide() && index <= std::numeric_limits<std::uint16_t>::max()) {
            narrow.push_back(static_cast<std::uint16_t>(index));
            return;
        }
        wide.insert(wide.end(), narrow.begin(), narrow.end());
        narrow = {};
        wide.push_back(index);
    }
    void Append(std::initializer_list<std::uint32_t> indices) {
        for (const std::uint32_t index : indices) {
            Append(index);
        }
    }
    /// Adds a section of another mesh. `firstVertex` is the index that the first vertex of that mesh gets in this one.
    void Append(const IndexList& other, MeshSection section, std::uint32_t firstVertex = 0) {
        for (std::uint32_t place = section.firstIndex; place < section.firstIndex + section.indexCount; ++place) {
            Append(firstVertex + other[place]);
        }
    }
    void ShrinkToFit() {
        narrow.shrink_to_fit();
        wide.shrink_to_fit();
    }

    bool IsWide() const { return !wide.empty(); }
    std::size_t BytesEach() const { return IsWide() ? sizeof(wide[0]) : sizeof(narrow[0]); }
    std::span<const std::byte> Bytes() const {
        return IsWide() ? std::as_bytes(std::span(wide)) : std::as_bytes(std::span(narrow));
    }

private:
    std::vector<std::uint16_t> narrow;
    std::vector<std::uint32_t> wide;
};

/// Triangles in memory. A triangle (a, b, c) faces the way of cross(b - a, c - a): clockwise as seen from outside.
struct MeshData {
    std::vector<Vertex> vertices;
    IndexList indices;
    std::vector<MeshSection> sections;           ///< One for each material; empty means one for the whole mesh.
    std::vector<BoneWeights> skin;               ///< One for each vertex, or empty.
    std::vector<Mat4> inverseBindPoses;          ///< From the mesh's space into each bone's.
    std::vector<std::vector<Vec3>> blendShapes;  ///< For each shape, every vertex's offset at weight 100.

    int TriangleCount() const { return static_cast<int>(indices.size() / 3); }
    std::size_t SectionCount() const { return std::max<std::size_t>(sections.size(), 1); }
    MeshSection Section(std::size_t index) const {
        return sections.empty() ? MeshSection{0, static_cast<std::uint32_t>(indices.size())} : sections[index];
    }
    /// Walks every vertex.
    Bounds ComputeBounds() const {
        Bounds bounds;
        for (const Vertex& vertex : vertices) {
            bounds.Add(vertex.position);
        }
        return bounds;
    }
};

/// A finished mesh, shared by renderers, colliders and Apps.
using MeshRef = std::shared_ptr<const MeshData>;

}  // namespace Engine
