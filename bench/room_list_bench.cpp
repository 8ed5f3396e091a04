/*
 * Measures the main cost of a room browser on one simulated player. A watch on that player's
 * frames feeds a list of times in milliseconds, and the benchmark sends room updates through the
 * relay service's event. The three phases share this list, so each must start with it empty: the
 * arrival, then frames without news, then frames with one changed room each.
 */
#include <algorithm>

#include <benchmark/benchmark.h>

#include "frame_watch.h"
#include "game/services/rooms/room_settings.h"
#include "online/replication/relay_service.h"
#include "support/playtest/room_steps.h"

using namespace Testing;

namespace {

std::vector<Online::RoomListing> Rooms(int count) {
    std::vector<Online::RoomListing> rooms;
    for (int number = 0; number < count; ++number) {
        rooms.push_back({.name = std::to_string(100'000 + number),
                         .open = true,
                         .visible = true,
                         .playerCount = 1,
                         .maxPlayers = 6,
                         .properties = Kestrum::Networking::NewRoom({.tasks = "111"}, 6, "Night patrol").properties});
    }
    return rooms;
}

/// The browser of a busy region. "arrival_ms" is the CPU time of the frame in which the list arrives, "quiet_ms" that
/// of a typical frame in which nothing changes, and "change_ms" the same while one room changes in each frame.
void RoomList(benchmark::State& state) {
    constexpr int Frames = 60;
    for ([[maybe_unused]] auto iteration : state) {
        Playtest world;
        Player& player = world.PlayerInMenu("wolf");
        std::vector<double> frames;
        const Bench::FrameWatch watch(world, player, [&](double seconds) { frames.push_back(1000 * seconds); });
        // Gives the upper median, index 30 of 60 sorted times, so a few slow frames don't sway it.
        // It also empties the list for the next phase, and throws if 30 or fewer frames were
        // noted.
        const auto typical = [&] {
            std::ranges::sort(frames);
            return std::exchange(frames, {}).at(Frames / 2);
        };
        OpenRoomBrowser(player);
        world.RunFor(1s);

        std::vector<Online::RoomListing> rooms = player.Inside([&] { return Rooms(static_cast<int>(state.range(0))); });
        const auto tell = [&](const std::vector<Online::RoomListing>& changed) {
            player.Inside([&] { Online::Relay().roomListUpdated.Call(changed); });
        };
        frames.clear();
        const double start = Bench::ThreadSeconds();
        tell(rooms);
        // The update is sent outside the world's step, so its time is taken here and added to that
        // of the frame that follows.
        const double building = 1000 * (Bench::ThreadSeconds() - start);
        world.Step();
        state.counters["arrival_ms"] = building + frames.back();
        world.RunFor(1s);

        frames.clear();
        for (int frame = 0; frame < Frames; ++frame) {
            world.Step();
        }
        state.counters["quiet_ms"] = typical();
        for (int frame = 0; frame < Frames; ++frame) {
            // Spreads the changes over the whole list: with 750 rooms, frame 1 changes room 12 and
            // frame 59 room 737.
            Online::RoomListing& room = rooms[static_cast<std::size_t>(frame) * rooms.size() / Frames];
            // Runs from 2 to 6, within the maximum, and so always differs from the 1 that each
            // room starts with.
            room.playerCount = 2 + frame % 5;
            const double begin = Bench::ThreadSeconds();
            tell({room});
            const double told = 1000 * (Bench::ThreadSeconds() - begin);
            world.Step();
            frames.back() += told;
        }
        state.counters["change_ms"] = typical();
    }
}
BENCHMARK(RoomList)->Arg(750)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
