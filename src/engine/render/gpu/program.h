#pragma once

#include <string_view>
#include <vector>

#include "engine/core/math.h"
#include "engine/render/gpu/objects.h"

namespace Engine::Gpu {

/// A linked pair of shaders from data/shaders. The files hold neither a version nor a precision line, and may
/// `#include "other.glsl"`. A shader that fails is logged, and its program draws nothing.
class Program {
public:
    /// `features` are words separated by spaces, each defined as a macro in both shaders.
    Program(std::string_view vertexFile, std::string_view fragmentFile, std::string_view features, bool forSoftware);
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    void Use() const;

    // The program must be in use. A uniform that it lacks is ignored. Names must be literals, because only views of
    // them are kept.
    void Set(std::string_view uniform, int value);
    void Set(std::string_view uniform, float value);
    void Set(std::string_view uniform, Vec2 value);
    void Set(std::string_view uniform, Vec4 value);
    void Set(std::string_view uniform, const Mat4& value);
    void Set(std::string_view uniform, std::span<const Vec4> values);

private:
    GLint Location(std::string_view uniform);

    GLuint name = 0;
    std::vector<std::pair<std::string_view, GLint>> locations;
};

}  // namespace Engine::Gpu
