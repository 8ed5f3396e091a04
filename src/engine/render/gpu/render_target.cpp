/*
 * Allocates what a view is drawn into: a colour target with optional samples and depth, and a
 * shadow map. A target is bound, drawn into and then finished, which resolves its samples and
 * leaves the colour texture bound for reading. ViewBuffers first drops what no longer fits, then
 * makes the missing parts one by one, so that slow allocations can be spread over several calls.
 */
#include "engine/render/gpu/render_target.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace Engine::Gpu {
namespace {

// OpenGL ES 3.0 can draw to half floats only with this extension. Without it, an hdr target gets 8
// bits per channel.
GLenum ColorFormat(bool hdr) {
    const std::string_view extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    return hdr && extensions.find("GL_EXT_color_buffer_float") != std::string_view::npos ? GL_RGBA16F : GL_RGBA8;
}

/// 0 stands for no multisampling.
GLsizei AvailableSamples(GLenum colorFormat, int wanted) {
    // The driver lists its sample counts from high to low, so asking for one value returns the
    // highest. If that is 4, a wish for 8 becomes 4.
    GLint most = 0;
    glGetInternalformativ(GL_RENDERBUFFER, colorFormat, GL_SAMPLES, 1, &most);
    return wanted > 1 ? std::min(wanted, most) : 0;
}

void AttachStorage(const Renderbuffer& buffer, GLenum attachment, GLenum storage, glm::ivec2 size, GLsizei samples) {
    glBindRenderbuffer(GL_RENDERBUFFER, buffer.Name());
    // With 0 samples this equals glRenderbufferStorage, so one call serves both cases.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, storage, size.x, size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer.Name());
}

}  // namespace

RenderTarget::RenderTarget(const TargetFormat& format, bool hasDepth) : format(format) {
    constexpr GLsizei BloomLevels = 5;
    constexpr int SmallestBloomedSize = 1 << BloomLevels;
    const GLenum colorFormat = ColorFormat(format.hdr);
    // glTexStorage2D rejects more levels than a size can have. A longer side of 32 allows six, so
    // five fit: 32, 16, 8, 4 and 2.
    const bool mipmapped = format.hdr && std::max(format.size.x, format.size.y) >= SmallestBloomedSize;
    glBindTexture(GL_TEXTURE_2D, color.Name());
    glTexStorage2D(GL_TEXTURE_2D, mipmapped ? BloomLevels : 1, colorFormat, format.size.x, format.size.y);
    SetSampling(mipmapped ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);

    const GLsizei samples = AvailableSamples(colorFormat, format.samples);
    // With multisampling, the texture belongs to the framebuffer that receives the resolved
    // picture; otherwise it is drawn into directly. The test uses the requested count, not the
    // available one, and Finish must use the same test to agree with it.
    glBindFramebuffer(GL_FRAMEBUFFER, format.samples > 1 ? resolved.Name() : drawn.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color.Name(), 0);
    glBindFramebuffer(GL_FRAMEBUFFER, drawn.Name());
    if (format.samples > 1) {
        AttachStorage(sampledColor, GL_COLOR_ATTACHMENT0, colorFormat, format.size, samples);
    }
    glBindTexture(GL_TEXTURE_2D, 0);
    if (hasDepth) {
        AddDepth();
    }
}

void RenderTarget::AddDepth() {
    glBindFramebuffer(GL_FRAMEBUFFER, drawn.Name());
    // Depth takes its sample count from the colour format, because a framebuffer with differing
    // counts is incomplete.
    AttachStorage(depth, GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24, format.size,
                  AvailableSamples(ColorFormat(format.hdr), format.samples));
    hasDepth = true;
}

void RenderTarget::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, drawn.Name());
    glViewport(0, 0, format.size.x, format.size.y);
}

// The target must still be bound, because the first invalidation and the blit work on the current
// framebuffer.
void RenderTarget::Finish() const {
    const glm::ivec2 size = format.size;
    // Tells a phone's GPU not to write depth and samples to main memory, because nobody reads them.
    constexpr std::array<GLenum, 1> Depth{GL_DEPTH_ATTACHMENT};
    constexpr std::array<GLenum, 1> Samples{GL_COLOR_ATTACHMENT0};
    glInvalidateFramebuffer(GL_FRAMEBUFFER, Depth.size(), Depth.data());
    if (format.samples > 1) {
        // Only the draw binding changes, so the multisampled framebuffer stays bound as the source
        // of the blit.
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved.Name());
        glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        // Has to follow the blit, which still reads the samples.
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, Samples.size(), Samples.data());
    }
    glBindTexture(GL_TEXTURE_2D, color.Name());
    if (format.hdr) {
        glGenerateMipmap(GL_TEXTURE_2D);
    }
}

ShadowMap::ShadowMap(int cascadeSize) : cascadeSize(cascadeSize) {
    glBindTexture(GL_TEXTURE_2D, depth.Name());
    // Two cascades lie side by side: a cascade size of 1024 makes a texture of 2048x1024.
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, 2 * cascadeSize, cascadeSize);
    SetSampling(GL_LINEAR, GL_LINEAR, GL_CLAMP_TO_EDGE);
    // Sampling then returns the result of a depth comparison, so shaders must read it through a
    // shadow sampler.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth.Name(), 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    glBindTexture(GL_TEXTURE_2D, 0);
}

void ShadowMap::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
}

// Bind leaves the viewport alone, so a cascade has to be selected before drawing. Cascade 1 of
// size 1024 covers columns 1024 to 2047.
void ShadowMap::SelectCascade(int cascade) const {
    glViewport(cascade * cascadeSize, 0, cascadeSize, cascadeSize);
}

void ShadowMap::BindTexture(int unit) const {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    glBindTexture(GL_TEXTURE_2D, depth.Name());
}

void ViewBuffers::Fit(int newShadowSize, const TargetFormat& newFormat) {
    const bool dropsShadowMap = shadowMap && shadowSize != newShadowSize;
    const bool dropsTarget = target && format != newFormat;
    if (dropsShadowMap || dropsTarget) {
        glFinish();  // A software driver does not free buffers into which it still draws.
    }
    if (dropsShadowMap) {
        shadowMap.reset();
    }
    if (dropsTarget) {
        target.reset();
    }
    // Nothing is allocated here; Make reads these values when it builds the missing parts.
    shadowSize = newShadowSize;
    format = newFormat;
}

// Makes at least one missing part per call before it looks at the clock, so even a passed deadline
// allows progress. Starting from nothing with such a deadline, three calls return false after
// making the shadow map, the colour and the depth, and the fourth returns true.
bool ViewBuffers::Make(Deadline deadline) {
    if (!shadowMap) {
        shadowMap.emplace(shadowSize);
        if (deadline.HasPassed()) {
            return false;
        }
    }
    if (!target) {
        // Depth is left out here so that its allocation becomes a step of its own.
        target.emplace(format, false);
        if (deadline.HasPassed()) {
            return false;
        }
    }
    if (!target->HasDepth()) {
        target->AddDepth();
        return !deadline.HasPassed();
    }
    return true;
}

}  // namespace Engine::Gpu
