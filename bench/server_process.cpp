/*
 * Runs a server in a forked child and reads its memory and processor time from /proc. The child
 * sends its address back through a pipe, and the constructor blocks until it arrives, so clients
 * can connect as soon as the object exists. The destructor ends the child.
 */
#include "server_process.h"

#include <array>
#include <csignal>
#include <fstream>
#include <iterator>

#include <fmt/format.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/text.h"

namespace Bench {
namespace {

// NOLINTNEXTLINE(bugprone-exception-escape): a fault must end the child, or it would run the other benchmarks.
[[noreturn]] void RunChild(const ServerProcess::Serve& serve, int pipeEnd) noexcept {
    // Has the kernel kill the child when its parent ends, so a crashed benchmark leaves no server
    // running.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    serve([pipeEnd](const std::string& address) {
        std::ignore = write(pipeEnd, address.data(), address.size());
        close(pipeEnd);
    });
    std::abort();
}

}  // namespace

ServerProcess::ServerProcess(const Serve& serve) {
    std::array<int, 2> pipeEnds{};
    std::ignore = pipe(pipeEnds.data());
    process = fork();
    if (process == 0) {
        RunChild(serve, pipeEnds[1]);
    }
    // With the parent's copy of the write end closed, the read below returns even if the child
    // dies before it announces, and the address is then empty.
    close(pipeEnds[1]);
    // Zero-filled and read one byte short, so the text always ends in a zero.
    std::array<char, 256> text{};
    std::ignore = read(pipeEnds[0], text.data(), text.size() - 1);
    close(pipeEnds[0]);
    address = text.data();
}

ServerProcess::~ServerProcess() {
    kill(process, SIGKILL);
    // Collects the killed child, which would otherwise stay as a zombie.
    waitpid(process, nullptr, 0);
}

double ServerProcess::Megabytes() const {
    constexpr double BytesPerMegabyte = 1e6;
    std::size_t total = 0;
    std::size_t resident = 0;
    // Both values are in pages: 2,000 resident pages of 4,096 bytes make 8.192 MB.
    std::ifstream(fmt::format("/proc/{}/statm", process)) >> total >> resident;
    return static_cast<double>(resident) * static_cast<double>(getpagesize()) / BytesPerMegabyte;
}

double ServerProcess::ProcessorSeconds() const {
    std::ifstream file(fmt::format("/proc/{}/stat", process));
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    constexpr std::size_t UserTime = 11;  // index of the field, counted after the name; the system time follows
    const std::vector<std::string_view> fields = Engine::Split(std::string_view(text).substr(text.find(") ") + 2), ' ');
    const int ticks = Engine::ParseInt(fields.at(UserTime)).value() + Engine::ParseInt(fields.at(UserTime + 1)).value();
    return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
}

}  // namespace Bench
