/// Draws every model into build/screens/models, to be judged by eye, and checks that each picture shows something.
#include <gtest/gtest.h>

#include "content/clips/rigs.h"
#include "content/models/soldier/menu_soldier.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/weapons/weapon_model.h"
#include "content/pictures/badges.h"
#include "content/pictures/flags.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/mesh/painter.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/stage/menu_character_animation.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/character/squad_badge_contents.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"
#include "support/basics/test_app.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Item;

// Shoot and its helpers add pictures to a list, and Save joins the list into one sheet and empties
// it. Each test therefore decides by its calls to Save what shares a sheet.
class ModelPictures : public testing::Test {
protected:
    void Shoot(Entity& subject, const PhotoSetup& setup) {
        const Image& picture = pictures.emplace_back(Photograph(display, subject, setup));
        // Counts fully opaque pixels only, so the background has to be clear for this to say
        // anything about the subject.
        const auto covered = std::ranges::count(picture.pixels, 255, &Color32::a);
        // Asks for more than 2% of the picture: over 640 pixels of 160 x 200.
        EXPECT_GT(covered, std::ssize(picture.pixels) / 50) << subject.Name() << ", picture " << pictures.size();
    }

    /// Takes a picture, `height` metres high, from `bearing` degrees around the point.
    void ShootAround(Entity& subject, Vec3 point, float height, float bearing, glm::ivec2 size) {
        constexpr float FieldOfView = 20;
        // The distance at which the lens sees just `height` metres: for 2.05 m it is 1.025 /
        // tan(10°), about 5.8 m.
        const float distance = height / 2 / std::tan(Radians(FieldOfView / 2));
        // The half turn makes the camera look back at the subject, so bearing 0 shows the side
        // that faces forward. The 4 degrees tip the view slightly.
        const Quat rotation = Euler(4, 180 + bearing, 0);
        // The camera is moved back from the point along its own line of sight, which keeps the
        // point in the middle from any bearing.
        Shoot(subject, {.size = size,
                        .lens = {.fieldOfView = FieldOfView,
                                 .background = Colors::Clear,
                                 .shadowRadius = 1.2f,
                                 .shadowFocus = distance},
                        .camera = Pose{point - rotation * Axis::Forward * distance, rotation}});
    }

    // Covers heights from about -0.08 to 1.98 m, a standing figure with a little room below the
    // feet.
    void ShootFigure(Entity& subject, float bearing, glm::ivec2 size = {380, 640}) {
        ShootAround(subject, {0, 0.95f, 0}, 2.05f, bearing, size);
    }

    void Save(const std::string& name, int columns) {
        EXPECT_TRUE(ContactSheet(pictures, columns).SavePng(Testing::ScreenshotPath("models/" + name)));
        // Without this the next sheet would begin with the pictures of this one.
        pictures.clear();
    }

    Testing::TestApp world;
    OffscreenDisplay display;
    std::vector<Image> pictures;
};

// Filled by position below, so the order of the fields must not change. Lists of six values leave
// the weapon at 0, which does no harm where it is not read.
struct Outfit {
    int face;
    int helmet, vest, backpack, extra, suit;
    int weapon;  ///< -1 for none
};

Entity& Dressed(const Outfit& outfit) {
    const auto build = [&](Entity& root) {
        // A soldier without a weapon gets another animation scene, as his hands have nothing to
        // hold.
        const MenuSoldier soldier =
            BuildMenuSoldier(root, outfit.weapon < 0 ? AnimSceneType::soldier : AnimSceneType::main);
        soldier.visuals->SetCharacterProperties(outfit.face);
        soldier.visuals->SetAllSoldierItem(outfit.helmet, outfit.vest, outfit.backpack, outfit.extra, outfit.suit);
        soldier.visuals->SetFlag(20 + outfit.suit);
        soldier.visuals->SetActiveClanbadge(true);
        soldier.visuals->SetClanBadge({.Native = {.Amblem = outfit.face, .BackgroundColor = 9, .FrameColor = 2}});

        AllWeaponMenuManager& weapons = BuildWeaponSet(*soldier.weaponHolder);
        // Linked before OnChangeWeapon is called, so that the weapon set knows its character by
        // then.
        weapons.menuCharacter = soldier.animation;
        // An outfit for which no model is found skips this and keeps empty hands.
        if (const Ref<WeaponVisualManager> weapon = weapons.ModelOf(outfit.weapon)) {
            weapon->SetDefaultItems();
            weapons.OnChangeWeapon(outfit.weapon);
        }
    };
    return Instantiate({"Soldier", build});
}

TEST_F(ModelPictures, SoldierInFiveOutfits) {
    const Outfit outfits[] = {{0, 0, 1, 2, 3, 4, -1},
                              {1, 16, 24, 29, 3, 4, 0},
                              {2, 18, 25, 30, 5, 8, 6},
                              {3, 20, 28, 32, 35, 10, 2},
                              {4, 13, 22, 34, 36, 11, 1}};
    int number = 0;
    for (const Outfit& outfit : outfits) {
        Entity& soldier = Dressed(outfit);
        // A few frames let the animation pose the soldier before he is photographed.
        world.Frames(3);
        for (const float bearing : {15.0f, 90.0f, 170.0f, 290.0f}) {
            ShootFigure(soldier, bearing);
        }
        // Four bearings in four columns make one row, and one file, for each outfit.
        Save("soldier_" + std::to_string(++number), 4);
    }
}

TEST_F(ModelPictures, FacesAndHeadgear) {
    const auto shootHead = [&](const Outfit& outfit, float bearing) {
        Entity& root = CreateEntity("Soldier");
        PlayerVisiualManager& manager = *BuildSoldier(root).visualManager;
        manager.SetCharacterProperties(outfit.face);
        manager.SetAllSoldierItem(outfit.helmet, outfit.vest, outfit.backpack, outfit.extra, outfit.suit);
        // Shows 0.42 m around a height of 1.67 m, so only the head and what is worn near it fill
        // the picture.
        ShootAround(root, {0, 1.67f, 0}, 0.42f, bearing, {320, 380});
    };
    // The outer loop is the bearing, so each row of five shows all faces from the same side.
    for (const float bearing : {8.0f, -55.0f}) {
        for (int face = 0; face < 5; ++face) {
            shootHead({face, 0, 1, 2, 3, 4}, bearing);
        }
    }
    Save("faces", 5);

    const Outfit outfits[] = {{0, 13, 22, 2, 5, 4},   {1, 15, 24, 2, 38, 7}, {2, 18, 25, 2, 36, 8},
                              {3, 20, 26, 2, 35, 10}, {4, 21, 28, 2, 3, 9},  {1, 0, 1, 2, 35, 6},
                              {1, 0, 1, 2, 36, 6},    {3, 0, 1, 2, 39, 12},  {4, 17, 23, 2, 3, 6},
                              {0, 0, 27, 2, 5, 40}};
    for (const Outfit& outfit : outfits) {
        shootHead(outfit, 30);
    }
    Save("headgear", 5);
}

TEST_F(ModelPictures, EveryItemOfGear) {
    for (const SoldierItem& item : ItemManagement::Get().soldierItems) {
        // Such an item has nothing to draw and would fail the check in Shoot.
        if (item.shape != "none") {
            Entity& root = CreateEntity(item.nameRef);
            BuildGear(root, item.id);
            // Backpacks are turned by 180 degrees against the other gear, 28 instead of 208, to
            // show their opposite side.
            Shoot(root, {.size = {160, 200}, .angles = {6, item.itemType == SoldierItemType::Backpack ? 28 : 208, 0}});
        }
    }
    Save("gear", 10);
}

TEST_F(ModelPictures, WeaponsBareAndFitted) {
    for (const WeaponItem& item : ItemManagement::Get().weaponItems) {
        Entity& root = CreateEntity(item.nameRef);
        WeaponVisualManager& manager = *BuildWeapon(root, item.id).visualManager;
        // The first picture of a weapon shows only its default items; the attachments and the skin
        // follow for the second.
        manager.SetDefaultItems();
        Shoot(root, {.size = {720, 250}, .angles = {6, 262, 0}, .margin = 0.04f});
        for (const WeaponAttachmentItem& attachment : item.attachments) {
            manager.Equip(attachment.id, attachment.attachmentType);
        }
        // Goes through skins 4 to 7 as the ids rise.
        manager.SetSkin(4 + item.id % 4);
        Shoot(root, {.size = {720, 250}, .angles = {10, 115, 0}, .margin = 0.04f});
        // Closes a sheet after ids 3, 7, 11 and so on: four weapons, each a row with the bare form
        // left and the fitted one right. This relies on the catalogue listing ids in order.
        if (item.id % 4 == 3) {
            Save("weapons_" + std::to_string(item.id / 4 + 1), 2);
        }
    }
}

TEST_F(ModelPictures, ViewDownEachSight) {
    for (const WeaponItem& item : ItemManagement::Get().weaponItems) {
        Entity& root = CreateEntity(item.nameRef);
        WeaponVisualManager& manager = *BuildWeapon(root, item.id).visualManager;
        manager.SetDefaultItems();
        for (const WeaponScopeSettings& sight : item.scopeSettings) {
            if (item.weaponType == WeaponType::SniperRifle) {
                continue;
            }
            manager.SetScope(sight.id);
            const Lens lens{.fieldOfView = GameValues::GetScopeFieldOfView(sight.scopeType),
                            .nearPlane = 0.04f,
                            .background = Colors::Clear};
            // The weapon stands at the origin without a turn, so the sight's camera position can
            // be used as a place in the world.
            Shoot(root, {.size = {260, 260}, .lens = lens, .camera = Pose{sight.cameraPosition}});
            // The middle of the picture is (130, 130), so this looks 6 pixels right of it and 6
            // above, beside a mark in the very center. An alpha below 255 means that the
            // background shows through, which tinted glass allows and solid metal does not.
            EXPECT_LT(pictures.back().At(136, 124).a, 255)
                << item.nameRef << " blocks the view through sight " << sight.id;
        }
    }
    Save("sights", 6);
}

TEST_F(ModelPictures, Enemies) {
    for (int skin = 0; skin < EnemySkinCount; ++skin) {
        Entity& enemy =
            Instantiate({"Enemy", [&](Entity& root) {
                             const EnemyModel model = BuildEnemy(root);
                             // The first skin goes off before the wanted one goes on. The other
                             // way round, skin 0 would end up hidden.
                             model.skins[0]->SetActive(false);
                             model.skins[skin]->SetActive(true);
                             const EnemyRig rig = RigEnemy(root, model.figure);
                             // The comparison gives 0 or 1, which is used directly as a value of
                             // the enum, so its first two entries must keep their places.
                             const auto weapon = static_cast<EnemyWeapon>(skin >= FirstRegularSkin);
                             rig.leftHand->target =
                                 BuildEnemyWeapon(rig.handHolder->AddChild("Rifle"), weapon).leftHand;
                             // True for skins 1, 7, 13 and so on. Skin 7 is photographed from
                             // behind further down, which brings the launcher on its back into
                             // view.
                             if (skin % 6 == 1) {
                                 BuildEnemyWeapon(rig.backHolder->AddChild("Launcher"), EnemyWeapon::Launcher);
                             }
                         }});
        world.Frames(2);
        ShootFigure(enemy, skin == 7 ? 150 : 20, {200, 440});
        enemy.Destroy();
    }
    Save("enemies", 9);
}

TEST_F(ModelPictures, FirstPersonArmsOnTheWeapon) {
    // Stays inactive until the body, rig and weapon are complete, so that nothing starts on a
    // half-built soldier.
    Entity& root = CreateEntity("Soldier").SetActive(false);
    const Figure figure = BuildSkeleton(root);
    BuildFirstPersonBodies(root, figure).front().model->SetActive(true);
    const SoldierRig rig = RigSoldier(root, figure, {});
    const WeaponModel weapon = BuildWeapon(rig.handHolder->AddChild("Weapon"), StartingWeapon);
    weapon.visualManager->SetDefaultItems();
    root.SetActive(true);
    // Set before the state is played, so that the first pose already belongs to this value.
    rig.animator->SetInt("WeaponMod", 0);
    rig.animator->Play("Rifle_Walking_Locomotion");
    world.RunFor(0.5);

    // Worked out after the half second has run, because the weapon hangs on the hand and moves
    // with the animation. An earlier value would leave the eye behind.
    const Vec3 eye = weapon.root->TransformPoint(weapon.visualManager->item->scopeSettings[0].cameraPosition);
    Shoot(root, {.size = {640, 360},
                 .lens = {.fieldOfView = 50, .nearPlane = 0.04f, .background = Colors::Clear},
                 .camera = Pose{eye, weapon.root->Rotation()}});
    ShootAround(root, weapon.root->TransformPoint({0, 0, 0.1f}), 0.55f, 80, {640, 360});
    ShootAround(root, weapon.root->TransformPoint({0, 0, 0.1f}), 0.55f, -70, {640, 360});
    Save("first_person", 3);
}

TEST_F(ModelPictures, DistantFormsAreMuchCheaper) {
    Entity& soldier = Dressed({1, 16, 24, 29, 3, 4, 0});
    world.Frames(2);
    ShootFigure(soldier, 20, {200, 400});
    const auto renderers = soldier.GetAllInChildren<MeshRenderer>();
    // Leaves out renderers without distant forms: their count never changes and would hide how
    // much the others save.
    const auto countTriangles = [&] {
        int triangles = 0;
        for (const Ref<MeshRenderer>& renderer : renderers) {
            triangles += renderer->distantMeshes.empty() ? 0 : renderer->mesh->TriangleCount();
        }
        return triangles;
    };
    int triangles = countTriangles();
    for (std::size_t level = 0; level < 4; ++level) {
        for (const Ref<MeshRenderer>& renderer : renderers) {
            // A renderer with fewer levels keeps its last mesh and goes on counting with it.
            if (level < renderer->distantMeshes.size()) {
                renderer->mesh = renderer->distantMeshes[level].mesh;
            }
        }
        // The new count is taken first, from the meshes just put in; then `nearer` receives the
        // old one.
        const int nearer = std::exchange(triangles, countTriangles());
        // Every step must save more than a quarter, measured from the step before: after 10,000
        // triangles fewer than 7,500, and after 7,000 fewer than 5,250.
        EXPECT_LT(triangles, nearer * 0.75);
        ShootFigure(soldier, 20, {200, 400});
    }
    // Five columns hold the full form and its four levels in one row, from near to far.
    Save("distant_form", 5);
}

TEST_F(ModelPictures, BadgesAndFlags) {
    const Clan::SquadBadgeContents& badges = *BadgeContents();
    for (int index = 0; index < 16; ++index) {
        // The painter draws straight into the new picture in the list. Nothing may be added to the
        // list while it works, since that could move the picture.
        Painter painter(pictures.emplace_back(160, 160));
        // The layers go on from back to front, with the emblem last; another order would cover it.
        // The different divisors vary the combinations: index 15 takes colour 0, frame 7 and
        // background 7.
        painter.Use(badges.BadgeColors.at((index + 1) % 16)).Picture(badges.FrameBackground.at(index % 8)->Pixels());
        painter.Use(Colors::White).Picture(badges.Background.at(index / 2)->Pixels());
        painter.Use(badges.BadgeColors.at(index % 2 * 2)).Picture(badges.Frame.at(index % 8)->Pixels());
        painter.Use(Colors::White).Picture(badges.Amblem.at(index)->Pixels());
    }
    Save("badges", 8);
    pictures.push_back(FlagAtlas()->Pixels());
    Save("flags", 1);
}

}  // namespace
}  // namespace Content
