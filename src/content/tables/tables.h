#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class App;
}

namespace Content {

/// Adds the tables that the game looks things up in: `GameColors`, `DynamicIcons`, `CountryFlags`, `TermsContent` and
/// `MapsAndModes`. Each is built when it is first used.
void AddTables(App& app);

}  // namespace Content
