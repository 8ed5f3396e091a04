#pragma once

#include <filesystem>
#include <string_view>

namespace Testing {

/// A new empty folder, removed with everything in it at the end.
class TemporaryFolder {
public:
    TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder();

    const std::filesystem::path& Path() const { return path; }

private:
    std::filesystem::path path;
};

/// "coop/task_complete" gives build/screens/coop/task_complete.png, and makes its folder.
std::filesystem::path ScreenshotPath(std::string_view name);

}  // namespace Testing
