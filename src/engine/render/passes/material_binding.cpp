/*
 * Turns a material into a shader program and its inputs. The material and its context yield a
 * string of features, which selects the program; then textures go to fixed units and numbers to
 * uniforms. BindSurface does this for the visible picture and BindCaster, with far fewer inputs,
 * for shadow maps. Programs are shared between materials and uniforms persist in them, so values
 * are set even where the material has none of its own.
 */
#include "engine/render/passes/material_binding.h"

#include "engine/render/material.h"
#include "engine/render/passes/frame_uniforms.h"
#include "engine/render/stock_textures.h"
#include "engine/render/texture.h"

namespace Engine {
namespace {

namespace Property = MaterialProperty;

/// Parts of a figure that have no map use a white one, and so need no program of their own.
bool HasBaseMap(const Material& material, bool skinned) {
    return (material.shading == Shading::Lit || material.shading == Shading::Unlit) &&
           (skinned || material.GetTexture(Property::BaseMap));
}

// Each feature ends in a space, so that the strings can simply be joined. The shadings that name
// TEXTURED here are ones that HasBaseMap rejects, so SurfaceFeatures cannot add it twice.
std::string_view ShadingFeatures(Shading shading) {
    switch (shading) {
        case Shading::Lit: return "";
        case Shading::Unlit: return "UNLIT ";
        case Shading::AtlasCell: return "ATLAS_CELL TEXTURED ";
        case Shading::Badge: return "BADGE TEXTURED ";
        case Shading::Water: return "WATER ";
        case Shading::Terrain: return "TERRAIN TEXTURED ";
        case Shading::Grass: return "GRASS ";
        case Shading::Wire: return "WIRE ";
    }
    return "";
}

// Surfaces lit at their vertices have one program whether or not a lamp shines on them. Only for
// the others does `locallyLit` choose between two.
std::string_view LampFeatures(const Material& material, const SurfaceContext& context) {
    if (!TakesLampsPerPixel(material, context.skinned)) {
        return "VERTEX_LAMPS ";
    }
    return context.locallyLit ? "LAMPS " : "";
}

std::string SurfaceFeatures(const Material& material, const SurfaceContext& context) {
    std::string features(ShadingFeatures(material.shading));
    features += context.skinned ? "SKINNED " : "";
    features += HasBaseMap(material, context.skinned) ? "TEXTURED " : "";
    features += material.GetFloat(Property::Grain) > 0 ? "GRAIN " : "";
    features += material.blend == Blending::Cutout ? "CUTOUT " : "";
    features += material.IsTranslucent() ? "TRANSLUCENT " : "";
    features += LampFeatures(material, context);
    return features;
}

// A missing texture becomes plain white; otherwise the unit would still hold what an earlier
// material bound there.
void BindMap(Gpu::Device& device, const Material& material, std::string_view property, int unit) {
    const TextureRef texture = material.GetTexture(property);
    device.Bind(texture ? *texture : *WhiteTexture(), unit);
}

void SetLayerColors(Gpu::Program& program, const Material& material) {
    std::array<Vec4, Property::LayerColor.size()> colors;
    for (std::size_t layer = 0; layer < colors.size(); ++layer) {
        colors[layer] = Channels(material.GetColor(Property::LayerColor[layer]));
    }
    program.Set("layerColors", colors);
}

// Layer n uses texture unit Base + n, so three layers fill Base, Second and Third. A fourth would
// overwrite the noise texture.
void BindAtlases(Gpu::Device& device, Gpu::Program& program, const Material& material, int layers) {
    std::array<Vec4, Property::LayerCell.size()> cells;
    for (int layer = 0; layer < layers; ++layer) {
        // A grid of at least 1 x 1 keeps the divisions below valid and leaves cell 0 to clamp to.
        const glm::ivec2 grid = glm::max(material.atlasGrids[layer], 1);
        const int cell = std::clamp(RoundToInt(material.GetFloat(Property::LayerCell[layer])), 0, grid.x * grid.y - 1);
        // Holds the scale and then the offset of the cell in the atlas. In a grid of 4 x 2, cell 6
        // is column 2 of row 1, which gives (0.25, 0.5, 0.5, 0.5).
        cells[layer] = Vec4(1, 1, cell % grid.x, cell / grid.x) / Vec4(grid, grid);
        BindMap(device, material, Property::LayerMap[layer], TextureUnit::Base + layer);
    }
    program.Set("layerCells", cells);
    SetLayerColors(program, material);
}

void BindMaps(Gpu::Device& device, Gpu::Program& program, const Material& material, bool skinned) {
    // A sampler reads unit 0 until told otherwise. That is Base, so only the samplers of the other
    // units are set.
    program.Set("boneMap", TextureUnit::Bones);
    program.Set("secondMap", TextureUnit::Second);
    program.Set("thirdMap", TextureUnit::Third);
    program.Set("noiseMap", TextureUnit::Noise);
    program.Set("shadowMap", TextureUnit::Shadow);
    // At most one branch runs, because all of them fill the Base unit. A material with both a base
    // map and grain therefore binds its base map, not the surface patterns.
    if (HasBaseMap(material, skinned)) {
        BindMap(device, material, Property::BaseMap, TextureUnit::Base);
    } else if (material.shading == Shading::AtlasCell || material.shading == Shading::Badge) {
        BindAtlases(device, program, material, material.shading == Shading::Badge ? 3 : 1);
    } else if (material.shading == Shading::Terrain) {
        BindMap(device, material, Property::Patterns, TextureUnit::Base);
        BindMap(device, material, Property::Mask, TextureUnit::Second);
        BindMap(device, material, Property::Patches, TextureUnit::Third);
        SetLayerColors(program, material);
    } else if (material.GetFloat(Property::Grain) > 0) {
        device.Bind(*SurfacePatterns(), TextureUnit::Base);
    }
}

}  // namespace

// LampFeatures and MeshPass::WarmUpPrograms must both go by this answer, or the wrong program
// would be warmed up. Cutout and translucent surfaces count as lit at their vertices even if they
// are Lit.
bool TakesLampsPerPixel(const Material& material, bool skinned) {
    const bool isLarge =
        material.shading == Shading::Lit || material.shading == Shading::Terrain || material.shading == Shading::Water;
    return !skinned && material.blend == Blending::Opaque && isLarge;
}

void BindSurface(Gpu::Device& device, const Material& material, const SurfaceContext& context) {
    constexpr float DefaultGrainSize = 4;  // m
    constexpr float WaveSpeed = 4;         // radians per second
    constexpr float HeatGlow = 0.62f;
    Gpu::Program& program = device.Use("surface.vert", "surface.frag", SurfaceFeatures(material, context));
    BindMaps(device, program, material, context.skinned);

    // Figures are warm unless their material says otherwise, and all else is cold. With `thermal`
    // at 1, a figure without a Heat value gets 0.62 more glow; at 0, nothing changes.
    const float heat = material.GetFloat(Property::Heat, context.skinned ? 1 : 0) * context.thermal * HeatGlow;
    program.Set("uvOffset", material.GetTextureOffset(Property::BaseMap));
    // The base colour's alpha does not affect solid surfaces.
    const Vec4 baseColor = Channels(material.GetColor(Property::BaseColor));
    program.Set("baseColor", material.blend == Blending::Opaque ? Vec4(Vec3(baseColor), 1) : baseColor);
    // Translucent things are blended premultiplied, where an alpha of 0 adds light without dimming
    // what lies behind. Hence the 0 for additive materials.
    program.Set("emission", Vec4(material.Glow() + heat, material.blend == Blending::Additive ? 0 : 1));
    // The second component has two meanings: night relief for figures, grain for the rest. The
    // third is an inverse, 0.25 per metre by default, so a material's GrainSize must not be 0.
    program.Set(
        "finish",
        Vec4(material.GetFloat(Property::Gloss),
             context.skinned ? material.GetFloat(Property::NightRelief, 1) : material.GetFloat(Property::Grain),
             1 / material.GetFloat(Property::GrainSize, DefaultGrainSize), material.GetFloat(Property::Faceting)));
    // A material that sets WavePhase controls its waves itself. Otherwise the phase follows the
    // time, and a wave repeats after 2π / 4, about 1.6 s.
    program.Set("motion", Vec4(material.GetFloat(Property::Sway), material.GetFloat(Property::Wave),
                               material.GetFloat(Property::WavePhase, context.seconds * WaveSpeed),
                               material.GetFloat(Property::GrassDistance)));
    // Only programs with SKINNED get these, and no rigid surface shares such a program.
    if (context.skinned) {
        program.Set("farColor", Channels(material.GetColor(Property::FarColor, Colors::Clear)));
        program.Set("farJacket", Vec2(material.GetFloat(Property::FarHem), material.GetFloat(Property::FarCollar)));
    }
}

void BindCaster(Gpu::Device& device, const Material& material, bool skinned, const Mat4& projection) {
    // Passing false asks for a real map even on a figure, since plain white would have no holes. A
    // cutout without one casts the shadow of its whole triangles.
    const bool hasHoles = material.blend == Blending::Cutout && HasBaseMap(material, false);
    std::string features = skinned ? "SKINNED " : "";
    features += hasHoles ? "CUTOUT " : "";
    Gpu::Program& program = device.Use("depth.vert", "depth.frag", features);
    program.Set("boneMap", TextureUnit::Bones);
    program.Set("casterProjection", projection);
    // The sway must equal that in BindSurface, or the shadow of a plant would not move with it.
    program.Set("motion", Vec4(material.GetFloat(Property::Sway), 0, 0, 0));
    if (hasHoles) {
        BindMap(device, material, Property::BaseMap, TextureUnit::Base);
        program.Set("uvOffset", material.GetTextureOffset(Property::BaseMap));
    }
}

}  // namespace Engine
