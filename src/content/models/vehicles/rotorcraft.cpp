#include "content/models/vehicles/rotorcraft.h"

#include "content/models/vehicles/instruments.h"
#include "engine/core/log.h"

namespace Content::Vehicles {
namespace {

/// Points around a rib. Strip 0 is the keel and strip 6 the spine; the others have a twin on the left.
constexpr int RibPoints = 2 * (FuselageStrips - 1);
constexpr int Spine = FuselageStrips - 1;
constexpr float SkinThickness = 0.05f;  // m

int StripOf(int side) {
    constexpr int Keel = RibPoints - 1;
    if (side == Keel) {
        return 0;
    }
    return side < Spine ? side + 1 : Keel - side;
}

/// The skin of a fuselage: its ribs, and the cells that fill each bay between two ribs.
class Skin {
public:
    /// A spot on the skin, and the direction that it faces.
    struct Spot {
        Vec3 place;
        Vec3 outward;
        Vec3 along;   ///< toward the tail
        Vec3 around;  ///< toward the next point of the rib
    };

    explicit Skin(const Fuselage& fuselage) {
        for (const Rib& rib : fuselage.ribs) {
            ribs.push_back(Section(Placed(OvalOutline(rib.radii, RibPoints, rib.squareness), {0, rib.y}), Along::Z,
                                   {0, 0, rib.z}));
            middles.emplace_back(0, rib.y, rib.z);
        }
    }

    Vec3 At(int rib, int point, bool inside) const {
        const Vec3 outer = ribs[rib][point % RibPoints];
        return inside ? outer + glm::normalize(middles[rib] - outer) * SkinThickness : outer;
    }
    std::array<Vec3, 4> Cell(int bay, int side, bool inside) const {
        return {At(bay, side, inside), At(bay, side + 1, inside), At(bay + 1, side + 1, inside),
                At(bay + 1, side, inside)};
    }
    Vec3 Middle(int rib) const { return middles[rib]; }
    Spot SpotAt(int rib, int point) const {
        const int last = static_cast<int>(ribs.size()) - 1;
        Spot spot{
            .place = At(rib, point, false),
            .along = glm::normalize(At(std::min(rib + 1, last), point, false) - At(std::max(rib - 1, 0), point, false)),
            .around = glm::normalize(At(rib, point + 1, false) - At(rib, point + RibPoints - 1, false))};
        spot.outward = glm::normalize(glm::cross(spot.along, spot.around));
        if (glm::dot(spot.outward, spot.place - middles[rib]) < 0) {
            spot.outward = -spot.outward;
        }
        return spot;
    }
    const Path& Rim(int rib) const { return ribs[rib]; }
    /// Distance in m from the middle to the inside of the wall.
    float HalfWidthAt(float z, float y) const {
        int point = 0;
        while (point + 2 < RibPoints / 2 && InsideAt(z, point + 1).y < y) {
            ++point;
        }
        const Vec3 below = InsideAt(z, point);
        const Vec3 above = InsideAt(z, point + 1);
        return Lerp(below.x, above.x, Clamp01(InverseLerp(below.y, above.y, y)));
    }
    /// Distance in m from a place inside to the wall or the roof.
    float DistanceToWall(Vec3 from, Vec3 direction) const {
        constexpr float Step = 0.005f;  // m
        constexpr float Farthest = 2;   // m
        float distance = 0;
        for (; distance < Farthest; distance += Step) {
            const Vec3 at = from + direction * distance;
            if (std::abs(at.x) > HalfWidthAt(at.z, at.y) || at.y > InsideAt(at.z, RibPoints / 2 - 1).y) {
                break;
            }
        }
        return distance;
    }

private:
    /// Point `point` on the inside of the skin at `z`, between two ribs.
    Vec3 InsideAt(float z, int point) const {
        int bay = 0;
        while (bay + 2 < static_cast<int>(ribs.size()) && ribs[bay + 1].front().z > z) {
            ++bay;
        }
        const float share = Clamp01(InverseLerp(ribs[bay].front().z, ribs[bay + 1].front().z, z));
        return glm::mix(At(bay, point, true), At(bay + 1, point, true), share);
    }

    std::vector<Path> ribs;
    std::vector<Vec3> middles;
};

Shape Quad(const std::array<Vec3, 4>& corners, Vec3 towards) {
    Shape quad;
    for (const Vec3& corner : corners) {
        quad.AddPoint(corner);
    }
    quad.AddQuad(0, 1, 2, 3);
    return Facing(quad, towards);
}

/// A cell with a pane in the middle.
struct WindowCell {
    Shape metal;
    Shape lining;
    Shape pane;

    WindowCell(const std::array<Vec3, 4>& outer, const std::array<Vec3, 4>& inner, Vec3 outward) {
        constexpr float LongestPane = 0.78f;  // m
        constexpr float Margin = 0.17f;       // above and below, as a share of the cell
        const float length = glm::distance(outer[0], outer[3]);
        const float side = std::max(0.5f - LongestPane / length / 2, 0.16f);
        const auto inset = [&](const std::array<Vec3, 4>& cell) {
            const auto at = [&](float around, float along) {
                return glm::mix(glm::mix(cell[0], cell[1], around), glm::mix(cell[3], cell[2], around), along);
            };
            return std::array{at(Margin, side), at(1 - Margin, side), at(1 - Margin, 1 - side), at(Margin, 1 - side)};
        };
        const std::array outerPane = inset(outer);
        const std::array innerPane = inset(inner);
        pane = Quad(outerPane, outward);
        for (int i = 0; i < 4; ++i) {
            const int next = (i + 1) % 4;
            metal.Add(Quad({outer[i], outer[next], outerPane[next], outerPane[i]}, outward));
            lining.Add(Quad({inner[i], inner[next], innerPane[next], innerPane[i]}, -outward));
            lining.Add(Quad({outerPane[i], outerPane[next], innerPane[next], innerPane[i]}, outward).TwoSided());
        }
    }
};

constexpr float FrameWidth = 0.042f;  // m
constexpr float PostWidth = 0.026f;   // m

/// A bar of the frame that holds the glass. It lies on the skin and tapers toward the inside.
struct FrameBar {
    Shape outside;
    Shape inside;
    Shape back;  ///< of the outside

    FrameBar(const Skin::Spot& from, const Skin::Spot& to, bool isHoop, float width = FrameWidth) {
        constexpr float Depth = 0.052f;       // m; the bar reaches through the wall into the cabin
        constexpr float Protrusion = 0.006f;  // m
        const auto section = [&](const Skin::Spot& spot) {
            const Vec3 side = (isHoop ? spot.along : spot.around) * (width / 2);
            const Vec3 outer = spot.place + spot.outward * Protrusion;
            const Vec3 inner = spot.place - spot.outward * Depth;
            return std::array{outer - side, outer + side, inner + side * 0.6f, inner - side * 0.6f};
        };
        const auto near = section(from);
        const auto far = section(to);
        const Vec3 middle = (from.place + to.place) / 2.0f - (from.outward + to.outward) * (Depth / 4);
        for (int side = 0; side < 4; ++side) {
            const int next = (side + 1) % 4;
            const std::array corners{near[side], near[next], far[next], far[side]};
            const Vec3 away = (corners[0] + corners[1] + corners[2] + corners[3]) / 4.0f - middle;
            if (side == 0) {
                outside = Quad(corners, away).Paint(Patterned);
                back = Quad(corners, -away).Paint(Iron);
            } else {
                inside.Add(Quad(corners, away).Paint(Iron));
            }
        }
    }
};

/// Dark lines where the sheets of a cell meet: at its front edge, and wherever a sheet would be too long.
Shape SheetSeams(const std::array<Vec3, 4>& cell, Vec3 outward, bool isWhole) {
    constexpr float LongestSheet = 1.25f;  // m
    constexpr float Width = 0.014f;        // m
    constexpr float Lift = 0.004f;         // m
    const Vec3 along = (cell[3] - cell[0] + cell[2] - cell[1]) / 2.0f;
    const Vec3 lift = glm::normalize(glm::cross(along, cell[1] - cell[0])) * Lift;
    const Vec3 out = glm::dot(lift, outward) > 0 ? lift : -lift;
    const int sheets = isWhole ? std::max(static_cast<int>(std::ceil(glm::length(along) / LongestSheet)), 1) : 1;
    Shape seams;
    for (int sheet = 0; sheet < sheets; ++sheet) {
        const float from = static_cast<float>(sheet) / static_cast<float>(sheets);
        const float to = from + Width / glm::length(along);
        const auto at = [&](int near, int far, float share) { return glm::mix(cell[near], cell[far], share) + out; };
        seams.Add(Quad({at(0, 3, from), at(1, 2, from), at(1, 2, to), at(0, 3, to)}, outward));
    }
    return seams;
}

/// The ribs and the stringer that stiffen a sheet, as they are seen from within.
Shape Stiffeners(const std::array<Vec3, 4>& cell, Vec3 inward) {
    constexpr float Spacing = 0.45f;  // m
    constexpr float Width = 0.035f;   // m
    constexpr float Lift = 0.012f;    // m
    const float length = glm::distance((cell[0] + cell[1]) / 2.0f, (cell[2] + cell[3]) / 2.0f);
    const float height = glm::distance((cell[0] + cell[3]) / 2.0f, (cell[1] + cell[2]) / 2.0f);
    const Vec3 lift = glm::normalize(inward) * Lift;
    const auto at = [&](float around, float along) {
        return glm::mix(glm::mix(cell[0], cell[1], around), glm::mix(cell[3], cell[2], around), along) + lift;
    };
    Shape stiffeners;
    const int ribs = std::max(static_cast<int>(std::round(length / Spacing)), 1);
    for (int rib = 0; rib < ribs; ++rib) {
        const float from = static_cast<float>(rib) / static_cast<float>(ribs);
        const float to = from + Width / length;
        stiffeners.Add(Quad({at(0, from), at(1, from), at(1, to), at(0, to)}, inward));
    }
    const float half = Width / height / 2;
    return stiffeners.Add(
        Quad({at(0.5f - half, 0), at(0.5f + half, 0), at(0.5f + half, 1), at(0.5f - half, 1)}, inward));
}

/// The first bay with glass on top, where a cockpit's windscreen begins.
int FirstGlazed(const Fuselage& fuselage) {
    return static_cast<int>(std::ranges::find(fuselage.bays, 'g', [](std::string_view bay) { return bay[Spine]; }) -
                            fuselage.bays.begin());
}

/// Returns the number of the rib's point at which the overhead glass begins.
int SillOf(const Fuselage& fuselage, int bay) {
    return static_cast<int>(fuselage.bays[bay].find_last_not_of('g', Spine - 1));
}

// How far an instrument panel is in front of the hips, and how deep it is (m).
constexpr float PanelAhead = 0.86f;
constexpr float PanelDepth = 0.06f;
constexpr float DeckDrop = 0.045f;             ///< from the panel's top to the cover of the nose
constexpr Color NoseCover{1, 0.9f, 0.74f, 1};  ///< the hull's paint, but warmer, because only the blue sky lights it
constexpr Color AntiGlare = Plain(0x2C2820);   ///< the cover of the nose in front of two seats side by side

/// Whether a seat is one of two side by side. `seat` is its distance from the middle.
bool IsShared(float seat) {
    return std::abs(seat) > 0.1f;
}

/// Height of a panel's top above the floor. The person in the seat looks over it, and sees the dials at the lower edge
/// of the view. In a narrow nose the pilot sits behind the co-pilot. His panel is higher, so that it hides the
/// co-pilot's.
float PanelTop(const SeatPlace& seat) {
    if (IsShared(seat.pose.position.x)) {
        return 0.87f;
    }
    return seat.posture == Posture::Driving ? 0.92f : 0.8f;
}

/// The instruments on the panel in front of a seat, which is `seat` m from the middle of the cabin.
std::vector<Fitting> InstrumentsBefore(float seat, float halfWidth) {
    constexpr std::array Cluster{Fitting{Instrument::Horizon, {0, 0}, 0.12f},
                                 Fitting{Instrument::Speed, {-0.122f, 0.002f}, 0.108f},
                                 Fitting{Instrument::Compass, {0.122f, 0.002f}, 0.108f},
                                 Fitting{Instrument::Altitude, {-0.21f, 0.026f}, 0.054f},
                                 Fitting{Instrument::Engine, {0.21f, 0.026f}, 0.054f},
                                 Fitting{Instrument::Temperature, {-0.21f, -0.034f}, 0.054f},
                                 Fitting{Instrument::Fuel, {0.21f, -0.034f}, 0.054f},
                                 Fitting{Instrument::Warnings, {-0.09f, -0.09f}, 0.045f},
                                 Fitting{Instrument::Switches, {0.09f, -0.09f}, 0.045f},
                                 Fitting{Instrument::Map, {-0.31f, -0.004f}, 0.118f},
                                 Fitting{Instrument::Systems, {0.34f, 0.01f}, 0.075f},
                                 Fitting{Instrument::Radio, {0, -0.19f}, 0.08f},
                                 Fitting{Instrument::Switches, {-0.2f, -0.19f}, 0.065f},
                                 Fitting{Instrument::Switches, {0.2f, -0.19f}, 0.065f}};
    constexpr std::array Middle{Fitting{Instrument::Map, {0, -0.004f}, 0.124f},
                                Fitting{Instrument::Engine, {-0.1f, 0.028f}, 0.058f},
                                Fitting{Instrument::Temperature, {-0.1f, -0.034f}, 0.058f},
                                Fitting{Instrument::Fuel, {0.1f, 0.028f}, 0.058f},
                                Fitting{Instrument::Revolutions, {0.1f, -0.034f}, 0.058f},
                                Fitting{Instrument::Radio, {0, -0.11f}, 0.07f}};
    constexpr std::size_t NearPilot = 9;  // how many of the cluster's instruments fit in front of each of two pilots
    constexpr float WidePanel = 0.6f;     // m to either side
    std::vector<Fitting> fittings;
    const auto add = [&](std::span<const Fitting> group, float beside) {
        for (Fitting fitting : group) {
            fitting.center.x += beside;
            if (std::abs(fitting.center.x) + fitting.height / 2 < halfWidth) {
                fittings.push_back(fitting);
            }
        }
    };
    if (IsShared(seat)) {
        add(std::span(Cluster).first(NearPilot), seat);
        add(std::span(Cluster).first(3), -seat);
        add(std::span(Middle).first(halfWidth > WidePanel ? Middle.size() : 1), 0);
    } else {
        add(Cluster, 0);
    }
    return fittings;
}

/// Adds a console between the seats, or one at each hand.
void AddConsoles(Blueprint& craft, const SeatPlace& seat) {
    constexpr Vec3 Half{0.075f, 0.2f, 0.32f};  // m
    constexpr std::array Controls{Fitting{Instrument::Radio, {0, 0.2f}, 0.07f},
                                  Fitting{Instrument::Switches, {0, 0.1f}, 0.065f},
                                  Fitting{Instrument::Switches, {0, 0.02f}, 0.065f}};
    const bool isShared = IsShared(seat.pose.position.x);
    for (const float beside : isShared ? std::vector{0.0f} : std::vector{-0.33f, 0.33f}) {
        const Vec3 middle(beside, seat.pose.position.y + Half.y, seat.pose.position.z + PanelAhead - 0.32f);
        craft.Furnish(BoxBetween(middle - Half, middle + Half).Paint(Plain(0x4C4839)));
        Fit(craft, {middle + Vec3(0, Half.y, 0), Euler(90, 0, 0)}, Controls);
    }
}

}  // namespace

void AddFuselage(Blueprint& craft, const Fuselage& fuselage) {
    const int bays = static_cast<int>(fuselage.ribs.size()) - 1;
    if (std::ssize(fuselage.bays) != bays) {
        Log::Error("A fuselage of {} ribs needs {} bays", bays + 1, bays);
        return;
    }
    const Skin skin(fuselage);
    const auto kindOf = [&](int bay, int side) {
        return bay < 0 || bay >= bays ? 'm' : fuselage.bays[bay].at(StripOf((side + RibPoints) % RibPoints));
    };
    Shape metal;
    Shape lining;
    Shape glass;
    Shape seams;
    Shape stiffeners;
    // A bar with glass on both sides is drawn from outside only, because it would cross the view of those inside.
    const auto addFrame = [&](const FrameBar& bar, bool isInGlass) {
        craft.Add(bar.outside);
        if (!isInGlass) {
            craft.Add(bar.back);
            craft.interiorDetails.Add(bar.inside);
        }
    };
    for (int bay = 0; bay < bays; ++bay) {
        const Vec3 middle = (skin.Middle(bay) + skin.Middle(bay + 1)) / 2.0f;
        for (int side = 0; side < RibPoints; ++side) {
            const char kind = kindOf(bay, side);
            const std::array outer = skin.Cell(bay, side, false);
            const Vec3 outward = (outer[0] + outer[1] + outer[2] + outer[3]) / 4.0f - middle;
            if (kind == 'g') {
                glass.Add(Quad(outer, outward));
            } else if (kind == 'w') {
                const WindowCell window(outer, skin.Cell(bay, side, true), outward);
                metal.Add(window.metal);
                lining.Add(window.lining);
                glass.Add(window.pane);
            } else if (kind == 'm') {
                metal.Add(Quad(outer, outward));
                if (bay <= fuselage.lastCabinBay) {
                    lining.Add(Quad(skin.Cell(bay, side, true), -outward));
                    if (fuselage.bays[bay][Spine] != 'g') {
                        stiffeners.Add(Stiffeners(skin.Cell(bay, side, true), -outward));
                    }
                }
            }
            if (bay > 0 && StripOf(side) > 0 && (kind == 'm' || kind == 'w')) {
                seams.Add(SheetSeams(outer, outward, kind == 'm'));
            }
            // A frame runs along every edge of the glass and of a door. Where the top strip of the fuselage and the
            // strip beside it are both of glass, a post runs between them.
            const auto isCut = [](char cell) { return cell == 'g' || cell == 'o'; };
            const char beside = kindOf(bay, side + 1);
            const bool isPost = kind == 'g' && beside == 'g' && (StripOf(side) == Spine || StripOf(side + 1) == Spine);
            if (isPost || (kind != beside && (isCut(kind) || isCut(beside)))) {
                addFrame({skin.SpotAt(bay, side + 1), skin.SpotAt(bay + 1, side + 1), false,
                          isPost ? PostWidth : FrameWidth},
                         isPost);
            }
            const char behind = kindOf(bay + 1, side);
            if (isCut(kind) || isCut(behind)) {
                addFrame({skin.SpotAt(bay + 1, side), skin.SpotAt(bay + 1, side + 1), true},
                         kind == 'g' && behind == 'g');
            }
            if (bay == 0 && isCut(kind)) {
                addFrame({skin.SpotAt(0, side), skin.SpotAt(0, side + 1), true}, kind == 'g');
            }
        }
    }
    // The nose and the cabin's rear wall. The nose has glass above the sill if the bay behind it has.
    Path nose = skin.Rim(0);
    if (FirstGlazed(fuselage) == 0) {
        const auto sill = nose.begin() + SillOf(fuselage, 0);
        const auto end = nose.end() - SillOf(fuselage, 0);
        glass.Add(Facing(Polygon({sill, end}), Axis::Forward));
        nose.erase(sill + 1, end - 1);
    }
    metal.Add(Facing(Polygon(nose), Axis::Forward)).Add(Facing(Polygon(skin.Rim(bays)), -Axis::Forward));
    lining.Add(Facing(Polygon(nose), -Axis::Forward).Move({0, 0, -0.01f}));
    lining.Add(Facing(Polygon(skin.Rim(fuselage.lastCabinBay + 1)), Axis::Forward).Move({0, 0, 0.01f}));
    craft.Add(metal.Smooth(38)).Add(seams.Paint(Shade)).Add(lining.Paint(Lining)).Glaze(glass);
    craft.Furnish(stiffeners.Paint(Lining.Shaded(1.15f)));
}

Shape TailBoom(Vec3 root, Vec2 rootRadii, Vec3 end, Vec2 endRadii) {
    constexpr int Sides = 8;
    return Loft({Section(Placed(OvalOutline(rootRadii, Sides, 0.3f), {root.x, root.y}), Along::Z, {0, 0, root.z}),
                 Section(Placed(OvalOutline(endRadii, Sides, 0.3f), {end.x, end.y}), Along::Z, {0, 0, end.z})})
        .Smooth(50);
}

void AddMainRotor(Blueprint& craft, const RotorPlace& place, float chord, std::optional<Vec3> foot) {
    Shape hub = Cylinder(0.26f, 0.16f, 8).Add(Cylinder(0.12f, 0.3f, 6)).Paint(Iron);
    hub.Add(BoxBetween({-0.08f, -0.05f, 0.1f}, {0.08f, 0.05f, 0.75f}).Paint(Steel).RepeatAround(place.blades));
    hub.Add(Rod({0.2f, -0.3f, 0}, {0.2f, 0.02f, 0}, 0.03f, 4).Paint(Steel).RepeatAround(place.blades));
    craft.rotors.push_back({place, chord, hub, false});
    craft.places.rotors.push_back(place);
    if (foot) {
        craft.Add(Rod(*foot, place.hub, 0.12f, 7).Paint(Iron));
    }
}

void AddTailRotor(Blueprint& craft, const RotorPlace& place, float chord) {
    const bool isOnTail = !craft.tail.faces.empty();
    Shape hub = Rod({-0.14f, 0, 0}, {0.1f, 0, 0}, 0.09f, 6).Paint(Iron);
    // So small a hub need not turn, because nobody would see it.
    (isOnTail ? craft.tail : craft.bones[HullBone].shape).Add(hub.Move(place.hub));
    craft.rotors.push_back({.place = place, .chord = chord, .isOnTail = isOnTail});
    craft.places.rotors.push_back(place);
}

void AddFlightControls(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& pilot, float panelHalfWidth) {
    const Pose stick = pilot.pose * Pose{{0, 0.26f, 0.4f}, Quat()};
    craft.steeringWheel = Rod({0, 0, 0}, {0, 0.38f, -0.04f}, 0.018f, 5).Paint(Iron);
    craft.steeringWheel.Add(Rod({0, 0.36f, -0.04f}, {0, 0.5f, -0.05f}, 0.026f, 6).Paint(Shade));
    // The collective lever is beside the seat.
    const Vec3 grip(-0.29f, 0.16f, -0.22f);
    craft.Furnish(
        Rod(stick.Point(grip - Vec3(0, 0.3f, 0.32f)), stick.Point(grip), 0.016f, 5)
            .Paint(Iron)
            .Add(Rod(stick.Point(grip - Vec3(0, 0.05f, 0.055f)), stick.Point(grip + Vec3(0, 0.06f, 0.065f)), 0.024f, 6)
                     .Paint(Shade)));
    craft.places.controls =
        ControlsPlace{.wheel = stick,
                      .hands{Pose{grip, Euler(48, 0, 0)}, Pose{{0, 0.42f, -0.04f}}},
                      .elbows{pilot.pose.Point({-0.5f, 0.5f, -0.1f}), pilot.pose.Point({0.5f, 0.5f, -0.1f})}};
    AddPanel(craft, fuselage, pilot, panelHalfWidth);
}

void AddPanel(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat, float halfWidth) {
    constexpr float Foot = 0.42f;
    const Skin skin(fuselage);
    const Vec3 place = seat.pose.position;
    const float face = place.z + PanelAhead;
    const float top = PanelTop(seat);
    const auto at = [&](float ahead, float height) { return Vec2(face + ahead, place.y + height); };
    const auto wall = [&](float ahead, float height) { return skin.HalfWidthAt(face + ahead, place.y + height); };
    // A hood keeps the sun off. Behind its lip it slopes down, below the line of sight.
    craft.Furnish(
        Slab({at(-0.04f, top - 0.018f), at(-0.035f, top - 0.004f), at(-0.02f, top), at(PanelDepth, top - DeckDrop),
              at(PanelDepth, top - DeckDrop - 0.03f), at(-0.03f, top - 0.022f)},
             2 * wall(PanelDepth, top))
            .Paint(Grip));
    // The board reaches from wall to wall, and stands on a foot.
    Outline board;
    for (const float height : {Foot, 0.5f, 0.59f, top - 0.02f}) {
        board.emplace_back(wall(0, height), place.y + height);
    }
    craft.Furnish(Facing(Polygon(Section(Symmetric(board), Along::Z, {0, 0, face})), -Axis::Forward)
                      .TwoSided()
                      .Paint(Plain(0x635D49)));
    craft.Furnish(
        BoxBetween({-halfWidth * 0.94f, place.y, face + 0.12f}, {halfWidth * 0.94f, place.y + 0.44f, face + 0.16f})
            .Paint(Iron));
    // The panel's sides run back along the walls, down to the elbows of the person in the seat.
    std::vector<Path> side;
    Path rail;
    for (const Vec2& edge : {Vec2(0, top - 0.03f), Vec2(-0.3f, 0.64f), Vec2(-0.65f, 0.57f), Vec2(-1.1f, 0.55f)}) {
        const auto corner = [&](float height) { return Vec3(wall(edge.x, height), place.y + height, face + edge.x); };
        side.push_back({corner(edge.y), corner((edge.y + 0.2f) / 2), corner(0.2f)});
        rail.push_back(corner(edge.y) - Vec3(0.012f, 0, 0));
    }
    craft.Furnish(Sheet(side).TwoSided().Paint(Plain(0x575241)).Mirror());
    craft.Furnish(Tube(rail, 0.018f, 4).Paint(Grip).Mirror());

    Fit(craft, Pose{{0, place.y + top - 0.085f, face}}, InstrumentsBefore(place.x, halfWidth));
    AddConsoles(craft, seat);
}

void AddDeck(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat, float halfWidth) {
    const Skin skin(fuselage);
    const int first = FirstGlazed(fuselage);
    const int sill = SillOf(fuselage, first);
    const Vec3 panel(halfWidth, seat.pose.position.y + PanelTop(seat) - DeckDrop,
                     seat.pose.position.z + PanelAhead + PanelDepth);
    const auto twin = [](int point) { return RibPoints - 1 - point; };

    // The front edge follows the frame in front of the glass, or stays level with the sills if the nose is glass too.
    Path front;
    for (int point = sill; point <= twin(sill); ++point) {
        Vec3& corner = front.emplace_back(skin.At(first, point, true));
        corner.y = first == 0 ? skin.At(first, sill, true).y : corner.y;
    }
    int rib = first;
    std::vector<Path> rows{front};
    const auto addRow = [&](float z, Vec3 right, Vec3 left) {
        const float share = InverseLerp(front.front().z, panel.z, z);
        Path row = front;
        for (Vec3& corner : row) {
            corner = glm::mix(corner, Vec3(halfWidth * corner.x / front.front().x, panel.y, panel.z), share);
        }
        row.front() = right;
        row.back() = left;
        rows.push_back(row);
    };
    for (; fuselage.ribs[rib + 1].z > panel.z; ++rib) {
        const int edge = SillOf(fuselage, rib + 1);
        addRow(fuselage.ribs[rib + 1].z, skin.At(rib + 1, edge, true), skin.At(rib + 1, twin(edge), true));
    }
    const int edge = SillOf(fuselage, rib);
    const float share = InverseLerp(fuselage.ribs[rib].z, fuselage.ribs[rib + 1].z, panel.z);
    addRow(panel.z, glm::mix(skin.At(rib, edge, true), skin.At(rib + 1, edge, true), share),
           glm::mix(skin.At(rib, twin(edge), true), skin.At(rib + 1, twin(edge), true), share));
    craft.Furnish(
        Facing(Sheet(rows), Axis::Up).TwoSided().Paint(IsShared(seat.pose.position.x) ? AntiGlare : NoseCover));
}

void AddCanopyFrame(Blueprint& craft, const Fuselage& fuselage, const SeatPlace& seat) {
    constexpr float LeansAhead = 0.3f;  // m, to look out
    constexpr float Width = 0.048f;     // m, at 1 m from his eyes
    constexpr float Depth = 0.04f;      // m
    // Points on the frame's edge, as the person in the seat sees it: m to the right and m up, 1 m in front of his eyes.
    constexpr std::array Edge{Vec2(1.12f, 0), Vec2(1.13f, 0.4f), Vec2(1.08f, 0.52f), Vec2(0.96f, 0.56f)};
    const Skin skin(fuselage);
    const Vec3 eyes = seat.pose.Point(SeatedBody::Eyes) + Axis::Forward * LeansAhead;
    const float face = seat.pose.position.z + PanelAhead;
    const float sill = seat.pose.position.y + PanelTop(seat) - 0.02f;

    // The frame runs from the panel's end up the wall, and along the glass to the other side.
    Path right{{skin.HalfWidthAt(face, sill), sill, face}};
    for (const Vec2& at : Edge) {
        const Vec3 direction = glm::normalize(Vec3(at, 1));
        right.push_back(eyes + direction * skin.DistanceToWall(eyes, direction));
    }
    Path bow = right;
    for (const Vec3& corner : right | std::views::reverse) {
        bow.push_back(corner * Vec3(-1, 1, 1));
    }
    std::vector<Path> sections;
    for (std::size_t index = 0; index < bow.size(); ++index) {
        const Vec3 along = bow[std::min(index + 1, bow.size() - 1)] - bow[index == 0 ? 0 : index - 1];
        const Vec3 away = bow[index] - eyes;
        const Vec3 side = glm::normalize(glm::cross(along, away)) * (glm::length(away) * Width / 2);
        const Vec3 back = glm::normalize(away) * Depth;
        sections.push_back({bow[index] - side, bow[index] + side, bow[index] + side + back, bow[index] - side + back});
    }
    Shape frame = Loft(sections).Paint(Iron);

    // Rails run back from the frame's corners past the head of the person in the seat. The frame is drawn only for a
    // camera within its bounds, and the rails extend them to his eyes.
    const Vec3 corner = right[right.size() - 2];
    const float behind = seat.pose.position.z - 0.1f;
    const Vec3 end(skin.HalfWidthAt(behind, corner.y), corner.y, behind);
    frame.Add(Tube({corner, end}, 0.018f, 4).Paint(Iron).Mirror());
    craft.lookouts.push_back(frame);
}

void AddChinGun(Blueprint& craft, Vec3 ring, float length) {
    StationPlace place{.mount = Mount::LightCannon,
                       .ring = ring,
                       .cradle = ring - Vec3(0, 0.26f, 0),
                       .lowestPitch = -50,
                       .highestPitch = 12};
    place.muzzle = place.cradle + Vec3(0, 0, length);
    // The camera is ahead of the barrels and of the nose, which would both block its view.
    place.sight = place.muzzle + Vec3(0, 0.2f, 0.1f);
    Station bones;
    bones.ring = craft.AddBone(place.ring);
    bones.cradle = craft.AddBone(place.cradle, bones.ring);
    bones.barrel = craft.AddBone(place.cradle, bones.cradle);
    craft.Add(Cylinder(0.24f, 0.14f, 10)
                  .Move({0, -0.04f, 0})
                  .Add(BoxBetween({0.12f, -0.34f, -0.14f}, {0.17f, -0.08f, 0.14f}).Mirror())
                  .Move(ring),
              bones.ring);
    craft.Add(BoxBetween({-0.1f, -0.08f, -0.3f}, {0.1f, 0.08f, 0.3f}, 0.02f).Paint(Iron).Move(place.cradle),
              bones.cradle);
    const Shape barrel = Rod({0.035f, 0, 0.2f}, {0.035f, 0, length}, 0.018f, 5).RepeatAround(3, Along::Z);
    craft.Add(
        Shape(barrel).Add(Rod({0, 0, length - 0.2f}, {0, 0, length - 0.14f}, 0.07f, 6)).Paint(Shade).Move(place.cradle),
        bones.barrel);
    AddDistantBarrel(craft, place, bones, 0.04f, Iron);
    craft.chinGunBones = bones;
    craft.places.chinGun = place;
}

void AddArmedWings(Blueprint& craft, Vec3 root, Vec3 tip, float chord) {
    constexpr int RocketsInPod = 7;
    const auto section = [&](Vec3 at, float scale) {
        const float half = chord * scale / 2;
        return Path{at + Vec3(0, 0, half), at + Vec3(0, 0.07f, half * 0.3f), at + Vec3(0, 0.03f, -half),
                    at + Vec3(0, -0.05f, half * 0.3f)};
    };
    craft.Add(Loft({section(root, 1), section(tip, 0.8f)}).Mirror());
    const Vec3 pod = glm::mix(root, tip, 0.5f) - Vec3(0, 0.42f, 0);
    const Vec3 rack = tip - Vec3(0.06f, 0.34f, 0);
    craft.Add(Rod(pod - Vec3(0, 0, 0.8f), pod + Vec3(0, 0, 0.72f), 0.2f, 9)
                  .Add(Facing(Polygon(Section(EllipseOutline(Vec2(0.18f), 9), Along::Z, pod + Vec3(0, 0, 0.73f))),
                              Axis::Forward)
                           .Paint(Shade))
                  .Add(BoxBetween(pod + Vec3(-0.04f, 0.15f, -0.3f), pod + Vec3(0.04f, 0.44f, 0.3f)))
                  .Add(BoxBetween(rack + Vec3(-0.04f, -0.14f, -0.5f), rack + Vec3(0.04f, 0.34f, 0.4f)))
                  .Mirror());
    for (const float side : {-1.0f, 1.0f}) {
        for (int rocket = 0; rocket < RocketsInPod; ++rocket) {
            const float angle = 2 * Pi * static_cast<float>(rocket) / (RocketsInPod - 1);
            const Vec3 tube = rocket == 0 ? Vec3(0) : Vec3(std::sin(angle), std::cos(angle), 0) * 0.11f;
            craft.places.rockets.push_back({(pod + tube) * Vec3(side, 1, 1) + Vec3(0, 0, 0.66f)});
        }
        for (const Vec3& rail :
             {Vec3(-0.15f, 0.06f, 0), Vec3(0.15f, 0.06f, 0), Vec3(-0.15f, -0.17f, 0), Vec3(0.15f, -0.17f, 0)}) {
            craft.places.missiles.push_back({(rack + rail) * Vec3(side, 1, 1)});
        }
    }
}

Shape Skids(float halfWidth, float back, float front, float belly) {
    constexpr float Radius = 0.05f;
    Shape skids = Tube({{halfWidth, Radius, back},
                        {halfWidth, Radius, front - 0.35f},
                        {halfWidth, Radius + 0.08f, front - 0.1f},
                        {halfWidth, Radius + 0.26f, front}},
                       Radius, 5);
    skids.Mirror();
    for (const float z : {Lerp(back, front, 0.22f), Lerp(back, front, 0.74f)}) {
        skids.Add(Tube({{halfWidth, Radius, z},
                        {halfWidth * 0.8f, belly * 0.6f, z},
                        {halfWidth * 0.4f, belly + 0.03f, z},
                        {-halfWidth * 0.4f, belly + 0.03f, z},
                        {-halfWidth * 0.8f, belly * 0.6f, z},
                        {-halfWidth, Radius, z}},
                       Radius * 0.9f, 5));
    }
    return skids.Paint(Iron);
}

void AddLandingWheels(Blueprint& craft, Vec3 ground, Vec3 hip, float radius, const std::optional<Pose>& folded) {
    const Vec3 center = ground + Vec3(0, radius, 0);
    Shape wheel = Wheel({.radius = radius, .width = radius * 0.6f, .rim = 0.5f, .sides = 10}).Move(center);
    wheel.Add(Rod(center - Vec3(radius * 0.35f, 0, 0), hip, 0.055f, 5).Paint(Steel));
    if (!folded) {
        craft.Add(wheel.Mirror());
        return;
    }
    for (const float side : {1.0f, -1.0f}) {
        const Vec3 mirror(side, 1, 1);
        const Quat& turn = folded->rotation;
        const int bone = craft.AddBone(hip * mirror);
        craft.Add(Shape(wheel).Scale(mirror), bone);
        craft.gear.push_back({bone, {folded->position * mirror, Quat(turn.w, turn.x, side * turn.y, side * turn.z)}});
    }
}

}  // namespace Content::Vehicles
