#include "engine/render/passes/view_pass.h"

#include <algorithm>
#include <optional>

#include "engine/render/material.h"
#include "engine/render/passes/frame_uniforms.h"
#include "engine/render/passes/mesh_pass.h"
#include "engine/render/passes/sprite_pass.h"
#include "engine/render/renderer.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

constexpr double ShaderTimePeriod = 3600;  ///< s; keeps the time small enough for a float

struct ViewResources {
    Gpu::Buffer frameUniforms;
    std::optional<Gpu::ShadowMap> shadowMap;
};

/// A texture that is itself a view is drawn now, before this view claims the resources that views share.
void PrepareTextures(Gpu::Device& device, const RenderQueue& queue) {
    const Material* previous = nullptr;
    for (const RenderQueue::Item& item : queue.seen) {
        if (std::exchange(previous, item.material) != item.material) {
            for (const TextureRef& texture : item.material->Textures()) {
                if (texture->IsDrawn()) {
                    device.Bind(*texture, 0);
                }
            }
        }
    }
}

void DrawShadows(Gpu::Device& device, const RenderQueue& queue, int size) {
    constexpr float SlopeBias = 1.5f;
    constexpr float ConstantBias = 3;
    std::optional<Gpu::ShadowMap>& map = device.Kept<ViewResources>().shadowMap;
    if (!map || map->CascadeSize() != size) {
        map.emplace(size);
    }
    const FrameStatistics before = device.statistics;
    map->BindAndClear();
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(SlopeBias, ConstantBias);
    for (const int cascade : {ShadowCascades::Near, ShadowCascades::Far}) {
        map->SelectCascade(cascade);
        DrawCasters(device, queue, cascade);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
    map->BindTexture(TextureUnit::Shadow);
    device.statistics.shadowTriangles += device.statistics.triangles - before.triangles;
    device.statistics.shadowDrawCalls += device.statistics.drawCalls - before.drawCalls;
}

void DrawSky(Gpu::Device& device, const View& view, const SkyAppearance& sky, double seconds) {
    constexpr glm::dvec2 CloudDrift(0.0009, 0.0004);  // noise repeats per second
    const Vec2 halfSize =
        Vec2(view.size) / static_cast<float>(view.size.y) * std::tan(Radians(view.lens.fieldOfView / 2));
    Gpu::Program& program = device.Use("screen.vert", "sky.frag", sky.stars > 0 || sky.moon > 0 ? "NIGHT" : "");
    program.Set("noiseMap", TextureUnit::Noise);
    program.Set("rayFromScreen", Compose(Vec3(0), view.rotation, Vec3(halfSize, 1)));
    program.Set("sunDisc", Vec4(sky.sunColor, sky.stars));
    program.Set("toMoon", Vec4(sky.toMoon, sky.moon));
    program.Set("cloudLit", Vec4(sky.cloudLit, sky.cloudOpacity));
    program.Set("cloudShade", Vec4(sky.cloudShade, sky.cloudScale));
    program.Set("cloudShape", Vec4(sky.cloudThreshold, sky.cloudSharpness, Vec2(glm::fract(CloudDrift * seconds))));
    device.DrawScreenTriangle();
}

void Composite(Gpu::Device& device, const Gpu::RenderTarget& target, const Gpu::Destination& destination,
               const Grading& grading, bool smoothEdges, float seconds) {
    glActiveTexture(GL_TEXTURE0);
    target.Finish();
    BeginFlatDrawing(destination);
    std::string features;
    features += smoothEdges && target.Format().samples == 1 ? "SMOOTH_EDGES " : "";
    features += target.Format().hdr ? "BLOOM " : "";
    features += grading != Grading() ? "GRADED " : "";
    features += destination.isTexture ? "STRAIGHT_ALPHA " : "";
    Gpu::Program& program = device.Use("screen.vert", "composite.frag", features);
    program.Set("window", Vec4(0.5f, destination.isTexture ? -0.5f : 0.5f, 0.5f, 0.5f));
    program.Set("texel", 1.0f / Vec2(target.Format().size));
    program.Set("tint", Vec4(grading.tint, grading.saturation));
    program.Set("grade", Vec4(grading.contrast, grading.vignette, grading.grain, seconds));
    device.DrawScreenTriangle();
    glBindTexture(GL_TEXTURE_2D, 0);
}

void ClearBound(Color color, GLbitfield buffers) {
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(buffers);
}

}  // namespace

void DrawView(Gpu::Device& device, const Gpu::Destination& destination, const ViewJob& job) {
    ShadowAnchors freshAnchors;
    const RenderQueue queue(job.view, job.quality, job.visuals, job.shadowAnchors ? *job.shadowAnchors : freshAnchors);
    PrepareTextures(device, queue);
    UploadBones(device, queue);

    const auto seconds = static_cast<float>(std::fmod(job.seconds, ShaderTimePeriod));
    const FrameUniforms uniforms = MakeFrameUniforms(queue, job.quality, seconds);
    Gpu::Buffer& uniformBuffer = device.Kept<ViewResources>().frameUniforms;
    uniformBuffer.Upload(GL_UNIFORM_BUFFER, std::span(&uniforms, 1));
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, uniformBuffer.Name());

    const glm::ivec2 size = glm::max(glm::ivec2(glm::round(Vec2(destination.size) * job.quality.renderScale)), 1);
    const Gpu::RenderTarget& target = device.Target({size, job.quality.samples, job.quality.hdr});
    BeginFlatDrawing(destination);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(GL_TRUE);
    if (queue.HasShadows()) {
        DrawShadows(device, queue, job.quality.shadowSize);
    }

    device.Bind(*NoiseTexture(), TextureUnit::Noise);
    target.Bind();
    const MeshPassOptions options{job.quality.softShadows, seconds};
    if (job.rehearsesLighting) {
        RehearseLighting(device, queue, options);
    }
    ClearBound(job.view.lens.background, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    DrawSolidMeshes(device, queue, options);
    glDepthMask(GL_FALSE);
    glDisable(GL_CULL_FACE);
    if (queue.lighting.sky && job.view.lens.showsSky) {
        DrawSky(device, job.view, *queue.lighting.sky, job.seconds);
    }
    Gpu::BlendPremultiplied();
    DrawTranslucentMeshes(device, queue, options);
    glDisable(GL_CULL_FACE);
    DrawSprites(device, queue.sprites);
    for (const Ref<Overlay>& overlay : job.overlays) {
        overlay->DrawInWorld(device, job.view);
    }
    glDisable(GL_SCISSOR_TEST);
    Composite(device, target, destination, queue.lighting.grading, job.quality.smoothEdges, seconds);
}

void BeginFlatDrawing(const Gpu::Destination& destination) {
    glBindFramebuffer(GL_FRAMEBUFFER, destination.framebuffer);
    glViewport(0, 0, destination.size.x, destination.size.y);
    for (const GLenum capability : {GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST, GL_BLEND, GL_DITHER}) {
        glDisable(capability);
    }
}

void Clear(const Gpu::Destination& destination, Color color) {
    BeginFlatDrawing(destination);
    ClearBound(color, GL_COLOR_BUFFER_BIT);
}

Image ReadPixels(const Gpu::Destination& destination) {
    Image image(destination.size.x, destination.size.y);
    glBindFramebuffer(GL_FRAMEBUFFER, destination.framebuffer);
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    if (!destination.isTexture) {
        for (int row = 0; row < image.height / 2; ++row) {
            std::swap_ranges(&image.At(0, row), &image.At(0, row) + image.width, &image.At(0, image.height - 1 - row));
        }
        for (Color32& pixel : image.pixels) {
            pixel.a = Color32().a;
        }
    }
    return image;
}

}  // namespace Engine
