#pragma once

#include <optional>
#include <string>
#include <vector>

#include <sys/types.h>

#include "support/basics/folders.h"

namespace Testing {

/// A real program, started without a shell. It is ended with this object.
class ChildProcess {
public:
    /// `environment` holds NAME=value entries that replace the test's own.
    explicit ChildProcess(std::vector<std::string> command, std::vector<std::string> environment = {});
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;
    ~ChildProcess();

    /// The next line of its output and error streams, or nothing once they are closed.
    std::optional<std::string> ReadLine();
    void Signal(int number) const;
    /// Waits for the program's end. Returns its exit status, or 128 plus the signal that ended it.
    int Wait();

private:
    pid_t id = -1;
    int output = -1;
    std::optional<int> status;
};

/// An X server of the test's own, whose mouse and keyboard xdotool can use.
class VirtualDesktop {
public:
    VirtualDesktop();

    /// The value for DISPLAY.
    const std::string& Name() const { return name; }
    /// Runs xdotool and returns the first line that it prints.
    std::string Do(std::vector<std::string> arguments) const;
    /// The X server's own memory of the screen, in the X window dump format.
    std::filesystem::path ScreenFile() const { return folder.Path() / "Xvfb_screen0"; }

private:
    TemporaryFolder folder;
    ChildProcess server;
    std::string name;
};

}  // namespace Testing
