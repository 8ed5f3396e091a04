#include "content/maps/layout/wear.h"

#include <numeric>

#include "content/maps/kit/structure.h"
#include "content/maps/layout/site.h"
#include "engine/mesh/noise.h"

namespace Content::Maps {
namespace {

// Heights of marks above the ground, in m.
constexpr float Lift = 0.1f;                       ///< on uneven ground, which may rise where it is drawn coarsely
constexpr float PavedLift = FloorHeight - 0.005f;  ///< on level ground with pavements: above slabs, below floors
constexpr float LevelLift = 0.012f;                ///< on level ground without slabs; more would hide things' feet
constexpr Color Dirt = Color::Hex(0x3A2E22);
constexpr std::array Corners = {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)};
constexpr float HalfGauge = 0.95f;  ///< from the middle of a vehicle to its wheels (m)

struct Dab {
    Vec2 place;
    Color color;
    float height = 0;  ///< above the other corners (m)
};

/// Adds a triangle or a quad that lies on the ground.
void AddFace(Shape& shape, const Land& land, std::vector<Dab> dabs, int material = 0, float lift = Lift) {
    const Vec2 first = dabs[1].place - dabs[0].place;
    const Vec2 second = dabs[2].place - dabs[0].place;
    if (first.y * second.x < first.x * second.y) {
        std::ranges::reverse(dabs);
    }
    Shape::Face& face =
        shape.faces.emplace_back(Shape::Face{.cornerCount = static_cast<int>(dabs.size()), .material = material});
    for (std::size_t corner = 0; corner < dabs.size(); ++corner) {
        face.corners[corner] = {
            shape.AddPoint(land.PointAt(dabs[corner].place) + Axis::Up * (lift + dabs[corner].height)),
            dabs[corner].color};
    }
}

/// Fills the outline `inner` with triangles that meet in its middle, and fades out to `outer`, which has as many
/// corners. Straight lines from the middle to all corners must lie inside. Quads would come apart where the ground
/// bends.
Shape Stain(const Land& land, const Route& inner, const Route& outer, Color color, int material = 0) {
    const Vec2 middle = std::accumulate(inner.begin(), inner.end(), Vec2(0)) / static_cast<float>(inner.size());
    const Color clear = color.WithAlpha(0);
    Shape stain;
    for (std::size_t corner = 0; corner < inner.size(); ++corner) {
        const std::size_t next = (corner + 1) % inner.size();
        AddFace(stain, land, {{inner[corner], color}, {outer[corner], clear}, {outer[next], clear}}, material);
        AddFace(stain, land, {{inner[corner], color}, {outer[next], clear}, {inner[next], color}}, material);
        AddFace(stain, land, {{middle, color}, {inner[corner], color}, {inner[next], color}}, material);
    }
    return stain;
}

void AddStain(Layout& layout, const Route& inner, const Route& outer, Color color, int material = 0) {
    layout.blueprint.scenery.Add(Range::Stain, Stain(layout.land, inner, outer, color, material));
}

/// The outline of a puddle, with a bay or two. It is longest along `yaw`.
Route Shore(Random& random, Vec2 center, float yaw, float size) {
    constexpr int Sides = 9;
    const float bays = random.Float(0, 2 * Pi);
    const float spits = random.Float(0, 2 * Pi);
    Route outline;
    for (int corner = 0; corner < Sides; ++corner) {
        const float turn = 2 * Pi * static_cast<float>(corner) / Sides;
        const float reach = 0.9f + 0.22f * std::sin(2 * turn + bays) + 0.24f * std::sin(3 * turn + spits);
        const Vec2 way = Heading(Degrees(turn)) * Vec2(0.55f, 1.35f) * size * reach;
        outline.push_back(Plot{center, yaw}.At(way.x, way.y));
    }
    return outline;
}

/// Rounds an outline by cutting off its corners, which doubles their number.
Route Rounded(const Route& outline) {
    Route rounded;
    for (std::size_t corner = 0; corner < outline.size(); ++corner) {
        const Vec2& next = outline[(corner + 1) % outline.size()];
        rounded.push_back(Lerp(outline[corner], next, 0.25f));
        rounded.push_back(Lerp(outline[corner], next, 0.75f));
    }
    return rounded;
}

bool IsFloored(const Layout& layout, Vec2 place, float margin = 0.5f) {
    return std::ranges::any_of(layout.floors, [&](const Patch& floor) { return floor.DistanceTo(place) < margin; });
}

bool IsBlasted(const Layout& layout, Vec2 place) {
    constexpr float Reach = 3;  // m
    return std::ranges::any_of(layout.craters, [&](Vec2 crater) { return glm::distance(crater, place) < Reach; });
}

/// Adds a puddle with a rim of mud, more often the wetter the map is.
void AddPuddle(Layout& layout, Vec2 center, float yaw) {
    if (!layout.random.Chance(layout.wetness) || layout.land.SpotAt(center).steepness >= 0.04f) {
        return;
    }
    const Route outline = Shore(layout.random, center, yaw, layout.random.Float(0.5f, 1.3f));
    if (std::ranges::any_of(outline,
                            [&](Vec2 corner) { return IsFloored(layout, corner) || IsBlasted(layout, corner); })) {
        return;
    }
    const auto scaled = [&](float factor) {
        Route ring = outline;
        std::ranges::for_each(ring, [&](Vec2& corner) { corner = center + (corner - center) * factor; });
        return Rounded(ring);
    };
    AddStain(layout, scaled(0.85f), scaled(1.3f), Dirt.WithAlpha(0.34f));
    // Seen from above, the water is muddy. Its shader draws a ragged shore somewhere between the two outlines.
    AddStain(layout, scaled(0.6f), scaled(1.12f), layout.earth.Shaded(0.66f), StandingWater);
}

/// One point of a wheel track. `step` counts half segments of the route.
struct Rut {
    Rut(const Route& route, float step, float side) {
        const auto steps = static_cast<float>(2 * (route.size() - 1));
        const Vec2 middle = Beside(route, step / steps, 0).place;
        across = Heading(
            90 + YawOf(Beside(route, (step + 1) / steps, 0).place - Beside(route, (step - 1) / steps, 0).place));
        place = middle + across * (side * HalfGauge + 0.6f * Noise(middle / 22.0f, 1));
        depth = step > 0 && step < steps ? SmoothStep(-0.25f, 0.3f, Noise(middle / 9.0f, 2)) : 0;
    }

    Dab At(float offset, Color color) const { return {place + across * offset, color.WithAlpha(color.a * depth)}; }

    Vec2 place;
    Vec2 across;
    float depth;  ///< 0..1
};

/// Adds a rut between two points of a track: dark in the middle, and fading to both sides.
void AddRut(Shape& shape, const Land& land, const Rut& from, const Rut& to) {
    constexpr std::array<std::pair<float, float>, 4> Profile{{{-0.3f, 0}, {-0.16f, 0.15f}, {0.14f, 0.13f}, {0.3f, 0}}};
    for (std::size_t strip = 0; strip + 1 < Profile.size(); ++strip) {
        const auto& [left, leftShade] = Profile[strip];
        const auto& [right, rightShade] = Profile[strip + 1];
        const Color leftColor = Dirt.WithAlpha(leftShade);
        const Color rightColor = Dirt.WithAlpha(rightShade);
        AddFace(
            shape, land,
            {from.At(left, leftColor), from.At(right, rightColor), to.At(right, rightColor), to.At(left, leftColor)});
    }
}

/// How clearly a route's tracks show at each step (see Rut), 0..1. Slabs have no tracks. Where roads meet, only the
/// first road keeps its tracks, because tracks that cross look wrong.
std::vector<float> TrackStrength(const Layout& layout, const Route& route) {
    constexpr float Merged = 4;   // m between the routes
    constexpr float Parted = 10;  // m
    const std::size_t steps = 2 * (route.size() - 1);
    std::vector<float> strength;
    for (std::size_t step = 0; step <= steps; ++step) {
        const Vec2 place = Beside(route, static_cast<float>(step) / static_cast<float>(steps), 0).place;
        float apart = IsFloored(layout, place, 1) ? 0 : Infinity;
        for (const Road& road : layout.land.Roads()) {
            if (road.route == route) {
                break;
            }
            for (const Vec2& point : road.route) {
                apart = std::min(apart, glm::distance(point, place));
            }
        }
        strength.push_back(SmoothStep(Merged, Parted, apart));
    }
    return strength;
}

/// Adds `length` steps of a rut, divided into parts that are short enough to follow uneven ground.
void AddRut(Shape& shape, const Land& land, const Route& route, const std::vector<float>& strength, float side,
            float step, float length) {
    constexpr float Tolerance = 0.03f;  // m
    constexpr float Shortest = 0.125f;
    const auto rutAt = [&](float at) {
        const auto whole = std::min(static_cast<std::size_t>(at), strength.size() - 2);
        Rut rut(route, at, side);
        rut.depth *= Lerp(strength[whole], strength[whole + 1], at - static_cast<float>(whole));
        return rut;
    };
    const Rut from = rutAt(step);
    const Rut to = rutAt(step + length);
    if (from.depth + to.depth < 0.02f) {
        return;
    }
    const float middle = land.HeightAt((from.place + to.place) / 2.0f);
    const float bulge = middle - (land.HeightAt(from.place) + land.HeightAt(to.place)) / 2;
    if (length > Shortest && std::abs(bulge) > Tolerance) {
        AddRut(shape, land, route, strength, side, step, length / 2);
        AddRut(shape, land, route, strength, side, step + length / 2, length / 2);
    } else {
        AddRut(shape, land, from, to);
    }
}

/// Plants something small, unless a floor or a pavement is there.
void Sow(Layout& layout, const Species& species, Vec2 place, float smallest, float largest) {
    if (!IsFloored(layout, place)) {
        layout.Plant(species, place, layout.random.Float(smallest, largest));
    }
}

/// Sows loose stones in groups, because rain and wheels sweep them together.
void SowGrit(Layout& layout, Vec2 place, float smallest, float largest) {
    constexpr float GroupSize = 5;  // m
    if (const float crowd = Noise(place / GroupSize, 8); crowd > 0.12f) {
        Sow(layout, Grit(), place, smallest, Lerp(smallest, largest, InverseLerp(0.12f, 0.4f, crowd)));
    }
}

bool IsOnRoad(const Layout& layout, Vec2 place) {
    constexpr float Spread = 0.3f;  // m of a tuft
    return std::ranges::any_of(layout.land.Roads(), [&](const Road& road) {
        const float reach = road.width / 2 - Verge + Spread;
        for (std::size_t piece = 0; piece + 1 < road.route.size(); ++piece) {
            const Vec2 span = road.route[piece + 1] - road.route[piece];
            const Vec2 offset = place - road.route[piece];
            const Vec2 across = offset - span * Clamp(glm::dot(offset, span) / glm::dot(span, span), 0, 1);
            if (glm::dot(across, across) < reach * reach) {
                return true;
            }
        }
        return false;
    });
}

/// Sows tufts of the map's weeds, except where wheels run.
void SowWeeds(Layout& layout, Vec2 place, float smallest, float largest) {
    if (!IsOnRoad(layout, place)) {
        Sow(layout, *layout.weeds, place, smallest, largest);
    }
}

/// Adds what lies and grows along one step of a road (see Rut): puddles, grit, stones, weeds and marker posts.
void DressRoad(Layout& layout, const Road& road, int step) {
    constexpr int StepsPerPost = 6;
    Random& random = layout.random;
    const auto steps = static_cast<float>(2 * (road.route.size() - 1));
    const auto beside = [&](float offset) {
        return Beside(road.route, (static_cast<float>(step) + random.Float()) / steps, offset);
    };
    const float edge = road.width / 2 - Verge;
    const Wayside spot = beside(random.Float(-edge, edge) * 0.7f);
    if (random.Chance(0.2f)) {
        AddPuddle(layout, spot.place, spot.yaw);
    }
    SowGrit(layout, beside(random.Float(-edge, edge)).place, 0.5f, 1.3f);
    for (const float side : {-1.0f, 1.0f}) {
        SowGrit(layout, beside(side * edge).place, 0.6f, 1.9f);
        if (random.Chance(0.2f)) {
            Sow(layout, Stones(), beside(side * (edge + 0.4f)).place, 0.4f, 1);
        }
        if (random.Chance(0.5f)) {
            SowWeeds(layout, beside(side * (edge + 0.7f)).place, 0.6f, 1.1f);
        }
        const Vec2 post = Beside(road.route, static_cast<float>(step) / steps, side * (edge + 1)).place;
        if (step % StepsPerPost == 0 && !layout.land.IsLevelled(post) && !layout.land.IsPainted(post, Ground::Track)) {
            layout.Plant(MarkerPost(), post);
        }
    }
}

/// Adds grit, stones, weeds and puddles to a piece of levelled ground.
void DressYard(Layout& layout, const Patch& yard) {
    constexpr float AreaPerTry = 9;  // m²
    Random& random = layout.random;
    const Vec2 half = yard.halfSize + yard.rounding;
    for (float area = 0; area < 4 * half.x * half.y; area += AreaPerTry) {
        const Vec2 local{random.Float(-half.x, half.x), random.Float(-half.y, half.y)};
        const Vec2 place = Plot{yard.center, yard.yaw}.At(local.x, local.y);
        const float kind = random.Float();
        if (kind < 0.05f) {
            Sow(layout, Stones(), place, 0.25f, 0.6f);
        } else if (kind < 0.3f) {
            if (!layout.land.IsPainted(place, Ground::Track)) {
                SowWeeds(layout, place, 0.35f, 0.8f);
            }
        } else if (kind < 0.88f) {
            SowGrit(layout, place, 0.5f, 1.6f);
        } else if (layout.land.IsPainted(place, Ground::Track) && !IsFloored(layout, place, 2)) {
            AddPuddle(layout, place, random.Float(0, 180));
        }
    }
}

/// Lets grass grow back where no wheel or boot reaches: around the feet of things in a yard.
void Overgrow(Layout& layout) {
    const auto isBesideRoad = [&](Vec2 place) {
        return std::ranges::any_of(layout.land.Roads(), [&](const Road& road) {
            return std::ranges::any_of(road.route, [&](Vec2 point) { return glm::distance(point, place) < 4.8f; });
        });
    };
    for (const Vec2& foot : layout.feet) {
        if (Noise(foot / 6.0f, 4) > -0.1f && layout.land.IsLevelled(foot) && !IsFloored(layout, foot, 2.2f) &&
            !isBesideRoad(foot)) {
            layout.land.Paint(Patch::Disc(foot, 1), Ground::Lush, 0.8f);
        }
        if (layout.random.Chance(0.4f)) {
            SowWeeds(layout, foot, 0.6f, 1.2f);
        }
    }
}

/// Leaves bare earth where shells fell and where vegetables grow.
void ClearDugEarth(Layout& layout) {
    const auto clear = [&](const Patch& patch, float raggedness) {
        layout.land.Paint(patch, Ground::Track, raggedness);
        layout.Uproot(*layout.weeds, patch);
    };
    for (const Vec2& crater : layout.craters) {
        clear(Patch::Disc(crater, 2.3f), 0.9f);
        layout.Uproot(Grit(), Patch::Disc(crater, 1.3f));
    }
    for (const Patch& bed : layout.beds) {
        clear(bed, 0.6f);
    }
}

/// Leaves the map's litter against the walls of its buildings, near the corners, where there are no doors.
void LeaveLitter(Layout& layout) {
    constexpr float Room = 0.6f;  // m
    for (const Patch& building : std::vector(layout.blueprint.buildings)) {
        for (const Vec2& way : Corners) {
            const Vec2 local = way * (building.halfSize + Vec2(-1, 0.75f));
            const Vec2 place = Plot{building.center, building.yaw}.At(local.x, local.y);
            const bool isFree = std::ranges::none_of(
                layout.blueprint.footprints, [&](const Patch& other) { return other.DistanceTo(place) < Room; });
            if (isFree && !layout.litter.empty() && layout.land.IsLevelled(place) && layout.random.Chance(0.45f)) {
                const Prop& thing = layout.random.Pick(layout.litter);
                layout.Place(thing, place, building.yaw + (way.y > 0 ? 0.0f : 180.0f));
            }
        }
    }
}

/// Whether the ground around a place is level, with a margin for the coarse grid of heights.
bool IsLevelAround(const Land& land, Vec2 center, float radius) {
    constexpr int Ways = 12;
    constexpr float Margin = 2;        // m
    constexpr float Evenness = 0.01f;  // m
    const float height = land.HeightAt(center);
    for (int way = 0; way < Ways; ++way) {
        const Vec2 reach = Heading(360.0f * static_cast<float>(way) / Ways) * (radius + Margin);
        for (const float share : {0.5f, 1.0f}) {
            if (std::abs(land.HeightAt(center + reach * share) - height) > Evenness) {
                return false;
            }
        }
    }
    return true;
}

/// Paints a lamp's light on the ground. It shows from farther away than the real light.
void AddPool(Layout& layout, const Source& lamp) {
    constexpr int Sides = 12;
    const bool isFlame = lamp.kind == Source::Kind::Fire || lamp.kind == Source::Kind::Blaze;
    const Vec2 center = XZ(lamp.position);
    const float height = lamp.position.y - layout.land.HeightAt(center);
    if (lamp.kind == Source::Kind::Chimney || lamp.kind == Source::Kind::RoomLamp || lamp.kind == Source::Kind::Glare ||
        height > 7) {
        return;
    }
    const bool isPerched = lamp.kind == Source::Kind::PerchedLantern;
    // A low lamp gets a weaker pool, because its real light is already bright on the ground near by.
    const float strength = isPerched || height < 1.5f ? 0.45f : 1;
    const Color glow = isFlame ? Color::Hex(0xFF9440) : Color::Hex(0xFFC477);
    const float radius = 4.6f + 0.8f * height;
    const bool isPaved = std::ranges::any_of(
        layout.pavements, [&](const Patch& pavement) { return pavement.DistanceTo(center) < radius; });
    const float levelLift = isPaved ? PavedLift : LevelLift;
    const float lift = IsLevelAround(layout.land, center, radius) ? levelLift : Lift;
    if (lift > LevelLift) {  // Sinks stones, which would stick out of such a high layer of light with black tops.
        for (const Species* species : {&Grit(), &Stones()}) {
            layout.Sink(*species, Patch::Disc(center, radius), lift - 0.01f);
        }
    }
    Shape pool;
    for (int side = 0; side < Sides; ++side) {
        const auto rim = [&](int corner, float share) {
            return center + Heading(360.0f * static_cast<float>(corner) / Sides) * (radius * share);
        };
        const Color half = glow.WithAlpha(0.22f * strength);
        AddFace(pool, layout.land,
                {{center, glow.WithAlpha(isPerched ? 0 : 0.42f * strength)},
                 {rim(side, 0.45f), half},
                 {rim(side + 1, 0.45f), half}},
                0, lift);
        AddFace(pool, layout.land,
                {{rim(side, 0.45f), half},
                 {rim(side, 1), glow.WithAlpha(0)},
                 {rim(side + 1, 1), glow.WithAlpha(0)},
                 {rim(side + 1, 0.45f), half}},
                0, lift);
    }
    layout.blueprint.scenery.Add(Range::Pool, pool);
}

/// Darkens the ground behind a low thing that blocks a lamp's light. The shade is a black face in Range::Pool. It hides
/// the light below it where its alpha is above `Clear`.
void AddShade(Layout& layout, const Source& lamp, const LampBlocker& blocker) {
    constexpr float Clear = 0.6f;
    constexpr float Longest = 3.5f;  // m
    constexpr float Blur = 0.14f;    // width of each soft edge, as a share of the shade's length
    const Vec2 foot = XZ(lamp.position);
    const float height = lamp.position.y - layout.land.HeightAt(foot);
    const float reach = 5 + height;
    const float distance = glm::distance(foot, blocker.footprint.center);
    if (lamp.kind == Source::Kind::Chimney || lamp.kind == Source::Kind::RoomLamp || lamp.kind == Source::Kind::Glare ||
        height > 7 || distance > reach || blocker.footprint.DistanceTo(foot) < 0.25f) {
        return;
    }
    // The outermost corners of the thing, as the lamp sees it.
    const Vec2 ahead = (blocker.footprint.center - foot) / distance;
    const Vec2 across(ahead.y, -ahead.x);
    const Plot axes{blocker.footprint.center, blocker.footprint.yaw};
    std::array<Vec2, 2> ends{blocker.footprint.center, blocker.footprint.center};
    std::array<float, 2> slopes{0, 0};
    for (const Vec2& way : Corners) {
        const Vec2 place = way * blocker.footprint.halfSize;
        const Vec2 corner = axes.At(place.x, place.y);
        const float slope = glm::dot(corner - foot, across) / std::max(glm::dot(corner - foot, ahead), 0.1f);
        for (const int side : {0, 1}) {
            if ((side == 0 ? -slope : slope) > (side == 0 ? -slopes[0] : slopes[1])) {
                slopes[side] = slope;
                ends[side] = corner;
            }
        }
    }
    const float length = height > blocker.height ? blocker.height / (height - blocker.height) : Infinity;
    const auto cast = [&](Vec2 corner) {
        const float away = std::max(glm::distance(corner, foot), 0.1f);
        return corner + (corner - foot) * std::min(length, Longest / away);
    };
    const Color dark = Colors::Black.WithAlpha(Lerp(1, Clear, distance / reach));
    const Color clear = Colors::Black.WithAlpha(Clear);
    const std::array<Vec2, 2> tips{cast(ends[0]), cast(ends[1])};
    Shape shade;
    AddFace(shade, layout.land, {{ends[0], dark}, {tips[0], clear}, {tips[1], clear}, {ends[1], dark}}, 0, LevelLift);
    for (const int side : {0, 1}) {
        const Vec2 aside = across * (glm::distance(ends[side], tips[side]) * (side == 0 ? -Blur : Blur));
        AddFace(shade, layout.land, {{ends[side], dark}, {tips[side], clear}, {ends[side] + aside, clear}}, 0,
                LevelLift);
    }
    (blocker.props ? *blocker.props : layout.blueprint.scenery).Add(Range::Pool, shade);
}

/// A ring around a crater's middle.
struct BlastRing {
    float radius;  ///< m
    float ragged;  ///< 0..1, how uneven the ring's edge is
    Color soil;    ///< Colour of the ring's soil, which is mixed with that of the local earth.
    float light;   ///< How much the midday sun lightens the side that faces it, and darkens the opposite side.
    float cover;   ///< 0..1, how fully the ring hides the ground
};

/// Paints a crater flat on the ground, in rings: damp soil with a lit wall, a dry, pale crest, and uneven rays of soil
/// that thin out around it. The corners of neighbouring rings are staggered, so that they do not line up like spokes.
void AddHollow(Layout& layout, Vec2 center) {
    constexpr int Sides = 11;
    constexpr Color Damp = Color::Hex(0x5C4936);
    constexpr Color Dry = Color::Hex(0xE2D3B4);
    constexpr std::array Rings = {BlastRing{0.88f, 0.08f, Damp, 0.55f, 0.85f},
                                  BlastRing{1.07f, 0.05f, Dry, 0.08f, 0.8f}, BlastRing{2.4f, 0.45f, Dry, -0.35f, 0}};
    constexpr float Smooth = 40;      // degrees
    const Vec2 fromSun(-0.6f, 0.8f);  // direction of sunlight at midday
    const float lift = IsLevelAround(layout.land, center, 3) ? LevelLift : Lift;
    const Color earth = layout.earth * layout.land.TintAt(center);
    const glm::ivec2 seed = glm::round(center);
    Shape hollow;
    const auto cornerAt = [&](Vec2 place, Color soil, float tone, float cover) {
        return Shape::Corner{hollow.AddPoint(layout.land.PointAt(place) + Axis::Up * lift),
                             Lerp(earth, soil, 0.6f).Shaded(tone).WithAlpha(cover)};
    };
    const auto add = [&](const Shape::Corner& first, const Shape::Corner& second, const Shape::Corner& third) {
        hollow.faces.push_back({.corners = {first, second, third}, .smoothAngle = Smooth});
    };
    const Shape::Corner middle = cornerAt(center - 0.25f * fromSun, Damp, 0.6f, 0.85f);
    std::array<std::array<Shape::Corner, Sides + 1>, Rings.size()> corners;
    for (std::size_t index = 0; index < Rings.size(); ++index) {
        const BlastRing& ring = Rings[index];
        for (int side = 0; side < Sides; ++side) {
            const int chance = seed.x + 7 * seed.y + 5 * static_cast<int>(index);
            const Vec2 way = Heading(360 * (static_cast<float>(side) + 0.5f * static_cast<float>(index)) / Sides);
            const float reach = ring.radius * (1 + 0.2f * Noise(center + way * 0.9f, 4)) *
                                Vary(side, chance, 1 - ring.ragged, 1 + ring.ragged);
            const float tone = (1 + ring.light * glm::dot(way, fromSun)) * Vary(side, chance + 1, 0.92f, 1.08f);
            corners[index][side] = cornerAt(center + way * reach, ring.soil, tone, ring.cover);
        }
        corners[index].back() = corners[index].front();
    }
    for (int side = 0; side < Sides; ++side) {
        add(middle, corners[0][side], corners[0][side + 1]);
        for (std::size_t ring = 0; ring + 1 < Rings.size(); ++ring) {
            const auto& inner = corners[ring];
            const auto& outer = corners[ring + 1];
            add(inner[side], outer[side], inner[side + 1]);
            add(inner[side + 1], outer[side], outer[side + 1]);
        }
    }
    layout.blueprint.scenery.Add(Range::Stain, hollow);
}

}  // namespace

void AddCrater(Layout& layout, Vec2 center) {
    constexpr int Heaps = 8;
    constexpr int StonesPerHeap = 2;
    AddHollow(layout, center);
    for (int heap = 0; heap < Heaps; ++heap) {
        const float yaw = 360.0f * static_cast<float>(heap) / Heaps + layout.random.Float(-14, 14);
        for (int stone = 0; stone < StonesPerHeap; ++stone) {
            const Vec2 place =
                center + Heading(yaw + 22.5f * static_cast<float>(stone)) * layout.random.Float(1.35f, 2.3f);
            const float size = layout.random.Float(0.5f, 0.9f);
            if (heap % 4 == 0 && stone == 0) {
                layout.Plant(Stones(), place, size);
            } else {
                layout.Plant(Grit(), place, 1.35f * size);
            }
        }
    }
    layout.craters.push_back(center);
}

void AddWheelTracks(Layout& layout, const Route& route) {
    const std::vector<float> strength = TrackStrength(layout, route);
    for (float step = 0; step < static_cast<float>(2 * (route.size() - 1)); ++step) {
        if (const Vec2 middle = Rut(route, step, 0).place; layout.blueprint.sites.area.Contains(middle)) {
            Shape ruts;
            for (const float side : {-1.0f, 1.0f}) {
                AddRut(ruts, layout.land, route, strength, side, step, 1);
            }
            if (!ruts.faces.empty()) {
                layout.blueprint.scenery.Add(Range::Stain, ruts);
            }
        }
    }
}

void WearGround(Layout& layout) {
    for (const Road& road : layout.land.Roads()) {
        AddWheelTracks(layout, road.route);
        for (int step = 0; step < 2 * (std::ssize(road.route) - 1); ++step) {
            if (layout.blueprint.sites.area.Contains(road.route[step / 2])) {
                DressRoad(layout, road, step);
            }
        }
    }
    for (const Patch& yard : layout.land.Levelled()) {
        DressYard(layout, yard);
    }
    Overgrow(layout);
    LeaveLitter(layout);
    ClearDugEarth(layout);
    for (const Source& lamp : layout.lamps) {
        AddPool(layout, lamp);
        for (const LampBlocker& blocker : layout.lampBlockers) {
            AddShade(layout, lamp, blocker);
        }
    }
}

void BlendIntoGround(Layout& layout, const Patch& footprint, Scenery* props) {
    constexpr float Spread = 0.75f;  // m
    const Plot axes{footprint.center, footprint.yaw};
    Route inner;
    Route outer;
    for (const Vec2& way : Corners) {
        const Vec2 corner = way * footprint.halfSize;
        inner.push_back(axes.At(corner.x * 0.9f, corner.y * 0.9f));
        outer.push_back(axes.At(corner.x + way.x * Spread, corner.y + way.y * Spread));
        if (!props) {
            layout.feet.push_back(axes.At(corner.x + way.x * 0.15f, corner.y + way.y * 0.15f));
        }
    }
    Shape stain = Stain(layout.land, inner, outer, Dirt.Shaded(0.5f).WithAlpha(0.55f));
    if (layout.land.IsLevelled(footprint.center)) {
        stain.Move(Axis::Up * (FloorHeight - 0.01f - Lift));  // below the floors, so as not to darken them
    } else {
        // The stain consists of small pieces that follow the ground. Bumps would stick out of a large piece.
        stain.Subdivide(1.2f).Deform([&](Vec3 point) { return layout.land.PointAt(XZ(point)) + Axis::Up * Lift; });
    }
    (props ? *props : layout.blueprint.scenery).Add(Range::Stain, stain);
}

}  // namespace Content::Maps
