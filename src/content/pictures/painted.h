#pragma once

#include <functional>
#include <string>

#include "engine/mesh/painter.h"
#include "engine/ui/picture.h"

namespace Content {

/// A square symbol on a transparent background. It is painted when it is first shown. All Apps share it under its name.
Engine::Ui::Picture Painted(const std::string& name, std::function<void(Engine::Painter)> draw, int pixels = 128);

}  // namespace Content
