#include <algorithm>
#include <cmath>

#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/ordnance/explosion.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "gun_crew.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Explosion;

constexpr int Tank = 33;
constexpr Vec3 Ground{0, 300, 0};

/// A tank on level ground, whose gunner has a poor link to the driver.
class GunMirror : public testing::Test, protected TwoPlayers {
protected:
    GunMirror() {
        for (Player* player : {&wolf, &hawk}) {
            AddBlock(*player, Ground - Vec3(0, 0.5f, 0), {2000, 1, 2000});
            AddBlock(*player, Ground + Vec3(0, 15, 700.5f), {400, 30, 1});
        }
        crew.PutAt(Ground + Vec3(0, 0, 500));
        world.network.SetConditions({.delay = 150ms, .loss = 0.05});
    }

    /// Fires a shell of the guest, and returns how many m apart it bursts in the two games.
    float Miss() {
        std::optional<Vec3> bursts[2];
        crew.FireOnce();
        world.RunUntil(
            [&] {
                for (const std::size_t index : {0, 1}) {
                    const Ref<Explosion> blast = (index == 0 ? wolf : hawk).Find<Explosion>();
                    if (blast && !bursts[index]) {
                        bursts[index] = blast->GetEntity().Position();
                    }
                }
                return bursts[0] && bursts[1];
            },
            5s);
        return glm::distance(*bursts[0], *bursts[1]);
    }

    GunCrew crew{world, wolf, hawk, Tank};
};

TEST_F(GunMirror, StandsAsItsOwnerAndSendsTheShellToTheSamePlace) {
    crew.LayOn(Ground + Vec3(40, 6, 700));
    const auto barrelOf = [](const Kestrum::Morvask2::Vehicle::VehicleWeaponBehaviour& gun) {
        return gun.weaponRotar->pivot->LocalRotation();
    };
    world.RunFor(300ms);  // 1 s after the last turn
    const Quat shown = barrelOf(*crew.vehicle.seats.weaponBehaviours.front());
    EXPECT_LT(glm::degrees(glm::angle(shown * glm::conjugate(barrelOf(*crew.gun)))), 0.1f);
    EXPECT_LT(Miss(), 1);
}

/// Only the shell in the master's game does harm. So it must strike what the guest hits, even from a moving tank, which
/// the two games see in different places.
TEST_F(GunMirror, SendsTheShellOfATurningGunToTheSamePlace) {
    constexpr float TurnRate = 25;  // degrees in a second
    crew.LayOn(Ground + Vec3(-100, 15, 700));
    crew.PutAt(Ground + Vec3(-60, 0, 400));
    crew.driver.Press({.throttle = 1});
    world.RunUntil([&] { return crew.driver.Speed() > 30; }, 10s);
    crew.driver.Press({.throttle = 0.5f});
    const float start = crew.gun->weaponRotar->_newX;
    const Duration from = world.clock.Now();
    const Object hand;
    world.stepped.Add(&hand, [&] {
        crew.gun->weaponRotar->_newX = start + TurnRate * static_cast<float>(ToSeconds(world.clock.Now() - from));
    });
    world.RunFor(1s);
    EXPECT_LT(Miss(), 1);
}

TEST_F(GunMirror, ShowsItsGunnerASteadySight) {
    crew.PutAt(Ground - Vec3(0, 0, 500));
    const Entity& sight = crew.gun->weaponSettings.weaponCamera->GetEntity();
    crew.driver.Press({.throttle = 1});
    world.RunUntil([&] { return crew.driver.Speed() > 40; }, 12s);
    Quat last = sight.Rotation();
    float widest = 0;
    for (int frame = 0; frame < 240; ++frame) {
        crew.driver.Press({.throttle = Clamp01((42 - crew.driver.Speed()) / 4)});
        world.Step();
        widest = std::max(widest, glm::degrees(glm::angle(sight.Rotation() * glm::conjugate(last))));
        last = sight.Rotation();
    }
    EXPECT_LT(widest, 0.2f);
}

}  // namespace
}  // namespace Testing
