/*
 * Makes unique temporary folders that go with their object, and lasting folders for screenshots.
 */
#include "support/basics/folders.h"

#include <cstdlib>
#include <stdexcept>
#include <string>

#include "engine/core/files.h"

namespace Testing {

TemporaryFolder::TemporaryFolder() {
    std::string pattern = std::filesystem::temp_directory_path() / "morvask-test-XXXXXX";
    // mkdtemp replaces the six X in place, so pattern is the real path only after success.
    if (!mkdtemp(pattern.data())) {
        throw std::runtime_error("cannot make " + pattern);
    }
    path = pattern;
}

TemporaryFolder::~TemporaryFolder() {
    // With an error code, a failed removal does not throw out of the destructor.
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
}

std::filesystem::path ScreenshotPath(std::string_view name) {
    std::filesystem::path path = Engine::InstallFolder() / "screens" / (std::string(name) + ".png");
    std::filesystem::create_directories(path.parent_path());
    return path;
}

}  // namespace Testing
