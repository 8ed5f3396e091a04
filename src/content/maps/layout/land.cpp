/*
 * Shapes a square of land around the origin and turns it into a height field, a ground mask and a
 * tint. The constructor samples the style's relief every 4 m; Level, AddRoad and AddChannel change
 * those heights in place, while Paint and Tint queue strokes that PaintMask and PaintTint apply
 * later. Order matters: a road leaves built patches and earlier roads as they are, but a channel
 * cuts through whatever is there. Finish works on a copy, so changes made after it do not reach
 * its result.
 */
#include "content/maps/layout/land.h"

#include "engine/core/parallel.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collision_geometry.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

constexpr float CellSize = 4;     ///< m between heights
constexpr float PatternSize = 4;  ///< m; any larger, and the ground at a soldier's feet is a blur
constexpr int MaskSize = 1536;    ///< pixels each way

/// Points `step` m apart on a square, the first at (`first`, `first`).
struct Lattice {
    float first;
    float step;
    int count;

    /// Calls `visit` with the index, place and distance of each point that lies in the patch, or less than `margin` m
    /// from its edge.
    template <class Visit>
    void Near(const Patch& patch, float margin, const Visit& visit) const {
        // `across` and `along` are the patch's own x and y axes. Their absolute parts give the
        // upright box around the turned patch, so the exact distance is worked out for few points.
        const Vec2 along = Heading(patch.yaw);
        const Vec2 across(along.y, -along.x);
        const Vec2 reach =
            glm::abs(across) * patch.halfSize.x + glm::abs(along) * patch.halfSize.y + patch.rounding + margin;
        // Keeps to the lattice's own points. For a patch that lies beyond them, low exceeds high
        // and nothing is visited.
        const glm::ivec2 low = glm::max(glm::ivec2(glm::ceil((patch.center - reach - first) / step)), 0);
        const glm::ivec2 high = glm::min(glm::ivec2(glm::floor((patch.center + reach - first) / step)), count - 1);
        for (int row = low.y; row <= high.y; ++row) {
            for (int column = low.x; column <= high.x; ++column) {
                const Vec2 place = Vec2(column, row) * step + first;
                if (const float distance = patch.DistanceTo(place); distance < margin) {
                    visit(row * count + column, place, distance);
                }
            }
        }
    }
};

/// A lattice point's distance from a route, and the fractional index of the route's nearest point.
struct RouteDistance {
    float distance = Infinity;
    // 3.25 is a quarter of the way from route point 3 to point 4. Means nothing while the distance
    // is Infinity.
    float along = 0;
};

std::vector<RouteDistance> DistancesTo(const Route& route, const Lattice& lattice, float reach) {
    std::vector<RouteDistance> distances(lattice.count * lattice.count);
    for (std::size_t piece = 0; piece + 1 < route.size(); ++piece) {
        const Vec2 span = route[piece + 1] - route[piece];
        lattice.Near(
            Patch::Stroke(route[piece], route[piece + 1], 0), reach, [&](int index, Vec2 place, float distance) {
                if (distance < distances[index].distance) {
                    // Projects the place onto the piece. Stopping at 0.999 keeps the whole part of
                    // `along` equal to the piece, so that `piece + 1` is still a point of the
                    // route. A piece needs some length, or this divides 0 by 0.
                    const float share = Clamp(glm::dot(place - route[piece], span) / glm::dot(span, span), 0, 0.999f);
                    distances[index] = {distance, static_cast<float>(piece) + share};
                }
            });
    }
    return distances;
}

}  // namespace

// Walks the spline in small steps and keeps a point once it is 5 m or more from the last one kept.
// A span of 96 m has steps of about 2 m, so its points come some 6 m apart. `through` must not be
// empty.
Route Curve(const Route& through) {
    constexpr float Spacing = 5;  // m
    constexpr int PiecesPerSpan = 48;
    Path corners;
    for (const Vec2& point : through) {
        corners.emplace_back(point, 0);
    }
    Route route{through.front()};
    for (const Vec3& point : Spline(corners, PiecesPerSpan)) {
        if (glm::distance(Vec2(point), route.back()) >= Spacing) {
            route.emplace_back(point);
        }
    }
    // Moves the last kept point onto the exact end, so the last piece differs in length. A route
    // that stays within 5 m of its start shrinks to one point and has no pieces.
    route.back() = through.back();
    return route;
}

Vec2 Heading(float yaw) {
    return {std::sin(Radians(yaw)), std::cos(Radians(yaw))};
}

// The inverse of Heading, in degrees: 0 is +y and 90 is +x.
float YawOf(Vec2 direction) {
    return Degrees(std::atan2(direction.x, direction.y));
}

float Mound(Vec2 place, Vec2 center, float radius) {
    return SmoothStep(radius, 0, glm::distance(place, center));
}

// Crests run where the noise passes through zero: a wave of 0 folds to 0.997, and one of 1 or -1
// to 0.058. Spurs are multiplied by the crest, so they fade out in the valleys. The weights add up
// to 1, which keeps the result at about 1 or less.
float Ridges(Vec2 place, float size, std::uint32_t seed) {
    // Crests are slightly round, because the grid of heights would turn a sharp one into a row of teeth.
    const auto fold = [](float wave) { return 1.06f - std::sqrt(wave * wave + 0.004f); };
    const float crest = fold(Noise(place / size, seed));
    const float spurs = fold(FractalNoise(place / (size * 0.37f), 3, seed + 1));
    return crest * crest * 0.68f + spurs * spurs * crest * 0.32f;
}

// A rectangle of no width, rounded by half the stroke's width. Its ends are therefore round, and
// strokes that share a point join without a notch.
Patch Patch::Stroke(Vec2 from, Vec2 to, float width) {
    return {(from + to) / 2.0f, {0, glm::distance(from, to) / 2}, YawOf(to - from), width / 2};
}

// Negative inside. For a stroke 6 m wide from (0, 0) to (0, 20), the place (5, 10) is 5 m off the
// middle line and gets 5 - 3 = 2, while (1, 10) gets -2.
float Patch::DistanceTo(Vec2 place) const {
    const Vec2 along = Heading(yaw);
    const Vec2 offset = place - center;
    const Vec2 beyond = glm::abs(Vec2(offset.x * along.y - offset.y * along.x, glm::dot(offset, along))) - halfSize;
    return glm::length(glm::max(beyond, 0.0f)) + std::min(std::max(beyond.x, beyond.y), 0.0f) - rounding;
}

// The initialisers build on one another, so the class must declare these members in this order. A
// `halfWidth` of 100 m gives 51 samples each way, and 102 reserved cells that are 2 m apart.
Land::Land(LandStyle landStyle)
    : style(std::move(landStyle)),
      samples(RoundToInt(2 * style.halfWidth / CellSize) + 1),
      heights(samples * samples),
      roadbed(heights.size()),
      reserved(4 * heights.size()) {
    // Rows are filled in parallel, so `relief` must bear being called from several threads at
    // once.
    ParallelFor(samples, [this](int row) {
        for (int sample = row * samples; sample < (row + 1) * samples; ++sample) {
            heights[sample] = style.relief(PlaceOf(sample));
        }
    });
}

Vec2 Land::PlaceOf(int sample) const {
    return Vec2(sample % samples, sample / samples) * CellSize - style.halfWidth;
}

void Land::Level(const Patch& patch, float blend, std::optional<float> height, Use use) {
    // Read before the loop below changes heights, as the centre itself is about to be flattened.
    const float level = height.value_or(HeightAt(patch.center));
    constexpr float Wander = 0.6f;  // share by which the bank's width varies, to form spurs and gullies
    const Lattice lattice{-style.halfWidth, CellSize, samples};
    // The ground stays flat for a whole cell beyond the patch, or the triangles that cross the patch's edge would tilt.
    lattice.Near(patch, CellSize + blend * (1 + Wander), [&](int index, Vec2 place, float distance) {
        // For noise between -1 and 1, a blend of 10 m makes banks of 4 to 16 m, which is why the
        // search above allows for 16.
        const float reach = blend * (1 + Wander * FractalNoise(place / 30.0f, 2, 21));
        heights[index] = Lerp(level, heights[index], SmoothStep(CellSize, CellSize + reach, distance));
    });
    // Built patches are remembered: AddRoad leaves their heights alone and IsFree refuses them.
    // Others may be reshaped later.
    if (use == Use::Built) {
        levelled.push_back(patch);
    }
}

// Reads the heights along the route, smooths them and presses them into the land. The profile
// stays at or above `lowest`, since averages cannot fall below the values they come from. Returns
// the curved route, not the points given.
Route Land::AddRoad(const Route& through, float width, float lowest) {
    constexpr int SmoothingRounds = 40;
    constexpr float Bank = 12;  // m
    const Route route = Curve(through);
    std::vector<float> profile;
    std::vector<bool> isFixed;
    for (const Vec2& point : route) {
        profile.push_back(std::max(HeightAt(point), lowest));
        // The route has to stay on the land: at() throws for an index outside the grid.
        const glm::ivec2 nearest = glm::round((point + style.halfWidth) / CellSize);
        isFixed.push_back(IsLevelled(point) || roadbed.at(nearest.y * samples + nearest.x));
    }
    for (int round = 0; round < SmoothingRounds; ++round) {
        // Both ends keep their heights, and so do fixed points, so the road meets built ground and
        // older roads at the height it found there, or at `lowest` if that is higher.
        for (std::size_t index = 1; index + 1 < route.size(); ++index) {
            profile[index] = isFixed[index] ? profile[index] : (profile[index - 1] + profile[index + 1]) / 2;
        }
    }
    // Half a cell wider than the road, because triangles reach across its edge. A road of 6 m has
    // a bed of 5 m to each side and a bank out to 17 m.
    const float bed = width / 2 + CellSize / 2;
    const std::vector<RouteDistance> distances = DistancesTo(route, {-style.halfWidth, CellSize, samples}, bed + Bank);
    // Older roadbeds and built patches are passed over, so at a crossing the first road decides.
    // Points out of reach are dropped before their `along` is used.
    for (int index = 0; index < std::ssize(distances); ++index) {
        if (const RouteDistance nearest = distances[index];
            nearest.distance < Infinity && !roadbed[index] && !IsLevelled(PlaceOf(index))) {
            const auto piece = static_cast<std::size_t>(nearest.along);
            const float level = Lerp(profile[piece], profile[piece + 1], glm::fract(nearest.along));
            heights[index] = Lerp(level, heights[index], SmoothStep(bed, bed + Bank, nearest.distance));
            roadbed[index] = nearest.distance <= bed;
        }
    }
    roads.push_back({route, width});
    Paint(route, width - 2 * Verge, Ground::Track, 0.6f);
    for (std::size_t piece = 0; piece + 1 < route.size(); ++piece) {
        Reserve(Patch::Stroke(route[piece], route[piece + 1], width + 3));
    }
    return route;
}

// Lowers the ground by `depth` and not to a level, so the bed follows the relief. A channel 6 m
// wide and 2 m deep has its bed up to 3 m from the middle and its banks up to 11 m. Roads and
// built patches sink with it, so one that must keep its height has to come afterwards.
Route Land::AddChannel(const Route& through, float width, float depth) {
    const Route route = Curve(through);
    const float outer = width / 2 + 4 * depth;
    const std::vector<RouteDistance> distances = DistancesTo(route, {-style.halfWidth, CellSize, samples}, outer);
    for (std::size_t index = 0; index < distances.size(); ++index) {
        heights[index] -= depth * SmoothStep(outer, width / 2, distances[index].distance);
    }
    return route;
}

void Land::Paint(const Patch& patch, Ground ground, float raggedness) {
    strokes.push_back({patch, ground, raggedness});
}

void Land::Paint(const Route& route, float width, Ground ground, float raggedness) {
    for (std::size_t piece = 0; piece + 1 < route.size(); ++piece) {
        Paint(Patch::Stroke(route[piece], route[piece + 1], width), ground, raggedness);
    }
}

void Land::Tint(const Patch& patch, Color factor) {
    tints.emplace_back(patch, factor);
}

// Looks 9 m away on four sides and not at the place itself. Pure rock on two sides gives 0.5 and
// passes; on one side it gives 0.25 and does not.
bool Land::IsBareRock(Vec2 place) const {
    constexpr float Reach = 9;  // m
    float stone = 0;
    for (const Vec2& way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
        stone += style.cover(SpotAt(place + way * Reach))[static_cast<int>(Ground::Rock)] / 4;
    }
    return stone > 0.4f;
}

// The lattice must match the one that IsReserved rounds to. A margin of 1 m, half a cell, also
// takes in cells centred just outside the patch.
void Land::Reserve(const Patch& patch) {
    Lattice{-style.halfWidth, CellSize / 2, 2 * samples}.Near(patch, 1,
                                                              [&](int index, Vec2, float) { reserved[index] = true; });
}

bool Land::IsReserved(Vec2 place) const {
    const glm::ivec2 cell =
        glm::clamp(glm::ivec2(glm::round((place + style.halfWidth) / (CellSize / 2))), 0, 2 * samples - 1);
    return reserved[cell.y * 2 * samples + cell.x];
}

bool Land::IsLevelled(Vec2 place) const {
    return std::ranges::any_of(levelled, [&](const Patch& patch) { return patch.DistanceTo(place) <= CellSize / 2; });
}

bool Land::IsFree(Vec2 place) const {
    return !IsReserved(place) && !IsLevelled(place);
}

// Knows the queued strokes but not the style's natural cover, and ignores ragged edges and later
// strokes on top.
bool Land::IsPainted(Vec2 place, Ground ground) const {
    return std::ranges::any_of(
        strokes, [&](const Stroke& stroke) { return stroke.ground == ground && stroke.patch.DistanceTo(place) < 0; });
}

float Land::HeightAt(Vec2 place) const {
    // Stops just short of the last sample, so that an east and a north neighbour exist: with 51
    // samples the corner's column is at most 49. Places off the land take the height at the edge.
    const Vec2 grid = glm::clamp((place + style.halfWidth) / CellSize, 0.0f, static_cast<float>(samples) - 1.001f);
    const Vec2 inside = glm::fract(grid);
    const int corner = static_cast<int>(grid.y) * samples + static_cast<int>(grid.x);
    const float east = heights[corner + 1];
    const float north = heights[corner + samples];
    // Each cell consists of two triangles, which meet along the same diagonal as in the finished terrain.
    if (inside.x + inside.y <= 1) {
        // With 10 at the corner, 12 to the east and 14 to the north, (0.25, 0.5) gives 10 + 0.5 +
        // 2 = 12.5.
        return heights[corner] + (east - heights[corner]) * inside.x + (north - heights[corner]) * inside.y;
    }
    const float opposite = heights[corner + samples + 1];
    return opposite + (north - opposite) * (1 - inside.x) + (east - opposite) * (1 - inside.y);
}

Vec3 Land::NormalAt(Vec2 place) const {
    const Vec2 east(CellSize, 0);
    const Vec2 north(0, CellSize);
    return Normalized(Vec3(HeightAt(place - east) - HeightAt(place + east), 2 * CellSize,
                           HeightAt(place - north) - HeightAt(place + north)));
}

GroundSpot Land::SpotAt(Vec2 place) const {
    const Vec3 normal = NormalAt(place);
    // The normal's level part over its upright part is the rise per metre: 0 on the flat and 1 at
    // 45°.
    return {place, HeightAt(place), glm::length(Flat(normal)) / normal.y};
}

Image Land::PaintMask() const {
    constexpr float Softness = 1.1f;  // to each side of an edge (m)
    std::vector<Vec4> natural(heights.size());
    ParallelFor(samples, [&](int row) {
        for (int sample = row * samples; sample < (row + 1) * samples; ++sample) {
            natural[sample] = style.cover(SpotAt(PlaceOf(sample))) * 255.0f;
        }
    });
    const auto pack = [](Vec4 weights) {
        return Color32{std::uint8_t(weights.r), std::uint8_t(weights.g), std::uint8_t(weights.b),
                       std::uint8_t(weights.a)};
    };
    Image mask(MaskSize, MaskSize);
    const float samplesPerPixel = static_cast<float>(samples - 1) / MaskSize;
    ParallelFor(MaskSize, [&](int y) {
        for (int x = 0; x < MaskSize; ++x) {
            // Taken at pixel centres, so the last one stays below `samples - 1` and the neighbours
            // read below exist.
            const Vec2 grid = (Vec2(x, y) + 0.5f) * samplesPerPixel;
            const Vec2 inside = glm::fract(grid);
            const Vec4* south = &natural[static_cast<int>(grid.y) * samples + static_cast<int>(grid.x)];
            const Vec4* north = south + samples;
            mask.At(x, y) = pack(
                glm::mix(glm::mix(south[0], south[1], inside.x), glm::mix(north[0], north[1], inside.x), inside.y));
        }
    });
    const float pixelSize = 2 * style.halfWidth / MaskSize;
    const Lattice pixels{pixelSize / 2 - style.halfWidth, pixelSize, MaskSize};
    for (const Stroke& stroke : strokes) {
        const int layer = static_cast<int>(stroke.ground);
        pixels.Near(stroke.patch, Softness + stroke.raggedness, [&](int index, Vec2 place, float distance) {
            // Noise shifts the edge by up to the raggedness, which is why the search reaches that
            // much further.
            const float wander = stroke.raggedness * FractalNoise(place / (3 + 2 * stroke.raggedness), 2);
            const float wanted = 255 * InverseLerp(Softness, -Softness, distance + wander);
            Color32& pixel = mask.pixels[index];
            Vec4 weights(pixel.r, pixel.g, pixel.b, pixel.a);
            // A stroke's weight replaces a lower one and is not added to it. A sum would show as dots where strokes
            // overlap.
            if (wanted > weights[layer]) {
                // Shrinks the other layers so that the sum is kept. With 155 of another ground and
                // 100 of this one, a wanted 200 scales the other by 55 / 155 to 55, and 55 + 200
                // is 255 again. The old weight is below `wanted`, so the divisor is above 0.
                weights *= (255 - wanted) / (255 - weights[layer]);
                weights[layer] = wanted;
                pixel = pack(weights);
            }
        });
    }
    return mask;
}

Image Land::PaintTint() const {
    constexpr float HollowReach = 14;  // m
    constexpr float ValleyReach = 48;  // m
    const int size = samples - 1;
    const Lattice pixels{CellSize / 2 - style.halfWidth, CellSize, size};
    std::vector<Color> colors(size * size);
    ParallelFor(size, [&](int y) {
        for (int x = 0; x < size; ++x) {
            const GroundSpot spot = SpotAt(Vec2(x, y) * CellSize + pixels.first);
            float around = 0;
            float farAround = 0;
            for (const Vec2& way : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
                around += HeightAt(spot.place + way * HollowReach) / 4;
                farAround += HeightAt(spot.place + way * ValleyReach) / 4;
            }
            // Crests are lighter and hollows darker, except on crags, whose facets show the relief by themselves.
            const float relief = Clamp((spot.height - around) * 0.06f, -0.18f, 0.12f);
            // Spurs are lighter, and the gullies between them darker, because a high sun alone would leave a mountain
            // flat.
            const float form = Clamp((spot.height - farAround) * 0.016f, -0.26f, 0.2f);
            // Relief counts in full up to a steepness of 0.4 and not at all from 0.65. A gentle
            // spot 2 m above its near surroundings and 10 m above the far ones gets 1.12 * 1.16 =
            // 1.3.
            colors[y * size + x] =
                style.tint(spot).Shaded((1 + relief * SmoothStep(0.65f, 0.4f, spot.steepness)) * (1 + form));
        }
    });
    for (const auto& [patch, factor] : tints) {
        pixels.Near(patch, CellSize, [&](int index, Vec2, float distance) {
            colors[index] = colors[index] * Lerp(Colors::White, factor, InverseLerp(CellSize, -1, distance));
        });
    }
    Image image(size, size);
    std::ranges::transform(colors, image.pixels.begin(), [](Color color) {
        constexpr float Darkest = 0.58f;
        // Halving leaves room for factors above 1. A green below 0.58 lifts the whole colour and
        // keeps its hue: 0.29 doubles it. Green must be above 0, as it is a divisor.
        return Color32::From(color.Shaded(0.5f * std::max(1.0f, Darkest / color.g)));
    });
    return image;
}

Land::Finished Land::Finish() const {
    const auto field = std::make_shared<HeightField>(samples, samples, CellSize, heights);
    // The painters below share this copy, so they can run after this Land has changed or gone. The
    // sizes given with them must match the images that PaintMask and PaintTint return.
    const auto land = std::make_shared<const Land>(*this);
    const TextureSampling clamped{.repeats = false};
    return {{-style.halfWidth, 0, -style.halfWidth},
            field,
            std::make_shared<TerrainData>(
                TerrainData{.heights = field,
                            .mask = Texture::Discardable(
                                "Ground mask", glm::ivec2(MaskSize), [land] { return land->PaintMask(); }, clamped),
                            .layers = style.layers,
                            .tint = Texture::Lazy(
                                "Ground tint", glm::ivec2(samples - 1), [land] { return land->PaintTint(); }, clamped),
                            .patternSize = PatternSize,
                            .steepestWalked = style.steepestWalked})};
}

}  // namespace Content::Maps
