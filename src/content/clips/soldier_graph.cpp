/*
 * Builds the animator graphs that move a soldier in a match and in the menu. Each layer function
 * registers the parameters it reads with the graph it is given and keeps the returned indices in
 * its blends and conditions, so a layer belongs to that graph alone. In the match graph the base
 * layer blends the leg work from lagged stick, turn, sprint and crouch inputs, and the reload
 * layer takes over the upper body while a reload runs. Both finished graphs are handed out through
 * a cache and are const to their callers.
 */
#include "content/clips/actions.h"
#include "content/clips/graphs.h"
#include "content/clips/locomotion.h"
#include "engine/core/cache.h"

namespace Content {

using namespace Engine;
using Kestrum::Morvask2::Item::WeaponType;

namespace {

// Forward speeds in m/s.
constexpr float HalfStickSpeed = 1.5f;
constexpr float FullStickSpeed = 3;
constexpr float SprintSpeed = 5.6f;
constexpr float CrouchSpeed = 1.5f;

// Lags in seconds: long enough for the body to seem heavy, too short to be felt as a delay.
constexpr float StickLag = 0.04f;
constexpr float StartLag = 0.06f;
constexpr float TurnLag = 0.1f;
constexpr float SprintLag = 0.11f;
constexpr float CrouchLag = 0.08f;

constexpr float SprintDeflection = 0.3f;  ///< the lowest deflection of the stick at which the soldier may run
constexpr float DrawSeconds = 0.22f;
constexpr float ReloadDone = 0.92f;  ///< phase

constexpr const char* Footstep = "PlayFootstepSound";
constexpr const char* Unarmed = "Walking_Locomotion";
constexpr const char* Armed = "Rifle_Walking_Locomotion";

// Indices returned by `AddInput`, not values. One set serves both the unarmed and the armed
// motion.
struct Controls {
    int sideways;
    int forward;
    int moving;
    int turn;
    int sprint;
    int crouch;
};

/// The soldier turns with the camera. His feet take steps, unless he only corrects his aim.
Motion OnTheSpot(const Controls& controls, Carry carry) {
    constexpr float FineAim = 0.2f;  // rad/s
    const Motion still = StandingClip(carry);
    const auto pivot = [&](float rate) { return Motion::Stop{rate, PivotClip(carry, rate)}; };
    // The stops ascend. Between -0.2 and 0.2 both neighbours are the still clip, so the feet rest;
    // at 0.35 rad/s the blend is halfway to the 0.5 pivot. Each pivot clip is made for the rate of
    // its own stop.
    return Motion::Blend1D(
        controls.turn,
        {pivot(-5), pivot(-2), pivot(-0.5f), {-FineAim, still}, {FineAim, still}, pivot(0.5f), pivot(2), pivot(5)});
}

/// Combines standing, walking, sprinting and crouching in one blend, so that the feet keep their rhythm when the
/// soldier changes between them.
Motion OnFoot(const Controls& controls, Carry carry, Carry sprintCarry) {
    const auto ring = [](float deflection, Pace pace, Carry held, float speed) {
        return Motion::Ring{deflection, EveryDirection({pace, held, speed, 0, 0, Footstep})};
    };
    // At a small deflection of the stick the feet are still lifted fully. Only the steps get shorter.
    const auto steered = [&](const Motion& atRest, Pace pace, Carry held, std::vector<Motion::Ring> rings) {
        // A stride of speed 0 forms the centre of the 2D blend. Further out, a deflection of 0.75
        // lies midway between the walk ring at 0.5 and the jog ring at 1, which suits about 2.25
        // m/s.
        const Clip onTheSpot = StrideClip({pace, held, 0, 0, 0, Footstep});
        const Motion stepping = Motion::Blend2D(controls.sideways, controls.forward, onTheSpot, std::move(rings));
        return Motion::Blend1D(controls.moving, {{0, atRest}, {1, stepping}});
    };
    // Walking and sprinting rest in the same motion, so the sprint input changes nothing while
    // `moving` is 0.
    const Motion standing = OnTheSpot(controls, carry);
    const Motion walking =
        steered(standing, Pace::Walk, carry,
                {ring(0.5f, Pace::Walk, carry, HalfStickSpeed), ring(1, Pace::Jog, carry, FullStickSpeed)});
    // The only ring sits at the lowest deflection that allows running, so the sprint stride has
    // its full length from there.
    const Motion sprinting =
        steered(standing, Pace::Jog, sprintCarry, {ring(SprintDeflection, Pace::Sprint, sprintCarry, SprintSpeed)});
    const Motion crouching =
        steered(KneelingClip(carry), Pace::Sneak, carry, {ring(1, Pace::Sneak, carry, CrouchSpeed)});
    const Motion upright = Motion::Blend1D(controls.sprint, {{0, walking}, {1, sprinting}});
    // Crouching is the outermost blend: at 1 it hides the upright motion, whatever the sprint
    // input says.
    return Motion::Blend1D(controls.crouch, {{0, upright}, {1, crouching}});
}

AnimatorLayer BodyLayer(AnimatorGraph& graph) {
    const int sideways = graph.AddParameter("Forward", ParameterKind::Float);
    const int forward = graph.AddParameter("Strafe", ParameterKind::Float);
    // The Bool parameters pass through lagged inputs too, so that the sprint and crouch blends
    // slide between 0 and 1 instead of jumping. `moving` is fed by both stick parameters.
    const Controls controls{
        .sideways = graph.AddInput(sideways, StickLag),
        .forward = graph.AddInput(forward, StickLag),
        .moving = graph.AddInput(sideways, StartLag, forward),
        .turn = graph.AddInput(BlendInput::OwnTurnRate, TurnLag),
        .sprint = graph.AddInput(graph.AddParameter("IsRun", ParameterKind::Bool), SprintLag),
        .crouch = graph.AddInput(graph.AddParameter("IsCrouching", ParameterKind::Bool), CrouchLag),
    };
    // Starts at -1, which means empty hands. For an Int, "below 0" and "above -1" exclude each
    // other and leave no gap, so weapon 0 already counts as armed.
    const int weapon = graph.AddParameter("WeaponMod", ParameterKind::Int, -1);
    const Condition holdsNothing{weapon, Condition::Test::Below, 0};
    const Condition holdsWeapon{weapon, Condition::Test::Above, -1};

    AnimatorLayer layer{.name = "Base Layer"};
    layer.states = {
        {.name = "Weapon Type"},
        {.name = Unarmed, .motion = OnFoot(controls, Carry::Unarmed, Carry::Unarmed)},
        {.name = Armed, .motion = OnFoot(controls, Carry::Shouldered, Carry::Port)},
        {.name = "Die", .motion = FallForwardClip(), .settle = 0.35f},
    };
    // Elements of a braced list are const, so the loop copies each vector and moves the states out
    // of its copy.
    for (std::vector<AnimatorState> poses : {EmoteStates(), SeatedStates()}) {
        std::ranges::move(poses, std::back_inserter(layer.states));
    }
    // "Weapon Type" only routes: it has no motion and is left in 0 seconds, with the unarmed state
    // as the unconditional fallback. The other two states are built by `OnFoot` from the same
    // inputs, so a step begun in one can continue in the other.
    layer.transitions = {
        {.from = "Weapon Type", .to = Armed, .when = {holdsWeapon}, .seconds = 0},
        {.from = "Weapon Type", .to = Unarmed, .seconds = 0},
        {.from = Unarmed, .to = Armed, .when = {holdsWeapon}, .seconds = DrawSeconds, .keepsStep = true},
        {.from = Armed, .to = Unarmed, .when = {holdsNothing}, .seconds = DrawSeconds, .keepsStep = true},
    };
    return layer;
}

AnimatorLayer ReloadLayer(AnimatorGraph& graph) {
    struct Kind {
        const char* state;
        WeaponType type;
    };
    constexpr std::array Kinds{Kind{"Reload", WeaponType::AssaultRifle}, Kind{"Reload SMG", WeaponType::SMG},
                               Kind{"Reload LMG", WeaponType::LMG}, Kind{"Reload Sniper", WeaponType::SniperRifle}};
    const int trigger = graph.AddParameter("Reload", ParameterKind::Trigger);
    const int weaponType =
        graph.AddParameter("WeaponType", ParameterKind::Int, static_cast<float>(WeaponType::AssaultRifle));

    // The mask takes the branches from the neck and both shoulders, so the legs keep following the
    // base layer during a reload.
    AnimatorLayer layer{.name = "Reload Layer", .mask = UpperBodyMask(), .states = {{.name = "NO_MOTION"}}};
    for (const Kind& kind : Kinds) {
        Clip reload = ReloadClip(Carry::Shouldered, kind.type);
        // Event times are phases. The rifle clip lasts 2.08 + 0.17 = 2.25 s, so phase 0.92 comes
        // at 2.07 s, as the weapon returns to its normal hold.
        reload.events = {{0, "PlayReloadAudio"}, {ReloadDone, "ReloadingIsFinish"}};
        layer.states.push_back({.name = kind.state, .motion = std::move(reload)});
        // All kinds share one trigger, and the weapon type picks the state. A further type needs
        // its own entry in `Kinds` to get a reload.
        const Condition isOfKind{weaponType, Condition::Test::Equals, static_cast<float>(kind.type)};
        layer.transitions.push_back(
            {.from = Transition::AnyState, .to = kind.state, .when = {{trigger}, isOfKind}, .seconds = 0.15f});
        // Leaving starts 0.01 after the finishing event, so that the event fires before the state
        // fades out.
        layer.transitions.push_back(
            {.from = kind.state, .to = "NO_MOTION", .seconds = 0.12f, .afterPhase = ReloadDone + 0.01f});
    }
    return layer;
}

}  // namespace

std::shared_ptr<const AnimatorGraph> SoldierGraph() {
    return Cached<AnimatorGraph>("soldier", [] {
        AnimatorGraph graph{.skeleton = HumanSkeleton()};
        // The braced list is evaluated from left to right, so the parameters are registered in the
        // order of the layers.
        graph.layers = {BodyLayer(graph), LeftHandLayer(graph), ReloadLayer(graph)};
        return graph;
    });
}

std::shared_ptr<const AnimatorGraph> MenuSoldierGraph() {
    return Cached<AnimatorGraph>("menu soldier", [] {
        AnimatorGraph graph{.skeleton = HumanSkeleton()};
        // There are no transitions between the two scenes, so this layer never switches by itself.
        graph.layers.push_back(
            {.name = "Base Layer",
             .states = {{"SoldierScene", StandingClip(Carry::Unarmed)}, {"LobbyScene", WatchfulClip(Posing)}}});
        graph.layers.push_back(LeftHandLayer(graph));
        return graph;
    });
}

}  // namespace Content
