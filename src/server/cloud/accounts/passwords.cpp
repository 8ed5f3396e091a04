/*
 * Moves password work off the caller's thread and brings the results back to it. `Hash` and
 * `Verify` queue a job under the client's address, a worker runs it, and `Collect` calls the
 * finished callbacks. The mutex guards the queues, the results and `stopping`. An address is in
 * `turns` exactly once while it has work in `waiting`, and `TakeNext` depends on that.
 */
#include "server/cloud/accounts/passwords.h"

#include <sodium.h>

#include "online/transport/secrets.h"

namespace Server::Cloud {
namespace {

std::optional<std::string> HashNow(const std::string& password, bool cheap) {
    std::array<char, crypto_pwhash_argon2id_STRBYTES> hash{};
    const auto passes = cheap ? crypto_pwhash_argon2id_OPSLIMIT_MIN : crypto_pwhash_argon2id_OPSLIMIT_INTERACTIVE;
    const auto memory = cheap ? crypto_pwhash_argon2id_MEMLIMIT_MIN : crypto_pwhash_argon2id_MEMLIMIT_INTERACTIVE;
    if (crypto_pwhash_argon2id_str(hash.data(), password.data(), password.size(), passes, memory) != 0) {
        return std::nullopt;
    }
    return hash.data();
}

}  // namespace

Passwords::Passwords(int threadCount, bool cheap, std::function<void()> wake) : cheap(cheap), wake(std::move(wake)) {
    // Must come before the threads start, because their work uses libsodium.
    Online::PrepareCryptography();
    for (int i = 0; i < threadCount; ++i) {
        threads.emplace_back([this] { WorkUntilStopped(); });
    }
}

// Only asks the threads to stop. They are joined when `threads`, the last member, is destroyed
// first, after this lock is released. Work still waiting is dropped, and its `onDone` is never
// called.
Passwords::~Passwords() {
    const std::scoped_lock lock(mutex);
    stopping = true;
    workArrived.notify_all();
}

void Passwords::Hash(const std::string& peer, std::string password,
                     std::function<void(std::optional<std::string>)> onDone) {
    Submit(peer, [this, password = std::move(password), onDone = std::move(onDone)]() -> Completion {
        return std::bind_front(onDone, HashNow(password, cheap));
    });
}

void Passwords::Verify(const std::string& peer, std::string password, std::string hash,
                       std::function<void(bool)> onDone) {
    Submit(peer, [password = std::move(password), hash = std::move(hash), onDone = std::move(onDone)]() -> Completion {
        return std::bind_front(onDone,
                               crypto_pwhash_argon2id_str_verify(hash.c_str(), password.data(), password.size()) == 0);
    });
}

void Passwords::Collect() {
    std::unique_lock lock(mutex);
    while (threads.empty() && !turns.empty()) {
        finished.push_back(TakeNext()());
    }
    const std::vector<Completion> due = std::exchange(finished, {});
    // The callbacks may submit new work, which locks the same mutex, so it must be free by now.
    lock.unlock();
    for (const Completion& complete : due) {
        complete();
    }
}

void Passwords::Submit(const std::string& peer, Work work) {
    const std::scoped_lock lock(mutex);
    std::deque<Work>& queue = waiting[peer];
    if (queue.empty()) {
        turns.push_back(peer);
    }
    queue.push_back(std::move(work));
    workArrived.notify_one();
}

Passwords::Work Passwords::TakeNext() {
    // The caller holds the mutex, and `turns` is not empty. If A has two jobs and B one, the order
    // is A, B, A.
    const auto next = waiting.find(turns.front());
    turns.pop_front();
    Work work = std::move(next->second.front());
    next->second.pop_front();
    if (next->second.empty()) {
        waiting.erase(next);
    } else {
        turns.push_back(next->first);
    }
    return work;
}

void Passwords::WorkUntilStopped() {
    std::unique_lock lock(mutex);
    while (true) {
        workArrived.wait(lock, [this] { return stopping || !turns.empty(); });
        if (stopping) {
            return;
        }
        const Work work = TakeNext();
        lock.unlock();
        Completion completion = work();
        lock.lock();
        finished.push_back(std::move(completion));
        // Runs with the mutex held, so it must not call back into this object.
        wake();
    }
}

}  // namespace Server::Cloud
