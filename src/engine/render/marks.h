#pragma once

#include <deque>

#include "engine/core/curve.h"
#include "engine/render/sprites.h"
#include "engine/render/visual.h"

/// What things leave behind them.
namespace Engine {

/// A ribbon along the way that its entity has come: a tracer, a rocket's smoke.
class Trail final : public Visual {
public:
    void Clear() { points.clear(); }

    void OnEnable() override;
    void OnDisable() override;
    void Submit(RenderQueue& queue) override;

    bool emitting = true;
    float lifetime = 0.5f;  ///< s that a point of it lasts
    float spacing = 0.5f;   ///< m between points, at least
    float width = 0.1f;     ///< m
    Curve widthOverLife{{0, 1}};
    Gradient colorOverLife{{{0, Colors::White}, {1, Colors::White.WithAlpha(0)}}};
    SpriteLook look{Sprite::Streak};  ///< The ribbon shows the picture's middle row.

private:
    struct Point {
        Vec3 position;
        double born = 0;  ///< s
    };

    void Advance();

    std::deque<Point> points;  ///< Oldest first.
};

/// A flat mark on the surface that its entity's +z points out of: a bullet hole, a scorch. Which of its sprites it
/// shows, and how it is turned, depends on where it lies.
class Decal final : public Visual {
public:
    Decal(std::vector<Sprite> sprites, float size, Color color)
        : sprites(std::move(sprites)), size(size), color(color) {}

    void OnEnable() override;
    void Submit(RenderQueue& queue) override;

    std::vector<Sprite> sprites;
    float size;  ///< m across
    Color color;
    float turn = 180;           ///< degrees that it may be turned to either side
    float lifetime = Infinity;  ///< s from being enabled; it fades over the last of them

private:
    double enabledAt = 0;  ///< s
};

}  // namespace Engine
