#include "cloud_process.h"

#include "rules/names.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace Bench {

using namespace Server::Cloud;
using Testing::Must;

namespace {

constexpr int StoredPlayers = 10'000;
constexpr int PlayersPerCommit = 500;

void Populate(CloudServer& server) {
    const Rules::Leaves record = Rules::DefaultUserRecord(0);
    for (int first = 0; first < StoredPlayers; first += PlayersPerCommit) {
        Must(server.Transact([&](Transaction& tree) {
            for (int index = first; index < first + PlayersPerCommit; ++index) {
                for (const auto& [route, value] : record) {
                    tree.Set(UserPath(fmt::format("u{:016x}", index), Path(route)), value);
                }
            }
            return Result<>();
        }));
    }
}

}  // namespace

ServerProcess::Serve ServeCloud(std::filesystem::path folder, Limits limits) {
    return [folder = std::move(folder), limits](const auto& announce) {
        const Engine::SystemClock clock;
        Online::WebAddress address{.port = 0};
        auto listener = Testing::ListenOnLoopback(folder, address);
        const auto server = Must(CloudServer::Start({.folder = folder / "server", .limits = limits},
                                                    Must(GameDefinition()), clock, std::move(listener)));
        Populate(*server);
        announce(address.ToString());
        while (true) {
            server->Pump(std::chrono::milliseconds(100));
        }
    };
}

std::vector<Write> FinishedRecord(const std::string& userId) {
    std::vector<Write> writes;
    for (const auto& [route, value] : Rules::DefaultUserRecord(0)) {
        writes.push_back({UserPath(userId, Path(route)), value});
    }
    const std::string name = userId.substr(0, Rules::LongestUsername);
    writes.push_back({Path(Roots::Usernames) / name, userId});
    writes.push_back({UserPath(userId, UserTree::Username), name});
    writes.push_back({UserPath(userId, UserTree::RegisterIsComplete), Online::Cloud::ServerTime()});
    return writes;
}

}  // namespace Bench
