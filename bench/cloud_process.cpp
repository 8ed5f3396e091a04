/*
 * Fills a cloud server with players and clans, then pumps it for as long as its process lives.
 * ServeCloud merely packs its arguments into a callable. The server is started, filled and
 * announced when that callable runs, in that order, so whoever receives the address finds the data
 * already stored. PutClan and FinishedRecord build single records and can be used without
 * ServeCloud.
 */
#include "cloud_process.h"

#include "rules/clan_rules.h"
#include "rules/names.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace Bench {

using namespace Server::Cloud;
namespace Clan = Kestrum::Morvask2::Clan;
using Testing::Must;

namespace {

constexpr int StoredPlayers = 10'000;
constexpr int PlayersPerCommit = 500;

// Players are committed 500 at a time, so 10,000 take 20 transactions, while each clan has one of
// its own. StoredPlayers must stay a multiple of PlayersPerCommit, because the inner loop does not
// check the total: 10,200 would store 10,500.
void Populate(CloudServer& server, int clans) {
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
    for (int index = 0; index < clans; ++index) {
        Must(server.Transact([&](Transaction& tree) {
            PutClan(tree, fmt::format("clan{}", index), fmt::format("{:04X}", index), Clan::CLAN_MAX_SIZE);
            return Result<>();
        }));
    }
}

}  // namespace

void PutClan(Transaction& tree, const std::string& id, const std::string& tag, int memberCount) {
    Clan::Profile profile{.Summary = {"The clan " + tag, tag}};
    profile.Details.Description = "We hunt every evening and take whoever keeps his helmet on.";
    profile.Details.MinimumLevel = 1;
    Clan::ClanData clan = Clan::NewClan("u0000000000000000", profile, tree.Now());
    // The founder above is index 0, so the loop starts at 1: a memberCount of 3 adds
    // u0000000000000001 and u0000000000000002. Populate formats its ids alike, so these members
    // are stored players.
    for (int index = 1; index < memberCount; ++index) {
        clan.PublicClanData.Members[fmt::format("u{:016x}", index)] = {tree.Now(), Clan::DefaultRole};
    }
    tree.Set(Path(Roots::ClanDataPublic) / id, ToJson(clan.PublicClanData, {}));
    tree.Set(Path(Roots::ClanDataPrivate) / id, ToJson(clan.PrivateClanData, {}));
}

ServerProcess::Serve ServeCloud(std::filesystem::path folder, Limits limits, int clans) {
    // Captured by value, since the callable runs after ServeCloud has returned.
    return [folder = std::move(folder), limits, clans](const auto& announce) {
        const Engine::SystemClock clock;
        Online::WebAddress address{.port = 0};
        auto listener = Testing::ListenOnLoopback(folder, address);
        const auto server = Must(CloudServer::Start({.folder = folder / "server", .limits = limits},
                                                    Must(GameDefinition()), clock, std::move(listener)));
        Populate(*server, clans);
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
    // The name is the start of the id, so ids must differ within LongestUsername characters, or
    // two players claim one entry under Usernames.
    const std::string name = userId.substr(0, Rules::LongestUsername);
    writes.push_back({Path(Roots::Usernames) / name, userId});
    writes.push_back({UserPath(userId, UserTree::Username), name});
    writes.push_back({UserPath(userId, UserTree::RegisterIsComplete), Online::Cloud::ServerTime()});
    return writes;
}

}  // namespace Bench
