#pragma once

namespace Content {

/// Scene 0: the title and the permission window, and the lasting services.
void BuildStartupScene();

/// What scene 0 leaves behind for the whole run: loading screens, notices, music and interface sounds. A scene that is
/// entered without passing through scene 0 calls it too.
void BuildLastingServices();

}  // namespace Content
