#pragma once

namespace Content {

/// Builds the settings screen and the frame-rate counter, which last across scenes. Does nothing if they exist already.
void SettingsScreen();

}  // namespace Content
