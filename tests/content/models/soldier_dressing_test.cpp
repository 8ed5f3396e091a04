/*
 * Dresses soldiers through their visual manager and compares the models left active, the mask
 * shapes of the faces and the insignia materials with expected values. The largest test is a
 * table: each case takes a new soldier in the same outfit, applies one change and lists the item
 * ids that must then be on show. The others dress a soldier who is still inactive, and two
 * soldiers side by side who share a mesh but no settings. Each test creates its TestApp before any
 * entity and keeps it until the end.
 */
#include <gtest/gtest.h>

#include "content/models/soldier/soldier_model.h"
#include "content/pictures/badges.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "game/services/character/character_shape_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/character/squad_badge_contents.h"
#include "rules/catalogue.h"
#include "rules/flags.h"
#include "support/basics/test_app.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using Soldier = PlayerVisiualManager;

constexpr int Hooded = 11;  ///< a suit that hides helmets
constexpr int Visor = 21;   ///< a helmet that hides extras
constexpr int FullMask = 35;
constexpr int HalfMask = 36;

const Item::SoldierItem& Gear(int id) {
    return Item::ItemManagement::Get().soldierItems.at(id);
}

Soldier& NewSoldier() {
    return *BuildSoldier(CreateEntity("Soldier")).visualManager;
}

// The position in the list is the item id, or the face number when given faces. Ids come out in
// ascending order, so an expected list must be sorted too, because vectors are compared element by
// element.
std::vector<int> Shown(const std::vector<Ref<Entity>>& models) {
    std::vector<int> shown;
    for (int index = 0; index < std::ssize(models); ++index) {
        if (models[index]->IsActive()) {
            shown.push_back(index);
        }
    }
    return shown;
}

TEST(SoldierDressing, ShowsExactlyWhatTheRulesSay) {
    struct Case {
        const char* name;
        std::function<void(Soldier&)> change;  ///< made to a soldier who wears items 15, 22, 29, the full mask and 7
        std::vector<int> shown;
        // Weights of blend shapes 0 and 1, required on every face: {100, 0} under the full mask,
        // {0, 100} under the half mask, {0, 0} when no mask is on show.
        Vec2 maskShapes;
    };
    // Arguments of SetAllSoldierItem() start with the helmet and end with the extra and the suit.
    // So the hooded suit replaces 7 and drops helmet 15, while the visor replaces 15 and drops
    // mask 35.
    const Case cases[] = {
        {"as dressed", [](Soldier&) {}, {7, 15, 22, 29, 35}, {100, 0}},
        {"other mask", [](Soldier& soldier) { soldier.SetExtra(HalfMask); }, {7, 15, 22, 29, 36}, {0, 100}},
        {"no mask", [](Soldier& soldier) { soldier.SetExtra(5); }, {5, 7, 15, 22, 29}, {0, 0}},
        {"hood hides helmet", [](Soldier& soldier) { soldier.SetSuit(Hooded); }, {11, 22, 29, 35}, {100, 0}},
        {"visor hides mask", [](Soldier& soldier) { soldier.SetHelmet(Visor); }, {7, 21, 22, 29}, {0, 0}},
        {"unknown ids and wrong kinds",
         [](Soldier& soldier) { soldier.SetAllSoldierItem(-1, 9999, 16, 4, 0); },
         {7, 15, 22, 29, 35},
         {100, 0}},
        {"preview", [](Soldier& soldier) { soldier.PreviewItem(Gear(24)); }, {7, 15, 24, 29, 35}, {100, 0}},
        {"preview ended",
         [](Soldier& soldier) {
             // The visor also hides the mask, so ending the preview has to bring back two things:
             // helmet 15 and mask 35.
             soldier.PreviewItem(Gear(Visor));
             soldier.ResetPreview();
         },
         {7, 15, 22, 29, 35},
         {100, 0}},
        {"one store preview after another",
         [](Soldier& soldier) {
             soldier.SetStorePreview(Gear(16), Gear(8), Gear(25), Gear(30), Gear(5));
             soldier.SetDefualtSoldier();
             // Only the suit is previewed this time. None of the five items of the first preview
             // may remain beside it.
             soldier.SetStorePreview(Gear(6));
         },
         {0, 1, 2, 3, 6},
         {0, 0}},
        {"back from the store",
         [](Soldier& soldier) {
             soldier.SetDefualtSoldier();
             soldier.SetStorePreview(Gear(Hooded));
             // Returns to the outfit worn before, which shows that neither the default soldier nor
             // the store preview was recorded as worn.
             soldier.SetUsingItems();
         },
         {7, 15, 22, 29, 35},
         {100, 0}},
        {"only recorded",
         [](Soldier& soldier) { soldier.RefreshValue(16, 1, 2, 3, 6); },
         {7, 15, 22, 29, 35},
         {100, 0}},
        {"recorded, then shown",
         [](Soldier& soldier) {
             soldier.RefreshValue(16, 1, 2, 3, 6);
             soldier.SetUsingItems();
         },
         {1, 2, 3, 6, 16},
         {0, 0}},
    };
    const Testing::TestApp world;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Soldier& soldier = NewSoldier();
        soldier.SetAllSoldierItem(15, 22, 29, FullMask, 7);
        test.change(soldier);

        EXPECT_EQ(Shown(soldier.soldierItems), test.shown);
        const auto& faces = soldier.characterProperties.characterShapeManager->faces;
        // Stops here on a wrong count, since the loop below would pass without checking anything
        // if the list were empty.
        ASSERT_EQ(std::ssize(faces), FaceCount);
        for (const Ref<SkinnedMeshRenderer>& face : faces) {
            EXPECT_EQ(Vec2(face->BlendShapeWeight(0), face->BlendShapeWeight(1)), test.maskShapes);
        }
    }
}

TEST(SoldierDressing, FirstDressingKeepsTheHelmetsHidingAlsoWhileInactive) {
    const Testing::TestApp world;
    Entity& root = CreateEntity("Soldier").SetActive(false);
    Soldier& soldier = *BuildSoldier(root).visualManager;
    // The visor hides extras, so the full mask is missing from the expected list, and the later
    // activation must not bring it back.
    soldier.SetAllSoldierItem(Visor, 1, 2, FullMask, 4);
    root.SetActive(true);

    EXPECT_EQ(Shown(soldier.soldierItems), (std::vector{1, 2, 4, Visor}));
}

TEST(SoldierDressing, TwoSoldiersShareMeshesButKeepTheirOwnFaceFlagAndBadge) {
    const Testing::TestApp world;
    Soldier& sound = NewSoldier();
    Soldier& faulty = NewSoldier();
    sound.SetCharacterProperties(3);
    sound.SetFlag(42);
    sound.SetActiveClanbadge(true);
    sound.SetClanBadge({.Native = {.Amblem = 9, .BackgroundColor = 7}});
    // A badge of this icon type must leave the native one in place: emblem 9 and color 7 are still
    // expected below.
    sound.SetClanBadge({.CurrentIconType = 1});
    // FaceCount is one past the last face. This soldier gets out-of-range values throughout, and
    // each must end as 0.
    faulty.SetCharacterProperties(FaceCount);
    faulty.SetFlag(Rules::FlagCount);
    faulty.SetClanBadge({.Native = {.Amblem = 16, .BackgroundColor = -1}});

    const auto part = [](const Soldier& soldier, const char* name) {
        return soldier.soldierItems[4]->Find(name)->Get<MeshRenderer>();
    };
    const auto expect = [&](const Soldier& soldier, int face, float flag, float active, float emblem, int color) {
        EXPECT_EQ(Shown(soldier.characterProperties.face), std::vector{face});
        EXPECT_EQ(part(soldier, "Insignia")->GetMaterial(0)->GetFloat("_FlagIndex"), flag);
        const Material& badge = *part(soldier, "Insignia")->GetMaterial(1);
        EXPECT_EQ(badge.GetFloat("_isActive"), active);
        EXPECT_EQ(badge.GetFloat("Amblem"), emblem);
        EXPECT_EQ(badge.GetColor("BackgroundColor"), BadgeContents()->BadgeColors[color]);
    };
    expect(sound, 3, 42, 1, 9, 7);
    expect(faulty, 0, 0, 0, 0, 0);

    EXPECT_FALSE(part(sound, "Cloth")->WorldBounds().IsEmpty());
    EXPECT_FALSE(part(faulty, "Cloth")->WorldBounds().IsEmpty());
    // Both bounds were found not empty before, so two renderers without a mesh cannot pass as
    // sharing one.
    EXPECT_EQ(part(sound, "Cloth")->mesh, part(faulty, "Cloth")->mesh);
}

}  // namespace
}  // namespace Content
