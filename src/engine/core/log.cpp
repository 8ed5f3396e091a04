/*
 * Sends each message to the terminal and to the registered Listeners. One Output, made at first
 * use, holds the logger, the listeners and the switches, and its mutex guards them all. A Listener
 * enters the list by address when constructed and leaves it when destroyed.
 */
#include "engine/core/log.h"

#include <memory>
#include <mutex>
#include <vector>

#include <spdlog/logger.h>
#include <spdlog/sinks/ansicolor_sink.h>

namespace Engine::Log {
namespace {

struct Output {
    Output() { terminal.set_pattern("%H:%M:%S.%e %^%-7l%$ %v"); }

    // Recursive, so that a handler may itself log on the same thread.
    std::recursive_mutex mutex;
    // The "_st" sink does no locking of its own and relies on the mutex above.
    spdlog::logger terminal{"morvask", std::make_shared<spdlog::sinks::ansicolor_stderr_sink_st>()};
    std::vector<Listener*> listeners;
    bool enabled = true;
    bool verbose = false;
};

Output& TheOutput() {
    static Output output;
    return output;
}

spdlog::level::level_enum TerminalLevel(Level level) {
    switch (level) {
        case Level::Info: return spdlog::level::info;
        case Level::Warning: return spdlog::level::warn;
        default: return spdlog::level::err;
    }
}

}  // namespace

void Write(Level level, std::string_view message) {
    Output& output = TheOutput();
    const std::scoped_lock lock(output.mutex);
    // The switches concern the terminal alone, and `verbose` wins over a disabled one. Listeners
    // get the message either way.
    if (output.enabled || output.verbose) {
        output.terminal.log(TerminalLevel(level), message);
    }
    // Handlers run under the lock and must not create or destroy a Listener, which would change
    // the vector during this loop.
    for (Listener* listener : output.listeners) {
        listener->handler(level, message);
    }
}

void WriteFormatted(Level level, fmt::string_view format, fmt::format_args arguments) {
    Write(level, fmt::vformat(format, arguments));
}

void SetEnabled(bool enabled) {
    const std::scoped_lock lock(TheOutput().mutex);
    TheOutput().enabled = enabled;
}

void SetVerbose(bool verbose) {
    const std::scoped_lock lock(TheOutput().mutex);
    TheOutput().verbose = verbose;
}

Listener::Listener(std::function<void(Level, std::string_view)> handler) : handler(std::move(handler)) {
    const std::scoped_lock lock(TheOutput().mutex);
    TheOutput().listeners.push_back(this);
}

Listener::~Listener() {
    // Waits until a Write on another thread has finished, so the handler is not destroyed while
    // that thread runs it.
    const std::scoped_lock lock(TheOutput().mutex);
    std::erase(TheOutput().listeners, this);
}

}  // namespace Engine::Log
