/// Lets the game and its content use the engine's names unqualified.
#pragma once

namespace Engine {}

namespace Kestrum {
using namespace Engine;
}

namespace KestrumFramework {
using namespace Engine;
}

namespace Content {
using namespace Engine;
}
