#include "content/screens/controls/sights.h"

#include "content/pictures/painted.h"
#include "content/screens/kit/kit.h"
#include "game/match/soldier/weapon/scope_overlay.h"

namespace Content {

using Kestrum::Morvask2::Player::Weapon::ScopeOverlay;

namespace {

constexpr Vec2 Middle{0.5f, 0.5f};
constexpr Vec2 Down{0, 1};
constexpr Vec2 Across{1, 0};
constexpr std::array<Vec2, 4> Arms{Across, Down, Vec2(-1, 0), Vec2(0, -1)};

// Relative to a scope picture's side.
constexpr float LensRadius = 0.47f;
constexpr float Hair = 0.0018f;
constexpr float Post = 0.008f;

constexpr Color Rim = Colors::Black.WithAlpha(0.65f);
constexpr Color Etched{0.02f, 0.02f, 0.02f, 0.95f};
constexpr Color Lit = Color::Hex(0xFF3B2A);

Ui::Picture Sight(const std::string& name, int side, void (*paint)(Painter&)) {
    return Painted("sights/" + name, [paint](Painter painter) { paint(painter); }, side);
}

/// Returns the side in pixels of a picture that is `side` canvas units wide. Big screens enlarge it, so it needs more
/// pixels than units.
constexpr int DetailOf(float side) {
    return 2 * static_cast<int>(side);
}

void Spoke(Painter& painter, Vec2 direction, float from, float to, float width) {
    painter.Line({Middle + direction * from, Middle + direction * to}, width);
}

/// A short line across a spoke.
void Tick(Painter& painter, Vec2 direction, float at, float halfLength) {
    const Vec2 side = Vec2(direction.y, direction.x) * halfLength;
    painter.Line({Middle + direction * at - side, Middle + direction * at + side}, Hair);
}

/// Darkens the glass towards the tube, and hides everything outside it.
void Tube(Painter& painter) {
    painter.Shade([](Vec2 point) {
        const float radius = glm::distance(point, Middle);
        const float shade = 0.04f + 0.7f * std::pow(InverseLerp(0.3f, LensRadius, radius), 3.0f);
        return Colors::Black.WithAlpha(std::max(shade, SmoothStep(LensRadius - 0.004f, LensRadius, radius)));
    });
    painter.Use(Color::Hex(0x1B2026)).Ring(Middle, LensRadius + 0.008f, 0.006f);
}

void HairsAndPosts(Painter& painter, float hairsFrom, float postsFrom) {
    for (const Vec2& arm : Arms) {
        Spoke(painter.Use(Etched), arm, hairsFrom, postsFrom, Hair);
        Spoke(painter, arm, postsFrom, LensRadius, Post);
    }
}

void PaintChevronScope(Painter& painter) {
    HairsAndPosts(painter, 0.04f, 0.3f);
    for (int mark = 1; mark <= 4; ++mark) {
        Tick(painter, Down, 0.05f * static_cast<float>(mark), 0.035f - 0.006f * static_cast<float>(mark));
    }
    painter.Use(Lit).Line({Middle + Vec2(-0.014f, 0.02f), Middle, Middle + Vec2(0.014f, 0.02f)}, 2 * Hair);
    Tube(painter);
}

void PaintDottedScope(Painter& painter) {
    HairsAndPosts(painter, 0, 0.25f);
    for (const Vec2& arm : Arms) {
        for (int dot = 1; dot <= 4; ++dot) {
            painter.Disc(Middle + arm * (0.05f * static_cast<float>(dot)), 0.0038f);
        }
    }
    painter.Use(Lit).Disc(Middle, 0.003f);
    Tube(painter);
}

void PaintLadderScope(Painter& painter) {
    HairsAndPosts(painter, 0.012f, 0.35f);
    for (const Vec2& arm : Arms) {
        for (int mark = 1; mark <= 12; ++mark) {
            Tick(painter, arm, 0.025f * static_cast<float>(mark), mark % 4 == 0 ? 0.016f : 0.006f);
        }
    }
    painter.Use(Lit).Disc(Middle, 0.003f);
    Tube(painter);
}

}  // namespace

Ui::Node Crosshair() {
    constexpr float Side = 56;
    const Ui::Picture picture = Sight("Crosshair", DetailOf(Side), [](Painter& painter) {
        // Light strokes with a dark rim, which show against sky and shadow alike.
        for (const auto& [color, width] : {std::pair(Rim, 3.4f), std::pair(Colors::White, 1.6f)}) {
            painter.Use(color);
            for (const Vec2& arm : Arms) {
                // At a distance of 40 m, a standing man fits into the gap with his rifle.
                const float from = arm.x != 0 ? 12 : 20;
                Spoke(painter, arm, from / Side, (from + 6) / Side, width / Side);
            }
        }
    });
    return PictureBox(picture).Named("Crosshair").Size(Side).Anchor(At::Center);
}

Ui::Node ObstacleMark() {
    constexpr float Side = 32;
    const Ui::Picture picture = Sight("Obstacle mark", DetailOf(Side), [](Painter& painter) {
        constexpr float Radius = 11 / Side;
        const Vec2 end = Normalized(Vec2(1, 1)) * Radius;
        for (const auto& [color, width] : {std::pair(Rim, 5.5f), std::pair(Colors::White, 2.8f)}) {
            painter.Use(color).Ring(Middle, Radius, width / Side);
            painter.Line({Middle - end, Middle + end}, width / Side);
        }
    });
    return PictureBox(picture).Named("Obstacle mark").Size(Side).Anchor(At::Center);
}

Ui::Node HitMarker() {
    constexpr float Side = 64;
    // The wedges open outwards and leave the middle free, so that the target stays visible. `growth` is in canvas
    // units.
    const auto wedge = [](Vec2 corner, float growth) {
        const Vec2 way = Normalized(corner) / Side;
        const Vec2 end = Middle + way * (30 + growth);
        const Vec2 across = Vec2(-way.y, way.x) * (1.3f + 1.0f * growth);
        return std::vector{Middle + way * (23 - 3 * growth), end + across, end - across};
    };
    constexpr std::array Corners{Vec2(1, 1), Vec2(1, -1), Vec2(-1, 1), Vec2(-1, -1)};
    const auto fill = [wedge, Corners](Painter painter) {
        for (const Vec2& corner : Corners) {
            painter.Polygon(wedge(corner, 0));
        }
    };
    // The edge makes the red of a headshot visible to players who see red badly.
    const auto edge = [wedge, Corners](Painter painter) {
        for (const auto& [color, growth] : {std::pair(Rim, 1.5f), std::pair(Colors::White, 0.5f)}) {
            for (const Vec2& corner : Corners) {
                std::vector<Vec2> outline = wedge(corner, growth);
                outline.push_back(outline.front());
                painter.Use(color).Line(outline, 1.1f / Side);
            }
        }
    };
    return PictureBox(Painted("sights/Hit marker", fill, DetailOf(Side)))
        .Named("Hit marker")
        .Size(Side)
        .Anchor(At::Center)
        .Children(PictureBox(Painted("sights/Hit marker edge", edge, DetailOf(Side))))
        .Hidden();
}

ScopeOverlay& AddScopeOverlay(Entity& parent) {
    constexpr int Resolution = 1024;
    ScopeOverlay& overlay = parent.Add<ScopeOverlay>();
    overlay.AllScopeTextures = {Sight("Scope 4x", Resolution, PaintChevronScope),
                                Sight("Scope 6x", Resolution, PaintDottedScope),
                                Sight("Scope 8x", Resolution, PaintLadderScope)};
    // The scope's picture is a square in the middle. Black bars fill the rest of the screen, and overlap the picture so
    // that there is no gap.
    const float side = Ui::Canvas::DesignSize.y;
    const Ui::Node canvas = Screen("ScopeCanvas", Theme::Order::Hud - 2).AttachTo(parent);
    for (const Vec2& arm : Arms) {
        canvas.Children(Block(Colors::Black).Size(4 * side).Anchor(At::Center, arm * (2.5f * side - 2)));
    }
    canvas.Children(PictureBox().Size(side).Anchor(At::Center).Bind(overlay.ScopeImage))
        .Hidden()
        .Bind(overlay.ScopeCanvas);
    return overlay;
}

}  // namespace Content
