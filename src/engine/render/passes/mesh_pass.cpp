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

struct InstanceBuffer : Gpu::Buffer {};
struct BoneTexture : Gpu::TextureObject {};

/// All meshes share these. If each had an array of its own, a driver would lay out the often used ones differently from
/// the rest, and build every vertex shader twice.
struct MeshArrays {
    Gpu::VertexArray rigid;
    Gpu::VertexArray skinned;
};

auto BatchKey(const Item* item) {
    return std::tuple(item->material, item->mesh->get(), item->indices.firstIndex, item->indices.indexCount,
                      item->skinned, item->mirrored, item->isAtEye);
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

/// A mesh may have no skin although its renderer has bones.
bool IsSkinned(const Item& item) {
    return item.skinned && !(*item.mesh)->skin.empty();
}

/// Things held at the eye come first, and then the Opening, which clears the view past them. The ground takes longest
/// to shade, so it comes after all that hides much of it. Figures that are not near come last: they hide little, and a
/// software driver works on their many vertices while it shades the ground.
int DrawingOrder(const Item& item) {
    constexpr float Near = 12;  // m
    if (item.isAtEye || item.material->blend == Blending::Opening) {
        return item.isAtEye ? -2 : -1;
    }
    return item.material->shading == Shading::Terrain ? 1 : (item.skinned && item.distance > Near ? 2 : 0);
}

/// Makes an Opening reset the depth to that of an empty view. The scene, which is drawn later, then covers the things
/// held at the eye.
void BeginOpening() {
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glDepthFunc(GL_ALWAYS);
    glDepthRangef(1, 1);
}

void EndOpening() {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthFunc(GL_LEQUAL);
    glDepthRangef(0, 1);
}

void AttachInstances(Gpu::VertexArray& array, const Gpu::Buffer& instances, std::size_t first) {
    const std::size_t start = first * sizeof(Instance);
    array.Attach(instances, sizeof(Instance),
                 {{6, 4, GL_FLOAT, start},
                  {7, 4, GL_FLOAT, start + sizeof(Vec4)},
                  {8, 4, GL_FLOAT, start + 2 * sizeof(Vec4)},
                  {9, 4, GL_FLOAT, start + offsetof(Instance, tint)},
                  {10, 1, GL_FLOAT, start + offsetof(Instance, firstBone)},
                  {11, 1, GL_FLOAT, start + offsetof(Instance, roomLight)}},
                 1);
}

}  // namespace

void UploadBones(Gpu::Device& device, const RenderQueue& queue) {
    constexpr std::size_t BonesPerRow = 256;  // as in mesh.glsl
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

MeshPass::MeshPass(const std::vector<const Item*>& items) {
    // A picture of a whole map must be able to pause in the middle of a forest, and a software driver may take 30 ms
    // over this many.
    constexpr std::size_t MostIndicesInBatch = 60'000;
    instances.reserve(items.size());
    for (const Item* item : items) {
        if (batches.empty() || BatchKey(batches.back().first) != BatchKey(item) ||
            batches.back().count * item->indices.indexCount > MostIndicesInBatch) {
            batches.push_back({item, instances.size()});
        }
        ++batches.back().count;
        batches.back().locallyLit |= item->locallyLit;
        instances.push_back(item->instance);
    }
    std::erase_if(batches, [](const Batch& batch) { return !batch.first->material->IsVisible(); });
}

MeshPass MeshPass::NearestFirst(const std::vector<Item>& items) {
    std::vector<const Item*> solid = Select(items, false);
    std::ranges::sort(solid, {}, [](const Item* item) { return std::tuple(BatchKey(item), item->distance, item); });
    MeshPass pass(solid);
    std::ranges::sort(pass.batches, {}, [](const Batch& batch) {
        return std::tuple(DrawingOrder(*batch.first), batch.first->distance, batch.first);
    });
    return pass;
}

MeshPass MeshPass::Casters(const RenderQueue& queue, int cascade) {
    MeshPass pass = NearestFirst(queue.casters[cascade]);
    pass.casterProjection = queue.cascades.Projection(cascade);
    return pass;
}

MeshPass MeshPass::Solid(const RenderQueue& queue, float seconds) {
    MeshPass pass = NearestFirst(queue.seen);
    pass.thermal = queue.lighting.grading.thermal;
    pass.seconds = seconds;
    return pass;
}

MeshPass MeshPass::Translucent(const RenderQueue& queue, float seconds) {
    std::vector<const Item*> items = Select(queue.seen, true);
    std::ranges::sort(items, {}, [](const Item* item) { return std::pair(-item->distance, item); });
    MeshPass pass(items);
    pass.thermal = queue.lighting.grading.thermal;
    pass.seconds = seconds;
    return pass;
}

void MeshPass::WarmUpPrograms() {
    std::vector<Batch> warmUps;
    for (const Batch& batch : batches) {
        const auto isAlike = [&](const Batch& other) { return other.first->material == batch.first->material; };
        if (TakesLampsPerPixel(*batch.first->material, batch.first->skinned) &&
            std::ranges::none_of(warmUps, isAlike)) {
            warmUps.push_back({batch.first, batch.firstInstance, 1, !batch.locallyLit, true});
        }
    }
    batches.insert(batches.begin(), warmUps.begin(), warmUps.end());
}

bool MeshPass::Draw(Gpu::Device& device, Gpu::Deadline deadline) {
    if (IsDone()) {
        return true;
    }
    device.Kept<InstanceBuffer>().Upload(GL_ARRAY_BUFFER, instances);
    const Batch* previous = nullptr;
    do {
        Draw(device, batches[next], previous);
        previous = &batches[next++];
    } while (!IsDone() && !deadline.HasPassed());
    return IsDone();
}

void MeshPass::Draw(Gpu::Device& device, const Batch& batch, const Batch* previous) const {
    const Item& item = *batch.first;
    const bool skinned = IsSkinned(item);
    const bool isBound = previous && previous->first->material == item.material &&
                         IsSkinned(*previous->first) == skinned && previous->locallyLit == batch.locallyLit;
    // Neighbours mostly share their material, and looking up all that it sets takes longer than a small draw call.
    if (!isBound && casterProjection) {
        BindCaster(device, *item.material, skinned, *casterProjection);
    } else if (!isBound) {
        BindSurface(device, *item.material, {thermal, seconds, skinned, batch.locallyLit});
    }
    MeshArrays& arrays = device.Kept<MeshArrays>();
    Gpu::VertexArray& array = skinned ? arrays.skinned : arrays.rigid;
    array.Bind();
    const Gpu::MeshBuffers& buffers = device.Buffers(*item.mesh);
    buffers.AttachTo(array, skinned);
    AttachInstances(array, device.Kept<InstanceBuffer>(), batch.firstInstance);
    Gpu::SetEnabled(GL_CULL_FACE, !item.material->twoSided);
    glFrontFace(item.mirrored ? GL_CCW : GL_CW);
    const std::uint32_t indexCount = batch.isWarmUp ? 3 : item.indices.indexCount;
    const bool isOpening = item.material->blend == Blending::Opening;
    if (isOpening) {
        BeginOpening();
    }
    buffers.Draw({item.indices.firstIndex, indexCount}, batch.count);
    if (isOpening) {
        EndOpening();
    }
    device.CountDraw(indexCount / 3 * batch.count);
}

}  // namespace Engine
