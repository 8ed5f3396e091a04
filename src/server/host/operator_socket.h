#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <thread>

#include "engine/core/files.h"

namespace Server {

/// Takes operators' commands on a Unix socket in the server's folder, which only the server's own user can open. One
/// connection carries one command: a JSON array of words, answered by {"output": text} or {"error": text}.
class OperatorSocket {
public:
    /// Called on the socket's own thread.
    using Handler = std::function<Engine::Result<std::string>(const std::vector<std::string>& words)>;

    /// The caller must hold the folder's lock, because a socket that is already there is replaced.
    static Engine::Result<std::unique_ptr<OperatorSocket>> Open(const std::filesystem::path& folder, Handler handler);
    ~OperatorSocket();

    /// The `code` of the failure when a process has the socket open and does not answer.
    static constexpr int NoAnswer = -2;

    /// Has the server that runs in `folder` carry out a command. Gives up after some seconds.
    static Engine::Result<std::string> Send(const std::filesystem::path& folder, const std::vector<std::string>& words);

private:
    OperatorSocket(std::filesystem::path file, Handler handler);

    void ServeUntilShutDown();

    const std::filesystem::path file;
    const Handler handler;
    const Engine::OpenFile listening;
    std::jthread thread;
};

}  // namespace Server
