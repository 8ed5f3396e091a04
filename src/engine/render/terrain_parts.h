#pragma once

#include <map>

#include "engine/core/random.h"
#include "engine/mesh/image.h"
#include "engine/render/render_queue.h"
#include "engine/render/terrain.h"

/// What a Terrain builds when it is first drawn.
namespace Engine {

/// Where a terrain stands, and the queue of the view that draws it.
struct TerrainPlacement {
    RenderQueue& queue;
    const Mat4& matrix;
    int layer = 0;

    Reach Cull(const Bounds& local) const {
        return queue.Cull({local.min + Vec3(matrix[3]), local.max + Vec3(matrix[3])}, layer);
    }
    MeshDraw Draw(const MeshRef& mesh, std::span<const MaterialRef> materials) const {
        return {.mesh = mesh, .nearShadowMesh = mesh, .farShadowMesh = mesh, .materials = materials, .matrix = matrix};
    }
};

/// Reads the ground's colours on the CPU, as the shader sees them. It holds the pixels of the tint and the mask.
class GroundColors {
public:
    explicit GroundColors(const TerrainData& data);

    Color TintAt(Vec2 uv) const;
    Vec4 WeightsAt(Vec2 uv) const;

private:
    std::shared_ptr<const Image> tint;
    std::shared_ptr<const Image> mask;
};

/// A quadtree of meshes with equally many cells. Skirts hide the cracks between neighbours of different levels.
/// Siblings are the sections of one mesh, so that they can share a draw call. The skirts between them follow as further
/// sections, one for each sibling in reverse order.
class TerrainChunks {
public:
    TerrainChunks(const TerrainData& data, const Material& source);

    /// Determines how coarsely each part is drawn in a view. AddOccluders and LiftAt then apply to that view.
    void NoteSteps(const TerrainPlacement& placement, float pixelError) { NoteSteps(top, placement, pixelError); }
    /// Adds the ridges that the camera sees to the view's occluders.
    void AddOccluders(const TerrainPlacement& placement) const;
    /// How far the drawn ground is above the true ground at a point.
    float LiftAt(Vec2 point) const;
    void Submit(const TerrainPlacement& placement, float pixelError) { SubmitChildren(top, placement, pixelError); }

private:
    static constexpr int ChunkCells = 16;  ///< Along each side, at every level.
    /// From this step on, vertices are moved to creases: see VertexAdjustment.
    static constexpr int FirstAdjustedStep = 2;

    struct Node {
        glm::ivec2 first{0};  ///< Its first sample.
        int step = 1;         ///< Samples from one vertex to the next.
        Bounds bounds;
        float error = 0;             ///< largest distance from the true ground (m)
        float craggy = 0;            ///< 0..1, the fraction that is steep
        std::vector<Node> children;  ///< In order around the middle.
        MeshRef childMeshes;
    };

    /// How one vertex of a coarse mesh, and the cell that begins at it, depart from an even grid. This lets the facets
    /// of steep land meet on the crests and in the gullies.
    struct VertexAdjustment {
        glm::i8vec2 shift{0};    ///< In samples.
        bool isFlipped = false;  ///< The cell is split from its first corner to its last.
    };
    /// The vertices of one level of detail.
    struct AdjustedMesh {
        glm::ivec2 count{0};  ///< number of vertices along each side
        std::vector<VertexAdjustment> vertices;
    };

    /// What the present view draws in the area of one of the finest chunks.
    struct Drawn {
        int step = 1;
        float top = Infinity;  ///< height that no ground here exceeds (m)
    };

    void MoveVerticesToCreases(int step);
    /// Splits each cell along its crease. Otherwise a crest that runs the other way would look like a saw.
    void ChooseDiagonals(int step);
    /// Like ChooseDiagonals, for the finest step, whose vertices all keep their place.
    void ChooseFinestDiagonals(float steepestWalked);
    /// Null at the finest step, and beyond the edge.
    const VertexAdjustment* AdjustmentAt(glm::ivec2 sample, int step) const;
    /// The sample at which a vertex lies.
    glm::ivec2 VertexAt(glm::ivec2 sample, int step) const;
    /// Returns the corners of a cell's two triangles as x + 2 * z, where x and z are 0 or 1. `corner` is the cell's
    /// first sample.
    std::array<int, 6> SplitOf(glm::ivec2 corner, int step) const;
    Node Divide(glm::ivec2 first, int step) const;
    float ErrorAgainstChildren(const Node& node) const;
    glm::ivec2 CellsOf(const Node& node) const;
    void AddSection(MeshData& mesh, const Node& node, glm::ivec2 middle) const;
    void AddSkirts(MeshData& mesh, const Node& node, int firstVertex, glm::ivec2 middle, bool inner) const;
    MeshRef JoinChildren(const Node& parent) const;
    bool IsTooCoarse(const Node& node, const View& view, float distance, float pixelError) const;
    void SubmitChildren(Node& parent, const TerrainPlacement& placement, float pixelError);
    void NoteSteps(const Node& parent, const TerrainPlacement& placement, float pixelError);
    float DrawnHeightAt(Vec2 point, float least = -Infinity) const;
    /// Returns the height of a cell's triangles at a place, or -Infinity if they do not cover it. `corner` is the
    /// cell's first sample.
    float HeightInCell(Vec2 place, glm::ivec2 corner, int step) const;

    const HeightGrid& grid;
    GroundColors colors;
    std::array<MaterialRef, 8> materials;      ///< The same material for each section of a mesh.
    Node top;                                  ///< Its one child is the whole terrain.
    int chunksAcross = 1;                      ///< Of the finest.
    std::vector<AdjustedMesh> adjustedMeshes;  ///< Indexed by the logarithm of the step.
    std::vector<bool> finestFlipped;           ///< VertexAdjustment::isFlipped of the finest step, row after row.
    std::vector<Drawn> drawn;                  ///< For each of the finest chunks.
};

/// Shares an App's chunks among the terrains that show the same ground: a match's, and those of pictures of the map.
class TerrainStore {
public:
    /// The owner of the chunks must also keep the data.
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
