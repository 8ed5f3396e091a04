/*
 * Turns a shape into the flat arrays of a mesh. ToMesh goes through the faces once for each
 * material, and VertexWelder gives each corner a vertex, reusing one where point, normal, uv and
 * colour agree. The welder notes the point behind each vertex, and the skin and blend shapes are
 * then filled from that list, in the same order as the vertices.
 */
#include <algorithm>

#include "engine/mesh/shape.h"

namespace Engine {
namespace {

// Rounds the other weights down and gives the rest to the first, so that the sum is exactly 255:
// 0.5, 0.25 and 0.25 become 129, 63 and 63. A blend without bones gets full weight on bone 0.
BoneWeights Quantized(const BoneBlend& blend) {
    constexpr int FullWeight = 255;
    BoneWeights packed;
    int others = 0;
    for (int i = 0; i < BoneBlend::Capacity; ++i) {
        packed.bones[i] = static_cast<std::uint8_t>(blend.bones[i]);
        if (i > 0) {
            packed.weights[i] = static_cast<std::uint8_t>(blend.weights[i] * FullWeight);
            others += packed.weights[i];
        }
    }
    packed.weights[0] = static_cast<std::uint8_t>(FullWeight - others);
    return packed;
}

/// Turns corners into vertices. Corners of one point that look alike share a vertex.
class VertexWelder {
public:
    VertexWelder(const Shape& shape, MeshData& mesh) : shape(shape), mesh(mesh), verticesAt(shape.points.size()) {}

    std::uint32_t VertexOf(const Shape::Corner& corner, Vec3 normal) {
        const Vertex vertex{shape.points[corner.point].position, normal, corner.uv, Color32::From(corner.color)};
        for (const std::uint32_t index : verticesAt[corner.point]) {
            const Vertex& known = mesh.vertices[index];
            if (known.normal == vertex.normal && known.uv == vertex.uv && known.color == vertex.color) {
                return index;
            }
        }
        const auto index = static_cast<std::uint32_t>(mesh.vertices.size());
        mesh.vertices.push_back(vertex);
        verticesAt[corner.point].push_back(index);
        // Must grow together with `mesh.vertices`, since entry i names the point of vertex i.
        sourcePoints.push_back(corner.point);
        return index;
    }

    const std::vector<std::uint32_t>& SourcePoints() const { return sourcePoints; }

private:
    const Shape& shape;
    MeshData& mesh;
    std::vector<std::vector<std::uint32_t>> verticesAt;
    std::vector<std::uint32_t> sourcePoints;
};

}  // namespace

MeshData Shape::ToMesh(std::span<const Shape> blendTargets) const {
    MeshData mesh;
    VertexWelder welder(*this, mesh);
    const auto normals = CornerNormals();
    const int lastMaterial = faces.empty() ? 0 : std::ranges::max(faces, {}, &Face::material).material;
    for (int material = 0; material <= lastMaterial; ++material) {
        const auto firstIndex = static_cast<std::uint32_t>(mesh.indices.size());
        for (std::size_t face = 0; face < faces.size(); ++face) {
            if (faces[face].material != material) {
                continue;
            }
            // A fan from corner 0 cuts a quad into 0-1-2 and 0-2-3.
            for (int last = 2; last < faces[face].cornerCount; ++last) {
                for (const int corner : {0, last - 1, last}) {
                    mesh.indices.Append(welder.VertexOf(faces[face].corners[corner], normals[face][corner]));
                }
            }
        }
        // With only materials 0 and 2 in use, section 1 is still added, with no indices, so that
        // section numbers match material numbers.
        if (lastMaterial > 0) {
            mesh.sections.push_back({firstIndex, static_cast<std::uint32_t>(mesh.indices.size()) - firstIndex});
        }
    }

    // Of and Mix put the strongest bone first, so slot 0 tells whether a point has bones.
    if (std::ranges::any_of(points, [](const Point& point) { return point.skin.weights[0] > 0; })) {
        for (const std::uint32_t point : welder.SourcePoints()) {
            mesh.skin.push_back(Quantized(points[point].skin));
        }
    }
    for (const Shape& target : blendTargets) {
        std::vector<Vec3>& offsets = mesh.blendShapes.emplace_back();
        for (const std::uint32_t point : welder.SourcePoints()) {
            // A target needs its points in the same order as this shape, and `at` throws if it has
            // too few.
            offsets.push_back(target.points.at(point).position - points[point].position);
        }
    }
    // Most meshes are kept for good, and a vector that has grown may have much unused capacity.
    mesh.vertices.shrink_to_fit();
    mesh.indices.ShrinkToFit();
    mesh.skin.shrink_to_fit();
    return mesh;
}

MeshRef Shape::ToSharedMesh() const {
    return std::make_shared<const MeshData>(ToMesh());
}

}  // namespace Engine
