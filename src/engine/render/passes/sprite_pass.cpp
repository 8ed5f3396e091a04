/*
 * Draws camera-ready quads as plain triangles from a single vertex buffer. The quads are sorted by
 * pointer, unfolded into six vertices each in that order, and uploaded once. Each run of
 * neighbours with the same texture then becomes one draw call over its part of the buffer.
 */
#include "engine/render/passes/sprite_pass.h"

#include <algorithm>

#include "engine/render/passes/frame_uniforms.h"

namespace Engine {
namespace {

// Triangles 0-1-2 and 0-2-3 share a diagonal, so the corners must go round the quad in order.
constexpr std::array QuadCorners = {0, 1, 2, 0, 2, 3};

struct SpriteBuffers {
    SpriteBuffers() {
        array.Attach(vertices, sizeof(SpriteVertex),
                     {{0, 3, GL_FLOAT, offsetof(SpriteVertex, position)},
                      {1, 2, GL_FLOAT, offsetof(SpriteVertex, uv)},
                      {2, 4, GL_FLOAT, offsetof(SpriteVertex, color)},
                      {3, 1, GL_FLOAT, offsetof(SpriteVertex, rise)}});
    }

    Gpu::VertexArray array;
    Gpu::Buffer vertices;
};

}  // namespace

void DrawSprites(Gpu::Device& device, const std::vector<SpriteQuad>& unsorted) {
    if (unsorted.empty()) {
        return;
    }
    std::vector<const SpriteQuad*> quads;
    for (const SpriteQuad& quad : unsorted) {
        quads.push_back(&quad);
    }
    // The address breaks ties: quads at equal distance keep their order in the queue and do not
    // flicker between frames.
    std::ranges::sort(quads, {}, [](const SpriteQuad* quad) { return std::pair(-quad->distance, quad); });
    std::vector<SpriteVertex> vertices;
    vertices.reserve(quads.size() * QuadCorners.size());
    for (const SpriteQuad* quad : quads) {
        for (const int corner : QuadCorners) {
            vertices.push_back(quad->corners[corner]);
        }
    }
    SpriteBuffers& buffers = device.Kept<SpriteBuffers>();
    buffers.array.Bind();
    buffers.vertices.Upload(GL_ARRAY_BUFFER, vertices);
    device.Use("sprite.vert", "sprite.frag");
    // Textures A, A, B, A take three calls, since joining the last A to the first two would break
    // the order of depth. Here B starts at vertex 12 and has 6 vertices.
    for (auto first = quads.begin(); first != quads.end();) {
        const auto end = std::find_if(first, quads.end(),
                                      [&](const SpriteQuad* quad) { return quad->texture != (*first)->texture; });
        device.Bind(*(*first)->texture, TextureUnit::Base);
        glDrawArrays(GL_TRIANGLES, static_cast<GLint>((first - quads.begin()) * QuadCorners.size()),
                     static_cast<GLsizei>((end - first) * QuadCorners.size()));
        device.CountDraw((end - first) * 2);
        first = end;
    }
}

}  // namespace Engine
