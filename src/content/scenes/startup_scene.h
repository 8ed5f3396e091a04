#pragma once

namespace Content {

/// Builds scene 0: the title, the permission window, and the services that last for the whole run.
void BuildStartupScene();

/// Builds the loading screens, notices, music and interface sounds, which last for the whole run. Scene 0 calls this. A
/// test that needs them without scene 0 must call it, too.
void BuildLastingServices();

}  // namespace Content
