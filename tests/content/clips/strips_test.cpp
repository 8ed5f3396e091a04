// Draws strips of animation frames, to be judged by eye. What can be measured is tested in motion_test.cpp; these tests
// only check that the frames of a strip differ.

#include <gtest/gtest.h>

#include "actors.h"
#include "content/models/soldier/soldier_model.h"
#include "engine/mesh/painter.h"
#include "engine/mesh/primitives.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/photograph.h"
#include "game/services/items/weapon_visual_manager.h"
#include "support/screen/test_screen.h"

namespace Content {
namespace {

using namespace Engine;

/// The camera's yaw for each view.
constexpr float FromRight = -90;
// Yaws are in the world's frame and not relative to the subject, so these names hold only while
// the subject faces along the stage's forward axis.
constexpr float FromFrontRight = -140;
constexpr float FromFrontLeft = 140;
constexpr float FromBehind = -20;

// A test poses an actor, and Shoot, called directly or through Film, gathers pictures in `rows`
// until Save writes them out as one sheet. The world runs on from strip to strip within a test, so
// an animator parameter set for one strip still holds in the next unless it is changed back.
class Strips : public testing::Test {
protected:
    static constexpr int Columns = 8;
    static constexpr float Tile = 0.5f;  // m

    Strips() {
        // The steps are fine because the shortest strip, the shot of 0.16 s, takes its pictures
        // 0.16 / 8 = 0.02 s apart, which is four frames of this length.
        world.frameTime = 1.0 / 200;
        Shape tiles;
        for (int x = -4; x <= 4; ++x) {
            for (int z = -4; z <= 4; ++z) {
                // An odd negative sum leaves -1, which still counts as true, so the chequered
                // pattern runs on unbroken across zero.
                const Color color = Color::Hex((x + z) % 2 ? 0x9A9484 : 0x8A8474);
                // Tile scales the height as well: -0.02 becomes -0.01 m, half of the box's
                // thickness.
                tiles.Add(Box({Tile, 0.02f, Tile}).Paint(color).Move(Vec3(x, -0.02f, z) * Tile));
            }
        }
        floor.Add<MeshRenderer>(tiles.ToSharedMesh());
    }

    /// Adds one frame for each yaw. The floor's tiles stay where they are, so that a sliding foot shows.
    void Shoot(const Entity& subject, std::initializer_list<float> yaws, float ahead = 0) {
        // The pattern repeats every two tiles, or 1 m, so the floor follows in whole metres: for a
        // subject at x = 1.3 it lies at 1, for 1.7 at 2. A step of one tile would swap the two
        // colours between pictures.
        floor.SetPosition(glm::round(subject.Position() / (2 * Tile)) * (2 * Tile));
        // Keeps the pictures gathered so far, provided that each call before a Save passes the
        // same number of yaws; fewer would drop whole rows.
        rows.resize(yaws.size());
        for (std::size_t row = 0; const float yaw : yaws) {
            const Quat angle = Euler(9, yaw, 0);
            const Vec3 focus = subject.TransformPoint({0, 0.9f, ahead});
            const PhotoSetup setup{.size = {240, 280},
                                   .lens = {.fieldOfView = 18,
                                            .background = Color::Hex(0x8FA6BC),
                                            .shadowRadius = 2.5f,
                                            .shadowFocus = 7.5f},
                                   .camera = Pose{focus - angle * Axis::Forward * 7.5f, angle}};
            rows[row++].push_back(Photograph(world.GetDisplay(), stage, setup));
        }
    }

    void Save(std::string_view name) {
        std::vector<Image> frames;
        // Takes the rows out, so that the next strip starts empty. A row needs at least two
        // pictures, because its first two are compared, and Columns of them to fill a line of the
        // sheet.
        for (const std::vector<Image>& row : std::exchange(rows, {})) {
            EXPECT_NE(row[0].pixels, row[1].pixels) << name;
            frames.insert(frames.end(), row.begin(), row.end());
        }
        EXPECT_TRUE(ContactSheet(frames, Columns).SavePng(Testing::ScreenshotPath(name)));
    }

    void Film(std::string_view name, const Entity& subject, double seconds, std::initializer_list<float> yaws,
              float ahead = 0) {
        // Time runs before each picture, so the moment of the call itself is not shown: a cycle of
        // 0.96 s is pictured at 0.12, 0.24 and so on up to 0.96 s.
        for (int column = 0; column < Columns; ++column) {
            world.RunFor(seconds / Columns);
            Shoot(subject, yaws, ahead);
        }
        Save(name);
    }

    Testing::TestScreen world;
    Entity& stage = CreateEntity("Stage");
    Entity& floor = stage.AddChild("Floor");
    Entity& body = stage.AddChild("Body");
    std::vector<std::vector<Image>> rows;
};

TEST_F(Strips, SoldierMoving) {
    auto& soldier = body.Add<Testing::SoldierActor>();
    const auto film = [&](std::string_view name, Vec2 stick, double cycle, std::initializer_list<float> yaws) {
        soldier.Move(stick.x, stick.y);
        // Gives the blend from the previous movement a second to end before the first picture.
        world.RunFor(1);
        Film(name, body, cycle, yaws);
    };
    film("soldier/walk_unarmed", {0, 0.5f}, 0.96, {FromRight});
    soldier.Arm(true);
    film("soldier/walk", {0, 1}, 0.7, {FromRight});
    film("soldier/strafe", {-1, 0}, 0.7, {FromBehind});
    soldier.animator->SetBool("IsCrouching", true);
    film("soldier/crouch", {0, 1}, 0.84, {FromRight});
    soldier.animator->SetBool("IsCrouching", false);
    soldier.animator->SetBool("IsRun", true);
    soldier.rig.aim->weight = 0;
    soldier.SetHandWeights(0);
    film("soldier/run", {0, 1}, 0.62, {FromRight, FromBehind});
}

TEST_F(Strips, SoldierFighting) {
    auto& soldier = body.Add<Testing::SoldierActor>();
    soldier.Arm(true);
    world.RunFor(1);
    soldier.rig.recoil->Fire(0.4f);
    Film("soldier/fire", body, 0.16, {FromRight});

    // The catalogue has two weapons of each type.
    for (int weapon = 0; weapon < Columns; weapon += 2) {
        // Weapons 0, 2, 4 and 6 give types 1 to 4; for weapon 4 it is 4 / 2 + 1 = 3.
        const int type = weapon / 2 + 1;
        soldier.Equip(weapon);
        soldier.Arm(true);
        soldier.SetHandWeights(0);
        soldier.animator->SetInt("WeaponType", type);
        soldier.animator->SetTrigger("Reload");
        Film("soldier/reload_" + std::to_string(type), body, 2.4, {FromFrontLeft, FromBehind});
        world.RunFor(1);
    }

    for (int weapon = 0; weapon < Columns; ++weapon) {
        soldier.Equip(weapon);
        soldier.Arm(true);
        soldier.animator->SetBool("IsCrouching", weapon % 2 == 1);
        // The pitch goes from -56 degrees for weapon 0 to 56 for weapon 7 in steps of 16, so the
        // row covers both directions evenly.
        soldier.aimTarget->SetLocalPosition(Euler(Vec3(16 * weapon - 56, 0, 0)) * Axis::Forward * 50.0f);
        world.RunFor(0.7);
        Shoot(body, {FromRight}, 0.2f);
    }
    Save("soldier/aim");

    // Weapon 7 was aimed crouching, so he has to stand up before he dies.
    soldier.animator->SetBool("IsCrouching", false);
    world.RunFor(1);
    soldier.Arm(false);
    soldier.animator->Play("Die");
    Film("soldier/death", body, 1.36, {FromFrontRight}, 0.75f);
}

TEST_F(Strips, SoldierAtLeisure) {
    auto& soldier = body.Add<Testing::SoldierActor>();
    for (const char* emote :
         {"Salute", "Comfy", "Pushup", "Crunches", "JumpingJack", "ChairSit_0", "lowSit_0", "lowSit_1"}) {
        soldier.animator->Play(emote);
        world.RunFor(0.45);
        Shoot(body, {FromFrontRight});
    }
    Save("soldier/emotes");
    // Leaves the menu soldier alone in front of the camera. Nothing after this may use `body`.
    body.Destroy();

    Entity& model = stage.AddChild("Menu soldier");
    const MenuSoldierRig rig = RigMenuSoldier(model, BuildSoldier(model).figure);
    rig.animator->Play("LobbyScene");
    for (int id = 0; id < Columns; ++id) {
        rig.weaponHolder->DestroyChildren();
        const WeaponModel weapon = BuildWeapon(rig.weaponHolder->AddChild("Weapon"), id);
        weapon.visualManager->SetDefaultItems();
        // The hands are aimed anew for each id, because the weapon they held before has just been
        // destroyed.
        rig.leftHand->target = weapon.leftHand;
        rig.rightHand->target = weapon.rightHand;
        rig.leftHand->SetEnabled(true);
        rig.rightHand->SetEnabled(true);
        // The lobby animation is not restarted, so each picture shows a new weapon and also a pose
        // 1.75 s further on.
        world.RunFor(1.75);
        Shoot(model, {180});
    }
    Save("soldier/lobby");
}

TEST_F(Strips, Enemy) {
    auto& enemy = body.Add<Testing::EnemyActor>();
    Animator& animator = *enemy.animator;
    // Lasting movements get a wait of 1 s to settle; reactions such as a hit get 0, so that their
    // beginning is on the strip.
    const auto film = [&](std::string_view name, const char* parameter, float value, double wait, double seconds) {
        animator.SetFloat(parameter, value);
        world.RunFor(wait);
        Film(name, body, seconds, {FromFrontRight});
    };
    film("enemy/walk", "Speed", 2, 1, 0.87);
    film("enemy/run", "Speed", 5, 1, 0.63);
    animator.SetFloat("Speed", 0);
    film("enemy/reload", "Reload", 1, 0, 2);

    animator.SetBool("Aim", true);
    animator.SetBool("Strafe", true);
    enemy.rig.aim->weight = 1;
    film("enemy/strafe", "H", 1, 1, 0.7);
    animator.SetFloat("H", 0);
    film("enemy/hit", "Hit", 1, 0, 0.36);
    film("enemy/crouch", "Crouch", 1, 0, 0.5);
    animator.SetBool("Crouch", false);

    enemy.Equip(EnemyWeapon::Launcher);
    animator.SetInt("Weapon", 3);
    animator.SetBool("RpgAim", true);
    film("enemy/launcher", "ChangeWeapon", 1, 0, 1.3);

    Entity& fallen = enemy.Die();
    // Photograph is given the stage, so the entity that Die returns must be under it to be in the
    // picture.
    fallen.SetParent(stage);
    Film("enemy/death", fallen, 1.12, {FromFrontRight}, -0.5f);
}

}  // namespace
}  // namespace Content
