#include "content/models/deferred_mesh.h"

#include "engine/core/cache.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/render_queue.h"
#include "engine/scene/entity.h"

namespace Content {
namespace {

struct DetailLevel {
    float from;       ///< m
    float tolerance;  ///< m; less than a pixel there
    bool isSmooth;    ///< without creases, which halves the number of vertices
};

/// If the last tolerance were any coarser, heads and forearms would shrivel.
constexpr std::array<DetailLevel, 4> DetailLevels{
    {{4, 0.006f, false}, {8, 0.012f, false}, {15, 0.02f, true}, {18, 0.027f, true}}};

/// Simplifying makes a rounded shape thinner, by about this fraction of the tolerance. Smooth forms are inflated by as
/// much.
constexpr float Shrinkage = 0.3f;

/// Distances in m for MeshRenderer::casterMeshes. The sharp shadows of close-ups count as nearer than NearCasterRange,
/// so that the detailed forms cast them. Those of matches all count as farther.
constexpr float NearCasterRange = 8;
constexpr float FarCasterRange = 45;

/// In a crowd, near figures may be drawn as if they were up to CrowdedReach away. Specks start farther out, so that no
/// near figure becomes one.
constexpr float SpeckRange = RenderQueue::CrowdedReach + 10;  // m

MeshForms BuildForms(Shape shape, const DetailPlan& plan) {
    const auto finish = [&](const Shape& form) {
        return std::make_shared<const MeshData>(plan.toMesh ? plan.toMesh(form) : form.ToMesh());
    };
    MeshForms forms{finish(shape)};
    const MeshRef speck = plan.speck ? finish(plan.speck(shape)) : nullptr;
    const auto levels = std::span(DetailLevels).first(plan.distantForms);
    Shape edged;
    for (const DetailLevel& level : levels) {
        if (level.isSmooth && plan.caster && forms.casters.empty()) {
            forms.casters = {{finish(plan.caster(shape)), NearCasterRange}, {speck, FarCasterRange}};
        }
        if (level.isSmooth && plan.takeEdged) {
            edged.Add(plan.takeEdged(shape));
        }
        shape.Simplify(level.tolerance);
        if (level.isSmooth) {
            shape.Smooth(180).Inflate(Shrinkage * level.tolerance);
        }
        // Keeps only the last of the smooth levels of detail, because each further level would cost a crowd one more
        // draw call.
        if (!level.isSmooth || &level == &levels.back()) {
            forms.distant.push_back({finish(Shape(shape).Add(edged)), level.from});
        }
    }
    if (speck) {
        forms.distant.push_back({speck, SpeckRange});
    }
    return forms;
}

}  // namespace

std::shared_ptr<const MeshForms> SharedForms(const std::string& key, const DetailPlan& plan,
                                             const std::function<Shape()>& build) {
    return Cached<MeshForms>(key, [&] { return BuildForms(build(), plan); });
}

void DeferMesh(MeshRenderer& renderer, std::string key, const DetailPlan& plan, std::function<Shape()> build) {
    renderer.supplyMeshes = [key = std::move(key), plan, build = std::move(build)] {
        return *SharedForms(key, plan, build);
    };
}

void KeepDetail(const Entity& model) {
    // Simpler forms take over at distances this many times larger. That is enough even at a low quality, and in a scene
    // that exceeds its triangle budget.
    constexpr float Reach = 8;
    for (const Ref<MeshRenderer>& renderer : model.GetAllInChildren<MeshRenderer>(Inactive::Include)) {
        if (!renderer->supplyMeshes) {
            continue;
        }
        renderer->supplyMeshes = [supply = std::move(renderer->supplyMeshes)] {
            MeshForms forms = supply();
            for (DistantMesh& distant : forms.distant) {
                distant.from *= Reach;
            }
            forms.casters.clear();
            return forms;
        };
    }
}

}  // namespace Content
