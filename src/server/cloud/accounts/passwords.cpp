#include "server/cloud/accounts/passwords.h"

#include <sodium.h>

#include "online/transport/secrets.h"

namespace Server::Cloud {
namespace {

constexpr std::size_t MaxWaiting = 128;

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
    Online::PrepareCryptography();
    for (int i = 0; i < threadCount; ++i) {
        threads.emplace_back([this] { WorkUntilStopped(); });
    }
}

Passwords::~Passwords() {
    const std::scoped_lock lock(mutex);
    stopping = true;
    workArrived.notify_all();
}

bool Passwords::IsBusy() const {
    const std::scoped_lock lock(mutex);
    return waiting.size() >= MaxWaiting;
}

void Passwords::Hash(std::string password, std::function<void(std::optional<std::string>)> onDone) {
    Submit([this, password = std::move(password), onDone = std::move(onDone)]() -> Completion {
        return std::bind_front(onDone, HashNow(password, cheap));
    });
}

void Passwords::Verify(std::string password, std::string hash, std::function<void(bool)> onDone) {
    Submit([password = std::move(password), hash = std::move(hash), onDone = std::move(onDone)]() -> Completion {
        return std::bind_front(onDone,
                               crypto_pwhash_argon2id_str_verify(hash.c_str(), password.data(), password.size()) == 0);
    });
}

void Passwords::Collect() {
    std::unique_lock lock(mutex);
    for (; threads.empty() && !waiting.empty(); waiting.pop_front()) {
        finished.push_back(waiting.front()());
    }
    const std::vector<Completion> due = std::exchange(finished, {});
    lock.unlock();
    for (const Completion& complete : due) {
        complete();
    }
}

void Passwords::Submit(Work work) {
    const std::scoped_lock lock(mutex);
    waiting.push_back(std::move(work));
    workArrived.notify_one();
}

void Passwords::WorkUntilStopped() {
    std::unique_lock lock(mutex);
    while (true) {
        workArrived.wait(lock, [this] { return stopping || !waiting.empty(); });
        if (stopping) {
            return;
        }
        const Work work = std::move(waiting.front());
        waiting.pop_front();
        lock.unlock();
        Completion completion = work();
        lock.lock();
        finished.push_back(std::move(completion));
        wake();
    }
}

}  // namespace Server::Cloud
