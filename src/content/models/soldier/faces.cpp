/*
 * Builds soldiers' heads from a table of features, in metres and with the face toward +z.
 * FaceShape picks a row, joins skull, nose, ears and neck, bakes their shading, then lays eyes,
 * mouth and hair over them, widens the jaw and adds the bone weights. Parts such as the eyes, lips
 * and hair are placed through HeadForm(), so they follow its surface; paired parts are made on the
 * +x side and mirrored. MaskedFaces takes a finished face and returns two copies whose covered
 * areas are drawn in.
 */
#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/soldier/wardrobe.h"

namespace Content {
namespace {

// A corner every 22.5 degrees. The hems below have their points at multiples of that, so each
// point falls on a corner of the mesh.
constexpr int HeadSides = 16;
constexpr float EyeHeight = 1.682f;
constexpr float MouthHeight = 1.612f;

enum class Hair { Shaved, Cropped, Swept };
enum class Beard { None, Stubble, Moustache, Goatee, Full };

struct Features {
    Color skin;
    Color hair;
    Color iris;
    Hair hairCut;
    Beard beard;
    float jawWidth;   ///< factor on the width of the head form
    float noseWidth;  ///< 1 is usual
    float frown;      ///< how far the brows' inner ends are lowered (m)
};

// The values are given by position, in the order of Features. A row short of FaceCount would be
// filled with zeros, and a jawWidth of 0 flattens the lower face.
constexpr std::array<Features, FaceCount> Faces{{
    {Plain(0xAD7F60), Plain(0x35281F), Plain(0x2F434C), Hair::Swept, Beard::Stubble, 1.07f, 1, 0.006f},
    {Plain(0x9F7152), Plain(0x2B2420), Plain(0x3B2A1C), Hair::Cropped, Beard::Full, 1, 1.05f, 0.005f},
    {Plain(0x684733), Plain(0x1F1B1A), Plain(0x2A1D15), Hair::Shaved, Beard::Goatee, 1.04f, 1.3f, 0.003f},
    {Plain(0xBA8F6A), Plain(0x1E1D20), Plain(0x2E2118), Hair::Swept, Beard::None, 0.95f, 0.95f, 0.005f},
    {Plain(0xBC8B72), Plain(0x6F6B66), Plain(0x557A8F), Hair::Cropped, Beard::Moustache, 1.05f, 1.1f, 0.002f},
}};

Shape Neck(const Features& features) {
    static const Form neck(
        {{1.47f, 0.064f, 0.074f, -0.07f}, {1.55f, 0.056f, 0.048f, -0.066f}, {1.64f, 0.06f, 0.05f, -0.074f}}, 2);
    // Skin closes both ends with level faces. They are removed here by their upright normals,
    // which the steep sides do not have.
    return neck.Skin(8)
        .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.9f; })
        .Paint(features.skin);
}

Shape Skull(const Features& features) {
    // The scalp is lowered, so that its corners do not show through the hair, whose facets are coarser.
    const auto sinkScalp = [](Vec3 at) {
        const bool isScalp =
            (at.y > 1.76f && at.z < 0.06f) || (at.y > 1.72f && at.z < 0.04f) || (at.y > 1.65f && at.z < -0.07f);
        // With a negative lift, Confine pushes points on the surface 7 mm inward and leaves deeper
        // ones alone.
        return isScalp ? HeadForm().Confine(at, -0.007f) : at;
    };
    return HeadForm().Skin(HeadSides).Deform(sinkScalp).Smooth(70).PaintCorners([&](const Shape::Spot& spot) {
        // Folding x to the positive side lets one set of spots colour both halves alike.
        const Vec3 at(std::abs(spot.position.x), spot.position.y, spot.position.z);
        // The scale makes the socket wider than tall: its shade ends about 51 mm to the side
        // (0.036 / 0.7) but 21 mm up or down (0.036 / 1.7).
        const float socket =
            SmoothStep(0.036f, 0.012f, glm::length((at - Vec3(0.03f, 1.685f, 0.085f)) * Vec3(0.7f, 1.7f, 1)));
        const float cheek = SmoothStep(0.04f, 0, glm::distance(at, {0.052f, 1.652f, 0.072f}));
        const float jaw = SmoothStep(1.655f, 1.625f, at.y) * SmoothStep(-0.02f, 0.01f, at.z);
        const Color flushed = Lerp(features.skin, features.skin * Color{1, 0.88f, 0.85f}, cheek);
        // Stubble exists only as this tint, since FacialHair adds no shape for it. Modelled beards
        // get the same tint on the skin below them.
        const float stubble = features.beard == Beard::None ? 0.06f : 0.42f;
        return Lerp(flushed.Shaded(1 - 0.2f * socket), features.hair, jaw * stubble);
    });
}

Shape Nose(const Features& features) {
    const auto across = [&](float y, float halfWidth, float ridge) {
        const float side = halfWidth * features.noseWidth;
        // The foot of the nose starts 3 mm inside the head at its scaled width, so a wide nose
        // still meets the curving cheek without a gap.
        const float base = HeadForm().Front({side, y}).z - 0.003f;
        return Path{{-side, y, base}, {-side * 0.38f, y, ridge}, {side * 0.38f, y, ridge}, {side, y, base}};
    };
    return Loft({across(1.634f, 0.012f, 0.104f), across(1.642f, 0.019f, 0.12f), across(1.656f, 0.015f, 0.116f),
                 across(1.686f, 0.01f, 0.099f), across(1.702f, 0.014f, 0.099f)})
        .Smooth(45)
        .Paint(features.skin * Color{1, 0.96f, 0.95f});
}

/// The right eye with its lid and brow.
Shape Eye(const Features& features) {
    const Form& head = HeadForm();
    const Vec2 center(0.033f, EyeHeight);
    const Outline white{{-0.014f, -0.001f}, {-0.006f, -0.0045f}, {0.007f, -0.0045f},
                        {0.015f, 0},        {0.007f, 0.004f},    {-0.007f, 0.004f}};
    const Outline lid{{-0.016f, -0.001f}, {-0.007f, 0.003f}, {0.007f, 0.0034f},
                      {0.017f, -0.0005f}, {0.008f, 0.006f},  {-0.008f, 0.0056f}};
    // Each layer lies a little higher than the one before, from 1.2 mm for the white to 3 mm for
    // the lid. Equal lifts would make the layers flicker, and the lid must cover the top of the
    // iris.
    Shape eye = head.Print(Placed(white, center), 0.0012f).Paint(Plain(0xA89F96));
    eye.Add(head.Print(Placed(EllipseOutline({0.0058f, 0.005f}, 6), center), 0.002f).Paint(features.iris));
    eye.Add(head.Print(Placed(RectangleOutline(Vec2(0.004f)), center), 0.0025f).Paint(Plain(0x111111)));
    eye.Add(head.Print(Placed(lid, center), 0.003f).Paint(features.skin.Shaded(0.35f)));
    // Only the inner end moves with the frown: 0.006 lowers it from 1.7 to 1.694, while the rest
    // of the brow stays.
    const Path brow{head.Front({0.012f, 1.7f - features.frown}, 0.001f), head.Front({0.04f, 1.702f}, 0.001f),
                    head.Front({0.058f, 1.697f})};
    return eye.Add(TaperedTube(brow, 0.0062f, 0.0036f, 4).Paint(features.hair));
}

Shape Ear(const Features& features) {
    const Outline rim{{0.012f, 0.016f},  {-0.004f, 0.027f}, {-0.016f, 0.016f},
                      {-0.01f, -0.012f}, {0.004f, -0.026f}, {0.012f, -0.016f}};
    // The loft runs from a smaller section inside the head out to the rim, then back to a point 6
    // mm further in, which hollows the ear. It is turned while still around the origin, before it
    // moves to its place.
    return Loft({Section(Placed(rim, {0.003f, 0}, Vec2(0.7f)), Along::X, {-0.012f, 0, 0}),
                 Section(rim, Along::X, {0.004f, 0, 0}),
                 {{-0.002f, 0, 0}}})
        .Rotate(Vec3(0, -22, 0))
        .Move({0.084f, 1.668f, -0.01f})
        .Paint(features.skin * Color{1, 0.92f, 0.9f});
}

Shape Mouth(const Features& features, float lift) {
    const Form& head = HeadForm();
    const Color lips = features.skin * Color{0.86f, 0.75f, 0.76f};
    const auto half = [&](const Outline& outline, float extraLift, Color color) {
        return head.Print(Placed(outline, {0, MouthHeight}), lift + extraLift).Paint(color);
    };
    // The outlines begin and end at x = 0, so the mirrored half joins without a gap. The dark line
    // between the lips lies 0.8 mm above them.
    Shape mouth = half({{0, -0.008f}, {0.014f, -0.007f}, {0.025f, -0.001f}, {0.007f, 0.005f}, {0, 0.004f}}, 0, lips);
    mouth.Add(half({{0, -0.001f}, {0.027f, -0.0014f}, {0.012f, 0.0008f}, {0, 0.0008f}}, 0.0008f, lips.Shaded(0.45f)));
    return mouth.Mirror();
}

Shape HairCut(const Features& features) {
    const Hem hairline{{0, 1.752f},  {22.5f, 1.755f}, {45, 1.756f},  {67.5f, 1.70f},
                       {90, 1.695f}, {112.5f, 1.68f}, {135, 1.635f}, {180, 1.618f}};
    const bool isShaved = features.hairCut == Hair::Shaved;
    const float lift = isShaved ? 0.004f : 0.006f;
    // The thickness exceeds the lift by 2 mm, so the hairline's edge ends below the skin instead
    // of floating above it.
    Shape hair = HeadForm().Cap(hairline, lift, lift + 0.002f, {HeadSides, 4});
    if (features.hairCut == Hair::Swept) {
        hair.Deform([](Vec3 at) {
            // Only hair above 1.75 is swept, fully from 1.785 up. The forward push also needs a
            // positive z, so the back of the head is not drawn forward.
            const float top = SmoothStep(1.75f, 1.785f, at.y);
            return at + top * Vec3(0.002f, 0.005f, 0.009f * SmoothStep(0, 0.06f, at.z));
        });
    }
    if (!isShaved) {
        hair.Roughen(0.002f, 0.02f).Flat();
    }
    // Clipped short at the sides, where the skin shows through.
    hair.PaintCorners([&](const Shape::Spot& spot) {
        // Unshaved hair shows no skin above 1.74 and 30% below 1.66; at 1.70 it is 15%.
        return Lerp(features.hair, features.skin, isShaved ? 0.18f : 0.3f * SmoothStep(1.74f, 1.66f, spot.position.y));
    });
    return isShaved ? hair : hair.Speckle(0.08f);
}

Shape FacialHair(const Features& features) {
    const Form& head = HeadForm();
    Shape hair;
    if (features.beard == Beard::None || features.beard == Beard::Stubble) {
        return hair;
    }
    const Path moustache{head.Front({0, 1.626f}, 0.001f), head.Front({0.02f, 1.623f}, 0.001f),
                         head.Front({0.031f, 1.606f}, 0.002f)};
    hair.Add(TaperedTube(moustache, 0.008f, 0.005f, 4).Mirror());
    if (features.beard == Beard::Goatee) {
        // Wrap runs all the way round the head, so the faces behind the chin are cut away
        // afterwards. The edges end 1 mm inside the skin (0.005 - 0.006).
        hair.Add(head.Wrap(LevelHem(1.56f), {{0, 1.598f}, {22.5f, 1.606f}, {45, 1.57f}}, 0.005f, 0.006f, {HeadSides, 3})
                     .RemoveFaces([](const Shape::Spot& spot) { return spot.position.z < 0.07f; }));
    }
    if (features.beard == Beard::Full) {
        const Hem bottom{{0, 1.56f}, {45, 1.562f}, {67.5f, 1.58f}, {90, 1.61f}};
        const Hem top{{0, 1.599f}, {22.5f, 1.604f}, {45, 1.632f}, {67.5f, 1.66f}, {90, 1.662f}};
        hair.Add(head.Wrap(bottom, top, 0.007f, 0.008f, {HeadSides, 3}).RemoveFaces([](const Shape::Spot& spot) {
            // Above 1.6 the beard is kept further back, toward the ears, than below the jaw.
            return spot.position.z < (spot.position.y < 1.6f ? 0.028f : 0.01f);
        }));
    }
    return hair.Flat().Paint(features.hair).Speckle(0.08f);
}

}  // namespace

Shape FaceShape(int face) {
    // Throws std::out_of_range for an index outside the table.
    const Features& features = Faces.at(face);
    Shape head = Skull(features).Add(Nose(features)).Add(Ear(features).Mirror()).Add(Neck(features));
    // Baked before the thin layers are added, so that these neither receive this shading nor cast
    // it on the skin right below them.
    head.BakeOcclusion({.reach = 0.05f, .strength = 0.4f});
    head.Add(Eye(features).Mirror()).Add(Mouth(features, 0.0012f)).Add(HairCut(features)).Add(FacialHair(features));
    // Runs after all parts are joined, so that beard, mouth and neck widen together with the
    // skull. The factor is full below 1.61 and gone above 1.67: with 1.07, a point at x = 0.05 low
    // on the jaw moves to 0.0535.
    head.Deform([&](Vec3 at) { return at * Vec3(Lerp(1, features.jawWidth, SmoothStep(1.67f, 1.61f, at.y)), 1, 1); });
    return head.Weigh(HeadWeights);
}

std::array<Shape, 2> MaskedFaces(const Shape& face) {
    constexpr float Chin = 1.545f;
    constexpr float BelowEyes = 1.668f;
    constexpr float AboveBrows = 1.712f;
    // Works on a copy, so `face` stays as it is. Covered points that stand out, such as nose,
    // beard or a widened jaw, are drawn to 1 mm below the plain head form; deeper points stay.
    const auto drawnIn = [&](const auto& isCovered) {
        return Shape(face).Deform([&](Vec3 at) {
            // The second condition catches the neck's middle ring, which lies at 1.55, above Chin,
            // but reaches forward only to 0.048.
            const bool isNeck = at.y < Chin || (at.y < 1.552f && at.z < 0.05f);
            return !isNeck && isCovered(at) ? HeadForm().Confine(at, -0.001f) : at;
        });
    };
    // The first copy leaves bare just a strip across the eyes and brows at the front; the second
    // leaves everything from the eyes up.
    return {drawnIn([&](Vec3 at) { return at.y < BelowEyes || at.y > AboveBrows || at.z < 0.05f; }),
            drawnIn([&](Vec3 at) { return at.y < BelowEyes; })};
}

}  // namespace Content
