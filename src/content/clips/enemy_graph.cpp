/*
 * Builds the animator graphs of a living enemy and of a dead body, each under its own key in the
 * cache. The enemy's graph has three layers: the legs blend strides by speed and turn, the weapon
 * layer poses the upper body through a state machine, and the hit layer adds a flinch on top. Each
 * layer function registers the parameters that it alone needs. "Speed" and "Aim" are used by two
 * layers, so EnemyGraph registers them first and passes them in.
 */
#include "content/clips/actions.h"
#include "content/clips/graphs.h"
#include "content/clips/locomotion.h"
#include "content/clips/rigs.h"
#include "engine/core/cache.h"

namespace Content {

using namespace Engine;

namespace {

// The speeds of the clips in m/s. An enemy that is asked to go faster uses the fastest clip.
constexpr float CreepSpeed = 0.3f;  ///< the slowest speed at which the feet are lifted fully
constexpr float WalkSpeed = 1.5f;
constexpr float JogSpeed = 3;
constexpr float SprintSpeed = 5.2f;
constexpr float StrafeSpeed = 2.6f;
constexpr float CrouchSpeed = 1.4f;

/// The body turns at FastestTurn (rad/s) when FullTurnRequest is requested. If it turned as fast as requested, it would
/// turn too far, because the requests come late.
constexpr float FastestTurn = 4.2f;
constexpr float FullTurnRequest = 6;

constexpr float CrouchLag = 0.12f;   ///< s
constexpr float BraceLag = 0.1f;     ///< s
constexpr float ReloadDone = 0.92f;  ///< phase
constexpr int LauncherWeapon = 3;

// `speed` is the index of an input and `aim` that of a parameter, and both are plain ints, so the
// compiler does not notice a mix-up. Blends take inputs, while conditions take parameters; `aim`
// gets its own lagging input below.
AnimatorLayer LegsLayer(AnimatorGraph& graph, int speed, int aim) {
    const int turn = graph.AddInput(graph.AddParameter("AngularSpeed", ParameterKind::Float));
    const int sideways = graph.AddInput(graph.AddParameter("H", ParameterKind::Float));
    const int forward = graph.AddInput(graph.AddParameter("V", ParameterKind::Float));
    const int crouch = graph.AddInput(graph.AddParameter("Crouch", ParameterKind::Bool), CrouchLag);
    const int strafes = graph.AddParameter("Strafe", ParameterKind::Bool);

    const Motion standing = Motion::Blend1D(graph.AddInput(aim, BraceLag),
                                            {{0, StandingClip(Carry::LowReady)}, {1, StandingClip(Carry::Shouldered)}});
    const Motion kneeling = KneelingClip(Carry::LowReady);
    const auto turning = [&](Pace pace, float paceSpeed, const Motion& straight) {
        // Requests and clips keep the same ratio, 4.2 / 6 = 0.7, at each stop: a request of 2
        // rad/s plays a clip that turns at 1.4 rad/s.
        const auto curve = [&](float rate) { return StrideClip({pace, Carry::LowReady, paceSpeed, 0, rate}); };
        return Motion::Stop{paceSpeed, Motion::Blend1D(turn, {{-FullTurnRequest, curve(-FastestTurn)},
                                                              {-FullTurnRequest / 3, curve(-FastestTurn / 3)},
                                                              {0, straight},
                                                              {FullTurnRequest / 3, curve(FastestTurn / 3)},
                                                              {FullTurnRequest, curve(FastestTurn)}})};
    };
    const auto moving = [&](Pace pace, float paceSpeed) {
        return turning(pace, paceSpeed, StrideClip({pace, Carry::LowReady, paceSpeed}));
    };
    // The eight directions lie on a ring of radius 1 around the pose at rest. "Speed" plays no
    // part here. The clips differ in speed by direction: with 2.6 m/s forward, EveryDirection
    // makes 2.18 m/s sideways and 1.87 m/s backward.
    const auto strafing = [&](const Motion& atRest, Pace pace, float paceSpeed) {
        return Motion::Blend2D(sideways, forward, atRest, {{1, EveryDirection({pace, Carry::LowReady, paceSpeed})}});
    };
    const auto byStance = [&](Motion upright, Motion crouched) {
        return Motion::Blend1D(crouch, {{0, std::move(upright)}, {1, std::move(crouched)}});
    };

    // The stop at speed 0 has the standing clip as its straight motion, because a stride of no
    // speed would step on the spot. Between stops the neighbours mix: 0.9 m/s is halfway between
    // creeping and walking.
    const Motion upright = Motion::Blend1D(
        speed, {turning(Pace::Walk, 0, standing), moving(Pace::Walk, CreepSpeed), moving(Pace::Walk, WalkSpeed),
                moving(Pace::Jog, JogSpeed), moving(Pace::Sprint, SprintSpeed)});
    const Motion crouched = Motion::Blend1D(
        speed, {turning(Pace::Sneak, 0, kneeling), moving(Pace::Sneak, CreepSpeed), moving(Pace::Sneak, CrouchSpeed)});
    return {
        .name = "Base Layer",
        .states = {{"Locomotion", byStance(upright, crouched)},
                   {"Strafe", byStance(strafing(standing, Pace::Jog, StrafeSpeed),
                                       strafing(kneeling, Pace::Sneak, CrouchSpeed))}},
        .transitions = {
            {.from = "Locomotion", .to = "Strafe", .when = {{strafes}}, .keepsStep = true},
            {.from = "Strafe", .to = "Locomotion", .when = {{strafes, Condition::Test::Differs}}, .keepsStep = true},
        }};
}

AnimatorLayer WeaponLayer(AnimatorGraph& graph, int speed, int aim) {
    const int launcherAim = graph.AddParameter("RpgAim", ParameterKind::Bool);
    // Every value but 3 counts as a rifle, including this default.
    const int weapon = graph.AddParameter("Weapon", ParameterKind::Int, 2);
    const Condition changed{graph.AddParameter("ChangeWeapon", ParameterKind::Trigger)};
    const Condition reloads{graph.AddParameter("Reload", ParameterKind::Trigger)};
    const Condition holdsLauncher{weapon, Condition::Test::Equals, LauncherWeapon};
    const Condition holdsRifle{weapon, Condition::Test::Differs, LauncherWeapon};

    Clip reload = ReloadClip(Carry::LowReady, Kestrum::Morvask2::Item::WeaponType::AssaultRifle);
    reload.events = {{ReloadDone, "EndReloadWeapon"}};
    // The reload state is left just after the event at phase 0.92. If it could be left earlier,
    // "EndReloadWeapon" might not be sent.
    const float afterReload = ReloadDone + 0.01f;
    const auto lowReady = [](float breath, float shift) { return Standing(Carry::LowReady, breath, shift); };
    // Up to 3 m/s the weapon stays low, and at 5.2 m/s it is up at the port. These are the speeds
    // of the jog and sprint clips, so the arms change over together with the legs.
    const Motion carrying = Motion::Blend1D(
        speed, {{JogSpeed, WatchfulClip(lowReady)}, {SprintSpeed, Clip::Still(Standing(Carry::Port).Done())}});

    AnimatorLayer layer{.name = "Weapon Layer", .mask = UpperBodyMask()};
    layer.states = {
        {.name = "rifle_idle", .motion = carrying},
        {.name = "rifle_aim", .motion = Clip::Still(Standing(Carry::Shouldered).Done())},
        {.name = "Rpg_Equip", .motion = LauncherEquipClip()},
        {.name = "Rpg_idle", .motion = LauncherRestClip()},
        {.name = "Rpg_aim", .motion = Clip::Still(Standing(Carry::Launcher).Done())},
        {.name = EnemyReloadState, .motion = std::move(reload), .committed = true},
    };
    // A change of weapon restarts its target state, so picking the launcher again plays the equip
    // clip anew. "Aim" moves only the rifle states and "RpgAim" only the launcher's. Of the two
    // ways out of the reload, the one for the launcher has to stay ahead of the other, which has
    // no weapon condition and fits both.
    layer.transitions = {
        {.from = Transition::AnyState, .to = EnemyReloadState, .when = {reloads}},
        {.from = Transition::AnyState, .to = "rifle_idle", .when = {changed, holdsRifle}, .restarts = true},
        {.from = Transition::AnyState,
         .to = "Rpg_Equip",
         .when = {changed, holdsLauncher},
         .seconds = 0.12f,
         .restarts = true},
        {.from = "rifle_idle", .to = "rifle_aim", .when = {{aim}}, .seconds = 0.22f},
        {.from = "rifle_aim", .to = "rifle_idle", .when = {{aim, Condition::Test::Differs}}, .seconds = 0.35f},
        {.from = "Rpg_Equip", .to = "Rpg_idle", .afterPhase = 0.85f},
        {.from = "Rpg_idle", .to = "Rpg_aim", .when = {{launcherAim}}, .seconds = 0.3f},
        {.from = "Rpg_aim", .to = "Rpg_idle", .when = {{launcherAim, Condition::Test::Differs}}, .seconds = 0.3f},
        {.from = EnemyReloadState, .to = "Rpg_idle", .when = {holdsLauncher}, .afterPhase = afterReload},
        {.from = EnemyReloadState, .to = "rifle_idle", .afterPhase = afterReload},
    };
    return layer;
}

// "No hit" has no motion and so adds nothing to the layers below. The way back to it takes no
// time, so the flinch clip has to end without an offset, or the body would jump.
AnimatorLayer HitLayer(AnimatorGraph& graph) {
    const Condition hit{graph.AddParameter("Hit", ParameterKind::Trigger)};
    return {
        .name = "Hit Layer",
        // AimLine is in the mask, because the clip keeps it pointing ahead while the torso jerks. Otherwise the aim
        // solver would undo the jerk.
        .mask = {Index(Bone::Spine), Index(Bone::Chest), Index(Bone::Neck), Index(Bone::Head), Index(Bone::AimLine)},
        .additive = true,
        .states = {{.name = "No hit"}, {.name = "hit", .motion = FlinchClip()}},
        .transitions = {
            {.from = Transition::AnyState, .to = "hit", .when = {hit}, .seconds = 0.05f, .restarts = true},
            {.from = "hit", .to = "No hit", .seconds = 0, .afterPhase = 1},
        }};
}

}  // namespace

std::shared_ptr<const AnimatorGraph> EnemyGraph() {
    return Cached<AnimatorGraph>("enemy", [] {
        AnimatorGraph graph{.skeleton = HumanSkeleton()};
        const int speed = graph.AddInput(graph.AddParameter("Speed", ParameterKind::Float));
        const int aim = graph.AddParameter("Aim", ParameterKind::Bool);
        // A braced list is evaluated from left to right, so the parameters are registered in the
        // order of the layers. The weapon layer has to stay second, because EnemyWeaponLayer is 1.
        graph.layers = {LegsLayer(graph, speed, aim), WeaponLayer(graph, speed, aim), HitLayer(graph)};
        return graph;
    });
}

std::shared_ptr<const AnimatorGraph> DeadBodyGraph() {
    return Cached<AnimatorGraph>("dead body", [] {
        AnimatorGraph graph{.skeleton = HumanSkeleton()};
        // As an input, the Bool reads as 0 or 1, which are the two ends of the blend, so it
        // selects one of the falls.
        const int forward = graph.AddInput(graph.AddParameter("Forward", ParameterKind::Bool));
        const Motion fall = Motion::Blend1D(forward, {{0, FallBackwardClip()}, {1, FallForwardClip()}});
        graph.layers.push_back({.name = "Base Layer", .states = {{.name = "Die", .motion = fall, .settle = 0.35f}}});
        return graph;
    });
}

}  // namespace Content
