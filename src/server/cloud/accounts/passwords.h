#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace Server::Cloud {

/// Argon2id, on threads of its own because one hash takes tens of milliseconds. Outcomes are handed over in `Collect`.
class Passwords {
public:
    /// With no threads the work is done in `Collect`. `wake` is called, from any thread, when an outcome is waiting.
    Passwords(int threadCount, bool cheap, std::function<void()> wake);
    ~Passwords();

    /// So much is waiting that more should be turned away.
    bool IsBusy() const;
    /// Nothing when memory ran out.
    void Hash(std::string password, std::function<void(std::optional<std::string> hash)> onDone);
    void Verify(std::string password, std::string hash, std::function<void(bool matches)> onDone);
    void Collect();

private:
    using Completion = std::function<void()>;
    using Work = std::function<Completion()>;

    void Submit(Work work);
    void WorkUntilStopped();

    const bool cheap;
    const std::function<void()> wake;
    mutable std::mutex mutex;
    std::condition_variable workArrived;
    std::deque<Work> waiting;
    std::vector<Completion> finished;
    bool stopping = false;
    std::vector<std::jthread> threads;
};

}  // namespace Server::Cloud
