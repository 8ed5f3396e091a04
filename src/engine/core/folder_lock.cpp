/*
 * Holds an exclusive flock on a file named "lock" in the folder for as long as the FolderLock
 * lives. The file stays behind afterwards; only the lock on it counts.
 */
#include "engine/core/folder_lock.h"

#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/stat.h>

namespace Engine {

FolderLock::FolderLock(const std::filesystem::path& folder)
    : file(open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR)) {}

Result<std::unique_ptr<FolderLock>> FolderLock::Take(const std::filesystem::path& folder) {
    auto lock = std::make_unique<FolderLock>(folder);
    // LOCK_NB fails at once instead of waiting. If open failed, flock is skipped and errno still
    // has open's reason.
    if (lock->file.descriptor >= 0 && flock(lock->file.descriptor, LOCK_EX | LOCK_NB) == 0) {
        return lock;
    }
    const int reason = errno;
    return Error{fmt::format("Cannot lock {}: {}", folder.string(), std::generic_category().message(reason)), reason};
}

}  // namespace Engine
