#include "content/screens/controls/gun_sights.h"

#include <fmt/format.h>

#include "content/pictures/painted.h"
#include "content/screens/kit/kit.h"
#include "game/match/hud/vehicle_weapon_hud.h"

namespace Content {

using Kestrum::Morvask2::UI::RemoteWeaponInformation;
using Kestrum::Morvask2::UI::VehicleWeaponHud;

namespace {

constexpr Vec2 Middle{0.5f, 0.5f};
constexpr Color Phosphor = Color::Hex(0xC4FFC8);  ///< for sights on a screen
constexpr Color Amber = Color::Hex(0xFFCB6B);     ///< for lit reticles

/// Draws light strokes with a dark edge, which are visible against sky and shadow. Points are relative to the middle, x
/// to the right and y down, in units of the picture's side.
class Reticle {
public:
    Reticle(Painter painter, Color color, float width) : painter(painter), color(color), width(width) {}

    Reticle& Line(const std::vector<Vec2>& points) {
        lines.emplace_back();
        for (const Vec2& point : points) {
            lines.back().push_back(Middle + point);
        }
        return *this;
    }
    /// Adds a line and its mirror image.
    Reticle& Pair(const std::vector<Vec2>& points) {
        std::vector<Vec2> twin = points;
        for (Vec2& point : twin) {
            point.x = -point.x;
        }
        return Line(points).Line(twin);
    }
    Reticle& Dot() {
        hasDot = true;
        return *this;
    }
    Reticle& Ring(float radius) {
        rings.push_back(radius);
        return *this;
    }
    void Draw() {
        Stroke(Colors::Black.WithAlpha(0.6f), 2.4f * width);
        Stroke(color, width);
    }

private:
    void Stroke(Color ink, float thickness) {
        constexpr float DotRadius = 0.6f;  ///< In line widths. The dot is small enough not to hide a head at 40 m.
        painter.Use(ink);
        if (hasDot) {
            painter.Disc(Middle, DotRadius * thickness);
        }
        for (const float radius : rings) {
            painter.Ring(Middle, radius, thickness);
        }
        for (const std::vector<Vec2>& line : lines) {
            painter.Line(line, thickness);
        }
    }

    Painter painter;
    Color color;
    float width;
    std::vector<std::vector<Vec2>> lines;
    std::vector<float> rings;
    bool hasDot = false;
};

/// Adds marks below the middle, for shells that drop and targets that move.
void AddLadder(Reticle& reticle, int marks, float spacing, float halfLength) {
    for (int mark = 1; mark <= marks; ++mark) {
        const float y = spacing * static_cast<float>(mark);
        const float half = halfLength * (mark % 2 == 0 ? 1 : 0.55f);
        reticle.Line({{-half, y}, {half, y}});
    }
}

void AddCorners(Reticle& reticle, float half, float arm) {
    for (const float y : {-half, half}) {
        const float inwards = y < 0 ? arm : -arm;
        reticle.Pair({{half - arm, y}, {half, y}, {half, y + inwards}});
    }
}

/// An iron ring, which helps to aim ahead of a moving target.
void PaintRingSight(Painter& painter, int step) {
    Reticle reticle(painter, Colors::White, 0.0075f);
    reticle.Dot().Ring(0.16f).Pair({{0.16f, 0}, {0.26f, 0}}).Line({{0, 0.16f}, {0, 0.26f}});
    if (step > 0) {
        reticle.Ring(0.38f).Line({{0, 0.26f}, {0, 0.38f}}).Pair({{0.26f, 0}, {0.38f, 0}});
    }
    reticle.Draw();
}

/// Two rings, for the heavy gun's longer reach.
void PaintWheelSight(Painter& painter, int step) {
    Reticle reticle(painter, Colors::White, 0.006f);
    reticle.Dot().Ring(0.1f).Ring(0.3f);
    for (const Vec2& arm : {Vec2(1, 1), Vec2(-1, 1), Vec2(1, -1), Vec2(-1, -1)}) {
        reticle.Line({arm * 0.071f, arm * 0.212f});
    }
    if (step > 0) {
        reticle.Ring(0.45f);
        AddLadder(reticle, 3, 0.05f, 0.03f);
    }
    reticle.Draw();
}

/// A cross on a screen. The frame shows the part of the view that will fill the screen at the next zoom step.
void PaintScreenSight(Painter& painter, int step) {
    Reticle reticle(painter, Phosphor, 0.006f);
    reticle.Pair({{0.03f, 0}, {0.16f, 0}}).Line({{0, 0.03f}, {0, 0.16f}}).Line({{0, -0.03f}, {0, -0.1f}});
    reticle.Dot();
    if (step < 2) {
        AddCorners(reticle, 0.42f, 0.07f);
    } else {
        AddLadder(reticle, 6, 0.05f, 0.05f);
        reticle.Pair({{0.2f, -0.02f}, {0.2f, 0.02f}}).Pair({{0.3f, -0.02f}, {0.3f, 0.02f}});
    }
    reticle.Draw();
}

void PaintCannonSight(Painter& painter, int step) {
    Reticle reticle(painter, Phosphor, 0.006f);
    reticle.Line({{-0.035f, 0.05f}, {0, 0}, {0.035f, 0.05f}}).Pair({{0.09f, 0}, {0.24f, 0}});
    AddLadder(reticle, 2 + 2 * step, 0.06f, 0.025f);
    if (step < 2) {
        AddCorners(reticle, 0.42f, 0.07f);
    }
    reticle.Draw();
}

/// The shell hits at the tip of the arrow in the middle. The marks beside it help to aim ahead of moving targets.
void PaintTankSight(Painter& painter, int step) {
    Reticle reticle(painter, Amber, 0.0055f);
    reticle.Line({{-0.028f, 0.045f}, {0, 0}, {0.028f, 0.045f}}).Line({{0, 0.06f}, {0, 0.34f}});
    reticle.Pair({{0.08f, 0}, {0.36f, 0}});
    AddLadder(reticle, step == 0 ? 2 : 5, 0.06f, 0.03f);
    for (const float x : {0.12f, 0.2f, 0.36f}) {
        reticle.Pair({{x, -0.03f}, {x, 0}});
    }
    reticle.Draw();
}

/// Has marks for the bearing only, because this sight always stays level.
void PaintPanorama(Painter& painter, int) {
    Reticle reticle(painter, Colors::White, 0.005f);
    reticle.Line({{-0.025f, -0.06f}, {0, 0}, {0.025f, -0.06f}, {-0.025f, -0.06f}}).Pair({{0.05f, 0}, {0.44f, 0}});
    for (int mark = 1; mark <= 8; ++mark) {
        const float x = 0.05f * static_cast<float>(mark);
        reticle.Pair({{x, 0}, {x, mark % 4 == 0 ? 0.04f : 0.02f}});
    }
    reticle.Draw();
}

/// A cross with long arms, for targets that move sideways.
void PaintNoseGunSight(Painter& painter, int step) {
    Reticle reticle(painter, Phosphor, 0.0055f);
    reticle.Dot()
        .Ring(0.05f)
        .Pair({{0.07f, 0}, {0.3f, 0}})
        .Line({{0, 0.07f}, {0, 0.3f}})
        .Line({{0, -0.07f}, {0, -0.16f}});
    for (const float x : {0.14f, 0.22f, 0.3f}) {
        reticle.Pair({{x, -0.015f}, {x, 0.015f}});
    }
    if (step < 2) {
        AddCorners(reticle, 0.42f, 0.07f);
    }
    reticle.Draw();
}

/// A frame around the point that the laser marks.
void PaintMissileSight(Painter& painter, int step) {
    Reticle reticle(painter, Colors::White, 0.006f);
    reticle.Dot().Pair({{0.16f, 0}, {0.4f, 0}}).Line({{0, 0.16f}, {0, 0.4f}}).Line({{0, -0.16f}, {0, -0.4f}});
    AddCorners(reticle, 0.09f + 0.03f * static_cast<float>(step), 0.04f);
    reticle.Draw();
}

struct SightDesign {
    const char* name;
    int zoomSteps;
    float side;  ///< canvas units
    void (*paint)(Painter& painter, int step);
    bool isUnderArmour;
};

/// By the guns' ids.
constexpr SightDesign Designs[] = {
    {"ring", 2, 240, PaintRingSight, false},    {"wheel", 2, 320, PaintWheelSight, false},
    {"screen", 3, 360, PaintScreenSight, true}, {"cannon", 3, 360, PaintCannonSight, true},
    {"tank", 3, 400, PaintTankSight, true},     {"panorama", 1, 480, PaintPanorama, true},
};

/// In the order of the weapons in an attack helicopter's computer.
constexpr SightDesign ComputerDesigns[] = {{"nose gun", 3, 376, PaintNoseGunSight, true},
                                           {"missile", 3, 376, PaintMissileSight, true}};

/// The dark edge of a periscope's window.
Ui::Node Eyepiece() {
    const Ui::Picture frame = Painted("sights/eyepiece", [](Painter painter) {
        painter.Shade([](Vec2 point) {
            const Vec2 fromMiddle = glm::abs(point - Middle) * 2.0f;
            const float edge = std::pow(std::pow(fromMiddle.x, 6.0f) + std::pow(fromMiddle.y, 6.0f), 1 / 6.0f);
            return Colors::Black.WithAlpha(0.85f * SmoothStep(0.86f, 1.02f, edge));
        });
    });
    return Block(Colors::White).Named("Eyepiece").With<Ui::Image>([&](Ui::Image& image) { image.SetPicture(frame); });
}

Ui::Node Sight(const SightDesign& design, std::vector<Ref<Entity>>& crosshairs) {
    constexpr int Resolution = 512;
    const Ui::Node sight = Stack().Named(fmt::format("Sight {}", design.name));
    if (design.isUnderArmour) {
        sight.Children(Eyepiece());
    }
    for (int step = 0; step < design.zoomSteps; ++step) {
        const auto draw = [&design, step](Painter painter) { design.paint(painter, step); };
        const Ui::Picture picture = Painted(fmt::format("sights/gun {} {}", design.name, step), draw, Resolution);
        sight.Children(
            PictureBox(picture).Named("Crosshair").Size(design.side).Anchor(At::Center).Hidden().Bind(crosshairs));
    }
    return sight;
}

}  // namespace

Ui::Node GunSights(VehicleWeaponHud& readings) {
    const Ui::Node all = Stack().Named("Gun sights");
    for (int id = 0; id < std::ssize(Designs); ++id) {
        RemoteWeaponInformation& information = readings.sights.emplace_back();
        information.weaponId = id;
        all.Children(Sight(Designs[id], information.Crosshairs).Hidden().Bind(information.canvas));
    }
    return all;
}

Ui::Node ComputerSight(int weaponSet, std::vector<Ref<Entity>>& crosshairs) {
    return Sight(ComputerDesigns[weaponSet], crosshairs);
}

}  // namespace Content
