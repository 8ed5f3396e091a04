/*
 * Measures how the soldier and the enemy move when their animators are driven by parameters,
 * triggers and state names. The fixtures share a simulated world, and the tests advance it frame
 * by frame, reading joints, root motion and counted clip events in between. `Watch` yields the
 * figures for walking and turning, `Heights` tells whether a body lies or sinks, and
 * `ExpectWeaponHeldOnTarget` checks aim and grip. Parameters stay set until a test changes them,
 * so the order of steps within a test matters.
 */
#include <fmt/core.h>
#include <gtest/gtest.h>

#include "actors.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/app.h"
#include "rules/catalogue.h"
#include "support/basics/test_app.h"

namespace Content {
namespace {

using namespace Engine;
using Testing::Actor;

/// How far both soles together may scrape over the ground in two seconds, in metres: about 2 cm a step.
constexpr float TolerableSlide = 0.1f;

class MotionTest : public testing::Test {
protected:
    struct March {
        Vec3 travelled;
        float slid = 0;     ///< m that the soles scraped over the ground
        float contact = 0;  ///< mean number of feet on the ground
        float deepest = 0;  ///< m below the ground
    };

    /// Lets the blend settle, then watches the heel and the ball of each foot for two seconds.
    March Watch(Actor& actor) {
        constexpr float Touching = 0.005f;  // m
        const auto soles = [&](BodySide side) {
            // The heel is a point fixed to the foot bone, and the ball lies 2 cm below the toe
            // joint.
            return std::array{actor.figure[OnSide(side, Bone::LeftFoot)].TransformPoint({0, -0.09f, -0.06f}),
                              actor.figure[OnSide(side, Bone::LeftToe)].Position() - Vec3(0, 0.02f, 0)};
        };
        world.RunFor(0.8);
        // Starts as the negated start position. Adding the end position after the loop leaves the
        // distance between the two.
        March march{.travelled = -actor.GetEntity().Position()};
        // These are two seconds only at 60 frames a second, so a test that changes `frameTime`
        // cannot use these figures as they are.
        const int frames = 120;
        for (int frame = 0; frame < frames; ++frame) {
            const std::array before{soles(BodySide::Left), soles(BodySide::Right)};
            world.Frame();
            const std::array after{soles(BodySide::Left), soles(BodySide::Right)};
            for (int foot = 0; foot < 2; ++foot) {
                float slid = Infinity;
                for (int point = 0; point < 2; ++point) {
                    march.deepest = std::max(march.deepest, -after[foot][point].y);
                    // A point has to be within 5 mm of the ground both before and after the frame.
                    // Otherwise the swing just before a landing or after a lift would count as
                    // sliding.
                    if (std::max(before[foot][point].y, after[foot][point].y) < Touching) {
                        // The point that moved less decides, because a foot may roll: if the heel
                        // rests while the ball moves 4 mm, nothing has slid. If only one point
                        // touches, that one counts.
                        slid = std::min(slid, glm::length(Flat(after[foot][point] - before[foot][point])));
                    }
                }
                // `slid` is still infinite if neither point touched, and then the foot adds
                // neither slide nor contact.
                march.slid += slid < Infinity ? slid : 0;
                // Each foot adds 1/120 for a frame on the ground, so standing on both feet gives
                // 2, and a walk with exactly one foot down at a time gives 1.
                march.contact += slid < Infinity ? 1.0f / static_cast<float>(frames) : 0;
            }
        }
        march.travelled += actor.GetEntity().Position();
        return march;
    }

    /// The heights of the lowest and of the highest joint above the ground, in metres.
    static Vec2 Heights(const Figure& figure) {
        // The range starts inside out, so that the first bone sets both ends.
        Vec2 range(Infinity, -Infinity);
        for (const Ref<Entity>& bone : figure.SkinnedBones()) {
            range = {std::min(range.x, bone->Position().y), std::max(range.y, bone->Position().y)};
        }
        return range;
    }

    // Checks three things: the weapon points at the target within one degree, the left palm lies
    // within 1 cm of the handguard, and the rear end is near the right upper arm. `weapon` may
    // also be the holder, if the weapon sits in it without an offset.
    static void ExpectWeaponHeldOnTarget(const Actor& actor, const Entity& weapon) {
        const Vec3 bore = weapon.TransformPoint({0, 0.08f, 0});
        EXPECT_LT(Angle(weapon.Forward(), actor.aimTarget->Position() - bore), 1);
        const Vec3 leftPalm = actor.figure[Bone::LeftHand].TransformPoint(LeftHandGrip().position);
        EXPECT_LT(glm::distance(leftPalm, actor.handguard->Position()), 0.01f);
        EXPECT_LT(glm::distance(weapon.TransformPoint({0, 0.06f, -0.27f}), actor.figure[Bone::RightArm].Position()),
                  0.16f);
    }

    // As a member of the base class, the world exists before the derived fixtures create their
    // actors and outlives these members.
    Testing::TestApp world;
};

class SoldierMotion : public MotionTest {
protected:
    Testing::SoldierActor& soldier = CreateEntity("Soldier").Add<Testing::SoldierActor>();
    // Must be declared after `soldier`, whose rigging provides the animator.
    Animator& animator = *soldier.animator;
};

class EnemyMotion : public MotionTest {
protected:
    Testing::EnemyActor& enemy = CreateEntity("Enemy").Add<Testing::EnemyActor>();
    Animator& animator = *enemy.animator;
};

TEST_F(SoldierMotion, GoesWhereTheStickPointsWithoutSliding) {
    float worst = 0;
    for (const char* stance : {"", "IsCrouching", "IsRun"}) {
        animator.SetBool("IsCrouching", std::string_view(stance) == "IsCrouching");
        animator.SetBool("IsRun", std::string_view(stance) == "IsRun");
        for (const float deflection : {0.2f, 0.5f, 0.75f, 1.0f}) {
            // Eighteen headings, 20 degrees apart, cover the full circle.
            for (int heading = -160; heading <= 180; heading += 20) {
                const Vec3 stick = Euler(Vec3(0, heading, 0)) * Axis::Forward * deflection;
                // Running is tested only forwards. At full deflection, headings up to 60 degrees
                // to either side remain, at 0.5 only those up to 40, and at 0.2 none.
                if (animator.GetBool("IsRun") && stick.z <= 0.3f) {
                    continue;
                }
                SCOPED_TRACE(fmt::format("{} {} towards {}", stance, deflection, heading));
                // Every other heading is walked with the weapon drawn, which covers both cases
                // without doubling the number of runs.
                soldier.Arm(heading % 40 == 0);
                soldier.Move(stick.x, stick.z);
                const March march = Watch(soldier);
                EXPECT_LT(Angle(march.travelled, stick), 3);
                // Without this, a figure that floats above the ground would pass, because feet
                // that touch nothing do not slide.
                EXPECT_GT(march.contact, 0.35f);
                EXPECT_LT(march.deepest, 0.01f);
                worst = std::max(worst, march.slid);
                EXPECT_LT(march.slid, TolerableSlide);
            }
        }
    }
    // Recorded even when all is well, so that the margin left below `TolerableSlide` can be seen.
    RecordProperty("worst_slide_metres", fmt::format("{:.4f}", worst));
}

TEST_F(SoldierMotion, StepsRoundWhenTheCameraTurnsIt) {
    soldier.Arm(true);
    Entity& body = soldier.GetEntity();
    for (const float degreesASecond : {40.0f, -110.0f, 250.0f}) {
        // Removes the turn of the previous round, which would otherwise add to this one: 40 - 110
        // would give -70 degrees a second. The listener also refers to the loop's variable, so it
        // must not run beyond its round. The actor's own listener has another key and stays.
        animator.moved.RemoveAll(&body);
        animator.moved.Add(&body, [&] { body.SetRotation(body.Rotation() * Euler(0, degreesASecond / 60, 0)); });
        const March march = Watch(soldier);
        EXPECT_LT(march.slid, 1.5f * TolerableSlide) << degreesASecond;  // Steps on the spot are quicker.
        // Turning on the spot must bring no root motion at all, hence the exact comparison.
        EXPECT_EQ(march.travelled, Vec3(0));
    }
}

TEST_F(SoldierMotion, AnswersAtOnceAndCoversTheSameGroundAtAnyFrameRate) {
    world.Frame();
    soldier.Move(0, 1);
    world.RunFor(0.15);
    // The figure must be close to full speed within 0.15 s, and almost at rest equally soon after
    // the stick is released.
    EXPECT_GT(animator.Velocity().z, 2.6f);
    soldier.Move(0, 0);
    world.RunFor(0.15);
    EXPECT_LT(animator.Velocity().z, 0.3f);

    for (const int rate : {30, 144}) {
        // Lets the figure come to rest, so that both rates start from standing.
        world.RunFor(1);
        soldier.GetEntity().SetPosition({});
        soldier.footsteps = 0;
        world.frameTime = 1.0 / rate;
        soldier.Move(0, 1);
        // Ten seconds at either rate: 300 frames of 1/30 s or 1440 of 1/144 s. The distance of
        // 29.8 m and the 28 steps must therefore be the same.
        world.Frames(10 * rate);
        soldier.Move(0, 0);
        EXPECT_NEAR(soldier.GetEntity().Position().z, 29.8f, 0.2f);
        EXPECT_NEAR(soldier.footsteps, 28, 1);
    }
}

TEST_F(SoldierMotion, HoldsTheWeaponOnTargetWithBothHandsInEveryStance) {
    soldier.Arm(true);
    for (const bool crouched : {false, true}) {
        for (const Vec2& stick : {Vec2(0), Vec2(0, 1), Vec2(-1, 0), Vec2(0.7f, -0.7f)}) {
            for (const float pitch : {-75, -30, 0, 40, 75}) {
                SCOPED_TRACE(fmt::format("crouched {}, stick {} {}, pitch {}", crouched, stick.x, stick.y, pitch));
                animator.SetBool("IsCrouching", crouched);
                soldier.Move(stick.x, stick.y);
                // Puts the target 20 m away from a point near the shoulder, so that the pitch
                // alone decides how steeply the soldier aims.
                soldier.aimTarget->SetLocalPosition(Vec3(0.4f, 1.6f, 0) + Euler(pitch, 0, 0) * Axis::Forward * 20.0f);
                // This is less than the 0.8 s that `Watch` grants the blend, so the hold has to be
                // right soon after a change of stance.
                world.RunFor(0.37);
                ExpectWeaponHeldOnTarget(soldier, *soldier.rig.handHolder);
            }
        }
    }
}

TEST_F(SoldierMotion, ReachesEveryGripOfEveryWeapon) {
    for (const auto& item : Kestrum::Morvask2::Item::ItemManagement::Get().weaponItems) {
        soldier.Equip(item.id);
        // Needed for each weapon, as `Equip` leaves it on the back.
        soldier.Arm(true);
        for (const auto& grip : item.gripSettings) {
            SCOPED_TRACE(fmt::format("weapon {}, grip {}", item.id, grip.id));
            // The handguard is the target of the left hand's solver, so moving it asks the hand to
            // reach for this grip.
            soldier.handguard->SetLocalPose(grip.position, Euler(grip.rotation));
            world.RunFor(0.3);
            ExpectWeaponHeldOnTarget(soldier, *soldier.weapon);
        }
    }
}

TEST_F(SoldierMotion, ShotsFindTheZonesWhereTheClipsPutThem) {
    constexpr int ZoneLayer = 8;
    AddHitZones(soldier.figure, ZoneNames::Soldier, ZoneLayer);
    const auto zoneAt = [](Vec3 point) {
        // The ray starts 10 m behind the point and names the first zone on its way, which may lie
        // before the point itself.
        const auto hit = Physics::Raycast({point - Axis::Forward * 10.0f, Axis::Forward});
        return hit ? hit->GetEntity().Name() : "nothing";
    };
    world.Frame();
    EXPECT_EQ(zoneAt({0, 1.7f, 0}), "Neck1");
    EXPECT_EQ(zoneAt({0, 1.3f, 0}), "Spine");
    EXPECT_EQ(zoneAt({0, 0.95f, 0}), "Hips");
    EXPECT_EQ(zoneAt({-0.13f, 0.3f, 0}), "LeftLeg");

    animator.SetBool("IsCrouching", true);
    world.RunFor(1);
    // A standing soldier has his body at this height, so a hit here would mean that the zones did
    // not follow the crouch.
    EXPECT_EQ(zoneAt({0, 1.4f, 0}), "nothing");
    EXPECT_EQ(zoneAt(soldier.figure[Bone::Head].Position() + Vec3(0, 0.12f, 0)), "Neck1");
}

TEST_F(SoldierMotion, DrawsReloadsDiesAndReturnsByTheNamesThatTheGameUses) {
    world.Frame();
    soldier.Arm(true);
    world.Frame();
    // The transition must have started in the very first frame after `Arm`.
    EXPECT_TRUE(animator.InTransition(0, "Walking_Locomotion -> Rifle_Walking_Locomotion"));
    world.RunFor(0.3);
    EXPECT_FALSE(animator.InTransition(0)) << "it must end before the weapon may be swapped again";

    animator.SetTrigger("Reload");
    ASSERT_TRUE(world.RunUntil([&] { return soldier.reloadsEnded == 1; }, 3));
    // Each type of weapon has a reload of its own: AssaultRifle, SMG, LMG, SniperRifle.
    for (const int type : {1, 2, 3, 4}) {
        animator.SetInt("WeaponType", type);
        animator.SetTrigger("Reload");
        world.RunFor(3.5);
        // One reload came before the loop, so type 1 brings the count to 2 and type 4 to 5. A clip
        // that sent its event twice, or not at all, would show here.
        EXPECT_EQ(soldier.reloadSounds, 1 + type);
        EXPECT_EQ(soldier.reloadsEnded, 1 + type);
    }

    animator.SetTrigger("Reload");
    world.RunFor(1);
    // Cuts the reload off after one second. Its end must not be reported any more, which is why
    // the count is still 5 below.
    animator.Play("Reload Layer.NO_MOTION");
    soldier.Arm(false);
    animator.Play("Die");
    for (int frame = 0; frame < 120; ++frame) {
        world.Frame();
        ASSERT_GT(Heights(soldier.figure).x, -0.03f) << frame;
    }
    EXPECT_EQ(soldier.reloadsEnded, 5);
    // The highest joint is this low only if the body lies flat.
    EXPECT_LT(Heights(soldier.figure).y, 0.35f);
    EXPECT_EQ(soldier.GetEntity().Position(), Vec3(0));

    soldier.Arm(true);
    // The state "Weapon Type" leads out of death, and with the weapon drawn it must arrive at the
    // rifle's locomotion within one frame.
    animator.Play("Weapon Type");
    world.Frame();
    EXPECT_EQ(animator.CurrentState(), "Rifle_Walking_Locomotion");
    soldier.Arm(false);
    world.Frame();
    EXPECT_TRUE(animator.InTransition(0, "Rifle_Walking_Locomotion -> Walking_Locomotion"));
}

TEST_F(SoldierMotion, EmotesStayAboveTheGround) {
    for (const char* emote :
         {"Salute", "Comfy", "Ready", "Pushup", "Crunches", "JumpingJack", "ChairSit_0", "lowSit_0", "lowSit_1"}) {
        animator.CrossFadeSeconds(emote, 0.1f);
        for (int moment = 0; moment < 10; ++moment) {
            world.RunFor(0.2);
            // Allows the lowest joint between 2 cm below and 10 cm above the ground, ten times
            // over two seconds of each emote.
            EXPECT_NEAR(Heights(soldier.figure).x, 0.04f, 0.06f) << emote;
        }
    }
}

TEST_F(SoldierMotion, StandsAndLiesOnASlopeNearTheCameraButJumpsClearOfIt) {
    Entity& camera = CreateEntity("Camera").SetPosition({0, 2, -3});
    camera.Add<Camera>();
    Entity& slope = CreateEntity("Slope").SetRotation(Euler(-16, 0, 18));
    slope.Add<Collider>(ColliderShape::Box({20, 1, 20}, {0, -0.5f, 0}));
    // The top of the box is the plane y = 0 of the slope's own space, so the local y of a joint is
    // its height above the surface.
    const auto clearance = [&](Bone bone) { return slope.InverseTransformPoint(soldier.figure[bone].Position()).y; };
    const float ankleHeight = BindPosition(Bone::LeftFoot).y;
    soldier.Arm(true);
    world.RunFor(1);
    for (const Bone foot : {Bone::LeftFoot, Bone::RightFoot}) {
        EXPECT_NEAR(clearance(foot), ankleHeight, 0.015f);
        EXPECT_LT(Angle(soldier.figure[foot].Up(), slope.Up()), 2);
    }
    ExpectWeaponHeldOnTarget(soldier, *soldier.weapon);

    const auto expectLevelFeet = [&](const char* why) {
        world.RunFor(0.5);
        for (const Bone foot : {Bone::LeftFoot, Bone::RightFoot}) {
            EXPECT_NEAR(soldier.figure[foot].Position().y - soldier.GetEntity().Position().y, ankleHeight, 0.01f)
                << why;
        }
    };
    // At this height the feet must not reach down for the slope.
    soldier.GetEntity().SetPosition({0, 0.4f, 0});
    expectLevelFeet("in the air");
    // Back on the ground, so that only the distance of the camera can be the reason for level
    // feet.
    soldier.GetEntity().SetPosition({});
    camera.SetPosition({0, 2, -40});
    expectLevelFeet("far away");

    camera.SetPosition({0, 2, -3});
    soldier.Arm(false);
    animator.Play("Die");
    world.RunFor(2.5);
    for (const Bone bone : {Bone::Head, Bone::Hips, Bone::LeftFoot, Bone::RightHand}) {
        // Head, hips, foot and hand must lie between 2 and 20 cm above the tilted surface, so the
        // dead body has to follow the slope as well.
        EXPECT_NEAR(clearance(bone), 0.11f, 0.09f) << Index(bone);
    }
}

TEST_F(EnemyMotion, GoesAtTheSpeedAskedForAndTurnsWithoutSliding) {
    float worst = 0;
    for (const float speed : {0.0f, 0.8f, 2.0f, 4.0f, 5.0f, 15.0f}) {
        for (const float turn : {0.0f, 1.0f, -4.0f}) {
            SCOPED_TRACE(fmt::format("speed {}, turn {}", speed, turn));
            animator.SetFloat("Speed", speed);
            animator.SetFloat("AngularSpeed", turn);
            const March march = Watch(enemy);
            const float going = glm::length(animator.Velocity());
            // The speed tops out at about 5.2 m/s: asked for 5 it goes at 5, asked for 15 still at
            // 5.2.
            EXPECT_NEAR(going, std::min(speed, 5.2f), 0.15f);
            // The yaw of one frame times 60 is the turn in radians a second. A request of 1 should
            // give 0.7, and -4 should give -2.8. With a request of 0 the tolerance is 0 too, so
            // the figure must not turn at all.
            EXPECT_NEAR(Radians(animator.DeltaYaw()) * 60, 0.7f * turn, 0.15f * std::abs(turn));
            EXPECT_LT(march.slid, TolerableSlide);
            worst = std::max(worst, march.slid);
        }
    }
    RecordProperty("worst_slide_metres", fmt::format("{:.4f}", worst));

    // Speed 15 and turn -4 are still set from the last round, and strafing has to keep a straight
    // line to the left despite them.
    animator.SetBool("Strafe", true);
    animator.SetFloat("H", -1);
    const March strafe = Watch(enemy);
    EXPECT_LT(Angle(strafe.travelled, -enemy.GetEntity().Right()), 1);
    EXPECT_LT(strafe.slid, TolerableSlide);
}

TEST_F(EnemyMotion, TurnsToFaceATargetWithoutSwingingFarPastIt) {
    // Like the game, asks for the speed that would end the turn in 0.2 s, and smooths it over the same time.
    constexpr float Response = 0.2f;
    for (const float bearing : {20.0f, -90.0f, 175.0f}) {
        // Each bearing is relative to where the previous round left the enemy facing.
        const Vec3 wanted = Euler(0, bearing, 0) * enemy.GetEntity().Forward();
        float overshoot = 0;
        for (int frame = 0; frame < 120; ++frame) {
            const float left = SignedAngle(enemy.GetEntity().Forward(), wanted, Axis::Up);
            // What is left changes its sign once the enemy has turned past the target. For bearing
            // 20, a rest of -2 is an overshoot of 2, and the limit below is 2.4.
            overshoot = std::max(overshoot, bearing > 0 ? -left : left);
            animator.SetFloat("AngularSpeed", Radians(left) / Response, Response, 1.0f / 60);
            world.Frame();
        }
        EXPECT_LT(Angle(enemy.GetEntity().Forward(), wanted), 5) << bearing;
        EXPECT_LT(overshoot, 0.12f * std::abs(bearing)) << bearing;
    }
}

TEST_F(EnemyMotion, PassesThroughTheWeaponTransitionsThatItsDriverReads) {
    const auto reaches = [&](const char* transition) {
        return world.RunUntil([&] { return animator.InTransition(1, transition); }, 1.5);
    };
    animator.SetTrigger("ChangeWeapon");
    EXPECT_TRUE(reaches("AnyState -> rifle_idle"));
    animator.SetBool("Aim", true);
    EXPECT_TRUE(reaches("rifle_idle -> rifle_aim"));

    // Nothing in `EnemyActor` raises this weight, so the test does it before it expects the weapon
    // on target.
    enemy.rig.aim->weight = 1;
    enemy.aimTarget->SetLocalPosition({-3, 4, 15});
    for (const bool crouched : {false, true}) {
        animator.SetBool("Crouch", crouched);
        world.RunFor(1);
        ExpectWeaponHeldOnTarget(enemy, *enemy.rig.handHolder);
    }

    animator.SetInt("Weapon", 3);
    animator.SetTrigger("ChangeWeapon");
    animator.SetBool("RpgAim", true);
    EXPECT_TRUE(reaches("Rpg_Equip -> Rpg_idle"));
    EXPECT_TRUE(reaches("Rpg_idle -> Rpg_aim"));
    world.RunFor(1);
    EXPECT_EQ(animator.CurrentState(1), "Rpg_aim");
    // Measures the holder and not the left hand, because only the animator has changed to weapon
    // 3: the model is still the rifle.
    EXPECT_LT(Angle(enemy.rig.handHolder->Forward(), enemy.aimTarget->Position() - enemy.rig.handHolder->Position()),
              1);
    animator.SetBool("RpgAim", false);
    EXPECT_TRUE(reaches("Rpg_aim -> Rpg_idle"));
}

TEST_F(EnemyMotion, AReloadEndsThroughHitsAndAChangeOfWeapon) {
    animator.SetTrigger("Reload");
    // Twelve hits, 0.3 s apart, take 3.6 s, and the weapon changes at the third, 0.9 s after the
    // reload was asked for.
    for (int hit = 0; hit < 12; ++hit) {
        world.RunFor(0.3);
        animator.SetTrigger("Hit");
        if (hit == 2) {
            animator.SetInt("Weapon", 3);
            animator.SetTrigger("ChangeWeapon");
        }
    }
    // Exactly one end: the interruptions may neither swallow the event nor repeat it.
    EXPECT_EQ(enemy.reloadsEnded, 1);
    EXPECT_EQ(animator.CurrentState(1), "Rpg_idle");
}

TEST_F(EnemyMotion, TheBodyFallsFromWhereAndHowTheEnemyStood) {
    enemy.GetEntity().SetPose({4, 0, 4}, Euler(0, 90, 0));
    animator.SetBool("Crouch", true);
    world.RunFor(1);
    Vec3 head = enemy.figure[Bone::Head].Position();
    // A copy, because `Die` destroys the actor, while the bones live on under the dead body.
    const Figure figure = enemy.figure;

    enemy.Die();
    for (int frame = 0; frame < 120; ++frame) {
        world.Frame();
        // `std::exchange` stores the new position of the head and returns that of the frame
        // before. The first pass compares with the living pose, so a jump at the moment of death
        // would fail here. At 60 frames a second, 0.13 m is 7.8 m/s.
        ASSERT_LT(glm::distance(std::exchange(head, figure[Bone::Head].Position()), figure[Bone::Head].Position()),
                  0.13f)
            << frame;
        ASSERT_GT(Heights(figure).x, -0.03f) << frame;
    }
    EXPECT_LT(Heights(figure).y, 0.4f);
    // The enemy stood at x = 4 and faced +x, so a fall on its back takes the head more than a
    // metre towards smaller x.
    EXPECT_LT(head.x, 3) << "it falls on its back";
}

}  // namespace
}  // namespace Content
