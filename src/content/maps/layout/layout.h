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

/// A finished map: everything that an App needs to build its entities, and nothing that belongs to an App.
struct Blueprint {
    MapSites sites;
    Land::Finished ground;
    Scenery scenery;
    std::deque<Scenery> taskProps;
    std::vector<Planting> plantings;
    std::vector<Pose> doorHinges;
    std::vector<Road> roads;
    std::vector<Patch> footprints;  ///< The footprints of everything solid.
    std::vector<Patch> buildings;   ///< The footprints of buildings alone.
    std::optional<Water> water;
    std::shared_ptr<const NavigationMesh> navigation;  ///< Null on a map without enemies.
    float pictureHour = 9;                             ///< Hour at which the place looks its best.
    Clouds pictureClouds;
};

/// Makes a stretch of wall or fence of a given length.
using Stretch = std::function<Prop(float length)>;

/// A low thing that keeps lamplight off the ground behind it.
struct LampBlocker {
    Patch footprint;
    float height;    ///< m
    Scenery* props;  ///< The props of the task that brings the thing; null if the thing is always there.
};

/// A map in the making. Shape `land`, then fill it through Sites, then scatter plants over what is left.
class Layout {
public:
    /// The area of operations reaches `halfArea` m from the origin.
    Layout(LandStyle style, float halfArea, std::uint64_t seed);

    /// Adds a prop, and keeps its footprint shaded and free of plants. Enemies use it as cover only on levelled ground.
    void Place(const Prop& prop, const Pose& pose);
    void Place(const Prop& prop, Vec2 place, float yaw);
    /// Adds a LampBlocker for a thing, if the thing has the size to be one.
    void AddLampBlocker(const Bounds& bounds, const Patch& footprint, Scenery* props = nullptr);
    /// Builds a wall or a fence from point to point, in stretches of at most `longest` m that lean with the ground.
    /// Every 15 m or so a waist-high wall has fallen down, to let soldiers through.
    void Run(const Stretch& stretch, const Route& corners, float longest = 4);
    /// Adds poles and wires along the right of a road; on its left for a negative `offset`.
    void PowerLine(const Route& road, float offset);
    /// Places the props in turn beside every road, about `spacing` m apart, where the ground is free and gentle.
    /// Their x runs along the road and their +z looks at it.
    void FurnishRoads(const std::vector<Prop>& props, float spacing);

    void Plant(const Species& species, Vec2 place, float scale = 1);
    void Uproot(const Species& species, const Patch& patch);
    /// Sinks a species on a patch until none of it is more than `height` m high. It must not be solid, because
    /// colliders stay where they are.
    void Sink(const Species& species, const Patch& patch, float height);
    /// Tries `perHectare` random places on each hectare of land, and plants at each with the probability `chance`.
    /// Solid species keep off sites.
    void Scatter(const Species& species, float perHectare, const std::function<float(const GroundSpot&)>& chance);
    /// Plants a row along a route, `offset` m to its right and about `spacing` m apart, each plant up to `jitter` m out
    /// of line.
    void Line(const Species& species, const Route& route, float spacing, float offset = 0, float jitter = 0.6f);

    /// Builds the navigation mesh if there are tasks, and moves the enemies' positions onto it.
    Blueprint Finish() &&;

    Land land;
    Blueprint blueprint;
    Random random;
    Color rockTint;
    Color plantTint;                  ///< Factor for leaves and grasses, with less blue in a dry land.
    Color earth;                      ///< Colour of bare soil, and of the small stones on it.
    const Species* weeds = &Weeds();  ///< The plants in yards, beside roads and at the foot of walls.
    float wetness = 0;                ///< 0..1, share of the places for puddles that hold one
    std::vector<Prop> litter;         ///< Things that lie about beside buildings. They must not be solid.
    std::vector<Patch> floors;        ///< Buildings and pavements, where nothing grows.
    std::vector<Patch> pavements;     ///< Slabs that lie just above the ground.
    std::vector<Source> lamps;        ///< The lights and fires of all props that were placed.
    std::vector<LampBlocker> lampBlockers;
    std::vector<Vec2> feet;           ///< The corners of things on the ground, where weeds grow.
    std::vector<Vec2> craters;        ///< The craters' middles.
    std::vector<Patch> beds;          ///< Beds of vegetables.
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

/// A point beside a route, and the direction of the route at that point.
struct Wayside {
    Vec2 place;
    float yaw = 0;
};

/// The point `offset` m to the right of a route. `share` goes from 0 at its start to 1 at its end.
Wayside Beside(const Route& route, float share, float offset);

}  // namespace Content::Maps
