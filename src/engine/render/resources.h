#pragma once

#include <memory>

/// Declares materials and textures for headers that only hold references to them.
namespace Engine {

class Material;
class Texture;

using MaterialRef = std::shared_ptr<const Material>;
using TextureRef = std::shared_ptr<const Texture>;

}  // namespace Engine
