/// The JSON type by name. Source files that look inside one include <nlohmann/json.hpp>.
#pragma once

#include <string_view>

#include <nlohmann/json_fwd.hpp>

#include "engine/core/result.h"

namespace Engine {

using Json = nlohmann::json;

/// The failure says where the text is wrong.
Result<Json> ParseJson(std::string_view text);
/// Reads a table of data/. The failure names the file.
Result<Json> ReadDataJson(std::string_view name);

}  // namespace Engine
