/*
 * Prepares the folders that hold the server's data, and keeps each secret in a file that is made
 * once and read from then on.
 */
#include "server/cloud/settings.h"

#include "engine/core/files.h"
#include "online/transport/secrets.h"

namespace Server::Cloud {

Engine::Result<std::string> LoadOrCreateSecret(const std::filesystem::path& folder, std::string_view name) {
    const std::filesystem::path file = folder / Layout::Keys / name;
    // Made even if the file exists, because its length is the measure for the stored secret below.
    const std::string fresh = Online::NewSecret();
    std::error_code unreadable;
    // If the check itself fails, nothing is written, so an existing secret is not replaced by a
    // new one.
    if (!std::filesystem::exists(file, unreadable) && !unreadable) {
        if (const Engine::Result<> written = Engine::WriteFileAtomically(file, fresh); !written) {
            return written.Failure();
        }
    }
    Engine::Result<std::string> secret = Engine::ReadFile(file);
    if (secret && secret->size() < fresh.size()) {
        return Engine::Error{"The key is damaged: " + file.string()};
    }
    return secret;
}

Engine::Result<> PrepareFolder(const std::filesystem::path& folder) {
    std::error_code error;
    // True only if the folder was made now, so one that existed keeps its permissions.
    if (std::filesystem::create_directories(folder, error)) {
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all, error);
    }
    if (error) {
        return Engine::Error{fmt::format("Cannot make {}: {}", folder.string(), error.message())};
    }
    return {};
}

Engine::Result<> PrepareDataFolder(const std::filesystem::path& folder) {
    for (const char* inner : {"", Layout::Keys, Layout::Files, Layout::Mail}) {
        if (Engine::Result<> prepared = PrepareFolder(folder / inner); !prepared) {
            return prepared;
        }
    }
    return {};
}

}  // namespace Server::Cloud
