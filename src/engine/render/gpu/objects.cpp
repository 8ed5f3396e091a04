/*
 * Carries out fences, vertex attribute setup, and small changes to texture sampling and blending.
 * Apart from fences, these functions act on whatever is bound in the current context, so callers
 * bind their texture first.
 */
#include "engine/render/gpu/objects.h"

namespace Engine::Gpu {

Fence::Fence() : sync(glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)) {
    // Wait passes no flush flag, so a fence still queued on the client's side might never be
    // signalled.
    glFlush();
}

void Fence::Wait() const {
    glClientWaitSync(sync, 0, GL_TIMEOUT_IGNORED);
}

void VertexArray::Attach(const Buffer& buffer, size_t stride, std::initializer_list<Attribute> attributes,
                         GLuint divisor) {
    Bind();
    // glVertexAttribPointer stores the buffer bound here in the vertex array.
    glBindBuffer(GL_ARRAY_BUFFER, buffer.Name());
    for (const Attribute& attribute : attributes) {
        // Location 2 uses bit 4. Attaching again may change a location's buffer and layout, but it
        // keeps its first divisor.
        if (const GLuint bit = 1U << attribute.location; (enabled & bit) == 0) {
            enabled |= bit;
            glEnableVertexAttribArray(attribute.location);
            glVertexAttribDivisor(attribute.location, divisor);
        }
        glVertexAttribPointer(attribute.location, attribute.components, attribute.type,
                              attribute.normalized && attribute.type != GL_FLOAT, static_cast<GLsizei>(stride),
                              BufferOffset(attribute.offset));
    }
}

const void* BufferOffset(std::size_t bytes) {
    return reinterpret_cast<const void*>(bytes);  // NOLINT(performance-no-int-to-ptr): it is never read through
}

void SetSampling(GLint minification, GLint magnification, GLint wrap) {
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, minification);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, magnification);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
}

void SetEnabled(GLenum capability, bool enabled) {
    if (enabled) {
        glEnable(capability);
    } else {
        glDisable(capability);
    }
}

void BlendPremultiplied() {
    glEnable(GL_BLEND);
    // Half-transparent red, (0.5, 0, 0, 0.5), over white gives (1, 0.5, 0.5).
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

}  // namespace Engine::Gpu
