#include "engine/render/gpu/program.h"

#include <array>
#include <sstream>

#include "engine/core/files.h"
#include "engine/core/log.h"

namespace Engine::Gpu {
namespace {

constexpr GLsizei MaxMessageLength = 2048;

std::string ReadSource(std::string_view file) {
    constexpr std::string_view Directive = "#include \"";
    const Result<std::string> text = ReadFile(DataPath("shaders") / file);
    if (!text) {
        Log::Error("Shader {} cannot be read", file);
        return {};
    }
    std::istringstream lines(*text);
    std::string source;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with(Directive)) {
            source += ReadSource(line.substr(Directive.size(), line.rfind('"') - Directive.size()));
        } else {
            source += line + '\n';
        }
    }
    return source;
}

std::string Preamble(std::string_view features, bool forSoftware) {
    // Half the precision is enough for colours, and twice as fast on a phone. A software driver converts to half floats
    // and back. What holds places or depths says so itself.
    std::string preamble = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    preamble += forSoftware ? "#define SOFTWARE\n#define COLOR highp\nprecision highp sampler2D;\n"
                            : "#define COLOR mediump\nprecision mediump sampler2D;\n";
    std::istringstream words{std::string(features)};
    for (std::string word; words >> word;) {
        preamble += "#define " + word + '\n';
    }
    return preamble;
}

GLuint AttachShader(GLuint program, GLenum stage, std::string_view file, const std::string& preamble) {
    const std::string source = preamble + ReadSource(file);
    const char* text = source.c_str();
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char message[MaxMessageLength] = {};
        glGetShaderInfoLog(shader, MaxMessageLength, nullptr, message);
        Log::Error("Shader {} does not compile: {}\n{}", file, message, preamble);
    }
    glAttachShader(program, shader);
    glDeleteShader(shader);  // once it is detached
    return shader;
}

}  // namespace

Program::Program(std::string_view vertexFile, std::string_view fragmentFile, std::string_view features,
                 bool forSoftware)
    : name(glCreateProgram()) {
    const std::string preamble = Preamble(features, forSoftware);
    const std::array shaders{AttachShader(name, GL_VERTEX_SHADER, vertexFile, preamble),
                             AttachShader(name, GL_FRAGMENT_SHADER, fragmentFile, preamble)};
    glLinkProgram(name);
    // A driver keeps their sources, and what it has made of them, for as long as they are attached.
    for (const GLuint shader : shaders) {
        glDetachShader(name, shader);
    }
    GLint linked = GL_FALSE;
    glGetProgramiv(name, GL_LINK_STATUS, &linked);
    if (!linked) {
        char message[MaxMessageLength] = {};
        glGetProgramInfoLog(name, MaxMessageLength, nullptr, message);
        Log::Error("Shaders {} and {} [{}] do not link: {}", vertexFile, fragmentFile, features, message);
        glDeleteProgram(std::exchange(name, 0));
    }
}

Program::~Program() {
    glDeleteProgram(name);
}

void Program::Use() const {
    glUseProgram(name);
}

void Program::Set(std::string_view uniform, int value) {
    glUniform1i(Location(uniform), value);
}

void Program::Set(std::string_view uniform, float value) {
    glUniform1f(Location(uniform), value);
}

void Program::Set(std::string_view uniform, Vec2 value) {
    glUniform2f(Location(uniform), value.x, value.y);
}

void Program::Set(std::string_view uniform, Vec4 value) {
    glUniform4f(Location(uniform), value.x, value.y, value.z, value.w);
}

void Program::Set(std::string_view uniform, const Mat4& value) {
    glUniformMatrix4fv(Location(uniform), 1, GL_FALSE, &value[0][0]);
}

void Program::Set(std::string_view uniform, std::span<const Vec4> values) {
    glUniform4fv(Location(uniform), static_cast<GLsizei>(values.size()), reinterpret_cast<const float*>(values.data()));
}

GLint Program::Location(std::string_view uniform) {
    for (const auto& [known, location] : locations) {
        if (known.data() == uniform.data()) {
            return location;
        }
    }
    const GLint location = glGetUniformLocation(name, std::string(uniform).c_str());
    locations.emplace_back(uniform, location);
    return location;
}

}  // namespace Engine::Gpu
