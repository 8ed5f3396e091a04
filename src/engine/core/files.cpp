/*
 * Reads and writes whole files through POSIX descriptors and returns failures as values that carry
 * errno. A write fills a temporary file beside the target and then renames it over the target.
 * Storage puts its folder before a name and leaves reading and writing to these functions.
 */
#include "engine/core/files.h"

#include <array>
#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include "engine/core/log.h"

namespace Engine {
namespace {

Error LastError(std::string_view action, const std::filesystem::path& path) {
    // Taken first, because the formatting below may change errno. For the same reason, callers
    // come here straight after the failed call.
    const int code = errno;
    return {fmt::format("cannot {} {}: {}", action, path.string(), std::generic_category().message(code)), code};
}

bool WriteAll(int descriptor, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(descriptor, content.data(), content.size());
        if (written < 0 && errno != EINTR) {
            return false;
        }
        // A short write leaves the rest for the next round: after 4 of 10 bytes, 6 remain. An
        // interrupted call returns -1 and removes nothing.
        content.remove_prefix(std::max<ssize_t>(written, 0));
    }
    return true;
}

}  // namespace

OpenFile::~OpenFile() {
    if (descriptor >= 0) {
        close(descriptor);
    }
}

Result<std::string> ReadFile(const std::filesystem::path& path) {
    const OpenFile file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (file.descriptor < 0) {
        return LastError("open", path);
    }
    std::string content;
    std::array<char, 65'536> buffer;
    // Only 0, the end of the file, ends the loop. A count of -1 enters the body, where an
    // interrupted read appends nothing and is tried again.
    while (const ssize_t count = read(file.descriptor, buffer.data(), buffer.size())) {
        if (count < 0 && errno != EINTR) {
            return LastError("read", path);
        }
        content.append(buffer.data(), std::max<ssize_t>(count, 0));
    }
    return content;
}

Result<> WriteFileAtomically(const std::filesystem::path& path, std::string_view content) {
    std::error_code reportedByTheNextStep;
    std::filesystem::create_directories(path.parent_path(), reportedByTheNextStep);

    // mkostemp replaces the six X's to make an unused name. The file must lie in the target's
    // folder, since rename cannot cross file systems.
    std::string temporary = path.string() + ".XXXXXX";
    const OpenFile file(mkostemp(temporary.data(), O_CLOEXEC));
    if (file.descriptor < 0) {
        return LastError("create", path);
    }
    // fsync has to come before rename. Otherwise the new name could reach the disk before the
    // content does.
    if (!WriteAll(file.descriptor, content) || fsync(file.descriptor) != 0 ||
        rename(temporary.c_str(), path.c_str()) != 0) {
        // Built before unlink, which may overwrite errno.
        const Error error = LastError("write", path);
        unlink(temporary.c_str());
        return error;
    }
    return {};
}

std::filesystem::path InstallFolder() {
    // The link leads to the running program, so "/opt/game/bin/app" gives "/opt/game". It is read
    // once, at the first call.
    static const std::filesystem::path folder =
        std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    return folder;
}

std::filesystem::path DataPath(std::string_view name) {
    return InstallFolder() / "share/morvask2-tables" / name;
}

bool Storage::Exists(std::string_view name) const {
    std::error_code ignored;
    return std::filesystem::exists(folder / name, ignored);
}

Result<std::string> Storage::Read(std::string_view name) const {
    return ReadFile(folder / name);
}

Result<> Storage::Write(std::string_view name, std::string_view content) const {
    return WriteFileAtomically(folder / name, content);
}

void Storage::Remove(std::string_view name) const {
    std::error_code problem;
    // A file that does not exist is no error here, so nothing is logged for it.
    std::filesystem::remove(folder / name, problem);
    if (problem) {
        Log::Warning("Cannot remove {}: {}", (folder / name).string(), problem.message());
    }
}

}  // namespace Engine
