/*
 * Leads one player through the equipment screen and reports the slowest frame of the first visit,
 * then the average speed and processor cost of each tab. Visit's constructor signs the player in
 * and waits for the warm-up. ScrollThrough then opens the lists while the frame watch keeps the
 * longest time, and MeasureStage times a fixed number of frames. The longest time is read before
 * the first MeasureStage, so the frames on its larger screen do not count in it.
 */
#include <thread>

#include <benchmark/benchmark.h>

#include "content/scenes/install.h"
#include "frame_watch.h"
#include "game/menu/equipment/vehicle_item_manager.h"

using namespace Testing;

namespace {

struct Stage {
    std::string tab;
    std::vector<std::string> lists;
};

std::vector<Stage> Stages() {
    std::vector<Stage> stages{{"Soldier", {"Suit", "Helmet", "Vest", "Backpack", "Extra"}},
                              {"Weapon", {"Assault Rifle", "Smg", "Lmg", "Sniper Rifle"}}};
    using Kestrum::Morvask2::Item::VehicleManagerType;
    for (const auto& [tab, type] : {std::pair("Vehicle", VehicleManagerType::Landvehicles),
                                    std::pair("Helicopter", VehicleManagerType::Helicopter)}) {
        stages.push_back({tab, {}});
        // Taken from the game's own class lists, so a list added there is visited without a change
        // here. ScrollThrough turns each name into the label of a tab.
        for (const auto& list : ClassListsOf(type)) {
            stages.back().lists.emplace_back(list.panelName);
        }
    }
    return stages;
}

class Visit {
public:
    Visit()
        : player(world.AddPlayer("wolf")),
          worker(player.Inside(Content::PlanWarmUp)),
          watch(world, player, [this](double seconds) { longest = std::max(longest, seconds); }) {
        // A small screen, as pixels are not the main thread's work.
        player.SetScreenSize(640, 360);
        player.AcceptAgreements();
        player.Tap("authGuest");
        player.CreateCharacter(player.Name());
        player.WaitToTap("Equipment");
        // The warm-up has run on its own thread during the sign-in. It must end here, or its work
        // would fall into the measured frames.
        worker.join();
        world.RunFor(5s);
    }

    void ScrollThrough(const std::vector<std::string>& lists) {
        // On the 640 by 360 screen this is the point (512, 180), in the right part of the screen.
        const Engine::Vec2 overTheList = Engine::Vec2(player.GetDisplay().Size()) * Engine::Vec2(0.8f, 0.5f);
        for (const std::string& list : lists) {
            player.Tap(list + " Tab");
            for (int turn = 0; turn < 12; ++turn) {
                player.Wheel(overTheList, -1);
                world.RunFor(100ms);
            }
        }
    }

    void MeasureStage(benchmark::State& state, const std::string& stage) {
        constexpr int Frames = 60;
        player.SetScreenSize(1280, 720);
        // Lets the change of size pass before the clocks are read.
        world.RunFor(500ms);
        const double start = Bench::WallSeconds();
        const double cpuStart = Bench::ProcessSeconds();
        for (int frame = 0; frame < Frames; ++frame) {
            world.Step();
        }
        state.counters[stage + "_fps"] = Frames / (Bench::WallSeconds() - start);
        state.counters[stage + "_cpu_ms"] = 1000 * (Bench::ProcessSeconds() - cpuStart) / Frames;
    }

    // Members are built in this order, whatever the initialiser list says: the player needs the
    // world, and longest must be set before watch, whose callback writes to it.
    Playtest world;
    Player& player;
    std::jthread worker;
    double longest = 0;  ///< s
    Bench::FrameWatch watch;
};

/// A player opens and scrolls every list of the equipment screen for the first time, and the attachments of his weapon.
/// "longest_ms" is the longest frame's CPU time on the main thread. A stage's "cpu_ms" is that of all threads for each
/// frame.
void EquipmentFrames(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Visit visit;
        // The watch has also seen the frames of the sign-in, which must not count.
        visit.longest = 0;
        visit.player.Tap("Equipment");
        visit.player.WaitToTap("Suit Tab");
        for (const Stage& stage : Stages()) {
            visit.player.Tap(stage.tab + " Tab");
            visit.ScrollThrough(stage.lists);
        }
        visit.player.Tap("Weapon Tab");
        visit.player.Tap("customize");
        visit.ScrollThrough({"Skin", "Scope", "Grip", "Muzzle"});
        state.counters["longest_ms"] = 1000 * visit.longest;

        visit.MeasureStage(state, "customising");
        visit.player.Tap("Back");
        // Each tab has been opened by now, so this pass measures it without the cost of a first
        // visit.
        for (const Stage& stage : Stages()) {
            visit.player.Tap(stage.tab + " Tab");
            visit.MeasureStage(state, stage.tab);
        }
    }
}
BENCHMARK(EquipmentFrames)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
