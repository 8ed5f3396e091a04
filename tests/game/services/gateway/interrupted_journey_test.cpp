// Tries everything that changes an account, with the link cut after each message in turn.

#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/gateway/store_gateway.h"
#include "gateway_fixture.h"
#include "rules/catalogue.h"
#include "rules/clan_rules.h"
#include "rules/products.h"

namespace Testing {
namespace {

constexpr const char* Device = "phone";
constexpr const char* Mail = "wolf@example.org";
constexpr const char* Password = "hunter22";
// Exactly what the featured product takes, as its check expects nothing left. A new name takes 50
// and a room card 10.
constexpr int Coins = 120;
constexpr int SoftCoins = 100'000;
constexpr int HighExperience = 1'000'000;
constexpr Item::CostType Soft = Item::CostType::VavuzizOdaz;
constexpr const char* Pack = "pack";
constexpr const char* Hawk = "hawk";

/// A player who tries again until he succeeds.
class Persistent final : public Gateway {
public:
    // The test loop creates this class as a plain object, and testing::Test leaves TestBody pure
    // virtual, so an empty one is needed.
    void TestBody() override {}

    bool IsCut() const { return world.network.IsCut(Device); }

    /// Does what the screen offers until the menu opens or the link is cut.
    void GoToMenu(bool byMail) {
        constexpr int MostSteps = 40;
        for (int step = 0; step < MostSteps && !IsCut(); ++step) {
            // Ends at an outcome, at the cut, or after a quiet minute; in the last two cases the
            // text taken below may be empty.
            std::ignore = world.RunAtMost([&] { return !screen->outcome.empty() || IsCut(); }, 60s);
            // Takes the outcome off the screen, so the next step waits for a new one instead of
            // answering the same one again.
            const std::string at = std::exchange(screen->outcome, {});
            if (at == "menu" || at == "new account") {
                return;
            }
            Answer(at, byMail);
        }
        // Reached when the link was cut or when the 40 steps ran out; only the latter is a
        // failure.
        EXPECT_TRUE(IsCut()) << "the menu was never reached";
    }

    void Lose(int messages) { world.network.CutAfter(Device, messages); }

    void Recover(bool restarts) {
        world.RunFor(20s);  // until the game has noticed the cut
        world.network.Restore(Device);
        if (restarts) {
            screen->outcome.clear();
            // Launch leaves its outcome on the new screen, where the next GoToMenu finds it and
            // answers it.
            Launch();
        }
    }

    // Hides Gateway::Enlist and adds the means to buy: balances and experience are set on the
    // server, and the price list is loaded while the link is still whole.
    void Enlist() {
        Gateway::Enlist("wolf");
        Put(OwnPath(UserTree::PremiumCoins), Coins);
        Put(OwnPath(UserTree::SoftCoins), SoftCoins);
        Put(OwnPath(UserTree::Experience), HighExperience);
        EXPECT_TRUE(Await(Db().store->GetEquipmentStoreData()));
    }

    // Only the last walk's answer is kept. If the first purchase reached the server but its answer
    // was lost, the second try must still come back as a success.
    void Buy(const Future<FunctionResult>& purchase) { isBought = Await(purchase).success; }

    /// Checks that the game knows of the purchase, and that the record has the item for the price of one.
    void ExpectBoughtOnce(const Cloud::Path& place, int price) {
        EXPECT_TRUE(isBought);
        EXPECT_NE(Stored(OwnPath(place)), nullptr);
        // Catches a double charge: at a price of 500, two payments would leave 99,000 instead of
        // 99,500.
        EXPECT_EQ(Stored(OwnPath(UserTree::SoftCoins)), SoftCoins - price);
    }

    static Clan::ClanData Wolves(const std::string& founder) {
        return Clan::NewClan(founder, {.Details = {.MinimumLevel = 1, .Description = "We howl."},
                                       .Summary = {.Name = "Iron Wolves", .Tag = "IW"}});
    }

    void ExpectInOneClan() {
        // Gives the game's own copy time to follow the server.
        world.RunFor(1s);
        const Json clans = Stored(Roots::ClanDataPublic);
        // A repeated founding uses a new key, so a clan left over from the first try would show
        // here as a second entry.
        ASSERT_EQ(clans.size(), 1u);
        const std::string id = clans.items().begin().key();
        // The clan's member list, the player's record and the game's copy must all name the same
        // clan.
        EXPECT_TRUE(clans[id]["Members"].contains(User().GetUserId()));
        EXPECT_EQ(Stored(OwnPath(UserTree::Clan)), id);
        EXPECT_EQ(User().GetClan(), id);
    }

    using Gateway::Auth;
    using Gateway::Await;
    using Gateway::Db;
    using Gateway::OpenSignIn;
    using Gateway::Put;
    using Gateway::screen;
    using Gateway::Stored;
    using Gateway::User;
    using Gateway::world;

private:
    bool isBought = false;

    void Answer(const std::string& at, bool byMail) {
        // Reads only the last digit: "data error 3" gives 3. "login error 14" would give 4, but
        // that answer is compared as a whole below, so the code is used just for start-up and data
        // errors.
        const int code = at.empty() ? 0 : at.back() - '0';
        if (at == "no internet") {
            // The function is taken out before it is called, so a window opened during the call
            // can store a new one.
            std::exchange(screen->confirmWindow, {})();
        } else if (at.starts_with("start-up error")) {
            Db().RequestTryAgainInit(static_cast<MainInitFaild>(code));
        } else if (at.starts_with("data error")) {
            // Each kind of failure has its own retry, which is told the code it failed with.
            Db().RequestTryAgainReceiveData(static_cast<DBGetDataFaild>(code));
        } else if (at.starts_with("character") || at.starts_with("name")) {
            // Covers "character again", "name input" and the numbered name errors as well.
            Db().CreateSecondDatabase("wolf");
        } else if (at == "deletion") {
            // The request is withdrawn, which is why the "deletion" road ends with its account
            // kept.
            Db().CancelAccountDeleteRequest();
        } else if (at == "login error 14") {
            // By mail, Login is tried first and Signup only after this error. An account
            // registered before the cut can thus be entered on the second walk instead of being
            // registered again.
            Auth().Signup(Mail, Password);
        } else if (byMail) {
            // Any other outcome, "methods" and an empty text among them, leads to another sign-in.
            Auth().Login(Mail, Password);
        } else {
            Auth().ContinueWithQuest();
        }
    }
};

// One journey that changes an account. The steps are plain function pointers, so they carry no
// state between them and take everything from the player. As walk may run twice, it has to cope
// with whatever its first run left done.
struct Road {
    const char* name;
    void (*prepare)(Persistent& player);
    /// Runs until the link is cut, and then once more to the end.
    void (*walk)(Persistent& player);
    // Runs with the link restored, and may send requests of its own.
    void (*check)(Persistent& player);
};

void ExpectOneNewAccount(Persistent& player) {
    // Compares the whole tree, so a name or account left over from an interrupted first try fails
    // too.
    EXPECT_EQ(player.Stored("Usernames"), Json({{"wolf", player.User().GetUserId()}}));
    // A new account has 100 soft coins; creating it in two tries must not change that.
    EXPECT_EQ(player.Stored(OwnPath(UserTree::SoftCoins)), 100);
}

void BeginAtTheMethods(Persistent& player) {
    EXPECT_EQ(player.OpenSignIn(), "methods");
}

const Item::ItemManagement& Catalogue() {
    return Item::ItemManagement::Get();
}

// For an attachment the vehicle it belongs to is passed along, as the price is looked up for both.
int PriceOf(const auto&... item) {
    return Catalogue().listPrices.GetValue(1, item...);
}

// Each entry gives name, prepare, walk and check. The name becomes part of the test's name, so it
// must be unique and made of letters, digits or underscores.
const Road Roads[] = {
    {"guest", BeginAtTheMethods, [](Persistent& player) { player.GoToMenu(false); }, ExpectOneNewAccount},
    {"registration", BeginAtTheMethods, [](Persistent& player) { player.GoToMenu(true); }, ExpectOneNewAccount},
    {"link", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) {
         const Result<> linked = player.Await<Result<>>(Database().LinkEmail(Mail, Password));
         // After a cut the first try may have linked the address already, so the second is allowed
         // to fail with AlreadyLinked.
         EXPECT_TRUE(linked || player.IsCut() || Cloud::CodeOf(linked.Failure()) == Cloud::ErrorCode::AlreadyLinked);
     },
     [](Persistent& player) {
         EXPECT_EQ(Database().CurrentUser()->email, Mail);
         // Taken before signing out, to show that the address and password lead back to the same
         // account.
         const std::string id = player.User().GetUserId();
         Database().SignOut();
         EXPECT_EQ(player.Await<Result<Cloud::User>>(Database().SignIn(Mail, Password))->id, id);
     }},
    {"name", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) { player.Await<FunctionResult>(player.Db().CallChangeUsername("falcon")); },
     [](Persistent& player) {
         // The old name must be free again and the change paid once: 120 - 50 = 70, where two
         // payments would leave 20.
         EXPECT_EQ(player.Stored("Usernames"), Json({{"falcon", player.User().GetUserId()}}));
         EXPECT_EQ(player.Stored(OwnPath(UserTree::PremiumCoins)), Coins - 50);
     }},
    {"cards", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) {
         // Read anew on each walk, so a second request carries the count that the game knows by
         // then.
         const int seen = player.User().characterProgression.GetRoomCard();
         player.Await<FunctionResult>(player.Db().store->CallBuyRoomCard(0, {.Price = 10, .Value = 1}, seen));
     },
     [](Persistent& player) {
         // A player who asks twice may buy two cards, but never pays for a card that he does not get.
         const int cards = player.Stored(OwnPath(UserTree::RoomCards));
         EXPECT_GE(cards, 1);
         // With one card 110 coins must remain, with two cards 100.
         EXPECT_EQ(player.Stored(OwnPath(UserTree::PremiumCoins)), Coins - 10 * cards);
     }},
    {"room",
     [](Persistent& player) {
         player.Enlist();
         // Two cards make a double payment visible: it would leave none, where the check expects
         // one.
         player.Put(OwnPath(UserTree::RoomCards), 2);
     },
     [](Persistent& player) { player.Await<FunctionResult>(player.Db().store->CallSpendRoomCard()); },
     [](Persistent& player) { EXPECT_EQ(player.Stored(OwnPath(UserTree::RoomCards)), 1); }},
    {"advert", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) { player.Await<FunctionResult>(player.Db().store->CallWatchedRewardedAd(0)); },
     [](Persistent& player) { EXPECT_EQ(player.Stored(OwnPath(UserTree::RoomCards)), 1); }},
    {"gear", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) { player.Buy(player.Db().store->CallBuyItem(Catalogue().soldierItems[7], Soft)); },
     [](Persistent& player) {
         player.ExpectBoughtOnce(Cloud::Path(UserTree::SoldierItems) / 7, PriceOf(Catalogue().soldierItems[7]));
     }},
    {"weapon", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) { player.Buy(player.Db().store->CallBuyItem(Catalogue().weaponItems[2], Soft)); },
     [](Persistent& player) {
         player.ExpectBoughtOnce(Cloud::Path(UserTree::WeaponItems) / 2, PriceOf(Catalogue().weaponItems[2]));
     }},
    {"helicopter", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) { player.Buy(player.Db().store->CallBuyItem(Catalogue().helicopters[0], Soft)); },
     [](Persistent& player) {
         player.ExpectBoughtOnce(Cloud::Path(UserTree::HelicopterItems) / 0, PriceOf(Catalogue().helicopters[0]));
     }},
    {"attachment", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) {
         const Item::VehicleItem& car = Catalogue().landVehicles[0];
         player.Buy(player.Db().store->CallBuyAttachmentItem(car, car.attachments[1], Soft));
     },
     [](Persistent& player) {
         const Item::VehicleItem& car = Catalogue().landVehicles[0];
         // An attachment is stored below its vehicle, so the place names both: vehicle 0, then
         // attachment 1.
         player.ExpectBoughtOnce(Cloud::Path(UserTree::VehicleItems) / 0 / "HaveAttachments" / 1,
                                 PriceOf(car.attachments[1], car));
     }},
    {"product", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) {
         const std::string id = "3-quiet-tiger";
         // Read from the server directly, so only the purchase itself uses the link that is about
         // to be cut.
         const auto product = Morvask2::Store::ReadProduct(id, player.Stored(Cloud::Path(Roots::Featured) / id));
         player.Buy(player.Db().store->CallBuyFeatured(*product));
     },
     [](Persistent& player) {
         // The soft price is 0 because the product is paid in premium coins, all 120 of them.
         player.ExpectBoughtOnce(Cloud::Path(UserTree::WeaponItems) / 1, 0);
         EXPECT_EQ(player.Stored(OwnPath(UserTree::PremiumCoins)), 0);
         EXPECT_EQ(player.Stored(OwnPath(UserTree::WeaponItems) / 1)["HaveAttachments"].size(), 8u);
         // The sale must be counted once, even when the purchase was sent twice.
         EXPECT_EQ(player.Stored("Store/Featured/3-quiet-tiger/salecount"), 1);
     }},
    {"founding", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) {
         const Ref<ClanGateway> clans = player.Db().clans;
         // Founding takes two requests, the payment and then the creation, and a cut may fall
         // between them. Without a successful first step nothing is created.
         if (player.Await<FunctionResult>(clans->CheckCreateClan(1)).success) {
             player.Await<bool>(clans->CreateSquad(Database().NewPushKey(), player.Wolves(player.User().GetUserId())));
         }
     },
     [](Persistent& player) {
         player.ExpectInOneClan();
         // The price comes from the server's own settings, so the check follows a change there.
         const int price = player.Stored(Roots::ClanCreatePrice)["TC"];
         EXPECT_EQ(player.Stored(OwnPath(UserTree::SoftCoins)), SoftCoins - price);
         // The mark of a paid clan must be used up, or another clan could be founded with it.
         EXPECT_EQ(player.Stored(OwnPath(UserTree::PaidClan)), nullptr);
     }},
    {"joining",
     [](Persistent& player) {
         player.Enlist();
         const Clan::ClanData clan = player.Wolves("founder");
         // Both halves of the clan are written, as a clan's public and private data are stored
         // apart.
         player.Put(Cloud::Path(Roots::ClanDataPublic) / Pack, Clan::ToJson(clan.PublicClanData, 1));
         player.Put(Cloud::Path(Roots::ClanDataPrivate) / Pack, Clan::ToJson(clan.PrivateClanData, 1));
     },
     [](Persistent& player) { player.Await<ClanAnswer>(player.Db().clans->JoinDirectlyClan(Pack)); },
     [](Persistent& player) { player.ExpectInOneClan(); }},
    {"friendship",
     [](Persistent& player) {
         player.Enlist();
         // An invitation has two ends, the receiver's incoming list and the sender's sent list, so
         // both are set up.
         player.Put(OwnPath(UserTree::IncomingInvites) / Hawk, 1);
         player.Put(UserPath(Hawk, UserTree::SentInvites) / player.User().GetUserId(), 1);
     },
     [](Persistent& player) { player.Await<bool>(player.Db().friends->AcceptFriendInvite(Hawk)); },
     [](Persistent& player) {
         EXPECT_TRUE(player.Db().friends->IsFriend(Hawk));
         EXPECT_NE(player.Stored(OwnPath(UserTree::MyFriends) / Hawk), nullptr);
     }},
    {"deletion", [](Persistent& player) { player.Enlist(); },
     [](Persistent& player) {
         // A second walk may begin signed in or already signed out, depending on where the cut
         // fell, so the request is written only for a signed-in player.
         const bool isSignedIn = !player.User().GetUserId().empty();
         // If the request fails, the player stays signed in and the next walk begins here again.
         if (isSignedIn && !player.Await(player.Db().WriteDeleteAccountRequest())) {
             return;
         }
         if (isSignedIn) {
             player.Db().SignOut();
         }
         player.OpenSignIn();
         // Signing in again brings up the pending deletion, which Answer withdraws on the way to
         // the menu.
         player.GoToMenu(false);
     },
     [](Persistent& player) {
         // The player is back in the first account under the same name, not in a second one.
         EXPECT_EQ(player.Stored("Usernames"), Json({{"wolf", player.User().GetUserId()}}));
         EXPECT_EQ(player.Stored("DeleteAccountRequest"), nullptr);
     }},
};

class InterruptedJourney : public testing::TestWithParam<Road> {};

TEST_P(InterruptedJourney, EndsInTheSameAccountAndIsPaidOnce) {
    const Road& road = GetParam();
    for (const bool restarts : {false, true}) {
        bool wasCut = true;
        // Each round cuts one message later, so the length of a walk need not be known. If a walk
        // is over within five messages, round 6 stays uncut and is the last. wasCut starts as true
        // only to enter the loop.
        for (int messages = 1; wasCut; ++messages) {
            SCOPED_TRACE(fmt::format("cut after {} messages{}", messages, restarts ? ", with a restart" : ""));
            // Every round gets its own world and server, so nothing carries over from the cut
            // before.
            Persistent player;
            road.prepare(player);
            // Set after prepare, so the messages of the setup are not counted.
            player.Lose(messages);
            road.walk(player);
            // Must be read before Recover, which restores the link.
            wasCut = player.IsCut();
            if (wasCut) {
                player.Recover(restarts);
                road.walk(player);
            }
            // A round that ended uncut still has its cut ahead. The link is restored so that
            // checks which send requests, such as that of "link", can rely on it.
            player.world.network.Restore(Device);
            road.check(player);
            // Stops at the first cut that fails, so the trace names the shortest failing case.
            if (HasFailure()) {
                return;
            }
        }
    }
}

// GoogleTest finds this by argument-dependent lookup and prints the name in place of the struct's
// raw bytes, so it must stay in Road's namespace.
void PrintTo(const Road& road, std::ostream* out) {
    *out << road.name;
}

// The lambda turns the road's name into the last part of the test's name, as in
// Roads/InterruptedJourney.EndsInTheSameAccountAndIsPaidOnce/guest.
INSTANTIATE_TEST_SUITE_P(Roads, InterruptedJourney, testing::ValuesIn(Roads),
                         [](const auto& road) { return road.param.name; });

}  // namespace
}  // namespace Testing
