#include "content/maps/kit/plants.h"

#include "content/maps/kit/bark.h"
#include "content/maps/kit/foliage.h"
#include "content/maps/kit/scenery.h"
#include "content/maps/kit/stone.h"
#include "engine/mesh/primitives.h"
#include "engine/render/material.h"
#include "engine/scene/entity.h"

namespace Content::Maps {
namespace {

/// The material of everything but leaves. Only plants and rocks that are large enough to be solid have a texture.
const MaterialRef& SolidMaterial(const Species& species) {
    static const MaterialRef stalk = Material("Stalks").SetFloat(MaterialProperty::Sway, 0.12f).Share();
    const bool isLarge = !species.solids.empty();
    if (species.isRock) {
        return isLarge ? StoneMaterial() : SceneryMaterial();
    }
    return isLarge ? BarkMaterial() : stalk;
}

}  // namespace

const Species& MarkerPost() {
    static const Species species{.name = "Marker posts",
                                 .mesh = Standing({0.14f, 0.9f, 0.14f}, Paints::Chalk.Shaded(0.88f))
                                             .Add(Standing({0.15f, 0.17f, 0.15f}, Paints::Iron).Move({0, 0.66f, 0}))
                                             .Rotate({4, 0, 0})
                                             .Move({0, -0.05f, 0})
                                             .ToSharedMesh(),
                                 .drawDistance = 80,
                                 .shadows = Shadows::Off};
    return species;
}

InstancedRenderer& AddGrowth(Entity& parent, const Species& species, const CopyClusters& copies) {
    const auto add = [&](const MeshRef& mesh, const std::vector<DistantMesh>& distant) -> InstancedRenderer& {
        auto& renderer =
            parent.AddChild(species.name).Add<InstancedRenderer>(mesh, std::vector{SolidMaterial(species)});
        renderer.distantMeshes = distant;
        // From the first distant mesh on, one mesh casts all shadows, to save draw calls.
        renderer.casterMeshes.assign(distant.begin(), distant.begin() + (distant.empty() ? 0 : 1));
        renderer.drawDistance = species.drawDistance;
        renderer.standsOnGround = true;
        renderer.ShareCopies(copies);
        return renderer;
    };
    InstancedRenderer& seen = add(species.mesh, species.distantMeshes);
    seen.SetMaterial(LeafMaterial(), 1);
    seen.shadows = species.casters.near ? Shadows::Off : species.shadows;
    // Species that are drawn beyond this distance are large enough to hide somebody.
    constexpr float Kept = 120;  // m
    seen.hidesFiguresWithin = species.drawDistance >= Kept ? Kept : 0;
    if (species.casters.near) {
        InstancedRenderer& caster = add(species.casters.near, species.casters.distant);
        caster.SetMaterial(ShadeMaterial(), 1);
        caster.shadows = Shadows::Only;
    }
    return seen;
}

}  // namespace Content::Maps
