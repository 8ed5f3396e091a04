#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class App;
}

namespace Content {

/// Offers an App the tables that behaviour looks things up in: `GameColors`, `DynamicIcons`, `CountryFlags`,
/// `TermsContent` and `MapsAndModes`. Each is built at its first use.
void AddTables(App& app);

}  // namespace Content
