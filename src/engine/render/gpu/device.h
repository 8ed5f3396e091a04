#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/mesh/mesh_data.h"
#include "engine/render/gpu/painting.h"
#include "engine/render/gpu/program.h"
#include "engine/render/gpu/render_target.h"
#include "engine/render/statistics.h"

namespace Engine {
class Texture;
}

namespace Engine::Gpu {

/// Where a finished view goes.
struct Destination {
    GLuint framebuffer = 0;
    glm::ivec2 size{1, 1};
    bool isTexture = false;  ///< Then the top row comes first, and alpha is straight.
};

/// A mesh as the GPU holds it. Attributes 0 to 3 are position, normal, colour and UV; 4 and 5 are the skin.
struct MeshBuffers {
    explicit MeshBuffers(const MeshData& mesh);

    void AttachTo(VertexArray& array, bool withSkin) const;
    /// With the array that they were last attached to.
    void Draw(MeshSection section, std::size_t copies) const;

    Buffer vertices;
    Buffer skin;
    Buffer indices;
    bool hasWideIndices = false;
};

/// Whether the processor draws for the current context.
bool IsDriverSoftware();

/// Everything made in one OpenGL context. Things are uploaded at first use and freed once their source is gone.
class Device {
public:
    explicit Device(bool isSoftware = IsDriverSoftware());
    ~Device();

    /// The processor draws, to which other things are dear than to a GPU.
    bool IsSoftware() const { return isSoftware; }

    /// Builds the program at first use, and makes it the one in use.
    Program& Use(std::string_view vertexFile, std::string_view fragmentFile, std::string_view features = {});

    /// Uploads or draws the texture if it is due, and binds it. Drawing it keeps the framebuffer, viewport, program,
    /// vertex array, array buffer and switches as they were, but not what is bound to the other texture units.
    void Bind(const Texture& texture, int unit);

    /// The same for a picture of the interface. One that takes long to draw is spread over the frames that show it, and
    /// is clear until it is ready, unless the frame waits for its pictures.
    void BindPicture(const Texture& texture, int unit);

    /// Works until the deadline on a texture that is drawn once. True when it is ready, as any other is at once.
    bool Prepare(const Texture& texture, Deadline deadline);

    MeshBuffers& Buffers(const MeshRef& mesh);

    /// A target for this frame's use. It is kept while frames keep asking for it.
    RenderTarget& Target(const TargetFormat& format);

    /// Buffers for a picture that may take several frames. Those that are given back when it is done serve the next of
    /// a run, as fresh memory takes longer than drawing.
    std::unique_ptr<ViewBuffers> TakeBuffers(int shadowSize, const TargetFormat& format);
    void GiveBack(std::unique_ptr<ViewBuffers> buffers) { spareBuffers = std::move(buffers); }

    /// The context's one T, made at first use: the place for a painter's own buffers.
    template <class T>
    T& Kept() {
        std::shared_ptr<void>& slot = kept[typeid(T)];
        if (!slot) {
            slot = std::make_shared<T>();
        }
        return *static_cast<T*>(slot.get());
    }

    /// Covers the viewport with one triangle; for programs whose vertex shader places it.
    void DrawScreenTriangle();

    /// Resets the statistics and frees what is no longer wanted.
    void BeginFrame(bool waitsForPictures = true);

    /// Call after each draw call.
    void CountDraw(std::size_t triangles);

    FrameStatistics statistics;

private:
    struct ProgramEntry {
        std::string vertexFile;
        std::string fragmentFile;
        std::string features;
        std::unique_ptr<Program> program;
    };
    struct MeshEntry;
    struct TextureEntry;
    struct TargetEntry;

    TextureEntry& BindEntry(const Texture& texture, int unit);
    bool Refresh(const Texture& texture, TextureEntry& entry, Deadline deadline);
    void UploadCoverage(const Texture& texture, const TextureEntry& entry);
    bool Paint(const Texture& texture, TextureEntry& entry, Deadline deadline);
    bool ContinuePainting(const Texture& texture, TextureEntry& entry, const Destination& destination,
                          Deadline deadline);
    void BeginPixels();

    const bool isSoftware;
    bool waitsForPictures = true;
    std::optional<Deadline> pictureDeadline;  ///< Of this frame, from the first picture that was not ready.
    std::uint64_t frame = 1;
    int picturesUnderWay = 0;  ///< Of those that are drawn once. One may show another.
    int picturesBegun = 0;
    std::uint64_t lastPictureFrame = 0;
    VertexArray noVertices;
    std::vector<ProgramEntry> programs;
    std::unordered_map<const MeshData*, std::unique_ptr<MeshEntry>> meshes;
    std::unordered_map<const Texture*, std::unique_ptr<TextureEntry>> textures;
    std::vector<std::unique_ptr<TargetEntry>> targets;
    std::unique_ptr<ViewBuffers> spareBuffers;
    std::deque<Fence> flushes;  ///< Those whose pixels may still be in the making.
    std::unordered_map<std::type_index, std::shared_ptr<void>> kept;
};

}  // namespace Engine::Gpu
