/// Declares the JSON type. Source files that use its members include <nlohmann/json.hpp>.
#pragma once

#include <string_view>

#include <nlohmann/json_fwd.hpp>

#include "engine/core/result.h"

namespace Engine {

using Json = nlohmann::json;

/// The failure says where the text is wrong.
Result<Json> ParseJson(std::string_view text);
/// Reads a JSON file from data/. The failure names the file.
Result<Json> ReadDataJson(std::string_view name);

}  // namespace Engine
