/*
 * Paints the engine's stock textures from noise and hashed numbers with fixed seeds, so the same
 * picture comes out again. Paint calls a function of uv for the pixels, and the functions for
 * surfaces, ground and sprites combine a few basic shapes. Surface and ground patterns are built
 * on noise and cells that wrap round at the edges, while sprites fade out inside the cells of an
 * atlas. The shared textures are made once and kept in function statics. Ground textures are made
 * per call, but the costly pattern beneath them is kept for each kind.
 */
#include "engine/render/stock_textures.h"

#include <array>

#include "engine/core/parallel.h"
#include "engine/mesh/mesh_data.h"
#include "engine/mesh/noise.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

constexpr int PatternSize = 256;
constexpr int GroundSize = 384;
constexpr int SpriteSize = 128;
constexpr int SpritesPerRow = 4;

// Calls `shade` with the uv of pixel centres, so uv stays strictly between 0 and 1. At a width of
// 256 the first u is 0.5 / 256, about 0.002. AtlasAt needs this, as a uv of 1 would lead it past
// the last row or column.
template <class Shade>
Image Paint(glm::ivec2 size, Shade shade) {
    Image image(size.x, size.y);
    for (int y = 0; y < size.y; ++y) {
        for (int x = 0; x < size.x; ++x) {
            image.At(x, y) = Color32::From(shade((Vec2(x, y) + 0.5f) / Vec2(size)));
        }
    }
    return image;
}

template <class Shade>
Image PaintSquare(int size, Shade shade) {
    return Paint(glm::ivec2(size), shade);
}

float Bumps(Vec2 uv, int across, int layers, std::uint32_t seed) {
    return TilingNoise(uv, glm::ivec2(across), layers, seed);
}

Color NoiseAt(Vec2 uv) {
    const auto centered = [](float value) { return 0.5f + 0.6f * value; };
    // Different seeds keep the channels independent. The last one mixes broad and fine noise.
    return {centered(Bumps(uv, 6, 5, 1)), centered(Bumps(uv, 7, 4, 2)), centered(Bumps(uv, 9, 4, 3)),
            centered(0.6f * Bumps(uv, 5, 3, 4) + 0.45f * Bumps(uv, 48, 3, 5))};
}

/// The nearest of a repeating set of scattered points.
struct Cell {
    float distance = Infinity;  ///< To the point, in cells.
    Vec2 offset{0};             ///< From the point.
    // How much farther the second nearest point is than the nearest: 0 on the border between two
    // cells. Half of it never exceeds the distance to the border.
    float toEdge = Infinity;
    float value = 0;  ///< 0..1, the same all over the cell.
};

// Puts one hashed point into each cell of a grid and searches the 3 by 3 cells around `uv`.
Cell NearestCell(Vec2 uv, glm::ivec2 across, std::uint32_t seed) {
    const Vec2 place = uv * Vec2(across);
    Cell nearest;
    float second = Infinity;
    for (int neighbour = 0; neighbour < 9; ++neighbour) {
        const glm::ivec2 cell = glm::ivec2(glm::floor(place)) + glm::ivec2(neighbour % 3, neighbour / 3) - 1;
        // The hash takes the wrapped cell, so that the pattern repeats, while the point keeps its
        // unwrapped place. Adding `across` first is needed because % keeps the sign: with 5 cells,
        // -1 becomes 4.
        const glm::ivec2 key = (cell + across) % across;
        const Vec2 point = Vec2(cell) + Vec2(HashToUnit(key.x, key.y, 0, seed), HashToUnit(key.x, key.y, 1, seed));
        const float distance = glm::distance(point, place);
        // This has to come before `nearest` changes. With 0.4 as nearest and 0.7 as second, a new
        // distance of 0.3 makes 0.4 the second; a new one of 0.5 becomes the second itself.
        second = std::min(second, std::max(distance, nearest.distance));
        if (distance < nearest.distance) {
            nearest = {.distance = distance, .offset = place - point, .value = HashToUnit(key.x, key.y, 2, seed)};
        }
    }
    // Set after the loop, because each new nearest cell resets the field.
    nearest.toEdge = second - nearest.distance;
    return nearest;
}

Cell NearestCell(Vec2 uv, int across, std::uint32_t seed) {
    return NearestCell(uv, glm::ivec2(across), seed);
}

float SoftPattern(Vec2 uv) {
    // With 0.5 added, this equals the last channel of NoiseAt, since 0.6 * 0.6 is 0.36 and 0.6 *
    // 0.45 is 0.27. Changing one alone would part them.
    return 0.36f * Bumps(uv, 5, 3, 4) + 0.27f * Bumps(uv, 48, 3, 5);
}

/// Returns how many squares fit into a pattern side by side and above one another, if `up` of them fill its height.
glm::ivec2 Filling(int up) {
    // Rounding gives a whole number of squares, which a repeating pattern needs, though they may
    // be slightly off square.
    return {RoundToInt(static_cast<float>(up) * PatternWidth / PatternLength), up};
}

float BoardPattern(Vec2 uv) {
    const float place = uv.x * PatternWidth / BoardWidth;
    const int board = static_cast<int>(place);
    const float tone = HashToUnit(board, 0, 0, 31) - 0.5f;
    // Every other board is shifted along its length, so that the ends of neighbours do not line
    // up.
    const float shift = board % 2 == 0 ? 0 : HashToUnit(board, 0, 1, 31);
    const Vec2 along(uv.x, glm::fract(uv.y + shift));
    // Many cells across and only two along draw the noise out into fibres.
    const float grain = TilingNoise(along, {112, 2}, 2, 32) + 0.7f * TilingNoise(along, {40, 2}, 2, 33);
    const float fromSide = std::min(glm::fract(place), 1 - glm::fract(place)) * BoardWidth;
    const float fromEnd = std::min(along.y, 1 - along.y) * PatternLength;
    // SmoothStep also takes falling edges: the gap at the sides is full up to 0.005 from the edge
    // and gone at 0.014. The larger of the two joints counts, so corners do not get darker.
    const float joint = std::max(SmoothStep(0.014f, 0.005f, fromSide), 0.8f * SmoothStep(0.012f, 0.005f, fromEnd));
    return 0.16f * tone + 0.38f * grain - 0.42f * joint;
}

float SheetPattern(Vec2 uv) {
    const float below = 1 - uv.y;  // distance below the seam from which water runs down
    const float runs =
        SmoothStep(0.05f, 0.5f, TilingNoise(uv, {60, 1}, 2, 41) + 0.25f * TilingNoise(uv, Filling(9), 2, 42));
    // Runs are at full strength, 0.5, where v is 1, and fade to a quarter of it, 0.125, where v is
    // 0.
    return 0.1f * TilingNoise(uv, Filling(5), 3, 44) + 0.05f - 0.5f * runs * (1 - 0.75f * below);
}

/// No feature stands out, because its repeats would show on a long wall.
float MasonryPattern(Vec2 uv) {
    const auto bumps = [&](int up, int layers, std::uint32_t seed) {
        return TilingNoise(uv, Filling(up), layers, seed);
    };
    // Bends the lookups below, so that strokes and cracks do not follow straight lines.
    const Vec2 astray(0.5f * bumps(8, 3, 51), bumps(8, 3, 52));
    const float strokes = TilingNoise(uv + 0.03f * astray, {14, 26}, 2, 53);
    const float coat = bumps(4, 4, 59);
    // Gives 1 where the coat is above 0.13, -1 where it is below -0.19 and 0 in the middle range,
    // with short ramps between.
    const float worn = SmoothStep(0.1f, 0.13f, coat) - SmoothStep(-0.16f, -0.19f, coat);
    // Pits keep to the low parts of the coat and the cracks below to its high parts, so the two
    // hardly meet.
    const float pits = SmoothStep(0.3f, 0.5f, bumps(34, 2, 54)) * SmoothStep(0.15f, -0.15f, coat);
    const Cell plate = NearestCell(uv + 0.04f * astray, Filling(3), 58);
    const float cracks = SmoothStep(0.02f, 0.004f, plate.toEdge) * SmoothStep(0.08f, 0.22f, coat);
    return 0.12f * coat + 0.07f * worn + 0.17f * strokes - 0.2f * pits - 0.3f * cracks;
}

Color PatternsAt(Vec2 uv) {
    // Each channel holds one pattern, moved up by 0.5 to leave room for darker and lighter values.
    return {0.5f + SoftPattern(uv), 0.5f + BoardPattern(uv), 0.5f + SheetPattern(uv), 0.5f + MasonryPattern(uv)};
}

/// Bumps in slanting light, each with a lit and a dark side.
float LitBumps(Vec2 uv, int across, int layers, std::uint32_t seed) {
    // The step shrinks with the size of the bumps, so the shading looks alike at any scale. Flat
    // noise gives 0.
    const Vec2 toLight = Vec2(0.3f, 0.22f) / static_cast<float>(across);
    return Bumps(uv, across, layers, seed) - Bumps(uv + toLight, across, layers, seed);
}

/// Angular stones in the fraction `share` of the cells, each with a light and a dark facet and a seam of shadow. They
/// lie in groups, and the ground between those is bare.
float Stones(Vec2 uv, int across, float share, std::uint32_t seed) {
    const Cell cell = NearestCell(uv, across, seed);
    // The stone's own point is used for the crowd, not the pixel, so a stone is there as a whole
    // or not at all.
    const Vec2 middle = uv - cell.offset / static_cast<float>(across);
    const float crowd = share * SmoothStep(-0.05f, 0.3f, Bumps(middle, 5, 2, seed + 60));
    if (cell.value > crowd) {
        return 0;
    }
    // Spreads the values of the cells that have a stone over 0..1. This one number then sets
    // direction, size and tone: with a share of 0.75, a value of 0.3 gives a rank of 0.4.
    const float rank = cell.value / share;
    const Vec2 axis(std::cos(40 * rank), std::sin(40 * rank));
    const Vec2 local(glm::dot(cell.offset, axis), cell.offset.x * axis.y - cell.offset.y * axis.x);
    // The largest of several linear terms has straight contours, which make the stone angular.
    const float reach =
        std::max({0.8f * local.x + 0.5f * std::abs(local.y), -0.9f * local.x, 1.25f * std::abs(local.y)});
    // Positive within the stone. The second term stops it short of the cell's border, where it
    // would be cut off.
    const float inside = std::min(Lerp(0.14f, 0.34f, rank * rank) - reach, cell.toEdge * 0.5f - 0.04f);
    const float facet = (local.y > 0.3f * local.x ? 1.0f : 0.1f) * Lerp(0.6f, 1.2f, glm::fract(17 * rank));
    // Well inside, 0.8 is added and taken away again, which leaves the facet. Between -0.03 and
    // -0.02 only the -0.8 of the shadow is left, and below -0.09 nothing.
    return SmoothStep(-0.02f, 0.02f, inside) * (facet + 0.8f) - SmoothStep(-0.09f, -0.03f, inside) * 0.8f;
}

/// Flat brush strokes, lighter or darker than the rest, with tapered ends and in varying directions.
float Strokes(Vec2 uv, int across, float share, std::uint32_t seed) {
    const Cell cell = NearestCell(uv, across, seed);
    if (cell.value > share) {
        return 0;
    }
    const float rank = cell.value / share;
    const Vec2 axis(std::cos(50 * rank), std::sin(50 * rank));
    const float along = glm::dot(cell.offset, axis);
    // The square of the distance along the stroke bends it into an arc.
    const float aside = cell.offset.x * axis.y - cell.offset.y * axis.x + 0.5f * along * along;
    // The stroke tapers to tips 0.62 cells from its middle and is at most 0.17 to either side.
    // Near the cell's border the other term fades it out.
    const float inside = std::min(1 - std::abs(along) / 0.62f - std::abs(aside) / 0.17f, 3 * cell.toEdge);
    return SmoothStep(0, 0.3f, inside) * (glm::fract(17 * rank) < 0.5f ? -1.0f : 0.8f);
}

/// Where the ground is worn to another tone, with a clear edge.
float Worn(Vec2 uv, int across, float level, std::uint32_t seed) {
    return SmoothStep(level, level + 0.05f, Bumps(uv, across, 3, seed));
}

/// Returns a brightness around 0. The pattern has flat tones and crisp shapes, because fine noise would be a smear at a
/// soldier's feet and streaks farther off. No feature stands out, because its repeats would show every few steps.
float GroundPattern(GroundKind kind, Vec2 uv) {
    // These are functions so that the noise is computed only for the kinds that use it.
    const auto grit = [&] { return Bumps(uv, 90, 2, 11); };
    const auto mottle = [&] { return Bumps(uv, 6, 3, 12 + static_cast<int>(kind)); };
    switch (kind) {
        case GroundKind::Grass:
            return 0.03f * grit() + 0.06f * Worn(uv, 7, 0.05f, 21) + 0.08f * Strokes(uv, 24, 0.8f, 22) +
                   0.09f * Strokes(uv, 37, 0.9f, 23) + 0.06f * Strokes(uv, 52, 0.9f, 24);
        case GroundKind::Soil:
            return 0.03f * grit() + 0.05f * Worn(uv, 6, 0.05f, 5) - 0.05f * Worn(uv, 6, 0.12f, 25) +
                   0.055f * Strokes(uv, 22, 0.6f, 9) + 0.13f * Stones(uv, 30, 0.75f, 2) +
                   0.1f * Stones(uv, 46, 0.5f, 7);
        case GroundKind::Sand:
            return 0.03f * grit() + 0.05f * Worn(uv, 5, 0.05f, 6) + 0.05f * Strokes(uv, 18, 0.6f, 10) +
                   0.11f * Stones(uv, 34, 0.3f, 4);
        case GroundKind::Gravel:
            return 0.05f * mottle() + 0.04f * grit() + 0.035f * Worn(uv, 7, 0.05f, 18) +
                   0.11f * Stones(uv, 30, 0.9f, 3) + 0.09f * Stones(uv, 44, 0.9f, 28);
        case GroundKind::Rock: {
            // Worn ledges, with a seam of shadow beneath some: joints all around would look like paving.
            const float relief = Bumps(uv, 6, 5, 4);
            const float ledges = SmoothStep(0.1f, 0.13f, relief) - SmoothStep(-0.12f, -0.15f, relief);
            // Strongest at a relief of 0.09, just below the 0.1 at which the upper ledge begins,
            // and gone 0.045 away from it. The mottling confines the seams to some places.
            const float seams = SmoothStep(0.045f, 0, std::abs(relief - 0.09f)) * SmoothStep(-0.05f, 0.2f, mottle());
            return 0.08f * mottle() + 0.09f * grit() + 0.05f * ledges - 0.12f * seams + 0.08f * LitBumps(uv, 14, 4, 9);
        }
    }
    return 0;
}

// Lets a signed byte hold brightness from about -0.7 to 0.7, as 127 / 180 is 0.706.
constexpr float PatternStep = 1 / 180.0f;

/// The pattern of one kind of ground, in PatternSteps. All grounds of that kind share it, as it takes long to paint.
template <GroundKind Kind>
const std::vector<std::int8_t>& PaintedPattern() {
    // Each kind has its own static, painted at the first call and then kept. The language makes
    // other threads wait for it meanwhile.
    static const std::vector<std::int8_t> painted = [] {
        std::vector<std::int8_t> steps(GroundSize * GroundSize);
        // The rows can be painted in parallel because each call writes only its own.
        ParallelFor(GroundSize, [&](int y) {
            for (int x = 0; x < GroundSize; ++x) {
                const float pattern = GroundPattern(Kind, (Vec2(x, y) + 0.5f) / static_cast<float>(GroundSize));
                // The clamp keeps the value within the byte, and the cast drops the fraction:
                // 0.2525 is 45.45 steps, is stored as 45 and reads back as 0.25.
                steps[y * GroundSize + x] = static_cast<std::int8_t>(Clamp(pattern / PatternStep, -127, 127));
            }
        });
        return steps;
    }();
    return painted;
}

Image PaintGround(GroundKind kind, Color color) {
    // The order must match GroundKind. The table holds functions, so that only the chosen kind
    // gets painted, and `at` throws for a number beyond it.
    constexpr std::array Patterns{PaintedPattern<GroundKind::Grass>, PaintedPattern<GroundKind::Soil>,
                                  PaintedPattern<GroundKind::Sand>, PaintedPattern<GroundKind::Gravel>,
                                  PaintedPattern<GroundKind::Rock>};
    Image image(GroundSize, GroundSize);
    std::ranges::transform(Patterns.at(static_cast<std::size_t>(kind))(), image.pixels.begin(), [&](std::int8_t steps) {
        // A step of 45 scales the colour's brightness by 1.25.
        return Color32::From(color.Shaded(1 + PatternStep * static_cast<float>(steps)));
    });
    return image;
}

struct ChipShape {
    // The number of edges tried. One that lies behind its neighbours does not show.
    int sides;
    float hole;  ///< Its radius.
    std::uint32_t seed;
};

/// A shallow pit with straight edges, whose facets fall toward the hole in its middle, and cracks that leave it.
Color ChipAt(Vec2 place, const ChipShape& chip) {
    // A slight warp keeps edges and cracks from being perfectly straight.
    const Vec2 point = place + 0.07f * Vec2(Noise(place * 5.0f, chip.seed), Noise(place * 5.0f, chip.seed + 1));
    float reach = 0;  // 1 at the pit's edge
    float tone = 1;
    float crack = 0;
    for (int side = 0; side < chip.sides; ++side) {
        const auto chance = [&](int use) { return HashToUnit(side, use, 0, chip.seed); };
        const auto toward = [&](float sides) {
            const float angle = 2 * Pi * sides / static_cast<float>(chip.sides);
            return Vec2(std::cos(angle), std::sin(angle));
        };
        // An edge turns by less than one whole share of the circle, so the edges keep their order
        // around the middle.
        const float turn = static_cast<float>(side) + 0.75f * chance(0);
        const float out = glm::dot(point, toward(turn)) / Lerp(0.3f, 0.74f, chance(1));
        // The farthest edge wins, which cuts the pit to a convex polygon and gives each facet the
        // tone of its own edge.
        if (out > reach) {
            reach = out;
            tone = Lerp(0.55f, 1.0f, chance(2));
        }
        const Vec2 way = toward(turn + 0.5f);
        const float along = glm::dot(point, way);
        const float aside = std::abs(glm::dot(point, Vec2(way.y, -way.x)) + 0.05f * Noise(Vec2(along * 6, side), 3));
        const float length = Lerp(0.5f, 0.95f, chance(3));
        // `aside` measures from a line through the middle, so the last factor keeps only the half
        // that points outwards. The crack fades over the last 0.2 of its length.
        crack = std::max(crack, SmoothStep(0.03f, 0.012f, aside) * SmoothStep(length, length - 0.2f, along) *
                                    (along > 0 ? 1.0f : 0.0f));
    }
    const float hole = SmoothStep(chip.hole * 1.25f, chip.hole * 0.85f,
                                  glm::length(point) * (1 + 0.3f * Noise(Normalized(point) * 2.0f, chip.seed)));
    // An edge may lie far out, so the second factor, taken from the unwarped place, ends the pit
    // before the cell does.
    const float pit = SmoothStep(1.04f, 0.96f, reach) * SmoothStep(0.98f, 0.92f, glm::length(place));
    const float depth = Lerp(0.6f, 1.0f, SmoothStep(0.2f, 0.7f, reach));
    // Cracks outside the pit get a dark 0.1, the pit its facets, and the hole black. The alphas
    // follow the same parts, and the strongest one counts.
    return Colors::White.Shaded(Lerp(0.1f, tone * depth, pit) * (1 - hole))
        .WithAlpha(std::max({0.45f * pit, 0.5f * crack * (1 - pit), 0.94f * hole}));
}

/// `point` runs from -1 to 1, y up. Every shape ends short of its cell's edge.
Color SpriteAt(Sprite sprite, Vec2 point) {
    const float radius = glm::length(point);
    // Noise taken along this circle closes on itself, so ragged outlines have no seam where the
    // angle starts anew.
    const Vec2 around = Normalized(point);
    const auto shade = [](float brightness, float alpha) {
        return Colors::White.Shaded(brightness).WithAlpha(Clamp01(alpha));
    };
    switch (sprite) {
        // The factor 1.3 goes beyond full alpha, which makes the core solid up to a radius of
        // about 0.13.
        case Sprite::Glow: return shade(1, std::pow(Clamp01(1 - radius / 0.97f), 1.8f) * 1.3f);
        case Sprite::Smoke: {
            const float billows = FractalNoise(point * 2.4f, 4, 1);
            return shade(0.88f + 0.2f * billows,
                         SmoothStep(0.88f, 0.25f, radius - 0.4f * billows) * SmoothStep(0.98f, 0.8f, radius));
        }
        case Sprite::Flash: {
            // The noise gives each direction a reach between 0.4 and 0.97.
            const float spike = 0.4f + 0.57f * SmoothStep(-0.3f, 0.45f, Noise(around * 2.2f, 2));
            const float heat = SmoothStep(spike * 0.8f, spike * 0.3f, radius);
            return Lerp(Color::Hex(0xFFA52E), Color::Hex(0xFFFBE6), heat)
                .WithAlpha(Clamp01(SmoothStep(spike, spike * 0.7f, radius) + 0.25f * SmoothStep(0.95f, 0, radius)));
        }
        case Sprite::Flame: {
            const float rise = InverseLerp(-0.95f, 0.97f, point.y);
            // The bend grows with height, so the flame's foot stays in place.
            const float bend = 0.34f * rise * Noise(Vec2(point.y * 1.6f, 2), 3);
            // The width vanishes at foot and tip and is greatest a third of the way up, apart from
            // the noise. The small addend prevents a division by zero at the ends.
            const float width = 1.75f * std::sqrt(rise) * (1 - rise) * (1 + 0.35f * Noise(point * 3.2f, 5)) + 0.001f;
            const float aside = std::abs(point.x + bend) / width;
            const float heat = SmoothStep(1, 0.1f, aside) * SmoothStep(0.95f, 0.1f, rise);
            const Color skin = Lerp(Color::Hex(0xE85810), Color::Hex(0xFFAA38), SmoothStep(0, 0.3f, heat));
            return Lerp(skin, Color::Hex(0xFFF6C8), SmoothStep(0.22f, 0.7f, heat))
                .WithAlpha(SmoothStep(1, 0.6f, aside) * SmoothStep(0, 0.12f, rise));
        }
        case Sprite::Streak:
            return shade(1, SmoothStep(0.95f, 0.1f, std::abs(point.x)) * SmoothStep(0.97f, 0.3f, std::abs(point.y)));
        case Sprite::Chip: {
            const float edge = std::max({point.x + 0.5f * point.y, -point.y + 0.2f * point.x,
                                         -0.9f * point.x + 0.7f * point.y, -1.1f * point.x - 0.3f * point.y});
            return shade(point.x < point.y * 0.4f ? 1 : 0.72f,
                         SmoothStep(0.62f, 0.56f, edge) * SmoothStep(0.97f, 0.9f, radius));
        }
        case Sprite::Ring: return shade(1, SmoothStep(0.45f, 0.86f, radius) * SmoothStep(0.97f, 0.86f, radius));
        case Sprite::Hole: {
            // The wavering radius shapes both the dark middle and the rim. Beyond the solid part a
            // faint halo goes on to 0.95.
            const float ragged = radius * (1 + 0.12f * Noise(around * 3.0f, 4));
            const float lip = SmoothStep(0.38f, 0.46f, ragged) * (0.8f + 0.35f * Noise(around * 2.0f, 7));
            return shade(lip, SmoothStep(0.72f, 0.62f, ragged) + 0.4f * SmoothStep(0.95f, 0.6f, ragged));
        }
        case Sprite::Splat:
            return shade(
                1, SmoothStep(0.8f, 0.3f,
                              radius + 0.22f * Noise(around * 4.0f, 5) + 0.25f * FractalNoise(point * 5.0f, 2, 6)) *
                       SmoothStep(0.98f, 0.85f, radius));
        case Sprite::Bolt: {
            const float aside = std::abs(point.x) / std::max(1 - 0.7f * point.y * point.y, 0.1f);
            return Lerp(Color::Hex(0xFF8C22), Color::Hex(0xFFFAEA), SmoothStep(0.6f, 0.15f, aside))
                .WithAlpha(SmoothStep(0.95f, 0.25f, aside) * SmoothStep(0.97f, 0.35f, std::abs(point.y)));
        }
        case Sprite::Chipped: return ChipAt(point, {.sides = 7, .hole = 0.15f, .seed = 4});
        case Sprite::ChippedWide: return ChipAt(point, {.sides = 6, .hole = 0.15f, .seed = 8});
        case Sprite::ChippedThrough: return ChipAt(point, {.sides = 6, .hole = 0.2f, .seed = 15});
        case Sprite::Splintered: {
            const float fibre = 0.5f + 0.5f * Noise(Vec2(point.x * 14, point.y * 0.8f), 8);
            // Each fibre tears at its own height, between 0.35 and 1, which makes the upper and
            // lower ends jagged.
            const float torn = std::abs(point.x) / 0.42f + std::abs(point.y) / Lerp(0.35f, 1.0f, fibre);
            const float hole = glm::length(point * Vec2(1, 0.7f)) * (1 + 0.3f * Noise(around * 3.0f, 9));
            return shade(SmoothStep(0.16f, 0.24f, hole) * Lerp(0.55f, 1.0f, fibre), SmoothStep(1.0f, 0.85f, torn));
        }
    }
    return shade(1, 0);
}

// Finds the cell and the place within it, counting cells by rows. A uv of (0.3, 0.6) is (1.2, 2.4)
// in cells, so index 9 at the point (-0.6, 0.2). The factor -2 turns y upwards.
Color AtlasAt(Vec2 uv) {
    const Vec2 place = uv * static_cast<float>(SpritesPerRow);
    const int index = static_cast<int>(place.y) * SpritesPerRow + static_cast<int>(place.x);
    // Cells after the last sprite stay clear. A sprite added behind Splintered has to move this
    // bound.
    if (index > static_cast<int>(Sprite::Splintered)) {
        return Colors::White.WithAlpha(0);
    }
    return SpriteAt(static_cast<Sprite>(index), (glm::fract(place) - 0.5f) * Vec2(2, -2));
}

}  // namespace

const TextureRef& WhiteTexture() {
    // Its two pixels a side give it a mip level, as other textures have. A driver would build a shader for it alone
    // otherwise.
    static const TextureRef white = Texture::FromImage("White", Image(2, 2, Color32()));
    return white;
}

const TextureRef& ClearTexture() {
    static const TextureRef clear = Texture::FromImage("Clear", Image(2, 2, Color32{0, 0, 0, 0}));
    return clear;
}

const TextureRef& NoiseTexture() {
    static const TextureRef noise =
        Texture::Lazy("Noise", glm::ivec2(PatternSize), [] { return PaintSquare(PatternSize, NoiseAt); });
    return noise;
}

const TextureRef& SurfacePatterns() {
    static const TextureRef patterns =
        Texture::Lazy("Patterns", Filling(PatternSize), [] { return Paint(Filling(PatternSize), PatternsAt); });
    return patterns;
}

Vec2 PatternUv(Pattern pattern, Vec2 metres) {
    // The distance in u from one pattern to the next, as in built.vert. For the last two patterns, u wraps round to
    // below 0.
    constexpr float Apart = Uv32::Reach / 2;
    // A stretch of PatternWidth by PatternLength metres covers the picture once. The whole steps
    // added to u tell which pattern is meant.
    return metres / Vec2(PatternWidth, PatternLength) + Vec2(Apart * static_cast<float>(pattern), 0);
}

const char* NameOf(GroundKind kind) {
    // The order must match GroundKind.
    constexpr std::array Names = {"Grass", "Soil", "Sand", "Gravel", "Rock"};
    return Names.at(static_cast<std::size_t>(kind));
}

TextureRef GroundTexture(GroundKind kind, Color color) {
    // The function captures by value, as it may run after this call has returned. Running it again
    // is cheap once the pattern of the kind has been painted, because only the colour is applied.
    return Texture::Discardable(NameOf(kind), glm::ivec2(GroundSize),
                                [kind, color] { return PaintGround(kind, color); });
}

const TextureRef& SpriteAtlas() {
    constexpr int Size = SpriteSize * SpritesPerRow;
    static const TextureRef atlas =
        Texture::Lazy("Sprites", glm::ivec2(Size), [] { return PaintSquare(Size, AtlasAt); }, {.repeats = false});
    return atlas;
}

Rect SpriteRegion(Sprite sprite) {
    // Counts cells by rows, as AtlasAt does, and the two must agree. Number 6 is in column 2 and
    // row 1, so its region runs from (0.5, 0.25) to (0.75, 0.5).
    const Vec2 cell(static_cast<int>(sprite) % SpritesPerRow, static_cast<int>(sprite) / SpritesPerRow);
    return {cell / static_cast<float>(SpritesPerRow), (cell + 1.0f) / static_cast<float>(SpritesPerRow)};
}

}  // namespace Engine
