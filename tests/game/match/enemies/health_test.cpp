/*
 * Builds one enemy in a test app, strikes its zone colliders and follows the health bar over time.
 * The hits draw on one shared health total, so their order matters: 40 and 10 leave half of it,
 * and only then does a small hit on zone 0 show that a headshot kills by itself.
 */
#include <gtest/gtest.h>

#include "content/clips/rigs.h"
#include "content/effects/effects.h"
#include "content/models/soldier/soldier_model.h"
#include "content/templates/enemy/enemy.h"
#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/ui/element.h"
#include "engine/ui/image.h"
#include "game/match/enemies/enemy_health.h"
#include "support/basics/test_app.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

TEST(EnemyHealth, ItsBarShowsEachHitAndFadesAndAHeadshotKills) {
    Testing::TestApp game;
    std::vector<Ref<Entity>> zones;
    Ref<Entity> weapon;
    Entity& dummy = Instantiate({"Dummy", [&](Entity& root) {
                                     const Content::Figure figure = Content::BuildEnemy(root).figure;
                                     weapon = Content::RigEnemy(root, figure).handHolder->AddChild("Rifle");
                                     weapon->AddChild("muzzle");
                                     zones = Content::AddHitZones(figure, Content::ZoneNames::Enemy, 0);
                                     EnemyHealth& health = root.Add<EnemyHealth>();
                                     health.headshot = true;
                                     health.healthHUD = Content::HealthBarTemplate();
                                     health.bloodSample = Content::BloodEffect();
                                 }});
    EnemyHealth& health = *dummy.Get<EnemyHealth>();
    const Ref<Entity> bar = dummy.FindDescendant("Bar");
    const float fullWidth = bar->Get<Ui::Element>()->GetFrame().size.x;
    // A hidden bar counts as fully transparent, so opacity can be asked before the first hit has
    // shown it.
    const auto opacity = [&] { return bar->IsActive() ? bar->Get<Ui::Image>()->GetColor().a : 0; };
    const auto hit = [&](float damage, int zone) {
        health.TakeDamage({.direction = Axis::Forward, .damage = damage, .bodyPart = zones[zone]->Get<Collider>()});
    };
    EXPECT_EQ(opacity(), 0);

    hit(40, 1);
    EXPECT_FLOAT_EQ(bar->Get<Ui::Element>()->GetFrame().size.x, 0.6f * fullWidth);
    EXPECT_TRUE(FindEntity("Blood"));
    game.RunFor(1.5);
    EXPECT_NEAR(opacity(), 0.5f, 0.05f);
    // The bar is half faded here, and this hit starts its timing again: 0.9 s later it is opaque,
    // although 2.4 s have passed since the first hit.
    hit(10, 1);
    game.RunFor(0.9);
    EXPECT_EQ(opacity(), 1);
    game.RunFor(1.2);
    EXPECT_FALSE(bar->IsActive());

    // With 50 of 100 health left, 15 damage could not kill through the total alone.
    hit(15, 0);
    game.Frame();
    EXPECT_TRUE(health.dead);
    // A Ref turns false once its target is destroyed, which the frame above gives time for.
    EXPECT_FALSE(weapon || bar || dummy.Get<Animator>());
}

}  // namespace
}  // namespace Kestrum::Morvask2::EnemyAI
