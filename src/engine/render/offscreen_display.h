#pragma once

#include "engine/render/display.h"

namespace Engine {

/// A display without a window, for tests and tools. It costs nothing until the first frame is drawn to it.
class OffscreenDisplay final : public Display {
public:
    explicit OffscreenDisplay(glm::ivec2 size = {1280, 720});
    ~OffscreenDisplay() override;

    void Resize(glm::ivec2 newSize);

    glm::ivec2 Size() const override { return size; }
    bool MakeCurrent() override;

    /// Waits until the frame is drawn, so that timing a frame means something.
    void Present() override;

private:
    struct Context;

    glm::ivec2 size;
    std::unique_ptr<Context> context;
};

}  // namespace Engine
