/*
 * Plays matches in a simulated world and checks what the HUD shows to each player: compass, maps,
 * name tags, health, emotes, rank and notices. Tests act through taps, keys and SoldierControls,
 * let the world run until the effect can have arrived, and then read texts, colours and marker
 * positions. With two players, a soldier exists in both games, and it matters whose copy is read.
 * The HudJourney tests run on a clean and on a poor link. The layout tests mostly compare screen
 * rectangles, at several screen sizes or with several panels open.
 */
#include <fmt/core.h>
#include <gtest/gtest.h>

#include "content/maps/maps.h"
#include "engine/input/input.h"
#include "engine/input/key_labels.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/panel_helpers.h"
#include "game/match/hud/hurt_hud.h"
#include "game/match/hud/name_tags.h"
#include "game/match/hud/navigation/hud_manager.h"
#include "game/match/hud/navigation/hud_navigation_element.h"
#include "game/match/hud/navigation/hud_navigation_extensions.h"
#include "game/match/hud/navigation/player_hud_navigation_canvas.h"
#include "game/match/hud/navigation/player_hud_navigation_system.h"
#include "game/match/hud/player_canvas_manager.h"
#include "game/match/hud/player_general_canvas.h"
#include "game/match/hud/player_hud.h"
#include "game/match/hud/rank_system_animated.h"
#include "game/match/hud/weapon_selection.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"
#include "game/services/settings/options_manager.h"
#include "journeys/match/match_journey.h"
#include "support/playtest/either_hand.h"
#include "support/playtest/yard.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2::UI;
using namespace Kestrum::Morvask2::Player::HudNavigation;
using Kestrum::Morvask2::GameManagement::SandboxTask;
using Kestrum::Morvask2::Rank::RankSystemAnimated;
using Tollvane::Markers::HUDNavigationElement;

class HudJourney : public MatchJourney {
protected:
    /// Players use touch on the clean link, and keyboard and mouse on the poor one.
    static PlayerSetup Device() { return {.touchControls = IsClean()}; }

    // Returns the marker element that sits on the task's own entity. The wait comes first because
    // the task is looked up without a check, so it must exist by then. Callers open their room
    // with tasks set to "100".
    Ref<HUDNavigationElement> WaitForTask(Player& player) {
        world.RunUntil([&] { return player.CanTap("Task icon"); }, 60s);
        return player.Find<SandboxTask>()->GetEntity().Get<HUDNavigationElement>();
    }

    // Tests take spawn areas, heal zones and the edge of the operation area from here, so this
    // must be the map that their rooms load.
    const Content::Maps::MapSites& sites = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha);
};

/// The highest point at that x and z.
Vec3 Ground(Player& player, Vec3 place) {
    constexpr float Height = 400;
    // The ray falls from a height of 400, so a roof or an added block counts as ground when it
    // lies above the terrain. If nothing is hit, value() fails instead of giving a made-up height.
    const Ray down{{place.x, Height, place.z}, -Axis::Up};
    return player.Inside([&] { return Physics::Raycast(down).value().point; });
}

// A marker that has not been made, or is already gone, counts as not shown, so callers need not
// check for null first.
bool Shows(const Ref<Tollvane::Markers::MarkerPrefab>& marker) {
    return marker && marker->GetEntity().IsActive();
}

/// Checks that no place's marker covers this one on the minimap, where several may lie in one direction.
void ExpectNoPlaceOver(Player& player, const Ref<HUDNavigationElement>& element) {
    for (const auto& place : player.Find<HUDManager>()->NavigationElements()) {
        // A sibling with a higher index is drawn later and so lies on top. The element itself, the
        // markers of players and elements without a minimap marker are left out of the check.
        EXPECT_TRUE(place == element || place->playerIndactor || !place->Minimap ||
                    place->Minimap->GetEntity().SiblingIndex() < element->Minimap->GetEntity().SiblingIndex())
            << place->GetEntity().Path() << " hides " << element->GetEntity().Path();
    }
}

TEST_P(HudJourney, TheCompassLeadsToTheTask) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = room.Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Ref<PlayerHudNavigationCanvas> canvas = wolf.Find<PlayerHudNavigationCanvas>();

    EXPECT_TRUE(wolf.Sees("12:00")) << "a clock that stands still tells the time too";
    // Turns to half a degree past east, so that an error of less than half a degree either way
    // still leaves 90 as the whole part.
    hands.Turn({90.5f - canvas->CompassBarCurrentDegrees, 0});
    EXPECT_EQ(canvas->CompassBar.CurrentDegreesText->GetText(), "90");
    Picture(wolf, "hud/facing_east");

    // The task is far away, but shows all the same.
    const Ref<HUDNavigationElement> task = WaitForTask(wolf);
    // The label holds whole metres with the fraction cut off: 123.9 reads as "123m".
    const float distance = glm::length(Flat(task->GetEntity().Position() - hands.Position()));
    hands.AimAt(task->GetEntity().Position());
    EXPECT_TRUE(wolf.Sees(fmt::format("{}m", static_cast<int>(distance))));
    // The screen is 1280 wide, so a task straight ahead has its marker at x = 640.
    EXPECT_NEAR(task->CompassBar->GetEntity().Position().x, 640, 4);
    // The bearing above a marker is that of its task, also beside the compass's middle.
    hands.Turn({-12, 0});
    // The bearing is taken from this reference point of the HUD, not from the soldier's feet.
    const Ref<Entity> eyes = hands.Soldier().playerHudReferance;
    // Degrees between two neighbouring marks. With 24 marks, for example, the step is 15, and a
    // bearing of 100 lies at 6.67: two thirds of the way from mark 6 to mark 7.
    const float step = 360.0f / static_cast<float>(canvas->CompassBar.Marks.size());
    const float bearing =
        Tollvane::Markers::HUDNavigationExtensions::Bearing(task->GetEntity().Position() - eyes->Position());
    const auto place = [&](float mark) {
        // The remainder leads from the last mark back to the first, which is needed when the
        // bearing lies between those two.
        return canvas->CompassBar.Marks[static_cast<std::size_t>(mark) % canvas->CompassBar.Marks.size()]
            ->GetEntity()
            .Position()
            .x;
    };
    const float lower = std::floor(bearing / step);
    EXPECT_NEAR(task->CompassBar->GetEntity().Position().x,
                Lerp(place(lower), place(lower + 1), bearing / step - lower), 4);
    // Confirms that the turn to the left really moved the marker to the right, so that the check
    // above was made beside the middle and not in it.
    EXPECT_GT(task->CompassBar->GetEntity().Position().x, 640 + 100);
    Picture(wolf, "hud/compass");
    // After -12 degrees, 72 more leave him facing 60 degrees to the right of the task, and the
    // marker waits at the left end of the bar. Another 120 make 180: the task is behind him and
    // its marker is hidden.
    hands.Turn({72, 0});
    EXPECT_TRUE(Shows(task->CompassBar));
    EXPECT_NEAR(task->CompassBar->GetEntity().Position().x, canvas->CompassBar.ElementContainer->ScreenRect().min.x, 4);
    hands.Turn({120, 0});
    EXPECT_FALSE(Shows(task->CompassBar));
}

TEST_P(HudJourney, TheMapsLeadToTheTask) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = room.Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Ref<PlayerHudNavigationSystem> system = wolf.Find<PlayerHudNavigationSystem>();
    const Ref<HUDNavigationElement> task = WaitForTask(wolf);

    // The task is far away, so its marker lies at the minimap's rim.
    ExpectNoPlaceOver(wolf, task);
    const Vec3 toTask = task->GetEntity().Position() - hands.Position();
    const float radius = wolf.Find<PlayerHudNavigationCanvas>()->Minimap.ElementContainer->Size().x / 2;
    // The direction uses world x as right and world z as up, so this minimap does not turn with
    // the soldier. The offset is counted from the middle, and its length is the radius at the rim.
    EXPECT_LT(glm::distance(task->Minimap->PrefabRect->Offset(), Normalized(Vec2(toTask.x, toTask.z)) * radius), 1);

    PointAt(wolf, "Task icon");
    // The player's own label stands only on the open map here, so it serves as the sign of the map
    // being open, and at the end of it being closed.
    wolf.WaitToSee("wolf (you)");
    world.RunFor(300ms);
    EXPECT_TRUE(Shows(task->Fullmap));
    Picture(wolf, "hud/full_map");

    // The map stays under the finger, up to its edge.
    const Ref<Entity> centre = wolf.Find<HUDManager>()->FullmapReferance;
    const Vec3 before = task->Fullmap->GetEntity().Position();
    const Vec2 grip = wolf.PointOf("Map pad");
    // The start was noted once, so the second drag of 50 must end at 100. That shows that a new
    // grip goes on from where the last one left the map.
    for (const float end : {50.0f, 100.0f}) {
        constexpr int Thumb = 1;
        wolf.FingerDown(Thumb, grip);
        world.Step();
        wolf.FingerMove(Thumb, grip + Vec2(50, 0));
        wolf.FingerUp(Thumb);  // A quick finger lifts in the frame of its last move.
        world.Step();
        EXPECT_NEAR(task->Fullmap->GetEntity().Position().x - before.x, end, 10);
    }
    for (int drag = 0; drag < 3; ++drag) {
        wolf.Drag("Map pad", {300, -300});
    }
    // Dragging to the right moves the centre to smaller x, and dragging down moves it to greater
    // z, until both stop at the area's corner. The area is flat, so its y is the world's z. The
    // comparison is exact because the centre must be held at the edge, not near it.
    EXPECT_EQ(centre->Position(), Vec3(sites.area.min.x, 0, sites.area.max.y));

    const float widest = system->FullmapScale();
    PointAt(wolf, "Zoom out");
    // The map opens at its widest, so zooming out has to change nothing. This scale is the measure
    // for the limits below: the nearest view is four times as large.
    EXPECT_EQ(system->FullmapScale(), widest);
    for (int tap = 0; tap < 6; ++tap) {
        wolf.Tap("Zoom in");
    }
    EXPECT_FLOAT_EQ(system->FullmapScale(), 4 * widest);
    wolf.Tap("Find me");
    world.RunFor(300ms);
    // The centre was left in a corner of the area, so being at the soldier now is the button's
    // work. The centre has no height, hence the flattened position.
    EXPECT_LT(glm::distance(centre->Position(), Flat(hands.Position())), 0.1f);
    Picture(wolf, "hud/full_map_near");
    wolf.Wheel({640, 360}, -50);
    world.RunFor(100ms);
    EXPECT_EQ(system->FullmapScale(), widest);

    // Puts two fingers down around the middle of the screen, moves both in the same frame and
    // gives back the scale after they lift. The pause before the move lets the map see the first
    // gap, against which the second is measured.
    const auto pinch = [&](float fromGap, float toGap) {
        const Vec2 middle{640, 360};
        wolf.FingerDown(1, middle - Vec2(fromGap / 2, 0));
        wolf.FingerDown(2, middle + Vec2(fromGap / 2, 0));
        world.RunFor(100ms);
        wolf.FingerMove(1, middle - Vec2(toGap / 2, 0));
        wolf.FingerMove(2, middle + Vec2(toGap / 2, 0));
        world.RunFor(100ms);
        wolf.FingerUp(1);
        wolf.FingerUp(2);
        world.Step();
        return system->FullmapScale();
    };
    if (UsesTouch(wolf)) {
        // The first pinch checks the amount of zoom. The next two spread and close the fingers
        // 18-fold, far more than the fourfold range, so they must end exactly at its two limits.
        EXPECT_NEAR(pinch(100, 150), widest + 0.5f, 0.01f);
        EXPECT_FLOAT_EQ(pinch(50, 900), 4 * widest);
        EXPECT_EQ(pinch(900, 50), widest);
    }

    Operate(wolf, "Close", Key::M);
    world.RunFor(300ms);
    EXPECT_FALSE(wolf.Sees("wolf (you)"));
}

TEST_P(HudJourney, AShotFromTheRightShowsOnBothScreens) {
    MatchRoom room(world, {.friendlyFire = true});
    // The opposite of hawk's device, so one of the two plays by touch and the other by mouse on
    // either link.
    Player& wolf = room.Enter("wolf", {.touchControls = !IsClean()});
    Player& hawk = room.Enter("hawk", Device());  // A mouse turns him faster than wolf hears of it.
    SoldierControls victim(world, wolf);
    SoldierControls shooter(world, hawk);
    const Vec3 spot = sites.spawnAreas.front().center;
    victim.PlaceAt(spot);
    shooter.PlaceAt(spot + Vec3(5, 0, 0));
    // The victim looks along z from far enough back that only the direction counts, and the
    // shooter stands 5 m along x, which is to his right.
    victim.AimAt(spot + Vec3(0, 1.5f, 500));
    shooter.Draw();
    // This is wolf's soldier as hawk's game has it. The shooter must aim at this copy, which
    // reaches its place only after the link has carried the move.
    const Ref<Entity> chest = SoldierOf(wolf, hawk)->spineTarget;
    world.RunFor(1s);
    // Passed as a function, so the aim can follow the chest while it still moves.
    shooter.AimAt([&] { return chest->Position(); });

    const Ref<Ui::Text> ammunition = hawk.Find<WeaponSelection>()->weaponSlots[0].Ammo;
    const int rounds = shooter.Soldier().FirstWeaponBehavior()->bulletInMagazine;
    const Ref<Ui::Image> health = wolf.Find<PlayerHud>()->healthBar;
    const Entity& markers = wolf.Find<HurtHUD>()->GetEntity();
    shooter.FireOnce();
    // The shooter's own game counts the round at once, so no wait is needed here, unlike for the
    // victim below.
    EXPECT_EQ(ammunition->PlainString(), fmt::format("{}/{}", rounds - 1, shooter.Soldier().Ammo()));

    // The hit has to cross the link first. Marker and health are awaited together, since they need
    // not change in the same frame.
    world.RunUntil([&] { return markers.ChildCount() == 1 && health->Fill() < 1; });
    EXPECT_EQ(health->GetColor().r, 1);
    EXPECT_LT(health->GetColor().g, 0.6f);
    EXPECT_GT(markers.Child(0)->Up().x, 0.95f);
    // The marker fades by 0.8 a second, so its alpha tells the time left: 0.8 stands for one
    // second. The checks that follow look 0.1 s before and 0.1 s after that end.
    const float secondsLeft = markers.Child(0)->Get<Ui::Image>()->GetColor().a * 1.25f;
    Picture(wolf, "hud/hit_from_the_right");
    world.RunFor(FromSeconds(secondsLeft - 0.1));
    EXPECT_EQ(markers.ChildCount(), 1);
    world.RunFor(200ms);
    EXPECT_EQ(markers.ChildCount(), 0);

    wolf.Inside([&] {
        // The victim still looks along z, at yaw 0, so these attackers are to his right, twice,
        // and behind him. The first two are only 20 degrees apart, near enough to share one
        // marker.
        for (const float yaw : {80, 100, 180}) {
            const Vec3 place = victim.Position() + Euler(0, yaw, 0) * Axis::Forward * 10.0f;
            wolf.Find<HurtHUD>()->DrawHurtUI(CreateEntity("Attacker").SetPosition(place));
        }
    });
    // A marker for 80 degrees alone would have x = sin 80 = 0.985 and fail here. Only one turned
    // to about 90, the mean of 80 and 100, passes.
    EXPECT_GT(markers.Child(0)->Up().x, 0.99f) << "between the first two";
    EXPECT_FALSE(markers.Child(1)->Get<Ui::Image>()->IsEnabled()) << "it would lie upon the first";
    EXPECT_LT(markers.Child(2)->Up().y, -0.99f);
    Picture(wolf, "hud/hit_from_two_sides");

    const float wounded = health->Fill();
    victim.PlaceAt(sites.healZones.front().center);
    // Red goes and green comes as he heals, so this waits for a nearly healthy colour before the
    // bar's length is compared.
    world.RunUntil([&] { return health->GetColor().r < 0.2f; });
    EXPECT_GT(health->GetColor().g, 0.95f);
    EXPECT_GT(health->Fill(), wounded);
}

TEST_P(HudJourney, OthersHaveATagAndMarkersButNoHud) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf", Device());
    Player& hawk = room.Enter("hawk");
    SoldierControls viewer(world, wolf);
    SoldierControls other(world, hawk);
    // Inactive ones are counted too, so a second HUD that came with hawk's soldier and was merely
    // switched off would be found.
    EXPECT_EQ(wolf.FindAll<PlayerHud>(Inactive::Include).size(), 1u);
    EXPECT_EQ(hawk.FindAll<PlayerNameTag>().size(), 1u) << "the late comer tags those who were there";

    const Vec3 spot = sites.spawnAreas.front().center;
    viewer.PlaceAt(spot);
    // Taken from hawk's soldier in wolf's game, as it is wolf's compass and minimap that are
    // checked.
    const Ref<HUDNavigationElement> element = SoldierOf(hawk, wolf)->playerObject->Get<HUDNavigationElement>();
    ExpectNoPlaceOver(wolf, element);
    struct Case {
        float metres;
        bool tag, minimap, compass;
    };
    // The cases lie on both sides of each limit: the compass ends between 80 and 160 m, the
    // minimap between 25 and 80 m, and the name tag between 5 and 25 m.
    for (const Case& at : {Case{160, false, false, false}, Case{80, false, false, true}, Case{25, false, true, true},
                           Case{5, true, true, true}}) {
        SCOPED_TRACE(at.metres);
        // Distances are measured towards the middle of the area, away from the nearby edge, and
        // Ground then finds the height at that spot.
        const Vec3 inwards = Normalized(Flat(Vec3(sites.area.Center().x, 0, sites.area.Center().y) - spot));
        other.PlaceAt(Ground(hawk, spot + inwards * at.metres));
        world.RunFor(2s);
        // Aims only after the two seconds, when hawk's new place has reached wolf's game.
        // Otherwise he would look at the old one.
        viewer.AimAt(element->GetEntity().Position() + Axis::Up);
        world.RunFor(500ms);
        EXPECT_EQ(wolf.Find<PlayerNameTag>()->canvasGruop->Alpha() > 0.5f, at.tag);
        EXPECT_EQ(Shows(element->Minimap), at.minimap);
        EXPECT_EQ(Shows(element->CompassBar), at.compass);
    }
    EXPECT_TRUE(wolf.Sees("hawk"));
    Picture(wolf, "hud/name_tag");

    const auto& options = wolf.Inside(Kestrum::Morvask2::OptionsManager::Instance);
    wolf.Inside([&] { options->ShowNametag(false); });
    EXPECT_FALSE(wolf.Sees("hawk"));

    // A turning minimap has what lies ahead at its top, and an arrow tells of someone far above.
    wolf.Find<PlayerHudNavigationSystem>()->minimapMode = MinimapModes::RotateMinimap;
    const Vec3 tower = viewer.Position() + Vec3(30, 40, 0);
    // The block is 1 m high and its centre lies 0.5 m below the tower point, so its top is just
    // where hawk is put. It is added to hawk's game, which moves his soldier.
    AddBlock(hawk, tower - Vec3(0, 0.5f, 0), {4, 1, 4});
    EXPECT_FALSE(element->Minimap->ArrowAbove->IsActive());
    other.PlaceAt(tower);
    viewer.AimAt(viewer.Position() + Vec3(500, 0, 0));
    world.RunFor(1s);
    // Wolf looks along x, where hawk is, so the marker must be straight up. On a minimap that does
    // not turn it would lie to the right, at (1, 0).
    EXPECT_LT(glm::distance(Normalized(element->Minimap->PrefabRect->Offset()), Vec2(0, 1)), 0.02f);
    EXPECT_TRUE(element->Minimap->ArrowAbove->IsActive());
    EXPECT_FALSE(element->Minimap->ArrowBelow->IsActive());

    // Markers that are made anew leave no old ones behind.
    const Entity& minimap = wolf.Find<PlayerHudNavigationCanvas>()->Minimap.ElementContainer->GetEntity();
    const int markers = minimap.ChildCount();
    wolf.Inside([&] { element->Refresh(); });
    world.RunFor(100ms);
    EXPECT_EQ(minimap.ChildCount(), markers);

    hawk.Quit();
    // The reference turns false once hawk's soldier is gone from wolf's game. One more frame then
    // lets the tag and the minimap marker go too.
    world.RunUntil([&] { return !element; });
    world.Step();
    EXPECT_FALSE(wolf.Find<PlayerNameTag>());
    EXPECT_EQ(minimap.ChildCount(), markers - 1);
}

TEST_P(HudJourney, EmotesPutTheWeaponAwayAndEndByChoiceOrAStep) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    // Plays an emote through the panel and returns its number, which counts from 0: the key 1
    // gives 0 and the key 8 gives 7. -1 means that no emote is playing.
    const auto choose = [&](const char* emote, Key key) {
        Operate(wolf, "Emotes", Key::G);
        wolf.WaitToTap(emote, 1s);
        Operate(wolf, emote, key);
        world.RunFor(500ms);
        return hands.Soldier().currentGenericAnim;
    };
    // Starts armed and crouching, so that the two checks after the salute show a change and not
    // the state he was in anyway.
    hands.Draw();
    hands.Crouch();
    EXPECT_EQ(choose("Salute", Key::Digit1), 0);
    EXPECT_TRUE(hands.Soldier().IsUnarmedMode());
    EXPECT_FALSE(hands.Soldier().IsCrouching());
    EXPECT_EQ(choose("Push-ups", Key::Digit4), 3);
    // Choosing the emote that is already playing ends it.
    EXPECT_EQ(choose("Push-ups", Key::Digit4), -1);
    EXPECT_EQ(choose("Sit low", Key::Digit8), 7);
    const Ui::Group& controls = *wolf.Find<Kestrum::UI::HidesUnderPanels>()->GetEntity().Get<Ui::Group>();
    Operate(wolf, "Emotes", Key::G);
    world.RunFor(300ms);
    Picture(wolf, "hud/emotes");
    EXPECT_EQ(controls.Alpha(), 0) << "half a button shows beside the panel";
    Operate(wolf, "Close", Key::G);
    world.RunFor(200ms);
    EXPECT_GT(controls.Alpha(), 0);
    const float ground = hands.Position().y;
    hands.Jump();
    // The jump only ends the emote: within half a second he must not rise 5 cm above the ground.
    EXPECT_FALSE(world.RunAtMost([&] { return hands.Position().y > ground + 0.05f; }, 500ms)) << "he gets up first";
    EXPECT_EQ(hands.Soldier().currentGenericAnim, -1);
    EXPECT_EQ(choose("Sit low", Key::Digit8), 7);
    // A step ends the emote as well. He then stops and stands for a second, so that the next emote
    // is not ended by the same movement.
    hands.Push({0, 1});
    world.RunFor(300ms);
    EXPECT_EQ(hands.Soldier().currentGenericAnim, -1);
    hands.Stop();
    world.RunFor(1s);
    EXPECT_EQ(choose("Push-ups", Key::Digit4), 3);
    hands.Crouch();
    EXPECT_TRUE(hands.Soldier().IsCrouching());
    EXPECT_EQ(choose("Salute", Key::Digit1), 0);
    hands.Draw();
    EXPECT_FALSE(hands.Soldier().IsUnarmedMode());
}

TEST_P(HudJourney, NoEmoteDuringAReloadOrAfterDeath) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const auto choose = [&](const char* emote, Key key) {
        Operate(wolf, "Emotes", Key::G);
        wolf.WaitToTap(emote, 1s);
        Operate(wolf, emote, key);
        return hands.Soldier().currentGenericAnim;
    };
    // Measured from his feet, so it can be compared after he has come back to life in another
    // place.
    const auto viewHeight = [&] { return hands.LineOfSight().origin.y - hands.Position().y; };
    const float standingView = viewHeight();

    hands.Draw();
    hands.FireOnce();
    hands.Reload();
    // The reload is still under way, so the choice has to be refused. The wait after it ends the
    // reload, or the next emote would be refused for the same reason.
    EXPECT_EQ(choose("Salute", Key::Digit1), -1);
    world.RunUntil([&] { return !hands.Soldier().IsReloading(); });

    // He dies in the middle of an emote that lowers the view, which is what the last check needs:
    // the camera must not stay down in his next life.
    EXPECT_EQ(choose("Push-ups", Key::Digit4), 3);
    world.RunFor(1s);
    wolf.Inside([&] { hands.Soldier().Perish(); });
    world.RunFor(100ms);
    EXPECT_FALSE(wolf.CanTap("Weapon 1"));
    EXPECT_FALSE(wolf.CanTap("Emotes"));
    world.RunUntil([&] { return hands.Soldier().IsAlive(); });
    world.RunFor(1s);
    EXPECT_TRUE(wolf.CanTap("Weapon 1"));
    // He comes back unarmed, so the hint to draw is shown again.
    EXPECT_TRUE(wolf.Sees("Draw your weapon"));
    EXPECT_NEAR(viewHeight(), standingView, 0.1f) << "the camera is up again";
}

TEST_P(HudJourney, WarnsOfExhaustionAndOfLeavingTheArea) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf", Device());
    SoldierControls hands(world, wolf);
    const Ref<PlayerHud> hud = wolf.Find<PlayerHud>();
    // Kept for both ends of the test: the colour must differ when he is exhausted and be exactly
    // this one again once he has recovered.
    const Color rested = hud->staminaBar->GetColor();
    hands.Run();
    world.RunUntil([&] { return hud->limitImage->IsActive(); }, 120s);
    hands.Stop();
    EXPECT_NE(hud->staminaBar->GetColor(), rested);
    EXPECT_LT(hud->staminaBar->Fill(), 0.1f);

    // From full health this leaves 7 in 100, close to death without dying.
    wolf.Inside([&] { hands.Soldier().DecreaseHP(0.93f * hands.Soldier().GetMaxHP()); });
    world.RunFor(3s);
    EXPECT_LT(hud->healthBar->GetColor().g, 0.5f) << "the last breath shows by more than a short bar";

    const Vec3 inside = hands.Position();
    // The ledge's middle lies 3 m outside the area. The block is 4 m wide, so it reaches from 5 m
    // to 1 m beyond the edge, and a soldier on it is outside wherever he stands.
    const Vec3 ledge = Ground(wolf, {sites.area.min.x - 3, 0, inside.z}) + Vec3(0, 3, 0);
    AddBlock(wolf, ledge, {4, 1, 4});
    hands.PlaceAt(ledge + Vec3(0, 0.5f, 0));
    wolf.WaitToSee("Leaving the operation area");
    wolf.WaitToSee("05");
    Picture(wolf, "hud/leaving");
    hands.PlaceAt(inside);
    world.RunUntil([&] { return !wolf.Sees("Leaving the operation area"); }, 1s);
    // Goes out a second time, because the warning must also end by death and not only by coming
    // back.
    hands.PlaceAt(ledge + Vec3(0, 0.5f, 0));
    wolf.WaitToSee("Leaving the operation area");
    wolf.Inside([&] { hands.Soldier().Perish(); });
    world.RunFor(300ms);
    EXPECT_FALSE(wolf.Sees("Leaving the operation area")) << "the dead need not turn back";
    world.RunUntil([&] { return hands.Soldier().IsAlive(); });
    world.RunUntil([&] { return !hud->limitImage->IsActive(); }, 60s);
    EXPECT_EQ(hud->staminaBar->GetColor(), rested);
}

TEST_P(HudJourney, KeysWorkEveryButton) {
    MatchRoom room(world);
    Player& wolf = room.Enter("wolf", {.touchControls = false});
    SoldierControls hands(world, wolf);
    // The pause gives panels time to open or close before the pointer or the soldier is checked.
    const auto press = [&](Key key) {
        wolf.Press(key);
        world.RunFor(400ms);
    };
    const Input& input = wolf.GetApp().Shared<Input>();

    wolf.KeyDown(Key::Up);
    for (const Key shift : {Key::LeftShift, Key::RightShift}) {
        // On the second pass this also shows that letting go of the left shift key ended the run
        // while the arrow key was still held.
        EXPECT_FALSE(hands.Soldier().IsRunning());
        wolf.KeyDown(shift);
        world.RunFor(400ms);
        EXPECT_TRUE(hands.Soldier().IsRunning());
        wolf.KeyUp(shift);
        world.RunFor(400ms);
    }
    wolf.KeyUp(Key::Up);

    press(Key::M);
    EXPECT_TRUE(wolf.Sees("wolf (you)"));
    // The pointer is locked during play and set free for a panel, so this test uses the lock to
    // tell whether a panel is open.
    EXPECT_FALSE(input.IsPointerLocked());
    const float widest = wolf.Find<PlayerHudNavigationSystem>()->FullmapScale();
    press(Key::X);
    EXPECT_GT(wolf.Find<PlayerHudNavigationSystem>()->FullmapScale(), widest);
    Picture(wolf, "hud/keys_map");
    press(Key::M);
    EXPECT_TRUE(input.IsPointerLocked());

    press(Key::G);
    Picture(wolf, "hud/keys_emotes");
    press(Key::Digit6);
    EXPECT_EQ(hands.Soldier().currentGenericAnim, 5);
    EXPECT_TRUE(input.IsPointerLocked());

    // Each panel closes by the key that opened it.
    hands.PlaceAt(Kestrum::Morvask2::GameCore::Interactive::vehicleSpawner);
    for (const Key key : {Key::F, Key::B, Key::G, Key::M}) {
        press(key);
        EXPECT_FALSE(input.IsPointerLocked()) << static_cast<int>(key);
        press(key);
        EXPECT_TRUE(input.IsPointerLocked()) << static_cast<int>(key);
    }

    // Escape closes what is open before it opens the settings.
    press(Key::M);
    press(Key::Escape);
    EXPECT_TRUE(input.IsPointerLocked());
    press(Key::Escape);
    EXPECT_TRUE(wolf.Sees("Leave room"));
    press(Key::Escape);
    EXPECT_TRUE(input.IsPointerLocked());
}

TEST_P(HudJourney, TheRankBadgeCountsKillsUpToTheNextRank) {
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = room.Enter("wolf", Device());
    const Ref<RankSystemAnimated> badge = wolf.Find<RankSystemAnimated>();
    const Ref<Ui::Group> panel = badge->GetEntity().Get<Ui::Group>();
    WaitForTask(wolf);
    EXPECT_EQ(panel->Alpha(), 0);

    // A kill is worth 25 points.
    for (int kills = 1; kills <= 4; ++kills) {
        // Waits for the badge to fade out, so that the alpha of 1 below belongs to the new kill
        // and not to the one before.
        world.RunUntil([&] { return panel->Alpha() == 0; }, 4s);
        KillEnemies(wolf, 1);
        // The ring goes 0.25, 0.5, 0.75 and then 0, as the fourth kill fills the rank. Quarters
        // are exact in binary, so == is fine here. The old rank's number still stands at that
        // moment and changes about half a second later.
        world.RunUntil([&] { return badge->rankRadialImage->Fill() == (kills % 4) / 4.0f; });
        EXPECT_EQ(badge->rankText->GetText(), "1");
        EXPECT_EQ(panel->Alpha(), 1);
    }
    EXPECT_NEAR(SecondsUntil([&] { return badge->rankText->GetText() == "2"; }), 0.5, 0.1);
    world.RunFor(600ms);
    Picture(wolf, "hud/rank_badge");
    // The fade begins about 2.5 s after the new number came: the 0.6 s above and 1.9 s more.
    EXPECT_NEAR(SecondsUntil([&] { return panel->Alpha() < 1; }), 1.9, 0.2);
    world.RunUntil([&] { return panel->Alpha() == 0; }, 1s);

    Leave(wolf);
    wolf.Tap("Profile");
    wolf.WaitToTap("Change name");
    const std::vector<std::string> texts = wolf.VisibleTexts();
    const auto kills = std::ranges::find(texts, "Kills");
    // If "Kills" is missing, find returns the end and the difference is 0, so the test stops here
    // before it reads the text after the label.
    ASSERT_GE(texts.end() - kills, 2);
    EXPECT_EQ(kills[1], "4");
}

INSTANTIATE_TEST_SUITE_P(Links, HudJourney, testing::Values(Link::Clean, Link::Poor), LinkName);

/// Checks that these areas and the HUD's panels and controls do not overlap.
void ExpectNothingOverlaps(Player& player, std::vector<std::pair<std::string, Rect>> placed = {}) {
    const Entity& soldier = SoldierOf(player)->GetEntity();
    for (const char* name :
         {"Minimap", "Compass window", "Rank badge", "Clock", "Emotes", "Options", "Task progress", "Weapon slots",
          "Bars", "Move stick", "Fire", "Aim", "Reload", "Jump", "Crouch", "Night vision", "Key map", "Prompt"}) {
        // A panel that does not exist or is inactive is skipped, since touch and keyboard players
        // have different controls.
        if (const Ref<Entity> panel = soldier.Find("PlayerCanvases")->FindDescendant(name);
            panel && panel->IsActive()) {
            placed.emplace_back(name, player.Inside([&] { return Ui::ElementOf(*panel).ScreenRect(); }));
        }
    }
    // Guards against a pass for want of panels, for instance if they had been renamed and were no
    // longer found.
    EXPECT_GE(placed.size(), 10u);
    for (auto one = placed.begin(); one != placed.end(); ++one) {
        // Stops before the panel itself, so a pair is compared once and no panel with itself: ten
        // panels make 45 pairs.
        for (auto other = placed.begin(); other != one; ++other) {
            EXPECT_TRUE(Ui::IsEmpty(Ui::Intersection(one->second, other->second)))
                << one->first << " and " << other->first;
        }
    }
}

TEST(HudLayoutJourney, TheMatchScreenIsClearOnEveryShapeOfScreen) {
    Playtest world;
    MatchRoom room(world, {.startTime = 1, .tasks = "100"});
    Player& wolf = room.Enter("wolf");
    Player& hawk = room.Enter("hawk", {.touchControls = false});
    world.RunUntil([&] { return wolf.CanTap("Task icon"); }, 60s);
    for (Player* player : {&wolf, &hawk}) {
        SoldierControls hands(world, *player);
        // Switches the button on by hand, so that its place is checked too. The weapon is drawn
        // for the same reason.
        hands.Soldier().playerCompoments.playerCanvasManager->SetActiveNightVisionButton(true);
        hands.Draw();
        hands.AimAt(player->Find<SandboxTask>()->GetEntity().Position());
        // The shapes are 4:3, 16:9 and 21:9.
        for (const glm::ivec2& size : {glm::ivec2(1024, 768), glm::ivec2(1280, 720), glm::ivec2(1680, 720)}) {
            player->SetScreenSize(size.x, size.y);
            world.RunFor(200ms);
            ExpectNothingOverlaps(*player);
            player->Screenshot(fmt::format("hud/{}_{}x{}", player == &wolf ? "touch" : "keys", size.x, size.y));
        }
    }
}

TEST(HudLayoutJourney, ANameMakesWayForTheCountdownToATask) {
    auto [world, room, wolf, hawk] = TwoPlayers({.tasks = "100"});
    SoldierControls hands(world, wolf);
    SoldierControls(world, hawk).PlaceAt(Ground(hawk, hands.Position() + Vec3(0, 0, 6)));
    // Besides the half second, this allows for the longest time a message may take, so that wolf
    // sees hawk at his new place before aiming.
    world.RunFor(500ms + world.network.LongestWay());
    const PlayerNameTag& tag = *wolf.Find<PlayerNameTag>();
    hands.AimAt(SoldierOf(hawk, wolf)->playerObject->Position() + Axis::Up * 2.2f);
    hands.Turn({32, -9});
    world.RunFor(500ms);
    // Shows that the tag can be seen from here. Without this, the last check would also pass for a
    // tag that had not appeared at all.
    EXPECT_GT(tag.canvasGruop->Alpha(), 0.9f);
    hands.Turn({8, 0});
    world.RunFor(500ms);
    wolf.Screenshot("hud/name_at_countdown");
    EXPECT_TRUE(wolf.Sees("Next task in"));
    EXPECT_LT(tag.canvasGruop->Alpha(), 0.1f);
}

/// The part of the screen that shows the soldier from his hips up. The bars cover his legs.
Rect BodyOnScreen(Player& player) {
    constexpr float HalfWidth = 0.25f;  // m
    return player.Inside([&] {
        const auto& soldier = *SoldierOf(player);
        const Camera& camera = *soldier.currentActiveCamera;
        // Sideways as the camera sees it, so the width is the same from any direction. Hips minus
        // side gives the lower left corner and crown plus side the upper right, as the rectangle
        // needs its least corner first.
        const Vec3 side = HalfWidth * camera.GetEntity().Right();
        const Vec3 hips = soldier.playerObject->Position() + Axis::Up;
        const Vec3 crown = soldier.playerBody.headCollider->GetEntity().Position() + 0.2f * Axis::Up;
        return Rect{Vec2(camera.WorldToScreen(hips - side)), Vec2(camera.WorldToScreen(crown + side))};
    });
}

TEST(HudLayoutJourney, NoticesLeaveTheSoldierAndHisSightFree) {
    Playtest world;
    Player& wolf = MatchRoom(world, {.tasks = "100"}).Enter("wolf");
    SoldierControls hands(world, wolf);
    hands.PlaceAt(Kestrum::Morvask2::GameCore::Interactive::vehicleSpawner);
    wolf.WaitToSee("New task", 60s);
    world.RunFor(1s);  // until the notice has slid in
    wolf.Inside([&] {
        hands.Soldier().SendPlayerNotification(Kestrum::LocalizationSystem::GetLocalisedValue("vehicleRequestErr"),
                                               Kestrum::UI::PlayerNotificationType::negative);
        // The warning is made visible by hand, as he stands inside the area. This way all the
        // notices are on the screen at once.
        wolf.Find<PlayerHud>()->leaveOpMain->SetAlpha(1);
    });
    world.RunFor(300ms);
    const auto rectOf = [&](Entity& panel) { return wolf.Inside([&] { return Ui::ElementOf(panel).ScreenRect(); }); };
    for (const glm::ivec2& size :
         {glm::ivec2(1024, 768), glm::ivec2(1280, 720), glm::ivec2(800, 360), glm::ivec2(1680, 720)}) {
        SCOPED_TRACE(size.x);
        wolf.SetScreenSize(size.x, size.y);
        world.RunFor(50ms);
        const Vec2 middle = Vec2(size) / 2.0f;
        // The sight is taken as a square that reaches 3% of the screen's height each way: 21.6
        // pixels at a height of 720.
        const Vec2 aim(0.03f * static_cast<float>(size.y));
        ExpectNothingOverlaps(
            wolf, {{"Soldier", BodyOnScreen(wolf)},
                   {"Sight", {middle - aim, middle + aim}},
                   {"Notice", rectOf(wolf.Find<Kestrum::UI::PlayerNotificationEntry>()->animator->GetEntity())},
                   {"New task", rectOf(wolf.Find<Kestrum::Morvask2::TaskNotificationUI>()->GetEntity())},
                   {"Area warning", rectOf(wolf.Find<PlayerHud>()->leaveOpMain->GetEntity())},
                   {"Unarmed hint", rectOf(*hands.Soldier().GetEntity().FindDescendant("Unarmed hint"))}});
        wolf.Screenshot(fmt::format("hud/notices_{}x{}", size.x, size.y));
    }
}

TEST(HudLayoutJourney, ASoldiersNameOnTheMapLeavesThatOfThePlaceLegible) {
    Playtest world;
    Player& wolf = MatchRoom(world).Enter("wolf", {.touchControls = false});
    SoldierControls hands(world, wolf);
    wolf.Press(Key::M);
    const auto areaOf = [&](const Ref<Ui::Text>& name) {
        return wolf.Inside([&] { return name->GetElement().ScreenRect(); });
    };
    const Ref<HUDNavigationElement> own = hands.Soldier().playerObject->Get<HUDNavigationElement>();
    int places = 0;
    for (const Ref<HUDNavigationElement>& place : wolf.FindAll<HUDNavigationElement>()) {
        if (place->Fullmap && place->Fullmap->placeNameText) {
            // Standing on the place itself brings the two labels as close together as they can
            // get.
            hands.PlaceAt(Ground(wolf, place->GetEntity().Position()));
            EXPECT_TRUE(Ui::IsEmpty(
                Ui::Intersection(areaOf(own->Fullmap->usernameText), areaOf(place->Fullmap->placeNameText))))
                << place->Fullmap->placeNameText->PlainString();
            ++places;
        }
    }
    // Without this the test would pass if no marker had a place name and the loop had compared
    // nothing.
    EXPECT_GE(places, 5);
    wolf.Screenshot("hud/at_a_named_place");
}

/// A panel that may be open while the commander chooses, and the choice that he makes then.
struct OpenPanel {
    const char* button;
    Key key;
    const char* panel;
    // Becomes part of the screenshot's and the test's name, so it may hold only letters, digits
    // and underscores.
    const char* picture;
    // The index of the chosen card: 0 is the first task, 1 the second.
    int card;
};

/// When a match starts, everybody stands at the vehicle park, and the commander has ten seconds to choose a task.
class TaskChoiceLayout : public testing::TestWithParam<std::tuple<OpenPanel, bool>> {};

TEST_P(TaskChoiceLayout, SharesNoPlaceAndNoKeyWithAnyPanel) {
    const auto& [open, byTouch] = GetParam();
    Playtest world;
    MatchRoom room(world, {.tasks = "100"});
    Player& wolf = room.Enter("wolf", {.touchControls = byTouch});
    SoldierControls hands(world, wolf);
    hands.PlaceAt(Kestrum::Morvask2::GameCore::Interactive::vehicleSpawner);
    wolf.WaitToSee("Choose the next task", 40s);
    world.RunFor(1100ms);
    const auto rectOf = [&](const char* name) {
        const Ref<Entity> panel = hands.Soldier().GetEntity().Find("PlayerCanvases")->FindDescendant(name);
        return wolf.Inside([&] { return Ui::ElementOf(*panel).ScreenRect(); });
    };
    EXPECT_EQ(wolf.Sees("Crouch"), !byTouch) << "the list of keys";
    Operate(wolf, open.button, open.key);
    for (const glm::ivec2& size : {glm::ivec2(1024, 768), glm::ivec2(1680, 720), glm::ivec2(1280, 720)}) {
        wolf.SetScreenSize(size.x, size.y);
        world.RunFor(250ms);
        EXPECT_TRUE(Ui::IsEmpty(Ui::Intersection(rectOf("Task choice"), rectOf(open.panel))));
        EXPECT_TRUE(wolf.CanTap("First task") && wolf.CanTap("Second task"));
        EXPECT_FALSE(wolf.Sees("Crouch")) << "it gives way to the panel";
        wolf.Screenshot(fmt::format("hud/choice_{}_{}_{}", open.picture, byTouch ? "touch" : "keys", size.x));
    }
    // Read before the choice, since the panel goes away with it.
    const std::string chosen =
        wolf.Find<Kestrum::Morvask2::TaskSelectionPanelUI>()->cards.at(open.card).name->GetText();
    Operate(wolf, open.card == 0 ? "First task" : "Second task", open.card == 0 ? Key::F1 : Key::F2);
    world.RunFor(500ms);
    EXPECT_FALSE(wolf.Sees("Choose the next task"));
    wolf.WaitToSee(chosen, 5s);
    // The key that chose the task must not have reached the open panel too: that panel is still
    // there, and with the emotes open no emote has started.
    EXPECT_TRUE(wolf.CanTap("Close")) << "one key, one answer";
    EXPECT_EQ(hands.Soldier().currentGenericAnim, -1);
}

std::string ChoiceName(const testing::TestParamInfo<TaskChoiceLayout::ParamType>& info) {
    const auto& [open, byTouch] = info.param;
    return fmt::format("{}_{}", open.picture, byTouch ? "Touch" : "Keys");
}

// Three panels by two devices make six cases, and the cards differ so that both choices are made.
INSTANTIATE_TEST_SUITE_P(
    HudLayoutJourney, TaskChoiceLayout,
    testing::Combine(testing::Values(OpenPanel{"Call a vehicle", Key::F, "Vehicle shelf", "vehicles", 1},
                                     OpenPanel{"My vehicle", Key::B, "Vehicle card", "my_vehicle", 0},
                                     OpenPanel{"Emotes", Key::G, "Emote card", "emotes", 1}),
                     testing::Bool()),
    ChoiceName);

TEST(HudLayoutJourney, AFrenchKeyboardHasTheMapUnderAComma) {
    Playtest world;
    Player& wolf = world.PlayerInMenu("wolf", {.touchControls = false});
    KeyLabels& labels = wolf.GetApp().Shared<KeyLabels>();
    // Only the labels change, not the keys. They are set in the menu, before the match builds its
    // HUD. S and D keep theirs, so the hint for W, A, S and D reads "Z Q S D".
    labels[Key::W] = "Z";
    labels[Key::A] = "Q";
    labels[Key::M] = ",";
    MatchRoom(world).EnterTogether({&wolf});
    wolf.WaitToSee("Z Q S D", 1s);
    EXPECT_EQ(wolf.Find<PlayerHudNavigationCanvas>()
                  ->Minimap.Panel->FindDescendant("Key")
                  ->GetInChildren<Ui::Text>()
                  ->GetText(),
              ",");
    wolf.Screenshot("hud/french_keys");
}

class DeathmatchHud : public testing::TestWithParam<bool> {};

TEST_P(DeathmatchHud, HasNoClockAndTagsEveryoneInPlayAtAnyDistance) {
    Playtest world;
    MatchRoom room(world, {.map = DeathmatchMap});
    Player& wolf = room.Enter("wolf", {.touchControls = GetParam()});
    Player& hawk = room.Enter("hawk", {.touchControls = !GetParam()});
    Deploy(wolf);
    SoldierControls hands(world, wolf);
    // Hawk's soldier in wolf's game. It is there before hawk deploys, so the first checks must
    // find it hidden although wolf looks straight at it.
    const Ref<Entity> foe = SoldierOf(hawk, wolf)->playerObject;
    world.RunFor(1s);
    const Ref<PlayerNameTag> tag = wolf.Find<PlayerNameTag>();
    hands.AimAt(foe->Position());
    EXPECT_EQ(tag->canvasGruop->Alpha(), 0) << "a soldier who waits below the map is not shown";
    EXPECT_FALSE(Shows(foe->Get<HUDNavigationElement>()->Minimap));

    Deploy(hawk);
    world.RunFor(1s);
    // Puts hawk 30 m from wolf towards the middle of the map. On the other map a name is already
    // hidden at 25 m, so a visible tag here shows that distance does not matter.
    SoldierControls(world, hawk).PlaceAt(Ground(hawk, hands.Position() - Normalized(Flat(hands.Position())) * 30.0f));
    world.RunFor(1s);
    hands.AimAt(foe->Position() + Axis::Up * 6.0f);  // names hide near the crosshair
    world.RunFor(500ms);
    EXPECT_GT(tag->canvasGruop->Alpha(), 0.9f);
    EXPECT_GT(tag->plate->GetColor().r, 2 * tag->plate->GetColor().b) << "a foe's name is on red";
    EXPECT_FALSE(wolf.Find<PlayerGeneralCanvas>()->ui.timeOfDayPanel->IsActive());
    const Ref<HUDNavigationElement> markers = foe->Get<HUDNavigationElement>();
    // The markers must agree with the tag: more red than blue on the minimap and on the full map.
    for (const Color color : {markers->Minimap->Icon->GetColor(), markers->Fullmap->usernameText->GetColor()}) {
        EXPECT_GT(color.r, color.b) << "a foe is not shown in the colour of friends";
    }
    wolf.Screenshot(GetParam() ? "hud/deathmatch" : "hud/deathmatch_keys");
}

INSTANTIATE_TEST_SUITE_P(HudLayoutJourney, DeathmatchHud, testing::Bool(),
                         [](const auto& info) { return info.param ? "Touch" : "Keys"; });

}  // namespace
}  // namespace Testing
