/*
 * Copies the keys, the public files and the database of a server's folder into a new folder. Both
 * paths are checked before anything is written. The subfolders are then copied entry by entry, and
 * the database goes last, through `Sqlite::CopyTo` instead of as a plain file. Exceptions from
 * these steps become an `Error`, after a destination that this call made has been removed.
 */
#include "server/host/backup.h"

#include <algorithm>

#include <fmt/format.h>

#include "server/cloud/settings.h"
#include "server/cloud/sqlite.h"
#include "server/host/running_host.h"

namespace Server {
namespace {

using Engine::Error;
using Engine::Result;
namespace Files = std::filesystem;
namespace Layout = Cloud::Layout;

Result<> CheckFolders(const Files::path& folder, const Files::path& destination) {
    if (Result<> found = FindData(folder); !found) {
        return found;
    }
    if (Files::exists(Files::symlink_status(destination))) {
        return Error{fmt::format("{} exists already", destination.string())};
    }
    // The copy must not lie in a folder that it copies, because it would never end. Among the public files, anyone
    // could also download its keys.
    const Files::path place = Files::weakly_canonical(Files::absolute(destination));
    for (const char* inner : {Layout::Keys, Layout::Files}) {
        const Files::path copied = Files::canonical(folder / inner);
        // Compares whole path components: a copy to `/srv/a/b` is refused when `/srv/a` is copied,
        // but one to `/srv/ab` is not.
        if (std::ranges::mismatch(copied, place).in1 == copied.end()) {
            return Error{fmt::format("The copy cannot lie inside {}", copied.string())};
        }
    }
    return {};
}

/// Copies entry by entry, so that a failure names the file.
void Copy(const Files::path& from, const Files::path& to) {
    // The status is that of the link itself, so a link to a folder is copied as a link. Following
    // it could lead round in a circle.
    if (!Files::is_directory(Files::symlink_status(from))) {
        Files::copy(from, to, Files::copy_options::copy_symlinks);
        return;
    }
    Files::create_directory(to, from);
    for (const Files::directory_entry& entry : Files::directory_iterator(from)) {
        Copy(entry, to / entry.path().filename());
    }
}

}  // namespace

Result<> BackUp(const Files::path& folder, const Files::path& destination) {
    bool isMade = false;
    const auto fail = [&](const std::string& reason) {
        if (std::error_code ignored; isMade) {
            Files::remove_all(destination, ignored);
        }
        return Error{reason};
    };
    try {
        if (Result<> sound = CheckFolders(folder, destination); !sound) {
            return sound;
        }
        if (Result<> prepared = Cloud::PrepareFolder(destination); !prepared) {
            return prepared;
        }
        // Stays false until the folder has been prepared and found empty, so an earlier failure,
        // or a folder that somebody else has filled meanwhile, deletes nothing.
        isMade = Files::is_empty(destination);
        for (const char* inner : {Layout::Keys, Layout::Files}) {
            Copy(folder / inner, destination / inner);
        }
        Cloud::Sqlite(folder / Layout::Database, /*flush=*/true).CopyTo(destination / Layout::Database);
        return {};
    } catch (const Files::filesystem_error& failure) {
        return fail(fmt::format("Cannot copy {}: {}", failure.path1().string(), failure.code().message()));
    } catch (const std::exception& failure) {
        return fail(failure.what());
    }
}

}  // namespace Server
