#pragma once

#include <optional>
#include <vector>

#include "engine/render/gpu/device.h"
#include "engine/render/render_queue.h"

namespace Engine {

/// Uploads all poses into one texture, so that a crowd that shares a mesh is one draw call. Call it before any pass.
void UploadBones(Gpu::Device& device, const RenderQueue& queue);

/// Draws some of a queue's items in instanced calls. The caller sets the target, depth and blending.
class MeshPass {
public:
    static MeshPass Casters(const RenderQueue& queue, int cascade);
    /// Nearest first, so that what is hidden is not shaded.
    static MeshPass Solid(const RenderQueue& queue, float seconds);
    /// Farthest first.
    static MeshPass Translucent(const RenderQueue& queue, float seconds);

    /// A driver finishes compiling a program only when the program first draws. If a surface has one program with lamps
    /// and one without, this draws a triangle with the one that is not in use, so that no muzzle flash has to wait for
    /// it.
    void WarmUpPrograms();

    /// Goes on where it stopped. True when all is drawn.
    bool Draw(Gpu::Device& device, Gpu::Deadline deadline = {});
    bool IsDone() const { return next == batches.size(); }

private:
    using Item = RenderQueue::Item;

    /// Items that differ only in their instance: one draw call.
    struct Batch {
        const Item* first = nullptr;
        std::size_t firstInstance = 0;
        std::size_t count = 0;
        bool locallyLit = false;
        bool isWarmUp = false;  ///< Draws one triangle.
    };

    /// Joins neighbours in `items`, and leaves out what is switched off.
    explicit MeshPass(const std::vector<const Item*>& items);
    static MeshPass NearestFirst(const std::vector<Item>& items);
    /// `previous` is the batch that was drawn just before, if any.
    void Draw(Gpu::Device& device, const Batch& batch, const Batch* previous) const;

    std::vector<Batch> batches;
    std::vector<RenderQueue::Instance> instances;
    std::size_t next = 0;
    std::optional<Mat4> casterProjection;  ///< Set for a shadow map.
    float thermal = 0;
    float seconds = 0;
};

}  // namespace Engine
