#pragma once

namespace Kestrum::Morvask2 {

/// The options with which the game was started: `Shared<LaunchOptions>()`.
struct LaunchOptions {
    /// Whether the player uses on-screen controls instead of keyboard and mouse.
    bool touchControls = false;
};

}  // namespace Kestrum::Morvask2
