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
    std::vector<Solid> solids;  ///< At a scale of 1. By the first it beds into slopes.
    float shade = 0;            ///< 0..1, how much it darkens the ground beneath
    float shadeRadius = 1;      ///< m, likewise
    /// What casts the shadows, if not the same: a lone leaf's would look like a hole in the crown behind it.
    MeshForms casters;
};

const Species& Pine();
const Species& Oak();
const Species& Birch();
const Species& Poplar();
const Species& Willow();
/// Small and round, for orchards.
const Species& FruitTree();
const Species& Juniper();
const Species& DeadTree();
const Species& Bush();
const Species& Thornbush();
const Species& Reeds();
const Species& Flowers();
const Species& Weeds();
const Species& DryWeeds();
/// For the edges of roads.
const Species& MarkerPost();
/// These four are pale grey, to be tinted. A boulder is 1.4 m high and a crag 6 m.
const Species& Grit();
const Species& Stones();
const Species& Boulder();
const Species& Crag();

/// Draws these copies of a species, with the shadows that become it.
InstancedRenderer& AddGrowth(Entity& parent, const Species& species, const CopyClusters& copies);

}  // namespace Content::Maps
