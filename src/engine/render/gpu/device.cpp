#include "engine/render/gpu/device.h"

#include <algorithm>
#include <array>

#include "engine/render/gpu/mipmaps.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Engine::Gpu {
namespace {

/// Saves the state that a pass relies on while a texture is drawn in the middle of it, and restores it when destroyed.
class SavedState {
public:
    SavedState() {
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
        glGetIntegerv(GL_VIEWPORT, viewport.data());
        glGetIntegerv(GL_CURRENT_PROGRAM, &program);
        glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &vertexArray);
        glGetIntegerv(GL_ARRAY_BUFFER_BINDING, &arrayBuffer);
        glGetIntegerv(GL_ACTIVE_TEXTURE, &activeTexture);
        glGetIntegerv(GL_BLEND_SRC_RGB, &blend[0]);
        glGetIntegerv(GL_BLEND_DST_RGB, &blend[1]);
        glGetIntegerv(GL_BLEND_SRC_ALPHA, &blend[2]);
        glGetIntegerv(GL_BLEND_DST_ALPHA, &blend[3]);
        glGetBooleanv(GL_DEPTH_WRITEMASK, &writesDepth);
        std::ranges::transform(Switches, enabled.begin(), glIsEnabled);
    }

    ~SavedState() {
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
        glUseProgram(program);
        glBindVertexArray(vertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, arrayBuffer);
        glActiveTexture(activeTexture);
        glBlendFuncSeparate(blend[0], blend[1], blend[2], blend[3]);
        glDepthMask(writesDepth);
        for (std::size_t index = 0; index < Switches.size(); ++index) {
            SetEnabled(Switches[index], enabled[index]);
        }
    }

private:
    static constexpr std::array<GLenum, 4> Switches = {GL_BLEND, GL_DEPTH_TEST, GL_CULL_FACE, GL_SCISSOR_TEST};

    GLint framebuffer = 0;
    GLint program = 0;
    GLint vertexArray = 0;
    GLint arrayBuffer = 0;
    GLint activeTexture = 0;
    GLboolean writesDepth = GL_TRUE;
    std::array<GLint, 4> viewport{};
    std::array<GLint, 4> blend{};
    std::array<GLboolean, Switches.size()> enabled{};
};

void AllocateTexture(glm::ivec2 size, GLenum format, TextureSampling sampling) {
    size = glm::max(size, 1);
    const int levels = sampling.mipmaps ? MipmapLevels(size) : 1;
    glTexStorage2D(GL_TEXTURE_2D, levels, format, size.x, size.y);
    // Blending two mip levels would double the cost of every lookup.
    SetSampling(sampling.mipmaps ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR, GL_LINEAR,
                sampling.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

}  // namespace

MeshBuffers::MeshBuffers(const MeshData& mesh) : hasWideIndices(mesh.indices.IsWide()) {
    vertices.Upload(GL_ARRAY_BUFFER, mesh.vertices, GL_STATIC_DRAW);
    indices.Upload(GL_ELEMENT_ARRAY_BUFFER, mesh.indices.Bytes(), GL_STATIC_DRAW);
    if (!mesh.skin.empty()) {
        skin.Upload(GL_ARRAY_BUFFER, mesh.skin, GL_STATIC_DRAW);
    }
}

void MeshBuffers::AttachTo(VertexArray& array, bool withSkin) const {
    array.Attach(vertices, sizeof(Vertex),
                 {{0, 3, GL_FLOAT, offsetof(Vertex, position)},
                  {1, 4, GL_INT_2_10_10_10_REV, offsetof(Vertex, normal)},
                  {2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
                  {3, 2, GL_SHORT, offsetof(Vertex, uv), false}});
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.Name());
    if (withSkin) {
        array.Attach(skin, sizeof(BoneWeights),
                     {{4, 4, GL_UNSIGNED_BYTE, offsetof(BoneWeights, bones), false},
                      {5, 4, GL_UNSIGNED_BYTE, offsetof(BoneWeights, weights)}});
    }
}

void MeshBuffers::Draw(MeshSection section, std::size_t copies) const {
    const std::size_t indexSize = hasWideIndices ? sizeof(std::uint32_t) : sizeof(std::uint16_t);
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(section.indexCount),
                            hasWideIndices ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                            BufferOffset(section.firstIndex * indexSize), static_cast<GLsizei>(copies));
}

// An entry whose source has expired is stale, even if something new now lives at the same address.

struct Device::MeshEntry {
    std::weak_ptr<const MeshData> source;
    MeshBuffers buffers;
    bool isShown = false;  ///< A frame has used the mesh, and not only pictures that are drawn once.
    int lastPicture = 0;   ///< The value of `picturesBegun` at the last use.
};

struct Device::TextureEntry {
    std::weak_ptr<const Texture> source;
    TextureObject object;
    std::uint64_t version = 0;  ///< The version of the source that the texture shows; 0 when new.
    bool isShown = false;       ///< As for a mesh.
    int lastPicture = 0;
    bool hasRoom = false;                ///< Memory has been allocated for a texture that is drawn on the GPU.
    std::unique_ptr<Painting> painting;  ///< Begun and not finished.
};

struct Device::TargetEntry {
    RenderTarget target;
    std::uint64_t lastUsed = 0;
};

bool IsDriverSoftware() {
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name && std::string_view(name).starts_with("llvmpipe");
}

Device::Device(bool isSoftware) : isSoftware(isSoftware) {}
Device::~Device() = default;

Program& Device::Use(std::string_view vertexFile, std::string_view fragmentFile, std::string_view features) {
    // There are a few dozen programs, and most names differ in length, so a search through all is fast.
    auto found = std::ranges::find_if(programs, [&](const ProgramEntry& entry) {
        return entry.features == features && entry.fragmentFile == fragmentFile && entry.vertexFile == vertexFile;
    });
    if (found == programs.end()) {
        programs.push_back({std::string(vertexFile), std::string(fragmentFile), std::string(features),
                            std::make_unique<Program>(vertexFile, fragmentFile, features, isSoftware)});
        found = std::prev(programs.end());
    }
    Program& program = *found->program;
    program.Use();
    return program;
}

void Device::Bind(const Texture& texture, int unit) {
    Refresh(texture, BindEntry(texture, unit), {});
}

void Device::BindPicture(const Texture& texture, int unit) {
    constexpr std::chrono::milliseconds ShareOfFrame{12};
    TextureEntry& entry = BindEntry(texture, unit);
    const bool isSlow = texture.IsDrawn() && entry.version != texture.version;
    if (!isSlow || waitsForPictures || picturesUnderWay > 0) {
        Refresh(texture, entry, {});
        return;
    }
    const bool isFirst = !pictureDeadline;
    if (isFirst) {
        pictureDeadline = Deadline(ShareOfFrame);
    }
    if ((!isFirst && pictureDeadline->HasPassed()) || !Refresh(texture, entry, *pictureDeadline)) {
        Bind(*ClearTexture(), unit);
    }
}

bool Device::Prepare(const Texture& texture, Deadline deadline) {
    return Refresh(texture, BindEntry(texture, 0), deadline);
}

Device::TextureEntry& Device::BindEntry(const Texture& texture, int unit) {
    std::unique_ptr<TextureEntry>& slot = textures[&texture];
    if (!slot || slot->source.expired()) {
        slot = std::make_unique<TextureEntry>(texture.weak_from_this());
    }
    slot->isShown |= picturesUnderWay == 0 || texture.IsDrawn();
    slot->lastPicture = picturesBegun;
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, slot->object.Name());
    return *slot;
}

bool Device::Refresh(const Texture& texture, TextureEntry& entry, Deadline deadline) {
    if (entry.version == texture.version) {
        return true;
    }
    if (texture.kind == Texture::Kind::Pixels) {
        const Image& image = texture.Pixels();
        AllocateTexture({image.width, image.height}, GL_RGBA8, texture.sampling);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        image.pixels.data());
        if (texture.sampling.mipmaps) {
            UploadMipmaps(image);
        }
        texture.ReleasePixels();
    } else if (texture.kind == Texture::Kind::Coverage) {
        UploadCoverage(texture, entry);
    } else {
        if (!std::exchange(entry.hasRoom, true)) {
            AllocateTexture(texture.size, GL_RGBA8, texture.sampling);
            if (deadline.HasPassed()) {
                lastPictureFrame = frame;
                return false;
            }
        }
        entry.version = texture.version;  // Set before painting, in case the picture shows itself.
        if (!Paint(texture, entry, deadline)) {
            entry.version = 0;
            return false;
        }
    }
    entry.version = texture.version;
    return true;
}

void Device::UploadCoverage(const Texture& texture, const TextureEntry& entry) {
    if (entry.version == 0) {
        AllocateTexture(texture.size, GL_R8, texture.sampling);
        for (const GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B}) {
            glTexParameteri(GL_TEXTURE_2D, channel, GL_ONE);
        }
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
    }
    int first = 0;
    int end = texture.size.y;
    while (first < end && texture.rowVersions[first] <= entry.version) {
        ++first;
    }
    while (first < end && texture.rowVersions[end - 1] <= entry.version) {
        --end;
    }
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, texture.size.x, end - first, GL_RED, GL_UNSIGNED_BYTE,
                    texture.coverage.data() + first * texture.size.x);
}

bool Device::Paint(const Texture& texture, TextureEntry& entry, Deadline deadline) {
    bool isDone = false;
    {
        const SavedState saved;
        const Framebuffer framebuffer;
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, entry.object.Name(), 0);
        isDone = ContinuePainting(texture, entry, {framebuffer.Name(), texture.size, true}, deadline);
    }
    glBindTexture(GL_TEXTURE_2D, entry.object.Name());
    return isDone;
}

bool Device::ContinuePainting(const Texture& texture, TextureEntry& entry, const Destination& destination,
                              Deadline deadline) {
    lastPictureFrame = frame;
    if (!entry.painting) {
        entry.painting = texture.beginPainting();
        ++picturesBegun;
        if (deadline.HasPassed()) {
            return false;
        }
    }
    const FrameStatistics before = statistics;
    ++picturesUnderWay;
    const bool isDone = entry.painting->Continue(*this, destination, deadline);
    --picturesUnderWay;
    if (isDone && texture.sampling.mipmaps) {
        DrawMipmaps(*this, entry.object, texture.size);
    }
    statistics = before;
    if (isDone) {
        entry.painting.reset();
    }
    return isDone;
}

MeshBuffers& Device::Buffers(const MeshRef& mesh) {
    std::unique_ptr<MeshEntry>& slot = meshes[mesh.get()];
    if (!slot || slot->source.expired()) {
        slot = std::make_unique<MeshEntry>(mesh, MeshBuffers(*mesh));
    }
    slot->isShown |= picturesUnderWay == 0;
    slot->lastPicture = picturesBegun;
    return slot->buffers;
}

RenderTarget& Device::Target(const TargetFormat& format) {
    const auto found =
        std::ranges::find_if(targets, [&](const auto& entry) { return entry->target.Format() == format; });
    TargetEntry& entry =
        found != targets.end() ? **found : *targets.emplace_back(std::make_unique<TargetEntry>(RenderTarget(format)));
    entry.lastUsed = frame;
    return entry.target;
}

std::unique_ptr<ViewBuffers> Device::TakeBuffers(int shadowSize, const TargetFormat& format) {
    auto buffers = spareBuffers ? std::move(spareBuffers) : std::make_unique<ViewBuffers>();
    buffers->Fit(shadowSize, format);
    return buffers;
}

void Device::DrawScreenTriangle() {
    noVertices.Bind();
    glDrawArrays(GL_TRIANGLES, 0, 3);
    CountDraw(1);
}

void Device::BeginFrame(bool waits) {
    // Frees resources that only pictures have used, because a picture of a map would otherwise keep the whole map
    // uploaded. They stay while pictures follow each other with at most one frame between them, because the next one
    // may need them.
    const bool isPainting = lastPictureFrame + 1 >= frame;
    const auto isUnwanted = [&](const auto& item) {
        const bool isInRun = isPainting && item.second->lastPicture >= picturesBegun - 1;
        return item.second->source.expired() || (!item.second->isShown && !isInRun);
    };
    std::erase_if(meshes, isUnwanted);
    std::erase_if(textures, isUnwanted);
    std::erase_if(targets, [&](const auto& entry) { return entry->lastUsed != frame; });
    if (!isPainting) {
        spareBuffers.reset();
    }
    ++frame;
    statistics = {};
    waitsForPictures = waits;
    pictureDeadline.reset();
}

void Device::CountDraw(std::size_t triangles) {
    // A software driver shades vertices on this thread, and starts on the pixels only when flushed. Flushing on the way
    // lets both run at once. A phone's GPU would pay for each flush by storing and loading the whole picture.
    constexpr int TrianglesBetweenFlushes = 8'000;
    const int flushesBefore = statistics.triangles / TrianglesBetweenFlushes;
    statistics.triangles += static_cast<int>(triangles);
    ++statistics.drawCalls;
    if (isSoftware && statistics.triangles / TrianglesBetweenFlushes != flushesBefore) {
        BeginPixels();
    }
}

/// Makes a software driver start on the pixels, and waits if it is far behind. The driver stores each triangle until
/// its pixels are done. The memory that it takes for this never shrinks again, so only few triangles may wait.
void Device::BeginPixels() {
    constexpr std::size_t MostFlushes = 4;
    flushes.emplace_back();
    if (flushes.size() > MostFlushes) {
        flushes.front().Wait();
        flushes.pop_front();
    }
}

}  // namespace Engine::Gpu
