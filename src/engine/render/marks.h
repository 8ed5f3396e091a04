#pragma once

#include <deque>

#include "engine/core/curve.h"
#include "engine/render/sprites.h"
#include "engine/render/visual.h"

/// Marks that things leave behind them.
namespace Engine {

/// A ribbon along its entity's recent path: a tracer, a rocket's smoke.
class Trail final : public Visual {
public:
    void Clear() { points.clear(); }

    void OnEnable() override;
    void OnDisable() override;
    void Submit(RenderQueue& queue) override;

    bool emitting = true;
    float lifetime = 0.5f;  ///< how long each point of the ribbon lasts (s)
    float spacing = 0.5f;   ///< least distance between points (m)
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
    float turn = 180;           ///< largest random turn to either side (degrees)
    float lifetime = Infinity;  ///< time until the decal vanishes (s); it fades in the last second

private:
    double enabledAt = 0;  ///< s
};

}  // namespace Engine
