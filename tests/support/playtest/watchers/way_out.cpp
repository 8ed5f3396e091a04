#include "support/playtest/watchers/way_out.h"

#include <fmt/ranges.h>

#include "engine/scene/scenes.h"
#include "support/playtest/playtest.h"

namespace Testing {

using namespace Engine;

namespace {

constexpr Duration LongestWait = 60s;

/// False if a test leaves the game without a scene, or builds one of its own.
bool ShowsTheGame(Player& player) {
    return player.IsRunning() && !player.GetApp().GetScenes().ActiveName().empty();
}

}  // namespace

void WayOut::Look() {
    for (const auto& player : world.Players()) {
        const bool isShut = ShowsTheGame(*player) && player->Tappables().empty();
        if (shut[player.get()].Note(isShut, world.clock.Now()) >= LongestWait) {
            Report("A way out", *player,
                   fmt::format("{} has had nothing to press for {} s. The screen shows: {}",
                               player->GetApp().GetScenes().ActiveName(), LongestWait / 1s,
                               fmt::join(player->VisibleTexts(), " | ")));
        }
    }
}

}  // namespace Testing
