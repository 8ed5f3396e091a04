#include "engine/render/passes/mesh_pass.h"

#include <algorithm>
#include <tuple>

#include "engine/render/material.h"
#include "engine/render/passes/frame_uniforms.h"
#include "engine/render/passes/material_binding.h"

namespace Engine {
namespace {

using Item = RenderQueue::Item;
using Instance = RenderQueue::Instance;

/// Items that differ only in their instance: one draw call.
struct Batch {
    const Item* first = nullptr;
    std::size_t firstInstance = 0;
    std::size_t count = 0;
    bool shadowed = false;
    bool locallyLit = false;
};

struct Batches {
    std::vector<Batch> list;
    std::vector<Instance> instances;
};

struct InstanceBuffer : Gpu::Buffer {};
struct BoneTexture : Gpu::TextureObject {};

auto BatchKey(const Item* item) {
    return std::tuple(item->material, item->mesh->get(), item->indices.firstIndex, item->indices.indexCount,
                      item->skinned, item->mirrored);
}

/// Joins neighbours in `items`, and leaves out what is switched off.
Batches Join(const std::vector<const Item*>& items) {
    Batches batches;
    batches.instances.reserve(items.size());
    for (const Item* item : items) {
        if (batches.list.empty() || BatchKey(batches.list.back().first) != BatchKey(item)) {
            batches.list.push_back({item, batches.instances.size()});
        }
        Batch& batch = batches.list.back();
        ++batch.count;
        batch.shadowed |= item->shadowed;
        batch.locallyLit |= item->locallyLit;
        batches.instances.push_back(item->instance);
    }
    std::erase_if(batches.list, [](const Batch& batch) { return !batch.first->material->IsVisible(); });
    return batches;
}

std::vector<const Item*> Select(const std::vector<Item>& items, bool translucent) {
    std::vector<const Item*> selected;
    for (const Item& item : items) {
        if (item.material->IsTranslucent() == translucent) {
            selected.push_back(&item);
        }
    }
    return selected;
}

/// The ground comes last: everything stands on it and hides some of it, and it is the dearest to shade.
Batches JoinNearestFirst(const std::vector<Item>& all) {
    std::vector<const Item*> items = Select(all, false);
    std::ranges::sort(items, {}, [](const Item* item) { return std::tuple(BatchKey(item), item->distance, item); });
    Batches batches = Join(items);
    std::ranges::sort(batches.list, {}, [](const Batch& batch) {
        return std::tuple(batch.first->material->shading == Shading::Terrain, batch.first->distance, batch.first);
    });
    return batches;
}

/// `bind(batch, features)` chooses the program, sets the material and answers the program.
template <class Bind>
void Draw(Gpu::Device& device, const Batches& batches, Bind bind) {
    if (batches.list.empty()) {
        return;
    }
    InstanceBuffer& instances = device.Kept<InstanceBuffer>();
    instances.Upload(GL_ARRAY_BUFFER, batches.instances);
    for (const Batch& batch : batches.list) {
        const Item& item = *batch.first;
        Gpu::MeshBuffers& buffers = device.Buffers(*item.mesh);
        const bool skinned = item.skinned && !(*item.mesh)->skin.empty();
        Gpu::Program& program = bind(batch, !skinned ? "" : buffers.usesFourBones ? "SKINNED FOUR_BONES " : "SKINNED ");
        if (skinned) {
            program.Set("boneMap", TextureUnit::Bones);
        }
        const std::size_t start = batch.firstInstance * sizeof(Instance);
        buffers.array.Attach(instances, sizeof(Instance),
                             {{6, 4, GL_FLOAT, start},
                              {7, 4, GL_FLOAT, start + sizeof(Vec4)},
                              {8, 4, GL_FLOAT, start + 2 * sizeof(Vec4)},
                              {9, 4, GL_FLOAT, start + offsetof(Instance, tint)},
                              {10, 1, GL_FLOAT, start + offsetof(Instance, firstBone)}},
                             1);
        Gpu::SetEnabled(GL_CULL_FACE, !item.material->twoSided);
        glFrontFace(item.mirrored ? GL_CCW : GL_CW);
        glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(item.indices.indexCount), GL_UNSIGNED_INT,
                                reinterpret_cast<const void*>(item.indices.firstIndex * sizeof(std::uint32_t)),
                                static_cast<GLsizei>(batch.count));
        device.CountDraw(item.indices.indexCount / 3 * batch.count);
    }
}

void DrawShaded(Gpu::Device& device, const RenderQueue& queue, const Batches& batches, const MeshPassOptions& options) {
    Draw(device, batches, [&](const Batch& batch, std::string features) -> Gpu::Program& {
        const Material& material = *batch.first->material;
        if (material.shading != Shading::Unlit) {
            // Each feature is another program to build, so only the ground, which fills the screen, gets one for afar.
            if (material.shading == Shading::Terrain ? batch.shadowed : queue.HasShadows()) {
                features += options.softShadows ? "SHADOWS SOFT_SHADOWS " : "SHADOWS ";
            }
            features += batch.locallyLit ? "LOCAL_LIGHTS " : "";
        }
        const SurfaceContext context{queue.lighting.grading.thermal, options.seconds, batch.first->skinned};
        return BindSurface(device, material, std::move(features), context);
    });
}

}  // namespace

void UploadBones(Gpu::Device& device, const RenderQueue& queue) {
    constexpr std::size_t BonesPerRow = 256;  // as in surface.vert
    if (queue.bones.empty()) {
        return;
    }
    const std::size_t rows = (queue.bones.size() - 1) / BonesPerRow + 1;
    std::vector<MatrixRows> padded = queue.bones;
    padded.resize(rows * BonesPerRow);
    glActiveTexture(GL_TEXTURE0 + TextureUnit::Bones);
    glBindTexture(GL_TEXTURE_2D, device.Kept<BoneTexture>().Name());
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, BonesPerRow * std::tuple_size_v<MatrixRows>, static_cast<GLsizei>(rows),
                 0, GL_RGBA, GL_FLOAT, padded.data());
    Gpu::SetSampling(GL_NEAREST, GL_NEAREST, GL_CLAMP_TO_EDGE);
    glActiveTexture(GL_TEXTURE0);
}

void DrawCasters(Gpu::Device& device, const RenderQueue& queue, int cascade) {
    const Mat4 projection = queue.cascades.Projection(cascade);
    Draw(device, JoinNearestFirst(queue.casters[cascade]),
         [&](const Batch& batch, std::string features) -> Gpu::Program& {
             Gpu::Program& program = BindCaster(device, *batch.first->material, std::move(features));
             program.Set("casterProjection", projection);
             return program;
         });
}

void DrawSolidMeshes(Gpu::Device& device, const RenderQueue& queue, const MeshPassOptions& options) {
    DrawShaded(device, queue, JoinNearestFirst(queue.seen), options);
}

void RehearseLighting(Gpu::Device& device, const RenderQueue& queue, const MeshPassOptions& options) {
    const auto drawLit = [&](Batches batches) {
        for (Batch& batch : batches.list) {
            batch.locallyLit = true;
        }
        DrawShaded(device, queue, batches, options);
    };
    drawLit(JoinNearestFirst(queue.seen));
    glDepthMask(GL_FALSE);
    Gpu::BlendPremultiplied();
    drawLit(Join(Select(queue.seen, true)));
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
}

void DrawTranslucentMeshes(Gpu::Device& device, const RenderQueue& queue, const MeshPassOptions& options) {
    std::vector<const Item*> items = Select(queue.seen, true);
    std::ranges::sort(items, {}, [](const Item* item) { return std::pair(-item->distance, item); });
    DrawShaded(device, queue, Join(items), options);
}

}  // namespace Engine
