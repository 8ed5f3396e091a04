#include "online/cloud/local_services.h"

#include <fstream>

#include "online/cloud/protocol.h"

namespace Online::Cloud {
namespace {

/// When the log is longer than this, it is renamed and a new one begins. Only one old log is kept.
constexpr std::uintmax_t MaxLogBytes = 1024 * 1024;

}  // namespace

Answer<> GameServices::Initialize(std::string environmentName) {
    environment = std::move(environmentName);
    return Engine::Resolved(Engine::Result<>());
}

Answer<> GameServices::SignInAnonymously() {
    signedIn = true;
    return Engine::Resolved(Engine::Result<>());
}

Analytics::Analytics(std::filesystem::path folder, const Engine::Clock& clock)
    : storage(std::move(folder)), clock(clock) {}

void Analytics::SetUserId(std::string id) {
    userId = std::move(id);
}

void Analytics::SetSessionTimeout(Engine::Duration timeout) {
    sessionTimeout = timeout;
}

void Analytics::Log(std::string_view event, const std::map<std::string, std::int64_t>& parameters) {
    if (!lastEventAt || clock.Now() - *lastEventAt > sessionTimeout) {
        sessionStart = clock.UnixMilliseconds();
    }
    lastEventAt = clock.Now();

    // An event that cannot be written is dropped without telling the player.
    const std::filesystem::path file = storage.Folder() / FileName;
    std::error_code missing;
    std::filesystem::create_directories(storage.Folder(), missing);
    if (std::filesystem::file_size(file, missing) > MaxLogBytes && !missing) {
        std::filesystem::rename(file, file.string() + ".old", missing);
    }
    const Engine::Json line = {{"time", clock.UnixMilliseconds()},
                               {"session", sessionStart},
                               {"user", userId},
                               {"event", event},
                               {"parameters", parameters}};
    std::ofstream(file, std::ios::app) << Protocol::Encode(line) << '\n';
}

}  // namespace Online::Cloud
