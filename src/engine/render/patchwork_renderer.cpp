/*
 * Queues one static mesh up to four times, with a mask of the sections to leave out: those seen
 * without lamps, those seen by lamplight, and the casters of each shadow cascade. A test of the
 * whole mesh comes first and can spare the tests of its sections. Both passes over the sections
 * rely on world bounds that are cached together with the mesh they were measured from.
 */
#include "engine/render/patchwork_renderer.h"

#include "engine/render/material.h"
#include "engine/render/render_queue.h"
#include "engine/scene/entity.h"

namespace Engine {
namespace {

/// The sections to draw in one way: with or without lamps, or into one of the shadow cascades.
struct Selection {
    Reach reach{.distance = Infinity};
    std::uint32_t hidden = ~0U;

    void Add(std::size_t section, float distance) {
        // Each section has one bit, so `section` must be below 32. Adding sections 0 and 2 turns
        // 0xFFFFFFFF into 0xFFFFFFFA.
        hidden &= ~(1U << section);
        reach.distance = std::min(reach.distance, distance);
    }
};

}  // namespace

void PatchworkRenderer::MeasureSections() {
    divided = mesh;
    sectionBounds.assign(mesh->SectionCount(), {});
    for (std::size_t index = 0; index < sectionBounds.size(); ++index) {
        const auto [first, count] = mesh->Section(index);
        for (std::uint32_t place = first; place < first + count; ++place) {
            sectionBounds[index].Add(mesh->vertices[mesh->indices[place]].position);
        }
        // Empty bounds stay as they are, and Cull then rejects the section.
        if (!sectionBounds[index].IsEmpty()) {
            sectionBounds[index] = sectionBounds[index].Transformed(GetEntity().WorldMatrix());
        }
    }
}

void PatchworkRenderer::Submit(RenderQueue& queue) {
    const int layer = GetEntity().Layer();
    const float farthest = FarthestIn(queue);
    if (!queue.Cull(WorldBounds(), layer, shadows, farthest)) {
        return;
    }
    // The bounds include the world matrix of this moment. Another mesh renews them, but a moved
    // entity does not.
    if (divided != mesh) {
        MeasureSections();
    }
    Selection plain{.reach{.seen = true, .distance = Infinity}};
    Selection lit{.reach{.seen = true, .locallyLit = true, .distance = Infinity}};
    std::array<Selection, 2> casters;
    for (std::size_t section = 0; section < sectionBounds.size(); ++section) {
        const Reach reach = queue.Cull(sectionBounds[section], layer, shadows, farthest, true);
        if (reach.seen) {
            (reach.locallyLit ? lit : plain).Add(section, reach.distance);
        }
        for (const int cascade : {ShadowCascades::Near, ShadowCascades::Far}) {
            if (reach.cascades[cascade]) {
                // `seen` stays false here, so AddMesh adds these sections to this cascade's
                // casters alone, even if `plain` or `lit` holds them too.
                casters[cascade].reach.cascades[cascade] = true;
                casters[cascade].Add(section, reach.distance);
            }
        }
    }
    for (const Selection* selection : {&plain, &lit, &casters[0], &casters[1]}) {
        if (selection->hidden != ~0U) {
            queue.AddMesh(selection->reach, {.mesh = mesh,
                                             .nearShadowMesh = mesh,
                                             .farShadowMesh = mesh,
                                             .materials = Materials(),
                                             .matrix = GetEntity().WorldMatrix(),
                                             .tint = tint,
                                             .hiddenSections = selection->hidden});
        }
    }
}

}  // namespace Engine
