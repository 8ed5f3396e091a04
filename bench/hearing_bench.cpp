/// What a player hears in typical minutes of the real game. Each is kept as a WAV in build/sounds, and its counters are
/// its loudness in LUFS and the shares of its bands: see SoundFigures.
#include <benchmark/benchmark.h>

#include "content/effects/effects.h"
#include "engine/audio/audio_mixer.h"
#include "engine/audio/sound_meter.h"
#include "engine/audio/wave.h"
#include "engine/core/files.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "game/base/framework/game_layers.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/world/world_manager.h"
#include "game/services/input/input_controller.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "support/playtest/range.h"
#include "support/speech/speech.h"

using namespace Engine;
using namespace Testing;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Item::VehicleItem;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Morvask2::Vehicle::Helicopter::HelicopterController;

namespace {

constexpr int Rain = 4;  ///< index among the map's weathers

/// A shooting range that records what its master hears.
class Studio {
public:
    explicit Studio(MatchSettings settings = {}, std::vector<Obstacle> obstacles = {})
        : range(std::move(obstacles), std::move(settings), {.touchControls = false}) {
        Master().GetApp().Shared<AudioMixer>().SetDevice(device.get());
        // After each step exactly one frame's length of sound is taken from the device, so the
        // recording follows the game's time and not the speed of the machine.
        range.world.stepped.Add(nullptr, [this] {
            const std::vector<Vec2> frame = device->Record(static_cast<float>(ToSeconds(range.world.frameTime)));
            heard.insert(heard.end(), frame.begin(), frame.end());
            App& game = Master().GetApp();
            if (const Ref<Camera> eye = game.Shared<Renderer>().ActiveCamera()) {  // as the frame loop does
                game.Shared<AudioMixer>().SetListener({eye->GetEntity().Position(), eye->GetEntity().Rotation()});
            }
        });
    }

    Player& Master() { return range.master; }

    /// Silences birds and wind, so that only what is measured is heard.
    void HushNature() {
        // The second that follows lets what is still sounding die away before heard is emptied.
        // Anything recorded earlier is lost too, so call this before the part that is to be kept.
        Master().Inside(
            [] { Kestrum::Morvask2::World::WorldManager::Instance()->m_GlobalAudioSource->SetEnabled(false); });
        range.world.RunFor(1s);
        heard.clear();
    }

    // Writes heard to a WAV, then measures and empties it in one go, so that the next call keeps
    // only what was heard since. If the file cannot be saved, the exception ends the run instead
    // of leaving figures without their sound.
    SoundFigures Keep(const std::string& name) {
        const std::filesystem::path file = InstallFolder() / "sounds" / (name + ".wav");
        std::filesystem::create_directories(file.parent_path());
        if (const Result<> saved = SaveWav(file, heard); !saved) {
            throw std::runtime_error(saved.Failure().message);
        }
        return Measure(std::exchange(heard, {}));
    }

private:
    // The mixer is given a bare pointer to this device. It is declared before range, and so is
    // heard, which the step's callback fills, so both are there before the game starts and outlive
    // it.
    std::unique_ptr<SoundDevice> device = std::move(*SoundDevice::OpenLoopback());

public:
    // Grows with every step until it is cleared or kept. Benchmarks clear it themselves to cut off
    // a run-up.
    std::vector<Vec2> heard;
    Range range;
};

/// Half a second of fire, and one and a half of silence.
void Burst(Playtest& world, SoldierControls& hands, int count) {
    // Each round takes 2 s of game time, so a count of 4 gives 8 s. It ends on the silence, so the
    // last shots can ring out in the recording.
    for (int burst = 0; burst < count; ++burst) {
        hands.PullTrigger();
        world.RunFor(500ms);
        hands.ReleaseTrigger();
        world.RunFor(1500ms);
    }
}

void Report(benchmark::State& state, const SoundFigures& figures) {
    // The library sorts counters by name, so the leading letters keep them in this order.
    // Benchmarks with figures of their own go on from k.
    state.counters["a_loudest"] = figures.loudest;
    state.counters["b_mean"] = figures.mean;
    state.counters["c_phone"] = figures.onPhone;
    state.counters["d_peak"] = figures.peak;
    state.counters["e_lean"] = figures.lean;
    constexpr std::array Names{"f_bass", "g_low", "h_middle", "i_high", "j_top"};
    for (std::size_t band = 0; band < Names.size(); ++band) {
        // Shares become whole percentages: 0.237 is shown as 24.
        state.counters[Names[band]] = std::round(100 * figures.bands[band]);
    }
}

/// One soldier who fires at ten enemies, 30 to 75 m away. They stay there, and nobody falls.
void HeardFight(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Studio studio;
        std::vector<EnemyRef> enemies;
        std::vector<Vec3> posts;
        for (int index = 0; index < 10; ++index) {
            const auto order = static_cast<float>(index);
            // The first coordinate runs from -45 to 45 in steps of 10. The second goes through
            // -30, -3, -21, 6 and -12 and then repeats, so that neighbours stand at different
            // depths.
            posts.push_back(Range::At(-45 + 10 * order, -30 + 9 * std::fmod(order * 3, 5.f)));
            enemies.push_back(studio.range.AddEnemy(posts.back(), 180));
        }
        // Before every step the soldier and the enemies get a full measure of health, and the
        // enemies return to their posts. Without this, deaths and walking would change the number
        // and the distance of the guns in the course of the recording.
        studio.range.world.stepping.Add(nullptr, [&] {
            studio.Master().Inside([&] {
                studio.range.hands.Soldier().AddDeltaHP(PlayerBehaviour::MaxHP);
                for (std::size_t index = 0; index < enemies.size(); ++index) {
                    // The reference is tested first, as an enemy may be gone.
                    if (const EnemyRef& enemy = enemies[index]) {
                        enemy->AddDeltaHP(Kestrum::Morvask2::Enemy::EnemyBehaviour::maxHP);
                        enemy->GetEntity().SetPosition(posts[index]);
                    }
                }
            });
        });
        studio.range.hands.Draw();
        // A run-up whose sound is thrown away, so that the recording begins in the middle of a
        // fight.
        Burst(studio.range.world, studio.range.hands, 4);
        studio.heard.clear();
        // Each round has 8 s of bursts and 4 s after the reload, so the five give about a minute.
        for (int magazine = 0; magazine < 5; ++magazine) {
            Burst(studio.range.world, studio.range.hands, 4);
            studio.range.hands.Reload();
            studio.range.world.RunFor(4s);
        }
        Report(state, studio.Keep("fight"));
    }
}
// One iteration is enough: a second would overwrite both the counters and the WAV of the first.
BENCHMARK(HeardFight)->Iterations(1)->Unit(benchmark::kSecond);

/// A comrade's single shots from nine distances.
void HeardComrade(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Studio studio;
        const Vec3 ear = Range::At(-75, -75);
        Player& comrade = studio.range.Enter("hawk", Range::At(-70, -70));
        SoldierControls hands(studio.range.world, comrade);
        hands.Draw();
        studio.range.hands.PlaceAt(ear);
        studio.HushNature();
        std::vector<Vec2> all;
        // The comrade moves away on a diagonal, and normalising the direction makes the number the
        // true distance: 200 m is about 141 m along x and as much along z.
        for (const int distance : {5, 15, 30, 50, 75, 95, 105, 150, 200}) {
            hands.PlaceAt(ear + Normalized(Vec3(1, 0, 1)) * static_cast<float>(distance));
            studio.range.world.RunFor(2s);
            // Two seconds for the move to settle; clearing afterwards leaves just one shot in each
            // measurement.
            studio.heard.clear();
            hands.FireOnce();
            studio.range.world.RunFor(2s);
            // Measure leaves heard as it is, so the same samples can be joined to the others
            // below. Three digits keep the counters in order of distance: at_005, at_015, at_105.
            state.counters[fmt::format("at_{:03}", distance)] = Measure(studio.heard).loudest;
            all.insert(all.end(), studio.heard.begin(), studio.heard.end());
        }
        // Puts the nine clips back as one, so that Keep writes a single WAV. Its figures are not
        // needed, as each shot already has its own counter.
        studio.heard = std::move(all);
        studio.Keep("comrade");
    }
}
BENCHMARK(HeardComrade)->Iterations(1)->Unit(benchmark::kSecond);

/// A rocket that bursts as many metres away as the argument says.
void HeardBlast(benchmark::State& state) {
    constexpr float Radius = 10;  // m
    for ([[maybe_unused]] auto iteration : state) {
        Studio studio;
        studio.HushNature();
        studio.Master().Inside([&] {
            // The distance counts from the soldier's position, while the listener sits at the
            // camera. Axis::Forward does not depend on where he looks.
            const Vec3 place = studio.range.hands.Position() + Axis::Forward * static_cast<float>(state.range(0));
            Instantiate(Content::BlastSound(Radius), place, Quat());
        });
        studio.range.world.RunFor(4s);
        Report(state, studio.Keep(fmt::format("blast_{}", state.range(0))));
    }
}
BENCHMARK(HeardBlast)->Arg(6)->Arg(30)->Arg(60)->Arg(120)->Arg(200)->Iterations(1)->Unit(benchmark::kSecond);

/// The master's own gun, in bursts that hit nobody: in silence, or in the rain if the argument is 1.
void HeardBursts(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        const bool inRain = state.range(0) == 1;
        Studio studio(inRain ? MatchSettings{.startWeather = Rain} : MatchSettings());
        studio.range.hands.Draw();
        studio.range.world.RunFor(4s);  // until the rain has faded in
        // In the rain nature stays on, as its sound is what is measured there.
        if (!inRain) {
            studio.HushNature();
        }
        studio.heard.clear();
        // The rain is first recorded alone, and the counters of this run describe only that. Keep
        // empties heard, so the bursts that follow get a WAV of their own, but no counters.
        if (inRain) {
            studio.range.world.RunFor(10s);
            Report(state, studio.Keep("rain"));
        }
        Burst(studio.range.world, studio.range.hands, 4);
        const SoundFigures bursts = studio.Keep(inRain ? "bursts_in_rain" : "bursts");
        if (!inRain) {
            Report(state, bursts);
        }
    }
}
BENCHMARK(HeardBursts)->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kSecond);

// Puts a vehicle into the room and the master into its driver's seat. The world runs for 2 s
// meanwhile, so hooks that need the vehicle can only be added after the call, and recordings
// should be cleared or kept with that in mind.
VehicleBehaviour& TakeSeat(Studio& studio, const VehicleItem& item) {
    return studio.Master().Inside([&]() -> VehicleBehaviour& {
        PlayerBehaviour& soldier = studio.range.hands.Soldier();
        const std::string path = Rules::VehicleTemplates::PathOf(item.type, item.id);
        VehicleBehaviour& vehicle =
            *Online::Relay()
                 .CreateRoomObject(path, Range::At(0, -40) + Axis::Up, Quat(), {soldier.userId, 0, 0, 0, 0})
                 ->Get<VehicleBehaviour>();
        // The vehicle appears one unit above the ground and comes to rest before the soldier asks
        // for the seat.
        studio.range.world.RunFor(2s);
        vehicle.VehicleEnterRequest(SoldierSeat::Driver, soldier);
        return vehicle;
    });
}

/// A land vehicle, by its number in the catalogue. It drives in wide circles, now with the throttle open and now
/// closed.
void HeardDrive(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Studio studio({}, {{{0, -1, 0}, {900, 1, 900}, Kestrum::Morvask2::GameLayers::TERRAIN, 0, "Dirt"}});
        const VehicleItem& item = ItemManagement::Get().landVehicles.at(static_cast<std::size_t>(state.range(0)));
        const VehicleBehaviour& vehicle = TakeSeat(studio, item);
        studio.range.world.stepping.Add(nullptr, [&] {
            studio.Master().Inside([&] {
                auto& hub = Kestrum::InputSystem::InputController::Get();
                const double time = ToSeconds(studio.range.world.clock.Now());
                // Cycles of 8 s: half throttle for the first 6, none for the last 2. At 13 s the
                // remainder is 5 and the throttle is open, at 15 s it is 7 and closed. The
                // steering stays put, which makes the circles.
                hub.ThrottleAxis = std::fmod(time, 8) < 6 ? 0.5f : 0;
                hub.SteerAxis = 0.8f;
            });
        });
        // Gets the vehicle moving first. The 30 s kept afterwards span nearly four cycles of the
        // throttle, so both states are well represented wherever the recording begins.
        studio.range.world.RunFor(5s);
        studio.heard.clear();
        studio.range.world.RunFor(30s);
        // A vehicle more than a metre below the ground has gone over the edge. The recording would
        // then be of a fall, so the run fails instead of reporting it.
        if (vehicle.GetEntity().Position().y < Range::At(0, 0).y - 1) {
            throw std::runtime_error("the vehicle has left the range");
        }
        Report(state, studio.Keep(fmt::format("drive_{}", state.range(0))));
    }
}
BENCHMARK(HeardDrive)->Arg(0)->Arg(14)->Arg(33)->Iterations(1)->Unit(benchmark::kSecond);

/// A gunship from its start, then in the air, seen from outside; the second half is heard in the cockpit.
void HeardFlight(benchmark::State& state) {
    constexpr std::size_t Gunship = 6;
    for ([[maybe_unused]] auto iteration : state) {
        Studio studio;
        VehicleBehaviour& craft = TakeSeat(studio, ItemManagement::Get().helicopters.at(Gunship));
        const Ref<HelicopterController> flight = HelicopterController::Of(craft);
        const float height = Range::At(0, 0).y + 25;
        studio.Master().Inside([&] { craft.EngineChangeStateEvent.Call(); });
        studio.range.world.stepping.Add(nullptr, [&] {
            studio.Master().Inside([&] {
                auto& hub = Kestrum::InputSystem::InputController::Get();
                // The missing height is cut to 3 either way: 10 m too low asks for 3, half a metre
                // too high for -0.5. The demand is thus steady on the way up and shrinks to
                // nothing at the goal, 25 m above the ground.
                hub.Collective = flight->CollectiveFor(Clamp(height - craft.GetEntity().Position().y, -3, 3));
            });
        });
        studio.range.world.RunFor(10s);
        // Only the WAV is wanted here. Keeping it also empties heard, so the counters below
        // describe the 15 s after the start.
        studio.Keep("flight_start");
        studio.range.world.RunFor(15s);
        Report(state, studio.Keep("flight"));
        studio.Master().Inside([&] {
            // The cockpit is two changes of camera away from the outside view. The listener
            // follows the active camera, so this is what moves the ear inside.
            SoldierSeat::Of(studio.range.hands.Soldier()).ChangeVehicleCameraRequested();
            SoldierSeat::Of(studio.range.hands.Soldier()).ChangeVehicleCameraRequested();
        });
        // The change itself is left out of the cockpit's recording.
        studio.range.world.RunFor(2s);
        studio.heard.clear();
        studio.range.world.RunFor(10s);
        const SoundFigures cockpit = studio.Keep("cockpit");
        state.counters["k_cockpit"] = cockpit.loudest;
        state.counters["l_cockpit_phone"] = cockpit.onPhone;
    }
}
BENCHMARK(HeardFlight)->Iterations(1)->Unit(benchmark::kSecond);

/// Somebody talks, then he talks while a comrade fires 50 m away, and at last the comrade only fires.
void HeardVoice(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Studio studio;
        Player& comrade = studio.range.Enter("hawk", Range::At(0, -10));
        SoldierControls hands(studio.range.world, comrade);
        hands.Draw();
        studio.HushNature();
        const std::vector<float> words = Speech(30, 1);
        std::size_t said = 0;
        bool talks = true;
        studio.range.world.stepping.Add(nullptr, [&] {
            // A thirtieth of a second of speech goes to the device at each step, so it plays
            // without gaps or a growing queue only while the world makes 30 steps a second.
            const std::size_t count = Microphone::SampleRate / 30;
            // Speech stops when less than a whole piece is left, so the span never reaches past
            // the end of words.
            if (talks && said + count <= words.size()) {
                studio.Master().GetApp().Shared<AudioMixer>().GetDevice()->Append(std::span(words).subspan(said, count),
                                                                                  Microphone::SampleRate);
                said += count;
            }
        });
        studio.range.world.RunFor(8s);
        // The counters from a to j describe the voice alone; the mixture below is kept only as a
        // WAV.
        Report(state, studio.Keep("voice"));
        Burst(studio.range.world, hands, 3);
        studio.Keep("voice_over_fire");
        // Speech already handed over gets a second to play out, and the reload five more. Clearing
        // heard then leaves the same three bursts as before, now without the voice, so the two
        // recordings can be compared.
        talks = false;
        studio.range.world.RunFor(1s);
        hands.Reload();
        studio.range.world.RunFor(5s);
        studio.heard.clear();
        Burst(studio.range.world, hands, 3);
        const SoundFigures shots = studio.Keep("fire_at_50");
        state.counters["k_fire"] = shots.loudest;
        state.counters["l_fire_mean"] = shots.mean;
    }
}
BENCHMARK(HeardVoice)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
