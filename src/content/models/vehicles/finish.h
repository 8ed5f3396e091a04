#pragma once

#include <string>

#include "content/models/vehicles/blueprint.h"
#include "engine/render/mesh_renderer.h"

/// Turns a blueprint's shapes into meshes, and gives them their materials.
namespace Content::Vehicles {

/// Hull, wheels and guns with their bones: a near form, and two that keep to the budgets at 25 and 80 m.
MeshForms BodyForms(const Blueprint& vehicle);
/// Bone 0 is the cabin, bone 1 the steering wheel. Whoever looks in from outside sees a simpler form.
MeshForms InsideForms(const Blueprint& vehicle);
/// What lies around the eyes of one of the crew, as he sees it.
MeshData LookoutMesh(const Blueprint& vehicle, std::size_t index);
/// What a vehicle that nobody drives is drawn with: all that does not roll, in its own colours.
struct ParkedBody {
    Shape body;
    Shape marks;  ///< Seams, vents and lamps that lie flat on it, to be seen from near by.
};
ParkedBody ParkedForm(const Blueprint& vehicle, Color paint, int bodyTriangles);
/// A track's links; bone 0 is the hull's, the others those of `Track::groundBones`.
MeshData TrackMesh(const Blueprint& vehicle, const Track& track);
/// Leafy branches stuck here and there on top of the hull, where they are in nobody's way.
Shape Branches(const Blueprint& vehicle);
/// One blade, from its pivot at the origin along +z.
MeshData BladeMesh(const Rotor& rotor);
MeshData RotorDiscMesh(const Rotor& rotor);
/// A rocket or a missile with its nose toward +z and its middle at the origin.
MeshData OrdnanceMesh(float length, float radius);
/// Tied to the mast at the origin, and flying toward -z. Blend shape 0 lets it hang.
MeshData FlagMesh();

constexpr float MiddleRange = 25;  ///< m
constexpr float FarRange = 80;

/// The paint of a skin, by the catalogue's name of its camouflage; "factory" is the vehicle's own colour.
MaterialRef SkinMaterial(const std::string& camouflage, Color factoryPaint);
/// Paints what would take long when the skin is first shown.
void PrepareSkin(const std::string& camouflage, Color factoryPaint);
MaterialRef GlassMaterial();
/// A fast rotor's disc, across UVs 0..1.
MaterialRef RotorDiscMaterial();
/// Links that run along u.
MaterialRef TrackMaterial();
/// A light of that colour. It is lit by setting "Color_F3342F14".
MaterialRef LampMaterial(const std::string& name, Color tint);
/// Lit while "_EMISSION" is 1.
MaterialRef DialMaterial();
/// Both show the flag "_FlagIndex".
MaterialRef FlagPaintMaterial();
MaterialRef FlagClothMaterial();

}  // namespace Content::Vehicles
