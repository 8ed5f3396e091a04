#include <gtest/gtest.h>

#include "game/base/framework/config_asset_manager.h"
#include "game/base/framework/pools_manager.h"
#include "support/basics/test_app.h"

using namespace KestrumFramework;
using namespace KestrumFramework::Pool;

namespace {

class Spark final : public PoolableElement {
public:
    void OnRetrieved() override { ++uses; }

    int uses = 0;
};

TEST(PoolsManager, ReusesAReturnedElementOnceAndEndsItsSequences) {
    Testing::TestApp test;
    test.app.GetAssets().Add<ElementPrefab>(
        "Spark", [] { return ElementPrefab{typeid(Spark), {"Spark", [](Entity& root) { root.Add<Spark>(); }}}; });
    PoolsManager& pools = Shared<PoolsManager>();

    const Ref<Spark> spark = pools.RetrieveElement<Spark>();
    spark->Unparent();
    spark->SetPositionY(3);
    spark->Sequence({spark->Delay(1), spark->MoveX(10, 2)}).SetId("fly");
    test.RunFor(2);
    EXPECT_TRUE(spark->ContainsSequence("fly"));

    pools.ReturnElement(*spark);
    pools.ReturnElement(*spark);
    test.RunFor(2);
    EXPECT_LT(glm::distance(spark->GetPosition(), Vec3(5, 3, 0)), 0.01f);
    EXPECT_EQ(spark->GetEntity().Path(), "pool.Spark/Spark");

    EXPECT_EQ(pools.RetrieveElement<Spark>(), spark);
    EXPECT_NE(pools.RetrieveElement<Spark>(), spark);
    EXPECT_EQ(spark->uses, 2);
}

TEST(ConfigAssetManager, FindsAnAssetByItsType) {
    struct Tuning : ConfigAssets::AutoLoadableConfigAsset {};
    Testing::TestApp test;
    EXPECT_FALSE(ConfigAssets::ConfigAssetManager::GetConfigAsset<Tuning>());
    test.app.GetAssets().Add<Tuning>("anywhere", [] { return Tuning(); });
    EXPECT_TRUE(ConfigAssets::ConfigAssetManager::GetConfigAsset<Tuning>());
}

}  // namespace
