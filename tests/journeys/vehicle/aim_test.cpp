/*
 * Tests vehicle guns in a running match: that sight, ray point and barrel meet at one spot, that a
 * gun swings quickly and stays clear of its own hull, and that firing rocks a vehicle without
 * tipping it. The fixture spawns armed vehicles on a slab and gathers their weapons in guns, and
 * the tests turn them by writing targets into the rotars. Time passes only outside wolf.Inside,
 * through world.Step or RunFor.
 */
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "convoy.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_weapon_behaviour.h"
#include "game/match/vehicles/vehicle_weapon_rotar.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "rules/vehicle_templates.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Item::VehicleItem;
using Kestrum::Morvask2::Vehicle::VehicleWeaponBehaviour;
using Kestrum::Morvask2::Vehicle::VehicleWeaponRotar;
using Kestrum::Morvask2::Vehicle::WeaponSystem;
namespace VehicleCalls = Kestrum::Morvask2::VehicleCalls;

/// Every armed land vehicle side by side on level concrete, with the local player at all the guns at once.
class Aim : public testing::Test {
protected:
    static constexpr float Height = 300;
    static constexpr float Room = 16;  ///< m for each

    // One entry per weapon, so a vehicle with several weapons appears several times with the same
    // Hull and Name.
    struct Gun {
        VehicleWeaponRotar& Rotar() const { return *weapon->weaponRotar; }
        Entity& Sight() const { return weapon->weaponSettings.weaponCamera->GetEntity(); }
        Entity& Hull() const { return weapon->vehicleBehaviour->GetEntity(); }
        std::string Name() const { return fmt::format("vehicle {}", weapon->vehicleBehaviour->vehicleAbilities->id); }

        Ref<VehicleWeaponBehaviour> weapon;
    };

    Aim() : wolf(MatchRoom(world).Enter("wolf")) {
        AddBlock(wolf, {0, Height - 0.5f, 0}, {1000, 1, 1000});
        AddArmed(ItemManagement::Get().landVehicles);
    }

    void AddArmed(const std::vector<VehicleItem>& vehicles) {
        wolf.Inside([&] {
            const std::string user = Kestrum::Morvask2::UserData::Instance()->GetUserId();
            for (const VehicleItem& item : vehicles) {
                if (!item.IsArmed()) {
                    continue;
                }
                // Spacing follows the number of guns so far: the first vehicle stands at -240, and
                // after 10 guns the next is at 16 * 10 - 240 = -80. A later call of AddArmed goes
                // on where the row ended.
                const float east = Room * static_cast<float>(guns.size()) - 240;
                const Ref<Entity> root =
                    Online::Relay().CreateRoomObject(Rules::VehicleTemplates::PathOf(item.type, item.id),
                                                     Vec3(east, Height, 0), Quat(), {user, 0, 0, 0, 0});
                for (const Ref<VehicleWeaponBehaviour>& weapon :
                     root->Get<VehicleBehaviour>()->seats.weaponBehaviours) {
                    weapon->controlOn = true;
                    guns.push_back({weapon});
                }
            }
        });
        world.RunFor(2s);
    }

    void TurnAll(float bearing, float elevation = 0) {
        for (const Gun& gun : guns) {
            gun.Rotar()._newX = bearing;
            // Pitch counts the other way from elevation: an elevation of 10 is stored as -10.
            gun.Rotar()._newY = -elevation;
        }
    }

    Playtest world;
    Player& wolf;
    std::vector<Gun> guns;
};

TEST_F(Aim, AShotGoesWhereTheCrosshairLiesNearAndFar) {
    TurnAll(0);
    world.RunFor(1s);
    for (const float distance : {20.0f, 200.0f}) {
        // The centre lies half the wall's thickness beyond distance, so the near face is at
        // distance itself: 20 to 21 along z.
        Entity& wall = AddBlock(wolf, {0, Height + 10, distance + 0.5f}, {1000, 20, 1});
        world.Step();
        wolf.Inside([&] {
            for (const Gun& gun : guns) {
                if (gun.weapon->System() == WeaponSystem::Artillery) {
                    continue;
                }
                SCOPED_TRACE(gun.Name());
                gun.weapon->pw->Call(VehicleCalls::Fire, Online::Target::All);
                // Leaves out the gun's own hull, so that a ray starting within the vehicle gets
                // past it. Something else must lie in the ray's path.
                const auto strikes = [&](const Entity& from) {
                    return Physics::Raycast({from.Position(), from.Forward()}, Infinity, {.ignore = &gun.Hull()})
                        ->point;
                };
                const Vec3 wanted = strikes(gun.Sight());
                EXPECT_NEAR(wanted.z, distance, 0.1f);
                // The same 0.3 m is allowed at both distances, about 0.86 degrees at 20 m but only
                // 0.09 at 200 m. A ray merely parallel to the sight would miss by the offset
                // between them.
                EXPECT_LT(glm::distance(strikes(*gun.weapon->weaponSettings.raycastPoint), wanted), 0.3f);
                if (const Ref<Entity> barrel = gun.weapon->weaponSettings.cannonBarrelPoint) {
                    EXPECT_LT(glm::distance(strikes(*barrel), wanted), 0.3f);
                }
            }
            // The nearer wall must go, or it would stop the rays meant for the one at 200 m.
            wall.Destroy();
        });
    }
}

TEST_F(Aim, GunsSwingFastAndNeverPointAtTheirOwnVehicle) {
    TurnAll(0);
    world.RunFor(1s);
    TurnAll(90);
    // Coming within 1 degree of 90 in half a second takes at least 178 degrees per second on
    // average.
    world.RunFor(500ms);
    for (const Gun& gun : guns) {
        EXPECT_NEAR(gun.Rotar().RotationOfTheGun(), 90, 1) << gun.Name();
    }

    AddArmed(ItemManagement::Get().helicopters);
    std::map<std::string, std::string> faults;
    for (float bearing = 0; bearing < 360; bearing += 15) {
        for (int step = 0; step <= 6; ++step) {
            wolf.Inside([&] {
                for (const Gun& gun : guns) {
                    const float pitch =
                        std::lerp(gun.Rotar().pitch_maxLimit, gun.Rotar().pitch_minLimit, static_cast<float>(step) / 6);
                    const VehicleWeaponRotar& rotar = gun.Rotar();
                    // The last bearing is 345, so dividing by 345 covers the full yaw range: with
                    // limits of -60 and 60, bearing 0 gives -60 and 345 gives 60.
                    const float yaw =
                        rotar.useYawLimit ? std::lerp(rotar.yaw_minLimit, rotar.yaw_maxLimit, bearing / 345) : bearing;
                    gun.Rotar()._newX = yaw;
                    gun.Rotar()._newY = pitch;
                    // Turning the pivot directly puts the gun in the pose without waiting for a
                    // swing; the targets above get the same angles, so they agree with it.
                    gun.Rotar().pivot->SetLocalRotation(Euler(pitch, yaw, 0));
                }
            });
            world.Step();
            wolf.Inside([&] {
                for (const Gun& gun : guns) {
                    // The hull is not ignored here, so the nearest hit can be the vehicle itself.
                    // Comparing roots catches its child parts too.
                    const auto meetsItself = [&](const Entity& from) {
                        const auto hit = Physics::Raycast({from.Position(), from.Forward()}, 12,
                                                          {.layers = Kestrum::Morvask2::SceneryLayers});
                        return hit && &hit->GetEntity().Root() == &gun.Hull();
                    };
                    if (meetsItself(gun.Sight()) || meetsItself(*gun.weapon->weaponSettings.raycastPoint)) {
                        faults[gun.Name()] += fmt::format(" {}/{:.0f}", bearing, gun.Rotar().BarrelElev());
                    }
                }
            });
        }
    }
    for (const auto& [name, angles] : faults) {
        ADD_FAILURE() << name << " at bearing/elevation" << angles;
    }
}

TEST_F(Aim, FiringBroadsideTipsNothingOver) {
    TurnAll(90);
    world.RunFor(1s);
    // Up().y is the cosine of a hull's lean, so the smallest value seen belongs to the greatest
    // lean; 1 is upright.
    float steepest = 1;
    for (int shot = 0; shot < 3; ++shot) {
        wolf.Inside([&] {
            const int shooter = Kestrum::Morvask2::GameManagement::GameController::Instance()->GetMyViewId();
            for (const Gun& gun : guns) {
                if (!gun.weapon->TankWeapons.empty()) {
                    const Entity& muzzle = *gun.weapon->weaponSettings.cannonBarrelPoint;
                    gun.weapon->pw->Call(VehicleCalls::TankGunFireSync, Online::Target::All, shooter, muzzle.Position(),
                                         muzzle.Rotation());
                }
            }
        });
        for (int frame = 0; frame < 40; ++frame) {
            world.Step();
            for (const Gun& gun : guns) {
                steepest = std::min(steepest, gun.Hull().Up().y);
            }
        }
    }
    // The cosine of 10 degrees is about 0.985 and that of 0.3 degrees about 0.999986: no hull may
    // lean as far as 10 degrees, yet at least one must lean by more than 0.3.
    EXPECT_GT(steepest, std::cos(Radians(10)));
    EXPECT_LT(steepest, std::cos(Radians(0.3f))) << "the shot is felt";
}

}  // namespace
}  // namespace Testing
