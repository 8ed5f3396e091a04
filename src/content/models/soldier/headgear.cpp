/*
 * Makes the meshes for what a soldier wears on the head or face, chosen by name. HelmetShape and
 * ExtraShape hand the name and a table of builder functions to MakeCut. A builder joins painted
 * parts that are already placed at head height, with y near 1.7, +z to the front and +x to the
 * right. Hard helmets start from Shell over ShellForm, while soft gear lies on HeadForm or on a
 * form of its own. Rigid gear ends up bound to the head bone; cloth that reaches down the neck is
 * weighed with HeadWeights instead, so that it can bend.
 */
#include "content/models/soldier/anatomy.h"
#include "content/models/soldier/wardrobe.h"

namespace Content {
namespace {

// One side spans 360 / 16 = 22.5 degrees, and hem bearings such as 67.5 and 112.5 are multiples of
// that.
constexpr int Sides = 16;

// The outer surface of the hard helmets, built on the first call and shared by reference
// afterwards. The top level shrinks to a half width of 0.010, so the dome is almost closed there.
const Form& ShellForm() {
    static const Form shell({{1.630f, 0.112f, 0.125f, -0.138f},
                             {1.700f, 0.107f, 0.126f, -0.130f},
                             {1.750f, 0.102f, 0.118f, -0.124f},
                             {1.790f, 0.085f, 0.098f, -0.104f},
                             {1.818f, 0.054f, 0.060f, -0.068f},
                             {1.830f, 0.010f, 0.008f, -0.016f}},
                            2.25f);
    return shell;
}

// The last step for rigid gear. It takes the finished piece, because parts added later would get
// neither the baked shading nor the bone from this call.
Shape OnHead(Shape gear) {
    return gear.BakeOcclusion({.reach = 0.05f, .strength = 0.45f}).Bind(Index(Bone::Head));
}

// Adds 0 to the bearings and `height` to the y values, so the result runs parallel to the hem:
// {180, 1.7} raised by 0.018 becomes {180, 1.718}. Pairs of such hems make bands of even width.
Hem Raised(Hem hem, float height) {
    return Placed(std::move(hem), {0, height});
}

/// A hard shell with a rubber rim and a chin strap.
Shape Shell(const Hem& rim, const Fabric& fabric) {
    const Form& head = HeadForm();
    // With no lift the shell lies right on the form. Faces that look more than 30 degrees below
    // the horizontal (normal.y under -0.5) belong to the edge that Cap turns in, so they become
    // the rubber rim.
    Shape shell = ShellForm().Cap(rim, 0, 0.028f, {Sides, 4}).PaintFaces([&](const Shape::Spot& spot) {
        return spot.normal.y < -0.5f ? Hardware::Rubber : fabric.cloth;
    });
    // A thin strip from 2 mm below the rim to 7 mm above it, lifted 2 mm so that it does not
    // coincide with the shell.
    shell.Add(ShellForm()
                  .Wrap(Raised(rim, -0.002f), Raised(rim, 0.007f), 0.002f, 0, {Sides, 1})
                  .Paint(fabric.trim.webbing.Shaded(0.7f)));
    // The strap follows the head, not the shell, since it runs down the cheek and under the chin.
    // It covers the right half and ends at bearing 0, where its mirrored copy meets it.
    const Path strap{head.At(76, 1.72f, 0.01f), head.At(78, 1.655f, 0.005f), head.At(74, 1.603f, 0.007f),
                     head.At(52, 1.572f, 0.007f), head.At(0, 1.564f, 0.007f)};
    return shell.Add(head.Strap(strap, 0.014f, 0.002f).Paint(fabric.trim.webbing.Shaded(0.8f)).Mirror());
}

Shape MountingPlate() {
    return ShellForm().Mount(Box({0.042f, 0.046f, 0.014f}, 0.005f).Paint(Hardware::Polymer), 0, 1.762f, 0.002f);
}

// Half a rim is enough, as a hem is alike on both sides. The largest step is the 4 cm drop from
// bearing 67.5 to 90, which clears the face and then covers the ear.
const Hem& FullRim() {
    static const Hem rim{{0, 1.718f}, {45, 1.714f}, {67.5f, 1.7f}, {90, 1.66f}, {180, 1.648f}};
    return rim;
}

Shape CombatHelmet(const Fabric& fabric) {
    const Hem band{{0, 1.738f}, {180, 1.7f}};
    Shape helmet = Shell(FullRim(), fabric).Add(MountingPlate());
    helmet.Add(ShellForm().Wrap(band, Raised(band, 0.018f), 0.004f, 0, {Sides, 1}).Paint(fabric.trim.webbing));
    // Mirroring turns bearings 160 to 172 into a second mark at -160 to -172, so there is one on
    // either side of the middle of the back.
    return OnHead(helmet.Add(ShellForm().Pad({160, 1.703f}, {172, 1.717f}, 0.006f, 1).Paint(Plain(0xC9D3A5)).Mirror()));
}

/// Over the right ear.
Shape EarCup(Color color) {
    // Stands at x = 0.094 on the right. The callers put it into a side part that they mirror,
    // which gives the left cup.
    return Extrude(OvalOutline({0.031f, 0.04f}, 8, 0.3f), Along::X, 0.036f, 0.008f)
        .Move({0.094f, 1.672f, -0.006f})
        .Paint(color);
}

// The boom starts beside the left ear (x = -0.1) and ends in front of the mouth. Add it outside
// mirrored parts, or there would be a second boom on the right.
Shape Microphone() {
    const Path boom{{-0.1f, 1.655f, 0.02f}, {-0.078f, 1.622f, 0.085f}, {-0.03f, 1.612f, 0.118f}};
    return TaperedTube(boom, 0.003f, 0.005f, 4).Paint(Hardware::Rubber);
}

// Returns the helmet before OnHead, so that NightVisionHelmet can add its goggles and have them
// shaded and bound together with the rest.
Shape HighCutShell(const Fabric& fabric) {
    const Form& form = ShellForm();
    // At bearing 90 this rim is at 1.722, about 6 cm above that of FullRim, which leaves room for
    // the ear cup.
    Shape helmet =
        Shell({{0, 1.722f}, {67.5f, 1.718f}, {90, 1.722f}, {112.5f, 1.712f}, {135, 1.672f}, {180, 1.662f}}, fabric);
    Shape side = form.Pad({55, 1.724f}, {122, 1.748f}, 0.008f).Paint(Hardware::Polymer);
    side.Add(form.Pad({66, 1.758f}, {108, 1.788f}, 0.004f).Paint(fabric.trim.webbing));
    helmet.Add(side.Add(EarCup(fabric.trim.webbing)).Mirror()).Add(MountingPlate()).Add(Microphone());
    // Bearings may run past 180: 156 to 204 is one pad across the back. Writing 204 as -156 would
    // send it round the front instead.
    return helmet.Add(form.Pad({156, 1.69f}, {204, 1.752f}, 0.024f).Paint(fabric.trim.webbing));
}

Shape HighCutHelmet(const Fabric& fabric) {
    return OnHead(HighCutShell(fabric));
}

// The tube is modelled for the right eye and mirrored. It rises 6 cm on its way forward, so it is
// tipped up and away from the eye.
Shape NightVisionHelmet(const Fabric& fabric) {
    Shape tube = Cone({0.034f, 1.775f, 0.135f}, {0.036f, 1.835f, 0.205f}, 0.017f, 0.022f).Paint(Hardware::Polymer);
    tube.Add(Rod({0.036f, 1.834f, 0.204f}, {0.036f, 1.837f, 0.2075f}, 0.017f).Paint(Plain(0x58C98A)));
    // The bridge lies on the centre line, so it is added after Mirror; before it, the beam would
    // be doubled.
    Shape goggles =
        tube.Mirror().Add(Beam({0, 1.765f, 0.115f}, {0, 1.815f, 0.165f}, {0.04f, 0.026f}).Paint(Hardware::Rubber));
    return OnHead(HighCutShell(fabric).Add(goggles));
}

Shape VisorHelmet(const Fabric& fabric) {
    const Form& form = ShellForm();
    Shape helmet = Shell({{0, 1.718f}, {45, 1.714f}, {67.5f, 1.63f}, {180, 1.625f}}, fabric);
    // Six columns of 26 degrees let the wide pad follow the curve. The colour goes by height:
    // plain lens up to y = 1.66, an even mix at 1.70, and nearly the full blue at the pad's top of
    // 1.732. Painting corners rather than faces makes the change gradual.
    helmet.Add(form.Pad({-78, 1.648f}, {78, 1.732f}, 0.012f, 6).Smooth(30).PaintCorners([](const Shape::Spot& spot) {
        return Lerp(Hardware::Lens, Plain(0x4E7896), SmoothStep(1.66f, 1.74f, spot.position.y));
    }));
    // At 17 mm this strip stands 5 mm proud of the 12 mm visor where the two overlap.
    helmet.Add(form.Pad({-84, 1.722f}, {84, 1.744f}, 0.017f, 6).Paint(Hardware::Rubber));
    // The guard needs its own form, as ShellForm has no level below 1.63. Both pads lie on it, and
    // the 17 mm one stands 9 mm out of the 8 mm one.
    static const Form jaw(
        {{1.548f, 0.07f, 0.108f, -0.06f}, {1.6f, 0.1f, 0.136f, -0.1f}, {1.655f, 0.112f, 0.136f, -0.13f}}, 2);
    helmet.Add(jaw.Pad({-100, 1.548f}, {100, 1.658f}, 0.008f, 6).Paint(fabric.cloth));
    helmet.Add(jaw.Pad({-16, 1.575f}, {16, 1.63f}, 0.017f).Paint(Hardware::Rubber));
    return OnHead(
        helmet.Add(Rod({0.105f, 1.712f, 0.005f}, {0.128f, 1.712f, 0.005f}, 0.02f).Paint(Hardware::Polymer).Mirror()));
}

Shape Boonie(const Fabric& fabric) {
    const Vec3 oval(1, 1, 1.2f);
    // The profile is (radius, y). It goes out along the underside of the brim, back over its top
    // and up the crown, and closes at radius 0.
    Shape hat = Lathe({{0.08f, 0},
                       {0.15f, -0.026f},
                       {0.152f, -0.02f},
                       {0.096f, 0.008f},
                       {0.088f, 0.078f},
                       {0.076f, 0.09f},
                       {0, 0.094f}},
                      14)
                    .Paint(fabric.cloth);
    hat.Add(Lathe({{0.099f, 0.008f}, {0.096f, 0.032f}}, 14).Paint(fabric.trim.webbing));
    // The brim is bent up at the sides.
    hat.Deform([](Vec3 at) { return at + Vec3(0, 0.024f * SmoothStep(0.1f, 0.15f, std::abs(at.x)), 0); });
    return OnHead(hat.Scale(oval).Roughen(0.004f, 0.05f).Rotate(Vec3(-5, 0, 0)).Move({0, 1.728f, -0.003f}));
}

/// A peaked cap under a radio headset.
Shape FieldCap(const Fabric& fabric) {
    static const Form crown({{1.67f, 0.09f, 0.108f, -0.113f},
                             {1.74f, 0.09f, 0.111f, -0.113f},
                             {1.785f, 0.078f, 0.1f, -0.094f},
                             {1.81f, 0.05f, 0.066f, -0.06f},
                             {1.818f, 0.008f, 0.008f, -0.012f}},
                            2.35f);
    const Color canvas = fabric.cloth.Shaded(0.92f);
    Shape cap = crown.Cap({{0, 1.726f}, {60, 1.722f}, {120, 1.7f}, {180, 1.682f}}, 0, 0.014f, {12, 3}).Paint(canvas);
    Path root;
    Path edge;
    // Bearings run from left to right, and `ahead` shrinks toward the temples: about 0.90 at 18
    // degrees, 0.56 at 40 and 0.10 at 60. The peak thus reaches some 74 mm forward near the middle
    // and 9 mm at its ends. The root lies 6 mm inside the crown, so no gap shows.
    for (const float bearing : {-60.0f, -40.0f, -18.0f, 18.0f, 40.0f, 60.0f}) {
        const float ahead = std::cos(Radians(1.4f * bearing));
        root.push_back(crown.At(bearing, 1.74f, -0.006f));
        edge.push_back(root.back() + Vec3(0.04f * root.back().x, -0.012f - 0.014f * ahead, 0.082f * ahead));
    }
    const Shape peak = Sheet({edge, root}).Paint(fabric.trim.webbing);
    // A copy of the same sheet, facing down, makes the underside. It hangs 12 mm lower up to z =
    // 0.09, 6 mm lower at 0.14 and not at all from 0.19 on, so the peak gets thinner toward its
    // front edge.
    cap.Add(peak).Add(Shape(peak).TurnInsideOut().Paint(fabric.trim.jersey).Deform([](Vec3 at) {
        return at - Vec3(0, 0.012f * SmoothStep(0.19f, 0.09f, at.z), 0);
    }));
    cap.Add(crown.Pad({-20, 1.744f}, {20, 1.78f}, 0.003f).Paint(fabric.trim.webbing));
    cap.Add(crown.Pad({155, 1.683f}, {205, 1.703f}, 0.003f).Paint(fabric.trim.webbing));

    // Half a headband, from the ear cup over the crown to x = 0, where the mirrored half meets it.
    const Path band{crown.At(90, 1.7f, 0.012f),
                    crown.At(90, 1.75f, 0.005f),
                    crown.At(90, 1.787f, 0.004f),
                    crown.At(90, 1.81f, 0.004f),
                    {0, 1.823f, -0.002f}};
    Shape side = Sweep(RectangleOutline({0.008f, 0.028f}), band, Axis::Forward, Ends::Open).Paint(Hardware::Rubber);
    cap.Add(side.Add(EarCup(fabric.trim.webbing)).Mirror());
    return OnHead(cap.Add(Microphone()));
}

Shape Bandana(const Fabric& fabric) {
    const Hem edge{{0, 1.72f}, {90, 1.7f}, {180, 1.66f}};
    // The lift equals the thickness, so the turned-in edge reaches back to the head and leaves no
    // gap under the cloth.
    Shape bandana = HeadForm().Cap(edge, 0.019f, 0.019f, {12, 5}).Smooth(20).Paint(fabric.cloth);
    bandana.Add(FacetedBall(Vec3(0.026f), 0).Move({0, 1.675f, -0.122f}).Paint(fabric.cloth.Shaded(0.85f)));
    const Path tail{{0.005f, 1.675f, -0.125f}, {0.035f, 1.63f, -0.14f}, {0.05f, 1.56f, -0.135f}};
    return OnHead(
        bandana.Add(Sweep(EllipseOutline({0.028f, 0.007f}, 4), tail, {0, 0, -1}).Paint(fabric.cloth).Mirror()));
}

Shape Beret(const Fabric& fabric) {
    // The tilt about z and the shift of 14 mm to the right make the crown sit off centre. The band
    // below goes up to 1.775, into the crown, which hides its upper edge.
    Shape beret = Ellipsoid({0.112f, 0.042f, 0.118f}, 12, 4)
                      .Rotate(Vec3(-6, 0, -13))
                      .Move({0.014f, 1.785f, -0.002f})
                      .Paint(fabric.cloth);
    beret.Add(HeadForm()
                  .Wrap({{0, 1.732f}, {180, 1.71f}}, LevelHem(1.775f), 0.012f, 0.012f, {12, 2})
                  .Paint(fabric.cloth.Shaded(0.7f)));
    return OnHead(beret);
}

Shape WatchCap(const Fabric& fabric) {
    const Hem edge{{0, 1.718f}, {90, 1.69f}, {180, 1.655f}};
    Shape cap = HeadForm().Cap(edge, 0.022f, 0.022f, {12, 5}).Paint(fabric.cloth);
    // The fold's outer face is 27 mm out and it is 8 mm thick, so its inside lies at 19 mm, within
    // the cap's 22 mm, and the two leave no gap.
    return OnHead(cap.Add(
        HeadForm().Wrap(edge, Raised(edge, 0.036f), 0.027f, 0.008f, {12, 1}).Paint(fabric.cloth.Shaded(0.82f))));
}

/// Dark glass that catches the sky toward its top.
Color GlassAt(Vec3 position, Color tint) {
    // Up to y = 1.665 the glass has 0.3 of the tint, at 1.685 it is halfway, and from 1.705 on it
    // has the full tint.
    return Lerp(tint.Shaded(0.3f), tint, SmoothStep(1.665f, 1.705f, position.y));
}

Shape Sunglasses(const Fabric& fabric) {
    const Path rim{{0, 1.696f, 0.109f},
                   {0.04f, 1.697f, 0.104f},
                   {0.07f, 1.695f, 0.08f},
                   {0.086f, 1.693f, 0.04f},
                   {0.087f, 1.69f, -0.02f}};
    const Path lowerEdge{
        {0.004f, 1.686f, 0.108f}, {0.018f, 1.667f, 0.105f}, {0.046f, 1.663f, 0.097f}, {0.069f, 1.675f, 0.079f}};
    // Shares rim[0] and rim[2] with the frame, so that the lens stays attached if the rim is moved
    // there. Both lens edges have four points.
    const Path upperEdge{rim[0], {0.018f, 1.696f, 0.107f}, {0.044f, 1.696f, 0.101f}, rim[2]};
    Shape half = Sheet({lowerEdge, upperEdge}).Smooth().PaintCorners([](const Shape::Spot& spot) {
        return GlassAt(spot.position, Plain(0x3F5A70));
    });
    return half.Add(Tube(rim, 0.0048f, 4).Paint(fabric.cloth)).Mirror().Bind(Index(Bone::Head));
}

Shape Goggles(const Fabric& fabric) {
    static const Form fit({{1.65f, 0.083f, 0.102f, -0.098f}, {1.72f, 0.084f, 0.102f, -0.108f}}, 2.35f);
    Shape goggles = fit.Pad({-70, 1.655f}, {70, 1.716f}, 0.014f, 6).Paint(fabric.cloth);
    // The lens is narrower than the frame and 4 mm thicker, so it stands out of it with the
    // frame's border showing round it.
    goggles.Add(fit.Pad({-58, 1.663f}, {58, 1.709f}, 0.018f, 6).Smooth(30).PaintCorners([](const Shape::Spot& spot) {
        return GlassAt(spot.position, Plain(0xD98A36));
    }));
    goggles.Add(fit.Wrap(LevelHem(1.674f), LevelHem(1.7f), 0.004f, 0, {Sides, 1}).Paint(fabric.trim.webbing));
    return goggles.Bind(Index(Bone::Head));
}

/// Cloth over the neck, jaw and nose, up to just below the eyes.
Shape LowerMask(const Hem& top, float looseness) {
    // `looseness` widens just the three lowest levels, so the fit from 1.605 up stays the same.
    // With the scarf's 0.014 the lowest level gets a half width of 0.084 and a front of 0.098. The
    // form depends on the argument and so cannot be static.
    const Form mask({{1.50f, 0.07f + looseness, 0.07f + 2 * looseness, -0.078f - looseness},
                     {1.54f, 0.064f + looseness, 0.074f + 2.4f * looseness, -0.074f - looseness},
                     {1.556f, 0.068f + looseness, 0.104f, -0.075f - looseness},
                     {1.605f, 0.075f, 0.108f, -0.08f},
                     {1.645f, 0.084f, 0.109f, -0.092f},
                     {1.69f, 0.086f, 0.098f, -0.107f}},
                    2.3f);
    return mask.Wrap(LevelHem(1.5f), top, 0, 0.008f, {Sides, 6}).Deform([](Vec3 at) {
        // Pushes the cloth up to 11 mm forward over the nose. The effect fades out 25 mm to either
        // side and below y = 1.6, and the test on z keeps the back of the neck as it is.
        const float nose = SmoothStep(0.025f, 0, std::abs(at.x)) * SmoothStep(1.6f, 1.645f, at.y);
        return at + Vec3(0, 0, at.z > 0 ? 0.011f * nose : 0);
    });
}

Shape Balaclava(const Fabric& fabric) {
    // The eye opening is the gap between this hem and that of the cap added next: 1.671 to 1.704
    // at the front. At bearing 67.5 the mask reaches 1.69 and the cap comes down to 1.675, so they
    // overlap and close the opening.
    Shape mask = LowerMask({{0, 1.671f}, {22.5f, 1.666f}, {45, 1.668f}, {67.5f, 1.69f}}, 0);
    mask.Add(HeadForm().Cap({{0, 1.704f}, {22.5f, 1.709f}, {45, 1.706f}, {67.5f, 1.675f}}, 0.007f, 0.008f, {Sides, 4}));
    return mask.Paint(fabric.cloth).Weigh(HeadWeights);
}

Shape Scarf(const Fabric& fabric) {
    Shape scarf = LowerMask({{0, 1.671f}, {22.5f, 1.665f}, {90, 1.655f}, {180, 1.635f}}, 0.014f)
                      .Roughen(0.002f, 0.03f)
                      .Smooth(20)
                      .Paint(fabric.cloth);
    scarf.Add(Torus(0.088f, 0.026f, 10, 5)
                  .Scale({1, 1, 1.08f})
                  .Rotate(Vec3(18, 0, 0))
                  .Move({0, 1.535f, 0.002f})
                  .Roughen(0.006f, 0.04f)
                  .Paint(fabric.cloth.Shaded(0.9f)));
    // The second section is a single point, so the loft narrows to a tip and forms the hanging
    // corner of the scarf.
    scarf.Add(Loft({Section(EllipseOutline({0.075f, 0.016f}, 6), Along::Y, {0, 1.5f, 0.098f}), {{0, 1.4f, 0.152f}}})
                  .Paint(fabric.cloth));
    return scarf.BakeOcclusion({.reach = 0.06f}).Weigh(HeadWeights);
}

}  // namespace

Shape HelmetShape(std::string_view shape, const Fabric& fabric) {
    // Keep the array size equal to the number of entries: too many do not compile, and too few
    // leave empty ones at the end. "fieldCap" is also asked for by name in AddFieldCap, for
    // soldiers without a helmet.
    static constexpr std::array<Cut, 9> Cuts{{{"combatHelmet", CombatHelmet},
                                              {"boonie", Boonie},
                                              {"highCut", HighCutHelmet},
                                              {"nightVision", NightVisionHelmet},
                                              {"visor", VisorHelmet},
                                              {"fieldCap", FieldCap},
                                              {"bandana", Bandana},
                                              {"beret", Beret},
                                              {"watchCap", WatchCap}}};
    return MakeCut(Cuts, shape, fabric);
}

Shape ExtraShape(std::string_view shape, const Fabric& fabric) {
    static constexpr std::array<Cut, 4> Cuts{
        {{"sunglasses", Sunglasses}, {"goggles", Goggles}, {"balaclava", Balaclava}, {"scarf", Scarf}}};
    return MakeCut(Cuts, shape, fabric);
}

}  // namespace Content
