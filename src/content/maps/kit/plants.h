/// Trees, bushes and rocks: the things that a map has thousands of.
#pragma once

#include "content/maps/kit/prop.h"
#include "engine/render/mesh_renderer.h"

namespace Content::Maps {

struct Species {
    std::string name;
    MeshRef mesh;
    std::vector<DistantMesh> distantMeshes;
    float drawDistance = Infinity;  ///< m
    Shadows shadows = Shadows::On;
    bool isRock = false;        ///< Rocks do not sway, and sink into slopes.
    std::vector<Solid> solids;  ///< At a scale of 1. The first one decides how deep a rock sinks into a slope.
    float shade = 0;            ///< 0..1, how much each plant or rock darkens the ground
    float shadeRadius = 1;      ///< radius of that shade (m)
    /// Meshes that cast the shadows instead of `mesh`, if any. The shadow of a single leaf would look like a hole in
    /// the crown behind it.
    MeshForms casters;
};

const Species& Pine();
const Species& Oak();
const Species& Birch();
const Species& Poplar();
const Species& Willow();
/// A small, round tree for orchards.
const Species& FruitTree();
const Species& Juniper();
const Species& DeadTree();
const Species& Bush();
const Species& Thornbush();
const Species& Reeds();
const Species& Flowers();
const Species& Weeds();
const Species& DryWeeds();
/// A post for the edges of roads.
const Species& MarkerPost();
/// Grit, stones, boulders and crags are pale grey, to be tinted. A boulder is 1.4 m high and a crag 6 m.
const Species& Grit();
const Species& Stones();
const Species& Boulder();
const Species& Crag();

/// Draws copies of a species, with the kind of shadows that suits it.
InstancedRenderer& AddGrowth(Entity& parent, const Species& species, const CopyClusters& copies);

}  // namespace Content::Maps
