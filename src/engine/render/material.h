#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/math.h"
#include "engine/render/resources.h"

namespace Engine {

/// The values that shading reads. Most comments end with the default, after a semicolon. A material may hold any others
/// for the game's own use.
namespace MaterialProperty {
inline constexpr std::string_view BaseColor = "_BaseColor";          ///< times the vertex colour; white
inline constexpr std::string_view BaseMap = "_BaseMap";              ///< times the colour; none
inline constexpr std::string_view EmissionColor = "_EmissionColor";  ///< added after lighting, may exceed 1; black
inline constexpr std::string_view EmissionTint = "_EmissionTint";    ///< times the emission colour; white
inline constexpr std::string_view Emission = "_Emission";            ///< scales the emission colour; 1
inline constexpr std::string_view Gloss = "_Gloss";                  ///< 0 cloth, 0.4 paint, 0.6 steel, 1 glass; 0
inline constexpr std::string_view Grain = "_Grain";                  ///< noise that needs no UVs, 0.3 for plaster; 0
inline constexpr std::string_view GrainSize = "_GrainSize";          ///< distance after which the noise repeats (m); 4
inline constexpr std::string_view Heat = "_Heat";                    ///< 0..1 in the thermal view; 1 if skinned, else 0
inline constexpr std::string_view Sway = "_Sway";                    ///< how far wind moves a point 10 m up (m); 0
inline constexpr std::string_view Wave = "_Wave";                    ///< how far a flag waves where u is 1 (m); 0
inline constexpr std::string_view WavePhase = "_WavePhase";          ///< radians; follows the clock unless set
inline constexpr std::string_view Visible = "_Visible";              ///< 0 hides the surface; 1
inline constexpr std::string_view Faceting = "_Faceting";            ///< 0..1, how much a terrain's triangles show
inline constexpr std::string_view FarColor = "_FarColor";            ///< a far figure's jacket; alpha: how much shows
inline constexpr std::string_view FarHem = "_FarHem";                ///< height of the jacket's lower edge (m)
inline constexpr std::string_view FarCollar = "_FarCollar";          ///< height of the jacket's upper edge (m)
inline constexpr std::string_view NightRelief = "_NightRelief";      ///< 0..1, how well it shows at night; 1 if skinned
inline constexpr std::string_view Mask = "_MaskRGBA";                ///< a terrain's four layer weights
inline constexpr std::string_view Patterns = "_Patterns";            ///< a terrain's four layer patterns
inline constexpr std::string_view Patches = "_Patches";              ///< a terrain's noise; alpha: the relief of cliffs
inline constexpr std::string_view GrassDistance = "_GrassDistance";  ///< distance at which a terrain's grass ends (m)

/// For a terrain's four ground layers, a badge's three layers and an atlas's one.
inline constexpr std::array<std::string_view, 4> LayerMap = {"_BaseMap0", "_BaseMap1", "_BaseMap2", "_BaseMap3"};
inline constexpr std::array<std::string_view, 4> LayerColor = {"_Color0", "_Color1", "_Color2", "_Color3"};
inline constexpr std::array<std::string_view, 3> LayerCell = {"_Cell0", "_Cell1", "_Cell2"};
}  // namespace MaterialProperty

/// The vertices of a Wire lie on its middle line, with its direction as their normal. Their u is half its thickness,
/// positive on one side and negative on the other.
enum class Shading { Lit, Unlit, AtlasCell, Badge, Water, Terrain, Grass, Wire };

enum class Blending {
    Opaque,    ///< vertex alpha says how much of the base map shows
    Cutout,    ///< holes where the texture's alpha is below one half; a translucent tint also drops single pixels
    Alpha,     ///< casts no shadow
    Additive,  ///< casts no shadow; if unlit, its gloss tells how much it covers what is behind
    Opening    ///< invisible: clears the view past things held at the eye, as a magnifying lens does
};

/// A grid of equal pictures, counted row by row from the texture's first row. Two material properties select one of the
/// pictures and tint it.
struct AtlasLayer {
    TextureRef atlas;
    glm::ivec2 grid{1, 1};  ///< columns, rows
    std::string cellProperty;
    std::string colorProperty;
};

/// How a surface looks: a kind of shading and named values. Colours are sRGB.
///
///     MaterialRef steel = Material("Steel").SetFloat(MaterialProperty::Gloss, 0.6f).Share();
///
/// A shared material never changes; MeshRenderer::OwnMaterial gives one renderer a copy that may.
class Material {
public:
    explicit Material(std::string name, Shading shading = Shading::Lit, Blending blend = Blending::Opaque);

    /// Plain lit vertex colours: what a mesh without a material is drawn with.
    static const MaterialRef& Default();

    /// Shows one cell of an atlas across UVs 0..1.
    static Material AtlasCell(std::string name, const AtlasLayer& layer);

    /// Lays three tinted cells over the base colour, the first lowest. Where the base is transparent and no cell covers
    /// it, there is a hole.
    static Material Badge(std::string name, const std::array<AtlasLayer, 3>& layers);

    /// A copy that nothing can change.
    MaterialRef Share() const;
    /// A copy for one renderer to change.
    std::shared_ptr<Material> MakeInstance() const;
    bool IsInstance() const { return isInstance; }

    /// Lets `alias` stand for `property` in every call below.
    Material& Alias(std::string_view alias, std::string_view property);

    Material& SetFloat(std::string_view property, float value);
    Material& SetColor(std::string_view property, Color value);
    Material& SetTexture(std::string_view property, TextureRef texture);
    Material& SetTextureOffset(std::string_view property, Vec2 offset);
    Material& SetTwoSided(bool state = true);

    /// The light that the surface gives off by itself, which may exceed 1.
    Vec3 Glow() const;
    /// False also for an additive surface that is black: a lamp that is switched off costs no draw call.
    bool IsVisible() const;
    bool IsTranslucent() const { return blend == Blending::Alpha || blend == Blending::Additive; }
    bool MovesInWind() const { return GetFloat(MaterialProperty::Sway) != 0 || GetFloat(MaterialProperty::Wave) != 0; }

    bool Has(std::string_view property) const;
    float GetFloat(std::string_view property, float fallback = 0) const;
    Color GetColor(std::string_view property, Color fallback = {1, 1, 1, 1}) const;
    TextureRef GetTexture(std::string_view property) const;
    Vec2 GetTextureOffset(std::string_view property) const;

    std::vector<TextureRef> Textures() const;

    std::string name;
    Shading shading;
    Blending blend;
    bool twoSided = false;
    std::array<glm::ivec2, 3> atlasGrids{glm::ivec2(1), glm::ivec2(1), glm::ivec2(1)};

private:
    struct Value {
        std::string property;
        float number = 0;
        Color color{1, 1, 1, 1};
        TextureRef texture;
        Vec2 offset{0};
    };

    void SetLayer(size_t index, const AtlasLayer& layer);
    std::string_view Resolve(std::string_view property) const;
    const Value* Find(std::string_view property) const;
    Value& FindOrAdd(std::string_view property);

    bool isInstance = false;
    std::vector<Value> values;
    std::vector<std::pair<std::string, std::string>> aliases;
};

}  // namespace Engine
