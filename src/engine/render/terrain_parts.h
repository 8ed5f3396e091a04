#pragma once

#include <map>

#include "engine/core/random.h"
#include "engine/mesh/image.h"
#include "engine/render/render_queue.h"
#include "engine/render/terrain.h"

/// What a Terrain builds when it is first drawn.
namespace Engine {

/// A terrain's place in one view.
struct TerrainPlacement {
    RenderQueue& queue;
    const Mat4& matrix;
    int layer = 0;

    Reach Cull(const Bounds& local) const {
        return queue.Cull({local.min + Vec3(matrix[3]), local.max + Vec3(matrix[3])}, layer);
    }
    /// All of the mesh.
    MeshDraw Draw(const MeshRef& mesh, std::span<const MaterialRef> materials) const {
        return {.mesh = mesh, .nearShadowMesh = mesh, .farShadowMesh = mesh, .materials = materials, .matrix = matrix};
    }
};

/// Reads the ground's colours on the CPU, as the shader sees them. It holds the pixels.
class GroundColors {
public:
    explicit GroundColors(const TerrainData& data);

    Color Layer(std::size_t layer) const { return means[layer]; }
    Color TintAt(Vec2 uv) const;
    Vec4 WeightsAt(Vec2 uv) const;

private:
    std::shared_ptr<const Image> tint;
    std::shared_ptr<const Image> mask;
    std::array<Color, 4> means;
};

/// A quadtree of equally fine meshes. Skirts hide the cracks between neighbours of different levels. Siblings
/// are the sections of one mesh, so that they can share a draw call. The skirts between them are sections of their own,
/// one for each sibling in reverse order.
class TerrainChunks {
public:
    TerrainChunks(const TerrainData& data, const Material& source);

    /// Finds out how coarsely each part is drawn in a view. The next two speak of that view.
    void NoteSteps(const TerrainPlacement& placement, float pixelError) { NoteSteps(top, placement, pixelError); }
    /// Adds the ridges, as seen from the camera.
    void Obstruct(const TerrainPlacement& placement) const;
    /// How far above the true ground the triangles lie that are drawn there.
    float LiftAt(Vec2 point) const;
    void Submit(const TerrainPlacement& placement, float pixelError) { SubmitChildren(top, placement, pixelError); }

private:
    static constexpr int ChunkCells = 16;  ///< Along each side, at every level.

    struct Node {
        glm::ivec2 first{0};  ///< Its first sample.
        int step = 1;         ///< Samples from one vertex to the next.
        Bounds bounds;
        float error = 0;             ///< m, the most that it strays from the true ground
        std::vector<Node> children;  ///< In order around the middle.
        MeshRef childMeshes;
    };

    Node Divide(glm::ivec2 first, int step) const;
    float ErrorAgainstChildren(const Node& node) const;
    glm::ivec2 CellsOf(const Node& node) const;
    void AddSection(MeshData& mesh, const Node& node, glm::ivec2 middle) const;
    void AddSkirts(MeshData& mesh, const Node& node, int firstVertex, glm::ivec2 middle, bool inner) const;
    MeshRef JoinChildren(const Node& parent) const;
    bool IsTooCoarse(const Node& node, const View& view, float distance, float pixelError) const;
    void SubmitChildren(Node& parent, const TerrainPlacement& placement, float pixelError);
    void NoteSteps(const Node& parent, const TerrainPlacement& placement, float pixelError);
    float DrawnHeightAt(Vec2 point) const;

    const HeightGrid& grid;
    GroundColors colors;
    std::array<MaterialRef, 8> materials;  ///< The same for each section.
    Node top;                              ///< Its one child is the whole terrain.
    int chunksAcross = 1;                  ///< Of the finest.
    std::vector<int> drawnSteps;           ///< Node::step where each finest chunk lies, as the view in hand draws it.
};

/// Shares an App's chunks among the terrains that show the same ground: a match's, and those of pictures of the map.
class TerrainStore {
public:
    /// Whoever holds them must hold the data too.
    std::shared_ptr<TerrainChunks> ChunksOf(const TerrainData& data, const Material& source);

private:
    std::map<const TerrainData*, std::weak_ptr<TerrainChunks>> chunks;
};

/// Tufts in square patches, which are grown when they first show near the camera and dropped when it has left.
class TerrainGrass {
public:
    explicit TerrainGrass(const TerrainData& data);

    void Submit(const TerrainPlacement& placement, float distance, float density);

private:
    struct Patch {
        MeshRef mesh;
        Bounds bounds;
    };

    Patch Grow(glm::ivec2 cell) const;
    void AddTuft(MeshData& mesh, Vec3 root, const TerrainLayer& layer, Color ground, float rank, Random& random) const;

    const TerrainData& data;
    GroundColors colors;
    std::shared_ptr<Material> material;
    std::map<std::pair<int, int>, Patch> patches;
    float grownDensity = 0;
};

}  // namespace Engine
