/*
 * Draws trails and decals as sprite quads in the render queue. A Trail records its entity's
 * positions in the Present phase while enabled, and Submit joins neighbouring points into a ribbon
 * that faces the camera. A Decal stores only when it was enabled; Submit works out its fade,
 * picture and turn anew from that time and its position.
 */
#include "engine/render/marks.h"

#include "engine/mesh/noise.h"
#include "engine/render/render_queue.h"
#include "engine/scene/app.h"

namespace Engine {

void Trail::OnEnable() {
    Visual::OnEnable();
    GetApp().On(Phase::Present).Add(this, &Trail::Advance);
}

void Trail::OnDisable() {
    Visual::OnDisable();
    GetApp().On(Phase::Present).Remove(this, &Trail::Advance);
    // Without this, a trail enabled again elsewhere could stretch a ribbon from its old place to
    // the new one.
    Clear();
}

void Trail::Advance() {
    const double now = Time::Now();
    // The oldest point stays until the next one has expired, too, so that the tail can fade out towards it.
    while (!points.empty() && now - points[std::min<std::size_t>(1, points.size() - 1)].born > lifetime) {
        // With one point left the index is 0, so that point is tested by its own age and the
        // ribbon can empty completely.
        points.pop_front();
    }
    if (!emitting) {
        return;
    }
    // The newest point follows the entity until it is far enough from the one before.
    if (points.size() >= 2 && glm::distance(points.back().position, points[points.size() - 2].position) < spacing) {
        // With a spacing of 0.5 m, a newest point 0.3 m from the one before is replaced, and one
        // at 0.6 m stays while the next is added after it. The replacement also gets a new birth
        // time.
        points.pop_back();
    }
    points.push_back({GetEntity().Position(), now});
}

void Trail::Submit(RenderQueue& queue) {
    const Vec3 light = queue.SpriteLight(Axis::Up);
    SpriteQuad quad = look.Quad({});
    // Has to be read before the loop, which overwrites the corners and their texture rows.
    const float middleRow = (quad.corners[0].uv.y + quad.corners[3].uv.y) / 2;
    for (std::size_t index = 0; index < points.size(); ++index) {
        const Vec3 position = points[index].position;
        const Vec3 previous = points[index > 0 ? index - 1 : 0].position;
        // Runs from the previous point to the next, so both quads that meet at a point share one
        // edge and the ribbon has no gaps at bends. At either end the point itself stands in for
        // the missing neighbour.
        const Vec3 along = points[std::min(index + 1, points.size() - 1)].position - previous;
        const float life = static_cast<float>(Time::Now() - points[index].born) / lifetime;
        const Vec3 side =
            Normalized(glm::cross(along, queue.view.position - position)) * (width * widthOverLife.Evaluate(life) / 2);
        const Vec4 shown = look.Shown(colorOverLife.Evaluate(life), light);
        // Corners 0 and 1 are the edge at this point, 3 and 2 the edge at the point before. The
        // exchange hands the old edge on, so it must also run for points whose quad is culled.
        quad.corners[3] = std::exchange(quad.corners[0], {position - side, {quad.corners[0].uv.x, middleRow}, shown});
        quad.corners[2] = std::exchange(quad.corners[1], {position + side, {quad.corners[1].uv.x, middleRow}, shown});
        const Reach reach = queue.Cull({glm::min(position, previous) - width, glm::max(position, previous) + width},
                                       GetEntity().Layer());
        // The first point only supplies an edge: four points make three quads.
        if (index > 0 && reach.seen) {
            quad.distance = reach.distance;
            queue.sprites.push_back(quad);
        }
    }
}

void Decal::OnEnable() {
    Visual::OnEnable();
    enabledAt = Time::Now();
}

void Decal::Submit(RenderQueue& queue) {
    constexpr float Lift = 0.01f;           // m above the surface
    constexpr float LiftPerMetre = 0.001f;  // lift added for each m from the camera, because depth gets coarser
    constexpr float BehindEffects = 1e4f;   // m, for sorting: draws a bullet hole before the dust that rises from it
    const Entity& entity = GetEntity();
    const Vec3 position = entity.Position();
    // With a lifetime of 10 s, the factor is 0.6 at an age of 9.4 s and 0 from 10 s on. An
    // infinite lifetime keeps it at 1.
    const float opacity = color.a * Clamp01(lifetime - static_cast<float>(Time::Now() - enabledAt));
    const Reach reach = queue.Cull({position - size, position + size}, entity.Layer());
    if (opacity <= 0 || !reach.seen) {
        return;
    }
    // The position seeds the choice, so a decal that stays put keeps the same picture and turn in
    // every frame without storing them.
    const glm::ivec3 millimetres(position * 1000.0f);
    const auto chance = [&](std::uint32_t use) { return HashToUnit(millimetres.x, millimetres.y, millimetres.z, use); };
    const SpriteLook look{sprites[static_cast<std::size_t>(chance(0) * static_cast<float>(sprites.size()))]};
    SpriteQuad quad = look.Quad(look.Shown(color.WithAlpha(opacity), queue.SpriteLight(entity.Forward())));
    quad.distance = BehindEffects;
    const Quat turned = entity.Rotation() * Euler(0, 0, Lerp(-turn, turn, chance(1)));
    // At 40 m from the camera the lift is 0.01 + 0.04 = 0.05 m.
    AddSprite(queue, quad, position + entity.Forward() * (Lift + LiftPerMetre * reach.distance),
              turned * Axis::Right * (size / 2), turned * Axis::Up * (size / 2));
}

}  // namespace Engine
