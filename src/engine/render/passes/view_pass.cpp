/*
 * Draws a complete 3D view: shadows, solid meshes, sky, translucent things, overlays, and a last
 * step that brings the picture to its destination. ViewSteps holds this sequence, in which
 * DrawSolids can stop at a deadline and go on later, while Finish runs in one go. DrawView runs
 * both at once with targets that all views share. BeginView returns a painting that spreads them
 * over several calls and so takes buffers of its own. The flat helpers at the end reset the GL
 * state, clear, and read pictures back.
 */
#include "engine/render/passes/view_pass.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/render/display.h"
#include "engine/render/material.h"
#include "engine/render/passes/frame_uniforms.h"
#include "engine/render/passes/mesh_pass.h"
#include "engine/render/passes/sprite_pass.h"
#include "engine/render/renderer.h"
#include "engine/render/sprites.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

// Below 3600 a float still resolves 1/4096 s, whereas after a day, at 86,400 s, its steps would be
// 1/128 s.
constexpr double ShaderTimePeriod = 3600;  ///< s; keeps the time small enough for a float

struct FrameUniformBuffer : Gpu::Buffer {};

/// The shadow map of all views that are drawn in one go.
struct SharedShadowMap : std::optional<Gpu::ShadowMap> {};

// Drawn picks only the textures that are views themselves; PrepareView asks for All.
enum class Textures { Drawn, All };

/// A texture that is itself a view is drawn now, before this view claims the resources that views share.
void PrepareTextures(Gpu::Device& device, const RenderQueue& queue, Textures kind = Textures::Drawn) {
    // Skips a material that equals the one just before it. One that comes up again later is merely
    // bound again.
    const Material* previous = nullptr;
    for (const RenderQueue::Item& item : queue.seen) {
        if (std::exchange(previous, item.material) != item.material) {
            for (const TextureRef& texture : item.material->Textures()) {
                if (kind == Textures::All || texture->IsDrawn()) {
                    device.Bind(*texture, 0);
                }
            }
        }
    }
}

/// Returns by which factor the 3D view's viewport is larger than its target. If a single vertex lies outside the
/// viewport, a software driver clips some three hundred triangles one by one. Triangles that miss only the target cost
/// it little.
int ViewportSpread(const Gpu::Device& device, glm::ivec2 target) {
    constexpr int MostSpread = 7;
    constexpr int LargestViewport = 16'384;  // pixels
    // A target 1920 pixels wide has room for 8 and gets 7; one of 3840 has room for 4 and gets 3.
    // Targets too large for three times their size get 1.
    const int room = LargestViewport / std::max(target.x, target.y);
    return device.IsSoftware() ? std::clamp((room - 1) | 1, 1, MostSpread) : 1;  // odd, to stay centred
}

/// `spread` is the result of ViewportSpread.
void DrawSky(Gpu::Device& device, const View& view, const SkyAppearance& sky, double seconds, int spread) {
    constexpr glm::dvec2 CloudDrift(0.0009, 0.0004);  // noise repeats per second
    // Half the extent of the view at distance 1, so a field of 60 degrees gives a half height of
    // 0.577. It grows with the spread because the screen triangle fills the whole enlarged
    // viewport.
    const Vec2 halfSize = Vec2(view.size) / static_cast<float>(view.size.y) *
                          std::tan(Radians(view.lens.fieldOfView / 2)) * static_cast<float>(spread);
    Gpu::Program& program = device.Use("sky.vert", "sky.frag", sky.stars > 0 || sky.moon > 0 ? "NIGHT" : "");
    program.Set("noiseMap", TextureUnit::Noise);
    program.Set("rayFromScreen", Compose(Vec3(0), view.rotation, Vec3(halfSize, 1)));
    program.Set("sun", Vec4(sky.sunColor, sky.stars));
    program.Set("moon", Vec4(sky.toMoon, sky.moon));
    program.Set("litCloud", Vec4(sky.cloudLit, sky.cloudOpacity));
    program.Set("shadedCloud", Vec4(sky.cloudShade, sky.cloudScale));
    // Takes the unwrapped clock and drops whole repeats while still in double. With the time that
    // wraps each hour, the clouds would jump, as they drift 3.24 repeats in 3600 s.
    program.Set("cloudForm", Vec4(sky.cloudThreshold, sky.cloudSharpness, Vec2(glm::fract(CloudDrift * seconds))));
    device.DrawScreenTriangle();
}

/// Smoothing edges along their full length costs a software driver a sixth of a frame at Low, so only the highest level
/// does it. Photographs, whose `detailBias` is that of no level, use the program of the lower ones.
std::string_view EdgeFeature(const QualityLevel& quality) {
    // Multisampling already smooths the edges, so the filter would be wasted on top of it.
    if (!quality.smoothEdges || quality.samples > 1) {
        return "";
    }
    const bool isHighest = quality.detailBias == DefaultQualityLevels.back().detailBias;
    return isHighest ? "STRAIGHT_EDGES " : "SMOOTH_EDGES ";
}

void Composite(Gpu::Device& device, const Gpu::RenderTarget& target, const Gpu::Destination& destination,
               const Grading& grading, const QualityLevel& quality, float seconds) {
    glActiveTexture(GL_TEXTURE0);
    target.Finish();
    BeginFlatDrawing(destination);
    std::string features(EdgeFeature(quality));
    features += target.Format().hdr ? "BLOOM " : "";
    features += grading != Grading() ? "GRADED " : "";
    Gpu::Program& program = device.Use("composite.vert", "composite.frag", features);
    // Scale and offset from screen coordinates to the picture. For a texture y is turned over: the
    // top, y = 1, goes to 0 instead of 1. ReadPixels relies on this when it flips only what is not
    // a texture.
    program.Set("window", Vec4(0.5f, destination.isTexture ? -0.5f : 0.5f, 0.5f, 0.5f));
    program.Set("view", Vec4(1.0f / Vec2(target.Format().size), destination.isTexture ? 1e-3f : 1.0f, 0));
    program.Set("tone", Vec4(grading.tint, grading.saturation));
    program.Set("grading", Vec4(grading.contrast, grading.vignette, grading.grain, seconds));
    device.DrawScreenTriangle();
    glBindTexture(GL_TEXTURE_2D, 0);
}

void ClearBound(Color color, GLbitfield buffers) {
    // Blending is premultiplied, so the clear colour must be too: white at half alpha becomes 0.5
    // in all four channels.
    glClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    glClear(buffers);
}

Gpu::TargetFormat FormatFor(const Gpu::Destination& destination, const QualityLevel& quality) {
    const glm::ivec2 size = glm::round(Vec2(destination.size) * quality.renderScale);
    // Rounding can give 0 for a tiny destination at a low scale, and a target needs at least one
    // pixel.
    return {glm::max(size, 1), quality.samples, quality.hdr};
}

/// One view on its way to the GPU. Other views may be drawn between its steps, as long as they leave its targets alone.
class ViewSteps {
public:
    // The passes point to items inside `queue`, so the queue must outlive this object and its
    // lists of items must not change.
    ViewSteps(const RenderQueue& queue, const ViewJob& job)
        : queue(queue),
          quality(job.quality),
          clock(job.seconds),
          seconds(static_cast<float>(std::fmod(job.seconds, ShaderTimePeriod))),
          casters{MeshPass::Casters(queue, ShadowCascades::Near), MeshPass::Casters(queue, ShadowCascades::Far)},
          solid(MeshPass::Solid(queue, seconds)) {}

    // Call it before the first DrawSolids. It inserts batches at the front, while a pass remembers
    // its progress as an index.
    void WarmUpPrograms() { solid.WarmUpPrograms(); }

    /// Draws shadows and solid meshes, which are nearly all of the work. Returns true when they are done.
    bool DrawSolids(Gpu::Device& device, const Gpu::ShadowMap& shadowMap, const Gpu::RenderTarget& target,
                    Gpu::Deadline deadline) {
        // Bones and uniforms are uploaded again on each call, because another view may have
        // replaced them since the last one.
        UploadBones(device, queue);
        const glm::ivec2 size = target.Format().size;
        const int spread = ViewportSpread(device, size);
        FrameUniforms uniforms = MakeFrameUniforms(queue, quality, seconds);
        // Shrinks the picture by as much as the viewport grows, so each point lands on the same
        // pixel. With a spread of 7, the right edge moves from 1 to 1/7 of a viewport seven times
        // as wide.
        uniforms.viewProjection =
            glm::scale(Mat4(), Vec3(Vec2(1 / static_cast<float>(spread)), 1)) * uniforms.viewProjection;
        Gpu::Buffer& uniformBuffer = device.Kept<FrameUniformBuffer>();
        uniformBuffer.Upload(GL_UNIFORM_BUFFER, std::span(&uniforms, 1));
        glBindBufferBase(GL_UNIFORM_BUFFER, 0, uniformBuffer.Name());

        // This switches off blending and the scissor test, but the depth test too, so that is
        // enabled only afterwards.
        BeginFlatDrawing({target.FramebufferName(), size});
        glEnable(GL_DEPTH_TEST);
        glDepthFunc(GL_LEQUAL);
        // Finish leaves depth writes off, and glClear obeys the mask: without this line neither
        // the shadow map nor the target would get a cleared depth.
        glDepthMask(GL_TRUE);
        // Solid meshes read the shadow map, so none is drawn until both cascades are complete.
        if (!DrawShadows(device, shadowMap, deadline)) {
            return false;
        }
        shadowMap.BindTexture(TextureUnit::Shadow);
        device.Bind(*NoiseTexture(), TextureUnit::Noise);
        target.Bind();
        // Only the first call that gets here clears. Later ones add to the unfinished picture and
        // its depth.
        if (!std::exchange(isTargetCleared, true)) {
            ClearBound(queue.view.lens.background, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        }
        // Puts the target in the middle of the viewport. With a spread of 7 and a width of 1000,
        // the viewport runs from -3000 to 4000.
        const glm::ivec2 corner = -(spread / 2) * size;
        glViewport(corner.x, corner.y, spread * size.x, spread * size.y);
        return solid.Draw(device, deadline);
    }

    /// Draws all the rest. Call it right after DrawSolids has returned true.
    void Finish(Gpu::Device& device, const Gpu::RenderTarget& target, const Gpu::Destination& destination,
                std::span<const Ref<Overlay>> overlays) const {
        // The depth test stays on from DrawSolids, so solid things still hide translucent ones,
        // but these no longer hide each other.
        glDepthMask(GL_FALSE);
        glDisable(GL_CULL_FACE);
        if (queue.lighting.sky && queue.view.lens.showsSky) {
            DrawSky(device, queue.view, *queue.lighting.sky, clock, ViewportSpread(device, target.Format().size));
        }
        Gpu::BlendPremultiplied();
        MeshPass::Translucent(queue, seconds).Draw(device);
        // The mesh pass sets culling for each batch, so its last material may have left it on.
        glDisable(GL_CULL_FACE);
        DrawSprites(device, queue.sprites);
        target.Bind();
        for (const Ref<Overlay>& overlay : overlays) {
            overlay->DrawInWorld(device, queue.view);
        }
        // An overlay may leave its scissor on. Composite resets it too, but only after
        // target.Finish.
        glDisable(GL_SCISSOR_TEST);
        Composite(device, target, destination, queue.lighting.grading, quality, seconds);
    }

private:
    bool DrawShadows(Gpu::Device& device, const Gpu::ShadowMap& map, Gpu::Deadline deadline) {
        constexpr float SlopeBias = 1.5f;
        constexpr float ConstantBias = 3;
        const FrameStatistics before = device.statistics;
        map.Bind();
        // The exchange comes first so that the flag is set in any case, and a resumed call keeps
        // the shadows drawn so far.
        if (!std::exchange(isShadowMapCleared, true) && queue.HasShadows()) {
            glClear(GL_DEPTH_BUFFER_BIT);
        }
        glEnable(GL_POLYGON_OFFSET_FILL);
        // Pushes the casters' depth away from the light, more on steep slopes, so that lit
        // surfaces do not shadow themselves. It must be off again before the visible meshes are
        // drawn.
        glPolygonOffset(SlopeBias, ConstantBias);
        // Stops at the first cascade that runs out of time. On the next call a finished cascade
        // returns true at once, so the work goes on where it ended.
        const bool isDone =
            std::ranges::all_of(std::array{ShadowCascades::Near, ShadowCascades::Far}, [&](int cascade) {
                map.SelectCascade(cascade);
                return casters[cascade].Draw(device, deadline);
            });
        glDisable(GL_POLYGON_OFFSET_FILL);
        // Adds only what was counted since `before`; these triangles remain part of the overall
        // total as well.
        device.statistics.shadowTriangles += device.statistics.triangles - before.triangles;
        device.statistics.shadowDrawCalls += device.statistics.drawCalls - before.drawCalls;
        return isDone;
    }

    const RenderQueue& queue;
    QualityLevel quality;
    double clock;   ///< s
    float seconds;  ///< `clock` within ShaderTimePeriod.
    std::array<MeshPass, 2> casters;
    // Must stay below `seconds`, which its initializer reads, because members are built in the
    // order of their declaration.
    MeshPass solid;
    bool isShadowMapCleared = false;
    bool isTargetCleared = false;
};

// The history is fresh and ends with this call, so the painting neither uses nor disturbs the
// fades and lamp choices of a running view.
std::unique_ptr<RenderQueue> GatherAndRetain(const ViewJob& job) {
    ViewHistory history;
    auto queue = std::make_unique<RenderQueue>(job.view, job.quality, job.visuals, history);
    // A sprite without size, so that the first smoke in play finds its program built.
    queue->sprites.push_back(SpriteLook().Quad({}));
    queue->RetainResources();
    return queue;
}

class ViewPainting final : public Gpu::Painting {
public:
    // `steps` refers to the queue, so `queue` must be declared before it. The unique_ptr keeps the
    // queue at a fixed address.
    explicit ViewPainting(const ViewJob& job) : quality(job.quality), queue(GatherAndRetain(job)), steps(*queue, job) {
        steps.WarmUpPrograms();
    }

    // Call it until it returns true, and not after that, since the buffers are then given back.
    // Between calls they belong to this painting alone, so other views cannot draw over a
    // half-finished one.
    bool Continue(Gpu::Device& device, const Gpu::Destination& destination, Gpu::Deadline deadline) override {
        PrepareTextures(device, *queue);
        if (!buffers) {
            // The format is fixed at the first call, so the destination must keep its size until
            // the painting is done.
            buffers = device.TakeBuffers(quality.shadowSize, FormatFor(destination, quality));
        }
        if (!buffers->Make(deadline) || !steps.DrawSolids(device, *buffers->shadowMap, *buffers->target, deadline)) {
            return false;
        }
        steps.Finish(device, *buffers->target, destination, {});
        device.ReturnBuffers(std::move(buffers));
        return true;
    }

private:
    QualityLevel quality;
    std::unique_ptr<RenderQueue> queue;
    ViewSteps steps;
    std::unique_ptr<Gpu::ViewBuffers> buffers;
};

}  // namespace

void DrawView(Gpu::Device& device, const Gpu::Destination& destination, const ViewJob& job) {
    ViewHistory freshHistory;
    ViewHistory& history = job.history ? *job.history : freshHistory;
    // The history must enter the new frame before the queue is built with it.
    history.fades.BeginFrame(job.seconds);
    history.lampSelector.BeginFrame(job.seconds);
    const RenderQueue queue(job.view, job.quality, job.visuals, history);
    ViewSteps steps(queue, job);
    if (job.display) {
        job.display->PresentPending();
    }
    PrepareTextures(device, queue);
    SharedShadowMap& shadowMap = device.Kept<SharedShadowMap>();
    // The map is kept between views and rebuilt only when the quality asks for another size.
    if (!shadowMap || shadowMap->CascadeSize() != job.quality.shadowSize) {
        shadowMap.emplace(job.quality.shadowSize);
    }
    const Gpu::RenderTarget& target = device.Target(FormatFor(destination, job.quality));
    // The result is ignored, as an empty deadline lets the drawing run to its end. Finish depends
    // on that.
    steps.DrawSolids(device, *shadowMap, target, {});
    steps.Finish(device, target, destination, job.overlays);
}

// Builds a queue only to learn which materials the view uses. Work that comes with the first
// binding of a texture is then done here rather than in DrawView.
void PrepareView(Gpu::Device& device, const ViewJob& job) {
    ViewHistory history;
    PrepareTextures(device, RenderQueue(job.view, job.quality, job.visuals, history), Textures::All);
}

// The painting does not use the job's history, display or overlays.
std::unique_ptr<Gpu::Painting> BeginView(const ViewJob& job) {
    return std::make_unique<ViewPainting>(job);
}

// Colour and depth masks are left as they are. Without the depth test nothing writes depth either,
// so callers that need depth must enable it afterwards.
void BeginFlatDrawing(const Gpu::Destination& destination) {
    glBindFramebuffer(GL_FRAMEBUFFER, destination.framebuffer);
    glViewport(0, 0, destination.size.x, destination.size.y);
    for (const GLenum capability : {GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST, GL_BLEND, GL_DITHER}) {
        glDisable(capability);
    }
}

void Clear(const Gpu::Destination& destination, Color color) {
    // Comes first because glClear obeys the scissor test.
    BeginFlatDrawing(destination);
    ClearBound(color, GL_COLOR_BUFFER_BIT);
}

Image ReadPixels(const Gpu::Destination& destination) {
    Image image(destination.size.x, destination.size.y);
    glBindFramebuffer(GL_FRAMEBUFFER, destination.framebuffer);
    // Four bytes per pixel fit GL's default row alignment at any width, so the rows arrive without
    // gaps.
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    if (!destination.isTexture) {
        // GL returns the bottom row of a window first. Swapping half of the rows turns the image
        // over: with a height of 5, rows 0 and 4 and rows 1 and 3 change places, and row 2 stays.
        for (int row = 0; row < image.height / 2; ++row) {
            std::swap_ranges(&image.At(0, row), &image.At(0, row) + image.width, &image.At(0, image.height - 1 - row));
        }
        // What a window's framebuffer holds as alpha is not part of the picture, so each pixel
        // gets the default alpha.
        for (Color32& pixel : image.pixels) {
            pixel.a = Color32().a;
        }
    }
    return image;
}

}  // namespace Engine
