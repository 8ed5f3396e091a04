#include "content/models/deferred_mesh.h"

#include "engine/core/cache.h"
#include "engine/render/mesh_renderer.h"

namespace Content {
namespace {

struct Forms {
    MeshRef near;
    std::vector<DistantMesh> distant;
};

Forms BuildForms(Shape shape, const DetailPlan& plan) {
    const auto finish = [&] {
        return std::make_shared<const MeshData>(plan.toMesh ? plan.toMesh(shape) : shape.ToMesh());
    };
    Forms forms{finish()};
    if (plan.distantFrom > 0) {
        shape.Simplify(plan.distantCell);
        forms.distant.push_back({finish(), plan.distantFrom});
    }
    return forms;
}

}  // namespace

void DeferMesh(MeshRenderer& renderer, std::string key, const DetailPlan& plan, std::function<Shape()> build) {
    renderer.supplyMeshes = [key = std::move(key), plan, build = std::move(build)](MeshRenderer& target) {
        const auto forms = Cached<Forms>(key, [&] { return BuildForms(build(), plan); });
        target.mesh = forms->near;
        target.distantMeshes = forms->distant;
    };
}

}  // namespace Content
