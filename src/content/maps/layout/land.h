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

/// What a rule for ground or plants is told about a place.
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

/// m at each side of a road that is as firm as the rest, but overgrown.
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

/// A map's ground in the making. All earthworks come first, since what is placed takes its height at once.
class Land {
public:
    explicit Land(LandStyle style);

    /// Whether levelled ground is built on, or left to the plants.
    enum class Use { Built, Wild };

    // Earthworks.
    /// Makes a patch flat, at its centre's height unless one is given, and eases the ground to it over `blend` m.
    void Level(const Patch& patch, float blend, std::optional<float> height = {}, Use use = Use::Built);
    /// Cuts and fills an even, painted road along a curve through the points. It leaves levelled ground and earlier
    /// roads as they are.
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
    /// What multiplies the ground's colour there, but for patches.
    Color TintAt(Vec2 place) const { return style.tint(SpotAt(place)); }
    /// Whether there is much stone around, as far as nobody has painted the ground.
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
    std::vector<bool> reserved;  ///< Twice as fine as the heights.
    std::vector<Patch> levelled;
    std::vector<Road> roads;
    std::vector<Stroke> strokes;
    std::vector<std::pair<Patch, Color>> tints;
};

/// A smooth route through the points.
Route Curve(const Route& through);
/// The direction (x, z) that a yaw looks along, and back.
Vec2 Heading(float yaw);
float YawOf(Vec2 direction);
/// 1 at the centre, falling smoothly to 0 at `radius`: a hill.
float Mound(Vec2 place, Vec2 center, float radius);
/// Sharp-crested mountains in 0..1, with about `size` m between ridges.
float Ridges(Vec2 place, float size, std::uint32_t seed);

}  // namespace Content::Maps
