#include <fmt/format.h>

#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/figure_mesh.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/soldier/wardrobe.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/entity.h"

namespace Content {
namespace {

// Every enemy wears this red on the head and the shoulders, so that players recognise him at a distance. Players cannot
// choose this colour, but BuildEnemySleeves puts it on their arms for their opponents.
constexpr Color FactionRed = Plain(0x982D26);
constexpr float RedSleeveHem = 1.24f;  ///< m
/// A band round an opponent's red sleeve. It stands out from sand and from dark woods, also for players who cannot see
/// red.
constexpr Color ArmBand = Plain(0xE9E2D2);
constexpr float ArmBandHem = 1.14f;  // m
/// Above this height the head is always covered. It is left out, because it would show through in the distant forms.
constexpr float HatLine = 1.74f;  // m

constexpr Color Charcoal = Plain(0x3B3B40);
constexpr Color Canvas = Plain(0x4F483C);

// Shirts are pale and trousers dark, so that one of them stands out against any wall, also for players who cannot see
// red.
constexpr Color Linen = Plain(0x766B55);
constexpr Color Bone = Plain(0x7E7768);
constexpr Color Flax = Plain(0x735F45);
constexpr Color Mist = Plain(0x666B6E);

struct EnemySkin {
    int face;
    const char* suit;
    const char* trousers;  ///< a camouflage
    Color shirt;
    const char* headgear;
    const char* vest;
    const char* mask = nullptr;
    const char* backpack = nullptr;
    Color gear = Plain(0x8A7F69);
};

constexpr std::array<EnemySkin, EnemySkinCount> Skins{{
    {1, "tunic", "black", Linen, "bandana", "chestRig", "scarf"},
    {0, "tunic", "black", Mist, "watchCap", "bandolier"},
    {2, "combatShirt", "black", Flax, "beret", "chestRig", "sunglasses"},
    {3, "tunic", "black", Bone, "bandana", "bandolier"},
    {4, "tunic", "black", Bone, "beret", "chestRig"},
    {1, "tunic", "urban", Linen, "bandana", "chestRig"},
    {0, "combatShirt", "black", Linen, "watchCap", "chestRig", "balaclava"},
    {2, "tunic", "urban", Flax, "bandana", "bandolier"},
    {3, "tunic", "black", Mist, "watchCap", "chestRig", nullptr, "daypack"},
    {4, "tunic", "black", Flax, "bandana", "bandolier", "sunglasses"},
    {1, "combatShirt", "black", Bone, "beret", "bandolier"},
    {0, "tunic", "black", Bone, "bandana", "chestRig", "goggles"},
    {2, "tunic", "black", Linen, "watchCap", "chestRig", nullptr, "radioPack"},
    {3, "tunic", "black", Flax, "bandana", "chestRig", "scarf"},
    {1, "tunic", "urban", Mist, "watchCap", "bandolier", "balaclava"},
    {0, "fatigues", "black", Charcoal, "combatHelmet", "plateCarrier", "balaclava", nullptr, Linen},
    {4, "combatShirt", "black", Flax, "beret", "heavyArmor", "balaclava", nullptr, Linen},
    {3, "fatigues", "black", Charcoal, "visor", "heavyArmor", nullptr, "radioPack", Linen},
}};

/// Cloth that looks like a red jacket from afar, because a few pixels must be enough to recognise an enemy. `share` is
/// the share of red in its colour.
Material RedFromAfar(const std::string& camouflage, float share) {
    constexpr Color Red{0.54f, 0.045f, 0.03f};
    constexpr float Hem = 0.95f;      // m
    constexpr float Collar = 1.525f;  // m
    return Material(*ClothMaterial(camouflage))
        .SetColor(MaterialProperty::FarColor, Red.WithAlpha(share))
        .SetFloat(MaterialProperty::FarHem, Hem)
        .SetFloat(MaterialProperty::FarCollar, Collar);
}

MaterialRef EnemyCloth(const std::string& camouflage) {
    return Cached<Material>("Enemy cloth " + camouflage, [&] { return RedFromAfar(camouflage, 0.8f); });
}

/// The cloth of an opponent's sleeves. From afar it turns red too, but less than an enemy's, so that the pale arm band
/// stays pale.
MaterialRef SleeveCloth() {
    return Cached<Material>("Enemy sleeves", [] { return RedFromAfar("black", 0.4f); });
}

/// Makes the red cloth and the pale bands that mark enemies look worn. See ClothMaterial.
Shape WornOut(Shape shape) {
    constexpr float TopOfArmBand = 1.3f;  // m; light colours above it are the skin of the face
    for (Shape::Face& face : shape.faces) {
        const Shape::Corner& first = face.corners[0];
        const bool isRed = first.color.r > 2.5f * first.color.g;
        const bool isLight = first.color.a == 0 && first.color.g > 0.6f;
        if (isRed || (isLight && shape.points[first.point].position.y < TopOfArmBand)) {
            for (Shape::Corner& corner : face.Corners()) {
                const Vec3 at = shape.points[corner.point].position / WearTileSize;
                corner.uv = {at.x + at.z, at.y};  // without a seam, so that faces share their vertices
            }
        }
    }
    return shape;
}

Shape EnemyShape(const EnemySkin& skin) {
    const Trim trim{Plain(0x3A342C), skin.shirt, Plain(0x352C25)};
    const Fabric gear{skin.gear, trim};
    Suit suit = SuitShape(skin.suit, {.trim = trim});
    suit.arms.PaintFaces([](const Shape::Spot& spot) {
        const float shade = spot.color.a > 0 ? spot.color.g : 1;
        return spot.position.y > ArmBandHem ? FactionRed.Shaded(shade) : spot.color;
    });
    Shape shape = suit.torso.Add(suit.arms).Add(suit.legs);
    shape.Add(HelmetShape(skin.headgear, {FactionRed, trim})).Add(VestShape(skin.vest, gear));
    if (skin.backpack) {
        shape.Add(BackpackShape(skin.backpack, {Canvas, trim}));
    }

    const Shape face =
        FaceShape(skin.face).RemoveFaces([](const Shape::Spot& spot) { return spot.position.y > HatLine; });
    const std::string_view mask = skin.mask ? skin.mask : "";
    if (!mask.empty()) {
        shape.Add(ExtraShape(mask, {mask == "scarf" ? FactionRed : Charcoal, trim}));
    }
    const bool isMasked = mask == "balaclava" || mask == "scarf";
    return WornOut(Printed(shape.Add(isMasked ? MaskedFaces(face)[mask == "scarf" ? 1 : 0] : face)));
}

/// All enemies cast the shadow of one of these two skins, without or with a backpack, which saves draw calls. A shadow
/// is too coarse to show other differences.
constexpr std::size_t PlainCaster = 1;
constexpr std::size_t LadenCaster = 8;

std::shared_ptr<const MeshForms> OwnForms(std::size_t skin) {
    DetailPlan detail = WornDetail();
    if (skin != PlainCaster && skin != LadenCaster) {
        detail.caster = nullptr;
    }
    return SharedForms(fmt::format("enemies/{}", skin), detail, [skin] { return EnemyShape(Skins[skin]); });
}

MeshForms FormsOf(std::size_t skin) {
    MeshForms forms = *OwnForms(skin);
    const auto near = OwnForms(Skins[skin].backpack ? LadenCaster : PlainCaster);
    const auto far = OwnForms(PlainCaster);
    forms.casters = {near->casters.front(), far->casters.back()};
    return forms;
}

/// Sleeves that opponents see over a player's own. They reach the wrists, because a raised rifle hides the upper arms.
/// The near form has holes, so that the patches on his own sleeves stay visible. The far form is thick enough to cover
/// everything below it.
Shape EnemySleeves(bool isNear) {
    constexpr float Wrist = 0.94f;                                                     // m
    const Vec2 band = isNear ? Vec2(1.165f, 1.225f) : Vec2(ArmBandHem, RedSleeveHem);  // m
    constexpr Vec2 Patches{1.285f, 1.435f};                                            // m
    constexpr float Shoulder = 1.47f;                                                  // m
    const auto ring = [&](float bottom, float top, int rows = 1) {
        return ArmForm().Wrap(LevelHem(bottom), LevelHem(top), isNear ? 0.019f : 0.034f, 0, {8, rows});
    };
    // The near form has two rows of faces here, so that it bends like the elbow pad below it.
    Shape sleeve = ring(Wrist, 1.04f).Add(ring(1.04f, band[0], isNear ? 2 : 1));
    if (isNear) {
        sleeve.Add(ring(band[1], Patches[0])).Add(ring(Patches[1], Shoulder));
        sleeve.Add(
            ring(Patches[0], Patches[1]).RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x > 0.6f; }));
    } else {
        sleeve.Add(ring(band[1], Shoulder));
    }
    sleeve.Paint(FactionRed.Shaded(0.85f)).Add(ring(band[0], band[1]).Paint(ArmBand.Shaded(isNear ? 0.88f : 1)));
    return WornOut(Printed(Paired(sleeve.Weigh(ArmWeights))));
}

/// A form for distances at which an arm is only a pixel or two wide. Red also covers the chest and the back, over
/// vests.
Shape EnemyJacket() {
    Shape jacket = TorsoForm().Band(1.12f, 1.44f, 0.09f, 8).Paint(FactionRed.Shaded(0.85f));
    return EnemySleeves(false).Add(jacket.Weigh(TorsoWeights));
}

}  // namespace

Entity& BuildEnemySleeves(Entity& root, const Figure& figure) {
    constexpr float PatchesShow = 5;   // m
    constexpr float SleevesShow = 50;  // m
    Entity& sleeves = root.AddChild("Enemy sleeves").SetActive(false);
    SkinnedMeshRenderer& renderer = sleeves.Add<SkinnedMeshRenderer>(nullptr, SleeveCloth());
    renderer.bones = figure.SkinnedBones();
    renderer.shadows = Shadows::Off;
    renderer.supplyMeshes = [] {
        const DetailPlan plan{.toMesh = WornDetail().toMesh};
        MeshForms forms = *SharedForms("enemies/sleeves", plan, [] { return EnemySleeves(true); });
        forms.distant = {
            {SharedForms("enemies/whole sleeves", plan, [] { return EnemySleeves(false); })->near, PatchesShow},
            {SharedForms("enemies/jacket", plan, EnemyJacket)->near, SleevesShow}};
        return forms;
    };
    return sleeves;
}

EnemyModel BuildEnemy(Entity& root) {
    EnemyModel model{.figure = BuildSkeleton(root)};
    for (const EnemySkin& skin : Skins) {
        const std::size_t index = model.skins.size();
        Entity& entity = root.AddChild(fmt::format("Skin {}", index)).SetActive(index == 0);
        SkinnedMeshRenderer& renderer = entity.Add<SkinnedMeshRenderer>(nullptr, EnemyCloth(skin.trousers));
        renderer.bones = model.figure.SkinnedBones();
        renderer.supplyMeshes = [index] { return FormsOf(index); };
        model.skins.emplace_back(entity);
    }
    return model;
}

}  // namespace Content
