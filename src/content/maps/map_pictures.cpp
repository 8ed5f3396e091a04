#include "content/maps/map_pictures.h"

#include "content/maps/maps.h"
#include "content/maps/places/blueprints.h"
#include "engine/core/cache.h"
#include "engine/render/material.h"
#include "engine/render/photograph.h"
#include "engine/render/sky.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

constexpr float ClearAir = 0.0011f;  ///< fog density
constexpr float MorningHour = 9;
constexpr float AfternoonHour = 15.5f;
constexpr float ChartAltitude = 320;  ///< m

/// A rectangle that marks a patch on a chart, and is `margin` m larger on each side. It floats just below the chart's
/// camera, where higher layers hide lower ones.
Shape Mark(const Patch& patch, float margin, int layer, Color color) {
    const Vec2 half = patch.halfSize + margin;
    const float height = ChartAltitude - 10 + static_cast<float>(layer);
    return Panel({{-half.x, 0, -half.y}, {half.x, 0, -half.y}, {half.x, 0, half.y}, {-half.x, 0, half.y}}, Axis::Up,
                 color)
        .Rotate({0, patch.yaw, 0})
        .Move({patch.center.x, height, patch.center.y});
}

/// Draws roads and buildings on a chart, because from high above, dirt roads and mud houses look like the ground.
void AddChartMarks(const Blueprint& blueprint, Entity& chart) {
    constexpr Color Ink = Color::Hex(0x40382E);
    if (blueprint.sites.tasks.empty()) {
        return;
    }
    Shape marks;
    for (const Road& road : blueprint.roads) {
        for (std::size_t piece = 0; piece + 1 < road.route.size(); ++piece) {
            const Patch stretch = Patch::Stroke(road.route[piece], road.route[piece + 1], 0);
            marks.Add(Mark(stretch, road.width * 0.3f + 0.6f, 0, Ink.Shaded(1.5f)))
                .Add(Mark(stretch, road.width * 0.3f, 1, Color::Hex(0xDACBA6)));
        }
    }
    for (const Patch& building : blueprint.buildings) {
        marks.Add(Mark(building, 0.5f, 2, Ink)).Add(Mark(building, -0.3f, 3, Color::Hex(0xE9E6DE)));
    }
    chart.Add<MeshRenderer>(marks.ToSharedMesh(), Material("Ink", Shading::Unlit).Share()).shadows = Shadows::Off;
}

/// What a picture shows of a map, decided once the map is laid out.
struct Shot {
    Pose camera;
    Lens lens;
    float hour = 12;
    bool isChart = false;     ///< Without fog, and with roads and buildings drawn on it.
    std::optional<int> task;  ///< The task whose props show.
};

using ShotChoice = std::function<Shot(const Blueprint&)>;

/// A picture of a map. When it is first shown, the map is laid out, and `choose` places the camera.
TextureRef Picture(MapId map, const std::string& name, glm::ivec2 size, const ShotChoice& choose) {
    const std::string key = "maps/" + std::to_string(static_cast<int>(map)) + "/" + name;
    return Cached<Texture>(key, [&] {
        return Photograph(key, size, [map, choose](Entity& root) {
            const Blueprint& blueprint = BlueprintOf(map);
            const Shot shot = choose(blueprint);
            BuildLandscape(blueprint, root, shot.isChart);
            blueprint.scenery.BuildMeshes(root);
            if (shot.task) {
                blueprint.taskProps.at(*shot.task).BuildMeshes(root);
            }
            Sky& sky = root.Add<Sky>(shot.hour);
            sky.dazzle = 1;
            if (shot.isChart) {
                sky.fog = false;
                AddChartMarks(blueprint, root.AddChild("Chart"));
            } else {
                sky.fogDensity = ClearAir;
                sky.clouds = blueprint.pictureClouds;
            }
            return PhotoSetup{.lens = shot.lens, .camera = shot.camera};
        });
    });
}

Lens ScenicLens(float fieldOfView) {
    return {.fieldOfView = fieldOfView,
            .nearPlane = 1,
            .farPlane = SkylineDistance,
            .shadowRadius = 110,
            .shadowFocus = 80};
}

Shot Overview(const Blueprint& blueprint) {
    return {blueprint.sites.overview, ScenicLens(42), blueprint.pictureHour};
}

Shot TopDown(const Blueprint& blueprint) {
    const Rect area = blueprint.sites.area;
    return {.camera = {{area.Center().x, ChartAltitude, area.Center().y}, Euler(90, 0, 0)},
            .lens = {.orthographicHeight = area.Size().y,
                     .nearPlane = 1,
                     .farPlane = 2 * ChartAltitude,
                     .shadowRadius = area.Size().y * 0.75f,
                     .shadowFocus = ChartAltitude},
            .hour = AfternoonHour,
            .isChart = true};
}

}  // namespace

TextureRef TopDownPicture(MapId map) {
    return Picture(map, "top-down", glm::ivec2(TopDownPictureSize), TopDown);
}

TextureRef LoadingPicture(MapId map) {
    return Picture(map, "loading", {1280, 720}, Overview);
}

TextureRef TaskPicture(MapId map, int task) {
    return Picture(map, "task " + std::to_string(task), {640, 360}, [task](const Blueprint& blueprint) {
        constexpr float Rise = 6;  // m above a soldier's eyes
        const TaskSite& site = blueprint.sites.tasks.at(task);
        const Vec3 eye = site.approach.position + Axis::Up * Rise;
        const Pose camera{eye, LookRotation(site.center + Axis::Up * 4.5f - eye)};
        // The sun stands behind the camera: in the west for a view to the east.
        const float hour = site.center.x > eye.x ? AfternoonHour : MorningHour;
        return Shot{.camera = camera, .lens = ScenicLens(47), .hour = hour, .task = task};
    });
}

}  // namespace Content::Maps
