/*
 * Checks that a map's roads can really be driven, from the land park to the tasks and into the
 * workshop. The roads become a graph of points, which gives a shortest way for each goal, and one
 * vehicle per goal is created in the same park slot. On each step of the world the test hands the
 * vehicles still under way to a simple steering routine, until they have arrived or 400 seconds
 * are over. Arrival and undamaged armour are judged afterwards, goal by goal.
 */
#include <algorithm>
#include <cmath>
#include <queue>

#include <fmt/format.h>

#include "content/maps/places/blueprints.h"
#include "convoy.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/land_drive.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Content::Maps;
using Kestrum::Morvask2::UserData;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Item::VehicleItem;

/// A map's roads, as points with their neighbours.
class RoadNetwork {
public:
    explicit RoadNetwork(const std::vector<Road>& roads) {
        // Roads share no points in the data, so a crossing is recognised by distance: points of
        // two roads less than 7 m apart are joined.
        constexpr float Junction = 7;  // m
        for (const Road& road : roads) {
            const std::size_t first = points.size();
            points.insert(points.end(), road.route.begin(), road.route.end());
            neighbours.resize(points.size());
            for (std::size_t point = first; point < points.size(); ++point) {
                if (point > first) {
                    Join(point, point - 1);
                }
                // Compares with points of earlier roads only, so a pair is tested once and a road
                // is never joined to itself across a narrow bend. If the first road has 3 points,
                // the second starts at index 3; its point 4 is joined to 3 and compared with 0, 1
                // and 2.
                for (std::size_t other = 0; other < first; ++other) {
                    if (glm::distance(points[point], points[other]) < Junction) {
                        Join(point, other);
                    }
                }
            }
        }
    }

    /// The shortest way from the road nearest to one place to the road nearest to another.
    Route Way(Vec2 from, Vec2 to) const {
        const std::size_t start = Nearest(from);
        std::vector<float> distances(points.size(), Infinity);
        // A point that is never reached keeps the start as its predecessor. The walk back
        // therefore ends even for a goal on a separate road, and yields just the start and the
        // goal.
        std::vector<std::size_t> before(points.size(), start);
        using Entry = std::pair<float, std::size_t>;
        // The shortest distance comes out first. Outdated entries stay in the queue and do no
        // harm, because their longer distance fails the strict comparison below.
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
        open.emplace(distances[start] = 0, start);
        while (!open.empty()) {
            const auto [distance, point] = open.top();
            open.pop();
            for (const std::size_t next : neighbours[point]) {
                const float longer = distance + glm::distance(points[point], points[next]);
                if (longer < distances[next]) {
                    distances[next] = longer;
                    before[next] = point;
                    open.emplace(longer, next);
                }
            }
        }
        Route way;
        // Follows the predecessors from goal to start, hence the reversal at the end. When both
        // places are nearest to the same point, the way is that single point.
        for (std::size_t point = Nearest(to); point != start; point = before[point]) {
            way.push_back(points[point]);
        }
        way.push_back(points[start]);
        std::ranges::reverse(way);
        return way;
    }

private:
    void Join(std::size_t one, std::size_t other) {
        neighbours[one].push_back(other);
        neighbours[other].push_back(one);
    }
    std::size_t Nearest(Vec2 place) const {
        // The iterator difference is the point's index. An empty network would give 0, which is no
        // valid index, so a map needs at least one road point.
        return std::ranges::min_element(points, {}, [&](Vec2 point) { return glm::distance(point, place); }) -
               points.begin();
    }

    std::vector<Vec2> points;
    std::vector<std::vector<std::size_t>> neighbours;
};

/// Drives one vehicle along a way as a careful player would.
struct Trip {
    Vec2 Place() const {
        const Vec3 position = vehicle->GetEntity().Position();
        return {position.x, position.z};
    }

    void Drive() {
        LandDrive& drive = *vehicle->compoments.drive.As<LandDrive>();
        const float speed = std::abs(drive.Speed());
        const float sight = 4 + 0.3f * speed;
        // Passes over the points already within sight, which reaches further at speed: 4 m at
        // rest, 7 m at a speed of 10. The last point is never passed, so the index stays valid.
        while (next + 1 < way.size() && glm::distance(way[next], Place()) < sight) {
            ++next;
        }
        const float turn = TurnTo(way[next]);
        const float bend = std::abs(TurnTo(way[std::min(next + 4, way.size() - 1)]));
        // Slows down for the sharper of the present turn and half the bend up to four points
        // ahead. A turn of 10 degrees with a bend of 30 gives 15 / 25 = 0.6, and so a speed of
        // 6.6; from 25 degrees of turn or 50 of bend it is 3.
        const float wanted = Lerp(12, 3, Clamp01(std::max(std::abs(turn), bend / 2) / 25));
        // Steering is full from 14 degrees. The drive eases off within the last unit below the
        // wanted speed, and braking starts only 2 above it, so the vehicle rolls in between
        // instead of switching to and fro.
        drive.TakeControls(Clamp(turn / 14, -1, 1), Clamp01(wanted - speed), speed > wanted + 2 ? 0.5f : 0);
    }

    /// Degrees to the right.
    float TurnTo(Vec2 place) const {
        // The second coordinate of a road point is the world's z. The point is taken at the
        // vehicle's own height, then seen from the vehicle: local x 5 and z 5 give 45 degrees, and
        // a point behind gives up to 180 either way.
        const Vec3 local =
            vehicle->GetEntity().InverseTransformPoint({place.x, vehicle->GetEntity().Position().y, place.y});
        return Degrees(std::atan2(local.x, local.z));
    }

    using LandDrive = Kestrum::Morvask2::Vehicle::LandDrive;
    std::string name;
    VehicleRef vehicle;
    Route way;
    Vec2 goal;
    float closeEnough = 0;  ///< m
    std::size_t next = 0;
    bool hasArrived = false;
};

class Roads : public testing::TestWithParam<std::tuple<MapId, int>> {};

TEST_P(Roads, LeadFromTheParkToEveryTaskAndIntoTheWorkshop) {
    const auto [mapId, vehicle] = GetParam();
    const VehicleItem& item = ItemManagement::Get().landVehicles.at(vehicle);
    Playtest world;
    Player& wolf = MatchRoom(world, {.map = static_cast<int>(mapId)}).Enter("wolf");
    const Blueprint& map = BlueprintOf(mapId);
    const RoadNetwork roads(map.roads);
    // The first park for land vehicles. The map must have one, with at least one slot, since the
    // result is used unchecked.
    const auto park = std::ranges::find(map.sites.parks, false, &ParkSite::forHelicopters);
    const Volume& slot = park->slots.front();

    std::vector<Trip> trips;
    wolf.Inside([&] {
        namespace Layers = Kestrum::Morvask2::GameLayers;
        Physics::SetLayersCollide(Layers::VEHICLE, Layers::VEHICLE, false);  // All start from one slot.
        const auto add = [&](std::string goalName, Vec3 goal, float closeEnough) {
            const Ref<Entity> root = Online::Relay().CreateRoomObject(
                Rules::VehicleTemplates::PathOf(item.type, item.id), slot.center - Axis::Up * slot.size.y / 2.0f,
                Euler(0, slot.yaw, 0), {UserData::Instance()->GetUserId(), 0, 0, 0, 0});
            // A place 9 m straight ahead of the slot. It is also put first in the way, so that the
            // vehicle leaves the slot before it turns towards the road.
            const Vec3 out = slot.center + Euler(0, slot.yaw, 0) * Axis::Forward * 9.0f;
            Trip trip{.name = std::move(goalName),
                      .vehicle = root->Get<VehicleBehaviour>(),
                      .way = roads.Way({out.x, out.z}, {goal.x, goal.z}),
                      .goal = {goal.x, goal.z},
                      .closeEnough = closeEnough};
            trip.way.insert(trip.way.begin(), {out.x, out.z});
            trip.way.push_back(trip.goal);
            trips.push_back(std::move(trip));
        };
        for (const TaskSite& task : map.sites.tasks) {
            add(task.nameKey, task.center, 40);
        }
        add("workshop", map.sites.repairZones.front().center, 3);
    });
    const auto drive = [&] {
        wolf.Inside([&] {
            SoldierOf(wolf)->playerCompoments.inputManager->PlayerBackToGame();
            for (Trip& trip : trips) {
                // Arrival is kept once reached. A vehicle that no longer exists counts as arrived
                // too, so that it doesn't hold up the others; the assertion after the run reports
                // it as lost.
                trip.hasArrived =
                    trip.hasArrived || !trip.vehicle || glm::distance(trip.Place(), trip.goal) < trip.closeEnough;
                if (!trip.hasArrived && trip.vehicle) {
                    trip.Drive();
                }
            }
        });
        return std::ranges::all_of(trips, &Trip::hasArrived);
    };
    // The result is dropped because the checks below name the goal that was missed and where its
    // vehicle stands.
    static_cast<void>(world.RunAtMost(drive, 400s));
    for (const Trip& trip : trips) {
        SCOPED_TRACE(trip.name);
        ASSERT_TRUE(trip.vehicle) << "lost";
        EXPECT_TRUE(trip.hasArrived) << "stands at " << trip.Place().x << ", " << trip.Place().y;
        EXPECT_EQ(trip.vehicle->CurrentArmor(), trip.vehicle->MaxArmor());
    }
}

// Three maps with three vehicles make nine runs, and the numbers are keys into the land vehicles.
INSTANTIATE_TEST_SUITE_P(Land, Roads,
                         testing::Combine(testing::Values(MapId::Marusha, MapId::Orlava, MapId::PortSelmin),
                                          testing::Values(0, 31, 33)),
                         [](const auto& trip) {
                             return fmt::format("Map{}Vehicle{}", static_cast<int>(std::get<0>(trip.param)),
                                                std::get<1>(trip.param));
                         });

}  // namespace
}  // namespace Testing
