/*
 * Turns a drawing function into a square, lazily painted texture in the cache. The name alone is
 * the key, so a repeated name returns the earlier picture, even for another function or size.
 */
#include "content/pictures/painted.h"

#include "engine/core/cache.h"
#include "engine/render/texture.h"

namespace Content {

using namespace Engine;

Engine::Ui::Picture Painted(const std::string& name, std::function<void(Painter)> draw, int pixels) {
    const auto paint = [draw = std::move(draw), pixels] {
        Image image(pixels, pixels, {255, 255, 255, 0});
        draw(Painter(image));
        return image;
    };
    return Engine::Ui::Picture::Of(Cached<Texture>(
        "icons/" + name, [&] { return Texture::Lazy(name, glm::ivec2(pixels), paint, {.repeats = false}); }));
}

}  // namespace Content
