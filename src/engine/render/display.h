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

    /// Makes the context current on this thread. False, with the reason logged, if OpenGL is not available.
    virtual bool MakeCurrent() = 0;

    virtual void Present() = 0;

    /// Shows the frame. With a software driver, puts that off until the next frame has been prepared or there is time
    /// to spare, because such a driver still draws pixels when its last call returns.
    void PresentSoon();
    /// Shows what PresentSoon has put off, if anything.
    void PresentPending();

    /// Draws from now on as if the machine had a GPU, or as if it had none.
    void TreatAsSoftware(bool isSoftware);

    /// The context's programs, textures and buffers. The context must be current.
    Gpu::Device& Device();

    /// Leaves one of four or more processors to the game's own thread, unless LP_NUM_THREADS is set. A software driver
    /// starts a thread for each processor and often waits for all of them, so one that shares the game's processor
    /// holds up the rest. Call it before the first context is made.
    static void LimitDriverThreads();

protected:
    /// Frees everything made in the context. A derived destructor calls this before it destroys the context.
    void ReleaseDevice();

private:
    std::unique_ptr<Gpu::Device> device;
    bool hasPendingFrame = false;
};

}  // namespace Engine
