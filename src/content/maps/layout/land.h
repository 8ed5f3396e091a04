#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/mesh/image.h"
#include "engine/render/terrain.h"
#include "game/base/framework/engine.h"

namespace Engine {
class HeightField;
}

namespace Content::Maps {

/// The four layers of every map's ground. Each map gives them its own look.
enum class Ground { Lush, Dry, Track, Rock };

/// The properties of a place by which a map chooses its ground and plants.
struct GroundSpot {
    Vec2 place;  ///< (x, z)
    float height = 0;
    float steepness = 0;  ///< Rise over run.
};

/// A rectangle with round corners on the ground. A disc has no `halfSize`.
struct Patch {
    static Patch Disc(Vec2 center, float radius) { return {center, {}, 0, radius}; }
    static Patch Stroke(Vec2 from, Vec2 to, float width);

    /// Negative inside.
    float DistanceTo(Vec2 place) const;

    Vec2 center;
    Vec2 halfSize;
    float yaw = 0;  ///< degrees
    float rounding = 0;
};

/// Points (x, z) a few metres apart.
using Route = std::vector<Vec2>;

/// Width in m of the firm but overgrown verge on each side of a road.
inline constexpr float Verge = 0.8f;

struct Road {
    Route route;
    float width = 0;  ///< m
};

struct LandStyle {
    float halfWidth = 768;  ///< m from the origin to each edge
    std::function<float(Vec2)> relief;
    std::array<TerrainLayer, 4> layers;
    /// The weight of each layer where nothing is painted.
    std::function<Vec4(const GroundSpot&)> cover;
    /// Multiplies the ground's colour; white changes nothing.
    std::function<Color(const GroundSpot&)> tint;
    float steepestWalked = TerrainData().steepestWalked;
};

/// A map's ground in the making. Do all earthworks first, because whatever is placed takes its height from the ground
/// at once.
class Land {
public:
    explicit Land(LandStyle style);

    /// Whether levelled ground is built on, or left to the plants.
    enum class Use { Built, Wild };

    // Earthworks.
    /// Makes a patch flat, at `height` or else at the height of its centre. Around it, the ground slopes to that height
    /// over `blend` m.
    void Level(const Patch& patch, float blend, std::optional<float> height = {}, Use use = Use::Built);
    /// Grades and paints a road along a curve through the points. Levelled ground and earlier roads stay as they are.
    Route AddRoad(const Route& through, float width, float lowest = -Infinity);
    /// Digs a bed with sloping banks along a curve through the points.
    Route AddChannel(const Route& through, float width, float depth);

    // The look.
    /// `raggedness` is how many metres the edge wanders.
    void Paint(const Patch& patch, Ground ground, float raggedness = 1);
    void Paint(const Route& route, float width, Ground ground, float raggedness = 1);
    void Tint(const Patch& patch, Color factor);
    /// Keeps scattered plants off a patch.
    void Reserve(const Patch& patch);

    float HalfWidth() const { return style.halfWidth; }
    float HeightAt(Vec2 place) const;
    Vec3 PointAt(Vec2 place) const { return {place.x, HeightAt(place), place.y}; }
    Vec3 NormalAt(Vec2 place) const;
    GroundSpot SpotAt(Vec2 place) const;
    /// The ground's own tint at a place, without the tint of patches.
    Color TintAt(Vec2 place) const { return style.tint(SpotAt(place)); }
    /// Whether much of the natural ground around a place is rock, whatever is painted on it.
    bool IsBareRock(Vec2 place) const;
    bool IsReserved(Vec2 place) const;
    bool IsLevelled(Vec2 place) const;
    /// Neither reserved nor levelled.
    bool IsFree(Vec2 place) const;
    bool IsPainted(Vec2 place, Ground ground) const;
    /// The patches that are built on.
    const std::vector<Patch>& Levelled() const { return levelled; }
    const std::vector<Road>& Roads() const { return roads; }

    struct Finished {
        Vec3 corner;  ///< Where the terrain's entity stands.
        std::shared_ptr<const HeightField> field;
        std::shared_ptr<const TerrainData> look;  ///< Its mask and tint are painted when they are first read.
    };
    Finished Finish() const;

private:
    struct Stroke {
        Patch patch;
        Ground ground;
        float raggedness;
    };

    Vec2 PlaceOf(int sample) const;
    Image PaintMask() const;
    Image PaintTint() const;

    LandStyle style;
    int samples;  ///< Along each side.
    std::vector<float> heights;
    std::vector<bool> roadbed;   ///< One for each height.
    std::vector<bool> reserved;  ///< On a grid twice as fine as `heights`.
    std::vector<Patch> levelled;
    std::vector<Road> roads;
    std::vector<Stroke> strokes;
    std::vector<std::pair<Patch, Color>> tints;
};

/// A smooth route through the points.
Route Curve(const Route& through);
/// Converts a yaw into the direction (x, z) that it looks along, and back.
Vec2 Heading(float yaw);
float YawOf(Vec2 direction);
/// A hill: 1 at the centre, falling smoothly to 0 at `radius`.
float Mound(Vec2 place, Vec2 center, float radius);
/// Sharp-crested mountains in 0..1, with about `size` m between ridges.
float Ridges(Vec2 place, float size, std::uint32_t seed);

}  // namespace Content::Maps
