/*
 * Sets up OpenGL ES 3 on an EGL pixel buffer, so that frames can be drawn without a window. The
 * EGL objects are made on demand: the first `MakeCurrent` creates the context, and a surface
 * follows whenever there is none. `Resize` therefore just drops the surface, and the next
 * `MakeCurrent` makes one of the new size while the context and its GPU objects live on.
 */
#include "engine/render/offscreen_display.h"

#include "engine/core/log.h"

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

namespace Engine {

/// The EGL display belongs to the whole process. Other contexts use it, so it is never terminated.
struct OffscreenDisplay::Context {
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLConfig config = nullptr;
    EGLContext context = EGL_NO_CONTEXT;
    EGLSurface surface = EGL_NO_SURFACE;

    Context() {
        LimitDriverThreads();
        display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        // A failed step leaves `context` at EGL_NO_CONTEXT, which `MakeCurrent` later turns into
        // false.
        if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API)) {
            return;
        }
        // clang-format off
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT,
                                 EGL_RED_SIZE, 8, EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_ALPHA_SIZE, 8, EGL_NONE};
        // clang-format on
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        EGLint found = 0;
        // EGL also reports success when no config matches, so the count must be checked as well.
        if (eglChooseConfig(display, wanted, &config, 1, &found) && found > 0) {
            context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        }
    }

    ~Context() {
        if (context != EGL_NO_CONTEXT) {
            DropSurface();
            eglDestroyContext(display, context);
        }
    }

    void DropSurface() {
        // EGL keeps a surface alive as long as it is current, so it is released before it is
        // destroyed.
        if (eglGetCurrentContext() == context) {
            eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        }
        if (surface != EGL_NO_SURFACE) {
            eglDestroySurface(display, surface);
            surface = EGL_NO_SURFACE;
        }
    }

    bool MakeCurrent(glm::ivec2 size) {
        if (context == EGL_NO_CONTEXT) {
            return false;
        }
        if (surface == EGL_NO_SURFACE) {
            const EGLint extent[] = {EGL_WIDTH, size.x, EGL_HEIGHT, size.y, EGL_NONE};
            surface = eglCreatePbufferSurface(display, config, extent);
        }
        return surface != EGL_NO_SURFACE && eglMakeCurrent(display, surface, surface, context);
    }
};

OffscreenDisplay::OffscreenDisplay(glm::ivec2 size) : size(size) {}

OffscreenDisplay::~OffscreenDisplay() {
    // Runs while `context` still exists, because members are destroyed after this body.
    ReleaseDevice();
}

void OffscreenDisplay::Resize(glm::ivec2 newSize) {
    // The same size keeps the surface.
    if (context && newSize != size) {
        context->DropSurface();
    }
    size = newSize;
}

bool OffscreenDisplay::MakeCurrent() {
    if (!context) {
        context = std::make_unique<Context>();
    }
    if (!context->MakeCurrent(size)) {
        Log::Error("OpenGL ES 3.0 is not available off screen (EGL error {:#x})", eglGetError());
        return false;
    }
    return true;
}

void OffscreenDisplay::Present() {
    // A pixel buffer has nothing to swap, so waiting for the driver is all that remains.
    glFinish();
}

}  // namespace Engine
