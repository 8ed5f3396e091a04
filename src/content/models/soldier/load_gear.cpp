/*
 * Makes the meshes for vests and backpacks, chosen by name through MakeCut. Vests are put together
 * on TorsoForm and finished by OnTorso, which weighs them so that they bend with the body. Packs
 * are built round a BagForm and finished by Carried, which keeps the bag rigid. Pouches, the radio
 * and webbing are modelled round their own origin with the outer side toward +z, so that Mount or
 * Move can stand them on a surface.
 */
#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/wardrobe.h"

namespace Content {
namespace {

constexpr int Sides = 14;
constexpr float PlateFront = 0.176f;  ///< z of an armour plate's outer face
constexpr float PlateBack = -0.178f;

// The torso's skin takes part in the shading alone and is not added to the gear. Pass the finished
// vest, since Weigh gives everything in it torso weights.
Shape OnTorso(Shape gear) {
    return gear.BakeOcclusion({.reach = 0.09f}, TorsoForm().Skin(Sides)).Weigh(TorsoWeights);
}

/// An open pouch with the end of a magazine standing out of it.
Shape MagazinePouch(const Fabric& fabric) {
    Shape pouch = Extrude(RectangleOutline({0.072f, 0.04f}, 0.009f), Along::Y, 0.11f).Paint(fabric.cloth.Shaded(0.95f));
    pouch.Add(Box({0.056f, 0.045f, 0.022f}).Move({0, 0.072f, 0}).Paint(Hardware::Polymer));
    pouch.Add(Box({0.075f, 0.018f, 0.043f}).Move({0, 0.022f, 0}).Paint(fabric.trim.webbing));
    // Moves the 40 mm deep pouch forward by 18 mm, so that its back sinks 2 mm into the surface at
    // z = 0.
    return pouch.Move({0, 0, 0.018f});
}

Shape Radio() {
    Shape radio = Box({0.05f, 0.11f, 0.036f}).Paint(Hardware::Polymer);
    return radio.Add(Rod({0.012f, 0.05f, 0}, {0.016f, 0.24f, -0.01f}, 0.004f, 4).Paint(Hardware::Rubber))
        .Move({0, 0, 0.018f});
}

/// Rows of loops on a flat face that looks along +z, from the origin upward.
Shape Webbing(float width, int rows, Color color) {
    // The count includes the first row, and rows are 40 mm apart: five rows that start at y = 1.18
    // end at 1.34.
    return Polygon(Section(RectangleOutline({width, 0.018f}), Along::Z, {0, 0, 0.002f}))
        .Paint(color)
        .Repeat(rows, {0, 0.04f, 0});
}

/// An armour plate in its bag, with its outer face in the plane z = 0.
Shape Plate(float halfWidth, float bottom, float top, const Fabric& fabric) {
    // The right half of the outline, which Symmetric completes. For a half width of 0.148 and a
    // top of 1.44 the plate is full width up to 1.33 and then slopes in to 0.108, which frees the
    // shoulders.
    const Outline outline = Symmetric({{halfWidth - 0.015f, bottom},
                                       {halfWidth, bottom + 0.02f},
                                       {halfWidth, top - 0.11f},
                                       {halfWidth - 0.04f, top}});
    const auto layer = [&](float inset, float z) { return Section(Inset(outline, inset), Along::Z, {0, 0, z}); };
    // The bag keeps its full outline from 70 mm to 14 mm behind the face, then slopes in by 14 mm
    // to the face itself.
    return Loft({layer(0, -0.07f), layer(0, -0.014f), layer(0.014f, 0)}).Paint(fabric.cloth);
}

// Shared by PlateCarrier and HeavyArmor. It leaves out OnTorso, so that HeavyArmor can add its
// collar and apron first.
Shape Carrier(float halfWidth, const Fabric& fabric) {
    const Color webbing = fabric.trim.webbing;
    Shape front = Plate(halfWidth, 1.13f, 1.44f, fabric);
    // Three pouches 78 mm apart, moved back by one step, stand at x = -0.078, 0 and 0.078.
    front.Add(MagazinePouch(fabric).Repeat(3, {0.078f, 0, 0}).Move({-0.078f, 1.195f, 0}));
    front.Add(Pouch({0.14f, 0.075f, 0.014f}, fabric).Move({0, 1.37f, 0}));
    Shape back =
        Plate(halfWidth, 1.13f, 1.47f, fabric).Add(Webbing(2 * halfWidth - 0.045f, 5, webbing).Move({0, 1.18f, 0}));
    back.Add(Box({0.09f, 0.018f, 0.014f}).Move({0, 1.43f, 0.004f}).Paint(webbing));

    // The back is built facing +z like the front, then turned round and moved, in that order.
    // Turned after the move, it would end up at the front.
    Shape carrier = front.Move({0, 0, PlateFront}).Add(back.Rotate(Vec3(0, 180, 0)).Move({0, 0, PlateBack}));
    carrier.Add(TorsoForm().Band(1.13f, 1.26f, 0.016f, Sides).Paint(fabric.cloth.Shaded(0.85f)));
    carrier.Add(ShoulderStraps({0.11f, 1.33f}, {0.1f, 1.36f}, 0.062f, 0.014f, fabric.cloth.Shaded(0.9f)));
    // The lift equals that of the band, so the radio stands on the band's outside, at the left of
    // the back.
    return carrier.Add(TorsoForm().Mount(Radio(), -122, 1.22f, 0.016f));
}

Shape ChestRig(const Fabric& fabric) {
    const Form& torso = TorsoForm();
    Shape rig = torso.Pad({-72, 1.13f}, {72, 1.29f}, 0.016f, 6).Paint(fabric.cloth.Shaded(0.85f));
    // The lift equals the thickness of the base pad, so the pouches stand on it instead of sinking
    // in. With their mirrored copies the two kinds make four.
    rig.Add(torso.Mount(MagazinePouch(fabric), 13, 1.2f, 0.016f).Mirror());
    rig.Add(torso.Mount(Pouch({0.072f, 0.125f, 0.042f}, fabric), 42, 1.205f, 0.016f).Mirror());
    rig.Add(torso.Wrap(LevelHem(1.15f), LevelHem(1.185f), 0.005f, 0, {Sides, 1}).Paint(fabric.trim.webbing));
    rig.Add(ShoulderStraps({0.105f, 1.28f}, {0.06f, 1.35f}, 0.046f, 0.008f, fabric.trim.webbing));
    // This strap goes from the right shoulder down to the left side, and its mirror image makes
    // the cross. They meet near y = 1.28, under the back pad that is added last.
    const Path crossing{torso.Back({0.06f, 1.35f}, 0.008f), torso.Back({-0.01f, 1.27f}, 0.006f),
                        torso.Back({-0.1f, 1.17f}, 0.004f)};
    rig.Add(torso.Strap(crossing, 0.04f, 0.004f).Paint(fabric.trim.webbing).Mirror());
    return OnTorso(rig.Add(torso.Pad({158, 1.25f}, {202, 1.37f}, 0.02f).Paint(fabric.cloth)));
}

Shape PlateCarrier(const Fabric& fabric) {
    return OnTorso(Carrier(0.148f, fabric));
}

Shape HeavyArmor(const Fabric& fabric) {
    static const Form collar({{1.47f, 0.125f, 0.12f, -0.135f}, {1.6f, 0.1f, 0.1f, -0.115f}}, 2.2f);
    Shape armor = Carrier(0.162f, fabric);
    armor.Add(
        collar
            .Wrap({{0, 1.44f}, {90, 1.5f}, {180, 1.46f}}, {{0, 1.51f}, {90, 1.575f}, {180, 1.59f}}, 0, 0.026f, {10, 1})
            .Paint(fabric.cloth.Shaded(0.9f)));
    // Starts at 1.13, the height where the front plate ends, and narrows downward.
    const Outline apron = Symmetric({{0.04f, 0.9f}, {0.085f, 0.98f}, {0.09f, 1.13f}});
    armor.Add(Extrude(apron, Along::Z, 0.024f).Move({0, 0, 0.14f}).Paint(fabric.cloth.Shaded(0.9f)));
    Shape pauldron = ArmForm().Cap({{0, 1.43f}, {90, 1.425f}}, 0.018f, 0.018f, {8, 2}).Paint(fabric.cloth);
    // The pauldrons follow the arms, so they are added after OnTorso; inside it they would get
    // torso weights and stay behind when an arm is raised.
    return OnTorso(armor).Add(Paired(pauldron.Weigh(ArmWeights)));
}

Shape Bandolier(const Fabric& fabric) {
    const Form& torso = TorsoForm();
    constexpr float Lift = 0.008f;
    // Seen from the front as (x, y), from the left hip up to the right shoulder.
    const std::array<Vec2, 5> diagonal{
        {{-0.155f, 1.11f}, {-0.08f, 1.2f}, {0.03f, 1.34f}, {0.1f, 1.44f}, {0.118f, 1.495f}}};
    Path path;
    for (const Vec2& point : diagonal) {
        path.push_back(torso.Front(point, Lift));
    }
    path.emplace_back(0.118f, 1.546f, -0.018f);
    // The same points in reverse bring the belt down the back after the one point on top of the
    // shoulder. The path is eleven points long and stays open at the hip.
    for (auto point = diagonal.rbegin(); point != diagonal.rend(); ++point) {
        path.push_back(torso.Back(*point, Lift));
    }
    Shape belt = torso.Strap(path, 0.065f, 0.008f).Paint(fabric.trim.leather);
    constexpr int Cartridges = 9;
    for (int i = 0; i < Cartridges; ++i) {
        // Spaces the cartridges evenly: the first at (-0.08, 1.2), the fifth at (0.01, 1.32) and
        // the ninth at (0.1, 1.44). The division needs at least two cartridges.
        const Vec2 at = Lerp(diagonal[1], diagonal[3], static_cast<float>(i) / (Cartridges - 1));
        // At right angles to the line of cartridges: (0.18, 0.24) and (0.028, -0.021) have a dot
        // product of 0. If the diagonal changes, this must change with it.
        const Vec2 half(0.028f, -0.021f);
        belt.Add(Cone(torso.Front(at + half, 0.02f), torso.Front(at - half, 0.02f), 0.01f, 0.005f, 4)
                     .Paint(Plain(0xB8923F)));
    }
    return OnTorso(belt);
}

/// A stuffed bag on the back. `size` is its width, height and depth.
Form BagForm(Vec3 size, float bottom) {
    constexpr float Against = -0.12f;
    // `share` is a part of the height; `width` and `depth` scale the size there. The front stays
    // at z = -0.12, flat against the back, and just the rear bulges. For the daypack, the level at
    // 0.45 has y = 1.2755, a half width of 0.145 and a rear at z = -0.3.
    const auto level = [&](float share, float width, float depth) {
        return Form::Level{bottom + size.y * share, size.x / 2 * width, Against, Against - size.z * depth};
    };
    return {{level(0, 0.8f, 0.8f), level(0.08f, 0.97f, 0.98f), level(0.45f, 1, 1), level(0.85f, 0.9f, 0.88f),
             level(1, 0.62f, 0.6f)},
            4};
}

/// The bag stays rigid on the chest bone; only its straps bend with the body.
Shape Carried(Shape bag, const Fabric& fabric) {
    // Bake and Bind come before the straps are added. Binding afterwards would tie the straps to
    // the chest bone too.
    bag.BakeOcclusion({.reach = 0.1f}).Bind(Index(Bone::Chest));
    return bag.Add(
        ShoulderStraps({0.165f, 1.25f}, {0.09f, 1.38f}, 0.04f, 0.016f, fabric.trim.webbing).Weigh(TorsoWeights));
}

// Builds the strap and its buckle at +x and mirrors them, so `x` should be positive and larger
// than half the strap's width to keep the two apart.
Shape BuckledStraps(const Form& bag, float x, float bottom, float top, const Trim& trim) {
    const float middle = (bottom + top) / 2;
    const Path path{bag.Back({x, bottom}, 0.004f), bag.Back({x, middle}, 0.006f), bag.Back({x, top}, 0.006f)};
    Shape strap = bag.Strap(path, 0.024f, 0.004f).Paint(trim.webbing);
    return strap.Add(Box({0.03f, 0.034f, 0.012f}).Move(bag.Back({x, middle}, 0.012f)).Paint(Hardware::Rubber)).Mirror();
}

Shape Daypack(const Fabric& fabric) {
    const Form bag = BagForm({0.29f, 0.39f, 0.18f}, 1.1f);
    Shape pack = bag.Skin(12).Paint(fabric.cloth);
    pack.Add(bag.Mount(Pouch({0.19f, 0.15f, 0.04f}, fabric), 180, 1.215f));
    pack.Add(bag.Pad({146, 1.325f}, {214, 1.425f}, 0.022f).Paint(fabric.cloth.Shaded(0.92f)));
    pack.Add(bag.Pad({166, 1.355f}, {194, 1.4f}, 0.026f, 1).Paint(fabric.trim.webbing));
    pack.Add(bag.Wrap(LevelHem(1.298f), LevelHem(1.318f), 0.003f, 0, {12, 1}).Paint(fabric.trim.webbing));
    pack.Add(bag.Mount(Cylinder(0.036f, 0.15f, 6).Paint(fabric.trim.webbing), 100, 1.2f, 0.02f));
    return Carried(pack, fabric);
}

Shape RadioPack(const Fabric& fabric) {
    const Form bag = BagForm({0.29f, 0.33f, 0.18f}, 1.09f);
    Shape pack = bag.Skin(12).Paint(fabric.cloth).Add(BuckledStraps(bag, 0.085f, 1.12f, 1.37f, fabric.trim));
    pack.Add(bag.Mount(Pouch({0.12f, 0.16f, 0.035f}, fabric), 180, 1.22f));
    // The bag's top is at 1.09 + 0.33 = 1.42, so the lower half of the set is sunk into it.
    pack.Add(Box({0.21f, 0.14f, 0.1f}, 0.01f).Move({0, 1.42f, -0.2f}).Paint(Plain(0x454D3C)));
    pack.Add(Box({0.08f, 0.03f, 0.006f}).Move({0.035f, 1.455f, -0.251f}).Paint(Plain(0x8FC77A)));
    pack.Add(Cylinder(0.014f, 0.024f, 6).Repeat(2, {0.05f, 0, 0}).Move({0.01f, 1.5f, -0.2f}).Paint(Hardware::Rubber));
    const Path aerial{{-0.075f, 1.48f, -0.2f}, {-0.085f, 1.62f, -0.21f}, {-0.11f, 1.8f, -0.25f}};
    return Carried(pack.Add(TaperedTube(aerial, 0.01f, 0.003f, 4).Paint(Hardware::Rubber)), fabric);
}

Shape Rucksack(const Fabric& fabric) {
    const Form bag = BagForm({0.33f, 0.46f, 0.22f}, 1.06f);
    Shape pack = bag.Skin(12).Paint(fabric.cloth.Shaded(0.92f));
    pack.Add(bag.Cap({{0, 1.46f}, {120, 1.41f}, {180, 1.39f}}, 0.014f, 0.014f, {12, 2}).Paint(fabric.cloth));
    pack.Add(BuckledStraps(bag, 0.092f, 1.1f, 1.41f, fabric.trim));
    pack.Add(bag.Mount(Pouch({0.13f, 0.18f, 0.04f}, fabric), 180, 1.23f));
    pack.Add(bag.Mount(Pouch({0.11f, 0.2f, 0.045f}, fabric), 104, 1.21f).Mirror());
    Shape roll = Cylinder(0.06f, 0.38f, 8).Paint(fabric.trim.jersey);
    // The cylinder still stands upright here, so its two ends are mirrored along Y. The turn by 90
    // degrees afterwards lays the roll across the bottom of the pack.
    roll.Add(Cylinder(0.063f, 0.024f, 8).Move({0, 0.092f, 0}).Paint(Hardware::Rubber).Mirror(Along::Y));
    return Carried(pack.Add(roll.Rotate(Vec3(0, 0, 90)).Move({0, 1.02f, -0.245f})), fabric);
}

}  // namespace

Shape VestShape(std::string_view shape, const Fabric& fabric) {
    static constexpr std::array<Cut, 4> Cuts{
        {{"chestRig", ChestRig}, {"plateCarrier", PlateCarrier}, {"heavyArmor", HeavyArmor}, {"bandolier", Bandolier}}};
    return MakeCut(Cuts, shape, fabric);
}

Shape BackpackShape(std::string_view shape, const Fabric& fabric) {
    static constexpr std::array<Cut, 3> Cuts{{{"daypack", Daypack}, {"radioPack", RadioPack}, {"rucksack", Rucksack}}};
    return MakeCut(Cuts, shape, fabric);
}

}  // namespace Content
