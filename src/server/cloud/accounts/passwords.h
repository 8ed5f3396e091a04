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

/// Hashes passwords with Argon2id, on other threads because one hash takes tens of milliseconds. `Collect` delivers the
/// results. Network addresses take turns, so that a flood from one of them does not hold up the others.
class Passwords {
public:
    /// If `threadCount` is 0, `Collect` does the work. `wake` is called, from any thread, when a result is waiting.
    Passwords(int threadCount, bool cheap, std::function<void()> wake);
    ~Passwords();

    /// `onDone` gets nothing when memory has run out.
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
    std::deque<std::string> turns;                    ///< the addresses that have work waiting
    std::vector<Completion> finished;
    bool stopping = false;
    std::vector<std::jthread> threads;
};

}  // namespace Server::Cloud
