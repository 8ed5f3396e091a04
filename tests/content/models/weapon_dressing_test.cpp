/*
 * Dresses weapon models, switches them within a set and reads back what is visible as plain lists
 * of ids. One helper turns a model into the ids of its skin and active attachments, another turns
 * a set into the ids of the weapons on show, so a test states a whole look in one comparison. The
 * third test carries a dressed weapon on to the soldier's left hand, which has to end up on the
 * new grip. The last compares the catalogue's stored positions with points computed from the
 * shapes.
 */
#include <gtest/gtest.h>

#include "content/clips/rigs.h"
#include "content/models/weapons/weapon_model.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/render/mesh_renderer.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/stage/menu_character_animation.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"
#include "support/basics/test_app.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Item;
using Ids = std::vector<int>;

// Attachments of weapons 0 and 1.
constexpr int Desert = 4;
constexpr int Holographic = 8;
constexpr int Telescope = 10;
constexpr int VerticalGrip = 11;
constexpr int Silencer = 14;

const WeaponItem& Weapon(int id) {
    return ItemManagement::Get().weaponItems.at(id);
}

/// The ids of the body's skin and of the attachments that are switched on.
Ids Look(const WeaponVisualManager& model) {
    // The skin comes first, then the attachments in the order of the model's own list, so expected
    // lists must keep that order. Default dress reads {0, 1, 2, 3}: skin 0, then attachments 1, 2
    // and 3.
    Ids look;
    for (const WeaponSkin& skin : model.weaponSkins) {
        if (model.mainObject->Child(0)->Get<MeshRenderer>()->GetMaterial() == skin.skin_1024) {
            look.push_back(skin.id);
        }
    }
    for (const WeaponAttachment& attachment : model.weaponAttachmentItems) {
        // This asks for the attachment's own switch, so a look can be read while the weapon's
        // entity is inactive, as in the first test.
        if (attachment.model->IsActiveSelf()) {
            look.push_back(attachment.id);
        }
    }
    return look;
}

Ids ShownWeapons(const AllWeaponMenuManager& set) {
    Ids shown;
    for (const Ref<WeaponVisualManager>& model : set.allWeapons) {
        // A slot may be empty, as slot 5 is in the test of sets, so the reference is checked
        // before it is followed.
        if (model && model->RecoilCenter->IsActive()) {
            shown.push_back(model->item->id);
        }
    }
    return shown;
}

TEST(WeaponDressing, EquipsAndPreviewsWhileInactiveAndIgnoresBadIds) {
    const Testing::TestApp world;
    WeaponVisualManager& model = *BuildWeapon(CreateEntity("Weapon").SetActive(false), 0).visualManager;
    model.SetDefaultItems();
    EXPECT_EQ(Look(model), (Ids{0, 1, 2, 3}));

    const Ids fitted{Desert, Holographic, VerticalGrip, Silencer};
    model.SetNonDefaultItems(Desert, Holographic, VerticalGrip, Silencer);
    model.SetScope(Holographic);
    // Two ids that do not exist, then two that do but belong to another kind: a sight in the
    // grip's place and a skin in the muzzle's. The call must leave all four fitted parts as they
    // are.
    model.SetNonDefaultItems(99, -1, Telescope, Desert);
    EXPECT_EQ(Look(model), fitted);

    model.PreviewItem(Weapon(0).attachments[Telescope]);
    EXPECT_EQ(Look(model), (Ids{Desert, Telescope, VerticalGrip, Silencer}));
    // A preview changes what is seen but not which scope the weapon counts as using.
    EXPECT_EQ(model.UsingScope(), Holographic);
    model.ResetPreview();
    EXPECT_EQ(Look(model), fitted);
}

TEST(WeaponDressing, ASetShowsOneWeaponAndRestoresItsLookAfterTheStore) {
    const Testing::TestApp world;
    AllWeaponMenuManager& set = BuildWeaponSet(CreateEntity("Set"));
    // The emptied slot is used below, where the store asks to view weapon 5.
    set.allWeapons[5] = {};
    set.ModelOf(1)->SetNonDefaultItems(Desert, Holographic, NoGrip, NoMuzzle);
    set.SetCurrentWeapons(1, 2);
    EXPECT_EQ(ShownWeapons(set), Ids{1});

    set.PreviewItem(Weapon(3));
    EXPECT_EQ(ShownWeapons(set), Ids{3});
    set.ResetPreview();
    EXPECT_EQ(ShownWeapons(set), Ids{1});

    set.StoreViewModel(Weapon(1), Weapon(1).attachments[Silencer]);
    // The store shows the weapon in default dress plus the chosen part: the silencer takes the
    // place of muzzle 3, and the fitted skin 4 and sight 8 are put aside.
    EXPECT_EQ(Look(*set.ModelOf(1)), (Ids{0, 1, 2, Silencer}));
    set.StoreViewModel(Weapon(5));
    set.ResetPreview();
    set.SetActiveWeapon(99, true);
    EXPECT_EQ(ShownWeapons(set), Ids{});
    // The fitted look is back although no weapon is on show. The sight, 8, stands last because 2
    // and 3 precede it in the attachment list.
    EXPECT_EQ(Look(*set.ModelOf(1)), (Ids{Desert, 2, 3, Holographic}));
}

TEST(WeaponDressing, TheMenuSoldiersHandReachesANewGrip) {
    Testing::TestApp world;
    // The soldier stays inactive while the rig is wired and the attachment is changed, so the hand
    // has to find its grip on activation rather than through a change made while it is running.
    Entity& root = CreateEntity("Soldier").SetActive(false);
    const Figure figure = BuildSkeleton(root);
    const MenuSoldierRig rig = RigMenuSoldier(root, figure);
    MenuCharacterAnimation& animation = root.Add<MenuCharacterAnimation>();
    animation.type = AnimSceneType::main;
    animation.anim = rig.animator;
    animation.LeftHandIK = rig.leftHand;
    animation.RightHandIK = rig.rightHand;
    AllWeaponMenuManager& set = BuildWeaponSet(*rig.weaponHolder);
    set.weaponHoldCharacter = true;
    set.menuCharacter = animation;
    set.SetCurrentWeapons(0, -1);

    // The set holds weapon 0 at this point. Changing an attachment of weapon 1 must also bring
    // weapon 1 into view.
    set.ChangeAttachment(Weapon(1), Weapon(1).attachments[VerticalGrip]);
    root.SetActive(true);
    world.Frames(2);

    const WeaponGripSettings& grip = Weapon(1).GripSettingsOf(VerticalGrip);
    // The grip is an offset within the hand bone. Both it and the grip's position in the weapon
    // holder are turned into world positions, so they can be compared directly.
    const Vec3 palm = figure[Bone::LeftHand].TransformPoint(LeftHandGrip().position);
    EXPECT_EQ(ShownWeapons(set), Ids{1});
    EXPECT_LT(glm::distance(palm, rig.weaponHolder->TransformPoint(grip.Menu_position_Left)), 0.01f);
    EXPECT_EQ(rig.animator->GetFloat("LeftHandValue"), grip.Menu_handValue);
}

TEST(WeaponDressing, TheCataloguesEyeAndHandPositionsMatchTheModels) {
    constexpr float Tolerance = 0.0002f;  // m
    for (const WeaponItem& item : ItemManagement::Get().weaponItems) {
        for (const WeaponScopeSettings& sight : item.scopeSettings) {
            // The id doubles as the index into the attachments, so the catalogue must list them in
            // id order. On failure the message prints the y and z that the shapes call for.
            const Vec3 eye = SightPoint(item.shape, item.attachments[sight.id].shape);
            EXPECT_LT(glm::distance(sight.cameraPosition, eye), Tolerance)
                << item.shape << " sight " << sight.id << " wants y " << eye.y << ", z " << eye.z;
        }
        for (const WeaponGripSettings& grip : item.gripSettings) {
            const Vec3 hand = GripPoint(item.shape, item.attachments[grip.id].shape);
            EXPECT_LT(glm::distance(grip.position, hand), Tolerance)
                << item.shape << " grip " << grip.id << " wants y " << hand.y << ", z " << hand.z;
        }
    }
}

}  // namespace
}  // namespace Content
