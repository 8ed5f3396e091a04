#pragma once

#include "game/base/framework/engine.h"

namespace Engine {
class Assets;
}

namespace Content {

/// Registers a template for each vehicle of the catalogue, under the names of `Rules::VehicleTemplates`.
void AddVehicleAssets(Assets& assets);

}  // namespace Content
