#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/core/result.h"

namespace Engine {

/// Owns a file descriptor and closes it. A negative descriptor means that opening failed.
class OpenFile {
public:
    explicit OpenFile(int descriptor) : descriptor(descriptor) {}
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    ~OpenFile();

    const int descriptor;
};

Result<std::string> ReadFile(const std::filesystem::path& path);
/// Replaces the file in one step, so that a crash leaves the old content or the new. Only its owner can read it.
/// Makes missing folders.
Result<> WriteFileAtomically(const std::filesystem::path& path, std::string_view content);

/// The folder that holds bin/ and share/, both in a build and after an installation.
std::filesystem::path InstallFolder();
/// DataPath("catalogue/weapons.json")
std::filesystem::path DataPath(std::string_view name);

/// One player's private files, by plain name. The folder is created at the first write.
class Storage {
public:
    explicit Storage(std::filesystem::path folder) : folder(std::move(folder)) {}

    const std::filesystem::path& Folder() const { return folder; }
    bool Exists(std::string_view name) const;
    Result<std::string> Read(std::string_view name) const;
    /// As WriteFileAtomically.
    Result<> Write(std::string_view name, std::string_view content) const;
    void Remove(std::string_view name) const;

private:
    std::filesystem::path folder;
};

}  // namespace Engine
