/*
 * Turns colours and pictures into textured quads for the render queue. SpriteLook makes the vertex
 * colour and a quad without positions, and AddSprite then places the corners and queues the quad.
 */
#include "engine/render/sprites.h"

#include "engine/render/render_queue.h"

namespace Engine {

Color Gradient::Evaluate(float time) const {
    if (keys.empty()) {
        return Colors::White;
    }
    // The keys must be sorted by time. The key found is later than `time` and the one before is
    // not, so their times differ even if other keys coincide. Keys at 0 and 2 give a share of 0.25
    // at 0.5.
    const auto after = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (after == keys.begin() || after == keys.end()) {
        return after == keys.end() ? keys.back().color : keys.front().color;
    }
    const Key& before = *(after - 1);
    return Lerp(before.color, after->color, InverseLerp(before.time, after->time, time));
}

SpriteQuad SpriteLook::Quad(Vec4 shown) const {
    const Rect region = texture ? Rect{{0, 0}, {1, 1}} : SpriteRegion(sprite);
    return {{{{{}, region.min, shown},
              {{}, {region.max.x, region.min.y}, shown},
              {{}, region.max, shown},
              {{}, {region.min.x, region.max.y}, shown}}},
            texture ? texture.get() : SpriteAtlas().get()};
}

Vec4 SpriteLook::Shown(Color color, Vec3 light) const {
    const Vec3 shown = Vec3(Channels(color)) * (lighting == SpriteLighting::Lit ? light : Vec3(1));
    // The colour is multiplied by its alpha. With blending made for that, an alpha of 0 adds light
    // and covers nothing.
    return Vec4(shown, lighting == SpriteLighting::Additive ? 0 : 1) * color.a;
}

void AddSprite(RenderQueue& queue, SpriteQuad quad, Vec3 center, Vec3 right, Vec3 up) {
    quad.corners[0].position = center - right + up;
    quad.corners[1].position = center + right + up;
    quad.corners[2].position = center + right - up;
    quad.corners[3].position = center - right - up;
    // A distance already in the quad stays as an offset to its place in the order.
    quad.distance += glm::distance(center, queue.view.position);
    queue.sprites.push_back(quad);
}

}  // namespace Engine
