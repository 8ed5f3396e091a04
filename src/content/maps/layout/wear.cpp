#include "content/maps/layout/wear.h"

#include "content/maps/layout/site.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

constexpr float Lift = 0.05f;  ///< m above the ground
constexpr Color Dirt = Color::Hex(0x3A2E22);
constexpr Color Puddle = Color::Hex(0x66788A);

struct Dab {
    Vec2 place;
    Color color;
};

/// Adds a triangle or a quad that lies on the ground.
void AddFace(Shape& shape, const Land& land, std::vector<Dab> dabs) {
    const Vec2 first = dabs[1].place - dabs[0].place;
    const Vec2 second = dabs[2].place - dabs[0].place;
    if (first.y * second.x < first.x * second.y) {
        std::ranges::reverse(dabs);
    }
    Shape::Face& face = shape.faces.emplace_back(Shape::Face{.cornerCount = static_cast<int>(dabs.size())});
    for (std::size_t corner = 0; corner < dabs.size(); ++corner) {
        face.corners[corner] = {shape.AddPoint(land.PointAt(dabs[corner].place) + Axis::Up * Lift), dabs[corner].color};
    }
}

/// Fills a convex outline, and fades from it to a larger one with as many corners.
void AddStain(Layout& layout, const Route& inner, const Route& outer, Color color) {
    const Color clear = color.WithAlpha(0);
    Shape stain;
    for (std::size_t corner = 0; corner < inner.size(); ++corner) {
        const std::size_t next = (corner + 1) % inner.size();
        AddFace(stain, layout.land,
                {{inner[corner], color}, {outer[corner], clear}, {outer[next], clear}, {inner[next], color}});
        if (corner > 0 && next > 0) {
            AddFace(stain, layout.land, {{inner[0], color}, {inner[corner], color}, {inner[next], color}});
        }
    }
    layout.blueprint.scenery.Add(Range::Stain, stain);
}

void AddBlotch(Layout& layout, Vec2 center, float yaw) {
    constexpr int Corners = 8;
    const bool isPuddle = layout.stainsAreWet && layout.land.SpotAt(center).steepness < 0.04f;
    const float size = layout.random.Float(0.6f, 1.5f);
    Route inner;
    Route outer;
    for (int corner = 0; corner < Corners; ++corner) {
        const Vec2 way = Heading(360.0f * static_cast<float>(corner) / Corners) * Vec2(0.6f, 1.3f) * size *
                         layout.random.Float(0.8f, 1.15f);
        const Vec2 reach = Plot{{}, yaw}.At(way.x, way.y);
        inner.push_back(center + reach * (isPuddle ? 0.85f : 0.4f));
        outer.push_back(center + reach * (isPuddle ? 1.05f : 1.5f));
    }
    AddStain(layout, inner, outer, isPuddle ? Puddle.WithAlpha(0.7f) : Dirt.WithAlpha(0.17f));
}

void AddRuts(Layout& layout, const Route& road) {
    constexpr float Track = 1;          // m from the middle of the road
    constexpr float HalfWidth = 0.42f;  // m
    const auto steps = static_cast<float>(2 * (road.size() - 1));
    const auto dab = [&](float step, float side, float across) {
        const Vec2 middle = Beside(road, step / steps, 0).place;
        const float yaw = YawOf(Beside(road, (step + 1) / steps, 0).place - Beside(road, (step - 1) / steps, 0).place);
        const float offset = side * Track + across * HalfWidth + 0.7f * Noise(middle / 22.0f, 1);
        const Vec2 place = middle + Heading(yaw + 90) * offset;
        const float depth = across == 0 && step > 0 && step < steps ? 0.25f + 0.2f * Noise(place / 4.0f, 2) : 0;
        return Dab{place, Dirt.WithAlpha(depth)};
    };
    for (float step = 0; step < steps; ++step) {
        const Wayside spot = Beside(road, step / steps, layout.random.Float(-2.4f, 2.4f));
        if (!layout.blueprint.sites.area.Contains(spot.place)) {
            continue;
        }
        Shape ruts;
        for (const float side : {-1.0f, 1.0f}) {
            for (const float across : {-1.0f, 1.0f}) {
                AddFace(
                    ruts, layout.land,
                    {dab(step, side, 0), dab(step, side, across), dab(step + 1, side, across), dab(step + 1, side, 0)});
            }
        }
        layout.blueprint.scenery.Add(Range::Stain, ruts);
        if (layout.random.Chance(0.16f)) {
            AddBlotch(layout, spot.place, spot.yaw);
        }
        if (layout.random.Chance(0.5f)) {
            layout.Plant(Stones(), Beside(road, step / steps, layout.random.Chance(0.5f) ? 3.4f : -3.4f).place,
                         layout.random.Float(0.25f, 0.6f));
        }
    }
}

}  // namespace

void WearGround(Layout& layout) {
    constexpr float AreaPerPebble = 45;  // m²
    constexpr float BlotchShare = 0.3f;
    for (const Road& road : layout.land.Roads()) {
        AddRuts(layout, road.route);
    }
    for (const Patch& patch : layout.land.Levelled()) {
        const Vec2 half = patch.halfSize + patch.rounding;
        for (float area = 0; area < 4 * half.x * half.y; area += AreaPerPebble) {
            const Vec2 local{layout.random.Float(-half.x, half.x), layout.random.Float(-half.y, half.y)};
            const Vec2 place = Plot{patch.center, patch.yaw}.At(local.x, local.y);
            if (layout.random.Chance(BlotchShare) && layout.land.IsPainted(place, Ground::Track)) {
                AddBlotch(layout, place, layout.random.Float(0, 180));
            } else {
                layout.Plant(Stones(), place, layout.random.Float(0.2f, 0.45f));
            }
        }
    }
}

void BedIn(Layout& layout, const Patch& footprint) {
    constexpr float Spread = 0.75f;  // m
    const Plot axes{footprint.center, footprint.yaw};
    Route inner;
    Route outer;
    for (const Vec2& way : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
        const Vec2 corner = way * footprint.halfSize;
        inner.push_back(axes.At(corner.x * 0.9f, corner.y * 0.9f));
        outer.push_back(axes.At(corner.x + way.x * Spread, corner.y + way.y * Spread));
        if (layout.random.Chance(0.3f)) {
            layout.Plant(*layout.weeds, axes.At(corner.x + way.x * 0.15f, corner.y + way.y * 0.15f),
                         layout.random.Float(0.7f, 1.3f));
        }
    }
    AddStain(layout, inner, outer, Dirt.Shaded(0.6f).WithAlpha(0.34f));
}

}  // namespace Content::Maps
