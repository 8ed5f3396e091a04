/*
 * Builds the stage of the clan's flag as one inactive entity, so that a single switch shows or
 * hides the pole, flag, light and camera. The shapes are computed here and passed to DeferMesh as
 * functions, for renderers that start without a mesh. ClanFlag3D gets the cloth's renderer and the
 * badge contents.
 */
#include "content/scenes/menu/clan_stage.h"

#include "content/maps/camp/camp_props.h"
#include "content/models/deferred_mesh.h"
#include "content/pictures/badges.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene.h"
#include "game/menu/clan/clan_flag_3d.h"

namespace Content {
namespace {

// The light is placed relative to this point, but the camera is not, so moving the pole also moves
// the flag in the view.
constexpr Vec3 PoleAt{-2.42f, -0.07f, 1};
constexpr float PoleHeight = 2.85f;
constexpr float FlagSide = 1.13f;

Shape Pole() {
    return Camp::FlagPole(PoleHeight);
}

/// A square flag, which shows the whole badge. Its edge at x = 0 is fixed, and u says how freely the cloth waves.
Shape Flag() {
    constexpr int Columns = 16;
    constexpr int Rows = 4;
    // The grid has 5 rows of 17 points. It is finer along x, because the cloth bends in that
    // direction.
    std::vector<Path> rows(Rows + 1);
    for (int row = 0; row <= Rows; ++row) {
        for (int column = 0; column <= Columns; ++column) {
            rows[row].push_back({FlagSide * column / Columns, -FlagSide * row / Rows, 0});
        }
    }
    // The texture coordinates are taken from the flat sheet, before Deform, or the sag would shift
    // the badge. At the free edge, x = 1.13, the cloth hangs about 0.064 lower; at x = 0 neither
    // term moves it.
    return Sheet(rows).MapUv([](Vec3 point) { return Vec2(point.x, -point.y) / FlagSide; }).Deform([](Vec3 point) {
        return point + Vec3(0, -0.05f * point.x * point.x, 0.05f * std::sin(4 * point.x));
    });
}

MaterialRef Cloth() {
    // This copies the material, so the wave and the two sides do not change the original.
    Material cloth = *BadgeMaterial("ClanFlag", {"Background", "BackgroundColor"}, {"Frame", "FrameColor"},
                                    {"Amblem", "AmblemColor"});
    return cloth.SetFloat(MaterialProperty::Wave, 0.09f).SetTwoSided().Share();
}

}  // namespace

Entity& BuildClanStage() {
    Entity& stage = CreateEntity("Clan stage").SetActive(false);
    Entity& pole = stage.AddChild("Pole").SetLocalPosition(PoleAt);
    DeferMesh(pole.Add<MeshRenderer>(nullptr, std::vector{Material("Camp").Share()}), "clan/pole", {}, Pole);
    // The flag's origin is its upper corner at the pole, so it hangs from 2.75 down to 1.62 above
    // the pole's foot.
    Entity& flag = pole.AddChild("Flag").SetLocalPosition({0.03f, PoleHeight - 0.1f, 0});
    auto& cloth = flag.Add<MeshRenderer>(nullptr, std::vector{Cloth()});
    DeferMesh(cloth, "clan/flag", {}, Flag);

    auto& clanFlag = stage.Add<Kestrum::Morvask2::Clan::ClanFlag3D>();
    clanFlag.squadBadgeContents = BadgeContents();
    clanFlag.flagRenderer = cloth;
    clanFlag.models = {pole};

    // The low sun is behind the flag, so the side toward the camera needs a light.
    stage.AddChild("Light")
        .SetLocalPosition(PoleAt + Vec3(1.2f, 2.8f, -2.6f))
        .Add<Light>(Light::Kind::Point, Color::Hex(0xFFE9CF), 3.2f, 6);

    Camera& camera = stage.AddChild("Camera").SetLocalPose({0, 1.75f, -4.4f}, Euler(-1, 0, 0)).Add<Camera>();
    camera.fieldOfView = 36;
    camera.shadowRadius = 14;
    camera.shadowFocus = 13;
    return stage;
}

}  // namespace Content
