/*
 * Builds the Blueprint of a two-seat attack helicopter from a table row chosen by the vehicle's
 * id. Gunship passes one craft through a series of helpers, which add hull, engines, rotors, tail,
 * gear and weapons from the same constant row. The tail has to be in place before the gear,
 * because the tail wheel hangs on the tail's bone. A positive secondRotor is more than a height:
 * it also selects the shrouded tail fan and the side-by-side cockpit. Lengths are in metres, with
 * x to the right, y up from the ground and z forward.
 */
#include "content/models/vehicles/families.h"
#include "content/models/vehicles/rotorcraft.h"
#include "rules/catalogue.h"

/// Narrow helicopters for two, with a gun under the nose and wings full of rockets.
namespace Content::Vehicles {
namespace {

// The helpers reach into the lists by index, so a row needs at least six ribs, ordered from nose
// to tail, and at least three cowl points, of which [1] and [2] end the top edge.
struct GunshipDesign {
    int id;
    Color paint;
    Fuselage fuselage;
    std::array<Vec3, 2> seats;  ///< the floor below the pilot, and below the co-pilot
    Outline cowl;               ///< (z, y)
    float cowlWidth;
    RotorPlace rotor;
    float chord;
    float secondRotor = 0;  ///< m above the first rotor, which turns the other way
    Vec3 boomEnd;
    float tailRotor;
    bool hasSkids;
    Vec3 gun;
    Vec3 wingRoot;
    Vec3 wingTip;
};

constexpr std::string_view Metal = "mmmmmmm";

// Built on the first call and shared by later ones, so the reference stays valid. The first row
// doubles as the fallback for an unknown id.
const std::array<GunshipDesign, 3>& Designs() {
    static const std::array<GunshipDesign, 3> designs{{
        // The co-pilot sits below and in front of the pilot, under flat panes.
        {.id = 6,
         .paint{0.4f, 0.42f, 0.34f, 1},
         .fuselage{.ribs{{4.4f, 1.0f, {0.2f, 0.2f}, 0.5f},
                         {3.9f, 0.98f, {0.42f, 0.35f}, 0.6f},
                         {2.9f, 1.34f, {0.5f, 0.84f}, 0.7f},
                         {1.9f, 1.42f, {0.52f, 0.94f}, 0.7f},
                         {0.9f, 1.58f, {0.54f, 1.1f}, 0.7f},
                         {-0.1f, 1.5f, {0.56f, 1.0f}, 0.6f},
                         {-1.6f, 1.5f, {0.52f, 0.86f}, 0.5f},
                         {-2.8f, 1.7f, {0.36f, 0.5f}, 0.4f}},
                   .bays{Metal, "mmmgggg", "mmmgggg", "mmmgggg", "mmmmggm", Metal, Metal},
                   .lastCabinBay = 4},
         .seats{Vec3(0, 1.08f, 0.55f), Vec3(0, 0.62f, 2.05f)},
         .cowl{{0.3f, 2.3f}, {-0.2f, 2.72f}, {-1.9f, 2.72f}, {-2.7f, 2.1f}, {-2.2f, 1.7f}},
         .cowlWidth = 1.5f,
         .rotor{{0, 3.2f, -0.7f}, 5.9f, 4},
         .chord = 0.42f,
         .boomEnd{0, 2.1f, -7.1f},
         .tailRotor = 1.1f,
         .hasSkids = false,
         .gun{0, 0.64f, 3.5f},
         .wingRoot{0.5f, 1.5f, -0.5f},
         .wingTip{2.0f, 1.42f, -0.6f}},
        // A long canopy that rises without a step, on skids.
        {.id = 7,
         .paint{0.3f, 0.33f, 0.3f, 1},
         .fuselage{.ribs{{4.7f, 1.1f, {0.16f, 0.16f}, 0.2f},
                         {4.2f, 1.13f, {0.34f, 0.3f}, 0.3f},
                         {3.3f, 1.42f, {0.44f, 0.68f}, 0.35f},
                         {2.3f, 1.52f, {0.48f, 0.84f}, 0.35f},
                         {1.3f, 1.62f, {0.5f, 0.98f}, 0.35f},
                         {0.3f, 1.62f, {0.52f, 0.98f}, 0.4f},
                         {-1.5f, 1.62f, {0.5f, 0.78f}, 0.4f},
                         {-2.9f, 1.78f, {0.34f, 0.42f}, 0.3f}},
                   .bays{Metal, "mmmgggg", "mmmgggg", "mmmgggg", "mmmmggg", Metal, Metal},
                   .lastCabinBay = 4},
         .seats{Vec3(0, 1.2f, 0.95f), Vec3(0, 0.74f, 2.4f)},
         .cowl{{0.2f, 2.4f}, {-0.2f, 2.76f}, {-1.9f, 2.7f}, {-2.9f, 2.16f}, {-2.2f, 1.8f}},
         .cowlWidth = 1.1f,
         .rotor{{0, 3.35f, -0.6f}, 6.9f, 2},
         .chord = 0.68f,
         .boomEnd{0, 2.05f, -7.6f},
         .tailRotor = 1.35f,
         .hasSkids = true,
         .gun{0, 0.9f, 4.0f},
         .wingRoot{0.46f, 1.56f, -0.4f},
         .wingTip{1.75f, 1.56f, -0.45f}},
        // A broad nose, two rotors on one mast, and a shrouded fan in a short tail.
        {.id = 8,
         .paint{0.3f, 0.34f, 0.36f, 1},
         .fuselage{.ribs{{4.2f, 0.98f, {0.36f, 0.26f}, 0.3f},
                         {3.7f, 1.06f, {0.66f, 0.44f}, 0.35f},
                         {2.8f, 1.44f, {0.84f, 0.88f}, 0.4f},
                         {1.8f, 1.58f, {0.88f, 1.04f}, 0.45f},
                         {0.7f, 1.6f, {0.86f, 1.06f}, 0.45f},
                         {-0.6f, 1.6f, {0.82f, 1.0f}, 0.45f},
                         {-2.2f, 1.66f, {0.7f, 0.84f}, 0.4f},
                         {-3.4f, 1.8f, {0.5f, 0.56f}, 0.35f}},
                   .bays{Metal, "mmmgggg", "mmmgggg", "mmmmgmm", Metal, Metal, Metal},
                   .lastCabinBay = 3},
         .seats{Vec3(-0.42f, 0.8f, 1.95f), Vec3(0.42f, 0.8f, 1.95f)},
         .cowl{{0.6f, 2.5f}, {0.1f, 2.96f}, {-1.9f, 2.96f}, {-3.0f, 2.3f}, {-2.4f, 1.9f}},
         .cowlWidth = 2.1f,
         .rotor{{0, 3.5f, -0.6f}, 6.9f, 3},
         .chord = 0.5f,
         .secondRotor = 1.1f,
         .boomEnd{0, 2.15f, -6.3f},
         .tailRotor = 0.62f,
         .hasSkids = false,
         .gun{0.3f, 0.72f, 2.9f},
         .wingRoot{0.78f, 1.66f, -0.7f},
         .wingTip{2.7f, 1.52f, -0.8f}},
    }};
    return designs;
}

// The boom starts at 0.96 of the last rib's radii, so that the joint hides just inside the hull,
// and narrows to 0.44 of them. For id 6, a radius of 0.5 gives 0.48 at the root and 0.22 at the
// end.
void AddTail(Blueprint& craft, const GunshipDesign& design) {
    const Rib& root = design.fuselage.ribs.back();
    const Vec3 end = design.boomEnd;
    craft.tailRoot = {0, root.y, root.z};
    craft.tail = TailBoom(craft.tailRoot, root.radii * 0.96f, end, root.radii * 0.44f);
    // The fan's ring reaches about 0.72 + 0.62 + 0.08 = 1.42 m above the boom's end, plus its own
    // thickness, so the shrouded tail gets the taller fin.
    const bool isShrouded = design.secondRotor > 0;
    const float height = isShrouded ? 1.75f : 1.5f;
    craft.tail.Add(Slab({{end.z + 1.0f, end.y},
                         {end.z - 0.3f, end.y + height},
                         {end.z - 0.95f, end.y + height},
                         {end.z - 0.55f, end.y - 0.2f}},
                        0.16f, 0.03f));
    craft.tail.Add(Extrude({{0.1f, end.z + 1.4f}, {1.5f, end.z + 1.05f}, {1.5f, end.z + 0.6f}, {0.1f, end.z + 0.6f}},
                           Along::Y, 0.08f)
                       .Mirror()
                       .Move({0, end.y + 0.05f, 0}));
    craft.places.tailLamps = {{-1.53f, end.y + 0.05f, end.z + 0.82f},
                              {1.53f, end.y + 0.05f, end.z + 0.82f},
                              {0, end.y + height + 0.05f, end.z - 0.6f}};
    const Vec3 hub = end + Vec3(isShrouded ? 0.14f : 0.3f, isShrouded ? 0.72f : 1.2f, isShrouded ? -0.35f : -0.55f);
    if (isShrouded) {
        // The ring is centred on the fin, so the factor drops the hub's sideways offset of 0.14 m
        // and keeps its height and z.
        craft.tail.Add(Torus(design.tailRotor + 0.08f, 0.09f, 14, 4).Rotate({0, 0, 90}).Move(hub * Vec3(0, 1, 1)));
        // Small fins near the tailplane's ends. The move outward has to come before Mirror, or
        // both copies would land on the same side.
        craft.tail.Add(Slab({{end.z + 1.2f, end.y + 0.06f},
                             {end.z + 0.6f, end.y + 0.8f},
                             {end.z + 0.2f, end.y + 0.8f},
                             {end.z + 0.5f, end.y + 0.06f}},
                            0.07f)
                           .Move({1.45f, 0, 0})
                           .Mirror());
    }
    AddTailRotor(craft,
                 {.hub = hub,
                  .radius = design.tailRotor,
                  .blades = isShrouded ? 6 : (design.hasSkids ? 2 : 4),
                  .isUpright = true},
                 isShrouded ? 0.12f : 0.24f);
    // The box is centred between the hull and the boom's end. For id 6 it runs from z -2.8 to
    // -7.1, so it is 4.3 m long around z -4.95.
    craft.places.tail =
        SolidPlace{(craft.tailRoot + end) / 2.0f, ColliderShape::Box({0.6f, 0.8f, craft.tailRoot.z - end.z})};
}

// The belly is the underside of the fifth rib, for id 6 1.58 - 1.1 = 0.48 m above the ground. A
// craft on skids is done after the first branch and gets no tail wheel.
void AddGear(Blueprint& craft, const GunshipDesign& design) {
    const Rib& middle = design.fuselage.ribs[4];
    const float belly = middle.y - middle.radii.y;
    if (design.hasSkids) {
        craft.Add(Skids(1.05f, -1.7f, 2.6f, belly));
        return;
    }
    // The wheels fold back and inward, to a place behind the cabin.
    AddLandingWheels(craft, {1.05f, 0, 0.75f}, {middle.radii.x * 0.9f, belly + 0.45f, 0.45f}, 0.34f,
                     Pose{{-0.5f, 0, 0}, Euler(120, 0, 0)});
    const Vec3 end = design.boomEnd;
    // The axle's height also serves as the wheel's radius below, so the tyre just touches the
    // ground.
    const Vec3 wheel(0, 0.26f, end.z + 0.7f);
    // The tail wheel's leg, and a brace that takes the shock. Both break off with the tail.
    craft.AttachTail();
    // AttachTail has to come first, because this bone takes *craft.tailBone as its parent.
    const int bone = craft.AddBone(wheel, *craft.tailBone);
    const Vec3 hip(0, end.y, wheel.z + 0.15f);
    craft.Add(Rod(hip, wheel + Vec3(0, 0.22f, 0), 0.075f, 6).Paint(Patterned), bone);
    craft.Add(Rod({0, end.y, wheel.z + 1.3f}, wheel + Vec3(0, 0.3f, 0.05f), 0.05f, 5).Paint(Steel), bone);
    craft.Add(Wheel({.radius = wheel.y, .width = 0.18f, .rim = 0.5f, .sides = 10}).Move(wheel), bone);
    constexpr float DistantLeg = 0.15f;  // m; a thinner leg would vanish and leave its wheel in the air
    craft.AddDistant(Rod(hip, wheel, DistantLeg, 3)
                         .Paint(Patterned)
                         .Add(Rod(wheel - Vec3(0.09f, 0, 0), wheel + Vec3(0.09f, 0, 0), wheel.y, 5).Paint(Rubber)),
                     bone);
}

// Outline points are (z, y), so front.x and back.x are places along the craft. For id 6 the
// engines lie 0.75 m to either side at y 2.72 - 0.42 = 2.3, from z -2.1 to -0.3, and the housing
// between them is 1.5 * 0.62 = 0.93 m wide.
void AddEngines(Blueprint& craft, const GunshipDesign& design) {
    craft.Add(Slab(design.cowl, design.cowlWidth * 0.62f, 0.12f));
    const Vec2 front = design.cowl[1];
    const Vec2 back = design.cowl[2];
    const float side = design.cowlWidth / 2;
    const float height = front.y - 0.42f;
    craft.Add(Rod({side, height, back.x - 0.2f}, {side, height, front.x - 0.1f}, 0.32f, 9).Mirror());
    // The dark intake disc lies 1 cm in front of the engine's end, so that the two faces don't
    // share one plane and flicker.
    craft.Add(Facing(Polygon(Section(EllipseOutline(Vec2(0.25f), 9), Along::Z, {side, height, front.x - 0.09f})),
                     Axis::Forward)
                  .Paint(Shade)
                  .Mirror());
    const Vec3 pipe(side, height, back.x - 0.2f);
    craft.Add(Cone(pipe, pipe + Vec3(0.22f, 0.1f, -0.55f), 0.24f, 0.2f, 8).Paint(Iron).Mirror());
    craft.places.exhausts = {{pipe + Vec3(0.24f, 0.12f, -0.6f), Euler(-8, 160, 0)}};
    craft.places.engine = {0, back.y, back.x + 0.5f};
}

}  // namespace

// An id that isn't in the table gets the first row rather than an error.
Blueprint Gunship(const VehicleItem& vehicle) {
    const auto found = std::ranges::find(Designs(), vehicle.id, &GunshipDesign::id);
    const GunshipDesign& design = found == Designs().end() ? Designs().front() : *found;
    Blueprint craft(design.paint);
    AddFuselage(craft, design.fuselage);
    AddEngines(craft, design);
    AddMainRotor(craft, design.rotor, design.chord, Vec3(0, design.cowl[1].y - 0.1f, design.rotor.hub.z));
    if (design.secondRotor > 0) {
        RotorPlace upper = design.rotor;
        upper.hub.y += design.secondRotor;
        // The upper mast starts at the lower hub, so that the two look like one shaft: for id 8 it
        // runs from 3.5 to 4.6 m.
        AddMainRotor(craft, upper, design.chord, design.rotor.hub);
    }
    AddTail(craft, design);
    AddGear(craft, design);
    AddChinGun(craft, design.gun, 1.35f);
    AddArmedWings(craft, design.wingRoot, design.wingTip, 0.95f);

    // The aiming computer's sensor on the nose.
    const Rib& nose = design.fuselage.ribs.front();
    craft.Add(FacetedBall(Vec3(0.2f), 1).Smooth(60).Move({0, nose.y - 0.12f, nose.z + 0.08f}).Paint(Iron));
    craft.Add(VisionBlock({0.15f, 0.12f, 0.04f}).Move({0, nose.y - 0.1f, nose.z + 0.27f}));

    const float beside = 1.95f;
    SeatPlace pilot{.posture = Posture::Driving, .pose{design.seats[0]}, .exit{-beside, 0, design.seats[0].z + 0.6f}};
    // The seating follows from the rotors and not from the seats themselves, so a row with a
    // second rotor must place its seats side by side.
    const bool isTandem = design.secondRotor == 0;
    AddFlightControls(craft, design.fuselage, pilot, isTandem ? 0.42f : 0.62f);
    AddSeat(craft, pilot);
    const SeatPlace copilot{.pose{design.seats[1]}, .exit{beside, 0, design.seats[1].z + 0.3f}};
    if (isTandem) {
        // In tandem the co-pilot sits about 1.5 m ahead of the pilot, so he gets a panel, deck and
        // canopy frame of his own. Side by side, one wider deck serves both.
        AddPanel(craft, design.fuselage, copilot, 0.34f);
        AddDeck(craft, design.fuselage, copilot, 0.34f);
        AddCanopyFrame(craft, design.fuselage, pilot);
        AddCanopyFrame(craft, design.fuselage, copilot);
    } else {
        AddDeck(craft, design.fuselage, pilot, 0.62f);
    }
    AddSeat(craft, copilot);
    const Rib& side = design.fuselage.ribs[5];
    // The patches float 1 cm outside the rib's half-width, so that they don't flicker against the
    // skin.
    AddFlagPatch(craft, {side.radii.x + 0.01f, side.y - 0.15f, side.z + 0.55f}, 0.26f, Axis::Right);
    AddFlagPatch(craft, {-side.radii.x - 0.01f, side.y - 0.15f, side.z + 0.55f}, 0.26f, -Axis::Right);
    AddBadgePatch(craft, {side.radii.x + 0.01f, side.y + 0.25f, side.z + 0.55f}, 0.24f, Axis::Right);

    Outline profile;
    for (const Rib& rib : design.fuselage.ribs) {
        profile.emplace_back(rib.z, rib.y + rib.radii.y);
        profile.emplace_back(rib.z, rib.y - rib.radii.y);
    }
    // Three coarse blocks approximate the craft: the hull, the wings from tip to tip, and the gear
    // down to the ground. The hull's block is as wide as the sixth rib, 2 * 0.56 = 1.12 m for id
    // 6.
    craft.Block(profile, 2 * side.radii.x);
    craft.Block({-design.wingTip.x, 0.9f, -1.2f}, {design.wingTip.x, 1.6f, 0.1f});
    craft.Block({-1.1f, 0, -1.0f}, {1.1f, 0.7f, 1.4f});
    return craft;
}

}  // namespace Content::Vehicles
