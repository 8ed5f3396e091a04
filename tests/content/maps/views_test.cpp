/*
 * Draws maps offscreen and judges the result: the cost of a view, whether hiding things behind
 * obstacles changes the picture, whether far plants touch the coarse ground, and whether the map's
 * picture is the right way round. The view tests share a fixture with a built map, a camera and a
 * sky; they set the pose, take a screenshot and then read the statistics of that last frame. The
 * test of map pictures needs no built scene and photographs textures on a flat panel instead. Many
 * pictures are also saved for the eye, in a folder for each map.
 */
#include <numeric>

#include "content/clips/rigs.h"
#include "content/maps/layout/site.h"
#include "content/maps/map_pictures.h"
#include "content/maps/places/blueprints.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/animation/solvers.h"
#include "engine/mesh/painter.h"
#include "engine/mesh/primitives.h"
#include "engine/physics/collision_geometry.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/photograph.h"
#include "engine/render/render_queue.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "every_map.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;

class MapViewTest : public ::testing::TestWithParam<MapId> {
protected:
    // The body runs after the members are made, so the camera is already there to be changed.
    MapViewTest() { camera.farPlane = SkylineDistance; }

    void Look(const std::string& name, const Pose& pose) {
        camera.GetEntity().SetPose(pose.position, pose.rotation);
        const Image picture = renderer.Screenshot(display);
        // Must be read before another screenshot is taken, because it describes the latest frame
        // only.
        const FrameStatistics& frame = renderer.LastFrame();
        EXPECT_LE(frame.triangles, 120'000) << name;
        EXPECT_LE(frame.drawCalls, 250) << name;
        // Puts the figures into the test report even when the limits hold, so that it shows how
        // much room is left.
        RecordProperty(name, fmt::format("{} triangles ({} of shadows), {} draw calls", frame.triangles,
                                         frame.shadowTriangles, frame.drawCalls));
        EXPECT_TRUE(picture.SavePng(ScreenshotPath("maps/" + NameOf(GetParam()) + "/" + name)));
    }

    // Gives the route point nearest to the point as seen from above, set on the ground. Places
    // between two route points are not considered. The map needs at least one route point, because
    // std::ranges::min has no answer for an empty range; the callers here ask only on maps with
    // tasks.
    static Vec3 OnRoadNear(Vec3 point) {
        const Blueprint& blueprint = BlueprintOf(GetParam());
        Route places;
        for (const Road& road : blueprint.roads) {
            places.insert(places.end(), road.route.begin(), road.route.end());
        }
        const Vec2 nearest =
            std::ranges::min(places, {}, [&](Vec2 place) { return glm::distance(place, Vec2(point.x, point.z)); });
        return OnGround({nearest.x, 0, nearest.y});
    }

    // Replaces the height and keeps the rest. The field counts from its own corner: if that lies
    // at x = -200, a point at x = 30 is looked up at 230.
    static Vec3 OnGround(Vec3 point) {
        const auto& ground = BlueprintOf(GetParam()).ground;
        return {point.x, ground.field->HeightAt(point.x - ground.corner.x, point.z - ground.corner.z), point.z};
    }

    /// Takes a picture of three enemies at 10, 25 and 40 m, on the road into a task's site.
    void LookAtEnemies(const std::string& name, const TaskSite& task) {
        const Vec3 feet = OnRoadNear(Lerp(task.center, task.approach.position, 0.5f));
        // The feet must not be at the task's center, since a zero vector has no direction.
        const Vec3 ahead = glm::normalize(Flat(task.center - feet));
        const Vec3 aside = glm::cross(Axis::Up, ahead);
        Entity& enemies = CreateEntity("Enemies");
        // The first number is metres to the side and the second metres ahead. The sides alternate,
        // so that a near enemy does not cover those behind him.
        for (const Vec2& place : {Vec2(-2.2f, 10), Vec2(2.5f, 25), Vec2(-1.5f, 40)}) {
            Entity& enemy = enemies.AddChild("Enemy");
            // Each enemy gets the ground's height at his own place, and looks back at the camera.
            enemy.SetPose(OnGround(feet + aside * place.x + ahead * place.y), LookRotation(-ahead));
            const Content::EnemyRig rig = Content::RigEnemy(enemy, Content::BuildEnemy(enemy).figure);
            // The left hand reaches for a point on the rifle, so the rifle must be built before
            // the hand has a target.
            rig.leftHand->target =
                Content::BuildEnemyWeapon(rig.handHolder->AddChild("Rifle"), Content::EnemyWeapon::MilitiaRifle)
                    .leftHand;
        }
        // Gives the new rigs half a second of frames to take up their pose before the picture.
        world.RunFor(0.5);
        LookFromFeet(name, feet, feet + ahead);
        // Otherwise these three would stand in the pictures of later tasks and add to their
        // triangle counts.
        enemies.Destroy();
    }

    // The look is level even if the target is higher or lower. The height of the feet is taken as
    // given and not moved to the ground, which allows a view from a catwalk.
    void LookFromFeet(const std::string& name, Vec3 feet, Vec3 toward) {
        Look(name, {feet + Axis::Up * EyeHeight, LookRotation(Flat(toward - feet))});
    }

    // Declared first, so that the world exists before the entities below are created, and goes
    // last.
    TestApp world;
    OffscreenDisplay display{{1280, 720}};
    Renderer& renderer = Shared<Renderer>();
    Camera& camera = CreateEntity("Camera").Add<Camera>();
    Sky& sky = CreateEntity("Sky").Add<Sky>(10);
    BuiltMap map = BuildMap(GetParam());
};

TEST_P(MapViewTest, StaysWithinTheBudgetAtEyeLevel) {
    for (const Ref<Entity>& props : map.taskProps) {
        // The props of all tasks are on at once, so the limits are tested with more in view than a
        // single task would bring.
        props->SetActive(true);
    }
    // Longer steps let ten seconds pass in about 100 frames.
    world.frameTime = 0.1;
    world.RunFor(10);
    const Vec3 spawn = map.sites.spawnAreas.front().center;

    LookFromFeet("base", spawn, spawn + Axis::Forward);
    for (int index = 0; index < std::ssize(map.sites.tasks); ++index) {
        const TaskSite& task = map.sites.tasks[index];
        // Starts 62% of the way to the task, then moves to the nearest route point, so that the
        // view is one from a road.
        const Vec3 halfway = OnRoadNear(Lerp(spawn, task.center, 0.62f));
        LookFromFeet(fmt::format("task_{}_on_the_way", index), halfway, task.center);
        Look(fmt::format("task_{}_approach", index), task.approach);
        LookFromFeet(fmt::format("task_{}_within", index), task.patrols.front().position, task.center);
    }
    // Without tasks the loop above took no pictures, so fixed places stand in for them.
    if (map.sites.tasks.empty()) {
        LookFromFeet("railway", {-40, 0, -20}, {-38, 0, 20});
        LookFromFeet("yard", {2, 0, -38}, {0, 0, 0});
        LookFromFeet("warehouses", {20, 0, -2}, {36, 0, 20});
        LookFromFeet("indoors", {39, 0, 10}, {35, 0, 30});
        LookFromFeet("catwalk", {-3, 4.2f, 20}, {8, 0, -20});
    } else {
        const Vec3 gate = OnRoadNear(spawn + Axis::Forward * 55.0f);
        LookFromFeet("base_from_the_gate", spawn + Vec3(2, 0, 38), spawn);
        Look("base_from_above", {spawn + Vec3(22, 30, -28), LookRotation({-20, -30, 40})});
        LookFromFeet("road", gate, gate + Axis::Forward);
    }
    // Has to come before the lamps are switched on below, because this search must find no light
    // at all.
    EXPECT_FALSE(map.root->GetInChildren<Light>()) << "lamps burn by day";
    sky.SetHour(23);
    for (const Ref<Entity>& lamps : map.lamps) {
        // From here on the lamps stay lit, so the views by night pay for them within the same
        // limits.
        lamps->SetActive(true);
    }
    LookFromFeet("night", spawn, spawn + Axis::Forward);
    for (int index = 0; index < std::ssize(map.sites.tasks); ++index) {
        Look(fmt::format("task_{}_by_night", index), map.sites.tasks[index].approach);
        LookAtEnemies(fmt::format("task_{}_night_fight", index), map.sites.tasks[index]);
    }
}

// Takes each view twice, with obstacles hiding what is behind them and without. The pictures must
// agree, and the first must have cost fewer triangles over the whole test.
TEST_P(MapViewTest, LeavesOutOnlyWhatIsHidden) {
    constexpr int MostDifferences = 100;  // Shadows may move by a texel, and cracks let single pixels through.
    // Compared with the sum over red, green and blue: 8 more in each channel makes 24 and passes,
    // while 9 more makes 27 and counts.
    constexpr int Visible = 24;
    // Without a limit on triangles, the two pictures of a view cannot differ because one of them
    // went over it.
    renderer.qualityLevels[renderer.QualityIndex()].triangleBudget = std::numeric_limits<int>::max();
    // Includes what is inactive, because the tasks' props are switched on only later, and their
    // renderers must obey setObstacles too.
    const std::vector<Ref<MeshRenderer>> scenery = map.root->GetAllInChildren<MeshRenderer>(Inactive::Include);
    const auto setObstacles = [&](bool state) {
        for (const Ref<MeshRenderer>& renderer : scenery) {
            // Something with a limited draw distance may itself be left out of the picture, and
            // must then not hide what is behind it.
            renderer->isOccluder = state && renderer->drawDistance == Infinity;
        }
        map.root->GetInChildren<Terrain>()->isOccluder = state;
    };
    int saved = 0;
    const auto compare = [&](Vec3 feet, float bearing) {
        camera.GetEntity().SetPose(feet + Axis::Up * EyeHeight, Euler(3, bearing, 0));
        setObstacles(true);
        const Image culled = renderer.Screenshot(display);
        // Subtracted here and added below: 60,000 triangles with obstacles and 90,000 without
        // raise the sum by 30,000.
        saved -= renderer.LastFrame().triangles;
        setObstacles(false);
        const Image whole = renderer.Screenshot(display);
        saved += renderer.LastFrame().triangles;
        const auto differ = [](Color32 one, Color32 other) {
            return std::abs(one.r - other.r) + std::abs(one.g - other.g) + std::abs(one.b - other.b) > Visible;
        };
        // Goes through both pictures in step and adds 1 for each pair of pixels that differ. Both
        // come from the same display, so they have equally many.
        EXPECT_LE(
            std::inner_product(whole.pixels.begin(), whole.pixels.end(), culled.pixels.begin(), 0, std::plus(), differ),
            MostDifferences)
            << "at " << feet.x << ", " << feet.z << ", looking to " << bearing;
    };
    for (std::size_t index = 0; index < map.sites.tasks.size(); ++index) {
        map.taskProps[index]->SetActive(true);
        // Turns by 80 degrees from task to task, and by another 140 for the second view, so that
        // the views do not all face one way.
        const float bearing = 80 * static_cast<float>(index);
        compare(map.sites.tasks[index].patrols.front().position, bearing);
        compare(map.sites.tasks[index].patrols.back().position, bearing + 140);
    }
    for (const float bearing : {0.0f, 90.0f, 180.0f, 270.0f}) {
        compare(OnGround(map.sites.spawnAreas.front().center), bearing);
    }
    // Keeps the test from passing when nothing is hidden at all, in which case the pictures would
    // agree as well.
    EXPECT_GT(saved, 10'000);
}

/// The triangles of the ground, as a view draws them.
PlacedShape DrawnGround(const RenderQueue& queue) {
    const auto mesh = std::make_shared<MeshData>();
    for (const RenderQueue::Item& item : queue.seen) {
        if (item.material->shading != Shading::Terrain) {
            continue;
        }
        // Only the shift, the last number of each row, is applied to the corners. This holds as
        // long as ground pieces are neither turned nor scaled.
        const MatrixRows& rows = item.instance.rows;
        for (std::uint32_t index = 0; index < item.indices.indexCount; ++index) {
            // An item may draw just a part of its mesh, so counting starts at its first index.
            const Vec3 corner = (*item.mesh)->vertices[(*item.mesh)->indices[item.indices.firstIndex + index]].position;
            mesh->indices.Append({static_cast<std::uint32_t>(mesh->vertices.size())});
            mesh->vertices.push_back({corner + Vec3(rows[0].w, rows[1].w, rows[2].w)});
        }
    }
    return {ColliderShape::Mesh(std::make_shared<const CollisionMesh>(mesh))};
}

/// Far ground is drawn in few triangles. Where they lie low, a tree at its true height would hang in the air.
TEST_P(MapViewTest, FarPlantsStandOnTheGroundThatIsDrawn) {
    constexpr float LowestQuality = 16;  // pixels; see Terrain::pixelError
    constexpr float Far = 60;            // m
    constexpr float Tolerance = 0.1f;    // m
    constexpr float Height = 1'000;      // m, above every hill
    // A large allowed error gives the coarsest ground, where a plant at its true height would be
    // farthest off.
    map.root->GetInChildren<Terrain>()->pixelError = LowestQuality;
    int plants = 0;
    for (const float bearing : {0.0f, 90.0f, 180.0f, 270.0f}) {
        camera.GetEntity().SetPose(OnGround(map.sites.spawnAreas.front().center) + Axis::Up * 12.0f,
                                   Euler(0, bearing, 0));
        // A new history for each bearing keeps the choices of one view from influencing the next.
        ViewHistory history;
        // The queue is filled directly, without drawing a picture, since only the list of what
        // would be drawn matters.
        const RenderQueue queue(camera.GetView(), renderer.Quality(), renderer.LiveVisuals(), history);
        const PlacedShape ground = DrawnGround(queue);
        for (const RenderQueue::Item& item : queue.seen) {
            const MatrixRows& rows = item.instance.rows;
            const Vec3 foot(rows[0].w, rows[1].w, rows[2].w);
            const bool isPlant = item.material->name == "Wood" || item.material->name == "Leaves";
            if (!isPlant || item.distance < Far) {
                continue;
            }
            // The ray covers heights from 1,000 to -1,000 m. A plant above ground that this view
            // does not draw gets no hit and is not counted.
            if (const auto hit = ground.Raycast({{foot.x, Height, foot.z}, -Axis::Up}, 2 * Height)) {
                ++plants;
                EXPECT_NEAR(foot.y, hit->point.y, Tolerance) << item.distance << " m away";
            }
        }
    }
    // Guards against a test that found hardly any far plants and so compared nothing.
    EXPECT_GT(plants, 100);
}

/// Draws a texture over the whole of a display, and returns the picture.
Image Show(const TextureRef& texture, OffscreenDisplay& display) {
    // Makes the panel 1 m high, as high as the lens sees, and as wide as the texture's proportions
    // ask. A texture of 200 x 100 gives half = (1, 0.5), a panel of 2 x 1 m.
    const Vec2 half = Vec2(texture->Size()) / static_cast<float>(2 * texture->Size().y);
    Shape quad =
        Panel({{-half, 1}, {half.x, -half.y, 1}, {half, 1}, {-half.x, half.y, 1}}, -Axis::Forward, Colors::White);
    // Turns y round, because v runs down the picture: the upper left corner (-half.x, half.y)
    // becomes (0, 0).
    quad.MapUv([&](Vec3 point) { return Vec2(point.x, -point.y) / (2.0f * half) + 0.5f; });
    Entity& screen = CreateEntity("Screen");
    screen.Add<MeshRenderer>(
        quad.ToSharedMesh(),
        Material("Picture", Shading::Unlit).SetTexture(MaterialProperty::BaseMap, texture).Share());
    const Image picture =
        Photograph(display, screen, {.size = texture->Size(), .lens = {.orthographicHeight = 1}, .camera = Pose{}});
    // The next call puts its panel in the same place, so this one has to go.
    screen.Destroy();
    return picture;
}

class MapPictureTest : public ::testing::TestWithParam<MapId> {
protected:
    TestApp world;
    OffscreenDisplay display{{64, 64}};
};

TEST_P(MapPictureTest, ShowsTheMapWhereItIs) {
    const auto save = [&](const std::string& name, const Image& picture) {
        EXPECT_TRUE(picture.SavePng(ScreenshotPath("maps/" + NameOf(GetParam()) + "/" + name)));
    };
    const MapSites& sites = PrepareMap(GetParam());
    const Image above = Show(TopDownPicture(GetParam()), display);
    save("top_down", above);
    save("loading", Show(LoadingPicture(GetParam()), display));
    if (sites.tasks.empty()) {
        return;
    }
    std::vector<Image> tasks;
    for (int task = 0; task < std::ssize(sites.tasks); ++task) {
        tasks.push_back(Show(TaskPicture(GetParam(), task), display));
    }
    save("tasks", ContactSheet(tasks, 3));
    // Finds a mirrored picture: a helicopter pad is grey concrete, and the ground at its mirror image is not.
    const Vec3 pad = sites.parks.back().slots.front().center + Axis::Right * 5.0f;
    // The pad's place as a share of the map's area: with a minimum of -100 and a size of 200, x =
    // 50 gives 0.75.
    const Vec2 share = (Vec2(pad.x, pad.z) - sites.area.min) / sites.area.Size();
    // Green less blue is close to 0 for grey, and larger for grass or earth.
    const auto warmth = [&](Vec2 uv) { return above.Sample(uv).g - above.Sample(uv).b; };
    // World z grows up the picture and v grows down it, so a pad at share.y = 0.2 belongs at v =
    // 0.8. The next line looks at 0.2, where a mirrored picture would show the pad.
    EXPECT_LT(warmth({share.x, 1 - share.y}), 0.1f);
    EXPECT_GT(warmth(share), 0.1f);
}

INSTANTIATE_TEST_SUITE_P(Maps, MapPictureTest, AllMaps, NameOfCase);
INSTANTIATE_TEST_SUITE_P(Maps, MapViewTest, AllMaps, NameOfCase);

}  // namespace
}  // namespace Testing
