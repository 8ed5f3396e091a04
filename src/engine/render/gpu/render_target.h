#pragma once

#include "engine/core/math.h"
#include "engine/render/gpu/objects.h"

namespace Engine::Gpu {

struct TargetFormat {
    glm::ivec2 size{1, 1};  ///< pixels
    int samples = 1;        ///< lowered to what the device has
    bool hdr = false;       ///< keeps colours above white, where the device can

    bool operator==(const TargetFormat&) const = default;
};

/// A colour texture with a depth buffer to draw a view into.
class RenderTarget {
public:
    explicit RenderTarget(const TargetFormat& format);

    const TargetFormat& Format() const { return format; }
    GLuint FramebufferName() const { return drawn.Name(); }

    /// Makes this the target of drawing, over its whole size.
    void Bind() const;

    /// Ends drawing: resolves the samples and binds the finished picture to the active texture unit.
    void Finish() const;

private:
    TargetFormat format;
    TextureObject color;
    Renderbuffer sampledColor;
    Renderbuffer depth;
    Framebuffer drawn;
    Framebuffer resolved;
};

/// A depth texture that shaders compare against: two square cascades side by side.
class ShadowMap {
public:
    explicit ShadowMap(int cascadeSize);

    int CascadeSize() const { return cascadeSize; }
    void Bind() const;
    void SelectCascade(int cascade) const;
    void BindTexture(int unit) const;

private:
    int cascadeSize;
    TextureObject depth;
    Framebuffer framebuffer;
};

/// What a view is drawn into.
struct ViewBuffers {
    ViewBuffers(int shadowSize, const TargetFormat& format) : shadowMap(shadowSize), target(format) {}

    ShadowMap shadowMap;
    RenderTarget target;
};

}  // namespace Engine::Gpu
