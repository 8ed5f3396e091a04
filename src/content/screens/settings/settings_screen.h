#pragma once

namespace Content {

/// The settings screen and the frame-rate counter. The menu's scene calls this each time; the first copy lasts across
/// scenes, and a later one removes itself.
void SettingsScreen();

}  // namespace Content
