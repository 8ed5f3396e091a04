#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/render/lighting.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/occlusion_map.h"
#include "engine/render/shadow_cascades.h"

namespace Engine {

class Terrain;

/// An affine matrix as the shaders read it.
using MatrixRows = std::array<Vec4, 3>;

MatrixRows RowsOf(const Mat4& matrix);

/// Where something shows in a view, and how far away it is.
struct Reach {
    bool seen = false;
    std::array<bool, 2> cascades{};
    bool locallyLit = false;   ///< A point or spot light may reach it.
    float distance = 0;        ///< m to its nearest point
    float detailDistance = 0;  ///< The same, corrected for zoom and quality.

    explicit operator bool() const { return seen || cascades[0] || cascades[1]; }
};

/// The meshes and materials must outlive the queue.
struct MeshDraw {
    const MeshRef& mesh;
    const MeshRef& nearShadowMesh;
    const MeshRef& farShadowMesh;
    std::span<const MaterialRef> materials;
    const Mat4& matrix;
    Color tint;
    int firstBone = -1;  ///< In RenderQueue::bones; -1 without a skin.
    bool isHandheld = false;
    float roomLight = 0;               ///< 0..1, how much of a room's lamplight falls on it
    std::uint32_t indexLimit = ~0u;    ///< Draws only the start of each section.
    std::uint32_t hiddenSections = 0;  ///< One bit for each.
};

struct SpriteVertex {
    Vec3 position;
    Vec2 uv;
    Vec4 color;      ///< As shown, multiplied by alpha; with alpha 0 it adds.
    float rise = 1;  ///< Above the ground, in depths of the layer in which the sprite fades into it.
};

/// One piece of a particle, trail or decal.
struct SpriteQuad {
    std::array<SpriteVertex, 4> corners;  ///< In order around it.
    const Texture* texture = nullptr;
    float distance = 0;  ///< Greater is drawn earlier.
};

/// What one view has to draw, gathered from the visuals and culled on the way in. It knows nothing of the GPU.
class RenderQueue {
public:
    /// One flash may come on top of them, as the last.
    static constexpr std::size_t MaxLocalLights = LampPlaces::Count;

    struct Instance {
        MatrixRows rows;
        Vec4 tint;
        float firstBone = -1;
        float roomLight = 0;
    };

    /// One section of one copy of a mesh.
    struct Item {
        const MeshRef* mesh = nullptr;
        const Material* material = nullptr;
        MeshSection indices;
        bool skinned = false;
        bool mirrored = false;
        bool locallyLit = false;
        bool isAtEye = false;  ///< In the hands of whom the view belongs to.
        float distance = 0;
        Instance instance;
    };

    RenderQueue(const View& view, const QualityLevel& quality, std::span<Visual* const> visuals, ViewHistory& history);

    /// What stands on the ground casts shorter shadows than what may fly.
    Reach Cull(const Bounds& bounds, int layer, Shadows shadows = Shadows::Off, float drawDistance = Infinity,
               bool isGrounded = false) const;
    /// The draw distance that shows a thing from as far as that at every quality level, and in the fullest frame.
    float KeptDistance(float drawDistance) const;
    void AddMesh(const Reach& reach, const MeshDraw& draw);

    /// Takes a hold of its own on every mesh, material and texture that has been added.
    void OutliveVisuals();

    /// The detail distance of what has a skin. When a crowd would break the triangle budget, far figures count as even
    /// farther away, and near ones hardly.
    float FigureDistance(float distance) const;
    static constexpr float CrowdedReach = 90;  ///< m; most count as no farther away than this for it
    /// m at which a distant form strays by as much as a texel of the cascade: no caster needs more detail.
    float ShadowDetailDistance(int cascade) const;
    /// How much of a room's lamplight falls on what is there, 0..1. It fades in doorways.
    float RoomLightAt(Vec3 place) const;
    /// How bright a sprite is that takes the scene's light, and faces `normal`.
    Vec3 SpriteLight(Vec3 normal) const;
    /// The same for a drop at `place`, which glints from all sides in the light of lamps.
    Vec3 DropLight(Vec3 normal, Vec3 place) const;
    /// The same for dust of that colour, which must look like the ground that it rises from.
    Vec3 DustLight(Color dust) const;
    bool HasShadows() const { return lighting.shadowStrength > 0; }

    const View view;
    const Lighting lighting;  ///< With the grading's exposure and thermal view applied.
    const ShadowCascades cascades;
    OcclusionMap occlusion;
    const Terrain* ground = nullptr;  ///< None in an orthographic view, which shows it as it is.

    std::vector<Item> seen;
    std::array<std::vector<Item>, 2> casters;
    std::vector<MatrixRows> bones;  ///< Of every skinned mesh, one pose after another.
    std::vector<SpriteQuad> sprites;
    Fades fades;  ///< The camera's, while this gathers.

private:
    /// How much faster detail drops with distance, to stay within the triangle budget.
    struct Saving {
        float nearFigures = 1;
        float farFigures = 1;
        float blocksFrom = Infinity;  ///< m; from here figures take even the form that is made for a few pixels
        float scenery = 1;
        float all = 1;  ///< Also what is near, which then strays by a pixel or so.
    };

    void Gather(std::span<Visual* const> visuals);
    void GatherWithin(const QualityLevel& quality, std::span<Visual* const> visuals, ViewHistory& history);
    void StretchDetail(float bias);
    float SceneryDistance(float ownDistance) const;
    bool IsHeld(const Bounds& bounds) const;
    float ShadowLength(Vec3 halfSize, bool isGrounded) const;
    int CountTriangles() const;
    bool ShowsAny(const MeshDraw& draw) const;

    Frustum frustum;
    Saving saving;
    float detailScale = 1;
    float leastDetailBias = 1;
    float nearestFigure;
    float shadowRange;
    std::vector<std::shared_ptr<const void>> held;
};

}  // namespace Engine
