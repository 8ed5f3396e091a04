#include "content/maps/map_pictures.h"

#include "content/maps/blueprints.h"
#include "content/maps/maps.h"
#include "engine/core/cache.h"
#include "engine/render/photograph.h"
#include "engine/render/sky.h"
#include "engine/render/texture.h"

namespace Content::Maps {
namespace {

/// What a picture shows of a map, decided once the map is laid out.
struct Shot {
    Pose camera;
    Lens lens;
    float hour = 12;
    bool isFoggy = true;
    std::optional<int> task;  ///< Whose props show.
};

using ShotChoice = std::function<Shot(const Blueprint&)>;

/// The map is laid out only if the picture is ever shown, so the camera is placed as late as that.
TextureRef Picture(MapId map, const std::string& name, glm::ivec2 size, const ShotChoice& choose) {
    const std::string key = "maps/" + std::to_string(static_cast<int>(map)) + "/" + name;
    return Cached<Texture>(key, [&] {
        return Photograph(key, size, [map, choose](Entity& root) {
            const Blueprint& blueprint = BlueprintOf(map);
            const Shot shot = choose(blueprint);
            BuildLandscape(blueprint, root);
            blueprint.scenery.BuildMeshes(root);
            if (shot.task) {
                blueprint.taskProps.at(*shot.task).BuildMeshes(root);
            }
            root.Add<Sky>(shot.hour).fog = shot.isFoggy;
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
    constexpr float Altitude = 320;  // m
    const Rect area = blueprint.sites.area;
    return {.camera = {{area.Center().x, Altitude, area.Center().y}, Euler(90, 0, 0)},
            .lens = {.orthographicHeight = area.Size().y,
                     .nearPlane = 1,
                     .farPlane = 2 * Altitude,
                     .shadowRadius = area.Size().y * 0.75f,
                     .shadowFocus = Altitude},
            .hour = 15,
            .isFoggy = false};
}

}  // namespace

TextureRef TopDownPicture(MapId map) {
    return Picture(map, "top-down", glm::ivec2(TopDownPictureSize), TopDown);
}

TextureRef MenuPicture(MapId map) {
    return Picture(map, "menu", {640, 360}, Overview);
}

TextureRef LoadingPicture(MapId map) {
    return Picture(map, "loading", {1280, 720}, Overview);
}

TextureRef TaskPicture(MapId map, int task) {
    return Picture(map, "task " + std::to_string(task), {640, 360}, [task](const Blueprint& blueprint) {
        constexpr float Rise = 9;  // m above a soldier's eyes
        const TaskSite& site = blueprint.sites.tasks.at(task);
        const Vec3 eye = site.approach.position + Axis::Up * Rise;
        const Pose camera{eye, LookRotation(site.center + Axis::Up * 3.0f - eye)};
        return Shot{.camera = camera, .lens = ScenicLens(40), .hour = blueprint.pictureHour, .task = task};
    });
}

}  // namespace Content::Maps
