/*
 * Lets one test drive a game by touch or by keyboard and mouse, asking the game's launch options
 * which of the two applies.
 */
#include "support/playtest/either_hand.h"

#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "game/base/framework/launch_options.h"

namespace Testing {

using Engine::Key;

bool UsesTouch(Player& player) {
    return player.GetApp().Shared<Kestrum::Morvask2::LaunchOptions>().touchControls;
}

void Operate(Player& player, std::string_view button, Key key) {
    UsesTouch(player) ? player.Tap(button) : player.Press(key);
}

void PointAt(Player& player, std::string_view target) {
    const Engine::Input& input = player.GetApp().Shared<Engine::Input>();
    // Remembered from before the key goes down, because holding Tab changes the answer and the key
    // must be released afterwards.
    const bool needsTab = input.IsPointerLocked();
    if (needsTab) {
        player.KeyDown(Key::Tab);
        player.Step();
    }
    EXPECT_FALSE(input.IsPointerLocked()) << "no mouse reaches " << target;
    player.Tap(target);
    if (needsTab) {
        player.KeyUp(Key::Tab);
        player.Step();
    }
}

}  // namespace Testing
