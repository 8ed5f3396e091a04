#pragma once

#include <deque>

#include "content/maps/kit/plants.h"
#include "content/maps/kit/scenery.h"
#include "content/maps/layout/land.h"
#include "content/maps/layout/map_sites.h"
#include "engine/core/random.h"
#include "engine/render/sky_model.h"

namespace Engine {
class NavigationMesh;
}

namespace Content::Maps {

struct Planting {
    const Species* species;
    CopyClusters copies;
};

struct Water {
    float level = 0;  ///< m
    Color color;
    Rect area;  ///< As (x, z).
};

/// A finished map: everything that an App needs to build it, and nothing that belongs to one.
struct Blueprint {
    MapSites sites;
    Land::Finished ground;
    Scenery scenery;
    std::deque<Scenery> taskProps;
    std::vector<Planting> plantings;
    std::vector<Pose> doorHinges;
    std::vector<Road> roads;
    std::vector<Patch> footprints;  ///< Of everything solid.
    std::vector<Patch> buildings;   ///< Those of buildings alone.
    std::optional<Water> water;
    std::shared_ptr<const NavigationMesh> navigation;  ///< None where no enemies walk.
    float pictureHour = 9;                             ///< When the place looks its best.
    Clouds pictureClouds;
};

/// Makes a stretch of wall or fence of a given length.
using Stretch = std::function<Prop(float length)>;

/// A low thing on the ground that shades it from lamps.
struct Screen {
    Patch footprint;
    float height;    ///< m
    Scenery* props;  ///< Of the task that brings it; null for what always stands there.
};

/// A map in the making. Shape `land`, then fill it through Sites, then scatter plants over what is left.
class Layout {
public:
    /// The area of operations reaches `halfArea` m from the origin.
    Layout(LandStyle style, float halfArea, std::uint64_t seed);

    /// The prop's footprint is kept free of plants and shaded. Its cover counts as such only on levelled ground.
    void Place(const Prop& prop, const Pose& pose);
    void Place(const Prop& prop, Vec2 place, float yaw);
    /// Notes what shades the ground from lamps, if it does.
    void AddScreen(const Bounds& bounds, const Patch& footprint, Scenery* props = nullptr);
    /// Stretches of at most `longest` m from point to point, leaning with the ground. A waist-high wall has fallen down
    /// every 15 m or so, to let soldiers through.
    void Run(const Stretch& stretch, const Route& corners, float longest = 4);
    /// Poles and wires along the right of a road; on its left for a negative `offset`.
    void PowerLine(const Route& road, float offset);
    /// Leaves the props in turn beside every road, about `spacing` m apart, where the ground is free and gentle.
    /// Their x runs along the road and their +z looks at it.
    void FurnishRoads(const std::vector<Prop>& props, float spacing);

    void Plant(const Species& species, Vec2 place, float scale = 1);
    void Uproot(const Species& species, const Patch& patch);
    /// Sinks what stands there, none of it solid, until it is no more than `height` m high.
    void Sink(const Species& species, const Patch& patch, float height);
    /// Tries places all over the land, `perHectare` of them, and plants where a throw is below `chance`. Nothing
    /// solid comes to stand on a site.
    void Scatter(const Species& species, float perHectare, const std::function<float(const GroundSpot&)>& chance);
    /// Plants along a route at about `spacing` m, at an `offset` to its right, each up to `jitter` m astray.
    void Line(const Species& species, const Route& route, float spacing, float offset = 0, float jitter = 0.6f);

    /// Builds the navigation mesh if there are tasks, and sets their enemy points down on it.
    Blueprint Finish() &&;

    Land land;
    Blueprint blueprint;
    Random random;
    Color rockTint;
    Color plantTint;                  ///< Of leaves and grasses; those of a dry land have less blue in them.
    Color earth;                      ///< What shells throw up.
    const Species* weeds = &Weeds();  ///< What grows at the foot of walls.
    float wetness = 0;                ///< 0..1, how many of the level places for a puddle hold one
    std::vector<Prop> litter;         ///< What lies about beside buildings. It must not be solid.
    std::vector<Patch> floors;        ///< Of buildings and pavements, where nothing grows.
    std::vector<Patch> pavements;     ///< Slabs that lie just above the ground.
    std::vector<Source> lamps;        ///< Where a prop's lights have come to stand.
    std::vector<Screen> screens;
    std::vector<Vec2> feet;           ///< The corners of what stands on the ground.
    std::vector<Vec2> craters;        ///< Their middles.
    std::vector<Patch> beds;          ///< Of vegetables.
    std::vector<Rect> detailedAreas;  ///< Where enemies must find their way through doors and between props.

private:
    struct Growth {
        const Species* species;
        std::vector<MeshCopy> copies;
    };

    std::vector<Growth> plants;
};

/// Whether a prop fills most of its footprint, unlike a fence, a trestle or a pavement.
bool IsMassive(const Prop& prop, const Bounds& footprint);

/// A point beside a route, and the way that the route runs there.
struct Wayside {
    Vec2 place;
    float yaw = 0;
};

/// At `share` 0..1 of the route's points, `offset` m to its right.
Wayside Beside(const Route& route, float share, float offset);

}  // namespace Content::Maps
