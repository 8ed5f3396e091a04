// What the player sees of their own soldier, for people to look at in build/screens/soldier.
#include "engine/mesh/painter.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene.h"
#include "game/match/world/world_manager.h"
#include "support/basics/folders.h"
#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;
namespace Item = Kestrum::Morvask2::Item;
using Kestrum::Morvask2::Player::Weapon::PlayerWeapon;
using Kestrum::Morvask2::World::WorldManager;

/// Frames of the player's screen at half size, side by side.
class Sheet {
public:
    explicit Sheet(Player& player) : player(player) {}

    // The screenshot is taken inside the player's game and then drawn into a frame of half its
    // width and height, so 1920 by 1080 becomes 960 by 540. Integer division drops an odd pixel.
    void Take() {
        const Image screen = player.Inside([&] { return Shared<Renderer>().Screenshot(player.GetDisplay()); });
        Painter(frames.emplace_back(screen.width / 2, screen.height / 2)).Picture(screen);
    }

    // Hands over the frames and leaves the list empty, so one Sheet serves action after action
    // without mixing their pictures.
    void Save(const std::string& name) {
        EXPECT_TRUE(ContactSheet(std::exchange(frames, {}), 3).SavePng(ScreenshotPath("soldier/" + name)));
    }

private:
    Player& player;
    std::vector<Image> frames;
};

TEST(SoldierPictures, EveryActionFromBehindTheShoulder) {
    Record record{{Rules::UserTree::Helmet, 15},
                  {Rules::UserTree::Vest, PlateCarrier},
                  {Rules::UserTree::Bag, 29},
                  {Rules::UserTree::Secondary, MarksmanRifle}};
    AddWeapon(record, MarksmanRifle);
    Playtest world;
    Player& wolf = Veteran(world, "wolf", record);
    MatchRoom(world).EnterTogether({&wolf});
    SoldierControls hands(world, wolf);
    const Vec3 start = hands.Position();
    Sheet sheet(wolf);
    // The lead lets the action get going before the first frame. The interval also runs after the
    // third one: walk is taken at 600, 730 and 860 ms and ends at 990. Stop ends a push, but a
    // held trigger is for the caller to release.
    const auto film = [&](const std::string& name, Duration lead, Duration interval) {
        world.RunFor(lead);
        for (int frame = 0; frame < 3; ++frame, world.RunFor(interval)) {
            sheet.Take();
        }
        sheet.Save("play_" + name);
        hands.Stop();
    };
    hands.Draw();
    wolf.Screenshot("soldier/armed");
    hands.Push({0, 1});
    film("walk", 600ms, 130ms);
    hands.Push({1, 0});
    film("strafe", 600ms, 130ms);
    hands.PlaceAt(start);
    hands.Run();
    film("run", 800ms, 100ms);
    hands.PlaceAt(start);
    hands.Crouch();
    // He is down before the push begins, so the frames show crouched steps and not the way down.
    world.RunFor(1s);
    hands.Push({0, 1});
    film("crouch", 0ms, 400ms);
    // The same call stands him up again, so a missing partner would spoil the actions after it.
    hands.Crouch();
    hands.Turn({0, -5});
    hands.PullTrigger();
    film("fire", 810ms, 60ms);
    hands.ReleaseTrigger();
    hands.ToggleAim();
    hands.PullTrigger();
    film("aimed_fire", 510ms, 30ms);
    hands.ReleaseTrigger();
    hands.Crouch();
    world.RunFor(1s);
    // The turns add up: offsets of 0, 60 and -60 degrees from where he looks, and the 60 after the
    // loop brings him back.
    for (const float pitch : {0.0f, 60.0f, -120.0f}) {
        hands.Turn({0, pitch});
        sheet.Take();
    }
    sheet.Save("play_aimed_crouch");
    hands.Turn({0, 60});
    hands.Crouch();
    hands.ToggleAim();
    // A bare tap and no lead: the frames at 0, 30 and 60 ms catch the way into the sight, and the
    // next ToggleAim leaves it.
    wolf.Tap("Aim");
    film("taking_aim", 0ms, 30ms);
    hands.ToggleAim();
    hands.Reload();
    film("reload", 400ms, 500ms);
    wolf.Inside([&] { hands.Soldier().Perish(); });
    film("death", 300ms, 600ms);
}

TEST(SoldierPictures, ANewPlayersFirstShot) {
    Playtest world;
    Player& wolf = Veteran(world, "wolf", {});
    MatchRoom(world).EnterTogether({&wolf});
    SoldierControls hands(world, wolf);
    hands.Draw();
    hands.Turn({8, -4});
    hands.FireOnce();
    wolf.Screenshot("soldier/new_player");
}

/// The parameter is a pair of weapons.
class EverySight : public testing::TestWithParam<int> {};

TEST_P(EverySight, LooksAlongTheShot) {
    // Range(0, 4) gives 0 to 3, and a parameter of 3 means weapons 6 and 7, so the suite covers
    // weapons 0 to 7 without overlap.
    const int primary = 2 * GetParam();
    Record record{{Rules::UserTree::Primary, primary}, {Rules::UserTree::Secondary, primary + 1}};
    AddWeapon(record, primary);
    AddWeapon(record, primary + 1);
    Playtest world;
    Player& wolf = Veteran(world, "wolf", record);
    MatchRoom(world).EnterTogether({&wolf});
    SoldierControls hands(world, wolf);
    const Camera& camera = *hands.Soldier().playerCompoments.playerCamera;
    Sheet sheet(wolf);
    const auto photographAt = [&](float hour, const std::string& name) {
        wolf.Inside([&] { WorldManager::Instance()->SetWorldTimeParameters(false, hour, 20, 0); });
        wolf.Screenshot("soldier/" + name);
    };
    for (const int slot : {0, 1}) {
        hands.Draw(slot);
        PlayerWeapon& weapon = *hands.Soldier().CurrentWeaponBehaviour();
        for (const Item::WeaponScopeSettings& scope : weapon.abilities->scopeSettings) {
            // The scope is fitted before aiming, since the checks below read the eye's place from
            // this scope's settings.
            wolf.Inside([&] { weapon.SetWeaponSettings({.scope = scope.id}); });
            hands.ToggleAim();
            const Entity& gun = weapon.GetEntity();
            EXPECT_LT(glm::distance(gun.TransformPoint(scope.cameraPosition), hands.LineOfSight().origin), 0.001f);
            EXPECT_LT(Angle(gun.Forward(), hands.LineOfSight().direction), 0.1f);
            EXPECT_NEAR(camera.fieldOfView, Kestrum::Morvask2::GameValues::GetScopeFieldOfView(scope.scopeType), 0.2f);
            EXPECT_EQ(weapon.weaponVisuals->IsActive(), !weapon.IsSniperRifle());
            sheet.Take();
            const std::string picture = fmt::format("aimed_{}_{}", weapon.abilities->id, scope.id);
            // One night picture for each weapon. front() is valid here because the loop body runs
            // only when there is a scope. Noon follows, so the next scope's frame is not taken in
            // the dark.
            if (scope.id == weapon.abilities->scopeSettings.front().id) {
                photographAt(0, picture + "_night");
            }
            photographAt(12, picture);
            hands.ToggleAim();
        }
    }
    sheet.Save(fmt::format("sights_{}_and_{}", primary, primary + 1));
}

INSTANTIATE_TEST_SUITE_P(SoldierPictures, EverySight, testing::Range(0, 4));

}  // namespace
}  // namespace Testing
