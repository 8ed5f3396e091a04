#pragma once

#include <functional>

#include "clocks.h"
#include "engine/render/renderer.h"
#include "support/playtest/playtest.h"

namespace Bench {

/// Draws every frame of one player's game, and measures the main thread's CPU time in it.
class FrameWatch final : public Engine::Object {
public:
    FrameWatch(Testing::Playtest& world, Testing::Player& player, std::function<void(double seconds)> note) {
        world.stepping.Add(this, [this] { start = ThreadSeconds(); });
        world.stepped.Add(this, [this, &player, note = std::move(note)] {
            player.GetApp().Shared<Engine::Renderer>().DrawFrame(player.GetDisplay());
            note(ThreadSeconds() - start);
        });
    }

private:
    double start = 0;
};

}  // namespace Bench
