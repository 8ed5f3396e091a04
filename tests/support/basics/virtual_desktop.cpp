/*
 * Starts programs as child processes and reads what they print through a pipe; on top of that it
 * runs an Xvfb server and sends it input with xdotool. ReadLine blocks until a line or the end of
 * the stream comes, and Wait collects the child once and keeps its status. The display number read
 * from the server becomes the DISPLAY of each xdotool run.
 */
#include "support/basics/virtual_desktop.h"

#include <algorithm>
#include <csignal>
#include <stdexcept>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/text.h"

namespace Testing {
namespace {

// The pointers lead into the strings of `texts`, which must stay alive and unchanged while they
// are used. The null at the end is the terminator that argument and environment lists need.
std::vector<char*> Pointers(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    pointers.reserve(texts.size() + 1);
    for (std::string& text : texts) {
        pointers.push_back(text.data());
    }
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

ChildProcess::ChildProcess(std::vector<std::string> command, std::vector<std::string> environment) {
    for (char** inherited = environ; *inherited; ++inherited) {
        const std::string_view entry = *inherited;
        // The name keeps its '=', so an own "HOME=/x" replaces HOME but not an inherited HOMEPAGE.
        const std::string_view name = entry.substr(0, entry.find('=') + 1);
        if (std::ranges::none_of(environment, [&](const std::string& own) { return own.starts_with(name); })) {
            environment.emplace_back(entry);
        }
    }

    int ends[2];
    // Close-on-exec keeps the pipe's own descriptors out of the child; the copies made by dup2
    // lack the flag and stay open.
    if (pipe2(ends, O_CLOEXEC) != 0) {
        throw std::runtime_error("cannot make a pipe");
    }
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDERR_FILENO);
    const int failure = posix_spawnp(&id, command[0].c_str(), &actions, nullptr, Pointers(command).data(),
                                     Pointers(environment).data());
    posix_spawn_file_actions_destroy(&actions);
    // While this writing end stayed open here, ReadLine would never see the end of the stream.
    close(ends[1]);
    output = ends[0];
    if (failure != 0) {
        // A constructor that throws gets no destructor call, so the reading end is closed here.
        close(output);
        throw std::runtime_error("cannot start " + command[0]);
    }
}

ChildProcess::~ChildProcess() {
    Signal(SIGTERM);
    Wait();
    close(output);
}

std::optional<std::string> ChildProcess::ReadLine() {
    std::string line;
    // Reading single bytes leaves all that follows the line in the pipe for the next call.
    for (char letter = 0; read(output, &letter, 1) == 1; line += letter) {
        if (letter == '\n') {
            return line;
        }
    }
    // A last line without a line break is still returned.
    return line.empty() ? std::nullopt : std::optional(line);
}

void ChildProcess::Signal(int number) const {
    // Once the child has been waited for, its id may belong to another process.
    if (!status) {
        kill(id, number);
    }
}

int ChildProcess::Wait() {
    if (!status) {
        int raw = 0;
        waitpid(id, &raw, 0);
        // An end by SIGTERM, signal 15, gives 143.
        status = WIFEXITED(raw) ? WEXITSTATUS(raw) : 128 + WTERMSIG(raw);
    }
    return *status;
}

VirtualDesktop::VirtualDesktop()
    : server({"Xvfb", "-displayfd", "1", "-screen", "0", "1920x1080x24", "-nolisten", "tcp", "-noreset", "-fbdir",
              folder.Path()}) {
    // Xvfb prints its display's number when it is ready, perhaps after some warnings.
    while (const std::optional<std::string> line = server.ReadLine()) {
        if (Engine::ParseInt(*line)) {
            name = ":" + *line;
            return;
        }
    }
    throw std::runtime_error("Xvfb did not start");
}

std::string VirtualDesktop::Do(std::vector<std::string> arguments) const {
    arguments.insert(arguments.begin(), "xdotool");
    ChildProcess tool(std::move(arguments), {"DISPLAY=" + name});
    std::string answer = tool.ReadLine().value_or("");
    tool.Wait();
    return answer;
}

}  // namespace Testing
