#pragma once

#include <string>

#include "content/models/vehicles/blueprint.h"
#include "engine/render/mesh_renderer.h"

/// Turns a blueprint's shapes into meshes, and gives them their materials.
namespace Content::Vehicles {

/// Hull, wheels and guns with their bones: a near form, and two simplified ones for 25 and 80 m.
MeshForms BodyForms(const Blueprint& vehicle);
/// The cabin's inside, with a simpler form for those outside. Bone 0 is the cabin, and bone 1 the steering wheel.
MeshForms InsideForms(const Blueprint& vehicle);
/// One of the blueprint's lookouts, as the crew member sees it.
MeshData LookoutMesh(const Blueprint& vehicle, std::size_t index);
/// The shapes of a vehicle that nobody drives, without wheels and tracks and in its own colours.
struct ParkedBody {
    Shape body;
    Shape marks;  ///< Seams, vents and lamps that lie flat on it, to be seen from near by.
};
ParkedBody ParkedForm(const Blueprint& vehicle, Color paint, int bodyTriangles);
/// The links of a track. Bone 0 is the hull, and the others are those of `Track::groundBones`.
MeshData TrackMesh(const Blueprint& vehicle, const Track& track);
/// Leafy branches stuck here and there on top of the hull, where they are in nobody's way.
Shape Branches(const Blueprint& vehicle);
/// One blade, from its pivot at the origin along +z.
MeshData BladeMesh(const Rotor& rotor);
MeshData RotorDiscMesh(const Rotor& rotor);
/// A rocket or a missile with its nose toward +z and its middle at the origin.
MeshData OrdnanceMesh(float length, float radius);
/// A flag that is tied to the mast at the origin and flies toward -z. Blend shape 0 lets it hang.
MeshData FlagMesh();

constexpr float MiddleRange = 25;  ///< m
constexpr float FarRange = 80;

/// The paint of a skin, by the catalogue's name of its camouflage; "factory" is the vehicle's own colour.
MaterialRef SkinMaterial(const std::string& camouflage, Color factoryPaint);
/// Paints a skin's texture ahead of time. Otherwise the first frame that shows the skin would be late.
void PrepareSkin(const std::string& camouflage, Color factoryPaint);
MaterialRef GlassMaterial();
/// A fast rotor's disc, across UVs 0..1.
MaterialRef RotorDiscMaterial();
/// The texture shows links that run along u.
MaterialRef TrackMaterial();
/// The material of a lamp in the colour `tint`. Setting the colour "Color_F3342F14" lights it.
MaterialRef LampMaterial(const std::string& name, Color tint);
/// Lit while "_EMISSION" is 1.
MaterialRef DialMaterial();
/// Both materials show the flag whose number is "_FlagIndex".
MaterialRef FlagPaintMaterial();
MaterialRef FlagClothMaterial();

}  // namespace Content::Vehicles
