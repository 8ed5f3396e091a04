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
    float distance = 0;        ///< to its nearest point (m)
    float detailDistance = 0;  ///< `distance`, corrected for zoom and quality.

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
    int firstBone = -1;  ///< Index in RenderQueue::bones; -1 without a skin.
    bool isHandheld = false;
    float roomLight = 0;               ///< 0..1, how much of a room's lamplight falls on it
    std::uint32_t indexLimit = ~0u;    ///< Draws only this many indices of each section.
    std::uint32_t hiddenSections = 0;  ///< One bit for each.
};

struct SpriteVertex {
    Vec3 position;
    Vec2 uv;
    Vec4 color;      ///< As shown on the screen, multiplied by alpha; with alpha 0 it is additive.
    float rise = 1;  ///< Height above the ground, as a fraction of the height over which the sprite fades.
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
    /// Without the one flash that may be added.
    static constexpr std::size_t MaxLocalLights = LampSelector::Count;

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
        bool isAtEye = false;  ///< In the hands of the figure whose view this is.
        float distance = 0;
        Instance instance;
    };

    RenderQueue(const View& view, const QualityLevel& quality, std::span<Visual* const> visuals, ViewHistory& history);

    /// Things that stand on the ground (`isGrounded`) cast shorter shadows than things that may fly.
    Reach Cull(const Bounds& bounds, int layer, Shadows shadows = Shadows::Off, float drawDistance = Infinity,
               bool isGrounded = false) const;
    /// Returns the draw distance that a thing needs to be seen from `drawDistance` m away at every quality level, even
    /// in the fullest frame.
    float GuaranteedDrawDistance(float drawDistance) const;
    void AddMesh(const Reach& reach, const MeshDraw& draw);

    /// Keeps every mesh, material and texture that has been added, so that the visuals may be destroyed.
    void RetainResources();

    /// Returns the detail distance of a skinned mesh. If a crowd would break the triangle budget, far figures count as
    /// much farther away, and near ones as only a little farther.
    float FigureDistance(float distance) const;
    /// `Saving::nearFigures` and `farFigures` make figures count as farther away, but those nearer than `blocksFrom`
    /// only up to this distance (m).
    static constexpr float CrowdedReach = 90;
    /// Returns the distance, in m, at which a distant form's error is as large as a texel of the cascade. No caster
    /// needs more detail.
    float ShadowDetailDistance(int cascade) const;
    /// Returns how much of a room's lamplight falls on a place, 0..1. It fades in doorways.
    float RoomLightAt(Vec3 place) const;
    /// Returns how bright a sprite is that takes the scene's light and faces `normal`.
    Vec3 SpriteLight(Vec3 normal) const;
    /// Returns the light on a drop at `place`, which glints from all sides near lamps.
    Vec3 RaindropLight(Vec3 normal, Vec3 place) const;
    /// Returns the light on dust of this colour, which must look like the ground that it rises from.
    Vec3 DustLight(Color dust) const;
    bool HasShadows() const { return lighting.shadowStrength > 0; }

    const View view;
    const Lighting lighting;  ///< With the grading's exposure and thermal view applied.
    const ShadowCascades cascades;
    OcclusionMap occlusion;
    const Terrain* ground = nullptr;  ///< Null in an orthographic view, which shows the ground as it is.

    std::vector<Item> seen;
    std::array<std::vector<Item>, 2> casters;
    std::vector<MatrixRows> bones;  ///< The poses of all skinned meshes, one after another.
    std::vector<SpriteQuad> sprites;
    Fades fades;  ///< The camera's fades, held here while the queue gathers.

private:
    /// How much faster detail drops with distance, to stay within the triangle budget.
    struct Saving {
        float nearFigures = 1;
        float farFigures = 1;
        float blocksFrom = Infinity;  ///< m; farther figures may even take the form that is made for a few pixels
        float scenery = 1;
        float all = 1;  ///< Also for near things, whose shape is then off by a pixel or so.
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
