#include "online/cloud/protocol.h"

#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "online/cloud/path.h"

namespace Online::Cloud::Protocol {
namespace {

/// The depth of the deepest tree, and some more for placeholders and for the message around the tree.
constexpr int MaxNesting = MaxTreeDepth + 4;

/// Tests the depth before any JSON is built, because copying or printing deeply nested JSON could overflow the stack.
bool IsNestedTooDeeply(std::string_view text) {
    int depth = 0;
    bool inString = false;
    for (std::size_t i = 0; i < text.size() && depth <= MaxNesting; ++i) {
        const char c = text[i];
        if (c == '"') {
            inString = !inString;
        } else if (inString) {
            i += c == '\\' ? 1 : 0;
        } else if (c == '[' || c == '{') {
            ++depth;
        } else if (c == ']' || c == '}') {
            --depth;
        }
    }
    return depth > MaxNesting;
}

}  // namespace

std::optional<Engine::Json> Decode(std::string_view message) {
    if (IsNestedTooDeeply(message)) {
        return std::nullopt;
    }
    Engine::Json json = Engine::Json::parse(message, nullptr, /*allow_exceptions=*/false);
    if (!json.is_object()) {
        return std::nullopt;
    }
    return std::make_optional(std::move(json));
}

std::string Encode(const Engine::Json& message) {
    return message.dump(-1, ' ', false, Engine::Json::error_handler_t::replace);
}

}  // namespace Online::Cloud::Protocol
