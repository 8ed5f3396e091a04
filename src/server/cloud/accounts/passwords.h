#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace Server::Cloud {

/// Argon2id, on threads of its own because one hash takes tens of milliseconds. Outcomes are handed over in `Collect`.
/// Network addresses take turns, so that a crowd from one of them keeps nobody else waiting.
class Passwords {
public:
    /// With no threads the work is done in `Collect`. `wake` is called, from any thread, when an outcome is waiting.
    Passwords(int threadCount, bool cheap, std::function<void()> wake);
    ~Passwords();

    /// Nothing when memory ran out.
    void Hash(const std::string& peer, std::string password,
              std::function<void(std::optional<std::string> hash)> onDone);
    void Verify(const std::string& peer, std::string password, std::string hash,
                std::function<void(bool matches)> onDone);
    void Collect();

private:
    using Completion = std::function<void()>;
    using Work = std::function<Completion()>;

    void Submit(const std::string& peer, Work work);
    Work TakeNext();
    void WorkUntilStopped();

    const bool cheap;
    const std::function<void()> wake;
    std::mutex mutex;
    std::condition_variable workArrived;
    std::map<std::string, std::deque<Work>> waiting;  ///< by address
    std::deque<std::string> turns;                    ///< the addresses that have some
    std::vector<Completion> finished;
    bool stopping = false;
    std::vector<std::jthread> threads;
};

}  // namespace Server::Cloud
