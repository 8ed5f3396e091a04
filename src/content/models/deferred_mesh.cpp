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
    bool isSmooth;    ///< Without creases it takes half the vertices.
};

/// With a coarser tolerance than the last, heads and forearms would shrivel.
constexpr std::array<DetailLevel, 4> DetailLevels{
    {{4, 0.006f, false}, {8, 0.012f, false}, {15, 0.02f, true}, {18, 0.027f, true}}};

/// Merging points thins a rounded shape by about this share of the tolerance, which the coarse forms get back.
constexpr float Shrinkage = 0.3f;

/// m; see MeshRenderer::casterMeshes. Farther than the sharp shadows of a close-up, and nearer than any match's.
constexpr float NearCasterRange = 8;
constexpr float FarCasterRange = 45;

/// Beyond what a crowd makes of near figures, or they would be drawn as specks.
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
        // Of the smooth forms the last is enough: with more of them, a crowd takes a draw call for each.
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
    constexpr float Reach = 8;  // outdoes both a low quality and a scene that is over its budget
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
