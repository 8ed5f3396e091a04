/*
 * Builds the green instruments that a helicopter's crew sees over the view. A typical builder
 * creates a node, puts an instrument component on it, hands that component the soldier, and then
 * binds the visible children to the component's fields. The component must therefore exist before
 * its children are bound. Scales such as degrees per unit come from the component classes, so the
 * drawn marks and the code that reads the soldier share one constant. PilotAvionics gathers the
 * pilot's set in a hidden stack that its gate component controls, while HeadingAvionics leaves its
 * visibility to the caller.
 */
#include "content/screens/controls/avionics.h"

#include <fmt/format.h>

#include "content/pictures/painted.h"
#include "content/screens/kit/kit.h"
#include "game/match/hud/helicopter_avionics.h"
#include "game/match/soldier/player_behaviour.h"

namespace Content {

using namespace Kestrum::Morvask2::UI;
using Soldier = Ref<Kestrum::Morvask2::Player::PlayerBehaviour>;

namespace {

constexpr Color Phosphor = Color::Hex(0xA8FFB0);

template <class Instrument>
Ref<Instrument> Add(const Ui::Node& node, const Soldier& soldier) {
    const Ref<Instrument> instrument = node.Add<Instrument>();
    instrument->playerBehaviour = soldier;
    return instrument;
}

/// A mark that a component of the type `Instrument` moves across the screen.
template <class Instrument>
Ui::Node Mark(const char* name, float size, const Soldier& soldier, std::function<void(Painter)> draw) {
    // The component goes on the picture's own node, so one node is both the mark and its
    // instrument.
    const Ui::Node mark = PictureBox(Painted(std::string("hud/") + name, std::move(draw)));
    Add<Instrument>(mark, soldier);
    return mark.Named(name).Tint(Phosphor).Size(size).Anchor(At::Center);
}

void PaintBoresight(Painter painter) {
    // A level line with a W in the middle, whose central peak lies exactly on the picture's
    // centre. At a size of 72 the stroke is about 2.5 units wide.
    painter.Line(
        {{0.1f, 0.5f}, {0.36f, 0.5f}, {0.43f, 0.62f}, {0.5f, 0.5f}, {0.57f, 0.62f}, {0.64f, 0.5f}, {0.9f, 0.5f}},
        0.035f);
}

void PaintVelocity(Painter painter) {
    // The strokes start where the ring is: 0.28 is 0.5 - 0.22, and 0.72 is 0.5 + 0.22. There is
    // none below, so the mark shows which way is up.
    painter.Ring({0.5f, 0.5f}, 0.22f, 0.06f);
    painter.Line({{0.05f, 0.5f}, {0.28f, 0.5f}}, 0.06f).Line({{0.72f, 0.5f}, {0.95f, 0.5f}}, 0.06f);
    painter.Line({{0.5f, 0.05f}, {0.5f, 0.28f}}, 0.06f);
}

/// A line of the pitch ladder, with a gap in the middle and the degrees at both ends.
Ui::Node Rung(int degrees) {
    const bool isHorizon = degrees == 0;
    // The horizon is 340 wide with halves of 120, which leaves a gap of 100. The other rungs are
    // 200 wide with halves of 56, which leaves 88.
    const float length = isHorizon ? 120 : 56;
    const auto half = [&](Vec2 end) {
        return Block(Phosphor.WithAlpha(isHorizon ? 0.9f : 0.6f)).Size(length, 2).Anchor(end);
    };
    const Ui::Node rung = Stack(half(At::Left), half(At::Right));
    if (!isHorizon) {
        const auto figure = [&](Vec2 end, float beyond) {
            return Label(Raw(std::to_string(std::abs(degrees))))
                .FontSize(Theme::SmallText)
                .Tint(Phosphor.WithAlpha(0.8f))
                .Anchor(end, {beyond, 0});
        };
        // Offsets count inwards from the edge, so the same -26 puts each figure outside its own
        // end. The figures have no sign: the rungs for -30 and 30 both read 30.
        rung.Children(figure(At::Left, -26), figure(At::Right, -26));
    }
    return rung.Size(isHorizon ? 340 : 200, 20)
        .Anchor(At::Center, {0, static_cast<float>(degrees) * HorizontalCompass::UnitsPerDegree});
}

Ui::Node Ladder(const Soldier& soldier) {
    constexpr int Steepest = 60;  // degrees
    constexpr int Step = 10;
    const Ui::Node rungs = Stack().Size(340, 20).Anchor(At::Center);
    // Gives 13 rungs. Steepest must stay a multiple of Step, or the loop misses 0 and there is no
    // horizon.
    for (int degrees = -Steepest; degrees <= Steepest; degrees += Step) {
        rungs.Children(Rung(degrees));
    }
    const Ui::Node ladder = Stack().Named("Pitch ladder").Size(360, 300).Anchor(At::Center).Clipped();
    const Ref<HorizontalCompass> compass = Add<HorizontalCompass>(ladder, soldier);
    // Two nested nodes, one for each image of the compass, so that each can be changed without the
    // other. The clipping window encloses both and is bound to neither, so it stays in place.
    return ladder.Children(
        Stack(rungs.Bind(compass->compassImage)).Size(360, 300).Anchor(At::Center).Bind(compass->horizontalImage));
}

Ui::Node HeadingTape(const Soldier& soldier) {
    constexpr int Step = 15;     // degrees
    constexpr int Overlap = 45;  // how far the tape goes on beyond north, to seem endless (degrees)
    const Color ink = Phosphor.WithAlpha(0.8f);
    const Ui::Node marks = Stack().Size(300, 40).Anchor(At::Center);
    // Runs from -45 to 405, which makes 31 marks. The overlap hides the tape's ends only while 45
    // * UnitsPerDegree is at least half the window's width, 150 units.
    for (int degrees = -Overlap; degrees <= 360 + Overlap; degrees += Step) {
        const float place = static_cast<float>(degrees) * HelicopterHUDMultiCompass::UnitsPerDegree;
        // Adding 360 first keeps the remainder positive, because % keeps the sign in C++: -45
        // becomes 315, 360 becomes 000 and 405 becomes 045.
        const std::string heading = fmt::format("{:03}", (degrees + 360) % 360);
        marks.Children(Label(Raw(heading)).FontSize(Theme::SmallText).Tint(ink).Anchor(At::Center, {place, 8}),
                       Block(ink).Size(2, 10).Anchor(At::Center, {place, -12}));
    }
    const Ui::Node tape = Stack().Named("Heading tape").Size(300, 40).Anchor(At::Center).Clipped();
    const Ref<HelicopterHUDMultiCompass> compass = Add<HelicopterHUDMultiCompass>(tape, soldier);
    return tape.Children(marks.Bind(compass->compassImage));
}

/// A framed number beside the middle of the screen.
template <class Instrument>
Ui::Node Figure(const char* name, const Words& unit, Vec2 place, const Soldier& soldier) {
    const Ui::Node box = Row({.gap = 6, .padding = Ui::Edges(Theme::Gap, 2), .justify = Align::Center});
    const Ref<Instrument> instrument = Add<Instrument>(box, soldier);
    // The number has a fixed width and is right-aligned, so the unit beside it does not shift when
    // the count of digits changes.
    return box.Named(name)
        .Border(Phosphor.WithAlpha(0.7f), 2)
        .Background(Theme::Ink.WithAlpha(0.25f))
        .Children(Value().Strong().FontSize(24).Tint(Phosphor).Width(56).RightAligned().Bind(instrument->text),
                  Label(unit).FontSize(Theme::SmallText).Tint(Phosphor.WithAlpha(0.8f)))
        .Anchor(At::Center, place);
}

Ui::Node Torque(Vec2 place, const Soldier& soldier) {
    const Ui::Node gauge = Column({.gap = 4, .align = Align::Center});
    const Ref<HelicopterTorque> torque = Add<HelicopterTorque>(gauge, soldier);
    return gauge.Named("Torque")
        .Children(Label("instrumentTorque").FontSize(Theme::SmallText).Tint(Phosphor.WithAlpha(0.8f)),
                  Bar(0, Phosphor).Width(96).Bind(torque->torqueImage),
                  Value().FontSize(Theme::SmallText).Tint(Phosphor).Width(48).Centered().Bind(torque->torqueText))
        .Anchor(At::Center, place);
}

}  // namespace

Ui::Node HeadingAvionics(const Soldier& soldier) {
    return Column({.gap = 4, .align = Align::Center}, HeadingTape(soldier),
                  Figure<HelicopterCompass>("Heading", Raw("°"), {}, soldier))
        .Anchor(At::Top, {0, Theme::Margin});
}

Ui::Node PilotAvionics(const Soldier& soldier) {
    // The ladder reaches 180 units from the middle, so a box centred at 256 has 76 units for its
    // inner half.
    constexpr float Beside = 256;
    const Ui::Node holder = Stack().Named("Pilot's instruments");
    // The gate sits on the holder and not on the stack that it shows, so hiding the instruments
    // leaves the gate's own node visible.
    const Ref<HelicopterSpecialDriverHUD> gate = holder.Add<HelicopterSpecialDriverHUD>();
    gate->playerBehaviour = soldier;
    return holder.Children(Stack(Ladder(soldier), Mark<HelicopterBoresight>("boresight", 72, soldier, PaintBoresight),
                                 Mark<HelicopterVelocityMarker>("velocity", 32, soldier, PaintVelocity),
                                 Figure<HelicopterSpeedometer>("Air speed", "km", {-Beside, 40}, soldier),
                                 Figure<HelicopterAltitude>("Height", Raw("m"), {Beside, 40}, soldier),
                                 Torque({Beside, -40}, soldier))
                               .Hidden()
                               .Bind(gate->canvas));
}

}  // namespace Content
