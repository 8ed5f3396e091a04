/*
 * Covers the ground around the camera with tufts, kept as one mesh for each square patch. Each
 * call of Submit drops the patches that the camera has left, grows those that newly show, and
 * draws only the first part of each mesh, a smaller part the farther it is. Growing scatters
 * random spots over the patch and keeps some of them, according to the ground's layers and slope.
 * Patches outlive the frame and depend on the density they were grown with.
 */
#include "engine/mesh/noise.h"
#include "engine/render/material.h"
#include "engine/render/terrain_parts.h"

namespace Engine {
namespace {

constexpr float PatchSize = 12;  ///< m
constexpr int FansPerTuft = 4;   ///< A fan is a triangle of many blades, which grass.frag cuts out of it.
constexpr int IndicesPerTuft = 3 * FansPerTuft;

/// The fraction of the tufts that show at a distance. Those that have almost sunk into the ground do not count. Mirrors
/// grass.vert.
float GrassShare(float distance, float grassDistance) {
    constexpr float Sunk = 0.0125f;  // At this share, blades are less than a pixel high.
    // Stays at 1 up to a fifth of the grass distance and reaches 0 at its end. Halfway, nearness
    // is 0.625, which gives a share of about 0.38.
    const float nearness = Clamp01(1.25f - 1.25f * distance / grassDistance);
    return std::max(nearness * nearness - Sunk, 0.0f);
}

}  // namespace

// Keeps a reference to the data, which must therefore outlive this object.
TerrainGrass::TerrainGrass(const TerrainData& data)
    : data(data), colors(data), material(std::make_shared<Material>("Grass", Shading::Grass)) {
    material->SetTwoSided();
}

void TerrainGrass::Submit(const TerrainPlacement& placement, float distance, float density) {
    const View& view = placement.queue.view;
    // This also keeps GrassShare from dividing by zero.
    if (view.IsOrthographic() || distance <= 0 || density <= 0) {
        return;
    }
    // The number of tufts in a mesh follows from the density, so a change makes all patches stale.
    if (std::exchange(grownDensity, density) != density) {
        patches.clear();
    }
    material->SetFloat(MaterialProperty::GrassDistance, distance);
    // Only the translation is taken off, so the terrain must be neither turned nor scaled.
    const Vec3 eye = view.position - Vec3(placement.matrix[3]);
    const Vec3 extent = data.heights->LocalBounds().max;
    // With the eye at 100 m and a distance of 30 m, cells 5 to 10 are visited. Beyond the
    // terrain's edge, first exceeds last and the loops do nothing.
    const glm::ivec2 first = glm::max((Vec2(eye.x, eye.z) - distance) / PatchSize, 0.0f);
    const glm::ivec2 last = glm::floor(glm::min(Vec2(eye.x, eye.z) + distance, Vec2(extent.x, extent.z)) / PatchSize);
    // The margin of one cell keeps a camera that hovers at a border from regrowing the same
    // patches again and again.
    std::erase_if(patches, [&](const auto& patch) {
        const auto [x, z] = patch.first;
        return x < first.x - 1 || x > last.x + 1 || z < first.y - 1 || z > last.y + 1;
    });
    for (int z = first.y; z <= last.y; ++z) {
        for (int x = first.x; x <= last.x; ++x) {
            Patch& patch = patches[{x, z}];
            if (!patch.mesh) {
                const Vec2 middle = (Vec2(x, z) + 0.5f) * PatchSize;
                const Vec3 ground(middle.x, data.heights->HeightAt(middle.x, middle.y), middle.y);
                // The true bounds are known only after growing, so a rough box around the middle
                // decides first. If it is culled, the entry stays without a mesh and is tried
                // again next time.
                if (const Vec3 halfSize(PatchSize * 0.6f); !placement.Cull({ground - halfSize, ground + halfSize})) {
                    continue;
                }
                patch = Grow({x, z});
            }
            const Reach reach = placement.Cull(patch.bounds);
            // Spots may have been rejected, so the count comes from the mesh, not from the
            // density.
            const std::size_t grown = patch.mesh->indices.size() / IndicesPerTuft;
            const float tufts = GrassShare(reach.distance, distance) * static_cast<float>(grown);
            const MaterialRef shared = material;
            MeshDraw draw = placement.Draw(patch.mesh, {&shared, 1});
            // Cuts between whole tufts: 37.8 becomes 38 tufts, or 456 indices.
            draw.indexLimit = static_cast<std::uint32_t>(std::ceil(tufts)) * IndicesPerTuft;
            placement.queue.AddMesh(reach, draw);
        }
    }
}

/// Tufts come in random order, so that any first part of the mesh is an evenly thinner patch.
TerrainGrass::Patch TerrainGrass::Grow(glm::ivec2 cell) const {
    constexpr float ClumpSize = 3.5f;  // m
    constexpr float MostInClump = 2;   // times the mean
    constexpr float SteepestNormal = 0.75f;
    const HeightGrid& grid = *data.heights;
    // No spot can want more than this, so it serves as the ceiling for the random rejection below.
    const float densest = std::ranges::max(data.layers, {}, &TerrainLayer::grass).grass * MostInClump;
    const int tries = RoundToInt(densest * grownDensity * PatchSize * PatchSize);
    // Seeded by the cell alone, so that a patch that was dropped grows back the same.
    Random random(static_cast<std::uint64_t>(cell.x) << 32 | static_cast<std::uint32_t>(cell.y));
    const auto mesh = std::make_shared<MeshData>();
    for (int attempt = 0; attempt < tries; ++attempt) {
        const Vec2 spot = (Vec2(cell) + Vec2{random.Float(), random.Float()}) * PatchSize;
        const Vec3 root(spot.x, grid.HeightAt(spot.x, spot.y), spot.y);
        const Vec2 uv = grid.UvAt(root);
        const Vec4 weights = colors.WeightsAt(uv);
        const float clump = MostInClump * SmoothStep(-0.45f, 0.45f, Noise(spot / ClumpSize));
        float chance = random.Float() * densest;
        // Patches at the far edges can reach past the ground. The slope limit is about 41 degrees.
        if (uv.x > 1 || uv.y > 1 || grid.NormalAt(spot.x, spot.y).y < SteepestNormal) {
            continue;
        }
        for (int layer = 0; layer < weights.length(); ++layer) {
            const TerrainLayer& kind = data.layers[layer];
            // Each layer takes its share of the range up to `densest`. If chance is 2 and two
            // layers want 1.5 and 1, it falls to 0.5, then to -0.5, and the second layer gets the
            // tuft. What no layer claims stays bare.
            chance -= weights[layer] * kind.grass * (kind.hasEars ? 1 : clump);  // Corn is sown evenly.
            if (chance < 0) {
                AddTuft(*mesh, root, kind, data.Patterns().means[layer],
                        static_cast<float>(attempt) / static_cast<float>(tries), random);
                break;
            }
        }
    }
    // Even without tufts the mesh is not null, so Submit does not grow a bare patch anew each
    // time.
    return {mesh, mesh->ComputeBounds()};
}

void TerrainGrass::AddTuft(MeshData& mesh, Vec3 root, const TerrainLayer& layer, Color ground, float rank,
                           Random& random) const {
    constexpr float RootShade = 0.72f;
    constexpr float Depth = 0.4f;  ///< How far the fan's lower tip is below the ground, as a fraction of its height.
    // Each fan begins at another blade, so that hardly two are alike. Those from FirstEar on have an ear: see
    // grass.frag.
    constexpr int BladesPerFan = 10;
    constexpr int FirstEar = 128;
    const Vec3 normal = data.heights->NormalAt(root.x, root.z);
    const Color tint = colors.TintAt(data.heights->UvAt(root)).Shaded(2);
    const Color32 rootColor = Color32::From((ground * tint).Shaded(RootShade));
    const float size = random.Float(0.6f, 1.25f) * layer.grassHeight;
    for (int fan = 0; fan < FansPerTuft; ++fan) {
        const Vec2 lean = random.InsideCircle();
        // The same vector moves the foot and tilts the fan, so the fans of a tuft spread away from
        // its root.
        const Vec3 outward(lean.x, 0, lean.y);
        const float height = size * random.Float(0.8f, 1.1f);
        const Vec3 side = Normalized(Flat(random.Direction())) * (0.3f * height);
        const Vec3 foot = root + outward * (0.6f * size) - Axis::Up * (Depth * height);
        // The foot's depth is added back: a fan 0.5 m high starts 0.2 m below the root and ends
        // 0.5 m above it.
        const Vec3 top = foot + (Axis::Up * (1 + Depth) + outward * 0.35f) * height;
        Color32 tipColor = Color32::From(Lerp(ground, layer.grassTips, random.Float(0.4f, 1)) * tint);
        const int blade = random.Int(0, FirstEar - BladesPerFan) + (layer.hasEars ? FirstEar : 0);
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        mesh.vertices.push_back({foot, normal, {0, rank}, rootColor});
        for (const int end : {0, 1}) {
            // Alpha carries a blade number instead of opacity. The two upper corners lie
            // BladesPerFan apart, such as 40 and 50, or 168 and 178 with ears.
            tipColor.a = static_cast<std::uint8_t>(blade + end * BladesPerFan);
            mesh.vertices.push_back(
                {top + side * (end == 0 ? -1.0f : 1.0f), normal, {height * (1 + Depth), rank}, tipColor});
        }
        // Submit relies on exactly one triangle per fan when it converts tufts to indices.
        mesh.indices.Append({first, first + 1, first + 2});
    }
}

}  // namespace Engine
