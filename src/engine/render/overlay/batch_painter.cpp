/*
 * Uploads the vertices as they are, together with an index list that holds the calls from
 * `GroupIntoCalls` one after the other. It then draws each call from its own stretch of that list,
 * with the texture and plane of the call's batch.
 */
#include "engine/render/overlay/batch_painter.h"

#include "engine/render/gpu/device.h"
#include "engine/render/overlay/overlay_calls.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

struct OverlayBuffers {
    OverlayBuffers() {
        // Attribute 0 also carries `fromCentre`, and attribute 1 also `sampling` and `softness`,
        // so these members must stay next to each other in `OverlayVertex`.
        array.Attach(vertices, sizeof(OverlayVertex),
                     {{0, 4, GL_FLOAT, offsetof(OverlayVertex, position)},
                      {1, 4, GL_FLOAT, offsetof(OverlayVertex, uv)},
                      {2, 4, GL_FLOAT, offsetof(OverlayVertex, shape)},
                      {3, 4, GL_FLOAT, offsetof(OverlayVertex, clip)},
                      {4, 1, GL_FLOAT, offsetof(OverlayVertex, clipRadius)},
                      {5, 4, GL_UNSIGNED_BYTE, offsetof(OverlayVertex, color)},
                      {6, 4, GL_UNSIGNED_BYTE, offsetof(OverlayVertex, borderColor)}});
    }

    Gpu::VertexArray array;
    Gpu::Buffer vertices;
    Gpu::Buffer indices;
};

}  // namespace

void PaintBatches(Gpu::Device& device, std::span<const OverlayVertex> vertices, std::span<const OverlayBatch> batches,
                  const Texture& atlas, OverlayPlace place) {
    // A software driver looks up a texture even for a pixel that does not need it. For a shape as large as this, it is
    // faster to make one more draw call without a texture.
    constexpr float LargeArea = 5'000;  // pixels
    // Leaves before any GL state is touched.
    if (vertices.empty()) {
        return;
    }
    OverlayBuffers& buffers = device.Kept<OverlayBuffers>();
    if (place == OverlayPlace::ThroughWalls) {
        glDepthFunc(GL_ALWAYS);
    }
    // The index buffer binding belongs to the vertex array, so this must be bound before the
    // indices are uploaded.
    buffers.array.Bind();
    buffers.vertices.Upload(GL_ARRAY_BUFFER, vertices);
    // Elsewhere the limit is infinite, so that plain triangles may join textured calls and save
    // draws.
    const bool partsPlain = device.IsSoftware() && place == OverlayPlace::Screen;
    const std::vector<OverlayCall> calls = GroupIntoCalls(vertices, batches, partsPlain ? LargeArea : Infinity);
    std::vector<std::uint32_t> indices;
    indices.reserve(vertices.size());
    for (const OverlayCall& call : calls) {
        indices.insert(indices.end(), call.vertices.begin(), call.vertices.end());
    }
    buffers.indices.Upload(GL_ELEMENT_ARRAY_BUFFER, indices);
    std::size_t first = 0;
    for (const OverlayCall& call : calls) {
        // A call can be plain by chance, without large shapes being parted. It then uses the
        // common program.
        const bool isPlain = call.isPlain && partsPlain;
        if (!isPlain) {
            device.BindPicture(call.batch->texture ? *call.batch->texture : atlas, 0);
        }
        Gpu::Program& program = device.Use("interface.vert", "interface.frag", isPlain ? "PLAIN" : "");
        program.Set("uToClipSpace", call.batch->toClipSpace);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(call.vertices.size()), GL_UNSIGNED_INT,
                       Gpu::BufferOffset(first * sizeof(std::uint32_t)));
        device.CountDraw(call.vertices.size() / 3);
        // After a call of 6 indices, the next one starts at byte 24.
        first += call.vertices.size();
    }
    if (place == OverlayPlace::ThroughWalls) {
        // Later draws must not inherit the disabled depth comparison.
        glDepthFunc(GL_LEQUAL);
    }
}

}  // namespace Engine
