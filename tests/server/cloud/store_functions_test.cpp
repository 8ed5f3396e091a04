/*
 * Checks purchases of featured products both by the answer the buyer gets and by what is stored
 * afterwards. Balances and product changes are put in place as the operator, then the purchase
 * goes through the user's own client. Some tests wait for each purchase in turn, while the last
 * one starts several before it looks at the first result.
 */
#include <gtest/gtest.h>

#include "game_world.h"

namespace Testing {
namespace {

using namespace std::chrono_literals;
using namespace Rules::UserTree;
using Engine::Json;

// Products that a new server starts with.
constexpr const char* FreeSkin = "1-carbine-desert";
constexpr const char* TigerShirt = "2-tiger-shirt";
constexpr const char* RifleSet = "3-quiet-tiger";
constexpr const char* Adder = "6-adder";

class FeaturedProducts : public testing::Test, public GameWorld {
protected:
    // Returns the call without waiting for it, so that several purchases can be under way at once;
    // Outcome is the form that waits. The price is the buyer's offer, which has to match the
    // stored one.
    static auto Buy(const User& user, const std::string& id, int price) {
        return user.client.Call("buyFeatured", {{"productId", id}, {"price", price}});
    }
    /// Buys a product, and returns "200" or the error key.
    std::string Outcome(const User& user, const std::string& id, int price) {
        const auto answer = Await(Buy(user, id, price));
        return answer ? answer->Text() : answer.Failure().message;
    }
    Json SalesOf(const std::string& id) { return Stored(Path(Rules::Roots::Featured) / id / "salecount"); }
};

TEST_F(FeaturedProducts, ARefusalGivesItsKeyAndChangesNothing) {
    const User wolf = Registered("wolf");
    Put(wolf.At(PremiumCoins), 119);
    const Path featured(Rules::Roots::Featured);
    Put(featured / TigerShirt / "active", 0);
    Put(featured / Adder / "content" / "vehicle", 900);
    Put(featured / "5-marksman-rifle" / "price", -60);
    // The copy differs from FreeSkin only in its content, so the noHaveItem expected below is due
    // to that content.
    Put(featured / "other-weapon", Stored(featured / FreeSkin));
    Put(featured / "other-weapon" / "content", {{"2", 4}});
    // This purchase has to succeed first: it is why the same offer is refused as notAvailable in
    // the cases below.
    ASSERT_EQ(Outcome(wolf, FreeSkin, 0), "200");

    // The keys also show which check comes first. With 119 coins, an offer of 119 for RifleSet
    // misses the price of 120 and gives notAvailable, while 120 matches and falls one coin short.
    // An offer of -60 is refused even though the stored price is -60 too.
    const std::tuple<const char*, int, const char*> cases[] = {
        {"", 0, "sww_1"},
        {"1-carbine-desert/price", 0, "sww_1"},
        {"nothing", 0, "notAvailable"},
        {FreeSkin, 0, "notAvailable"},
        {TigerShirt, 150, "notAvailable"},
        {RifleSet, 119, "notAvailable"},
        {RifleSet, 120, "insufficientBalance"},
        {RifleSet, -1, "sww_1"},
        {Adder, 55, "notAvailable"},
        {"5-marksman-rifle", -60, "sww_1"},
        {"other-weapon", 0, "noHaveItem"},
    };
    const Json before = Stored({});
    for (const auto& [id, price, errorKey] : cases) {
        EXPECT_EQ(Outcome(wolf, id, price), errorKey) << id << " at " << price;
    }
    EXPECT_EQ(Stored({}), before);

    EXPECT_EQ(Outcome(Newcomer("cub"), FreeSkin, 0), "sww_3");
    Put(wolf.At(Ban), Rules::Permanent);
    // The 119 coins would cover the 60, so it is the ban that stops this purchase. The test leaves
    // the error key open.
    EXPECT_NE(Outcome(wolf, "4-desert-kit", 60), "200");
    EXPECT_EQ(Stored(wolf.At(PremiumCoins)), 119);
}

TEST_F(FeaturedProducts, ASetCompletesAnOwnedWeaponAndKeepsItsKills) {
    const User owner = Registered("owner");
    const User novice = Registered("novice");
    const Path rifle = Path(WeaponItems) / 1;
    for (const User& user : {owner, novice}) {
        Put(user.At(PremiumCoins), 120);
    }
    for (const auto& [route, value] : Rules::NewWeaponRecord(5)) {
        Put(owner.At(rifle.Join(Path(route))), value);
    }
    Put(owner.At(rifle / "WeaponTotalKill"), 77);
    Put(owner.At(rifle / "HaveAttachments" / 9), 5);

    EXPECT_EQ(Outcome(owner, RifleSet, 120), "200");
    EXPECT_EQ(Outcome(novice, RifleSet, 120), "200");
    const Json kept = Stored(owner.At(rifle));
    EXPECT_EQ(kept["WeaponTotalKill"], 77);
    EXPECT_EQ(kept["UsingAttachments"], Json::parse(R"({"Skin": 0, "Scope": 1, "Grip": 2, "Muzzle": 3})"));
    // The owner has one attachment more than the novice: number 9, put there above, stays beside
    // those of the set.
    EXPECT_EQ(kept["HaveAttachments"].size(), 9u);
    EXPECT_EQ(kept["HaveAttachments"]["0"], 5);
    const Json bought = Stored(novice.At(rifle));
    EXPECT_EQ(bought["WeaponTotalKill"], 0);
    EXPECT_EQ(bought["UsingAttachments"], Json::parse(R"({"Skin": 7, "Scope": 8, "Grip": 11, "Muzzle": 14})"));
    EXPECT_EQ(bought["HaveAttachments"].size(), 8u);
    // The rifle is weapon 1, so a primary of 0 means that buying it does not equip it.
    EXPECT_EQ(Stored(novice.At(Primary)), 0);
    EXPECT_EQ(Stored(novice.At(PremiumCoins)), 0);
    EXPECT_EQ(SalesOf(RifleSet), 2);
    EXPECT_EQ(SalesOf(FreeSkin), 0);
}

TEST_F(FeaturedProducts, TwoConnectionsCannotSpendTheSameCoinsAndTwentyBuyersCountTwenty) {
    const User wolf = Registered("wolf");
    Must(Await(wolf.client.LinkEmail("wolf@example.org", "moonlight")));
    Client& tablet = NewClient("tablet");
    Must(Await(tablet.SignIn("wolf@example.org", "moonlight")));
    Put(wolf.At(PremiumCoins), 60);
    // Both calls start before either result is read, and 60 coins pay for only one of them.
    const auto first = Buy(wolf, "4-desert-kit", 60);
    const auto second = Buy({tablet, wolf.id}, "5-marksman-rifle", 60);
    // Comparing the two successes with "not equal" demands exactly one, without saying which
    // connection wins.
    EXPECT_NE(CodeOf(first) == Success, CodeOf(second) == Success);
    EXPECT_EQ(Stored(wolf.At(PremiumCoins)), 0);

    std::vector<User> buyers;
    for (int number = 0; number < 20; ++number) {
        buyers.push_back(Registered(fmt::format("buyer{}", number)));
        Put(buyers.back().At(PremiumCoins), 55);
    }
    // The call inside decltype is never executed; it only names the element type.
    std::vector<decltype(Buy(wolf, Adder, 55))> purchases;
    for (const User& buyer : buyers) {
        purchases.push_back(Buy(buyer, Adder, 55));
    }
    for (const auto& purchase : purchases) {
        EXPECT_EQ(CodeOf(purchase), Success);
    }
    EXPECT_EQ(SalesOf(Adder), 20);
}

}  // namespace
}  // namespace Testing
