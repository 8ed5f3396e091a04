/*
 * Checks the element pool and the movement, fading and sequence helpers that its elements inherit.
 * Each test makes its own TestApp, which has to come first because entities, assets and the shared
 * pool manager are used through it. Tweens and sequences advance only in RunFor. The tests run a
 * little longer than a tween lasts, such as 1.1 s for 1 s, and then compare the end values.
 */
#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "engine/ui/element.h"
#include "engine/ui/image.h"
#include "game/base/framework/config_asset_manager.h"
#include "game/base/framework/pools_manager.h"
#include "support/basics/test_app.h"

using namespace KestrumFramework;
using namespace KestrumFramework::Pool;

namespace {

// Counts how often the pool hands it out. The tests of the base class add it to entities directly,
// without a pool, just to have the inherited helpers.
class Spark final : public PoolableElement {
public:
    void OnRetrieved() override { ++uses; }

    int uses = 0;
};

TEST(PoolsManager, ReusesAReturnedElementOnceAndEndsItsSequences) {
    Testing::TestApp test;
    // RetrieveElement<Spark>() names only the type, so the prefab carries its type id for the pool
    // to find it by.
    test.app.GetAssets().Add<ElementPrefab>(
        "Spark", [] { return ElementPrefab{typeid(Spark), {"Spark", [](Entity& root) { root.Add<Spark>(); }}}; });
    PoolsManager& pools = Shared<PoolsManager>();

    const Ref<Spark> spark = pools.RetrieveElement<Spark>();
    // Takes the element out of the pool's entity, so that the path checked later proves that
    // returning it puts it back there.
    spark->Unparent();
    spark->SetPositionY(3);
    spark->Sequence({spark->Delay(1), spark->MoveX(10, 2)}).SetId("fly");
    // One second of delay and one of the two seconds of movement: x is halfway to 10, at 5.
    test.RunFor(2);
    EXPECT_TRUE(spark->ContainsSequence("fly"));

    pools.ReturnElement(*spark);
    // The second return must be ignored. If the element were stored twice, both requests below
    // would get the same one.
    pools.ReturnElement(*spark);
    // Long enough for the move to reach 10 if it were still running. That x stays at 5 shows that
    // the return ended the sequence.
    test.RunFor(2);
    EXPECT_LT(glm::distance(spark->GetPosition(), Vec3(5, 3, 0)), 0.01f);
    EXPECT_EQ(spark->GetEntity().Path(), "pool.Spark/Spark");

    EXPECT_EQ(pools.RetrieveElement<Spark>(), spark);
    EXPECT_NE(pools.RetrieveElement<Spark>(), spark);
    // Retrieved at the start and once after its return; the last request got another element.
    EXPECT_EQ(spark->uses, 2);
}

TEST(Base, ChangesOneAxisAndLeavesTheOthers) {
    Testing::TestApp test;
    Spark& spark = CreateEntity("parent").SetPosition({10, 0, 0}).AddChild("Spark").Add<Spark>();
    spark.SetLocalPosition({1, 2, 3});
    // The parent stands at x = 10, so world x = 20 becomes local x = 10, while y and z stay 2 and
    // 3.
    spark.SetPositionX(20);
    spark.SetLocalPositionZ(5);
    EXPECT_EQ(spark.GetLocalPosition(), Vec3(10, 2, 5));
    spark.SetRotation(Vec3(10, 20, 30));
    // Angles are read back between 0 and 360, hence 320 and not -40.
    spark.SetRotationY(320);
    EXPECT_LT(glm::distance(spark.GetLocalEulerRotation(), Vec3(10, 320, 30)), 0.01f);

    spark.SetScale(2);
    // Three tweens run at once, each on one axis. Each may write only its own axis, or it would
    // undo the values set before.
    spark.ScaleY(4, 1);
    spark.RotateLocalZ(60, 1);
    spark.MoveLocalY(7, 1);
    test.RunFor(1.1);
    EXPECT_EQ(spark.GetScale(), Vec3(2, 4, 2));
    EXPECT_LT(glm::distance(spark.GetEulerRotation(), Vec3(10, 320, 60)), 0.01f);
    EXPECT_EQ(spark.GetPosition(), Vec3(20, 7, 5));
}

TEST(Base, AnInterfaceElementMovesFromItsAnchorAndFades) {
    Testing::TestApp test;
    Entity& canvas = CreateEntity("Canvas");
    canvas.Add<Ui::Canvas>();
    Entity& entity = canvas.AddChild("Spark");
    entity.Add<Ui::Element>().EditFrame() = {.anchorMin = {1, 1}, .size = {100, 100}};
    Spark& spark = entity.Add<Spark>();
    // Without anything that has a colour there is nothing to fade: the tween returned is inactive,
    // and the colour reads as clear.
    EXPECT_FALSE(spark.Fade(1, 1).IsActive());
    EXPECT_EQ(spark.GetColor(), Colors::Clear);

    entity.Add<Ui::Image>().SetColor(Colors::White);
    spark.SetPosition({-50, 0, 0});
    spark.MoveY(-20, 1);
    spark.Fade(0, 1);
    test.RunFor(1.1);
    EXPECT_EQ(spark.GetPosition(), Vec3(-50, -20, 0));
    EXPECT_EQ(spark.GetColor(), Colors::White.WithAlpha(0));
    // An interface element has only two axes to move along, so asking for its z is a mistake of
    // the caller and throws.
    EXPECT_THROW(spark.GetPositionZ(), std::logic_error);
}

TEST(Base, SequencesObeyByIdAndEndWithTheirOwner) {
    Testing::TestApp test;
    Spark& spark = CreateEntity("Spark").Add<Spark>();
    int finished = 0;
    const auto play = [&](std::string id) {
        spark.Sequence({spark.Delay(1), spark.OnFinish([&] { ++finished; })}).SetId(std::move(id));
    };
    play("first");
    play("second");
    // A paused sequence stays in existence, whereas a finished one is forgotten, so after the run
    // only "first" is still contained.
    spark.PauseSequence("first");
    test.RunFor(1.1);
    EXPECT_EQ(finished, 1);
    EXPECT_TRUE(spark.ContainsSequence("first") && !spark.ContainsSequence("second"));
    // With true, killing completes the sequence, so its finish action runs and the count rises to
    // 2.
    spark.KillSequence("first", true);
    EXPECT_EQ(finished, 2);

    play("third");
    // The owner is deactivated halfway through the delay of "third". The sequence ends without its
    // finish action, so the count stays at 2.
    spark.DelayAction(0.5f, [&] { spark.Deactivate(); });
    test.RunFor(2);
    EXPECT_FALSE(spark.IsAnySequenceRunning());
    EXPECT_EQ(finished, 2);
}

TEST(ConfigAssetManager, FindsAnAssetByItsType) {
    struct Tuning : ConfigAssets::AutoLoadableConfigAsset {};
    Testing::TestApp test;
    EXPECT_FALSE(ConfigAssets::ConfigAssetManager::GetConfigAsset<Tuning>());
    // The name plays no part in the search; only the type has to match.
    test.app.GetAssets().Add<Tuning>("anywhere", [] { return Tuning(); });
    EXPECT_TRUE(ConfigAssets::ConfigAssetManager::GetConfigAsset<Tuning>());
}

}  // namespace
