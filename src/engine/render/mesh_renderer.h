#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "engine/mesh/mesh_data.h"
#include "engine/render/resources.h"
#include "engine/render/visual.h"

namespace Engine {

enum class Shadows { Off, On, Only };

/// A cheaper form of a mesh, with the same sections and bones.
struct DistantMesh {
    MeshRef mesh;
    float from = 0;  ///< distance from which this form is used (m), with a detail bias of 1 and a 60 degree view
};

/// A mesh and its cheaper forms.
struct MeshForms {
    MeshRef near;
    std::vector<DistantMesh> distant;
    std::vector<DistantMesh> casters;  ///< See MeshRenderer::casterMeshes.
};

/// Draws a mesh, one material for each section. Renderers that share a mesh and a material cost one draw call together.
class MeshRenderer : public Visual {
public:
    MeshRenderer() = default;
    explicit MeshRenderer(MeshRef mesh, MaterialRef material = nullptr);
    MeshRenderer(MeshRef mesh, std::vector<MaterialRef> materials);

    /// Never null: a section without a material has Material::Default.
    const MaterialRef& GetMaterial(std::size_t section = 0) const;
    const std::vector<MaterialRef>& Materials() const { return materials; }
    void SetMaterial(MaterialRef material, std::size_t section = 0);

    /// This renderer's own copy of a section's material, made at the first call and named after the source with
    /// " (Instance)" added. Changing it shows on this renderer alone, until SetMaterial replaces it.
    std::shared_ptr<Material> OwnMaterial(std::size_t section = 0);
    std::vector<std::shared_ptr<Material>> OwnMaterials();

    virtual Bounds WorldBounds();

    void AddOccluders(RenderQueue& queue) override;
    void Submit(RenderQueue& queue) override;

    /// If set, it is called once to fill in the meshes when they are first drawn or measured. It must cache what it
    /// builds, so that any thread can call it earlier.
    std::function<MeshForms()> supplyMeshes;
    MeshRef mesh;
    /// Nearest first. Shadows use the form that suits the size of their texels.
    std::vector<DistantMesh> distantMeshes;
    /// Nearest first. These forms only cast shadows, in place of the forms above. The larger a shadow's texels are, the
    /// farther the form that casts it. A far skinned mesh uses a farther form, too.
    std::vector<DistantMesh> casterMeshes;
    float drawDistance = Infinity;    ///< m, measured like DistantMesh::from
    float shadowDistance = Infinity;  ///< Like drawDistance, for the mesh's shadow.
    /// Up to this distance (m) the mesh shows at every quality level, however full the frame is, because it must hide a
    /// figure behind it from everybody.
    float hidesFiguresWithin = 0;
    Shadows shadows = Shadows::On;
    bool isHandheld = false;  ///< At the eye, surfaces with Blending::Opening show what is behind this mesh.
    Color tint;               ///< Times the vertex colours.
    /// The mesh's large faces hide what is behind them. For walls and the like, which neither move nor have distant
    /// meshes.
    bool isOccluder = false;

protected:
    struct Copy {
        const Mat4& matrix;
        const Bounds& bounds;
        Color tint;
        const std::vector<MaterialRef>* materials = nullptr;  ///< in place of the renderer's own
        bool standsOnGround = false;
        bool maybeIndoors = false;
    };

    void SubmitCopy(RenderQueue& queue, const Copy& copy);
    /// Returns the draw distance in the view whose queue is being filled.
    float FarthestIn(const RenderQueue& queue) const;
    void TakeSuppliedMeshes();
    const Bounds& MeshBounds();

    /// Level 0 is `mesh`.
    virtual const MeshRef& MeshAt(std::size_t level);
    /// Adds the pose to the queue and returns its index there, or -1 without a skin.
    virtual int SubmitPose(RenderQueue&) { return -1; }

private:
    struct LargeFace {
        std::array<Vec3, 3> corners;
        Vec3 facing;  ///< The normal, with the area (m²) as its length.
    };

    void FindLargeFaces();
    std::size_t LevelAt(float detailDistance) const;
    const MeshRef& CasterAt(float detailDistance, std::size_t level);

    std::vector<MaterialRef> materials;
    std::vector<std::shared_ptr<Material>> owned;
    MeshRef measured;
    Bounds meshBounds;
    MeshRef searched;                   ///< for large faces
    std::vector<LargeFace> largeFaces;  ///< In the world.
};

/// Draws a mesh that follows bones, and that blend shapes may deform.
class SkinnedMeshRenderer final : public MeshRenderer {
public:
    using MeshRenderer::MeshRenderer;

    /// 0..100. A shape that the mesh lacks keeps its weight and does nothing.
    void SetBlendShapeWeight(std::size_t shape, float weight);
    float BlendShapeWeight(std::size_t shape) const { return shape < weights.size() ? weights[shape] : 0; }

    Bounds WorldBounds() override;

    /// One for each of the mesh's bind poses. Where one is missing, its vertices follow this entity.
    std::vector<Ref<Entity>> bones;

private:
    struct Shaped {
        MeshRef source;
        MeshRef result;
    };

    const MeshRef& MeshAt(std::size_t level) override;
    int SubmitPose(RenderQueue& queue) override;
    bool HasSkin() const;
    Mat4 BoneMatrix(std::size_t bone) const;

    std::vector<float> weights;
    std::vector<Shaped> shaped;  ///< By level.
    MeshRef measuredSkin;
    std::vector<Bounds> boneBounds;  ///< Around the vertices that each bone moves, in the mesh's space.
};

/// One of many places where a mesh is drawn.
struct MeshCopy {
    Mat4 placement;  ///< See Compose.
    Color tint;
};

/// Neighbouring copies of a mesh, in world space. The group is culled as a whole first, and then each copy.
struct CopyCluster {
    struct Placed {
        Mat4 matrix;
        Color tint;
        Bounds bounds;
    };

    Bounds bounds;
    std::vector<Placed> copies;
};
using CopyClusters = std::shared_ptr<const std::vector<CopyCluster>>;

/// Groups neighbouring copies. `mesh` is the mesh's bounds, and `world` places the entity that the copies belong to.
/// Safe on any thread.
CopyClusters ClusterCopies(std::span<const MeshCopy> copies, const Bounds& mesh, const Mat4& world = Mat4(1));

/// Draws one mesh at many places without an entity for each: trees, rocks, fence posts. Every copy is culled and given
/// its level of detail by itself.
class InstancedRenderer final : public MeshRenderer {
public:
    using MeshRenderer::MeshRenderer;

    /// Uses copies that were clustered once for all renderers of a map. They stay where they are, wherever the entity
    /// stands.
    void ShareCopies(CopyClusters copies) { clusters = std::move(copies); }

    Bounds WorldBounds() override;
    void Submit(RenderQueue& queue) override;

    /// Moves the copies with the drawn ground, because its few triangles in the distance lie above or below the true
    /// ground.
    bool standsOnGround = false;

private:
    /// Returns how much of a plant shows: less than 1 if it hides the camera's subject.
    float VisibleShare(RenderQueue& queue, const CopyCluster::Placed& plant);
    /// Draws only the fraction `left` of a copy's pixels, but all of its shadow.
    void SubmitThinned(RenderQueue& queue, const Copy& copy, float left);

    CopyClusters clusters = std::make_shared<const std::vector<CopyCluster>>();
};

}  // namespace Engine
