#pragma once

#include <memory>

/// The shared things that renderers draw with, declared for headers that only hold them.
namespace Engine {

class Material;
class Texture;

using MaterialRef = std::shared_ptr<const Material>;
using TextureRef = std::shared_ptr<const Texture>;

}  // namespace Engine
