#pragma once

#include <optional>

#include "engine/core/math.h"
#include "engine/render/gpu/objects.h"
#include "engine/render/gpu/painting.h"

namespace Engine::Gpu {

struct TargetFormat {
    glm::ivec2 size{1, 1};  ///< pixels
    int samples = 1;        ///< limited to what the device supports
    bool hdr = false;       ///< keeps colours above white, where the device can

    bool operator==(const TargetFormat&) const = default;
};

/// A colour texture with a depth buffer to draw a view into.
class RenderTarget {
public:
    explicit RenderTarget(const TargetFormat& format, bool hasDepth = true);
    /// Adds depth to a target that was made without.
    void AddDepth();
    bool HasDepth() const { return hasDepth; }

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
    bool hasDepth = false;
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

/// The shadow map and the target that a view is drawn into. For a large picture, allocating their memory takes a
/// software driver longer than a frame lasts.
class ViewBuffers {
public:
    /// Drops the buffers that have another size or format.
    void Fit(int newShadowSize, const TargetFormat& newFormat);
    /// Makes the missing buffers, one after the other, until the deadline. Returns true once both are there.
    bool Make(Deadline deadline);

    std::optional<ShadowMap> shadowMap;
    std::optional<RenderTarget> target;

private:
    int shadowSize = 0;
    TargetFormat format;
};

}  // namespace Engine::Gpu
