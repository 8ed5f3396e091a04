#pragma once

#include <span>
#include <utility>

#include <GLES3/gl3.h>

/// Thin wrappers that own OpenGL objects. Only engine/render includes the headers of this folder.
namespace Engine::Gpu {

/// Owns one OpenGL object, by its name. It is made and destroyed while its context is current.
template <auto Generate, auto Delete>
class Object {
public:
    Object() { Generate(1, &name); }
    ~Object() { Delete(1, &name); }
    Object(Object&& other) noexcept : name(std::exchange(other.name, 0)) {}
    Object& operator=(Object&& other) noexcept {
        std::swap(name, other.name);
        return *this;
    }

    GLuint Name() const { return name; }

private:
    GLuint name = 0;
};

using TextureObject = Object<glGenTextures, glDeleteTextures>;
using Framebuffer = Object<glGenFramebuffers, glDeleteFramebuffers>;
using Renderbuffer = Object<glGenRenderbuffers, glDeleteRenderbuffers>;

class Buffer : public Object<glGenBuffers, glDeleteBuffers> {
public:
    /// Binds the buffer and replaces all it holds.
    template <class Range>
    void Upload(GLenum target, const Range& items, GLenum usage = GL_STREAM_DRAW) {
        const auto bytes = std::as_bytes(std::span(items));
        glBindBuffer(target, Name());
        glBufferData(target, static_cast<GLsizeiptr>(bytes.size()), bytes.data(), usage);
    }
};

/// Lets code wait until everything that was drawn before the fence is done. Creating a fence also makes the driver
/// start on that work.
class Fence {
public:
    Fence();
    ~Fence() { glDeleteSync(sync); }
    Fence(Fence&& other) noexcept : sync(std::exchange(other.sync, nullptr)) {}
    Fence& operator=(Fence&& other) noexcept {
        std::swap(sync, other.sync);
        return *this;
    }

    void Wait() const;

private:
    GLsync sync;
};

/// The layout of one attribute in a vertex.
struct Attribute {
    GLuint location = 0;
    GLint components = 0;
    GLenum type = GL_FLOAT;
    size_t offset = 0;       ///< bytes
    bool normalized = true;  ///< integers become 0..1 or -1..1
};

class VertexArray : public Object<glGenVertexArrays, glDeleteVertexArrays> {
public:
    void Bind() const { glBindVertexArray(Name()); }

    /// Binds the array and points attributes at `buffer`. With a divisor of 1 they advance once for each instance.
    void Attach(const Buffer& buffer, size_t stride, std::initializer_list<Attribute> attributes, GLuint divisor = 0);

private:
    GLuint enabled = 0;  ///< One bit for each attribute that has been enabled and given its divisor.
};

/// Returns an offset into the bound buffer as the pointer that OpenGL expects.
const void* BufferOffset(std::size_t bytes);

/// Sets how the bound texture is filtered and wrapped.
void SetSampling(GLint minification, GLint magnification, GLint wrap);

void SetEnabled(GLenum capability, bool enabled);

/// Blending for colours that are already multiplied by their alpha.
void BlendPremultiplied();

}  // namespace Engine::Gpu
