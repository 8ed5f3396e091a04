#pragma once

#include "engine/mesh/image.h"
#include "engine/render/gpu/objects.h"

/// The smaller sizes of a texture. glGenerateMipmap would do, but a software driver builds its shaders anew in every
/// process, at the price of a long frame for each kind of texture.
namespace Engine::Gpu {

class Device;

/// How many sizes there are, down to a single pixel.
int MipmapLevels(glm::ivec2 size);

/// Fills in the smaller sizes of the bound texture, whose largest one is `image`.
void UploadMipmaps(const Image& image);

/// The same for a texture that was drawn. It leaves the framebuffer, the program and the switches changed.
void DrawMipmaps(Device& device, const TextureObject& texture, glm::ivec2 size);

}  // namespace Engine::Gpu
