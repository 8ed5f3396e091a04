
/*
 * Plays matches in which one player's game has to show what another player's soldier does, and
 * checks both sides. SoldierOf with one player gives the soldier in its owner's game; with a
 * second player it gives the mirror in that player's game. An action is made in one game, then the
 * world runs, often for the network's longest way on top of the action, before the mirror is
 * checked. Pair builds the world, and records stored before Enter are there when the soldiers
 * appear. Scenery is local to a game, so a test adds it wherever it matters.
 */
#include "content/maps/maps.h"
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/marks.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "engine/ui/group.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/match/hud/hurt_hud.h"
#include "game/match/hud/name_tags.h"
#include "game/match/soldier/camera/kill_cam.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_camera.h"
#include "game/match/soldier/soldier_calls.h"
#include "game/match/soldier/target_dedector.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "online/replication/relay_service.h"
#include "server/host/host.h"
#include "support/playtest/observations.h"
#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;
namespace SoldierCalls = Kestrum::Morvask2::SoldierCalls;
namespace Item = Kestrum::Morvask2::Item;
using Kestrum::Morvask2::GameCore::KillCam;
using Kestrum::Morvask2::Player::TargetDedector;
using Kestrum::Morvask2::UI::HurtHUD;
using Online::Target;

// The state's name on one animation layer: deaths show on layer 0, reloads on layer 2.
std::string_view PoseOf(const PlayerBehaviour& soldier, int layer = 0) {
    return soldier.playerAnimation->anim->CurrentState(layer);
}

/// Two players on the yard: wolf in its middle and hawk some way north.
struct Pair {
    Pair(const Record& wolfRecord, const Record& hawkRecord, const MatchSettings& settings = {},
         const PlayerSetup& device = {})
        : wolf(Veteran(world, "wolf", wolfRecord, device)),
          hawk(Veteran(world, "hawk", hawkRecord, device)),
          room(world, settings) {}

    // The controls need a soldier, which is there only once its player has entered, hence the
    // optionals. The yard is added to both games, and hawk stands 6 m north of wolf. A test that
    // needs another order of entry does these steps itself.
    void Enter() {
        room.EnterTogether({&wolf, &hawk});
        yard = AddYard(wolf);
        AddYard(hawk);
        wolfHands.emplace(world, wolf).PlaceAt(yard);
        hawkHands.emplace(world, hawk).PlaceAt(yard + Vec3(0, 0, 6));
    }

    // The order matters twice. Members are initialised from the top, and wolf, hawk and room all
    // need world. Tests also unpack a Pair by position, so moving a member changes what the names
    // in those bindings mean.
    Playtest world;
    Player& wolf;
    Player& hawk;
    MatchRoom room;
    Vec3 yard;
    std::optional<SoldierControls> wolfHands;
    std::optional<SoldierControls> hawkHands;
};

TEST(SoldierJourney, EachSeesTheOthersGearWalkAimShotsAndReload) {
    constexpr int Holographic = 8;
    constexpr int Silencer = 14;
    Record record{{UserTree::Face, 3},
                  {UserTree::Helmet, NightVisionHelmet},
                  {UserTree::Vest, PlateCarrier},
                  {UserTree::Secondary, MarksmanRifle}};
    AddWeapon(record, 0, {{"Scope", Holographic}, {"Muzzle", Silencer}});
    AddWeapon(record, MarksmanRifle);
    Pair pair(record, {});
    auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
    const Duration way = world.network.LongestWay();
    Store(world, PathOf(wolf, UserTree::Clan), "pack");
    Store(world, "ClanDataPublic/pack/Profile/Summary", {{"Name", "Iron Wolves"}, {"Tag", "IW"}});
    Store(world, "ClanDataPublic/pack/Profile/Details/Icon", {{"CurrentIconType", 0}, {"Native", {{"Amblem", 3}}}});
    pair.Enter();

    const PlayerBehaviour& mirror = *SoldierOf(wolf, hawk);
    EXPECT_EQ(mirror.ClanIconData.value().Native.Amblem, 3);
    EXPECT_EQ(mirror.playerItems.allValues.characterFace, 3);
    EXPECT_EQ(mirror.playerItems.visualManager->Worn(Item::SoldierItemType::Helmet), NightVisionHelmet);
    EXPECT_EQ(mirror.FirstWeaponBehavior()->visualManager->UsingScope(), Holographic);
    EXPECT_EQ(mirror.SecondWeaponBehavior()->abilities->id, MarksmanRifle);
    EXPECT_EQ(mirror.username, "[IW] wolf");
    EXPECT_EQ(SoldierOf(hawk, wolf)->username, "hawk");
    EXPECT_FALSE(SoldierOf(hawk, wolf)->SecondWeaponBehavior());

    wolfHands->Draw();
    wolfHands->Push({1, 0});
    world.RunFor(600ms + way);
    for (int frame = 0; frame < 15; ++frame) {
        const Vec3 before = mirror.playerObject->Position();
        world.Step();
        // The mirror's speed is checked frame by frame: 1.4 to 3.8 m/s. At 60 frames a second 2.6
        // m/s is about 4 cm a frame; a mirror that froze for one frame and jumped in the next
        // would fail twice.
        EXPECT_NEAR(glm::distance(mirror.playerObject->Position(), before) / ToSeconds(world.frameTime), 2.6, 1.2)
            << "an even pace";
    }
    const TargetDedector& heard = *mirror.GetEntity().GetInChildren<TargetDedector>();
    EXPECT_GT(heard.noiseLevel, 4);
    wolfHands->Stop();
    wolfHands->Turn({-70, 30});
    world.RunFor(500ms + way);
    EXPECT_LT(heard.noiseLevel, 1) << "enemies hear no steps of a soldier who stands";
    EXPECT_LT(glm::distance(mirror.playerObject->Position(), wolfHands->Position()), 0.02f);
    EXPECT_LT(Angle(mirror.CurrentWeaponBehaviour()->GetEntity().Forward(), wolfHands->LineOfSight().direction), 2);
    hawkHands->PlaceAt(wolfHands->Position() + Vec3(0, 0, 2));
    hawkHands->AimAt(wolfHands->Position() + Vec3(-0.8f, 1.3f, 0));
    hawk.Screenshot("soldier/other_player");

    wolfHands->FireOnce();
    world.RunUntil([&] { return hawk.Hears("/silenced"); }, 500ms + way);
    wolfHands->Reload();
    // Both ends of the reload are awaited, so a mirror stuck in the pose fails as well as one that
    // never takes it.
    world.RunUntil([&] { return PoseOf(mirror, 2) == "Reload"; }, 500ms + way);
    world.RunUntil([&] { return PoseOf(mirror, 2) == "NO_MOTION"; }, 3s);
    wolfHands->Draw(1);
    world.RunFor(way);
    EXPECT_EQ(mirror.CurrentWeaponBehaviour(), mirror.SecondWeaponBehavior());
}

/// Counts the bullet marks on surfaces that face south at this z.
int StrikesAt(Player& player, float z) {
    // Marks within 3 cm of the plane count. The total includes marks of earlier shots, which is
    // why the test compares the numbers before and after.
    return static_cast<int>(std::ranges::count_if(player.FindAll<Decal>(), [&](const Ref<Decal>& mark) {
        return std::abs(mark->GetEntity().Position().z - z) < 0.03f;
    }));
}

/// The camera looks past the soldier's cover, but his round leaves the muzzle.
TEST(SoldierJourney, AShotPassesWhatItsShooterSeesPastAndAMarkTellsWhereAWallStopsIt) {
    struct Case {
        const char* cover;
        Vec2 fromTo;  ///< m to the soldier's right
        float height;
        bool stopsIt;
    };
    constexpr float CoverAt = 1.5f;  // m north of him
    constexpr float HouseAt = 12;
    Pair pair({}, {});
    auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
    pair.Enter();
    hawkHands->PlaceAt(yard + Vec3(-6, 0, 3));
    wolfHands->Draw();
    // Places a block by its edges. The value of south is the face the shooter sees: the centre
    // lies 0.1 m behind it, half the depth. For the edge, {-3, 0.25} gives a width of 3.25 and a
    // centre at x = -1.375.
    const auto build = [&](Player& player, Vec2 fromTo, float height, float south) -> Entity& {
        const float width = fromTo.y - fromTo.x;
        return AddBlock(player, yard + Vec3(fromTo.x + width / 2, height / 2, south + 0.1f), {width, height, 0.2f});
    };
    // The house and each cover are built in both games, because hawk's game places its own marks
    // and needs the same surfaces for them.
    build(wolf, {-10, 10}, 4, HouseAt);
    build(hawk, {-10, 10}, 4, HouseAt);
    for (const Case& shot : {Case{"post", {0.05f, 0.3f}, 4, false},
                             {"edge", {-3, 0.25f}, 4, false},
                             {"parapet", {-3, 3}, 1.55f, false},
                             {"wall", {-3, 0.45f}, 4, true}}) {
        SCOPED_TRACE(shot.cover);
        wolfHands->AimAt(yard + Vec3(0.9f, 1.4f, HouseAt));
        Entity& cover = build(wolf, shot.fromTo, shot.height, CoverAt);
        Entity& sameCover = build(hawk, shot.fromTo, shot.height, CoverAt);
        world.RunFor(200ms);
        // After 200 ms the mark must still be missing, even for the wall; after 400 ms it must be
        // there for the wall and for nothing else.
        EXPECT_FALSE(wolf.GetApp().GetWorld().Find("Obstacle mark")) << "it flashes while he walks past posts";
        world.RunFor(200ms);
        wolf.Screenshot(fmt::format("soldier/behind_{}", shot.cover));
        EXPECT_EQ(static_cast<bool>(wolf.GetApp().GetWorld().Find("Obstacle mark")), shot.stopsIt);
        // The round ends at 1.5 m on the wall and at 12 m on the house in the other cases. The
        // house may keep the marks of earlier cases, so one more is expected, not exactly one.
        const float strike = yard.z + (shot.stopsIt ? CoverAt : HouseAt);
        const int before = StrikesAt(wolf, strike);
        wolfHands->FireOnce();
        const Ref<Entity> tracer = wolfHands->Soldier().CurrentWeaponBehaviour()->firePoint->FindDescendant("Tracer");
        EXPECT_TRUE(!shot.stopsIt || tracer->Get<ParticleSystem>()->ParticleCount() == 0) << "it flies through";
        world.RunFor(200ms + world.network.LongestWay());
        for (Player* player : {&wolf, &hawk}) {
            EXPECT_EQ(StrikesAt(*player, strike), before + 1);
        }
        wolf.Inside([&] { cover.Destroy(); });
        hawk.Inside([&] { sameCover.Destroy(); });
    }
}

TEST(SoldierJourney, AFriendBehindOneIsNotInThePictureUnlessHeCouldShoot) {
    Record record{{UserTree::Secondary, MarksmanRifle}};
    AddWeapon(record, MarksmanRifle);
    for (const bool friendlyFire : {false, true}) {
        Pair pair({}, record, {.friendlyFire = friendlyFire});
        pair.Enter();
        auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
        const PlayerBehaviour& seen = *SoldierOf(hawk, wolf);
        const Ui::Group& tag = *wolf.Find<Kestrum::Morvask2::UI::PlayerNameTag>()->canvasGruop;
        // Hawk's record carries a second weapon for this check; without one SecondWeaponBehavior()
        // is empty and could not be followed.
        const auto isWhole = [&] {
            return seen.playerBody.Body->IsActive() && seen.playerBody.MainHead->IsActive() &&
                   seen.FirstWeaponBehavior()->weaponVisuals->IsActive() &&
                   seen.SecondWeaponBehavior()->weaponVisuals->IsActive();
        };
        // Long enough for the move to reach wolf's game and for the body and name to be hidden or
        // shown.
        const auto standAt = [&](Vec3 offset) {
            hawkHands->PlaceAt(wolfHands->Position() + offset);
            world.RunFor(600ms + world.network.LongestWay());
        };
        // Close behind wolf's right shoulder, between him and the camera that follows him at more
        // than 2 m.
        constexpr Vec3 Behind{0.4f, 0, -1.2f};
        hawkHands->Draw();
        standAt(Behind);
        EXPECT_EQ(seen.playerBody.Body->IsActive(), friendlyFire);
        if (friendlyFire) {
            continue;
        }
        EXPECT_LT(tag.Alpha(), 0.1f);
        // The weapon is changed while he is hidden, so showing him again must bring back both
        // weapons and not only the one that was in hand before.
        hawkHands->Draw(1);
        standAt({0.9f, 0, 0});
        EXPECT_TRUE(isWhole()) << "beside him, with another weapon in hand";
        standAt(Behind);
        EXPECT_FALSE(seen.SecondWeaponBehavior()->weaponVisuals->IsActive());
        wolfHands->Draw();
        // In the sight the camera moves forward to wolf's eye, so hawk no longer stands in the
        // way.
        wolfHands->ToggleAim();
        EXPECT_TRUE(isWhole()) << "behind the eye";
        wolfHands->ToggleAim();
        world.RunFor(500ms);
        EXPECT_FALSE(seen.playerBody.Body->IsActive());
        hawk.Inside([&] { hawkHands->Soldier().Perish(); });
        world.RunFor(300ms + world.network.LongestWay());
        EXPECT_TRUE(isWhole()) << "dead";
    }
}

TEST(SoldierJourney, ANameKeepsToItsHeadInEachTurnAndOffTheViewersOwn) {
    Pair pair({}, {});
    pair.Enter();
    auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
    const PlayerBehaviour& seen = *SoldierOf(hawk, wolf);
    const Kestrum::Morvask2::UI::PlayerNameTag& tag = *wolf.Find<Kestrum::Morvask2::UI::PlayerNameTag>();
    world.RunFor(600ms);
    EXPECT_LT(tag.canvasGruop->Alpha(), 0.1f) << "he stands right ahead, and it would read as wolf's name";

    hawkHands->PlaceAt(yard + Vec3(3, 0, 6));
    world.RunFor(600ms + world.network.LongestWay());
    EXPECT_GT(tag.canvasGruop->Alpha(), 0.9f);
    wolfHands->Push({1, 1});
    // Wolf walks, so the camera moves in each frame. A name placed before the camera had moved
    // would trail by a frame and miss the pixel of tolerance.
    for (int frame = 0; frame < 10; ++frame) {
        world.Step();
        const Vec3 head = seen.playerBody.headCollider->GetEntity().Position() + Axis::Up * 0.5f;
        const Vec3 place = wolfHands->Soldier().currentActiveCamera->WorldToScreen(head);
        EXPECT_LT(glm::distance(Vec2(tag.GetEntity().Position()), Vec2(place)), 1) << "px";
    }
}

TEST(SoldierJourney, ALatecomerFindsADeadSoldierLyingUntilItRespawns) {
    Playtest world;
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf");
    // Hawk waits in the menu, so he is not in the room when the death is announced and has to
    // learn of it on joining.
    Player& hawk = world.PlayerInMenu("hawk");
    wolf.Inside([&] { SoldierOf(wolf)->Perish(); });
    room.Join({&hawk});
    world.RunUntil([&] { return SoldierOf(wolf, hawk) && !SoldierOf(wolf, hawk)->IsAlive(); }, 10s);
    EXPECT_FALSE(SoldierOf(wolf)->IsAlive());
    world.RunUntil([&] { return SoldierOf(wolf, hawk)->IsAlive(); }, 20s);
}

TEST(SoldierJourney, ALatecomerSeesAndHearsAWeaponThatIsNoLongerOnItsOwnersRecord) {
    Pair pair(WithSecondary(MarksmanRifle), {});
    auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
    room.EnterTogether({&wolf});
    wolfHands.emplace(world, wolf).Draw(1);
    Store(world, PathOf(wolf, UserTree::Secondary), nullptr);  // by his other device
    room.EnterTogether({&hawk});
    EXPECT_FALSE(SoldierOf(wolf, hawk)->IsUnarmedMode());
    wolfHands->FireOnce();
    world.RunUntil([&] { return hawk.Hears("/fire"); }, 500ms + world.network.LongestWay());
}

TEST(SoldierJourney, AFaultyRecordShowsAsANewAccount) {
    Pair pair({}, {});
    // Faults of several kinds: a vest as a helmet, a number out of range, a text, a null, a
    // negative, and a muzzle's number as a scope. Each must fall back by itself without spoiling
    // the others.
    const Record faulty{{UserTree::Helmet, PlateCarrier},
                        {UserTree::Suit, 9999},
                        {UserTree::Vest, "heavy"},
                        {UserTree::Bag, nullptr},
                        {UserTree::Primary, -7},
                        {UserTree::Secondary, 0},
                        {"3-Items/3-WeaponItems/0/UsingAttachments/Scope", 14},
                        {"3-Items/3-WeaponItems/0/UsingAttachments/Muzzle", 500}};
    for (const auto& [route, value] : faulty) {
        Store(pair.world, PathOf(pair.wolf, Path(route)), value);
    }
    pair.Enter();
    const auto& items = SoldierOf(pair.wolf, pair.hawk)->playerItems;
    const auto& values = items.allValues;
    // The extra parentheses keep the commas in the braces from splitting the macro's arguments.
    // Helmet, vest, bag, suit and primary weapon end up as 0, 1, 2, 4 and 0.
    EXPECT_EQ((std::array{values.helmet, values.vest, values.bag, values.suit, values.primaryWeapon}),
              (std::array{0, 1, 2, 4, 0}));
    EXPECT_FALSE(items.twoWeapon);
    EXPECT_EQ(items.weapon1.scope, Item::NoScope);
    EXPECT_EQ(items.weapon1.muzzle, Item::NoMuzzle);
}

TEST(SoldierJourney, FriendlyFireHurtsByZoneAndArmourOnlyWhereItIsOn) {
    // Quick play brings strangers together, so friendly fire stays off there, whatever a changed game has written.
    for (const auto& [isOn, isQuickRoom] : {std::pair(false, false), {true, false}, {true, true}}) {
        // Only the second of the three rounds may hurt: on, and not a quick room.
        const bool friendlyFire = isOn && !isQuickRoom;
        Pair pair({}, {{UserTree::Helmet, NightVisionHelmet}, {UserTree::Vest, PlateCarrier}},
                  {.friendlyFire = isOn, .isQuickRoom = isQuickRoom});
        pair.Enter();
        pair.wolfHands->Draw();
        const float damage = pair.wolfHands->Soldier().CurrentWeaponBehaviour()->Damage();
        // Zone times armour where it covers: with a damage of 20 the spine costs 20 * 1.2 * 0.6 =
        // 14.4, the neck 20 * 3 * 0.5 = 30 and the bare leg 10.
        const std::pair<const char*, float> zones[] = {{"Spine", 1.2f * 0.6f}, {"Neck1", 3 * 0.5f}, {"LeftLeg", 0.5f}};
        for (const auto& [zone, factor] : zones) {
            const float before = pair.hawkHands->Soldier().GetCurrentHP();
            // Wolf aims at the mirror in his own game, while the loss is read from the soldier in
            // hawk's game, so the hit has to cross the network.
            pair.wolfHands->AimAt(ZoneOf(SoldierOf(pair.hawk, pair.wolf)->GetEntity(), zone));
            pair.world.RunFor(300ms);
            pair.wolfHands->FireOnce();
            pair.world.RunFor(300ms + pair.world.network.LongestWay());
            EXPECT_NEAR(before - pair.hawkHands->Soldier().GetCurrentHP(), friendlyFire ? damage * factor : 0, 0.01f)
                << zone;
            EXPECT_EQ(pair.hawk.Find<HurtHUD>()->GetEntity().ChildCount(), 1) << zone;
        }
    }
}

TEST(SoldierJourney, ForgedAndUnsoundCallsChangeNothing) {
    Pair pair({}, {});
    pair.Enter();
    // Wolf is the master, so only hawk's blasts are forged.
    PlayerBehaviour& victim = pair.wolfHands->Soldier();
    pair.wolfHands->Draw();
    // From 200 down to 150, so that a change either way shows: damage of 40 would leave 110, a hit
    // of -40 would give 190, and a revival 200.
    pair.wolf.Inside([&] { victim.DecreaseHP(50); });
    int shots = 0;
    victim.PlayerFire.Add(nullptr, [&] { ++shots; });
    // The network view of wolf's mirror in hawk's game; calls made on it reach the soldier in
    // wolf's game.
    const Ref<Online::NetworkView> view = SoldierOf(pair.wolf, pair.hawk)->onlinePlayer.pw;
    pair.hawk.Inside([&] {
        view->Call(SoldierCalls::PlayerDead, Target::Others);
        view->Call(SoldierCalls::PlayerDeadBy, Target::Others, Online::Relay().LocalPlayer(), 0, false);
        view->Call(SoldierCalls::ReSpawn, Target::Others, Vec3(1, 2, 3));
        view->Call(SoldierCalls::RPC_ResetPlayer, Target::Others);
        view->Call(SoldierCalls::PlayerFireMethod, Target::Others);
        view->Call(SoldierCalls::TakeExplosionDamage, Target::Others, 40.0f);
        view->Call(SoldierCalls::SyncDamage, Target::Others, 40.0f, Online::Relay().Master(), 0, false);
        view->Call(SoldierCalls::BulletHit, Target::Others, -40.0f);
        // NaN would pass a plain check such as damage < 0, because ordered comparisons with NaN
        // are false.
        view->Call(SoldierCalls::BulletHit, Target::Others, NAN);
        view->Call(SoldierCalls::BulletHit, Target::Others, 1.0f);
    });
    pair.world.RunFor(1s);
    EXPECT_EQ(victim.GetCurrentHP(), 150);
    EXPECT_TRUE(victim.IsAlive());
    EXPECT_EQ(shots, 0);
    EXPECT_LT(glm::distance(pair.wolfHands->Position(), pair.yard), 0.1f);

    // Not even his owner can send a soldier to a place that does not exist.
    pair.wolf.Inside([&] { victim.onlinePlayer.pw->Call(SoldierCalls::ReSpawn, Target::All, Vec3(NAN)); });
    pair.world.RunFor(500ms);
    EXPECT_EQ(victim.GetCurrentHP(), 150);
    EXPECT_LT(glm::distance(pair.wolfHands->Position(), pair.yard), 0.1f);
    EXPECT_TRUE(IsFinite(SoldierOf(pair.wolf, pair.hawk)->playerObject->Position()));
}

/// The relay drops a client that calls too often, so no other game may decide how often this one does.
TEST(SoldierJourney, OnlyWhoCanBeHurtReportsHits) {
    // Registered on wolf's mirror in hawk's game, it counts the reports that come over the
    // network. It is declared before the world and so outlives it.
    struct Witness final : Object {
        void Hear(float) { ++reports; }
        int reports = 0;
    } witness;
    auto [world, room, wolf, hawk] = TwoPlayers({.map = DeathmatchMap});
    const Ref<PlayerBehaviour> victim = SoldierOf(wolf);
    SoldierOf(wolf, hawk)->onlinePlayer.pw->Register(SoldierCalls::BulletHit, &witness, &Witness::Hear);
    const auto reportsOfAHit = [&] {
        witness.reports = 0;
        // The bullet strikes in wolf's own game, so whatever hawk's witness counts was sent by the
        // victim himself.
        wolf.Inside([&] { victim->TakeEnemyBullet(1, *victim->playerObject, victim->GetEntity()); });
        world.RunFor(200ms + world.network.LongestWay());
        return witness.reports;
    };
    EXPECT_EQ(reportsOfAHit(), 0) << "before he is deployed";
    Deploy(wolf);
    EXPECT_EQ(reportsOfAHit(), 1);
    wolf.Inside([&] { victim->Perish(); });
    EXPECT_EQ(reportsOfAHit(), 0) << "when he is dead";
}

TEST(SoldierJourney, AMirrorShrugsOffCallsUntilItsRecordHasCome) {
    Pair pair({}, {});
    auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
    room.EnterTogether({&wolf});
    wolfHands.emplace(world, wolf).Draw();
    room.Join({&hawk});
    // The cloud goes away while hawk is still on his way in, so his game builds the mirror without
    // wolf's record. The calls that follow arrive at a mirror that does not yet know its weapons.
    world.Servers().StopCloud();
    hawk.WaitForScene("game_scene_0");

    wolfHands->FireOnce();
    wolfHands->Reload();
    wolf.Inside(
        [&] { wolfHands->Soldier().onlinePlayer.pw->Call(SoldierCalls::PlayerEmptyWeaponFire, Target::Others); });
    world.RunFor(5s);
    const PlayerBehaviour& mirror = *SoldierOf(wolf, hawk);
    EXPECT_FALSE(mirror.DataReciveComplate);

    // Fatal if it fails, since the record could then not arrive. Afterwards the mirror must hold
    // weapon 0, although it was drawn before hawk joined.
    ASSERT_TRUE(world.Servers().StartCloud());
    world.RunUntil([&] { return mirror.CurrentWeaponIndex() == 0; });
}

TEST(SoldierJourney, ANoticeTakesThePlaceOfTheOneBefore) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    for (const char* message : {"No room here", "Vehicle ready"}) {
        wolf.Inside(
            [&] { SoldierOf(wolf)->SendPlayerNotification(message, Kestrum::UI::PlayerNotificationType::info); });
        world.RunFor(700ms);
        EXPECT_TRUE(wolf.Sees(message));
    }
    EXPECT_FALSE(wolf.Sees("No room here"));
}

TEST_P(EitherHands, ADeserterIsWarnedDiesAndComesBackWhole) {
    Pair pair({}, {}, {}, Device());
    pair.Enter();
    auto& [world, wolf, hawk, room, yard, hands, hawkHands] = pair;
    const PlayerBehaviour& soldier = hands->Soldier();
    const Content::Maps::MapSites& sites = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha);
    // The north edge of the operation area, where the area's y is the world's z, on a platform of
    // its own 400 m up. The block's top is at 400: its centre is at 399.5 and it is 1 m high.
    const Vec3 border{yard.x, 400, sites.area.max.y};
    AddBlock(wolf, border - Vec3(0, 0.5f, 0), {40, 1, 40});
    hands->PlaceAt(border - Vec3(0, 0, 1));
    hands->Draw();
    // One round less in the magazine, so the full 30/180 after the respawn shows a refill.
    hands->FireOnce();

    hands->Push({0, 1});
    wolf.WaitToSee("Leaving the operation area", 2s);
    EXPECT_TRUE(wolf.Sees("09"));
    hands->Stop();
    wolf.WaitToSee("06", 4s);
    hands->Push({0, -1});
    world.RunUntil([&] { return !wolf.Sees("Leaving the operation area"); }, 3s);

    hands->Push({0, 1});
    wolf.WaitToSee("Leaving the operation area", 2s);
    hands->Stop();
    // He dies aiming, turned and looking up, so the level view after the respawn shows that all
    // this was reset.
    hands->ToggleAim();
    hands->Turn({120, 60});
    // The countdown starts afresh: had it gone on from 06, he would be dead within these 7.5 s.
    EXPECT_FALSE(world.RunAtMost([&] { return !soldier.IsAlive(); }, 7500ms));
    world.RunUntil([&] { return !soldier.IsAlive(); }, 2s);
    // With the waits below this puts the respawn between 4.9 and 5.6 s after death: 3.1 + 1.8 s
    // still dead, 0.7 s later alive.
    world.RunFor(3100ms);
    EXPECT_EQ(PoseOf(soldier), "Die");
    EXPECT_EQ(PoseOf(*SoldierOf(wolf, hawk)), "Die");
    const Ui::Group& black = *soldier.playerCompoments.playerCameraScript->blackCanvas;
    EXPECT_EQ(black.Alpha(), 1);
    EXPECT_TRUE(wolf.Sees("You will be back at the base")) << "a dark screen without a word";
    wolf.Screenshot("soldier/dead");
    for (const char* stillOfUse : {"Minimap", "My vehicle", "Chat ticker", "Options"}) {
        EXPECT_TRUE(wolf.CanTap(stillOfUse)) << stillOfUse;
    }
    EXPECT_FALSE(hawk.Sees("You will be back at the base"));
    EXPECT_EQ(StoredNumber(world, wolf, UserTree::Deaths), 1);

    world.RunFor(1800ms);
    EXPECT_FALSE(soldier.IsAlive());
    world.RunFor(700ms);
    EXPECT_TRUE(soldier.IsAlive());
    EXPECT_EQ(soldier.GetCurrentHP(), 200);
    EXPECT_TRUE(wolf.Sees("30/180"));
    EXPECT_EQ(black.Alpha(), 0);
    EXPECT_FALSE(wolf.Sees("You will be back at the base"));
    EXPECT_FALSE(wolf.Sees("Leaving the operation area"));
    EXPECT_TRUE(std::ranges::any_of(sites.spawnAreas, [&](const Content::Maps::Volume& area) {
        return glm::distance(area.center, hands->Position()) < glm::length(area.size) / 2;
    }));
    EXPECT_LT(Angle(hands->LineOfSight().direction, Axis::Forward), 0.1f) << "level, and along the base";
    const PlayerBehaviour& seen = *SoldierOf(wolf, hawk);
    world.RunUntil(
        [&] { return seen.IsAlive() && glm::distance(seen.playerObject->Position(), hands->Position()) < 0.05f; }, 2s);
    hands->Draw();
    hands->FireOnce();
}

TEST(SoldierJourney, AFallOffTheMapKills) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf");
    SoldierControls hands(world, wolf);
    const Content::Maps::Volume pit = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).fallingZones.at(0);
    // One metre above the top of the pit, a fall that takes about 0.45 s at 9.81 m/s².
    hands.PlaceAt(pit.center + Vec3(0, pit.size.y / 2 + 1, 0));
    world.RunUntil([&] { return !hands.Soldier().IsAlive(); }, 1s);
}

TEST_P(EitherHands, ADeathmatchVictimWatchesTheKillerAndThenWaitsUnharmed) {
    Pair pair({}, {}, {.map = DeathmatchMap}, Device());
    auto& [world, wolf, hawk, room, yard, wolfHands, hawkHands] = pair;
    // Pair's Enter is not used, because in this deathmatch each player must deploy between
    // entering and being moved about.
    room.EnterTogether({&wolf, &hawk});
    Deploy(wolf);
    Deploy(hawk);
    AddYard(hawk);
    yard = AddYard(wolf);
    wolfHands.emplace(world, wolf).PlaceAt(yard);
    hawkHands.emplace(world, hawk).PlaceAt(yard + Vec3(0, 0, 6));
    PlayerBehaviour& victim = hawkHands->Soldier();
    // He looks up when he dies, so a view that is level after the next deployment has been reset.
    hawkHands->Turn({0, 60});

    wolfHands->ShootAt([&] { return ZoneOf(SoldierOf(hawk, wolf)->GetEntity(), "Neck1"); },
                       [&] { return !victim.IsAlive(); });
    world.RunFor(2500ms);
    const Ref<Camera> killCamera = hawk.Find<KillCam>()->mainCamera;
    EXPECT_EQ(hawk.Inside(Camera::Active), killCamera);
    // The killer stands on the yard and the victim fell 6 m away, so a camera left with the victim
    // would fail this.
    EXPECT_LT(glm::distance(killCamera->GetEntity().Position(), yard), 4);
    hawk.Screenshot("soldier/kill_camera");

    hawk.WaitToTap("Deploy");
    world.RunFor(3s);
    EXPECT_FALSE(killCamera->IsEnabled());
    EXPECT_EQ(hawkHands->Position(), Kestrum::Morvask2::Player::WaitingPosition);
    EXPECT_EQ(victim.GetCurrentHP(), 200);

    // A player who dies without a killer comes back the same way, and nobody scores.
    Deploy(hawk);
    world.RunFor(1s);
    EXPECT_NEAR(hawkHands->LineOfSight().direction.y, 0, 0.02f) << "he looks about, and not where he died";
    EXPECT_GT(glm::distance(hawkHands->LineOfSight().origin, hawkHands->Position()), 2.4f) << "no wall is behind him";
    hawk.Inside([&] { victim.Perish(); });
    EXPECT_FALSE(victim.IsAlive());
    // The condition is run again and again while he waits, so this also checks that he is not left
    // without a camera.
    world.RunUntil([&] {
        EXPECT_TRUE(hawk.Inside(Camera::Active));
        return hawk.CanTap("Deploy");
    });
    // The first death gave wolf his 1; the second had no killer and must leave it so.
    EXPECT_EQ(wolf.Inside([] { return Online::Relay().LocalPlayer()->properties.GetOr<int>("pKi", 0); }), 1);
}

TEST(SoldierJourney, APlayerWhoseSoldierIsDestroyedLeavesTheRoom) {
    Pair pair({}, {});
    pair.Enter();
    const Ref<PlayerBehaviour> soldier = SoldierOf(pair.hawk);
    pair.hawk.Inside([&] { soldier->onlinePlayer.pw->DestroyObject(); });
    pair.world.RunUntil([&] { return pair.wolf.Inside([] { return Online::Relay().Players().size(); }) == 1; }, 3s);
}

}  // namespace
}  // namespace Testing
