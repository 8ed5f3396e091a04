/// The largest fight that a room can hold, on the real game and the real servers.
#include <fstream>

#include <benchmark/benchmark.h>

#include "clocks.h"
#include "content/maps/maps.h"
#include "content/scenes/install.h"
#include "engine/core/memory.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/render/renderer.h"
#include "game/base/framework/game_layers.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "game/services/input/input_controller.h"
#include "game/services/settings/options_manager.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "server/host/host.h"
#include "support/playtest/match_room.h"
#include "support/playtest/scripted_soldier.h"

using namespace Engine;
using namespace Testing;
using Kestrum::Morvask2::Enemy::EnemyBehaviour;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController;
namespace GameLayers = Kestrum::Morvask2::GameLayers;
namespace GameValues = Kestrum::Morvask2::GameValues;

namespace {

constexpr int Soldiers = 12;
constexpr int MostEnemies = 40;
constexpr int Village = 2;   ///< index among a map's task sites
constexpr int FieldCar = 0;  ///< index among the land vehicles
constexpr int ArmedCar = 14;
constexpr int Gunship = 6;  ///< index among the helicopters
constexpr int Tank = 33;
constexpr int Frames = 450;  ///< 15 s of play
/// How many frames a drawn fight draws between two steps of the other players. A software driver still works on one
/// frame while the game computes the next. If the others played after each frame, it would finish during their time.
constexpr int FramesInARow = 4;
constexpr int Rows = Frames / FramesInARow;

/// One of the kernel's figures for the memory of this process.
double Megabytes(std::string_view figure) {
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != figure) {
    }
    double kibibytes = 0;
    status >> kibibytes;
    return kibibytes * 1024 / 1e6;
}

/// Draws the frames behind the loading screen, in which pictures and shaders are made.
void DrawFirstFrames(Player& player, Display& display, int quality = 1) {
    Renderer& renderer = player.GetApp().Shared<Renderer>();
    player.Inside([&] { Kestrum::Morvask2::Options::OptionsManager::Instance()->SetMainQuality(quality); });
    while (renderer.IsPreparing()) {
        renderer.DrawFrame(display);
        player.GetApp().Tick();  // frees what a picture showed
    }
    // The first frame without new pictures frees what was needed to make them.
    renderer.DrawFrame(display);
    renderer.DrawFrame(display);
    ReturnFreedMemory();  // as the game does whenever it has loaded
}

/// Twelve scripted soldiers against the enemies of a village. So that the load lasts, wounds heal at once and an enemy
/// who falls all the same is replaced.
class Fight final : public Object {
public:
    Fight(int map, int enemyCount)
        : site(Content::Maps::PrepareMap(static_cast<Content::Maps::MapId>(map)).tasks[Village]),
          enemyCount(enemyCount) {
        MatchRoom room(world, {.map = map, .size = Soldiers});
        std::vector<Player*> players;
        for (int index = 0; index < Soldiers; ++index) {
            players.push_back(&world.PlayerInMenu(fmt::format("soldier{}", index), ScriptedSoldier::Setup()));
        }
        world.network.SetConditions({.delay = 40ms, .jitter = 20ms});
        room.EnterTogether(players);
        StartTask(world, *players.front(), Village);
        for (Player* player : players) {
            Deploy(*player);
        }
        for (const Duration end = world.clock.Now() + 8s; world.clock.Now() < end;) {
            StepOthers();
            Master().GetApp().Tick();
        }
        shots = 0;
    }

    /// Puts the first soldiers into a vehicle each, in which they then drive about.
    void Motorise(int count, int vehicle = FieldCar) {
        Park(count, vehicle);
        for (int index = 0; index < count; ++index) {
            Seat(index, index, SoldierSeat::Driver);
        }
        drivers = count;
    }

    /// Has the master halt before the fight, with all of it in view.
    void Halt() {
        constexpr float Distance = 45;  // m
        const Vec3 way = Normalized(Flat(site.center - site.approach.position));
        const Vec3 place = RoomNear(site.center - way * Distance, 10);
        VehicleBehaviour& car = *SoldierSeat::Of(*soldiers.front()).CurrentVehicleBehaviour();
        Master().Inside([&] {
            car.GetEntity().SetPosition(place);
            car.GetEntity().SetRotation(LookRotation(Flat(site.center - place)));
        });
        isHalted = true;
        world.RunFor(2s);
    }

    /// Has the soldiers after the drivers serve a gun each, which they then turn and fire.
    void ManGuns(int count) {
        for (int index = 0; index < count; ++index) {
            Seat(drivers + index, index, SoldierSeat::Commander);
            const Ref<PlayerBehaviour>& soldier = soldiers[static_cast<std::size_t>(drivers + index)];
            SoldierSeat& seat = SoldierSeat::Of(*soldier);
            squad[static_cast<std::size_t>(drivers + index)].player.Inside(
                [&] { seat.ChangeSeatButtonEvent(SoldierSeat::SeatButton::Gunner); });
            world.RunUntil([&] { return bool(seat.CurrentVehicleWeapon()); });
        }
        world.RunFor(1s);  // until their view is no longer black
        gunners = count;
    }

    /// Has the soldiers after the drivers crew gunships, two each, which stand on the pads and fire without end.
    void ManGunships(int count) {
        for (int ship = 0; ship < count; ++ship) {
            const int pilot = drivers + 2 * ship;
            AddVehicle(Kestrum::Morvask2::Item::ItemManagement::Get().helicopters.at(Gunship), Pad(ship),
                       static_cast<std::size_t>(pilot));
            const int craft = static_cast<int>(vehicles.size()) - 1;
            Seat(pilot, craft, SoldierSeat::Driver);
            Seat(pilot + 1, craft, SoldierSeat::Commander);
            const auto copilot = static_cast<std::size_t>(pilot + 1);
            squad[copilot].player.Inside([&] { SoldierSeat::Of(*soldiers[copilot]).ComWeaponCamRequested(); });
        }
        world.RunFor(2s);  // until their view is no longer black
        gunners = 2 * count;
    }

    /// Leaves vehicles near the fight, with room to drive off.
    void Park(int count, int vehicle) {
        const auto& item = Kestrum::Morvask2::Item::ItemManagement::Get().landVehicles.at(vehicle);
        for (int index = 0; index < count; ++index) {
            AddVehicle(item, RoomNear(site.approach.position, 40), static_cast<std::size_t>(index));
        }
        world.RunFor(2s);
    }

    /// Has the master fly a gunship, which stands on its pad with the rotor turning or hovers over the fight. From up
    /// there he looks out of the cockpit.
    void Fly(float height) {
        AddVehicle(Kestrum::Morvask2::Item::ItemManagement::Get().helicopters.at(Gunship), Pad(0), 0);
        world.RunFor(2s);
        Seat(0, 0, SoldierSeat::Driver);
        drivers = 1;
        VehicleBehaviour& craft = *SoldierSeat::Of(*soldiers.front()).CurrentVehicleBehaviour();
        Master().Inside([&] { craft.EngineChangeStateEvent.Call(); });
        world.RunFor(7s);
        flight = HelicopterController::Of(craft);
        flightHeight = craft.GetEntity().Position().y;
        if (height > 0) {
            flightHeight = site.center.y + height;
            Master().Inside([&] {
                craft.GetEntity().SetPosition(site.center + Axis::Up * height);
                SoldierSeat::Of(*soldiers.front()).ChangeVehicleCameraRequested();
                SoldierSeat::Of(*soldiers.front()).ChangeVehicleCameraRequested();
            });
            for (const Duration end = world.clock.Now() + 2s; world.clock.Now() < end;) {
                StepOthers();
                Master().GetApp().Tick();
            }
        }
    }

    /// Fills every parking slot of the base, with tanks and gunships among others. The master looks over the cars or
    /// the helicopters.
    void FillTheBase(bool looksAtPads) {
        constexpr std::array Land{Tank, 31, ArmedCar, 20};
        constexpr std::array Helicopters{Gunship, 4};
        const auto& catalogue = Kestrum::Morvask2::Item::ItemManagement::Get();
        Bounds cars;
        Bounds pads;
        for (const Content::Maps::ParkSite& park : Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).parks) {
            for (std::size_t index = 0; index < park.slots.size(); ++index) {
                const Content::Maps::Volume& slot = park.slots[index];
                const auto& item = park.forHelicopters ? catalogue.helicopters.at(Helicopters.at(index))
                                                       : catalogue.landVehicles.at(Land.at(index));
                AddVehicle(item, slot.center - Axis::Up * slot.size.y / 2.0f, 0, Euler(0, slot.yaw, 0));
                (park.forHelicopters ? pads : cars).Add(slot.center);
            }
        }
        world.RunFor(2s);
        squad.front().LetGo();
        drivers = 1;                    // counts the master as a driver, so that he does not fire
        constexpr float Distance = 22;  // m
        const Vec3 way = looksAtPads ? Axis::Forward : Normalized(Flat(pads.Center() - cars.Center()));
        const Vec3 place = GroundNear((looksAtPads ? pads.min : cars.Center()) - way * Distance, 3);
        Master().Inside([&] {
            soldiers.front()->SetPosition(place);
            soldiers.front()->playerCompoments.playerCameraScript->LookAlong(Degrees(std::atan2(way.x, way.z)));
        });
        world.RunFor(1s);
    }

    Player& Master() { return squad.front().player; }

    /// Plays a frame of everything but the master's game.
    void StepOthers() {
        KeepNumbers();
        for (std::size_t index = 0; index < squad.size(); ++index) {
            if (std::cmp_less(index, drivers)) {
                Drive(index);
            } else if (std::cmp_less(index, drivers + gunners)) {
                FireGun(index);
            } else {
                squad[index].Play();
            }
        }
        // A real relay wakes for each packet, and so sends more and smaller ones than one that wakes once a frame.
        constexpr int Wakings = 16;
        for (int waking = 0; waking < Wakings; ++waking) {
            world.clock.Advance(world.frameTime / Wakings);
            world.Servers().Pump();
        }
        for (ScriptedSoldier& soldier : std::span(squad).subspan(1)) {
            soldier.player.GetApp().Tick();
        }
    }

    std::vector<std::int64_t> BytesDown() {
        std::vector<std::int64_t> bytes;
        for (ScriptedSoldier& soldier : squad) {
            bytes.push_back(soldier.player.Inside([] { return Online::Relay().BytesIn(); }));
        }
        return bytes;
    }

    /// The enemies who are neither idle nor on their rounds.
    int EngagedEnemies() {
        return static_cast<int>(std::ranges::count_if(EnemiesOf(Master()), [](const EnemyRef& enemy) {
            return StateOf(enemy) != "Idle" && StateOf(enemy) != "Patrol";
        }));
    }

    Playtest world;
    int shots = 0;  ///< fired by the soldiers

private:
    /// A driver's recent progress.
    struct Course {
        Duration judged{};
        Vec3 place{0};
        bool backsOff = false;
    };

    static Vec3 Pad(int index) {
        const auto& parks = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).parks;
        const auto pads = std::ranges::find_if(parks, &Content::Maps::ParkSite::forHelicopters);
        const Content::Maps::Volume& pad = pads->slots.at(static_cast<std::size_t>(index));
        return pad.center - Axis::Up * pad.size.y / 2.0f;
    }

    void AddVehicle(const Kestrum::Morvask2::Item::VehicleItem& item, Vec3 place, std::size_t owner,
                    const Quat& rotation = Quat()) {
        const std::string path = Rules::VehicleTemplates::PathOf(item.type, item.id);
        vehicles.push_back(Master().Inside([&] {
            const Ref<Entity> root =
                Online::Relay().CreateRoomObject(path, place, rotation, {soldiers[owner]->userId, 0, 0, 0, 0});
            return root->Get<VehicleBehaviour>()->Id();
        }));
    }

    /// Drives round and round the fight. A driver who is held up, by a tree or a wall, backs off with a turn.
    void Drive(std::size_t index) {
        constexpr Duration Patience = 2s;
        constexpr float LeastWay = 2;   // m within `Patience`
        constexpr float Radius = 45;    // m from the middle of the fight
        constexpr float Ahead = 40;     // degrees round the fight to the next waypoint
        constexpr float FullTurn = 45;  // degrees off course for full steering
        squad[index].player.Inside([&] {
            Course& course = courses.at(index);
            const Duration now = world.clock.Now();
            const auto vehicle = SoldierSeat::Of(*soldiers[index]).CurrentVehicleBehaviour();
            auto steer = static_cast<float>(std::sin(ToSeconds(now) / 2));  // a pilot, who hovers, turns to and fro
            if (vehicle && !flight) {
                const Entity& car = vehicle->GetEntity();
                const Vec3 outward = Normalized(Flat(car.Position() - site.center));
                const Vec3 next = site.center + Euler(0, Ahead, 0) * outward * Radius;
                const Vec3 way = Flat(next - car.Position());
                steer = Clamp(SignedAngle(Flat(car.Forward()), way, Axis::Up) / FullTurn, -1, 1);
                if (now >= course.judged + Patience && !(isHalted && index == 0)) {
                    const bool isHeldUp = glm::distance(car.Position(), course.place) < LeastWay;
                    course = {now, car.Position(), isHeldUp && !course.backsOff};
                }
            }
            auto& hub = Kestrum::InputSystem::InputController::Get();
            hub.ThrottleAxis = course.backsOff || (isHalted && index == 0) ? 0 : 0.5f;
            hub.BrakeAxis = course.backsOff ? 0.5f : 0;
            hub.SteerAxis = course.backsOff ? 1 : steer;
            if (flight) {
                hub.Collective = flight->CollectiveFor(Clamp(flightHeight - flight->GetEntity().Position().y, -3, 3));
            }
        });
    }

    /// Sweeps the land with the soldier's gun, in bursts that leave it time to cool, and refills its ammunition. A
    /// soldier who has been killed fights on foot from then on.
    void FireGun(std::size_t index) {
        if (!SoldierSeat::Of(*soldiers[index]).CurrentVehicleBehaviour()) {
            squad[index].Play();
            return;
        }
        squad[index].player.Inside([&] {
            const SoldierSeat& seat = SoldierSeat::Of(*soldiers[index]);
            const auto weapon = seat.CurrentVehicleWeapon();
            const double time = ToSeconds(world.clock.Now());
            if (weapon) {
                weapon->weaponRotar->_newX = 60 * static_cast<float>(std::sin(time));
                if (std::fmod(time, 3) < 1.5) {
                    weapon->FireRequested(0);
                }
            } else if (const auto computer = seat.ActiveCopilotWeapon()) {
                computer->weaponRotar->_newX = 60 * static_cast<float>(std::sin(time));
                computer->FireRequest();
            } else if (const auto pods = seat.CurrentVehicleBehaviour()->compoments.driverWeapon) {
                pods->FireRequest();
            }
            if (std::fmod(time, 5) < ToSeconds(world.frameTime)) {
                seat.CurrentVehicleBehaviour()->RequestRefreshAmmo();
            }
        });
    }

    void Seat(int soldierIndex, int vehicleIndex, int seat) {
        const auto index = static_cast<std::size_t>(soldierIndex);
        const Ref<PlayerBehaviour>& soldier = soldiers[index];
        Player& player = squad[index].player;
        const int id = vehicles[static_cast<std::size_t>(vehicleIndex)];
        const auto find = [&] { return player.Inside([&] { return VehicleBehaviour::Find(id); }); };
        world.RunUntil([&] { return bool(find()); });
        squad[index].LetGo();
        // Ask again and again, as he cannot get in while he is down.
        world.RunUntil([&] {
            const bool isIn = bool(SoldierSeat::Of(*soldier).CurrentVehicleBehaviour());
            if (!isIn) {
                player.Inside([&] { find()->VehicleEnterRequest(seat, *soldier); });
            }
            return isIn;
        });
        world.RunFor(1s);
    }

    Vec3 GroundNear(Vec3 point, float spread) {
        const Vec3 wanted = point + Flat(dice.InsideSphere()) * spread;
        return Master().Inside([&] { return Navigation::NearestPoint(wanted, 2 * spread).value(); });
    }

    /// A place a little above the ground in which a vehicle touches nothing, and can drive off.
    Vec3 RoomNear(Vec3 point, float spread) {
        constexpr float Room = 5;  // m to every side
        const QueryFilter standing{.layers = ~MaskOf(GameLayers::TERRAIN)};
        while (true) {
            const Vec3 place = GroundNear(point, spread) + Axis::Up;
            if (!Master().Inside([&] { return Physics::IsOccupied({place, place + Axis::Up, Room}, standing); })) {
                return place;
            }
        }
    }

    void Deploy(Player& player) {
        constexpr float Distance = 35;  // m
        squad.emplace_back(player, world.NextSeed());
        const Vec3 place = GroundNear(site.center + Normalized(site.approach.position - site.center) * Distance, 10);
        const Ref<PlayerBehaviour> soldier = soldiers.emplace_back(SoldierOf(player));
        player.Inside([&] { soldier->SetPosition(place); });
        soldier->PlayerFire.Add(this, [this] { ++shots; });
    }

    void KeepNumbers() {
        for (std::size_t index = 0; index < squad.size(); ++index) {
            if (const auto& soldier = soldiers[index];
                soldier->IsAlive() && soldier->GetCurrentHP() < PlayerBehaviour::MaxHP) {
                squad[index].player.Inside([&] { soldier->AddDeltaHP(PlayerBehaviour::MaxHP); });
            }
        }
        const App::Scope scope(Master().GetApp());
        const std::vector<EnemyRef> enemies = EnemiesOf(Master());
        for (const EnemyRef& enemy : enemies) {
            enemy->AddDeltaHP(EnemyBehaviour::maxHP);
        }
        for (auto count = std::ssize(enemies); count < enemyCount; ++count) {
            const int skin = dice.Int(0, GameValues::ENEMY_MAX_SKIN);
            const int rifle = dice.Int(0, GameValues::ENEMY_GENERAL_WEAPON);
            Online::Relay().CreateRoomObject(Kestrum::Morvask2::GameManagement::EnemyTemplatePath,
                                             GroundNear(site.center, 30), Quat(), {0, 0, skin, rifle, false});
        }
    }

    const Content::Maps::TaskSite& site;
    int enemyCount;
    int drivers = 0;
    std::array<Course, Soldiers> courses;  ///< of the drivers
    bool isHalted = false;                 ///< whether the master has halted, and drives no more
    Ref<HelicopterController> flight;      ///< the master's, if he flies
    float flightHeight = 0;
    int gunners = 0;  ///< how many soldiers after the drivers serve guns
    std::vector<int> vehicles;
    Random dice;
    std::vector<ScriptedSoldier> squad;
    std::vector<Ref<PlayerBehaviour>> soldiers;
};

/// The master's frame without drawing, in CPU time. The two fights take turns, so that other programs slow both down
/// alike.
void CompareFrames(benchmark::State& state, Fight& half, Fight& full) {
    const auto step = [](Fight& fight) {
        fight.StepOthers();
        const double start = Bench::ThreadSeconds();
        fight.Master().GetApp().Tick();
        return Bench::ThreadSeconds() - start;
    };

    const std::vector<std::int64_t> bytesBefore = full.BytesDown();
    double halfSeconds = 0;
    double fullSeconds = 0;
    double longest = 0;
    double engaged = 0;
    for ([[maybe_unused]] auto iteration : state) {
        halfSeconds += step(half);
        const double seconds = step(full);
        state.SetIterationTime(seconds);
        fullSeconds += seconds;
        longest = std::max(longest, seconds);
        engaged += full.EngagedEnemies();
    }

    std::vector<std::int64_t> bytes = full.BytesDown();
    std::ranges::transform(bytes, bytesBefore, bytes.begin(), std::minus());
    const double played = Frames * ToSeconds(full.world.frameTime);
    state.counters["frame_ms"] = 1000 * fullSeconds / Frames;
    state.counters["longest_ms"] = 1000 * longest;
    state.counters["growth"] = fullSeconds / halfSeconds;
    state.counters["kbytes_down"] = static_cast<double>(std::ranges::max(bytes)) / 1000 / played;
    state.counters["engaged"] = engaged / Frames;
    state.counters["shots_per_s"] = full.shots / played;
}

/// The master's frame with 20 and with 40 enemies.
void MatchFrame(benchmark::State& state) {
    Fight half(0, MostEnemies / 2);
    Fight full(0, MostEnemies);
    CompareFrames(state, half, full);
}
BENCHMARK(MatchFrame)->Iterations(Frames)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The master's frame with 40 enemies, while 6 and all 12 soldiers drive.
void VehicleFrame(benchmark::State& state) {
    Fight half(0, MostEnemies);
    Fight full(0, MostEnemies);
    half.Motorise(Soldiers / 2);
    full.Motorise(Soldiers);
    CompareFrames(state, half, full);
}
BENCHMARK(VehicleFrame)->Iterations(Frames)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The master's frame while 6 soldiers drive, without gunners and with 6 who turn and fire.
void GunnerFrame(benchmark::State& state) {
    Fight half(0, MostEnemies);
    Fight full(0, MostEnemies);
    half.Motorise(Soldiers / 2, ArmedCar);
    full.Motorise(Soldiers / 2, ArmedCar);
    full.ManGuns(Soldiers / 2);
    CompareFrames(state, half, full);
}
BENCHMARK(GunnerFrame)->Iterations(Frames)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The master's frame while 8 soldiers drive, without and with two gunships that fire.
void GunshipFrame(benchmark::State& state) {
    constexpr int Gunships = 2;
    Fight half(0, MostEnemies);
    Fight full(0, MostEnemies);
    half.Motorise(Soldiers - 2 * Gunships);
    full.Motorise(Soldiers - 2 * Gunships);
    full.ManGunships(Gunships);
    CompareFrames(state, half, full);
}
BENCHMARK(GunshipFrame)->Iterations(Frames)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The master's frame while all fight on foot, without and with 12 armed vehicles that stand about.
void ParkedFrame(benchmark::State& state) {
    Fight half(0, MostEnemies);
    Fight full(0, MostEnemies);
    full.Park(Soldiers, ArmedCar);
    CompareFrames(state, half, full);
}
BENCHMARK(ParkedFrame)->Iterations(Frames)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The master's whole frame, drawn with its HUD at 1280x720. Triangles and draw calls are those of the worst frame;
/// "view_height" is the 3D view's, which is then scaled to the screen.
void RenderFight(benchmark::State& state, Fight& fight, const std::string& picture, int quality = 1) {
    App& game = fight.Master().GetApp();
    Renderer& renderer = game.Shared<Renderer>();
    DrawFirstFrames(fight.Master(), fight.Master().GetDisplay(), quality);
    fight.Master().Screenshot("bench/" + picture);

    double wallSeconds = 0;
    double cpuSeconds = 0;
    double mainSeconds = 0;
    FrameStatistics worst;
    Display& display = fight.Master().GetDisplay();
    for ([[maybe_unused]] auto iteration : state) {
        fight.StepOthers();
        const double wallStart = Bench::WallSeconds();
        const double cpuStart = Bench::ProcessSeconds();
        const double mainStart = Bench::ThreadSeconds();
        for (int frame = 0; frame < FramesInARow; ++frame) {
            fight.world.clock.Advance(frame > 0 ? fight.world.frameTime : Duration());
            game.Tick();
            renderer.DrawFrame(display);
            worst.triangles = std::max(worst.triangles, renderer.LastFrame().triangles);
            worst.drawCalls = std::max(worst.drawCalls, renderer.LastFrame().drawCalls);
        }
        display.PresentPending();
        const double seconds = Bench::WallSeconds() - wallStart;
        cpuSeconds += Bench::ProcessSeconds() - cpuStart;
        mainSeconds += Bench::ThreadSeconds() - mainStart;
        wallSeconds += seconds;
        state.SetIterationTime(seconds / FramesInARow);
    }
    constexpr int Drawn = Rows * FramesInARow;
    state.counters["fps"] = Drawn / wallSeconds;
    state.counters["cpu_ms"] = 1000 * cpuSeconds / Drawn;
    state.counters["main_ms"] = 1000 * mainSeconds / Drawn;
    state.counters["triangles"] = worst.triangles;
    state.counters["draw_calls"] = worst.drawCalls;
    state.counters["view_height"] =
        std::round(static_cast<float>(renderer.ScreenSize().y) * renderer.Quality().renderScale);
}

/// The fight with 40 enemies, on the map that the argument names.
void MatchRender(benchmark::State& state) {
    Fight fight(static_cast<int>(state.range(0)), MostEnemies);
    RenderFight(state, fight, fmt::format("match_render_{}", state.range(0)));
}
BENCHMARK(MatchRender)
    ->DenseRange(0, DeathmatchMap - 1)
    ->Iterations(Rows)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

/// The fight on the first map at the lowest quality, for machines without a graphics card.
void LowestRender(benchmark::State& state) {
    Fight fight(0, MostEnemies);
    RenderFight(state, fight, "lowest_render", 0);
}
BENCHMARK(LowestRender)->Iterations(Rows)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The fight with the master and three others in field cars. They drive round it, or the master has halted with all of
/// it before him.
void VehicleRender(benchmark::State& state) {
    Fight fight(0, MostEnemies);
    fight.Motorise(4);
    if (state.range(0) == 1) {
        fight.Halt();
    }
    RenderFight(state, fight, fmt::format("vehicle_render_{}", state.range(0)));
}
BENCHMARK(VehicleRender)->DenseRange(0, 1)->Iterations(Rows)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The base with a vehicle in every parking slot, while the others fight. The master looks over the cars or the
/// helicopters.
void BaseRender(benchmark::State& state) {
    Fight fight(0, MostEnemies);
    fight.FillTheBase(state.range(0) == 1);
    RenderFight(state, fight, fmt::format("base_render_{}", state.range(0)));
}
BENCHMARK(BaseRender)->DenseRange(0, 1)->Iterations(Rows)->UseManualTime()->Unit(benchmark::kMillisecond);

/// The fight from a gunship: on its pad, in the dust of its own rotor, or as high above the fight as the argument says,
/// in m.
void FlightRender(benchmark::State& state) {
    Fight fight(0, MostEnemies);
    fight.Fly(static_cast<float>(state.range(0)));
    RenderFight(state, fight, fmt::format("flight_render_{}", state.range(0)));
}
BENCHMARK(FlightRender)->Arg(0)->Arg(40)->Iterations(Rows)->UseManualTime()->Unit(benchmark::kMillisecond);

/// What the master sees through a tank's sight, at the step of its zoom that the argument names.
void SightRender(benchmark::State& state) {
    Fight fight(0, MostEnemies);
    fight.Park(1, Tank);
    fight.ManGuns(1);
    fight.Halt();
    const auto step = static_cast<int>(state.range(0));
    fight.Master().Inside(
        [&] { SoldierSeat::Of(*SoldierOf(fight.Master())).CurrentVehicleWeapon()->ChangeOpticZoomValue(step); });
    RenderFight(state, fight, fmt::format("sight_render_{}", step));
}
BENCHMARK(SightRender)->DenseRange(0, 2)->Iterations(Rows)->UseManualTime()->Unit(benchmark::kMillisecond);

/// A process from its start through half a minute of a fought task, servers included. "megabytes" is the game's own:
/// what it holds at the end once the graphics context has gone. "with_driver" is the most that it holds in the fight
/// with the software renderer's textures, buffers and shaders; "peak_megabytes" also counts code and loading screens.
/// Only true as the first benchmark of a run.
void MatchMemory(benchmark::State& state) {
    double held = 0;
    for ([[maybe_unused]] auto iteration : state) {
        Playtest world;
        Player& player = world.PlayerInMenu("wolf", ScriptedSoldier::Setup());
        player.Inside(Content::PlanWarmUp)();
        Renderer& renderer = player.GetApp().Shared<Renderer>();
        auto display = std::make_unique<OffscreenDisplay>();
        DrawFirstFrames(player, *display);
        MatchRoom(world).EnterTogether({&player});
        DrawFirstFrames(player, *display);
        StartTask(world, player, Village);
        const Vec3 approach = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).tasks[Village].approach.position;
        player.Inside([&] { SoldierOf(player)->SetPosition(approach); });
        ScriptedSoldier soldier(player, world.NextSeed());
        for (int frame = 0; frame < 2 * Frames; ++frame) {
            soldier.Play();
            world.Step();
            if (frame % 10 == 0) {
                renderer.DrawFrame(*display);
                held = std::max(held, Megabytes("RssAnon:"));
            }
        }
        display.reset();
        ReturnFreedMemory();
        state.counters["megabytes"] = Megabytes("RssAnon:");
    }
    state.counters["with_driver"] = held;
    state.counters["peak_megabytes"] = Megabytes("VmHWM:");
}
BENCHMARK(MatchMemory)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
