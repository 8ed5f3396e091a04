#pragma once

#include <memory>

#include "engine/core/math.h"

namespace Engine {

namespace Gpu {
class Device;
}

/// Where frames go: a window, or a buffer off screen. It owns an OpenGL ES 3.0 context whose default framebuffer is the
/// screen. That framebuffer needs neither depth nor samples, since the 3D view has a target of its own.
class Display {
public:
    Display();
    virtual ~Display();

    /// Size of the default framebuffer, in pixels.
    virtual glm::ivec2 Size() const = 0;

    /// Makes the context current on this thread. False, with the reason logged, if there is no OpenGL to be had.
    virtual bool MakeCurrent() = 0;

    /// Shows what has been drawn.
    virtual void Present() = 0;

    /// A software driver still works on the pixels when the last call returns, and showing them waits for that. So it
    /// is put off until the next frame has been worked out, or until there is time to spare.
    void PresentSoon();
    /// Shows what PresentSoon has put off, if anything.
    void PresentOwed();

    /// Draws from now on as on a machine with or without a GPU, whatever it has.
    void Pretend(bool isSoftware);

    /// The context's programs, textures and buffers. The context must be current.
    Gpu::Device& Device();

    /// Call before the first context is made. A software driver starts a thread for each processor and often waits for
    /// all of them, one of which stands in line behind the game's own: so it gets one fewer, unless LP_NUM_THREADS says
    /// how many.
    static void SpareProcessor();

protected:
    /// Frees everything made in the context. A derived destructor calls this before it destroys the context.
    void ReleaseDevice();

private:
    std::unique_ptr<Gpu::Device> device;
    bool owesFrame = false;
};

}  // namespace Engine
