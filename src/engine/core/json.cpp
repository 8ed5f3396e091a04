/*
 * Parses JSON into Results, turning the library's exceptions into Errors so that callers need no
 * try block.
 */
#include "engine/core/json.h"

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/files.h"

namespace Engine {

Result<Json> ParseJson(std::string_view text) {
    try {
        return Json::parse(text);
    } catch (const Json::exception& problem) {
        return Error{problem.what()};
    }
}

Result<Json> ReadDataJson(std::string_view name) {
    const Result<std::string> text = ReadFile(DataPath(name));
    if (!text) {
        return text.Failure();
    }
    Result<Json> parsed = ParseJson(*text);
    if (!parsed) {
        // The parser knows only the text, so the name is added here. A failed read already carries
        // its path.
        return Error{fmt::format("data/{}: {}", name, parsed.Failure().message)};
    }
    return parsed;
}

}  // namespace Engine
