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
    bool isTexture = false;  ///< If true, the top row comes first, and alpha is straight.
};

/// A mesh as the GPU holds it. Attributes 0 to 3 are position, normal, colour and UV; 4 and 5 are the skin.
struct MeshBuffers {
    explicit MeshBuffers(const MeshData& mesh);

    void AttachTo(VertexArray& array, bool withSkin) const;
    /// Draws with the vertex array to which the buffers were last attached.
    void Draw(MeshSection section, std::size_t copies) const;

    Buffer vertices;
    Buffer skin;
    Buffer indices;
    bool hasWideIndices = false;
};

/// Whether the current context draws on the CPU.
bool IsDriverSoftware();

/// Everything made in one OpenGL context. Things are uploaded at first use and freed once their source is gone.
class Device {
public:
    explicit Device(bool isSoftware = IsDriverSoftware());
    ~Device();

    /// Whether the CPU draws in place of a GPU.
    bool IsSoftware() const { return isSoftware; }

    /// Builds the program at first use, and makes it the one in use.
    Program& Use(std::string_view vertexFile, std::string_view fragmentFile, std::string_view features = {});

    /// Binds the texture. If it is new or has changed, first uploads it, or draws it if it is a picture made on the
    /// GPU. Drawing keeps the framebuffer, viewport, program, vertex array, array buffer and enabled capabilities, but
    /// may change what is bound to other texture units.
    void Bind(const Texture& texture, int unit);

    /// Like Bind, for a picture of the interface. One that takes long to draw is spread over the frames that show it.
    /// Until it is ready it is transparent, unless the frame waits for its pictures.
    void BindPicture(const Texture& texture, int unit);

    /// Goes on drawing a texture that is made on the GPU, until the deadline. Returns true when it is ready. Other
    /// textures are ready at once.
    bool Prepare(const Texture& texture, Deadline deadline);

    MeshBuffers& Buffers(const MeshRef& mesh);

    /// Returns a target for this frame's use. It is kept while frames keep asking for it.
    RenderTarget& Target(const TargetFormat& format);

    /// Returns buffers for a picture that may take several frames. Give them back when it is done, and the next picture
    /// gets them, because fresh memory takes longer than drawing.
    std::unique_ptr<ViewBuffers> TakeBuffers(int shadowSize, const TargetFormat& format);
    void ReturnBuffers(std::unique_ptr<ViewBuffers> buffers) { spareBuffers = std::move(buffers); }

    /// Returns the context's only T, made at first use. Painters keep their own buffers this way.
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

    /// Resets the statistics and frees unused resources.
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
    /// The time limit for this frame's pictures. The first picture that is not ready sets it.
    std::optional<Deadline> pictureDeadline;
    std::uint64_t frame = 1;
    int picturesUnderWay = 0;  ///< Pictures that are being drawn. One may show another.
    int picturesBegun = 0;
    std::uint64_t lastPictureFrame = 0;
    VertexArray noVertices;
    std::vector<ProgramEntry> programs;
    std::unordered_map<const MeshData*, std::unique_ptr<MeshEntry>> meshes;
    std::unordered_map<const Texture*, std::unique_ptr<TextureEntry>> textures;
    std::vector<std::unique_ptr<TargetEntry>> targets;
    std::unique_ptr<ViewBuffers> spareBuffers;
    std::deque<Fence> flushes;  ///< Flushes whose pixels may not be finished yet.
    std::unordered_map<std::type_index, std::shared_ptr<void>> kept;
};

}  // namespace Engine::Gpu
