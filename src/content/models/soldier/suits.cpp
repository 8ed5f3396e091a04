/*
 * Builds the geometry of a soldier's suit as torso, arms and legs, and a closer-up version of the
 * arms for the first person. Pieces are skinned, padded, wrapped or mounted on the body's forms,
 * then painted, shaded by baked occlusion and weighted to the bones. Arms and legs are modelled at
 * positive x and doubled by Paired, while the torso's cut is picked by name from a table. Order
 * matters: a piece that follows other bones than its neighbours gets its own weights and joins
 * after they are weighted. Forms that never change are static and shared by later calls.
 */
#include <algorithm>
#include <cmath>

#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/wardrobe.h"
#include "engine/mesh/noise.h"

namespace Content {
namespace {

constexpr int TorsoSides = 14;
constexpr int LimbSides = 8;
// The belt's lower and upper edge. BeltTop is also where shirts change colour and plackets or
// straps end, so moving it moves those seams along with the belt.
constexpr float BeltBottom = 1.005f;
constexpr float BeltTop = 1.055f;

/// Cloth over a form: its rings ripple into folds, and its facets catch the light.
Shape Draped(const Form& form, int sides, float foldsBelow) {
    // Ripple is almost five times Bulge, so the rings wander along the limb while its outline
    // hardly changes.
    constexpr float Ripple = 0.024f;  // m up or down
    constexpr float Bulge = 0.005f;   // m
    Shape cloth = form.Skin(sides);
    const float hem = cloth.ComputeBounds().min.y;
    cloth.Deform([&](Vec3 at) {
        // Folds fade in over the first 6 cm above the hem and fade out over the 10 cm under
        // foldsBelow, so both ends stay on the form and meet their neighbours. On a leg, with
        // foldsBelow 0.92, they are full up to 0.82 and gone at 0.92.
        const float looseness = SmoothStep(hem, hem + 0.06f, at.y) * SmoothStep(foldsBelow, foldsBelow - 0.1f, at.y);
        // The division makes the noise vary over about 5.5 cm. The second argument differs per
        // axis, so the three offsets do not move in step.
        const Vec3 fine = at / 0.055f;
        return at + looseness * Vec3(Bulge * Noise(fine, 1), Ripple * Noise(fine, 2), Bulge * Noise(fine, 3));
    });
    return cloth.Smooth(24);
}

/// The joints of a finger, from the knuckle on. In the bind pose it is half curled.
constexpr std::array<Vec3, 4> FingerJoints{
    {{0, 0, 0}, {-0.009f, -0.035f, 0}, {-0.031f, -0.05f, 0}, {-0.053f, -0.046f, 0}}};
// From the little finger to the index, in the order that Knuckle counts. The size of this array
// sets how many fingers both gloves get.
constexpr std::array FingerLengths{0.85f, 1.0f, 1.06f, 1.0f};
constexpr float KnuckleSpacing = 0.021f;  // m
// These are positions on the body, unlike FingerJoints, which are relative to a knuckle.
constexpr std::array<Vec3, 3> ThumbJoints{
    {{0.187f, 0.858f, 0.024f}, {0.166f, 0.826f, 0.052f}, {0.146f, 0.790f, 0.054f}}};

struct GloveColors {
    // The grip is mostly Hide with a fifth of the webbing, so gloves still differ a little between
    // outfits.
    explicit GloveColors(const Trim& trim) : back(trim.webbing.Shaded(0.85f)), grip(Lerp(trim.webbing, Hide, 0.8f)) {}

    static constexpr Color Hide = Plain(0x4E3E2B);  ///< stands out from sand, black weapons and steering wheels

    Color back;  ///< a patch on the back of the hand
    // Also colours the thumb, fingers and cuff, not just the palm.
    Color grip;
};

// Built on the first call and then shared, so the skin of a hand and the pads on it follow exactly
// the same surface.
const Form& PalmForm() {
    static const Form palm({{0.778f, 0.014f, 0.043f, -0.041f, 0.194f},
                            {0.835f, 0.022f, 0.047f, -0.043f, 0.193f},
                            {0.875f, 0.023f, 0.032f, -0.031f, 0.195f},
                            {0.905f, 0.030f, 0.035f, -0.035f, 0.195f}},
                           3);
    return palm;
}

/// The knuckle of a finger. Fingers are counted from the little one.
Vec3 Knuckle(std::size_t finger) {
    // The four knuckles lie along z, from -0.031 for the little finger to 0.032 for the index.
    return {0.195f, 0.79f, -0.031f + KnuckleSpacing * static_cast<float>(finger)};
}

/// Four copies of a finger, each of its own length, that close with the hand.
Shape Fingers(const Shape& finger) {
    Shape fingers;
    for (std::size_t i = 0; i < FingerLengths.size(); ++i) {
        // Scaling x and y, the plane in which a finger bends, changes its length but not its width
        // along z. It has to come before Move, while the knuckle is still at the origin.
        fingers.Add(Shape(finger).Scale({FingerLengths[i], FingerLengths[i], 1}).Move(Knuckle(i)));
    }
    return fingers.Bind(Index(Bone::RightFingers));
}

// The simple glove, for a suit seen from outside. Its thumb and cuff take the arm's weights, so
// the thumb does not close with the fingers. The fingers are added after Weigh, which would
// otherwise replace their own bone.
Shape Glove(const Trim& trim) {
    const GloveColors colors(trim);
    Shape hand = PalmForm().Skin(LimbSides).Paint(colors.grip);
    hand.Add(PalmForm().Pad({50, 0.782f}, {130, 0.825f}, 0.006f, 1).Paint(colors.back));
    hand.Add(TaperedTube({ThumbJoints.begin(), ThumbJoints.end()}, 0.02f, 0.012f, 4).Smooth(100).Paint(colors.grip));
    hand.Add(ArmForm().Band(0.893f, 0.935f, 0.006f, LimbSides).Paint(colors.grip)).Weigh(ArmWeights);
    // Two straight pieces stand in for the three bones of FingerJoints, which saves a ring of
    // facets per finger.
    const Path curl{FingerJoints[0], {-0.018f, -0.040f, 0}, {-0.056f, -0.046f, 0}};
    return hand.Add(Fingers(TaperedTube(curl, 0.0145f, 0.012f, 4).Smooth(100).Paint(colors.grip)));
}

/// One slice across the four fingers of a hand.
struct FingerSlice {
    Vec3 center;          ///< of a finger of average length, from its knuckle
    float thickness;      ///< relative to the fingers' radius
    float parting;        ///< how deep the grooves between the fingers are: 1 reaches the middle
    float wear = 1;       ///< how light the leather is
    float plumpness = 1;  ///< width, relative to the fingers' width; less than 1 at the tips, to round them
};

/// The slices of a hand's fingers, from the knuckles to the tips.
std::array<FingerSlice, 9> FingerSlices() {
    // A share outside 0 to 1 runs past the joints. The first slice, at -0.35, starts inside the
    // palm so that no gap shows at the knuckles, and the last, at 1.2, extends beyond the
    // fingertip. The bone may be at most 2, because the joint after it is read too.
    const auto along = [](int bone, float share) {
        return FingerJoints[bone] + (FingerJoints[bone + 1] - FingerJoints[bone]) * share;
    };
    return {{{along(0, -0.35f), 0.95f, 0},
             {along(0, 0.05f), 1.06f, 0.2f, 1.1f},
             {along(0, 0.55f), 0.96f, 0.45f},
             {along(1, 0), 1.03f, 0.5f, 1.2f},
             {along(1, 0.5f), 0.92f, 0.6f},
             {along(2, 0), 0.97f, 0.65f, 1.2f},
             {along(2, 0.5f), 0.9f, 0.8f},
             {along(2, 1), 0.8f, 0.9f, 1, 0.9f},
             {along(2, 1.2f), 0.42f, 1, 1, 0.55f}}};
}

/// The fingers of a glove as one skin, parted by grooves that deepen toward the tips.
Shape SewnFingers(Color leather) {
    constexpr float Radius = 0.0132f;      // m
    constexpr float Shoulder = 0.0068f;    // half the width of the flat part of a finger's back (m)
    constexpr float ShoulderLift = 0.82f;  // of the fingers' radius
    constexpr float PalmLift = -0.85f;
    constexpr float Groove = 0.4f;  // of the leather's lightness
    constexpr float Ridge = 1.35f;
    constexpr float SideShade = 0.5f;
    // Every slice becomes a closed ring of 20 points: 2 outer edges, 3 on the back of each of the
    // 4 fingers, 3 grooves and 4 on the palm side. The rings need equal counts in the same order
    // to be joined.
    const auto slices = FingerSlices();
    constexpr std::size_t Last = FingerLengths.size() - 1;
    std::vector<Path> rings;
    std::vector<Color> colors;
    for (std::size_t i = 0; i < slices.size(); ++i) {
        const FingerSlice& slice = slices[i];
        // The direction runs from the slice before to the slice after, so rings tilt gradually
        // round the bends. At both ends the slice itself replaces the missing neighbour.
        const Vec3 ahead = slices[std::min(i + 1, slices.size() - 1)].center - slices[i > 0 ? i - 1 : 0].center;
        // Perpendicular to the finger and to the row of knuckles. It points away from the palm and
        // turns with the curl, and its length is the finger's radius at this slice.
        const Vec3 back = Normalized(glm::cross(Axis::Forward, ahead)) * Radius * slice.thickness;
        Path& ring = rings.emplace_back();
        // Adds a point and its colour together, which keeps both lists in step. The colours are
        // later looked up by point number, so a point must not be pushed in any other way.
        const auto add = [&](std::size_t finger, float length, float across, float lift, float shade = 1) {
            ring.push_back(Knuckle(finger) + slice.center * Vec3(length, length, 1) + Axis::Forward * across +
                           back * lift);
            colors.push_back(leather.Shaded(slice.wear * shade));
        };
        // The outer edge multiplies in wear five times in all: four here and once inside add. At
        // wear 1 its shade is 0.5, but at a joint with 1.2 it is 0.5 * 1.2^5, about 1.24.
        const float edge = Radius * slice.plumpness;
        const float shoulder = Shoulder * slice.plumpness;
        // The player sees this side of the hand while he aims, so the worn joints stand out most here.
        add(0, FingerLengths[0], -edge, 0, SideShade * std::pow(slice.wear, 4.0f));
        // Walks over the backs from the little finger to the index. A groove uses the shorter of
        // its two neighbours, so it does not reach past the smaller fingertip. Its height is 0.82
        // * (1 - parting): level with the shoulders at 0, 0.41 at a parting of 0.5, and down at
        // the fingers' middle at 1.
        for (std::size_t finger = 0; finger <= Last; ++finger) {
            const float length = FingerLengths[finger];
            add(finger, length, -shoulder, ShoulderLift);
            add(finger, length, 0, 1, Ridge);
            add(finger, length, shoulder, ShoulderLift);
            if (finger < Last) {
                add(finger, std::min(length, FingerLengths[finger + 1]), KnuckleSpacing / 2,
                    ShoulderLift * (1 - slice.parting), Groove);
            }
        }
        add(Last, FingerLengths[Last], edge, 0);
        // Returns along the palm side in the opposite direction, so the ring closes without
        // crossing itself. The decrement sits in the condition because the index is unsigned and
        // would wrap below 0: it starts at 4, and the body sees 3, 2, 1, 0.
        for (std::size_t finger = Last + 1; finger-- > 0;) {
            add(finger, FingerLengths[finger], 0, PalmLift);
        }
    }
    Shape fingers = Loft(rings).Smooth(62);
    // Relies on the points keeping the order in which the rings were filled, through Loft and
    // Smooth alike.
    for (Shape::Face& face : fingers.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            corner.color = colors[corner.point];
        }
    }
    return fingers.Bind(Index(Bone::RightFingers));
}

/// A thumb that is thicker over its joint and rounded at its tip.
Shape SewnThumb(Color leather) {
    constexpr int Sides = 8;
    // The whole part of joint selects a place in ThumbJoints and the fraction goes on toward the
    // next one. So 1.5 is halfway along the second bone, and 2.22 is 22 % of that bone beyond the
    // tip.
    struct Ring {
        float joint;
        float radius;  ///< m
        float shade;   ///< how light the leather is
    };
    constexpr std::array<Ring, 6> Rings{{{0, 0.0185f, 0.7f},
                                         {0.5f, 0.0165f, 0.6f},
                                         {1, 0.0172f, 1.25f},
                                         {1.5f, 0.0148f, 0.65f},
                                         {2, 0.0135f, 1.1f},
                                         {2.22f, 0.0075f, 0.6f}}};
    std::vector<Path> rings;
    for (const Ring& ring : Rings) {
        // The second bone also serves joints from 2 on, since no third one follows it.
        const int bone = ring.joint < 1 ? 0 : 1;
        const Vec3 along = ThumbJoints[bone + 1] - ThumbJoints[bone];
        const Quat facing = LookRotation(along);
        const Vec3 center = ThumbJoints[bone] + along * (ring.joint - static_cast<float>(bone));
        Path& path = rings.emplace_back();
        for (const Vec2& corner : EllipseOutline(Vec2(ring.radius), Sides)) {
            path.push_back(center + facing * Vec3(corner.x, corner.y, 0));
        }
    }
    Shape thumb = Loft(rings).Smooth(65);
    for (Shape::Face& face : thumb.faces) {
        for (Shape::Corner& corner : face.Corners()) {
            // Each ring has Sides points, so the division gives the ring: points 8 to 15 belong to
            // ring 1.
            corner.color = leather.Shaded(Rings.at(corner.point / Sides).shade);
        }
    }
    return thumb;
}

/// The glove that its wearer sees over the sights.
Shape SewnGlove(const Trim& trim) {
    constexpr int Sides = 12;
    const GloveColors colors(trim);
    const Form& palm = PalmForm();
    Shape hand = palm.Skin(Sides).Paint(colors.grip);
    hand.Add(palm.Pad({52, 0.781f}, {128, 0.812f}, 0.009f, 4).Paint(Hardware::Rubber.Shaded(1.3f)));
    // The dark pad reaches about 5 degrees and 4 mm further than the patch above it, which leaves
    // a border like a seam.
    hand.Add(palm.Pad({56, 0.817f}, {124, 0.869f}, 0.003f, 2).Paint(colors.grip.Shaded(0.7f)));
    hand.Add(palm.Pad({61, 0.821f}, {119, 0.865f}, 0.005f, 2).Paint(colors.back));
    hand.Add(SewnThumb(colors.grip));
    hand.Add(ArmForm().Band(0.893f, 0.935f, 0.006f, Sides).Paint(colors.grip));
    hand.Add(ArmForm()
                 .Wrap(LevelHem(0.9f), LevelHem(0.92f), 0.009f, 0.003f, {Sides, 1})
                 .Paint(Hardware::Rubber.Shaded(1.3f)));
    // As in Glove, the fingers follow only after this, so that they keep their own bone.
    hand.Weigh(ArmWeights);
    return hand.Add(SewnFingers(colors.grip));
}

// The ledge between the rows at 0.030 and 0.034 separates sole from upper, and the colour changes
// there, at 0.033. Toe and heel are darker below 0.08. The laces sit 3 mm in front of the boot.
Shape Boot(const Trim& trim) {
    static const Form boot({{0.000f, 0.060f, 0.204f, -0.074f, 0.097f},
                            {0.030f, 0.063f, 0.212f, -0.076f, 0.097f},
                            {0.034f, 0.057f, 0.205f, -0.071f, 0.097f},
                            {0.072f, 0.055f, 0.190f, -0.074f, 0.097f},
                            {0.092f, 0.053f, 0.115f, -0.070f, 0.096f},
                            {0.135f, 0.050f, 0.062f, -0.062f, 0.095f},
                            {0.225f, 0.061f, 0.063f, -0.072f, 0.095f}},
                           2.9f);
    Shape shape = boot.Skin(10).Smooth(32).PaintFaces([&](const Shape::Spot& spot) {
        const bool isCapped = spot.position.y < 0.08f && (spot.position.z > 0.16f || spot.position.z < -0.04f);
        return spot.position.y < 0.033f ? Hardware::Rubber : trim.leather.Shaded(isCapped ? 0.72f : 1);
    });
    for (const float y : {0.098f, 0.116f, 0.136f, 0.162f, 0.188f}) {
        const Shape lace = Polygon(Section(RectangleOutline({0.044f, 0.009f}), Along::Z, Vec3(0)));
        shape.Add(boot.Mount(lace, 0, y, 0.003f).Paint(trim.leather.Shaded(0.45f)));
    }
    return shape;
}

// Three ovals that shrink toward the front. The first lies 4 cm behind the surface of the leg, so
// the pad's rim is buried and no gap opens around the knee.
Shape KneePad(const Trim& trim) {
    const auto layer = [](Vec2 radii, float z) { return Section(OvalOutline(radii, 8, 0.15f), Along::Z, {0, 0, z}); };
    Shape pad =
        Loft({layer({0.068f, 0.086f}, -0.04f), layer({0.056f, 0.074f}, 0.006f), layer({0.036f, 0.048f}, 0.022f)});
    pad.PaintFaces([&](const Shape::Spot& spot) { return trim.webbing.Shaded(spot.position.z > 0.01f ? 0.8f : 1); });
    return pad.Move(LegForm().At(0, 0.505f));
}

// `low` and `high` are an angle round the form in degrees, with 0 in front, and a height. The flap
// covers the upper third and is 1 degree wider on both sides, 4 mm higher and 6 mm thicker, so it
// encloses the pocket's top. For the leg pocket from 0.6 to 0.76 it starts at about 0.706.
Shape FlapPocket(const Form& form, Vec2 low, Vec2 high, float thickness, Color cloth) {
    const Vec2 flapLow(low.x - 1, Lerp(low.y, high.y, 0.66f));
    return form.Pad(low, high, thickness, 1)
        .Paint(cloth.Shaded(0.9f))
        .Add(form.Pad(flapLow, high + Vec2(1, 0.004f), thickness + 0.006f, 1).Paint(cloth.Shaded(1.0f)));
}

Shape Holster(const Trim& trim) {
    const Outline sheath{{-0.04f, 0.05f}, {0.035f, 0.05f}, {0.035f, -0.11f}, {-0.005f, -0.11f}, {-0.04f, -0.01f}};
    const Outline butt{{0.03f, 0.05f}, {0.028f, 0.09f}, {-0.075f, 0.1f}, {-0.08f, 0.066f}, {-0.02f, 0.05f}};
    Shape holster = Extrude(sheath, Along::X, 0.04f).Paint(trim.webbing.Shaded(0.85f));
    // Move shifts sheath and butt together. The leg strap comes later because it is made in its
    // final place.
    holster.Add(Extrude(butt, Along::X, 0.026f).Paint(Hardware::Rubber)).Move({0.224f, 0.85f, 0});
    return holster.Add(
        LegForm().Wrap(LevelHem(0.8f), LevelHem(0.826f), 0.006f, 0, {LimbSides, 1}).Paint(Hardware::Polymer));
}

// The occlusion is baked on a single leg, so the legs do not darken each other. The holster exists
// on one side, hence it joins after Paired and needs weights of its own.
Shape Legs(const Fabric& fabric, bool isEquipped) {
    const Form& form = LegForm();
    Shape leg = Draped(form, LimbSides, 0.92f).Paint(fabric.cloth).Add(Boot(fabric.trim));
    leg.Add(FlapPocket(form, {62, 0.6f}, {122, 0.76f}, 0.018f, fabric.cloth));
    if (isEquipped) {
        leg.Add(KneePad(fabric.trim));
        leg.Add(form.Wrap(LevelHem(0.46f), LevelHem(0.486f), 0.007f, 0, {LimbSides, 1}).Paint(Hardware::Polymer));
    }
    Shape legs = Paired(leg.BakeOcclusion({.reach = 0.1f}).Weigh(LegWeights));
    return isEquipped ? legs.Add(Holster(fabric.trim).Weigh(LegWeights)) : legs;
}

// The sleeve is weighted before the glove joins, because the glove brings its own weights.
// Occlusion comes after that, so sleeve and glove shade each other at the cuff.
Shape Arms(const Fabric& fabric, bool hasElbowPads, Shape (*glove)(const Trim&) = Glove) {
    const Form& form = ArmForm();
    Shape arm = Draped(form, LimbSides, 1.33f).Paint(fabric.cloth);
    arm.Add(form.Pad({48, 1.285f}, {132, 1.435f}, 0.005f).Paint(fabric.cloth.Shaded(0.86f)));
    if (hasElbowPads) {
        arm.Add(form.Pad({130, 1.09f}, {230, 1.21f}, 0.012f).Paint(fabric.trim.webbing));
    }
    return Paired(arm.Weigh(ArmWeights).Add(glove(fabric.trim)).BakeOcclusion({.reach = 0.06f, .strength = 0.4f}));
}

// `lift` is the distance from the torso. Suits with a skirt pass 0.014 instead of 0.009, as the
// belt has to lie over the skirt's upper edge at 1.03.
Shape Belt(const Fabric& fabric, float lift) {
    const Form& form = TorsoForm();
    const Fabric webbing{fabric.trim.webbing.Shaded(1.1f), fabric.trim};
    Shape belt = form.Band(BeltBottom, BeltTop, lift, TorsoSides).Paint(fabric.trim.webbing.Shaded(0.7f));
    belt.Add(form.Mount(Box({0.058f, 0.04f, 0.012f}).Paint(Hardware::Polymer), 0, 1.03f, lift));
    belt.Add(form.Mount(Pouch({0.11f, 0.125f, 0.055f}, webbing), -148, 0.995f, lift));
    return belt.Add(form.Mount(Pouch({0.09f, 0.105f, 0.05f}, webbing), 146, 1.005f, lift));
}

// `opening` lowers the front of the upper edge alone: 0.03 brings it from 1.535 down to 1.505,
// while sides and nape stay closed.
Shape Collar(Color color, float opening) {
    static const Form collar(
        {{1.47f, 0.094f, 0.094f, -0.106f}, {1.53f, 0.076f, 0.068f, -0.09f}, {1.58f, 0.07f, 0.06f, -0.082f}}, 2);
    const Hem top{{0, 1.535f - opening}, {30, 1.54f}, {90, 1.562f}, {180, 1.575f}};
    return collar.Wrap({{0, 1.47f}, {90, 1.51f}}, top, 0, 0.014f, {12, 1}).Paint(color);
}

Shape Placket(Color color, float bottom) {
    Path path;
    for (const float y : {1.11f, 1.22f, 1.35f, 1.44f, 1.48f}) {
        if (y >= bottom) {
            path.push_back(TorsoForm().At(0, y));
        }
    }
    return TorsoForm().Strap(path, 0.03f, 0.004f).Paint(color);
}

/// Cloth that hangs from the belt over the hips, down to `hem`.
Shape Skirt(Color cloth, float hem) {
    // Not static, unlike most forms here, because its lowest row depends on `hem`. The hem must
    // stay below 0.96 to keep the rows in rising order.
    const Form skirt(
        {{hem, 0.226f, 0.146f, -0.156f}, {0.96f, 0.208f, 0.132f, -0.144f}, {1.03f, 0.176f, 0.116f, -0.118f}}, 2.6f);
    return skirt.Wrap({{0, hem + 0.05f}, {40, hem + 0.03f}, {180, hem}}, LevelHem(1.03f), 0, 0.012f, {TorsoSides, 2})
        .Paint(cloth);
}

// The cap forms the hood above the face opening and the wrap closes it under the chin. In front
// the opening runs from 1.54 to 1.765. At 67.5 degrees the two overlap, and the wrap's offset of
// -0.002 keeps their surfaces apart. With 16 sides a corner falls on every 22.5 degrees, which
// matches the angles of the edges.
Shape Hood(const Fabric& fabric) {
    static const Form hood({{1.50f, 0.118f, 0.092f, -0.125f},
                            {1.58f, 0.104f, 0.112f, -0.120f},
                            {1.68f, 0.110f, 0.126f, -0.142f},
                            {1.76f, 0.098f, 0.134f, -0.138f},
                            {1.81f, 0.060f, 0.100f, -0.098f},
                            {1.83f, 0.010f, 0.020f, -0.030f}},
                           2.2f);
    const Hem edge{{0, 1.765f}, {22.5f, 1.755f}, {45, 1.70f}, {67.5f, 1.5f}, {180, 1.5f}};
    Shape shape = hood.Cap(edge, 0, 0.024f, {16, 6}).Paint(fabric.cloth);
    shape.Add(hood.Wrap(LevelHem(1.49f), {{0, 1.54f}, {22.5f, 1.555f}, {45, 1.61f}, {67.5f, 1.70f}, {90, 1.52f}},
                        -0.002f, 0.024f, {16, 1})
                  .Paint(fabric.cloth));
    return shape.Weigh(HeadWeights);
}

/// A cloth wound twice round the neck, with a corner hanging down the chest.
Shape Neckerchief(Color color) {
    const Form& torso = TorsoForm();
    const auto turn = [](float radius, float thickness, float y, float tilt) {
        return Torus(radius, thickness, 9, 4).Scale({1, 1.15f, 1.05f}).Rotate(Vec3(tilt, 0, 0)).Move({0, y, -0.008f});
    };
    Shape cloth = turn(0.096f, 0.03f, 1.522f, 20).Paint(color.Shaded(0.88f));
    // The upper turn is tighter and twisted by 12 degrees, so the two do not look like copies.
    // Roughen works on both.
    cloth.Add(turn(0.076f, 0.022f, 1.552f, 17).Rotate(Vec3(0, 12, 0)).Paint(color)).Roughen(0.005f, 0.04f);
    const Path fold = Section(EllipseOutline({0.095f, 0.036f}, 6), Along::Y, {0, 1.49f, 0.082f});
    // The second ring is a single point, so the cloth narrows to a tip, slightly off centre.
    cloth.Add(Loft({fold, {torso.Front({0.012f, 1.375f}, 0.018f)}}).Paint(color.Shaded(0.8f)));
    return cloth.Smooth(35);
}

/// The yoke that carries the belt, with a water bladder on the back. It is flat enough for a vest to cover it.
Shape Harness(const Fabric& fabric) {
    const Form& torso = TorsoForm();
    const Color webbing = fabric.trim.webbing;
    constexpr float Lift = 0.004f;
    Shape harness = ShoulderStraps({0.112f, 1.24f}, {0.07f, 1.38f}, 0.056f, Lift, webbing);
    // Starts 1 cm above the lower end of the shoulder strap and ends 1 cm below the belt's top, so
    // both joints are covered.
    const Path down{torso.Front({0.112f, 1.25f}, Lift), torso.Front({0.104f, 1.11f}, Lift),
                    torso.Front({0.1f, BeltTop - 0.01f}, Lift)};
    harness.Add(torso.Strap(down, 0.034f, 0.004f).Paint(webbing.Shaded(0.75f)).Mirror());
    harness.Add(torso.Mount(Pouch({0.085f, 0.115f, 0.016f}, {webbing, fabric.trim}), 24, 1.19f, Lift).Mirror());
    harness.Add(
        Box({0.046f, 0.03f, 0.014f}).Move(torso.Front({0.114f, 1.3f}, 0.008f)).Paint(Hardware::Rubber).Mirror());
    harness.Add(torso.Wrap(LevelHem(1.195f), LevelHem(1.225f), Lift, 0, {TorsoSides, 1}).Paint(webbing.Shaded(0.6f)));

    static const Form bladder({{1.11f, 0.07f, -0.09f, -0.135f},
                               {1.14f, 0.098f, -0.09f, -0.164f},
                               {1.36f, 0.112f, -0.1f, -0.174f},
                               {1.44f, 0.094f, -0.1f, -0.166f},
                               {1.475f, 0.05f, -0.09f, -0.13f}},
                              4);
    harness.Add(bladder.Skin(10).Smooth(30).Paint(webbing.Shaded(1.1f)));
    // The bands circle the whole bladder, and their front part, which faces the wearer's back, is
    // removed.
    for (const float y : {1.18f, 1.23f, 1.28f}) {
        harness.Add(bladder.Wrap(LevelHem(y), LevelHem(y + 0.018f), 0.002f, 0, {10, 1})
                        .RemoveFaces([](const Shape::Spot& spot) { return spot.position.z > -0.135f; })
                        .Paint(webbing.Shaded(0.68f)));
    }
    return harness.Add(Box({0.085f, 0.055f, 0.008f}).Move({0, 1.375f, -0.172f}).Paint(fabric.trim.jersey.Shaded(0.7f)));
}

Shape Trunk() {
    return TorsoForm().Skin(TorsoSides).Roughen(0.003f, 0.06f).Smooth(24);
}

// Shades and weights the torso as a whole, so whatever moves with it has to be added before. Later
// additions need weights of their own and get no occlusion from here.
Shape Finished(Shape torso) {
    return torso.BakeOcclusion({.reach = 0.12f}).Weigh(TorsoWeights);
}

// The belt and its front pouches lie 9 mm out and the harness 4 mm, so the belt passes over the
// ends of the straps.
Shape FatigueTorso(const Fabric& fabric) {
    const Form& form = TorsoForm();
    Shape torso = Trunk().Paint(fabric.cloth);
    torso.Add(Placket(fabric.cloth.Shaded(0.7f), BeltTop)).Add(Harness(fabric));
    torso.Add(Neckerchief(fabric.trim.webbing.Shaded(1.15f)));
    const Fabric canvas{fabric.trim.webbing.Shaded(1.1f), fabric.trim};
    torso.Add(form.Mount(Pouch({0.075f, 0.125f, 0.04f}, canvas), 42, 1.035f, 0.009f).Mirror());
    return Finished(torso.Add(Belt(fabric, 0.009f)));
}

// The jersey shows between belt and shoulders. Above 1.44 and below the belt the trunk has the
// suit's cloth, like the sleeves.
Shape CombatShirtTorso(const Fabric& fabric) {
    Shape torso = Trunk().PaintFaces([&](const Shape::Spot& spot) {
        return spot.position.y > BeltTop && spot.position.y < 1.44f ? fabric.trim.jersey : fabric.cloth;
    });
    torso.Add(Placket(fabric.trim.webbing.Shaded(0.7f), 1.3f)).Add(Collar(fabric.cloth, 0));
    return Finished(torso.Add(Belt(fabric, 0.009f)));
}

Shape SmockTorso(const Fabric& fabric) {
    const Form& form = TorsoForm();
    Shape torso = Trunk().Paint(fabric.cloth).Add(Skirt(fabric.cloth, 0.87f));
    torso.Add(FlapPocket(form, {10, 1.23f}, {44, 1.385f}, 0.016f, fabric.cloth).Mirror());
    torso.Add(Placket(fabric.cloth.Shaded(0.8f), BeltTop)).Add(Belt(fabric, 0.014f));
    // The hood is added after Finished, since it turns with the head and must not get the torso's
    // weights.
    return Finished(torso).Add(Hood(fabric));
}

// The jersey's colour serves as the shirt, including skirt and collar, and the cloth is left for
// the trousers.
Shape TunicTorso(const Fabric& fabric) {
    const Color shirt = fabric.trim.jersey;
    Shape torso =
        Trunk().PaintFaces([&](const Shape::Spot& spot) { return spot.position.y > BeltTop ? shirt : fabric.cloth; });
    torso.Add(Skirt(shirt, 0.88f));
    torso.Add(Placket(shirt.Shaded(0.75f), 1.2f)).Add(Collar(shirt, 0.03f));
    return Finished(torso.Add(Belt(fabric, 0.014f)));
}

// A tunic's sleeves must match its shirt, which uses the jersey's colour. The trim stays as it is,
// so the gloves do not change.
Fabric SleevesOf(std::string_view shape, const Fabric& fabric) {
    return shape == "tunic" ? Fabric{fabric.trim.jersey, fabric.trim} : fabric;
}

}  // namespace

// Makes the same choices of sleeve colour and elbow pads as SuitShape, so a suit looks alike from
// inside and outside. An unknown shape is not reported here and gives plain sleeves.
Shape FirstPersonArms(std::string_view shape, const Fabric& fabric) {
    return Arms(SleevesOf(shape, fabric), shape == "combatShirt", SewnGlove);
}

// The first entry is the fallback for an unknown name, which then also gets the plain arms and
// equipped legs of fatigues. New cuts belong behind it.
Suit SuitShape(std::string_view shape, const Fabric& fabric) {
    static constexpr std::array<Cut, 4> Torsos{{{"fatigues", FatigueTorso},
                                                {"combatShirt", CombatShirtTorso},
                                                {"hoodedSmock", SmockTorso},
                                                {"tunic", TunicTorso}}};
    return {MakeCut(Torsos, shape, fabric), Arms(SleevesOf(shape, fabric), shape == "combatShirt"),
            Legs(fabric, shape != "tunic")};
}

}  // namespace Content
