// What clans ask of the cloud: the lists of the discovery pages, and a change of a full clan, which is judged as a
// whole. A time runs from the client's request to its parsed answer, both ends on one thread and without a network.
#include <benchmark/benchmark.h>

#include "cloud_process.h"
#include "rules/clan_records.h"
#include "rules/user_tree.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace {

namespace Clan = Kestrum::Morvask2::Clan;
using namespace Server::Cloud;
using Testing::Must;

constexpr int FewClans = 100;
constexpr int ManyClans = 10'000;
constexpr int MembersOfEach = 20;
constexpr int NewestClans = 50;
constexpr int FoundByTag = 100;
constexpr char FullClan[] = "full";

/// A cloud with `clanCount` clans, and another clan that has room for one more member.
class ClanCloud {
public:
    explicit ClanCloud(int clanCount) : player(world.NewGuest("player")), playerId(player.CurrentUser()->id) {
        constexpr int ClansPerCommit = 1'000;
        for (int first = 0; first < clanCount; first += ClansPerCommit) {
            Must(world.server->Transact([&](Transaction& tree) {
                for (int index = first; index < std::min(first + ClansPerCommit, clanCount); ++index) {
                    Bench::PutClan(tree, fmt::format("clan{}", index), fmt::format("{:04X}", index), MembersOfEach);
                }
                return Result<>();
            }));
        }
        Must(world.server->Transact([&](Transaction& tree) {
            Bench::PutClan(tree, FullClan, "FULL", Clan::CLAN_MAX_SIZE - 1);
            tree.Set(UserPath(playerId, UserTree::RegisterIsComplete), 1);
            return Result<>();
        }));
    }

    double NewestMilliseconds() {
        return Find(Query(Roots::ClanDataPublic, "Profile/Details/CreationTime").Last(NewestClans), NewestClans);
    }

    double TagSearchMilliseconds() {
        const Query tags(Roots::ClanDataPublic, "Profile/Summary/Tag");
        return Find(Query(tags).StartAt("00").EndAt("00\uF8FF").First(FoundByTag), FoundByTag);
    }

    /// How long joining takes. The player leaves again, which is not counted.
    double JoinMilliseconds() {
        const Path member = Path(Roots::ClanDataPublic) / FullClan / "Members" / playerId;
        const Path ownClan = UserPath(playerId, UserTree::Clan);
        const double joining = MillisecondsOf([&] {
            Must(world.Await(player.Update(
                {{member, {{"JoinDate", Online::Cloud::ServerTime()}, {"Role", 0}}}, {ownClan, FullClan}})));
        });
        Must(world.Await(player.Update({{member, nullptr}, {ownClan, nullptr}})));
        return joining;
    }

private:
    static double MillisecondsOf(const std::function<void()>& work) {
        const Engine::SystemClock clock;
        const Engine::Duration start = clock.Now();
        work();
        return 1e3 * Engine::ToSeconds(clock.Now() - start);
    }

    double Find(const Query& query, std::size_t expected) {
        return MillisecondsOf([&] {
            if (Must(world.Await(player.Read(Query(query).Show("Profile").Count("Members")))).ChildCount() !=
                expected) {
                throw std::runtime_error("The query found another number of clans");
            }
        });
    }

    // No limit on requests, as one client asks more than a player could.
    Testing::CloudWorld world{Testing::Wire::Simulated, Must(GameDefinition()), Limits{.requestBurst = 1e12}};
    Testing::CloudWorld::Client& player;
    const std::string playerId;
};

void Clans(benchmark::State& state) {
    ClanCloud few(FewClans);
    ClanCloud many(ManyClans);
    double newest = 0;
    double byTag = 0;
    double amongFew = 0;
    double joining = 0;
    for ([[maybe_unused]] auto iteration : state) {
        newest += many.NewestMilliseconds();
        byTag += many.TagSearchMilliseconds();
        amongFew += few.NewestMilliseconds() + few.TagSearchMilliseconds();
        joining += many.JoinMilliseconds();
    }
    const auto count = static_cast<double>(state.iterations());
    state.counters["newest_ms"] = newest / count;
    state.counters["query_ms"] = std::max(newest, byTag) / count;
    state.counters["growth"] = (newest + byTag) / amongFew;
    state.counters["join_ms"] = joining / count;
}
BENCHMARK(Clans)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
