#pragma once

#include "engine/mesh/image.h"
#include "engine/render/gpu/objects.h"

/// Makes the smaller sizes of a texture. glGenerateMipmap would do, but with it a software driver builds shaders anew
/// in every process, and each kind of texture costs a long frame.
namespace Engine::Gpu {

class Device;

/// Returns how many sizes there are, down to a single pixel.
int MipmapLevels(glm::ivec2 size);

/// Fills in the smaller sizes of the bound texture, whose largest one is `image`.
void UploadMipmaps(const Image& image);

/// Like UploadMipmaps, for a texture that was drawn. It changes the framebuffer, the program and the enabled
/// capabilities.
void DrawMipmaps(Device& device, const TextureObject& texture, glm::ivec2 size);

}  // namespace Engine::Gpu
