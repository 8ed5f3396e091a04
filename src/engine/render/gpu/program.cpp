#include "engine/render/gpu/program.h"

#include <array>
#include <sstream>

#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine/core/text.h"

namespace Engine::Gpu {
namespace {

constexpr GLsizei MaxMessageLength = 2048;

/// A shader's text, and the files that it was put together from.
struct Source {
    /// Drivers' messages name files by number. These numbers are higher than any line's, to tell the two apart.
    static constexpr std::size_t FirstFile = 10'000;

    std::string text;
    std::vector<std::string> files;

    void Add(std::string_view file) {
        constexpr std::string_view Directive = "#include \"";
        const Result<std::string> content = ReadFile(DataPath("shaders") / file);
        if (!content) {
            Log::Error("Shader {} cannot be read", file);
            return;
        }
        const std::size_t number = FirstFile + files.size();
        files.emplace_back(file);
        text += fmt::format("#line 1 {}\n", number);
        std::istringstream lines(*content);
        int lineNumber = 1;
        for (std::string line; std::getline(lines, line); ++lineNumber) {
            if (line.starts_with(Directive)) {
                Add(line.substr(Directive.size(), line.rfind('"') - Directive.size()));
                text += fmt::format("#line {} {}\n", lineNumber + 1, number);
            } else {
                text += line + '\n';
            }
        }
    }

    /// A driver's message, with names in place of its numbers: "lighting.glsl:12".
    std::string WithNames(std::string message) const {
        for (std::size_t index = 0; index < files.size(); ++index) {
            message = ReplaceAll(message, fmt::format("{}:", FirstFile + index), files[index] + ':');
        }
        return message;
    }
};

std::string Preamble(std::string_view features, bool forSoftware) {
    // Half precision is enough for colours, and twice as fast on a phone. A software driver would convert to half
    // floats and back, so it gets full precision. Variables for positions or depths request it themselves.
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
    Source source{preamble};
    source.Add(file);
    const char* text = source.text.c_str();
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char message[MaxMessageLength] = {};
        glGetShaderInfoLog(shader, MaxMessageLength, nullptr, message);
        Log::Error("Shader {} does not compile: {}\n{}", file, source.WithNames(message), preamble);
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
    // As long as a shader is attached, the driver keeps its source and compiled form.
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
