#pragma once

namespace Kestrum::Morvask2 {

/// What whoever started the game has chosen: `Shared<LaunchOptions>()`.
struct LaunchOptions {
    /// The on-screen stick and buttons, in place of keyboard and mouse.
    bool touchControls = false;
};

}  // namespace Kestrum::Morvask2
