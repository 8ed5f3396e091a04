// Feeds the cloud server's message handling. Each line of an input is one message; its first byte chooses the sender:
// 'a' and 'b' are signed-in users, 'g' and 'p' an HTTPS GET and POST, and any other a connection that has said nothing
// yet. "@a" stands for the id of user a.
//
//     cmake --preset fuzz && cmake --build build-fuzz --target fuzz_cloud && mkdir -p build-fuzz/found
//     build-fuzz/bin/fuzz_cloud -max_total_time=300 build-fuzz/found tests/fuzz/cloud/corpus
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "online/cloud/protocol.h"
#include "online/transport/secrets.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace {

using Engine::Json;
namespace Protocol = Online::Cloud::Protocol;

void Require(bool holds, std::string_view what) {
    if (!holds) {
        fmt::print(stderr, "Broken: {}\n", what);
        std::abort();
    }
}

class Arena {
public:
    Arena() { Engine::Log::SetEnabled(false); }

    void Run(std::string_view input) {
        Testing::Must(world.server->Set("Open", nullptr));
        Testing::Must(world.server->Set("Private/victim", treasure));
        const auto first = Connect();
        const auto second = Connect();
        const auto stranger = Connect();
        const std::string firstId = SignIn(*first);
        SignIn(*second);

        for (const std::string_view line : Engine::Split(input, '\n')) {
            const std::string text = Engine::ReplaceAll(line.substr(line.empty() ? 0 : 1), "@a", firstId);
            if (line.starts_with('g') || line.starts_with('p')) {
                world.Request(line.starts_with('g') ? Online::HttpRequest{"GET", text}
                                                    : Online::HttpRequest{"POST", "/reset", text});
            } else {
                (line.starts_with('a') ? first : line.starts_with('b') ? second : stranger)->Send(text);
            }
        }
        world.RunFor(std::chrono::milliseconds(300));

        for (Online::WebSocket* socket : {first.get(), second.get(), stranger.get()}) {
            while (const std::optional<std::string> message = socket->Receive()) {
                Require(Protocol::Decode(*message).has_value(), "a client can read what the server sends");
                Require(message->find(treasure) == std::string::npos, "another's node stays secret");
            }
        }
        Require(world.Stored("Private/victim") == treasure, "another's node stays as it is");
    }

private:
    std::unique_ptr<Online::WebSocket> Connect() { return world.RawConnector().Connect(world.address); }

    /// Also shows that no earlier input has harmed the server.
    std::string SignIn(Online::WebSocket& socket) {
        const Json hello = {
            {"id", 1}, {"op", "hello"}, {"version", Protocol::Version}, {"instance", Online::NewSecret()}};
        socket.Send(hello.dump());
        socket.Send(R"({"id":2,"op":"signInAsGuest"})");
        world.server->Pump();
        std::ignore = socket.Receive();
        return Json::parse(socket.Receive().value()).at("ok").at("userId");
    }

    const std::string treasure = Online::NewSecret();
    const Engine::Log::Listener failOnError{[](Engine::Log::Level level, std::string_view message) {
        Require(level != Engine::Log::Level::Error, message);
    }};
    Testing::CloudWorld world{Testing::Wire::Simulated,
                              Testing::WithSampleGame(Testing::Must(Server::Cloud::GameDefinition())),
                              {.attemptsPerHost = std::numeric_limits<int>::max()}};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const auto arena = std::make_unique<Arena>();
    arena->Run({reinterpret_cast<const char*>(data), size});
    return 0;
}
