/*
 * Fills in the smaller levels of a texture whose level 0 already holds its picture. One way
 * averages an image on the CPU and uploads each result, and the other has the GPU draw each level
 * from the one above it. Both walk down from the largest size with the same halving rule, so every
 * level is made from its direct predecessor and the order cannot change. The levels need storage
 * beforehand, because neither way allocates any.
 */
#include "engine/render/gpu/mipmaps.h"

#include <algorithm>
#include <bit>
#include <cstdint>

#include "engine/render/gpu/device.h"

namespace Engine::Gpu {
namespace {

// Rounds down but never below 1, as OpenGL sizes its levels: 5x1 becomes 2x1, then 1x1.
glm::ivec2 Halved(glm::ivec2 size) {
    return glm::max(size / 2, 1);
}

/// The average of each four pixels, two channels at a time. An odd last row or column is left out.
Image Halved(const Image& image) {
    // Each kept byte has an empty byte above it, so a sum of four, at most 1020 plus the rounding,
    // cannot spill into its neighbour.
    constexpr std::uint32_t EverySecondByte = 0x00FF00FF;
    // Adding 2 to both sums rounds the division by four to the nearest value: 1+1+1+0 gives 5 >> 2
    // = 1, not 0.
    constexpr std::uint32_t Half = 0x00020002;
    const glm::ivec2 size = Halved(glm::ivec2(image.width, image.height));
    // In an image one pixel wide or high the step is 0, so the same pixel counts twice and nothing
    // outside the image is read.
    const int right = image.width > 1 ? 1 : 0;
    const int below = image.height > 1 ? image.width : 0;
    Image half(size.x, size.y);
    for (int y = 0; y < size.y; ++y) {
        const Color32* source = image.pixels.data() + static_cast<std::size_t>(2 * y) * image.width;
        Color32* target = half.pixels.data() + static_cast<std::size_t>(y) * size.x;
        for (int x = 0; x < size.x; ++x, source += 2) {
            std::uint32_t even = Half;
            std::uint32_t odd = Half;
            for (const int corner : {0, right, below, below + right}) {
                const auto pixel = std::bit_cast<std::uint32_t>(source[corner]);
                even += pixel & EverySecondByte;
                odd += pixel >> 8 & EverySecondByte;
            }
            // The shift pushes the upper sum's two lowest bits into the empty byte below it, and
            // the mask clears them.
            target[x] = std::bit_cast<Color32>((even >> 2 & EverySecondByte) | (odd >> 2 & EverySecondByte) << 8);
        }
    }
    return half;
}

}  // namespace

int MipmapLevels(glm::ivec2 size) {
    // A size of 5x3 gives bit_width(5) = 3 levels: 5x3, 2x1 and 1x1.
    return std::bit_width(static_cast<unsigned>(std::max(size.x, size.y)));
}

void UploadMipmaps(const Image& image) {
    const int levels = MipmapLevels({image.width, image.height});
    Image smaller;
    for (int level = 1; level < levels; ++level) {
        smaller = Halved(level == 1 ? image : smaller);
        glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, smaller.width, smaller.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        smaller.pixels.data());
    }
}

void DrawMipmaps(Device& device, const TextureObject& texture, glm::ivec2 size) {
    const int levels = MipmapLevels(size);
    Program& program = device.Use("composite.vert", "composite.frag");
    program.Set("window", Vec4(0.5f));
    program.Set("view", Vec4(0, 0, 1, 0));
    // The triangle must replace every pixel of a level, so no test may reject its fragments and no
    // blending may mix them.
    for (const GLenum capability : {GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST, GL_BLEND}) {
        glDisable(capability);
    }
    const Framebuffer framebuffer;
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture.Name());
    for (int level = 1; level < levels; ++level) {
        size = Halved(size);
        // Limits sampling to the level above, because reading the level that is being drawn would
        // be a feedback loop with undefined results.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, level - 1);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, level - 1);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.Name(), level);
        glViewport(0, 0, size.x, size.y);
        device.DrawScreenTriangle();
    }
    // Opens the whole chain to sampling again; `levels` still comes from the full size, although
    // `size` has shrunk by now.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, 0);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, levels - 1);
}

}  // namespace Engine::Gpu
