#pragma once

#include <filesystem>
#include <memory>

#include "engine/core/files.h"

namespace Engine {

/// Lets one process at a time use a folder. The system releases the lock however the process ends.
class FolderLock {
public:
    /// Fails with the code EWOULDBLOCK while another process holds the lock.
    static Result<std::unique_ptr<FolderLock>> Take(const std::filesystem::path& folder);

    explicit FolderLock(const std::filesystem::path& folder);

private:
    OpenFile file;
};

}  // namespace Engine
