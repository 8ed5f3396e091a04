#pragma once

#include <chrono>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/result.h"

namespace Server {

namespace Cloud {
class CloudServer;
}

struct OperatorCommand {
    using Arguments = std::span<const std::string>;

    const char* name;
    const char* usage;
    const char* description;
    std::size_t fewestArguments;
    std::size_t mostArguments;
    Engine::Result<std::string> (*run)(Cloud::CloudServer&, Arguments);
};

/// Reads "30m", "12h" or "7d".
std::optional<std::chrono::milliseconds> ParseDuration(std::string_view text);

/// What an operator can do to a running cloud.
std::span<const OperatorCommand> OperatorCommands();

/// `words` are a command's name and its arguments. Returns what to print.
Engine::Result<std::string> RunOperatorCommand(Cloud::CloudServer& cloud, const std::vector<std::string>& words);

}  // namespace Server
