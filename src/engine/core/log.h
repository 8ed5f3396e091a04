/// The process's log. Safe from any thread. An error means a fault in the program or its content: tests fail on one.
#pragma once

#include <functional>
#include <string_view>

#include <fmt/core.h>

namespace Engine::Log {

enum class Level { Info, Warning, Error };

void Write(Level level, std::string_view message);
void WriteFormatted(Level level, fmt::string_view format, fmt::format_args arguments);

template <class... Arguments>
void Info(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
    WriteFormatted(Level::Info, format, fmt::make_format_args(arguments...));
}

template <class... Arguments>
void Warning(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
    WriteFormatted(Level::Warning, format, fmt::make_format_args(arguments...));
}

template <class... Arguments>
void Error(fmt::format_string<Arguments...> format, Arguments&&... arguments) {
    WriteFormatted(Level::Error, format, fmt::make_format_args(arguments...));
}

/// Switches the output to the terminal on or off. Listeners get every message regardless.
void SetEnabled(bool enabled);
/// Keeps the output to the terminal on, whatever SetEnabled is told.
void SetVerbose(bool verbose);

/// Receives every message for as long as it exists.
class Listener {
public:
    explicit Listener(std::function<void(Level, std::string_view)> handler);
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;
    ~Listener();

private:
    friend void Write(Level level, std::string_view message);

    std::function<void(Level, std::string_view)> handler;
};

}  // namespace Engine::Log
