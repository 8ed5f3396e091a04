#include <benchmark/benchmark.h>

#include "clocks.h"
#include "engine/ui/element.h"
#include "engine/ui/system.h"
#include "game/services/chat/main_chat_manager.h"
#include "support/playtest/playtest.h"

using namespace Testing;
using Kestrum::Comms::ChatSlot;
using Kestrum::Comms::MainChatManager;

namespace {

constexpr int Frames = 450;  ///< 15 s
constexpr int MessagesPerSecond = 20;
constexpr int FramesPerSecond = 30;

class BusyChat {
public:
    BusyChat() : player(world.PlayerInMenu("wolf")) {}

    void Receive(int count) {
        player.Inside([&] {
            for (int index = 0; index < count; ++index) {
                const std::string number = std::to_string(++received);
                MainChatManager::Instance()->messageReceived.Call(
                    ChatSlot::World, {.userId = "hawk",
                                      .username = "Hawk" + number,
                                      .text = "Message " + number +
                                              " is long enough to need a second line on the "
                                              "screen, as many of those that players write to each other do."});
            }
        });
    }

    /// The time of a frame up to its triangles, without drawing them.
    double SecondsOfFrame() {
        world.clock.Advance(world.frameTime);
        const double start = Bench::ThreadSeconds();
        player.GetApp().Tick();
        player.Inside([] { Engine::Ui::System::Current().BuildDrawList(); });
        return Bench::ThreadSeconds() - start;
    }

    std::size_t Elements() { return player.FindAll<Engine::Ui::Element>(Engine::Inactive::Include).size(); }

    Playtest world;
    Player& player;
    int received = 0;
};

/// What an open chat with a full list adds to a frame of the lobby while 20 messages arrive a second, and how many
/// elements 9,000 further messages leave behind.
void ChatFrames(benchmark::State& state) {
    for (auto _ : state) {
        BusyChat chat;
        double quiet = 0;
        for (int frame = 0; frame < Frames; ++frame) {
            quiet += chat.SecondsOfFrame();
        }
        chat.player.Tap("Chat ticker");
        chat.player.WaitToTap("send");
        while (chat.received < 1000) {
            chat.Receive(MessagesPerSecond);
            chat.SecondsOfFrame();
        }
        const std::size_t elements = chat.Elements();
        double busy = 0;
        for (int frame = 0; frame < Frames; ++frame) {
            const double start = Bench::ThreadSeconds();
            chat.Receive((frame + 1) * MessagesPerSecond / FramesPerSecond -
                         frame * MessagesPerSecond / FramesPerSecond);
            busy += Bench::ThreadSeconds() - start + chat.SecondsOfFrame();
        }
        while (chat.received < 10'000) {
            chat.Receive(MessagesPerSecond);
            chat.SecondsOfFrame();
        }
        state.counters["frame_ms"] = (busy - quiet) / Frames * 1000;
        state.counters["more_elements"] = static_cast<double>(chat.Elements()) - static_cast<double>(elements);
    }
}

BENCHMARK(ChatFrames)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
