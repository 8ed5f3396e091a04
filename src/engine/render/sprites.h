#pragma once

#include <vector>

#include "engine/core/color.h"
#include "engine/render/resources.h"
#include "engine/render/stock_textures.h"

/// What particles, trails and decals have in common.
namespace Engine {

class RenderQueue;
struct SpriteQuad;

/// Colours by time, constant beyond the first key and the last, and white without any.
struct Gradient {
    struct Key {
        float time = 0;
        Color color;
    };

    Color Evaluate(float time) const;

    std::vector<Key> keys;
};

enum class SpriteLighting {
    Lit,      ///< As bright as the scene: smoke, dust, rain.
    Glowing,  ///< Keeps its colour and covers what is behind: the body of a fireball.
    Additive  ///< Adds its colour: flashes, sparks, tracers.
};

struct SpriteLook {
    Sprite sprite = Sprite::Smoke;
    SpriteLighting lighting = SpriteLighting::Lit;
    TextureRef texture;  ///< Takes the sprite's place, at the cost of more draw calls.

    /// A quad of one colour with this look's picture on it. Its corners, which the caller places, run from the
    /// picture's top left to its top right, bottom right and bottom left.
    SpriteQuad Quad(Vec4 shown) const;
    /// The colour of a sprite's vertex. `light` comes from RenderQueue::SpriteLight.
    Vec4 Shown(Color color, Vec3 light) const;
};

/// Adds a quad around `center`. `right` and `up` lead from there to the middle of its sides.
void AddSprite(RenderQueue& queue, SpriteQuad quad, Vec3 center, Vec3 right, Vec3 up);

}  // namespace Engine
