/*
 * Kills a cloud server again and again and checks from the clients' side what has survived. The
 * server runs in a forked child, while six writers in the test process send updates of several
 * paths and count those sent and those acknowledged. After each restart on the same folder the
 * stored counters are compared with these two numbers. The fork needs a process without clients,
 * so a round starts the server first, creates the clients next and drops them before it ends.
 */
#include <csignal>

#include <gtest/gtest.h>
#include <sys/prctl.h>
#include <sys/wait.h>

#include "engine/core/random.h"
#include "online/transport/tls_web.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using namespace Server::Cloud;
using Online::Cloud::Client;
using Testing::Must;

/// A server in a process of its own, on real sockets and with real flushes, which is killed at the end.
class DoomedServer {
public:
    /// Forks, so nothing else in this process may have a thread or a database open.
    explicit DoomedServer(const std::filesystem::path& folder) {
        std::array<int, 2> pipeEnds{};
        EXPECT_EQ(pipe(pipeEnds.data()), 0);
        process = fork();
        if (process == 0) {
            Serve(folder, pipeEnds[1]);
        }
        // With this copy of the writing end closed, a child that dies before it has written ends
        // the read below with 0, instead of leaving it to wait.
        close(pipeEnds[1]);
        std::array<char, 256> text{};
        EXPECT_GT(read(pipeEnds[0], text.data(), text.size() - 1), 0);
        close(pipeEnds[0]);
        address = Online::WebAddress::Parse(text.data()).value();
    }

    ~DoomedServer() {
        // SIGKILL cannot be caught, so the child cannot flush or close anything. The wait makes
        // sure that it is gone before the next server opens the same folder.
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }

    Online::WebAddress address{.port = 0};

private:
    // NOLINTNEXTLINE(bugprone-exception-escape): a fault must end the child, or it would run the other tests.
    [[noreturn]] void Serve(const std::filesystem::path& folder, int addressPipe) noexcept {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        const Engine::SystemClock clock;
        const auto server = Must(CloudServer::Start({.folder = folder / "server"}, Testing::WithSampleGame(), clock,
                                                    Testing::ListenOnLoopback(folder, address)));
        const std::string text = address.ToString();
        std::ignore = write(addressPipe, text.data(), text.size());
        while (true) {
            server->Pump(100ms);
        }
    }

    pid_t process = 0;
};

/// One player, who keeps several updates on their way. Each counts up under two roots and adds an entry to a list.
struct Writer {
    void TopUp() {
        // Answers are taken in the order of sending. A failed one is dropped without being
        // counted.
        for (; !underWay.empty() && underWay.front().IsReady(); underWay.pop_front()) {
            acknowledged += underWay.front().Get() ? 1 : 0;
        }
        while (writing && underWay.size() < 4) {
            const Json one = Online::Cloud::Increment(1);
            // The test sets sent to the stored count in each round, so the keys go on from there:
            // with 7 entries stored, the next key is 8 and replaces nothing.
            underWay.push_back(
                client->Update({{shared / "count", one}, {own / "list" / ++sent, true}, {own / "count", one}}));
        }
    }

    std::optional<Client> client;
    Path shared;
    Path own;
    std::deque<Online::Cloud::Answer<>> underWay;
    bool writing = false;
    std::int64_t sent = 0;
    std::int64_t acknowledged = 0;
};

TEST(CloudCrash, TwentyKillsLoseNoAcknowledgedWriteAndTearNoUpdate) {
    constexpr int Kills = 20;
    const Testing::TemporaryFolder folder;
    const Engine::SimulatedClock stoppedClock;  // however slow the machine, no client gives up
    Engine::Random random;
    std::array<Writer, 6> writers;
    const auto runUntil = [&](const std::function<bool()>& condition) {
        for (const auto hopeless = std::chrono::steady_clock::now() + 120s; !condition();
             std::this_thread::sleep_for(100us)) {
            if (std::chrono::steady_clock::now() > hopeless) {
                throw std::runtime_error("The server stopped answering");
            }
            for (Writer& writer : writers) {
                writer.client->Pump();
                writer.TopUp();
            }
        }
    };
    const auto await = [&](const auto& answer) {
        runUntil([&] { return answer.IsReady(); });
        return Must(answer.Get());
    };

    // The extra round is there to check what the twentieth kill has left.
    for (int round = 0; round <= Kills; ++round) {
        SCOPED_TRACE(fmt::format("after {} kills", round));
        std::optional<DoomedServer> server(folder.Path());
        for (std::size_t i = 0; i < writers.size(); ++i) {
            writers[i].client.emplace(Online::Cloud::ClientSettings{server->address, folder.Path() / std::to_string(i)},
                                      stoppedClock, Online::MakeTlsConnector());
        }
        for (Writer& writer : writers) {
            const std::string userId =
                round == 0 ? await(writer.client->SignInAsGuest()).id : writer.client->CurrentUser()->id;
            writer.shared = Path("Open") / userId;
            writer.own = Path("Private") / userId;
            const Snapshot own = await(writer.client->Read(writer.own));
            const std::int64_t count = own.Child("count").AsInt64().value_or(0);
            // An update whose answer was lost may or may not be stored. With 10 sent and 7
            // acknowledged, a count from 7 to 10 is right.
            ASSERT_GE(count, writer.acknowledged);
            ASSERT_LE(count, writer.sent);
            // One update adds a list entry and raises both counters, so a difference between the
            // three would mean that part of an update was stored without the rest.
            ASSERT_EQ(std::ssize(own.Child("list").Children()), count);
            ASSERT_EQ(await(writer.client->Read(writer.shared / "count")).AsInt64().value_or(0), count);
            ASSERT_EQ(own.Child("crashes").AsInt().value_or(0), round)
                << "the on-disconnect write runs once for each crash";
            writer.sent = writer.acknowledged = count;
            await(writer.client->SetOnDisconnect(writer.own / "crashes", Online::Cloud::Increment(1)));
        }

        const std::int64_t goal = writers[0].acknowledged + random.Int(1, 40);
        std::ranges::for_each(writers, [](Writer& writer) { writer.writing = true; });
        runUntil([&] { return writers[0].acknowledged >= goal; });
        // The clients are not pumped during this pause, so the kill meets the server at a random
        // point of its work on what they have sent.
        std::this_thread::sleep_for(std::chrono::microseconds(random.Int(0, 1'000)));
        server.reset();
        std::ranges::for_each(writers, [](Writer& writer) { writer.writing = false; });
        // TopUp collects the last answers here. The next round compares with acknowledged, so it
        // has to be final before the clients go.
        runUntil(
            [&] { return std::ranges::all_of(writers, [](const Writer& writer) { return writer.underWay.empty(); }); });
        std::ranges::for_each(writers, [](Writer& writer) { writer.client.reset(); });
    }
}

}  // namespace
