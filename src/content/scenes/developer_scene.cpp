/*
 * Builds a test scene with a camera, a sky, a rippling flag, two groups of debug panels and a
 * title banner. The debug components get their renderer, list entries or label here. One button
 * swaps the two groups of panels.
 */
#include "content/scenes/developer_scene.h"

#include "content/pictures/flags.h"
#include "content/screens/kit/kit.h"
#include "content/screens/startup/title.h"
#include "engine/mesh/primitives.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/sky.h"
#include "game/base/developer/debug_panels.h"
#include "game/base/developer/developer_tools.h"

namespace Content {
namespace {

using namespace Kestrum::Developer;

void AddFlag() {
    constexpr Vec2 Size{2, 1.5f};  // m
    constexpr float Ripple = 0.07f;
    constexpr float PoleHeight = 6;
    Shape cloth = Polygon({{0, 0, 0}, {0, Size.y, 0}, {Size.x, Size.y, 0}, {Size.x, 0, 0}});
    // The rectangle is divided into pieces of about 0.125 m, because four corners alone could not
    // show ripples. The UVs are taken from the flat cloth, before it is deformed. V is flipped, so
    // the top edge at y = 1.5 gets 0.
    cloth.Subdivide(Size.y / 12)
        .MapUv([&](Vec3 point) { return Vec2(point.x / Size.x, 1 - point.y / Size.y); })
        .Deform([&](Vec3 point) {
            // The factor `point.x` holds the cloth still at the pole, where x is 0. At the free
            // edge, where x is 2, it moves by up to 0.14 m.
            return point + Axis::Forward * (std::sin(point.x * 6 + point.y * 2) * Ripple * point.x);
        })
        .Smooth();

    // The cloth spans 0..2 by 0..1.5, so this offset centres it in front of the camera, which
    // stays at the origin.
    Entity& flag = CreateEntity("Flag").SetLocalPosition({-Size.x / 2, -Size.y / 2, 3});
    flag.Add<RenderScene>().flagRenderer = flag.Add<MeshRenderer>(cloth.ToSharedMesh(), FlagPatchMaterial());
    flag.AddChild("Pole").Add<MeshRenderer>(
        Rod({0, -PoleHeight, 0}, {0, Size.y + 0.1f, 0}, 0.03f).Paint(Theme::Muted).ToSharedMesh());
}

void AddPanels() {
    Entity& effects = CreateEntity("Post effects");
    effects.Add<PostEffect>("Vignette", Grading{.vignette = 0.5f});
    // Both special views start disabled, so the scene first shows only the vignette.
    effects.Add<PostEffect>("Night vision", Gradings::NightVision).SetEnabled(false);
    effects.Add<PostEffect>("Thermal", Gradings::Thermal).SetEnabled(false);
    effects.Add<PostEffectTest>();

    // The panels share the left edge, so one is shown at a time.
    const Ref<Entity> first = effects;
    const Ref<Entity> second = CreateEntity("Labelled elements").SetActive(false);
    second->Add<DynamicElementsWithLabels>().elementList = {{.name = "Switch"},
                                                            {.name = "Level", .type = ElementType::Slider}};
    const auto swap = [first, second] {
        // The second line reads the state that the first has just set, so exactly one group stays
        // on. If `first` is on, `second` is turned on and then `first` off. The next click
        // reverses this.
        second->SetActive(first->IsActiveSelf());
        first->SetActive(!second->IsActiveSelf());
    };
    Screen("Developer")
        .Children(
            Button(Raw("Other panel")).OnClick(first, swap).Anchor(At::BottomLeft, {Theme::Margin, Theme::Margin}),
            Label(Raw("Space shows another flag")).Shadowed().Anchor(At::Bottom, {0, Theme::Margin}),
            VersionLabel().Tint(Theme::Text).Shadowed().Anchor(At::BottomRight, {Theme::Margin, Theme::Margin}));
}

void Build() {
    CreateEntity("Camera").Add<Camera>();
    CreateEntity("Sky").Add<Sky>(15);
    AddFlag();
    AddPanels();

    // The Notice order puts the banner in front of the developer screen, which does not ask for an
    // order.
    const Ui::Node banner = Screen("Development canvas", Theme::Order::Notice);
    banner.Children(Value()
                        .Heading()
                        .Shadowed()
                        .Tint(Theme::Accent)
                        .Anchor(At::Top, {0, Theme::Margin})
                        .Bind(banner.Add<DevlopmentCanvas>()->mainTitle));
}

}  // namespace

SceneDefinition DeveloperScene() {
    return {DeveloperSceneName, Build};
}

}  // namespace Content
